/** What holds for every list: an action touches what is ticked on the screen, or all that search line, tabs and chips name. */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { listOrders } from '@/api/order';
import { coverPages } from '@/platform/pages';
import { recordsOf } from '@/utils/records';
import { apiPost } from '@/utils/request';
import { sampleOrders } from '../demo/orders/samples';
import { nextRequest, openApp, requests } from './app';
import { holdChanges, tap } from './finger';
import { holdReply, stopClock } from './hold';
import { selectionBar } from './orders';

const cards = page.getByRole('article');
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * The browser cuts the value to the greatest offset there is, so this lands at the end. It needs a
 * card in the document, as the scrolling area is found from the first one.
 */
const scrollToEnd = () => {
  const area = cards.first().element().closest('.area')!;
  area.scrollTop = area.scrollHeight;
};
/**
 * The page asked for, from the query or else from the body. Without either it is NaN, which is
 * neither above 1 nor equal to 2, so such a request falls out of the filters below.
 */
const pageNoOf = ({ query, body }: { query: Record<string, string>; body: unknown }) => Number(query.pageNo ?? (body as { pageNo?: number })?.pageNo);

/**
 * One list and the action that covers its whole result. The tests below share these entries:
 * `address` opens the page, `list` is what gets failed or held, and `path` is where the action's
 * requests are counted.
 */
interface WholeAction {
  readonly address: string;
  /** Where its rows come from. */
  readonly list: string;
  /** Searched for; some rows have it. */
  readonly text: string;
  /** Touches all that the list was asked for. */
  readonly act: () => Promise<unknown>;
  /** Agrees to what is asked then. */
  readonly agree?: () => Promise<unknown>;
  /** What the query is sent to. */
  readonly path: string;
}

const press = (name: string) => () => button(name).click();
const agree = () => page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click();
/**
 * Ticks one card and then widens the choice to the whole result, so at least one card must be
 * there.
 */
async function selectWhole(): Promise<void> {
  await cards.first().getByRole('checkbox').click();
  await button('选中查询出的全部').click();
}

const wholeActions: Record<string, WholeAction> = {
  orders: { address: '/pages/tabbar/order', list: '/quenta/qntOrder/list', text: sampleOrders.refunded, act: selectWhole, path: '/order/condition/queryOrderIds' },
  products: { address: '/pages/tabbar/product', list: '/quenta/qntProduct/list', text: '牛奶', act: press('导出'), path: '/quenta/qntProduct/exportXls' },
  customers: { address: '/pages/mine/userList', list: '/quenta/qntUser/list', text: 'user', act: press('导出'), path: '/quenta/qntUser/exportXls' },
  departments: { address: '/pages/mine/departList', list: '/sys/sysDepart/list', text: '部', act: press('导出'), agree, path: '/sys/sysDepart/exportXls' },
  'back-office users': { address: '/pages/mine/sysUserList', list: '/sys/user/list', text: 'e', act: press('导出'), agree, path: '/sys/user/exportXls' },
  channels: { address: '/pages/mine/upperConfigList', list: '/quenta/qntUpperConfig/list', text: '京东', act: press('导出'), path: '/quenta/qntUpperConfig/exportXls' },
  parcels: { address: '/pages/warehouse/barcodeList', list: '/quenta/warehouse/barcode/list', text: 'SF1390', act: press('导出'), path: '/quenta/warehouse/barcode/export' },
  'goods of parcels': { address: '/pages/warehouse/itemList', list: '/quenta/warehouse/barcode/itemList', text: 'SF1390', act: press('导出'), path: '/quenta/warehouse/barcode/itemExport' },
  'confirmed prices': {
    address: '/pages/warehouse/settleConfirmList',
    list: '/quenta/warehouse/settleConfirm/page',
    text: 'SF41',
    act: () => button(/^全选可生成/).click(),
    path: '/quenta/warehouse/settleConfirm/ids',
  },
  goods: { address: '/pages/goodsLibrary/list', list: '/quenta/qntGoodsLibrary/list', text: '牙刷', act: press('导出'), path: '/quenta/qntGoodsLibrary/exportXls' },
  'forwarding orders': { address: '/pages/shouhuo/orderList', list: '/quenta/shouhuoOrder/list', text: 'SF1', act: press('导出'), path: '/quenta/shouhuoOrder/exportXls' },
  'forwarding products': { address: '/pages/shouhuo/productList', list: '/quenta/shouhuoProduct/list', text: '茶', act: press('导出'), path: '/quenta/shouhuoProduct/export' },
  'deleted orders': { address: '/pages/recycle/index', list: '/quenta/qntOrder/listDel', text: 'VQ', act: press('导出订单'), path: '/order/exportXlsByEasy' },
};

