/**
 * What tests and developers see and steer, under "/jeecg-boot/demo":
 *
 *   GET    requests        the calls that arrived, oldest first; secrets are masked
 *   DELETE requests        forgets them
 *   DELETE data/:profile   ends another profile's data set, which would take the place of one in use
 *   POST   next            {path, method?, query?, delay?, status?, body?, text?, abort?, times?} makes the next
 *                          call to that path, or to one below it, slow or faulty
 *   POST   session         {account} signs in without captcha and password; gives the login result
 *   GET    captcha/:key    what solves a slider puzzle (by token), a character image (by key) or the
 *                          one drawn last ("latest")
 *   POST   products        {count} makes the catalogue that long
 *   POST   department      {warehouseMatchRule: 2, …} changes the department's settings
 *   POST   record          {list, id, change?} gives a record as it is stored, once `change` is written into it
 *   POST   version         {offer} chooses the version that the app is offered: none, optional, forced, noAddress
 */
import type { MiddlewareHandler } from 'hono';
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import { accounts } from './accounts/accounts.ts';
import { signIn } from './accounts/sessions.ts';
import { jsonReply, newArea, ok, refuse, text, type DemoEnv } from './area.ts';
import { answerOf } from './accounts/captcha.ts';
import { forgetDataSet, seeded } from './store.ts';

export interface SeenRequest {
  method: string;
  path: string;
  query: Record<string, string>;
  body: unknown;
  headers: Record<string, string>;
}

export interface Fault {
  /** Under "/jeecg-boot", e.g. "/sys/dict". */
  path: string;
  method?: string;
  /** Parameters that the call has among others: a page of the list, say, and not a look-up in it. */
  query?: Record<string, string>;
  /** Milliseconds before anything happens. */
  delay?: number;
  /** The reply; a fault with none of these only delays. */
  status?: number;
  body?: unknown;
  text?: string;
  /** Drops the connection, once the call has done its work or before. */
  abort?: boolean | 'afterwards';
  /** How many calls it meets; 1 unless given. */
  times?: number;
}

const mostRequests = 1000;
const seen = seeded((): SeenRequest[] => []);
const faults = seeded((): Fault[] => []);

const secretName = /password|secret|^(x-access-)?token$|^cookie$/i;

function masked(value: unknown, name = ''): unknown {
  if (secretName.test(name) && value) return '***';
  if (value instanceof File) return { name: value.name, size: value.size, type: value.type };
  if (Array.isArray(value)) return value.map((item) => masked(item));
  if (value !== null && typeof value === 'object') {
    return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, masked(item, key)]));
  }
  return value;
}

/** Writes every call down and lets the ordered faults happen. */
export const watch: MiddlewareHandler<DemoEnv> = async (c, next) => {
  const { method } = c.req;
  const path = c.req.path;
  const log = seen(c.var.data);
  log.push(masked({ method, path, query: c.req.query(), body: c.var.body, headers: c.req.header() }) as SeenRequest);
  if (log.length > mostRequests) log.shift();

  const fault = takeFault(faults(c.var.data), method, path, c.req.query());
  if (!fault) return next();
  if (fault.delay) await new Promise((resolve) => setTimeout(resolve, fault.delay));
  if (fault.abort) {
    if (fault.abort === 'afterwards') await next();
    // A browser silently asks again when a connection closes without a word.
    c.env.incoming.socket.end('dropped');
    return RESPONSE_ALREADY_SENT;
  }
  const { status = 200 } = fault;
  if (fault.text !== undefined) return new Response(fault.text, { status });
  if (fault.body !== undefined) return jsonReply(fault.body, status);
  if (fault.status !== undefined) return jsonReply({ success: false, code: status, message: '' }, status);
  return next();
};

function takeFault(waiting: Fault[], method: string, path: string, query: Record<string, string>): Fault | undefined {
  const index = waiting.findIndex(
    (fault) =>
      (!fault.method || fault.method.toUpperCase() === method) &&
      Object.entries(fault.query ?? {}).every(([name, value]) => query[name] === value) &&
      (path === fault.path || path.startsWith(fault.path.replace(/\/?$/, '/'))),
  );
  const fault = waiting[index];
  if (fault && (fault.times = (fault.times ?? 1) - 1) <= 0) waiting.splice(index, 1);
  return fault;
}

export const control = newArea()
  .get('/demo/requests', (c) => ok(seen(c.var.data)))
  .delete('/demo/requests', (c) => {
    seen(c.var.data).length = 0;
    return ok();
  })
  .delete('/demo/data/:profile', (c) => ok(forgetDataSet(c.req.param('profile'))))
  .post('/demo/next', (c) => {
    if (!text(c.var.params.path).startsWith('/')) return refuse('path: "/…"');
    faults(c.var.data).push(c.var.params as unknown as Fault);
    return ok();
  })
  .post('/demo/session', (c) => {
    const account = accounts(c.var.data).find((one) => one.username === c.var.params.account);
    return account ? ok(signIn(c.var.data, account)) : refuse(`没有演示账号 ${text(c.var.params.account)}`);
  })
  .get('/demo/captcha/:key', (c) => {
    const answer = answerOf(c.var.data, c.req.param('key'));
    return answer === undefined ? refuse('验证码不存在') : ok(answer);
  });
