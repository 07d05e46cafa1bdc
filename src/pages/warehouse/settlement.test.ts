/*
 * Follows settlement in a real browser: confirmed prices become bills, bills are audited, paid,
 * given up or put on a payout sheet, and claims change their owner. Each test starts its page
 * through open() or openBills() and gets the rows of the first list, by whose numbers it finds the
 * cards. A colleague is played by calling the API directly, which leaves the page with old data on
 * screen. Lost, refused or made-up replies are queued with nextRequest before the tap that meets
 * them. The bodies read back with sent() show that money-moving requests went out once or not at
 * all.
 */
import { expect, test } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { listCustomerUsers } from '@/api/customer-user';
import { createBillsFromConfirms, isBillable, listClaims, listSettleBills, listSettleConfirms, moveBill, sumSettleConfirms, yuan, type SettleBill } from '@/api/settlement';
import { listBarcodes } from '@/api/warehouse';
import { recordsOf } from '@/utils/records';
import { apiPost } from '@/utils/request';
import { sampleParcels } from '../../../demo/warehouse/samples';
import { freshPhone, nextRequest, requests, signIn, startAt } from '../../../test/app';
import { holdReply } from '../../../test/hold';

const bills = '/quenta/claimSettle/bill';
const dialog = page.getByRole('dialog');
/**
 * Many cards have a button of the same name, so a card or the dialog can be given to search in.
 */
const button = (name: string | RegExp, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });
const card = (name: string | undefined) => page.getByRole('article', { name: name!, exact: true });
/**
 * Calls that the test itself makes in a colleague's name are recorded as well.
 */
const sent = async (path: string) => (await requests(path)).map(({ body }) => body);
const firstPage = { pageNo: 1, pageSize: 20 };

/**
 * The rows are fetched before the page starts, with the paging that the page uses itself, so they
 * are the ones it will show.
 */
async function open<Row>(name: string, list: (query: object) => Promise<{ result?: unknown }>): Promise<Row[]> {
  freshPhone();
  await signIn('owner');
  const rows = recordsOf((await list(firstPage)).result as never) as Row[];
  startAt(`/pages/warehouse/${name}`);
  return rows;
}
/**
 * A status picks from the first twenty bills: 0 waits for its audit, 1 for its payment.
 */
const openBills = async (status?: number) => {
  const rows = await open<SettleBill>('settleBillList', listSettleBills);
  return status === undefined ? rows : rows.filter((bill) => bill.status === status);
};

test('ticked confirmations become bills; those that nobody claims are told and stay', async () => {
  const rows = (await open<Parameters<typeof isBillable>[0]>('settleConfirmList', listSettleConfirms)).filter(isBillable);
  // Several records can share a tracking number, and cards are found by it. The number has to be
  // the record's own, so that one card matches.
  const single = (wanted: boolean) =>
    rows.find((row) => Boolean(row.claimUserId) === wanted && rows.filter(({ trafficNo }) => trafficNo === row.trafficNo).length === 1)!;
  const [claimed, unclaimed] = [single(true), single(false)];
  // This one may share its number with others, hence the first() on the checkbox below.
  const billed = rows.find((row) => row.claimUserId && row.trafficNo !== claimed.trafficNo)!;
  for (const { trafficNo } of [claimed, unclaimed, billed]) await card(trafficNo).getByRole('checkbox').first().click();
  await button('生成结算单').click();
  await expect.element(dialog.getByText('有 1 条未认领记录会被跳过')).toBeVisible();
  // A colleague is quicker.
  await createBillsFromConfirms([String(billed.id)], true);
  await button('确认生成', dialog).dblClick();
  // Three were sent: one becomes a bill, one has no claimer, and one has just been billed by the
  // colleague.
  await expect.element(dialog.getByText(/已生成 1 张结算单，覆盖 1 条确认记录/)).toBeVisible();
  await expect.element(dialog.getByText(`${unclaimed.trafficNo}：未认领，已跳过`)).toBeVisible();
  await expect.element(dialog.getByText('1 条记录已变化或已生成结算单，已跳过')).toBeVisible();
  // The first call is the colleague's own and is cut off. One remains in spite of the double tap,
  // and it still names all three records, so it is the server that sorts them out.
  expect((await sent(`${bills}/createFromConfirms`)).slice(1)).toEqual([{ confirmIds: [claimed.id, unclaimed.id, billed.id], mergeByClaimUser: true }]);
  await button('关闭', dialog).last().click();
  await expect.element(card(claimed.trafficNo).getByText(/^JS\d+$/)).toBeVisible();
  // A record with a bill is no longer billable and can't be ticked again.
  await expect.element(card(claimed.trafficNo).getByRole('checkbox')).not.toBeInTheDocument();
});

