/**
 * One day in the business through its screens, with three people: what one does, the others see, and
 * figures and logs tell of it. Figures are compared with those of the morning.
 */
import { expect, test } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { saveScanSource } from '@/utils/scan-input/settings';
import { getToken, setToken } from '@/utils/session';
import { freshPhone, signIn, startAt, tellServer } from './app';
import { changesSince, figures } from './figures';
import { answerFileChooser, pictureFile } from './files';
import { chooseEntry, chooseExport, orderTab } from './orders';
import { typedAt } from './scanner-gun';

const dialog = page.getByRole('dialog');
const question = page.getByRole('alertdialog');
const region = (name: string) => page.getByRole('region', { name });
/**
 * Plain names are matched in full; a pattern decides for itself how much it covers.
 */
const button = (name: string | RegExp, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: typeof name === 'string' });
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
const card = (name: string | RegExp) => page.getByRole('article', { name, exact: true });
const seen = (text: string | RegExp, within: Pick<Locator, 'getByText'> = page) => expect.element(within.getByText(text, { exact: true }).first()).toBeVisible();
const gone = (part: Locator) => expect.element(part).not.toBeInTheDocument();

const productName = '年末专供 电动牙刷';
const orderNo = '2612230000000017';
const trafficNo = 'SF2612230000017';
const customer = '13910048611';

/**
 * Signs somebody in on the same phone, so whatever follows runs as that person until the next
 * sign-in.
 */
async function work(as: string, address: string): Promise<void> {
  await signIn(as);
  saveScanSource('bluetooth');
  startAt(address);
}

/** Leaves one card in the list. */
async function find(text: string): Promise<Locator> {
  await page.getByRole('searchbox').fill(text);
  await button('查询').first().click();
  // Not tied to the text: it means whatever cards are on the page, so it stands for this one only
  // while the search stays in place.
  const found = page.getByRole('article');
  await expect.element(found).toHaveLength(1);
  return found;
}

/**
 * These are mere key presses, with no locator that waits for its target, so callers must first see
 * that the page is ready.
 */
const scan = (code: string): void => typedAt(performance.now(), `${code}{Enter}`);

/** Who did what, newest first. */
async function expectLog(...deeds: string[]): Promise<void> {
  // From '08:15周岚 通过 继承产品 进行了' this makes '周岚 继承产品'. Digits are barred from the name, so a time
  // that textContent runs straight into it is left out. An entry of another form gives undefined
  // and fails the comparison.
  const told = () => dialog.getByRole('article').elements().map(({ textContent }) => /([^\s\d]+) 通过 (\S+) 进行了/.exec(textContent!)?.slice(1).join(' '));
  // The whole list is compared, so a deed too many fails as well as one that is missing.
  await expect.poll(told).toEqual(deeds);
  await button('关闭', dialog).last().click();
}

/** The owner's home page: the day's figures, and what is to be done. */
async function home(): Promise<Record<string, number>> {
  // Leaves the owner signed in, which the steps after a call of home() rely on.
  await work('owner', '/pages/index/index');
  return {
    ...(await figures(region('今日报单'), ['¥', '今日订单', '今日利润'])),
    ...(await figures(region('订单待办'), ['返款待审核', '待打款给客户', '搬砖待报'], 'before')),
  };
}

/** The sums of the order list, for whoever reports orders. */
async function reported(): Promise<Record<string, number>> {
  await work('clerk', orderTab);
  return figures(region('统计'), ['总单数', '总件数', '今日报单', '实付总额']);
}

/** What the packer has taken in so far. */
async function takenIn(): Promise<Record<string, number>> {
  await work('packer', '/pages/warehouse/barcodeList');
  await button('统计').click();
  return figures(dialog.getByRole('row', { name: /^刘佳宁/ }), ['单', '件'], 'before');
}

async function inheritProduct(): Promise<void> {
  await work('owner', '/pages/mine/upperConfigList');
  await button('继承产品', card('华南总仓')).click();
  await dialog.getByRole('radio', { name: '未继承' }).click();
  await button('继承', card('飞利浦电动牙刷 HX6859 礼盒装')).click();
  await page.getByRole('button', { name: /^项目 / }).click();
  await page.getByRole('option', { name: /^京东自营/ }).first().click();
  await field('产品名').fill(productName);
  await field('默认折扣').fill('0.94');
  await button('确认继承', dialog).click();
  await gone(button('确认继承', dialog));
}