// Runs in two halves: the failed search must send nothing for the old result, then a retry must
// bring the action back with the new search.
test.each(Object.entries(wholeActions))('%s: after a failed search nothing touches the result of the one before', async (_, { address, list, text, act, agree, path }) => {
  await openApp(address, { as: 'owner' });
  await expect.element(cards.first()).toBeVisible();
  await nextRequest({ path: list, abort: true });
  await page.getByRole('searchbox').first().fill(text);
  await button('查询').first().click();
  await expect.element(button('重试')).toBeVisible();
  // A list may keep its old cards after the failure or show none; without cards there is nothing
  // to scroll or act on.
  if (cards.elements().length > 0) {
    scrollToEnd();
    await act();
    await expect.element(page.getByText('列表加载失败，请重新查询')).toBeVisible();
  }
  expect(await requests(path)).toEqual([]);
  expect((await requests(list)).filter((request) => pageNoOf(request) > 1)).toEqual([]);

  const again = holdReply(list);
  await button('重试').click();
  await again.arrived;
  await again.release();
  expect(page.getByRole('searchbox').first().element().closest('.area')!.scrollTop).toBe(0);
  await act();
  await agree?.();
  // Taken as one string, so the search text counts whether it went in the query or in the body. A
  // request for the unsearched list would lack it.
  await vi.waitFor(async () => expect(JSON.stringify(await requests(path))).toContain(text));
});

const tickable = ['orders', 'products', 'customers', 'channels', 'goods', 'forwarding orders', 'forwarding products'];

test.each(tickable)('%s: what is ticked while a search loads goes with its list', async (name) => {
  const { address, list, text } = wholeActions[name]!;
  await openApp(address, { as: 'owner' });
  await expect.element(cards.first()).toBeVisible();
  await page.getByRole('searchbox').first().fill(text);
  const reply = holdReply(list);
  await button('查询').first().click();
  await reply.arrived;
  // The old cards can still be ticked here, because the server has answered but the app has not
  // got the reply.
  await cards.first().getByRole('checkbox').click();
  await expect.element(selectionBar).toHaveTextContent('已选 1 项');
  await reply.release();
  await expect.element(selectionBar).not.toBeInTheDocument();
  expect(page.getByRole('checkbox', { checked: true }).elements()).toEqual([]);
});

test.each(['customers', 'forwarding orders', 'forwarding products'])('%s: an export that takes no selection says so to whoever has ticked some', async (name) => {
  const { address, act, path } = wholeActions[name]!;
  await openApp(address, { as: 'owner' });
  await cards.first().getByRole('checkbox').click();
  const question = page.getByRole('alertdialog', { name: '包含全部查询结果' });
  // The counts add up over the loop: refusing leaves 0 requests, agreeing then makes it 1.
  for (const [answer, count] of [['取消', 0], ['继续', 1]] as const) {
    await act();
    await question.getByRole('button', { name: answer }).click();
    await expect.element(question).not.toBeInTheDocument();
    await expect.poll(async () => (await requests(path)).length).toBe(count);
  }
});