test('"all" is what the filter shows, with its sum; what has not come is no sum and nothing to choose from', async () => {
  await open('settleConfirmList', listSettleConfirms);
  const confirms = '/quenta/warehouse/settleConfirm';
  // The number in the button shows that the first sums have come; failures queued earlier could
  // hit that first load instead.
  await expect.element(button(/^全选可生成（\d+）$/)).toBeVisible();
  await nextRequest({ path: `${confirms}/page`, status: 500 });
  // The sums fail twice, for the search and for 重试, while the list fails once.
  await nextRequest({ path: `${confirms}/sum`, status: 500, times: 2 });
  await page.getByRole('searchbox').fill('SF41');
  await button('查询').click();
  await expect.element(page.getByText('加载失败，以下是之前的结果')).toBeVisible();
  await button(/^全选可生成/).click();
  await expect.element(page.getByText('列表加载失败，请重新查询')).toBeVisible();
  // With a failed list on screen, the filter no longer describes the lines shown, so no ids may be
  // asked for.
  expect(await sent(`${confirms}/ids`)).toEqual([]);

  await button('重试').click();
  await expect.element(page.getByText('合计加载失败')).toBeVisible();
  await expect.element(page.getByText('加载失败，以下是之前的结果')).not.toBeInTheDocument();
  // elements() looks at once and doesn't wait; the messages awaited above make sure that the sums
  // have failed by now.
  expect(page.getByText('¥0.00').elements()).toHaveLength(0);
  // Without sums the button has no number. Its tap loads them again, and this third request is
  // answered.
  await button('全选可生成').click();
  const { result: sum } = await sumSettleConfirms({ trafficNo: 'SF41' });
  // The expected number is asked from the server with the same filter, not written down here.
  await expect.element(page.getByText(`已选 ${sum!.creatableUnbilledCount} 条`)).toBeVisible();
  await button('生成结算单').click();
  await expect.element(dialog.getByText(yuan(sum!.creatableUnbilledAmount))).toBeVisible();

  // A colleague bills one of them meanwhile.
  await button('取消', dialog).click();
  // The old choice would still contain the record that the colleague takes next.
  await button('取消全选').click();
  const billed = recordsOf((await listSettleConfirms({ trafficNo: 'SF41', claimed: 1, pageNo: 1, pageSize: 20 })).result).find(isBillable)!;
  await createBillsFromConfirms([String(billed.id)], true);
  await button(/^全选可生成/).click();
  await button('生成结算单').click();
  // The sum of the new choice is the earlier one less the amount of the record billed meanwhile.
  await expect.element(dialog.getByText(yuan(Number(sum!.creatableUnbilledAmount) - Number(billed.amount)))).toBeVisible();
});

test('a payment is made once, to the payee that was seen, also when its reply gets lost', async () => {
  const [bill] = await openBills(1);
  // A detail with another card than the list has shown, held back until the payment has been
  // confirmed.
  await nextRequest({ path: `${bills}/detail`, body: { success: true, result: { bill: { payeeBankCard: '6222000011112222' } } } });
  const detail = holdReply(`${bills}/detail`);
  await button('打款', card(bill!.billNo)).click();
  await button('确认打款', dialog).click();
  // The tap on 确认打款 came before the detail did, so the account is compared only now, and it
  // differs.
  await detail.release();
  await expect.element(page.getByText('收款信息已更新，请核对后再打款')).toBeVisible();
  await expect.element(dialog.getByText('6222000011112222')).toBeVisible();
  expect(await sent(`${bills}/pay`)).toEqual([]);

  // The server makes the payment, but its answer never arrives. The page has to learn from the
  // bill itself that it is paid.
  await nextRequest({ path: `${bills}/pay`, abort: 'afterwards' });
  await button('确认打款', dialog).dblClick();
  await expect.element(page.getByText('打款完成')).toBeVisible();
  await expect.element(card(bill!.billNo).getByText('已打款', { exact: true })).toBeVisible();
  // Neither the double tap nor the lost reply leads to a second payment.
  expect(await sent(`${bills}/pay`)).toHaveLength(1);

  await nextRequest({ path: `${bills}/page`, status: 500 });
  await page.getByRole('searchbox').fill('0117');
  await button('查询').click();
  await expect.element(page.getByText('加载失败，以下是之前的结果')).toBeVisible();
  // Without ticks a sheet would go by the filter, whose lines could not be loaded.
  await button('导出支付宝打款').click();
  await expect.element(page.getByText('列表加载失败，请重新查询')).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
});

