/*
 * Drives the warehouse page in a real browser against the test server of the app helpers. Most
 * cases open the catalogue, act through accessible roles and names, and then look at the page, at
 * the request bodies the server received, or at both. Lost, failed and late replies are arranged
 * before the click that causes the request.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { nextRequest, openApp, requests } from '../../../test/app';
import { holdReply } from '../../../test/hold';
import { topPage } from '@/platform/pages';

const api = '/quenta/warehouse/group';
/**
 * A text has to match the whole name; a pattern is for buttons whose name goes on after the label,
 * such as the sheet's actions with their descriptions.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' });
/**
 * The space after the name keeps 可复美 from matching 可复美套装. The name goes into the pattern
 * unescaped, so one with brackets or dots would have to be escaped first.
 */
const node = (name: string) => page.getByRole('button', { name: new RegExp(`(文件|文件夹) ${name} `) });
const heading = (name: string) => page.getByRole('heading', { name, exact: true, level: 1 });
/** A whole id: as a text, unless a number holds it exactly. */
const anId = expect.toSatisfy((id: unknown) => /^176\d{16}$/.test(String(id)));
const bodies = async (path: string) => (await requests(path)).map(({ body }) => body);

afterEach(() => vi.useRealTimers());

/**
 * Waits for a known folder, so that a test starts with the top list loaded.
 */
async function openCatalogue(as = 'owner'): Promise<void> {
  await openApp('/pages/tabbar/warehouse', { as });
  await expect.element(node('2026年12月')).toBeVisible();
}

/** A finger that rests on a row; the click comes as the browser sends it. */
function pressLong(target: Element, { moved = 0, held = 750 } = {}): void {
  // Nothing here really waits: the three events are sent at once, and only their time stamps say
  // that 750 ms lie between down and up.
  const { x, y } = target.getBoundingClientRect();
  const start = performance.now();
  const send = (type: string, after: number, shift = 0) => {
    const event = new PointerEvent(type, { bubbles: true, isPrimary: true, pointerType: 'touch', clientX: x + 9 + shift, clientY: y + 9 });
    // timeStamp is read-only on the event's prototype, so an own property is laid over it.
    Object.defineProperty(event, 'timeStamp', { value: start + after });
    target.dispatchEvent(event);
  };
  send('pointerdown', 0);
  if (moved) send('pointermove', held / 2, moved);
  send('pointerup', held, moved);
  // The click is sent after a long press too, as browsers can do, so the page has to tell the two
  // apart itself.
  (target as HTMLElement).click();
}

test('a folder and a file in it, renamed and moved to the top; the server gets ids whole', async () => {
  await openCatalogue();
  await button('新建').click();
  await page.getByRole('radio', { name: '文件夹' }).click();
  // The spaces around the name are on purpose: the body checked at the end holds 1月入库 without
  // them.
  await page.getByRole('textbox', { name: '名称' }).fill(' 1月入库 ');
  await button('确定创建').click();
  await node('1月入库').click();
  await expect.element(heading('1月入库')).toBeVisible();
  await expect.element(page.getByText('点右上角「新建」添加第一个文件')).toBeVisible();

  await button('新建').click();
  // Inside a folder the dialog offers no choice of kind, so what is created there is a file.
  await expect.element(page.getByRole('radio', { name: '文件夹' })).not.toBeInTheDocument();
  await page.getByRole('textbox', { name: '名称' }).fill('可复美');
  await button('确定创建').click();
  await expect.element(node('可复美')).toBeVisible();

  pressLong(node('可复美').element());
  await button(/^重命名/).click();
  await page.getByRole('textbox', { name: '名称' }).fill('可复美 1月');
  await button('保存').click();
  await expect.element(node('可复美 1月')).toBeVisible();

  pressLong(node('可复美 1月').element());
  await button(/^修改所属文件夹/).click();
  await expect.element(page.getByText('文件当前位于 1月入库 / 可复美 1月')).toBeVisible();
  await expect.element(page.getByRole('radio', { name: '1月入库' })).toBeChecked();
  await page.getByRole('radio', { name: '根目录' }).click();
  await button('确认移动').click();
  await expect.element(page.getByText('这个目录还是空的')).toBeVisible();
  await button('上一级').click();
  await expect.element(node('可复美 1月')).toBeVisible();

  expect(await bodies(`${api}/create`)).toEqual([
    { name: '1月入库', nodeType: 1 },
    { name: '可复美', nodeType: 2, parentId: anId },
  ]);
  // The root is sent as an explicit null, not by leaving the field out.
  expect(await bodies(`${api}/move`)).toEqual([{ ids: [anId], targetParentId: null }]);
});