/** What a colleague does to some of them. */
const takenAway = {
  orders: (ids: unknown) => apiPost('/quenta/qntOrder/deleteBatchByBody', { ids, deleteReason: '重复' }),
  'deleted orders': (ids: unknown) => apiPost('/quenta/qntOrder/recover', ids),
};

test.each(Object.entries(takenAway))('%s: all but the one taken out of the whole result stay ticked, also when the list comes again, as long as it has them', async (name, takeAway) => {
  const { address, list } = wholeActions[name]!;
  await openApp(address, { as: 'owner' });
  await selectWhole();
  // Waits until the bar speaks of the whole result, since the count read next would otherwise be
  // that of the one ticked card.
  await expect.element(selectionBar).toHaveTextContent(/（.*全部.*）/);
  const count = Number(/已选 (\d+)/.exec(selectionBar.element().textContent!)![1]);
  const { length } = cards.elements();
  const box = cards.nth(1).getByRole('checkbox');
  await box.click();
  const othersStand = async (left: number) => {
    await expect.element(selectionBar).toHaveTextContent(`已选 ${left} 项`);
    await expect.element(box).not.toBeChecked();
    // The name must begin with 选择, which keeps other ticked boxes out. The number is the same in
    // both rounds, so another row has to move up for the one taken away.
    expect(page.getByRole('checkbox', { name: /^选择 /, checked: true }).elements()).toHaveLength(length - 1);
  };
  await othersStand(count - 1);
  // The fifth card, below the unticked second one: when it goes, `cards.nth(1)` still means the
  // same row.
  const orderNos = cards.nth(4).element().getAttribute('aria-label');
  // With 43 found and one unticked, the first round reloads an unchanged list and expects 42. Then
  // the fifth card's order is taken away, and the second round expects 41.
  for (const left of [count - 1, count - 2]) {
    const anew = holdReply(list);
    // What `coverPages` returns is called at once, as when the user leaves and comes back. The
    // list then asks again, which `arrived` waits for.
    coverPages()();
    await anew.arrived;
    await anew.release();
    await othersStand(left);
    // The number is read from the card, while `takeAway` needs ids. `hasDelete` has to fit the
    // list, 1 for the deleted ones.
    const { result } = await apiPost('/order/condition/queryOrderIds', { orderNos, hasDelete: name === 'orders' ? 0 : 1 });
    if (left === count - 1) expect(await takeAway(result)).toMatchObject({ success: true });
  }
});

test('whoever was last in a list is no longer ticked once a colleague has taken it away, also where a full page is left', async () => {
  const { address, list } = wholeActions.orders!;
  await openApp(address, { as: 'owner' });
  await expect.element(cards.nth(19)).toBeInTheDocument();
  // 21 is one more than the 20 cards awaited above: once the last is taken away, 20 remain, and a
  // search for these numbers still gives that many rows.
  const orders = recordsOf((await listOrders({ pageNo: 1, pageSize: 21 })).result);
  await page.getByRole('searchbox').fill(orders.map(({ orderNo }) => orderNo).join());
  const found = holdReply(list);
  await button('查询').click();
  await found.arrived;
  await found.release();
  scrollToEnd();
  // The click on index 20 waits until the scroll has brought the row after the first 20.
  for (const index of [0, 20]) await cards.nth(index).getByRole('checkbox').click();
  await expect.element(selectionBar).toHaveTextContent('已选 2 项');
  const last = orders.find(({ orderNo }) => orderNo === cards.nth(20).element().getAttribute('aria-label'))!;
  expect(await takenAway.orders([last.id])).toMatchObject({ success: true });
  coverPages()();
  await expect.element(selectionBar).toHaveTextContent('已选 1 项');
});