test('whoever opens a payment that somebody else has made is told before he pays', async () => {
  const [bill] = await openBills(1);
  // The card has to show the unpaid bill before the colleague pays, or it would not offer 打款 at
  // all.
  await expect.element(card(bill!.billNo)).toBeVisible();
  await moveBill('pay', { id: bill!.id, voucherUrl: '' });
  await button('打款', card(bill!.billNo)).click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('现在是「已打款」，请勿再打款');
  await expect.element(button('确认打款', dialog)).toBeDisabled();
  await button('取消', dialog).click();
  // Closing the dialog without a payment still brings the card up to date.
  await expect.element(card(bill!.billNo).getByText('已打款', { exact: true })).toBeVisible();
});

// In the first case the server answers with a refusal, in the second the request fails without
// having been carried out, unlike abort 'afterwards'.
test.each([
  ['refused', { status: 500, body: { message: '只有待打款的结算单可以打款' } }, '只有待打款的结算单可以打款'],
  ['lost', { abort: true }, '没有收到结果，结算单现在是「已打款」，请核对'],
])('the payment of a colleague is never told as one\'s own: the own one was %s', async (_, fault, told) => {
  const [bill] = await openBills(1);
  await button('打款', card(bill!.billNo)).click();
  // The own voucher differs from theirs.png, so the two payments can be told apart.
  await dialog.getByRole('textbox', { name: '凭证地址' }).fill('own.png');
  // The dialog's first look at the bill has to be on its way; the paid state queued below is meant
  // for the looks after the payment.
  await expect.poll(() => sent(`${bills}/detail`)).toHaveLength(1);
  await nextRequest({ path: `${bills}/pay`, ...fault });
  const paid = { status: 2, payBy: '卫青岚', payTime: '2026-03-01 10:20:30', voucherUrl: 'theirs.png' };
  await nextRequest({ path: `${bills}/detail`, body: { success: true, result: { bill: paid } }, times: 2 });
  await button('确认打款', dialog).click();
  await expect.element(page.getByText(told)).toBeVisible();
  // The seconds are cut off: 10:20:30 is shown as 10:20.
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('打款人：卫青岚 2026-03-01 10:20。');
  await expect.element(button('确认打款', dialog)).toBeDisabled();
});

test('a bill is refused only with a reason, then paid once; a batch tells which bills failed and keeps them', async () => {
  const [first, second, third] = await openBills(0);
  await button('审核', card(first!.billNo)).click();
  await dialog.getByRole('radio', { name: '驳回' }).click();
  // Nothing is sent without a reason, so the same dialog can go on with 通过.
  await button('提交审核', dialog).click();
  await expect.element(page.getByText('请填写驳回原因')).toBeVisible();
  await dialog.getByRole('radio', { name: '通过' }).click();
  await button('提交审核', dialog).click();
  await button('打款', card(first!.billNo)).click();
  await button('确认打款', dialog).dblClick();
  await expect.element(card(first!.billNo).getByText('已打款', { exact: true })).toBeVisible();
  // One payment after two taps; a voucher left empty goes as an empty string.
  expect(await sent(`${bills}/pay`)).toEqual([{ id: first!.id, voucherUrl: '' }]);

  for (const bill of [second, third]) await card(bill!.billNo).getByRole('checkbox').click();
  const fails = [{ id: third!.id, billNo: third!.billNo, reason: '已被他人审核' }];
  // The made-up reply reports the second bill as done and the third as failed.
  await nextRequest({ path: `${bills}/auditBatch`, body: { success: true, result: { successCount: 1, failCount: 1, totalAmount: 5, fails } } });
  await button('批量审核（2）').click();
  await button('提交审核', dialog).click();
  await expect.element(dialog.getByText(`${third!.billNo}：已被他人审核`)).toBeVisible();
  // The dialog has stayed open with what failed, and the repetition names the third bill alone.
  await button('提交审核', dialog).click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(await sent(`${bills}/auditBatch`)).toMatchObject([{ ids: [second!.id, third!.id] }, { ids: [third!.id], pass: true }]);
});

