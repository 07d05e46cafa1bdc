/**
 * The stand-in for the server: real state, demo data, the server's manners. Only for development.
 *
 * To add an area, write one file and name it in `areas` below:
 *
 *   import { needs, newArea, ok, refuse, text } from './area.ts';
 *   import { pageOf } from './list.ts';
 *   import { newId, seeded } from './store.ts';
 *
 *   interface Project { id: string; name: string; platSource: number }
 *
 *   export const projects = seeded((): Project[] => [{ id: newId(), name: '京东自营', platSource: 2 }]);
 *
 *   export const projectArea = newArea()
 *     .get('/quenta/qntProject/list', (c) => ok(pageOf(projects(c.var.data), c.var.params)))
 *     .post('/quenta/qntProject/add', needs('project:edit'), (c) => {
 *       const name = text(c.var.params.name);
 *       if (!name) return refuse('项目名称不能为空');
 *       projects(c.var.data).unshift({ id: newId(), name, platSource: 1 });
 *       return ok(null, '添加成功');
 *     });
 *
 * As soon as another area reads its data, the data get a file of their own, without calls: `orders.ts` keeps, `list.ts`
 * answers. So imports never run in a circle.
 *
 * - `seeded` makes the data once for each browser profile; other areas import it and read it the same way.
 * - `c.var.params` holds the parameters of query and body alike, `c.var.body` a body that is a bare list,
 *   `c.var.user` whoever is signed in. The token has been checked; `needs` checks a right.
 * - `pageOf` filters, sorts and pages by the records' own fields; further parameters get a rule as its third
 *   argument: `{ keyword: (project, value) => project.name.includes(value) }`. `selectFrom` gives all pages at once.
 * - Ready to use: `withTexts` (dictionaries.ts) adds the "_dictText" fields, `queueExport` and `download`
 *   (exports.ts) make files, `readSheet` (sheets.ts) reads an uploaded one, `takes` (forms.ts) refuses parameters in a
 *   wrong form, `picture` (pictures.ts) draws goods, order screenshots and parcels, `signed`
 *   (signed.ts) checks a signature, `moment` (store.ts) gives times relative to today.
 */
import { Hono } from 'hono';
import { getCookie, setCookie } from 'hono/cookie';
import { randomUUID } from 'node:crypto';
import { isWeakPassword } from './accounts/account.ts';
import { employeeArea } from './accounts/employees.ts';
import { sessionUser } from './accounts/sessions.ts';
import { entrance, forcedReset, ownAccount } from './accounts/sign-in.ts';
import { sysUserArea } from './accounts/sys-users.ts';
import { wechatAccounts } from './accounts/wechat.ts';
import { jsonReply, refuse, type DemoEnv, type Params } from './area.ts';
import { control, watch } from './control.ts';
import { customerArea } from './customers/area.ts';
import { departmentArea } from './departments/area.ts';
import { departmentControl } from './departments/control.ts';
import { dictionaryArea } from './dictionaries.ts';
import { exportArea } from './exports.ts';
import { storedFiles, uploads } from './files.ts';
import { forwardingArea } from './forwarding/area.ts';
import { goodsArea } from './goods/area.ts';
import { noticeArea } from './notices.ts';
import { orderArea } from './orders/area.ts';
import { orderTemplates } from './orders/imports.ts';
import { drawnPictures } from './pictures.ts';
import { productArea } from './products/area.ts';
import { catalogueControl } from './products/control.ts';
import { productTemplate } from './products/import.ts';
import { projectArea } from './projects.ts';
import { recordControl } from './records.ts';
import { settlementArea } from './settlement/area.ts';
import { dataSetOf } from './store.ts';
import { upperConfigArea } from './upper-configs.ts';
import { versionControl, versions } from './versions.ts';
import { warehouseArea } from './warehouse/area.ts';

/** Steer the stand-in itself. */
const controls = [control, catalogueControl, departmentControl, recordControl, versionControl];

/** Open to everybody. */
const openAreas = [entrance, versions, wechatAccounts, drawnPictures, storedFiles, orderTemplates, productTemplate];

// One a line, by name: several people add theirs at the same time.
const areas = [
  customerArea,
  departmentArea,
  dictionaryArea,
  employeeArea,
  exportArea,
  forwardingArea,
  goodsArea,
  noticeArea,
  orderArea,
  ownAccount,
  productArea,
  projectArea,
  settlementArea,
  sysUserArea,
  uploads,
  upperConfigArea,
  warehouseArea,
];

const profileCookie = 'velquo_demo';

export const app = new Hono<DemoEnv>();

app.use(async (c, next) => {
  const known = getCookie(c, profileCookie);
  const profile = known ?? randomUUID();
  c.set('data', dataSetOf(profile));

  const body = await readBody(c.req.raw);
  c.set('body', body);
  const fields = body !== null && typeof body === 'object' && !Array.isArray(body) ? (body as Params) : {};
  c.set('params', { ...c.req.query(), ...fields });
  await next();
  if (!known) setCookie(c, profileCookie, profile, { path: '/', sameSite: 'Lax', maxAge: 31_536_000 });
});

async function readBody(request: Request): Promise<unknown> {
  if (request.headers.get('Content-Type')?.startsWith('multipart/form-data')) return Object.fromEntries(await request.formData());
  const text = await request.text();
  try {
    return text === '' ? null : JSON.parse(text);
  } catch {
    return text;
  }
}

for (const area of controls) app.route('/', area);
app.use(watch);
for (const area of openAreas) app.route('/', area);

app.use(async (c, next) => {
  const user = sessionUser(c.var.data, c.req.header('X-Access-Token'));
  if (!user) return refuse('Token失效，请重新登录', 401);
  c.set('user', user);
  return next();
});

app.route('/', forcedReset);
app.use(async (c, next) =>
  isWeakPassword(c.var.user.password) ? refuse('当前账号使用弱密码，请先重置密码', 510) : next(),
);

for (const area of areas) app.route('/', area);

app.notFound(() => refuse('资源未找到', 404));
app.onError((error) => {
  console.error(error);
  return jsonReply({ success: false, code: 500, message: '服务器内部错误' }, 500);
});
