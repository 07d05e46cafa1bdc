/** What a product's own card offers. */
import { expect, test, vi } from 'vitest';
import { page, userEvent, type Locator } from 'vitest/browser';
import { listProductBuyLinks, listUserProductLimits } from '@/api/product';
import { recordsOf } from '@/utils/records';
import { apiPost, apiPut } from '@/utils/request';
import { nextRequest, requests, startAt } from '../../../../../test/app';
import { holdReply } from '../../../../../test/hold';
import { fromUpstream, openProducts, own, productTab, sent } from '../../../../../test/products';

/**
 * Counts list requests so far; comparing two counts shows whether an action reloaded the list or
 * only patched the card.
 */
const listed = async () => (await requests('/quenta/qntProduct/list')).length;
/**
 * Dialogs whose button reads otherwise pass their own word, such as 确定, 添加 or 确认删除.
 */
const save = (dialog: Locator, name = '保存') => dialog.getByRole('button', { name });

/**
 * Waits until the dialog shows, so callers can act on it at once. The result is a locator, which
 * is looked up anew at each use and so also finds a later dialog of the same title.
 */
async function open(card: Locator, button: string | RegExp, title: string | RegExp): Promise<Locator> {
  await card.getByRole('button', { name: button }).click();
  const dialog = page.getByRole('dialog', { name: title });
  await expect.element(dialog).toBeVisible();
  return dialog;
}

// Each row has its own path and body shape: ids as text or as an array, the value as 'Y' or as 0.
// The bodies are compared whole, so these differences count.
test.each([
  ['是否预售', '是', 'batchSetPresale', { ids: String(own.id), hasPresale: 'Y' }],
  ['收集完成图', '否', 'batchUpdateField', { ids: [own.id], fieldName: 'has_collect_complete_img', fieldValue: 0 }],
  ['已上架', '否', 'batchOnOrOffShelf', { productIds: String(own.id), hasShelf: 0 }],
])('%s → %s: a refusal keeps the choice, two quick taps send one change, the list follows', async (chip, value, path, body) => {
  await openProducts();
  const dialog = await open(own.card, chip, chip === '已上架' ? '上架状态' : chip);
  // An exact match is needed because '是' and '否' are also part of titles such as 是否预售.
  await dialog.getByText(value, { exact: true }).last().click();
  // Set up before the click, so that this save is the one refused.
  await nextRequest({ path: `/quenta/qntProduct/${path}`, body: { success: false, message: '产品已锁定' } });
  await save(dialog).click();
  await expect.element(page.getByText('产品已锁定')).toBeVisible();
  await expect.element(dialog.getByRole('radio', { name: value })).toBeChecked();

  // Counted after the refusal, so that the one further request expected below can only come from
  // the successful save.
  const before = await listed();
  // Holding the reply keeps the first save under way while the second click of the double click
  // lands.
  const reply = holdReply(`/quenta/qntProduct/${path}`);
  await save(dialog).dblClick();
  await reply.release();
  await expect.element(dialog).not.toBeInTheDocument();
  // One body from the refused try and one from the double click; a third would mean that the
  // second tap was sent as well.
  expect(await sent(path)).toEqual([body, body]);
  await vi.waitFor(async () => expect(await listed()).toBe(before + 1));
});

