/*
 * Runs the export dialogs in a browser against a test server and checks the requests that leave as
 * well as what is shown. The first test covers the choice of columns and presets; the others cover
 * payout sheets: who is paid, to which card, and when an export must be held back. Replies are
 * made to fail, wait or change with `nextRequest` and `holdReply`, which have to be set before the
 * click that sends the request.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { nextRequest, requests } from '../../../../../test/app';
import { holdReply } from '../../../../../test/hold';
import { chooseExport, openOrders, sentOrders } from '../../../../../test/orders';

// Each test starts from the same opened list; one of them opens it again with another query.
beforeEach(async () => {
  await openOrders({ orderStatuses: '9' });
});

/**
 * A locator is resolved when it is used, so this one stands for whichever dialog is open at that
 * moment.
 */
const dialog = page.getByRole('dialog');
/**
 * `exact` keeps a short name from also matching a button whose name merely contains it.
 */
const press = (name: string) => dialog.getByRole('button', { name, exact: true }).click();
const saved = () => page.getByText('保存成功');

test('columns are chosen one by one, by group or by preset, and kept as a preset', async () => {
  await chooseExport('导出订单');
  await press('全选');
  // All groups are on after 全选, so this click takes the picture group off and must leave the basic
  // group pressed.
  await press('图片字段');
  await expect.element(dialog.getByRole('button', { name: '基础字段' })).toHaveAttribute('aria-pressed', 'true');
  // The preset replaces the ticks so far; two more fields are then added by hand.
  await press('发货用');
  await dialog.getByRole('checkbox', { name: /^订单图\s*图片/ }).click();
  await dialog.getByRole('checkbox', { name: '创建时间' }).click();

  await press('保存为预设');
  const named = page.getByRole('dialog', { name: '保存为预设' });
  // The spaces around the name must be gone in the saved preset.
  await named.getByRole('textbox').fill(' 仓库 ');
  await expect.element(named).toHaveTextContent('已选中 6 个字段');
  await named.getByRole('button', { name: '确定' }).click();
  await expect.element(saved()).toBeVisible();
  // 创建时间 was ticked last and yet comes first: the order of columns doesn't follow the order of
  // clicks.
  const titles = ['创建时间', '订单号', '产品', '件数', '物流单号', '订单图'];
  expect(await sentOrders('/quenta/orderExportFieldStorage/add')).toEqual([{ name: '仓库', content: JSON.stringify(titles), classify: 1 }]);

  // Changes the ticks on purpose, so that the saved preset has something to restore.
  await press('基础字段');
  await press('仓库');
  // Deleting the preset must not clear the ticks it has set; the export below still carries all
  // six titles.
  await press('删除预设 仓库');
  await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click();
  await expect.element(dialog.getByText('仓库')).not.toBeInTheDocument();

  await press('确认导出');
  await expect.poll(() => sentOrders('/order/exportXlsByEasy')).toMatchObject([{ inclusions: titles.join(',') }]);
});

test('payees are those of the listed orders, and nobody else is paid', async () => {
  // Opens the list with a narrower query than `beforeEach` did, so the payees have to follow the
  // current one.
  const orders = await openOrders({ orderStatuses: '9', upperOrderStatusNull: true });
  await chooseExport('导出银行卡打款');
  await expect.element(dialog.getByRole('article').first()).toBeVisible();
  // The request for payees names the orders by id, and its first twenty must be the listed ones in
  // the same order.
  const [condition] = (await sentOrders('/quenta/qntUserBankInfo/listSelectionByOrderParams')) as { idList: string[] }[];
  // An id that a number holds exactly may travel as one.
  expect(condition!.idList.slice(0, 20).map(String)).toEqual(orders.map(({ id }) => id));
  await press('确认导出');
  // The sheet is made for the very ids whose payees were shown, not for a query that is run anew.
  await expect.poll(() => sentOrders('/order/exportXlsByEasy')).toMatchObject([{ selections: condition!.idList.join(',') }]);
});