test('a batch whose reply was lost is not audited twice, and what it has done is told as done', async () => {
  const [first, second] = await openBills(0);
  for (const bill of [first, second]) await card(bill!.billNo).getByRole('checkbox').click();
  await button('批量审核（2）').click();
  await nextRequest({ path: `${bills}/auditBatch`, abort: 'afterwards' });
  // The look at both bills after the lost reply fails as well, so the page can't tell yet what
  // became of them.
  await nextRequest({ path: `${bills}/detail`, abort: true, times: 2 });
  await button('提交审核', dialog).click();
  await expect.element(page.getByText('批量审核失败，请核对后再试')).toBeVisible();
  // Both failing looks must be used up before the second tap, or that one would meet them, too.
  await expect.poll(() => sent(`${bills}/detail`)).toHaveLength(2);
  // This time the bills can be read. Both are found audited, so 2 are told as passed and no second
  // audit is sent.
  await button('提交审核', dialog).click();
  await expect.element(page.getByText('审核通过 2 张')).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(card(second!.billNo).getByText('待打款', { exact: true })).toBeVisible();
  expect(await sent(`${bills}/auditBatch`)).toHaveLength(1);
});

test('a bill that is given up sets its records and their parcels free', async () => {
  const [bill] = await openBills(1);
  // A page of 500 instead of 20, to find the bill's record wherever it stands in the list.
  const confirms = async () => recordsOf((await listSettleConfirms({ pageNo: 1, pageSize: 500 })).result);
  const { id, trafficNo } = (await confirms()).find(({ billNo }) => billNo === bill!.billNo)!;
  // Two things have to come free: the record can be billed again, and its parcel is no longer
  // locked. Both are asked from the server anew on each call.
  const isFree = async () => [
    isBillable((await confirms()).find((record) => record.id === id)!),
    !recordsOf((await listBarcodes({ barcodes: trafficNo, pageNo: 1, pageSize: 1 })).result)[0]!.settleLocked,
  ];
  // Proves that the bill held them before, without which the end would show nothing.
  expect(await isFree()).toEqual([false, false]);
  await button('作废', card(bill!.billNo)).click();
  await page.getByRole('alertdialog').getByRole('button').last().click();
  await expect.element(card(bill!.billNo).getByText('作废', { exact: true })).toBeVisible();
  // Polled, since the card may change before the server's lists are read again.
  await expect.poll(isFree).toEqual([true, true]);
});