test('discounts: hidden roles travel unchanged, and orders follow only where the user saw and ticked it', async () => {
  await openProducts();
  const dialog = await open(own.card, '0.92', /^折扣设置/);
  const sync = dialog.getByRole('checkbox', { name: /同步修改订单折扣/ });
  const field = (name: string) => dialog.getByRole('textbox', { name, exact: true });
  await expect.element(field('代理折扣')).toBeVisible();
  // Five roles have extended columns, the sixth has none.
  await expect.element(field('社群老客折扣')).toBeVisible();
  // This role gets no field, yet its discount must still be in the body that is sent.
  await expect.element(field('线下门店折扣')).not.toBeInTheDocument();

  // The same number as 0.92, only written differently, so the offer to change orders must not
  // appear. The text itself is sent as typed.
  await field('默认折扣').fill('0.920');
  await expect.element(sync).not.toBeInTheDocument();
  await field('代理折扣').fill('abc');
  await save(dialog).click();
  await expect.element(page.getByText('代理折扣格式错误')).toBeVisible();
  await field('代理折扣').fill('0.8');
  // The box is there only now that a discount has really changed, from the 代理 field; ticking it
  // gives `hasUpdateDiscount: 1` below.
  await sync.click();
  await save(dialog).click();
  await expect.element(dialog).not.toBeInTheDocument();

  const [body] = (await sent('saveDiscountSetting')) as { roleDiscounts: object[]; userDiscounts: object[] }[];
  expect(body).toMatchObject({ productId: own.id, discount: '0.920', refundCalWay: 1, hasUpdateDiscount: 1 });
  // All nine roles travel, including 线下门店, which the dialog didn't show. Leaving it out would fail
  // here.
  expect(body!.roleDiscounts).toHaveLength(9);
  expect(body!.roleDiscounts[1]).toEqual({ roleId: '2', roleName: '代理', discount: '0.8' });
  expect(body!.userDiscounts).toMatchObject([{ userId: 1, discount: 0.92 }]);
});

test('discounts: another refund way empties what would be another number under it, and put back brings it back, also after a lost reply', async () => {
  await openProducts();
  const dialog = await open(own.card, '0.92', /^折扣设置/);
  // Reads the fields afresh at each call, in page order, so two snapshots can be compared place by
  // place.
  const numbers = () => dialog.getByRole('textbox').elements().map((field) => (field as HTMLInputElement).value);
  // The radios become usable once the settings are loaded; a snapshot taken earlier could hold
  // empty fields.
  await expect.element(dialog.getByRole('radio').first()).toBeEnabled();
  const before = numbers();
  // Makes sure there is something to lose, otherwise the comparison after switching back would
  // prove nothing.
  expect(before.filter(Boolean).length).toBeGreaterThan(2);
  await dialog.getByText('报单金额-到手价*件数').click();
  expect(numbers().filter(Boolean)).toEqual([]);
  await expect.element(dialog).toHaveTextContent('原来的数值已全部清空');
  await save(dialog).click();
  const question = page.getByRole('alertdialog');
  // An empty default is not refused outright but has to be confirmed, so the request leaves only
  // after the question is answered.
  await expect.element(question).toHaveTextContent('默认到手价还没有填写');
  // The save is cut off and reported as failed. The numbers of the first way must outlive that try
  // too, not just the switch between the ways.
  await nextRequest({ path: '/quenta/qntProduct/saveDiscountSetting', abort: 'afterwards' });
  await question.getByRole('button', { name: '确定' }).click();
  await expect.element(page.getByText('保存折扣设置失败')).toBeVisible();
  await dialog.getByText('报单金额*(1-折扣)').click();
  expect(numbers()).toEqual(before);
  await save(dialog).click();
  await expect.element(dialog).not.toBeInTheDocument();
  // The last body, because the aborted save may be recorded before it.
  expect((await sent('saveDiscountSetting')).at(-1)).toMatchObject({ refundCalWay: 1, discount: '0.92', userDiscounts: [{ discount: 0.92 }] });
});

test('discounts that could not be loaded are not saved over', async () => {
  await openProducts();
  // Must be in place before the dialog opens, since opening it starts the loading.
  await nextRequest({ path: '/quenta/userProductLimitConfig/list', status: 500 });
  const dialog = await open(own.card, '0.92', /^折扣设置/);
  await expect.element(dialog).toHaveTextContent('客户折扣加载失败');
  await expect.element(save(dialog)).toBeDisabled();
  await dialog.getByRole('button', { name: '重试' }).click();
  await expect.element(save(dialog)).toBeEnabled();
  // The retry only loads again and frees the button; it must not save by itself.
  expect(await sent('saveDiscountSetting')).toEqual([]);
});