test('new rows push no tick out of the list', async () => {
  const { address, list } = wholeActions.goods!;
  await openApp(address, { as: 'owner' });
  await expect.element(cards.nth(19)).toBeInTheDocument();
  const last = cards.nth(19).getByRole('checkbox');
  const name = last.element().getAttribute('aria-label')!;
  await last.click();
  // Two new rows, because the deletion below can free a place above the ticked one: from index 19
  // it moves to 19 + 2 − 1 = 20, past the first 20 rows. With one new row it would be back at 19.
  for (const barcode of ['1', '2']) {
    const goods = { goodsName: `新品 ${barcode}`, barcode, goodsType: 1, detail: '', img: '', schemeItems: [] };
    expect(await apiPost('/quenta/qntGoodsLibrary/add', goods)).toMatchObject({ success: true });
  }
  const anew = holdReply(list);
  // No scheme needs another one.
  await cards.filter({ hasText: '方案' }).first().getByRole('button', { name: '删除' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click();
  await anew.arrived;
  await anew.release();
  await expect.element(cards.first()).toHaveAccessibleName('新品 2');
  await expect.element(selectionBar).toHaveTextContent('已选 1 项');
  await expect.element(page.getByRole('checkbox', { name, exact: true })).toBeChecked();
});

/**
 * A button in a single row and the ticks that have to outlast it. With `leaves` the row takes its
 * own tick along, so 2 of 3 remain.
 */
interface RowAction {
  readonly address: string;
  /** Asked for with the list, once the row has been dealt with. */
  readonly list: string;
  /** Shows the boxes, or the rows that it is about. */
  readonly begin?: () => Promise<unknown>;
  /** The row's own button, and what agrees to it. */
  readonly act: string;
  /**
   * Pressed in turn, each in the dialog that is last then. Empty means that the dialog is only
   * opened and closed.
   */
  readonly agree: readonly string[];
  /** The row can't be ticked any more, or has left the list. */
  readonly leaves?: boolean;
}

/**
 * What stands after a spread wins: `act` changes from the function in `wholeActions` to the name
 * of the row's button, and `list` is set anew where another call follows the change.
 */
const rowActions: Record<string, RowAction> = {
  'products that leave the filter': {
    ...wholeActions.products!,
    // Filters by 已上架, so that a row saved with 否 no longer fits the list and leaves it without
    // being deleted.
    async begin() {
      await button('筛选').click();
      const drawer = page.getByRole('dialog');
      await drawer.getByRole('tab', { name: '状态' }).click();
      await drawer.getByText('已上架').first().click();
      await drawer.getByRole('button', { name: '确定' }).click();
      await expect.element(button(/^移除筛选/).first()).toBeVisible();
    },
    act: '已上架',
    agree: ['否', '保存'],
    leaves: true,
  },
  products: { ...wholeActions.products!, act: '删除', agree: ['确认删除', '确认删除'], leaves: true },
  'copied products': { ...wholeActions.products!, act: '复制创建产品', agree: ['确定'] },
  customers: { ...wholeActions.customers!, act: '删除', agree: ['确定'], leaves: true },
  channels: { ...wholeActions.channels!, act: '排序', agree: ['保存'] },
  parcels: { ...wholeActions.parcels!, begin: press('选择'), act: '删除', agree: ['确定'], leaves: true },
  'goods of parcels': { ...wholeActions['goods of parcels']!, begin: press('批量确认结算价'), act: '修改单价', agree: [] },
  bills: { address: '/pages/warehouse/settleBillList', list: '/quenta/claimSettle/bill/page', act: '审核', agree: ['提交审核'] },
  // Before it is signed for, the order is looked up in the list, too.
  'forwarding orders': { ...wholeActions['forwarding orders']!, list: '/quenta/shouhuoOrder/stats', act: '签收', agree: ['提交'] },
  'deleted orders': { ...wholeActions['deleted orders']!, act: '恢复', agree: ['恢复'], leaves: true },
};

test.each(Object.entries(rowActions))('%s: a row\'s own button leaves the other ticks, done or only looked at', async (_, { address, list, begin, act, agree, leaves }) => {
  await openApp(address, { as: 'owner' });
  await expect.element(cards.first()).toBeVisible();
  await begin?.();
  const row = cards.filter({ has: button(act) }).filter({ has: page.getByRole('checkbox', { disabled: false }) }).first();
  await expect.element(row).toBeVisible();
  const name = row.element().getAttribute('aria-label')!;
  // The chosen row is kept out by the name of its box, so the three ticks fall on three different
  // cards.
  const others = cards.filter({ hasNot: page.getByRole('checkbox', { name: `选择 ${name}`, exact: true }) }).filter({ has: page.getByRole('checkbox', { disabled: false }) });
  for (const card of [row, others.nth(0), others.nth(1)]) await card.getByRole('checkbox').click();
  const standing = async (count: number) => {
    await expect.element(page.getByText(new RegExp(`已选 ${count} [项条]`)).first()).toBeVisible();
    await expect.poll(() => page.getByRole('checkbox', { name: /^选择 /, checked: true }).elements().length).toBe(count);
  };
  await standing(3);

  const dialog = page.getByRole('dialog').or(page.getByRole('alertdialog'));
  await row.getByRole('button', { name: act, exact: true }).click();
  await dialog.getByRole('button', { name: /^(取消|关闭)$/ }).first().click();
  await expect.element(dialog).not.toBeInTheDocument();
  await standing(3);
  if (agree.length === 0) return;

  await row.getByRole('button', { name: act, exact: true }).click();
  // Made after the row's button was pressed, since a call made on opening the dialog could meet
  // the hold in place of the one that follows the change.
  const after = holdReply(list);
  // A second question can lie over the first, e.g. 确认删除 twice for products, so the last dialog and
  // the last match are taken.
  for (const answer of agree) await dialog.last().getByText(answer, { exact: true }).last().click();
  await after.arrived;
  await after.release();
  await standing(leaves ? 2 : 3);
});

const batches = {
  orders: { entry: '批量跟单', answer: '确定', path: '/quenta/qntOrder/batchUpdateOrderStatus' },
  'back-office users': { begin: '批量操作', entry: '批量冻结', answer: '确定', path: '/sys/user/frozenBatch' },
  'deleted orders': { entry: undefined, answer: '恢复', path: '/quenta/qntOrder/recover' },
};

test.each(Object.entries(batches))('%s: a change without a reply and a stay in the background leave ticked what was ticked, far down too', async (name, batch) => {
  const { address, list } = wholeActions[name]!;
  await openApp(address, { as: 'owner' });
  await expect.element(cards.first()).toBeVisible();
  if ('begin' in batch) await button(batch.begin).click();
  scrollToEnd();
  await expect.element(cards.nth(25)).toBeInTheDocument();
  // One row near the top and one that came with the scroll, so the list must come back as far down
  // as it had been loaded.
  for (const index of [1, 25]) await cards.nth(index).getByRole('checkbox').click();
  const bothStand = async () => {
    await expect.element(selectionBar).toHaveTextContent('已选 2 项');
    expect(page.getByRole('checkbox', { checked: true }).elements()).toHaveLength(2);
  };

  // The app can't tell whether the change was done, so it has to ask for the list again; the hold
  // below waits for that.
  await nextRequest({ path: batch.path, abort: true });
  if (batch.entry) {
    await selectionBar.getByRole('button', { name: '批量操作' }).click();
    await button(batch.entry).click();
  } else await selectionBar.getByRole('button', { name: '批量恢复' }).click();
  const after = holdReply(list);
  await page.getByRole('alertdialog').getByRole('button', { name: batch.answer }).click();
  await after.arrived;
  // Checked while the reload is under way and again when its rows have been taken in, as ticks
  // could be lost at either point.
  await bothStand();
  await after.release();
  await bothStand();

  const anew = holdReply(list);
  coverPages()();
  await anew.arrived;
  await anew.release();
  await bothStand();
});

test('a change that was done is told as done, though the list does not come again', async () => {
  const { address, list } = wholeActions.orders!;
  await openApp(address, { as: 'owner' });
  await cards.first().getByRole('checkbox').click();
  await selectionBar.getByRole('button', { name: '批量操作' }).click();
  await button('批量跟单').click();
  // Only the reload after the change fails; the change itself is answered.
  await nextRequest({ path: list, abort: true });
  // With the app's clock standing, the message can't run out before it is looked for. The function
  // returned isn't needed: the `afterEach` in hold.ts lets go.
  stopClock();
  await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click();
  await expect.element(button('重试')).toBeVisible();
  await expect.element(page.getByText('操作成功')).toBeVisible();
});

test('a tap that was meant for a card of the old list ticks none of the new one', async () => {
  const { address, list, text } = wholeActions.orders!;
  await openApp(address, { as: 'owner' });
  await expect.element(cards.first()).toBeVisible();
  await page.getByRole('searchbox').fill(text);
  const reply = holdReply(list);
  await button('查询').click();
  await reply.arrived;
  const rest = holdChanges();
  await reply.release();
  const box = cards.first().getByRole('checkbox');
  await tap(box, 1, { pause: 0.7 });
  await expect.element(box).not.toBeChecked();
  rest();
  // The same tap must now tick the box, which shows that the first one was aimed right and failed
  // only for its moment.
  await tap(box, 1, { pause: 0.7 });
  await expect.element(selectionBar).toHaveTextContent('已选 1 项');
});

test('far down a first tick brings no tools over what the finger aims at next: they are there already', async () => {
  await openApp(wholeActions.orders!.address, { as: 'owner' });
  await expect.element(cards.first()).toBeVisible();
  const box = cards.nth(5).getByRole('checkbox');
  box.element().scrollIntoView({ block: 'center' });
  const { left, top } = cards.first().element().closest('.area')!.getBoundingClientRect();
  const underSearch = () => document.elementFromPoint(left + 30, top + 80);
  const before = underSearch();
  expect(before).toHaveTextContent('新增');
  await box.click();
  await expect.element(selectionBar).toBeVisible();
  // The very same element, not one like it: nothing may have been laid over or moved there by the
  // tick.
  expect(underSearch()).toBe(before);
});

test('whoever comes back to a list goes on where they were', async () => {
  const { address, list } = wholeActions.orders!;
  await openApp(address, { as: 'owner' });
  await expect.element(cards.first()).toBeVisible();
  scrollToEnd();
  await expect.element(cards.nth(39)).toBeInTheDocument();
  const area = cards.first().element().closest('.area')!;
  cards.nth(30).element().scrollIntoView();
  const { scrollTop } = area;
  const again = holdReply(list);
  coverPages()();
  await again.arrived;
  await again.release();
  // Both pages must be there at once, 40 cards and not the first 20, while the offset may differ
  // by less than 300 pixels.
  expect([cards.elements().length, Math.abs(area.scrollTop - scrollTop) < 300]).toEqual([40, true]);
});

test('without a network the end of a list asks once, and again when the user scrolls or taps', async () => {
  const { address, list } = wholeActions.orders!;
  await openApp(address, { as: 'owner' });
  await expect.element(cards.first()).toBeVisible();
  const asked = async () => (await requests(list)).filter((request) => pageNoOf(request) === 2).length;
  // More failures than the two requests expected, so a list that kept asking would go on failing
  // and be counted.
  await nextRequest({ path: list, abort: true, times: 50 });
  scrollToEnd();
  await expect.element(button('重试')).toBeVisible();
  const settled = async () => {
    // Thirty frames, about half a second at 60 a second, give the app time for requests it should
    // not make.
    for (let frame = 0; frame < 30; frame++) await new Promise(requestAnimationFrame);
    await expect.element(button('重试')).toBeVisible();
  };
  await settled();
  expect(await asked()).toBe(1);
  // A finger scrolls nothing into view.
  (button('重试').element() as HTMLElement).click();
  await settled();
  // One more, from the tap alone; a locator's click could have scrolled the button into view and
  // set off a request of its own.
  expect(await asked()).toBe(2);
});