test('a payout sheet names the ticked bills and the card that was chosen for their payee; an empty one is no file', async () => {
  // Three payable bills are ticked: two and paid go to a card, other to Alipay.
  const pending = await openBills(1);
  const two = pending.find(({ claimUserId }) => Number(claimUserId) % 4 === 2)!;
  const other = pending.find(({ payChannel }) => payChannel === 2)!;
  const paid = pending.find((bill) => bill.payChannel === 1 && bill !== two)!;
  for (const { billNo } of [two, other, paid]) await card(billNo).getByRole('checkbox').click();
  // The card that the server proposes has gone from the payee's cards.
  const payee = { claimUserId: 5, claimUserName: '周岚', currentBankId: 9, options: [{ bankId: 8, text: '工商银行 尾号0008' }] };
  // Card 9 is proposed but only card 8 can be chosen, so no card counts as chosen and the export
  // stops with the payee's name.
  await nextRequest({ path: `${bills}/bankSelection`, body: { success: true, result: [payee] } });
  await button('导出银行卡打款').click();
  await button('开始导出', dialog).click();
  await expect.element(page.getByText('请为「周岚」选择收款卡')).toBeVisible();
  await button('取消', dialog).click();
  // A colleague is quicker.
  await moveBill('pay', { id: paid.id, voucherUrl: '' });
  await button('导出银行卡打款').click();
  // Of three ticked bills, the one for Alipay and the one paid by the colleague drop out, which
  // leaves one.
  await expect.element(dialog).toHaveTextContent('将导出勾选的 1 张待打款结算单（已忽略 2 张');
  // Tapped, the proposed card is the user's own choice.
  await dialog.getByRole('radio', { name: /尾号/, checked: true }).click();
  // The reply is a message instead of a sheet and has to be told as a failure.
  await nextRequest({ path: `${bills}/exportBank`, body: { success: false, message: '收款卡已变化' } });
  await button('开始导出', dialog).click();
  await expect.element(page.getByText('导出失败：收款卡已变化')).toBeVisible();
  // The page hasn't reloaded, so the ids still contain the bill paid meanwhile. They are joined by
  // commas in the order of the list, and the chosen card goes as payee id, colon, card id.
  expect((await requests(`${bills}/exportBank`))[0]!.query).toMatchObject({ ids: pending.flatMap((bill) => (bill === two || bill === paid ? bill.id : [])).join(), hasUserMerge: '0', fileType: 'xls', bankSelectionStr: expect.stringMatching(`^${two.claimUserId}:\\d+$`) as string });
});

test.each([
  ['支付宝', 2, 'exportAlipay'],
  ['银行卡', 1, 'exportBank'],
])('without ticks a sheet for %s goes by the filter, and pays nobody who was not shown', async (name, channel, path) => {
  await openBills();
  // Asks the server for the bills of one state and keeps those of the channel under test.
  const find = async (status: number) =>
    recordsOf((await listSettleBills({ status, pageNo: 1, pageSize: 500 })).result).filter(({ payChannel }) => payChannel === channel);
  // Worked out anew on each call, so the second call counts the bill that the colleague lets
  // through.
  const told = async () => {
    const due = await find(1);
    return `${due.length} 张 / ${yuan(due.reduce((sum, { totalAmount }) => sum + Number(totalAmount), 0))}`;
  };
  await button(`导出${name}打款`).click();
  await expect.element(dialog).toHaveTextContent(await told());
  const [late] = await find(0);
  // Audited, the bill moves from state 0 to state 1 and so joins the payout while the dialog is
  // open.
  await moveBill('audit', { id: late!.id, pass: true, remark: '' });
  await button('开始导出', dialog).click();
  await expect.element(page.getByText('打款名单、金额或收款账号已变化，请核对后再导出')).toBeVisible();
  await expect.element(dialog).toHaveTextContent(await told());
  // The changed list is shown first; it takes another tap to export it.
  expect(await requests(`${bills}/${path}`)).toEqual([]);

  // One was chosen and then taken off the list.
  for (const payee of dialog.getByRole('region').all()) {
    // Payees without radio buttons, as those of Alipay, have no card to choose and are passed
    // over.
    const cards = payee.getByRole('radio');
    if (cards.elements().length > 0 && payee.getByRole('radio', { checked: true }).elements().length === 0) await cards.first().click();
  }
  await button('开始导出', dialog).click();
  await expect.poll(async () => (await requests(`${bills}/${path}`)).map(({ query }) => query)).toMatchObject([{ hasUserMerge: '0', fileType: 'xls' }]);
  // The filter decides, so no ids may be named.
  expect((await requests(`${bills}/${path}`))[0]!.query).not.toHaveProperty('ids');
});

test('a payee is paid to the card that was shown, also when another one is proposed by then', async () => {
  await openBills();
  const options = [8, 9].map((bankId) => ({ bankId, text: `工商银行 尾号000${bankId}` }));
  // Both cards stay on offer; only the proposal changes from one reply to the next.
  const proposed = (currentBankId: number) =>
    nextRequest({ path: `${bills}/bankSelection`, body: { success: true, result: [{ claimUserId: 5, claimUserName: '周岚', currentBankId, options }] } });
  await proposed(8);
  await button('导出银行卡打款').click();
  await expect.element(dialog.getByRole('radio', { name: '尾号0008' })).toBeChecked();
  // This reply meets the check made on 开始导出.
  await proposed(9);
  await button('开始导出', dialog).click();
  await expect.element(dialog.getByRole('radio', { name: '尾号0009' })).toBeChecked();
  await expect.element(page.getByText('打款名单、金额或收款账号已变化，请核对后再导出')).toBeVisible();
  // Card 8 was on screen when the export was tapped, so nothing may go out with card 9 until the
  // user has seen it.
  expect(await requests(`${bills}/exportBank`)).toEqual([]);
});