test('a late reply for one product never reaches the dialog of another', async () => {
  await openProducts();
  // Catches the first dialog's request, which is left hanging while that dialog is closed and
  // another product's is opened.
  const late = holdReply('/quenta/userProductLimitConfig/list');
  const first = await open(own.card, /^\d+\.\dw$/, `额度设置 - ${own.name}`);
  await first.getByRole('button', { name: '取消' }).click();
  const second = await open(fromUpstream.card, /^\d+\.\dw$/, `额度设置 - ${fromUpstream.name}`);
  // Shows that the second dialog has its own, empty reply before the late one is let go; the same
  // text must still stand afterwards.
  await expect.element(second).toHaveTextContent('暂无客户单独额度');
  await late.release();
  await expect.element(second).toHaveTextContent('暂无客户单独额度');
});

test('quotas: the total in steps, one customer more, one less', async () => {
  await openProducts();
  const dialog = await open(own.card, '500.0w', /^额度设置/);
  // One step is 10,000, so 500.0w, which is 5,000,000, becomes the 5,010,000 expected below.
  await dialog.getByRole('button', { name: '+1W' }).click();
  await dialog.getByRole('button', { name: /^移除/ }).click();
  await dialog.getByRole('button', { name: '+ 添加客户' }).click();
  await page.getByRole('option').nth(4).click();
  await page.getByRole('button', { name: '完成', exact: true }).click();
  await save(dialog).click();
  // The added customer has no amount yet, and an empty one is refused.
  await expect.element(page.getByText('请填写客户额度')).toBeVisible();

  // Zero is a real limit and not the same as empty, so it is accepted and sent as the number 0.
  await dialog.getByRole('textbox').last().fill('0');
  await save(dialog).click();
  await expect.element(dialog).not.toBeInTheDocument();
  // The removed customer is simply absent from `items`; the one left is the customer just added.
  expect(await sent('/quenta/userProductLimitConfig/batchSaveLimit')).toEqual([
    { productId: own.id, totalLimitMoney: 5_010_000, items: [{ userId: 5, limitAmount: 0 }] },
  ]);
});

test('quotas and discounts that a colleague sets while their dialog is open stay', async () => {
  await openProducts();
  const quotas = await open(own.card, '500.0w', /^额度设置/);
  const amount = quotas.getByRole('textbox').last();
  // The dialog must have loaded the old amount before the colleague's change, or there would be no
  // conflict to test.
  await expect.element(amount).toHaveValue('500');
  const limits = '/quenta/userProductLimitConfig/batchSaveLimit';
  const first = recordsOf((await listUserProductLimits(own.id)).result).find(({ limitAmount }) => limitAmount);
  const others = { userId: 7, limitAmount: 300 };
  // Plays the colleague: raises the total and adds customer 7 behind the open dialog's back.
  await apiPost(limits, { productId: own.id, totalLimitMoney: 9_000_000, items: [{ userId: Number(first!.userId), limitAmount: 500 }, others] });
  await amount.fill('800');
  await save(quotas).click();
  await expect.element(quotas).not.toBeInTheDocument();
  // Only the amount typed here, 800, replaces the stored one; total and customer 7 come from the
  // colleague. The last body is taken because the colleague's own post went to the same path.
  expect((await sent(limits)).at(-1)).toMatchObject({ totalLimitMoney: 9_000_000, items: [{ userId: Number(first!.userId), limitAmount: 800 }, others] });

  const discounts = await open(own.card, '0.92', /^折扣设置/);
  const agents = discounts.getByRole('textbox', { name: '代理折扣', exact: true });
  await expect.element(agents).toBeVisible();
  const roleDiscounts = [{ roleId: '3', roleName: '老板', discount: '0.5' }];
  // Again behind the open dialog: another default, 0.5 for role 3 and no customer discounts left.
  await apiPost('/quenta/qntProduct/saveDiscountSetting', { productId: own.id, discount: '0.9', refundCalWay: 1, hasUpdateDiscount: 0, roleDiscounts, userDiscounts: [] });
  await agents.fill('0.8');
  await save(discounts).click();
  await expect.element(discounts).not.toBeInTheDocument();
  const body = (await sent('saveDiscountSetting')).at(-1);
  expect(body).toMatchObject({ discount: '0.9', userDiscounts: [] });
  // Role 2 carries the user's edit and role 3 the colleague's. Other roles may stand beside them
  // in any order.
  expect(body).toHaveProperty('roleDiscounts', expect.arrayContaining([expect.objectContaining({ roleId: '2', discount: '0.8' }), expect.objectContaining({ roleId: '3', discount: '0.5' })]));
});