async function reportOrder(): Promise<void> {
  await work('clerk', '/pages/order/form');
  await field('订单号').fill(orderNo);
  await field('金额').fill('199.99');
  await page.getByRole('button', { name: /^报单用户 / }).click();
  await page.getByRole('option', { name: customer }).click();
  await button('确定', dialog).click();
  await field('物流单号').fill(trafficNo);
  await page.getByRole('button', { name: /^产品 / }).click();
  await dialog.getByRole('searchbox').fill(productName);
  await button('搜索', dialog).click();
  await page.getByRole('option', { name: productName }).click();
  await page.getByRole('radio', { name: '图片' }).click();
  await page.getByRole('button', { name: /添加/ }).first().click();
  await answerFileChooser(await pictureFile(40, 40));
  // The picture has to be in the form before the order is saved.
  await expect.element(page.getByRole('img').first()).toBeVisible();
  await button('保存').click();
  await gone(button('保存'));
}

/**
 * Needs the order list to be open, and finds the order there itself. An empty choice is for a
 * dialog that only wants a confirmation, as with 确认返款.
 */
async function change(entry: string, choice: string, press: string, becomes: string): Promise<void> {
  const order = await find(orderNo);
  await order.getByRole('checkbox').click();
  await chooseEntry(entry);
  if (choice) await dialog.getByText(choice, { exact: true }).click();
  await button(press, dialog).click();
  await seen(becomes, order);
}

/** The parcel is collected, and taken in with the goods that its order expects. */
async function takeParcelIn(): Promise<void> {
  await work('packer', '/pages/warehouse/collectScan');
  // The scan must not start before the page is up, so its text is awaited first.
  await seen('仅显示当前账号');
  scan(trafficNo);
  await seen('已揽件', card(trafficNo));

  startAt('/pages/tabbar/warehouse');
  await page.getByText('嘉定仓 12月22日').click();
  await button('开始入库').click();
  await dialog.getByRole('switch', { name: '自动补齐' }).click();
  await button('开始', dialog).click();
  // The code has to reach the page and not the dialog.
  await gone(dialog);
  scan(trafficNo);
  // One item, as the order was reported with a single piece.
  await seen(/^已按订单欠缺自动带入 1 项/);
  await button('完成入库').click();
  await seen('已匹配', card(trafficNo));
}

/** Its goods get their price, which is billed, audited and paid to whoever claims the parcel. */
async function payForParcel(): Promise<void> {
  await work('owner', '/pages/warehouse/itemList');
  await button('修改单价', await find(trafficNo)).click();
  await dialog.getByPlaceholder('必填').fill('12.35');
  await button('保存', dialog).click();
  await button('关闭', dialog).last().click();

  startAt('/pages/warehouse/settleConfirmList');
  const confirmation = await find(trafficNo);
  await confirmation.getByRole('checkbox').click();
  await button('生成结算单').click();
  await button('确认生成', dialog).click();
  await button('关闭', dialog).last().click();
  // The number is awaited here because element() in the next step reads what is on the page at
  // once. The bill is then searched by it.
  await expect.element(confirmation.getByText(/^JS/)).toBeVisible();
  const billNo = confirmation.getByText(/^JS/).element().textContent!;

  startAt('/pages/warehouse/settleBillList');
  const bill = await find(billNo);
  await seen('¥12.35', bill);
  await button('审核', bill).click();
  await button('提交审核', dialog).click();
  await button('打款', bill).click();
  await button('确认打款', dialog).click();
  await seen('已打款', bill);
  startAt('/pages/warehouse/claimList');
  await seen('已结算 ¥12.35', await find(trafficNo));
}