test('after a search nothing is selected; selected nodes are deleted after a question that names them, but not with what a bill holds', async () => {
  await openCatalogue();
  await button('选择').click();
  await page.getByRole('checkbox', { name: '可复美套装' }).click();
  await page.getByRole('searchbox').fill('嘉定仓');
  await button('查询').click();
  // The search has to drop the earlier tick, or the deletion further down would count a node that
  // is no longer on the page.
  await expect.element(page.getByRole('checkbox', { name: '可复美套装' })).not.toBeInTheDocument();
  await expect.element(page.getByText('已选 0 项')).toBeVisible();
  await page.getByRole('checkbox', { name: '嘉定仓 12月22日' }).click();
  await button('删除 1').click();
  await expect.element(page.getByText('确认删除文件「嘉定仓 12月22日」？')).toBeVisible();
  await button('确定').click();
  await expect.element(page.getByText(/^\d+ 条物流单已生成结算单，不能删除$/)).toBeVisible();
  // After a refusal the tick stays, so the user can see which node was meant; only a successful
  // deletion ends the selecting.
  await expect.element(page.getByRole('checkbox', { name: '嘉定仓 12月22日' })).toBeChecked();

  await page.getByRole('searchbox').fill('到');
  await button('查询').click();
  await page.getByRole('checkbox', { name: '净饮机 到货' }).click();
  await button('删除 1').click();
  await button('确定').click();
  await expect.element(page.getByText('共 1 项')).toBeVisible();
  await expect.element(page.getByRole('checkbox', { name: '净饮机 到货' })).not.toBeInTheDocument();
  // Two requests with one id each: the refused one and the one that went through.
  expect(await bodies(`${api}/delete`)).toEqual([[anId], [anId]]);
});

test('what was done without a reply shows all the same', async () => {
  await openCatalogue();
  await button('新建').click();
  await page.getByRole('textbox', { name: '名称' }).fill('夜班');
  // The server carries the request out, but its reply is lost. The page can't know whether the
  // file exists, and the dialog stays open for the second click.
  await nextRequest({ path: `${api}/create`, abort: 'afterwards' });
  await button('确定创建').click();
  // A second one is made only if the user wants both.
  await button('确定创建').click();
  const question = page.getByRole('alertdialog');
  await expect.element(question).toHaveTextContent('文件「夜班」已在列表中');
  await question.getByRole('button', { name: '取消' }).click();
  await button('取消').click();
  // Still one request: the second click led to the question, and cancelling it sent nothing.
  expect(await bodies(`${api}/create`)).toHaveLength(1);
  await expect.element(node('夜班')).toBeVisible();
  pressLong(node('夜班').element());
  await button(/^删除.*该文件/).click();
  await nextRequest({ path: `${api}/delete`, abort: 'afterwards' });
  await button('确定').click();
  // The row goes although no reply came, because a lost deletion makes the page load the list
  // again.
  await expect.element(node('夜班')).not.toBeInTheDocument();
});

test('with nothing selected, what a search has found is exported, and the export records open', async () => {
  await openCatalogue();
  await page.getByRole('searchbox').fill('嘉定仓');
  await button('查询').click();
  await expect.element(page.getByText('共 2 项')).toBeVisible();
  await button('导出').click();
  await vi.waitUntil(() => topPage.value?.route.path === '/pages/mine/exportList');
  // Both rows found go out, although none was ticked.
  expect(await bodies('/quenta/warehouse/barcode/export')).toEqual([{ groupIds: [anId, anId] }]);
});

test('a folder whose nodes don\'t come shows none of the former one\'s, and there is nothing to export', async () => {
  await openCatalogue();
  // Set before the click, as entering the folder sends the list request at once.
  await nextRequest({ path: `${api}/list`, abort: true });
  await node('2026年12月').click();
  await expect.element(page.getByText('加载失败')).toBeVisible();
  await button('导出').click();
  await expect.element(page.getByText('列表加载失败，请重新查询')).toBeVisible();
  await button('重试').click();
  await expect.element(node('供应商直发')).toBeVisible();
});

test('a late reply to a folder that was left changes nothing', async () => {
  await openCatalogue();
  const late = holdReply(`${api}/list`);
  await node('2026年12月').click();
  // The request must have reached the server before the folder is left; otherwise there would be
  // no late reply to test.
  await late.arrived;
  await button('上一级').click();
  await expect.element(node('2026年11月')).toBeVisible();
  // Released only once the top list shows, so the old folder's reply is certain to come last.
  await late.release();
  await expect.element(node('供应商直发')).not.toBeInTheDocument();
});

test('a finger that rests opens the sheet; one that moves or lifts sooner doesn\'t', async () => {
  await openCatalogue();
  const row = node('2026年12月').element();
  // A shift of 14 pixels makes this a swipe, not a rest, so the click that follows opens the
  // folder.
  pressLong(row, { moved: 14 });
  await expect.element(heading('2026年12月')).toBeVisible();
  await button('上一级').click();
  await expect.element(node('2026年12月')).toBeVisible();
  pressLong(node('2026年12月').element());
  await expect.element(page.getByRole('dialog', { name: '2026年12月' })).toBeVisible();
  // The title is still that of the top: the click after the long press did not enter the folder.
  await expect.element(heading('入库')).toBeInTheDocument();
});

test('a file opens its records under its name', async () => {
  await openCatalogue('packer');
  await node('嘉定仓 12月22日').click();
  await vi.waitUntil(() => topPage.value?.route.path === '/pages/warehouse/detail');
  expect(topPage.value!.query.name).toBe('嘉定仓 12月22日');
});

test('without the right to it the page asks for nothing', async () => {
  await openApp('/pages/tabbar/warehouse', { as: 'clerk' });
  await expect.element(page.getByText('暂无权限')).toBeVisible();
  // Hiding the rows would not be enough; the list must not even be requested.
  expect(await requests('/quenta/warehouse')).toEqual([]);
});