test('the upstream channel: another account, each flag in its own form, never the password', async () => {
  await openProducts();
  const dialog = await open(fromUpstream.card, '搬砖', /^渠道信息/);
  await expect.element(dialog).not.toHaveTextContent('Channel-');
  await dialog.getByRole('button', { name: /^报单上级/ }).click();
  await page.getByRole('option', { name: '云采直供' }).click();
  await dialog.getByRole('textbox', { name: '固定赚点' }).fill('0.03');
  await dialog.getByRole('switch', { name: '关闭自动推单' }).click();
  // The failed save must keep the dialog and all its choices, because the second save below is
  // pressed without filling in anything again.
  await nextRequest({ path: '/quenta/qntProduct/updateUpperInfo', status: 500, body: { message: '上级接口超时' } });
  await save(dialog).click();
  await expect.element(page.getByText('上级接口超时')).toBeVisible();

  await save(dialog).click();
  await expect.element(dialog).not.toBeInTheDocument();
  // Skips the body of the failed try.
  const [, body] = await sent('updateUpperInfo');
  // Compared whole, so an added password field would fail the test. Some flags go as 0 or 1 and
  // others as true or false, and neither form may turn into the other.
  expect(body).toEqual({
    id: fromUpstream.id,
    upperConfigId: '3',
    upperReportUrl: expect.stringContaining('/88001') as string,
    inRefundCalWay: 6,
    inDiscount: 0.91,
    managerInDiscount: 0.9,
    profitDiscount: 0.03,
    parentRefundStatus: 0,
    hasValidUpperLimit: 1,
    hasFollowUpperExtendField: 1,
    hasCloseAutoPush: true,
    hasCloseAutoRefund: false,
    hasAutoSyncUpperLink: true,
    hasExtendUpperBuyLink: 1,
  });
});

test('hidden report fields: unticked ones, in their own order; the card shows the change without a new list', async () => {
  await openProducts();
  // The second round builds on the first, so the dialog must open with 金额 already unticked. The
  // result 'orderNo,price' follows the fields' own order, not the order of the clicks.
  for (const [tick, fields] of [
    ['金额', 'price'],
    ['订单号', 'orderNo,price'],
  ] as const) {
    const dialog = await open(own.card, '基础字段', '基础字段');
    await dialog.getByRole('checkbox', { name: tick }).click();
    await save(dialog, '确定').click();
    await expect.element(dialog).not.toBeInTheDocument();
    expect((await sent('updateReportHiddenFields')).at(-1)).toEqual({ id: own.id, reportHiddenFields: fields });
  }
  // Only the first load of the page: both changes reached the card by patching it.
  expect(await listed()).toBe(1);
});

test('buy links: blanks are refused, two quick taps add one, deleting asks, an edit keeps unknown fields', async () => {
  await openProducts();
  const links = '/quenta/qntProductBuyLink';
  const dialog = await open(own.card, '购买链接', '购买链接');
  const form = (name: string) => dialog.getByRole('textbox', { name });
  const entries = dialog.getByRole('listitem');
  await expect.element(entries).toHaveLength(2);
  // Blanks alone count as empty, even with the link filled in.
  await form('链接名').fill('  ');
  await form('链接内容').fill('https://mall.example/7');
  await save(dialog, '添加').click();
  await expect.element(page.getByText('请填写链接名和链接内容')).toBeVisible();

  await form('链接名').fill('旗舰店');
  const reply = holdReply(`${links}/add`);
  await save(dialog, '添加').dblClick();
  await reply.release();
  await expect.element(entries).toHaveLength(3);
  // Two clicks while the reply was held, one request.
  expect(await sent(`${links}/add`)).toEqual([
    { productId: own.id, linkType: 1, linkName: '旗舰店', buyLink: 'https://mall.example/7' },
  ]);

  // `sortNo` has no field in the form; it is here to show that an edit sends back what it doesn't
  // know.
  const stored = { id: 'a1', productId: own.id, linkType: 1, linkName: '一', buyLink: 'x', sortNo: 4 };
  await nextRequest({ path: `${links}/list`, body: { success: true, result: { records: [stored] } }, times: 2 });
  await entries.last().getByRole('button', { name: '删除' }).click();
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('确定删除“旗舰店”？');
  await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click();
  // The list now comes from the prepared reply, which also leaves a single 编辑 button to find.
  await expect.element(entries).toHaveLength(1);
  await dialog.getByRole('button', { name: '编辑' }).click();
  await form('链接名').fill('二');
  await save(dialog).click();
  await vi.waitFor(async () => expect(await sent(`${links}/edit`)).toEqual([{ ...stored, linkName: '二' }]));
});