test('one day in the business', { timeout: 240_000 }, async () => {
  freshPhone();
  await signIn('owner');
  // The department takes in goods of its library.
  await tellServer('department', { warehouseMatchRule: 2 });
  // The three sign in one after the other, each await ending before the next starts, as they share
  // one session. The match rule is set by then, so it can't count as a change of the day.
  const morning = { home: await home(), reported: await reported(), takenIn: await takenIn() };

  await inheritProduct();
  await reportOrder();
  // Kept while the clerk is signed in, since home() puts the owner in their place; it is used
  // again at the very end.
  const clerksToken = getToken();
  // Figures that stayed the same are left out of the changes, so one that moved unexpectedly fails
  // here, too. Expected is one order of one piece for 199.99.
  expect(changesSince(morning.reported, await reported())).toEqual({ 总单数: 1, 总件数: 1, 今日报单: 199.99, 实付总额: 199.99 });
  // What the sale adds to the day; the to-dos come and go on top of it.
  const sold = { '¥': 199.99, 今日订单: 1, 今日利润: 10 };
  expect(changesSince(morning.home, await home())).toEqual({ ...sold, 搬砖待报: 1 });

  // It is reported upstream; the refund passes, and is paid by the sheet for the bank.
  startAt(orderTab);
  await button(/^上级/, await find(orderNo)).click();
  await button('确认推单', dialog).click();
  await seen('成功 1 单，失败 0 单', dialog);
  await button('关闭', dialog).last().click();
  await change('修改订单状态', '返款待审核', '确认修改', '返款待审核');
  // Once reported upstream, the order no longer counts under 搬砖待报 and waits for the audit of its
  // refund instead.
  expect(changesSince(morning.home, await home())).toEqual({ ...sold, 返款待审核: 1 });
  startAt(orderTab);
  await change('返款审核', '审核通过', '确认审核', '返款审核通过');
  await card(orderNo).getByRole('checkbox').click();
  const sheet = await chooseExport('导出银行卡打款');
  await sheet.getByRole('combobox', { name: '500小额' }).selectOptions('建设银行-陈思远');
  await button('确认导出', sheet).click();
  await expect.element(card(/^银行卡打款/)).toBeVisible();
  startAt(orderTab);
  await change('确认返款', '', '确认返款', '已返款');

  await takeParcelIn();
  expect(changesSince(morning.takenIn, await takenIn())).toEqual({ 单: 1, 件: 1 });
  await payForParcel();
  startAt('/pages/warehouse/dailyReport');
  // These are whole figures, not changes since the morning: the report holds this one parcel, and
  // all of its 12.35 is claimed.
  expect(await figures(page.getByLabelText('合计'), ['总件数', '总价', '已认领金额', '未认领金额'])).toEqual({ 总件数: 1, 总价: 12.35, 已认领金额: 12.35, 未认领金额: 0 });

  // Every log names who did what.
  startAt('/pages/warehouse/barcodeList');
  await button('修改日志', await find(trafficNo)).click();
  // The newest comes first: the price, which was '-' before, set by the owner, then the intake by
  // the packer.
  await expect.element(dialog).toHaveTextContent(/结算价.*周岚.*确认结算价.*- → 12.35.*新建.*刘佳宁.*扫码入库/);
  startAt('/pages/tabbar/product');
  const product = await find(productName);
  await expect.element(product).toHaveTextContent('今日 / 总单 / 总额1 / 1 / 199.99');
  await button('变更轨迹', product).click();
  await expectLog('周岚 继承产品');
  startAt(orderTab);
  const order = await find(orderNo);
  await seen('全部签收', order);
  await button('轨迹', order).click();
  // Reads the order's day backwards. The intake stands on top because the parcel was taken in
  // after the refund had been paid.
  await expectLog('刘佳宁 入库匹配', '周岚 确认返款', '周岚 返款审核', '周岚 修改订单状态', '周岚 推送上级', '陈思远 新增订单');

  // An order that is deleted by mistake is missing everywhere until it comes back.
  await card(orderNo).getByRole('checkbox').click();
  await chooseEntry('批量删除');
  await dialog.getByRole('textbox', { name: '删除原因' }).fill('点错了');
  await button('确认删除', dialog).click();
  await button('确定', question).click();
  await gone(card(orderNo));
  // Empty means that the figures of the home page are back at their morning values, the sale
  // included.
  expect(changesSince(morning.home, await home())).toEqual({});
  startAt('/pages/recycle/index?tab=order');
  await button('恢复', card(orderNo)).click();
  await button('恢复', question).click();
  await gone(card(orderNo));
  // Once restored, the order counts as a sale again, and with its refund paid it adds no to-do.
  expect(changesSince(morning.home, await home())).toEqual(sold);

  // Whoever leaves the business is frozen, and can do nothing more.
  startAt('/pages/mine/sysUserList');
  await button('冻结', await find('clerk')).click();
  await button('确定', question).click();
  await expect.element(button('解冻')).toBeVisible();
  // Acts as the clerk's phone, which still holds the token from before the freeze. Opening the
  // orders with it must end at the button 进入系统.
  setToken(clerksToken);
  startAt(orderTab);
  await expect.element(button('进入系统')).toBeVisible();
});