test('more ticked bills than an address can name are no sheet, and the user reads it before choosing cards', async () => {
  const [due] = await openBills(1);
  // The first list has to be in before the made-up one is queued, or it would take its place.
  await expect.element(card(due!.billNo)).toBeVisible();
  // Two ids of 4000 digits and a comma make 8001 characters, too much for the address that names
  // the ids of a sheet.
  const many = ['1', '2'].map((digit) => ({ ...due, id: digit.repeat(4000), billNo: `JS${digit}`, payChannel: 1 }));
  await nextRequest({ path: `${bills}/page`, body: { success: true, result: { records: many, total: 2 } } });
  await button('查询').click();
  for (const { billNo } of many) await card(billNo).getByRole('checkbox').click();
  await button('导出银行卡打款').click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('请减少勾选，或取消勾选后按筛选导出');
  await button('开始导出', dialog).click();
  // The alert stands in the dialog from the start; the tap is refused with a message as well.
  await expect.element(page.getByRole('status').getByText('一次导出不了这么多')).toBeVisible();
  expect(await requests(`${bills}/exportBank`)).toEqual([]);
});

test('a claim goes to another owner; its parcels are looked for once more after a question', async () => {
  const [claim] = await open<{ id: string; trafficNo: string }>('claimList', listClaims);
  // Blanks and stars around the number are taken off before it is sent as trafficNoLike.
  await page.getByRole('searchbox').fill(` *${claim!.trafficNo}* `);
  await button('查询').click();
  await expect.poll(() => sent('/quenta/logisticsClaim/page')).toContainEqual({ ...firstPage, trafficNoLike: claim!.trafficNo });
  await button('补绑入库', card(claim!.trafficNo)).click();
  await page.getByRole('alertdialog').getByRole('button').last().click();
  await expect.element(page.getByText('未找到可补绑的入库条码')).toBeVisible();
  // The body is a bare array of ids, hence the array within the array.
  expect(await sent('/quenta/logisticsClaim/retry')).toEqual([[claim!.id]]);
  const [stray] = recordsOf((await listBarcodes({ barcodes: sampleParcels.single, pageNo: 1, pageSize: 1 })).result);
  // A sample parcel gets the claim's number as its barcode, so the second search has something to
  // find.
  await apiPost('/quenta/warehouse/barcode/updateNo', { id: stray!.id, barcode: claim!.trafficNo });
  await button('补绑入库', card(claim!.trafficNo)).click();
  await page.getByRole('alertdialog').getByRole('button').last().click();
  await expect.element(card(claim!.trafficNo).getByText('已入库', { exact: true })).toBeVisible();
  await button('改归属', card(claim!.trafficNo)).click();
  // Sent as it opened, the dialog still stands for the present owner and is refused.
  await button('确认改归属', dialog).click();
  await expect.element(page.getByText('新归属人与当前归属人相同')).toBeVisible();
  await button(/^新归属人/, dialog).click();
  const person = recordsOf((await listCustomerUsers({ pageNo: 1, pageSize: 5 })).result).at(-1)!;
  // The page has a search box of its own; the last one belongs to the picker.
  await page.getByRole('searchbox').last().fill(person.account!);
  await page.getByRole('option', { name: person.realname }).click();
  await button('确认改归属', dialog).dblClick();
  await expect.element(dialog).not.toBeInTheDocument();
  const changes = await sent('/quenta/logisticsClaim/changeOwner');
  // One change in spite of the double tap, with the owner's id as a number. The refused attempt
  // before it sent nothing.
  expect(changes).toEqual([{ id: claim!.id, claimUserId: Number(person.id), remark: '' }]);
  await expect.element(card(claim!.trafficNo).getByText(person.realname!, { exact: true })).toBeVisible();
});