test('a single product is deleted after a second question, one with too many orders never', async () => {
  await openProducts();
  const dialog = await open(own.card, '删除', '删除产品');
  await save(dialog, '确认删除').click();
  await page.getByRole('alertdialog').getByRole('button', { name: '确认删除' }).click();
  await expect.element(own.card).not.toBeInTheDocument();
  // With the box left alone the orders are kept, which is sent as '0'.
  expect(await requests('/quenta/qntProduct/delete')).toMatchObject([{ query: { id: String(own.id), deleteOrders: '0' } }]);

  await page.getByRole('searchbox').fill('西部数据移动硬盘 2T');
  await userEvent.keyboard('{Enter}');
  const disk = page.getByRole('article', { name: '西部数据移动硬盘 2T', exact: true });
  await open(disk, '删除', '删除产品');
  // `dialog` was made for the first product, but it is found by its title and so now means the
  // disk's dialog.
  await expect.element(dialog.getByRole('checkbox')).toBeDisabled();
  await save(dialog, '确认删除').click();
  await expect.element(page.getByText('关联订单过多，请先删除订单')).toBeVisible();
  // Still the one request of the first product; the refusal came before anything was sent.
  expect(await requests('/quenta/qntProduct/delete')).toHaveLength(1);
});

test('the report link and its text for customers are copied, also when the domain did not load at first; the amount leads to the orders', async () => {
  await openProducts();
  await expect.element(own.card).toBeVisible();
  // Fails the request for the domain when the page starts again; the card is awaited first so that
  // the earlier load doesn't use up this reply.
  await nextRequest({ path: '/sys/sysDepart/getLoginUserDepart', status: 500 });
  startAt(productTab);
  // One request from the first start and the failed one from the second. Only then is the button
  // pressed, so the link has to be obtained after a failure.
  await vi.waitFor(async () => expect(await requests('/sys/sysDepart/getLoginUserDepart')).toHaveLength(2));
  const link = `https://baodan.velquo.example/quenta/link/h5/order/upload/${own.id}`;
  const [shop, other] = recordsOf((await listProductBuyLinks(own.id)).result);
  // Changed on the server without the card knowing, so the copied text must fetch the links when
  // the button is pressed.
  await apiPut('/quenta/qntProductBuyLink/edit', { ...shop, buyLink: 'https://mall.example/corrected' });
  // A link without a name is copied as the bare link, without a leading colon.
  await apiPut('/quenta/qntProductBuyLink/edit', { ...other, linkName: '' });
  await own.card.getByRole('button', { name: '推广' }).click();
  await expect.element(page.getByText('推广信息已复制')).toBeVisible();
  // Empty lines are dropped before comparing, so the spacing may change but not the lines or their
  // order.
  expect((await navigator.clipboard.readText()).split('\n').filter(Boolean)).toEqual([
    `项目：${own.name}`,
    '购买链接：',
    `${shop!.linkName}：https://mall.example/corrected`,
    other!.buyLink,
    '拍下后 48 小时内报单，签收后上传完成图。',
    `报单链接：${link}`,
  ]);
  await own.card.getByRole('button', { name: '查看该产品的订单' }).click();
  await expect.poll(() => location.hash).toContain('/pages/tabbar/order');
});