test('payments are confirmed only as they stand on the screen', async () => {
  await chooseExport('导出银行卡打款');
  const payees = dialog.getByRole('article');
  // Waits for the first payees; otherwise their absence further down would prove nothing.
  await expect.poll(() => payees.elements().length).toBeGreaterThan(9);
  const list = '/quenta/qntUserBankInfo/listSelectionByOrderParams';
  await nextRequest({ path: list, status: 500 });
  // Holds back the failing reply, so that the time between request and failure can be looked at.
  const reply = holdReply(list);
  await dialog.getByText('仅按用户', { exact: true }).click();
  const confirm = dialog.getByRole('button', { name: '确认导出' });
  // While the new grouping loads, the old payees are gone and nothing can be confirmed.
  await expect.element(confirm).toBeDisabled();
  expect(payees.elements()).toHaveLength(0);
  await reply.release();
  await expect.element(dialog.getByText('收款卡加载失败')).toBeVisible();
  // A failed load must not free the button either; only the retry brings payees back.
  await expect.element(confirm).toBeDisabled();

  await press('重试');
  await expect.poll(() => payees.elements().length).toBeGreaterThan(9);
  const cards = dialog.getByRole('combobox', { name: '收款卡' });
  // Looks for a payee with exactly two options, so that the second can be chosen in place of the
  // first.
  const withTwo = (cards.elements() as HTMLSelectElement[]).findIndex(({ options }) => options.length === 2);
  const second = (cards.nth(withTwo).element() as HTMLSelectElement).options[1]!.value;
  await cards.nth(withTwo).selectOptions(second);
  await press('确认导出');
  // Exactly one sheet is asked for, after which both requests can be read.
  await vi.waitFor(async () => expect(await requests('/order/exportXlsByEasy')).toHaveLength(1));
  const [save] = (await sentOrders('/quenta/qntUserBankInfo/updateUserSelectBank')) as { forms: object[]; condition: object }[];
  expect(save).toMatchObject({ condition: { groupWay: '0', orderStatuses: '' } });
  // The chosen card is saved together with the amount shown for it, which has to travel as a
  // number.
  expect(save!.forms).toContainEqual(expect.objectContaining({ currentBankId: second, refundMoney: expect.any(Number) as number }));
  const [sheet] = (await sentOrders('/order/exportXlsByEasy')) as { userBankSelections: object[] }[];
  expect(sheet).toMatchObject({ hasUserMerge: 1, hasCompanyGroup: 0 });
  // The same card must stand in the sheet's own selection, or the sheet and the saved choice would
  // differ.
  expect(sheet!.userBankSelections).toContainEqual(expect.objectContaining({ currentBankId: second }));
});

test('a payee without a card comes into view; a payment that has changed is shown before it is made', async () => {
  const payees = '/quenta/qntUserBankInfo/listSelectionByOrderParams';
  // A payee with the cards 5 and 6 and an amount of 10; `more` overrides single values.
  const row = (id: number, more: object = {}) => ({ id, label: `客户 ${id}`, refundMoney: 10, options: [{ value: 5, text: '招商银行 1234' }, { value: 6, text: '建设银行 5678' }], ...more });
  // Twenty payees, 0 to 19, come first and push the one under test out of view.
  const rows = (...last: object[]) => ({ path: payees, body: { success: true, result: [...Array.from({ length: 20 }, (_, index) => row(index)), ...last] } });
  // Card 9 is neither of the offered 5 and 6, so this payee counts as having none.
  await nextRequest(rows(row(20, { currentBankId: 9 })));
  await chooseExport('导出银行卡打款');
  const open = dialog.getByRole('article', { name: '客户 20' });
  // Checked beforehand, so that being in view later proves that the dialog scrolled there.
  await expect.element(open).not.toBeInViewport();
  await press('确认导出');
  await expect.element(page.getByText('请为「客户 20」选择收款卡')).toBeVisible();
  await expect.element(open).toBeInViewport();

  await open.getByRole('combobox').selectOptions('建设银行 5678');
  // The next reply differs in the amount alone, 12 instead of 10. Confirming loads the payees
  // again and has to notice it.
  await nextRequest(rows(row(20, { currentBankId: 9, refundMoney: 12 })));
  await press('确认导出');
  await expect.element(page.getByText('打款名单、金额或收款账号已变化，请核对后再导出')).toBeVisible();
  await expect.element(open).toHaveTextContent('12');
  // The reply names card 9 again, but the user's choice of 6 outlives the reload.
  await expect.element(open.getByRole('combobox')).toHaveValue('6');
  // Nothing may be saved until the new amount has been seen and confirmed.
  expect(await requests('/quenta/qntUserBankInfo/updateUserSelectBank')).toEqual([]);
});

test('whoever got no reply for a payout sheet reads where to look before he makes another one', async () => {
  await chooseExport('导出支付宝打款');
  await expect.element(dialog).toHaveTextContent(/当前查询的全部 \d+ 条订单/);
  // The request goes out but its reply is lost, so the page can't tell whether a sheet was made.
  await nextRequest({ path: '/order/exportXlsByEasy', abort: 'afterwards' });
  await press('确认导出');
  const question = page.getByRole('alertdialog', { name: '没有收到结果' });
  await question.getByRole('button', { name: '查看导出记录' }).click();
  await expect.element(page.getByRole('article').first()).toHaveTextContent('支付宝打款');
  // One request in all: the question must not send the export a second time. The pattern asks for
  // at least two ids.
  expect(await sentOrders('/order/exportXlsByEasy')).toMatchObject([{ selections: expect.stringMatching(/^\d+(,\d+)+$/) as string }]);
});

test('nobody is paid by the filter before', async () => {
  // The first list has to be there, so that the failing search leaves old orders on the screen.
  await expect.element(page.getByRole('article').first()).toBeVisible();
  await nextRequest({ path: '/quenta/qntOrder/list', status: 500 });
  await page.getByRole('searchbox').fill('2610000000000400');
  await page.getByRole('button', { name: '查询' }).click();
  await expect.element(page.getByText('加载失败，以下是之前的结果')).toBeVisible();
  await page.getByRole('button', { name: '导出 ▾' }).click();
  // The menu entry is looked for in a dialog, too, so `press` serves here as well.
  await press('导出支付宝打款');
  // The cards still belong to the former query, so the export is refused before its dialog opens.
  await expect.element(page.getByText('列表加载失败，请重新查询')).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
});
