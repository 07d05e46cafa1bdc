/**
 * What every entry of the batch menu promises that changes orders. Add a row for a new one: while its dialog is
 * open the user comes back to other orders with nothing selected, taps twice, is refused and tries again.
 */
import { expect, test, vi } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import type { Id } from '@/api/values';
import { nextRequest } from '../../../../../test/app';
import { holdReply } from '../../../../../test/hold';
import { chooseEntry, openOrders, returnToOthers, sentOrders, tick } from '../../../../../test/orders';

interface Change {
  /** Status of the orders, where not all may be changed. */
  status?: string;
  /** What stands above the dialog's input; a question names it by itself. */
  named?: string;
  /**
   * Runs once, before the first submit. What it enters has to survive the refusal, because the
   * second attempt sends it again without filling anything in.
   */
  fill?: (form: Locator) => unknown;
  /** The buttons to the change, from the dialog to the question that may follow. */
  press: readonly string[];
  path: string;
  /**
   * Gets the ids of the ticked orders in list order and returns the whole expected body, so a
   * field too many fails as well.
   */
  body: (ids: readonly Id[]) => unknown;
}

/**
 * A dialog with input has the role `dialog`, a plain question `alertdialog`. The tests rely on
 * this difference to know where a button stands.
 */
const form = page.getByRole('dialog');
const question = page.getByRole('alertdialog');
/**
 * The match is exact, so that a longer text containing the same words isn't taken for the choice.
 */
const pick = (text: string) => (place: Locator) => place.getByText(text, { exact: true }).click();
const write = (name: string, text: string) => (place: Locator) => place.getByRole('textbox', { name }).fill(text);
/**
 * Accepts any moment written like "2025-01-31 08:05:09". The cast lets the matcher stand where a
 * body expects a string.
 */
const time = expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/) as string;
const joined = (ids: readonly Id[]): string => ids.join(',');
const setStatus = '/quenta/qntOrder/batchUpdateOrderStatus';
/**
 * `recordCount` can be a fixed 2 because the test always ticks two orders.
 */
const audit = (ids: readonly Id[]) => ({ idList: ids, auditRefundIds: joined(ids), recordCount: 2, userBankInfos: [] });

/**
 * A key is both the label that is tapped in the menu and the name of the test.
 */
const changes: Record<string, Change> = {
  批量跟单: { press: ['确定'], path: setStatus, body: (ids) => ({ orderIds: joined(ids), status: '2' }) },
  批量丢单: {
    named: '操作单数 2',
    fill: async (place) => {
      await write('丢单原因', '客户取消')(place);
      await place.getByRole('switch', { name: '订单金额置为0' }).click();
    },
    press: ['确定'],
    path: setStatus,
    // `hasResetPrice` is "1" because `fill` turned the switch on.
    body: (ids) => ({ orderIds: joined(ids), status: '3', lostOrderReason: '客户取消', hasResetPrice: '1' }),
  },
  置为返款中: { status: '4', press: ['确定'], path: '/quenta/qntOrder/batchApplyRefund', body: (ids) => ({ orderIds: joined(ids) }) },
  置为已提交: { status: '2', press: ['确定'], path: setStatus, body: (ids) => ({ orderIds: joined(ids), status: '4' }) },
  返款审核: {
    status: '6',
    named: '审核单数 2',
    // What was chosen before a refusal pays nothing.
    fill: async (place) => {
      await place.getByRole('switch', { name: '直接确认返款' }).click();
      await pick('审核不通过')(place);
      await write('拒绝原因', '金额不符')(place);
    },
    press: ['确认审核'],
    path: '/quenta/qntRefundOrder/auditRefund',
    // `hasConfirmRefund` is expected as "0" although `fill` switched direct confirmation on before
    // choosing the rejection.
    body: (ids) => ({
      ...audit(ids),
      auditStatus: '2',
      note: '金额不符',
      afterPayment: false,
      estimatePaymentTime: null,
      hasConfirmRefund: '0',
      auditRefundPayWay: '1',
      auditActionDate: time,
    }),
  },
  财务确认: { status: '9', press: ['确定'], path: setStatus, body: (ids) => ({ orderIds: joined(ids), status: 24, actionDate: time }) },
  确认返款: {
    status: '9',
    named: '确认单数2',
    fill: write('打款备注', '七月'),
    press: ['确认返款'],
    path: '/quenta/qntRefundOrder/batchConfirmRefund',
    // No financial tag is chosen here, so `confirmRefund` skips the tag update and sends the
    // payment as its first write.
    body: (ids) => ({
      orderIds: joined(ids),
      totalRecordCount: 2,
      status: '10',
      refundPayWay: '1',
      refundNote: '七月',
      actionDate: time,
      hasNeedInvoice: 0,
      businessPayType: 1,
      invoiceAddTaxRate: 1,
      queryParams: { idList: ids },
      userBankInfos: [],
    }),
  },
  修改订单状态: {
    status: '2',
    named: '操作单数 2',
    fill: pick('已提交'),
    press: ['确认修改'],
    path: '/order/condition/updateOrderStatus',
    // The status is the number 4 here, while the entries that use `setStatus` send the text "4".
    body: (ids) => ({ orderStatus: 4, totalRecordCount: 2, queryParams: { idList: ids } }),
  },
  修改渠道状态: {
    named: '操作单数 2',
    fill: pick('已报单'),
    press: ['确认修改'],
    path: '/order/condition/updateUpperChannelStatus',
    body: (ids) => ({ upperChannelStatus: 2, totalRecordCount: 2, queryParams: { idList: ids } }),
  },
  批量人工签收: { press: ['确认签收'], path: '/quenta/qntOrderTrafficNo/batchManualSignOrders', body: (ids) => ids },
  审核完成图: {
    named: '审核单数 2',
    fill: pick('未确认'),
    press: ['确认'],
    path: '/quenta/qntOrder/batchAudiCommonStatus',
    // `fill` picks the choice that isn't preset: an N in the body proves that the choice was sent
    // and not the default Y.
    body: (ids) => ({ orderIds: joined(ids), columnName: 'has_complete_img_audit', status: 'N', title: '完成图审核' }),
  },
  批量删除: {
    named: '删除数量 2',
    fill: write('删除原因', '测试单'),
    press: ['确认删除', '确定'],
    path: '/quenta/qntOrder/deleteBatchByBody',
    // Two buttons are pressed for this one: the first in the form, the second in the question that
    // follows it.
    body: (ids) => ({ ids, deleteReason: '测试单' }),
  },
};

/**
 * Names no field, so it suits forms with a single text box.
 */
const typed = (text: string) => (place: Locator) => place.getByRole('textbox').fill(text);
const lastChoice = (place: Locator) => place.getByRole('radio').last().click();
/**
 * The options are looked up on the whole page, not inside the dialog, so it doesn't matter where
 * the list is drawn.
 */
const found = async (place: Locator): Promise<void> => {
  await place.getByRole('button', { name: /请选择/ }).click();
  await page.getByRole('option').first().click();
};
/**
 * Any text with at least one character passes; an empty value or a number doesn't. It serves where
 * the option's value depends on the sample data.
 */
const chosen = expect.stringMatching(/./) as string;

/** One row for each way in which fields are sent: a server that reads the ids under another name changes nothing, or everything. */
const fields: readonly [entry: string, fill: Change['fill'], path: string, body: Change['body']][] = [
  ['修改上级返款状态', lastChoice, '/quenta/qntRefundOrder/batchUpdateParentRefundStatus', (ids) => ({ orderIds: joined(ids), parentRefundStatus: chosen })],
  ['标记是否报单给上级', lastChoice, 'batchUpdateHasReportUpper', (ids) => ({ orderIds: joined(ids), hasReportUpper: chosen })],
  ['标记是否已申请返款', lastChoice, 'batchUpdateHasRefundUpper', (ids) => ({ orderIds: joined(ids), hasRefundUpper: chosen })],
  ['修改所属助手', found, 'batchUpdateAssistantId', (ids) => ({ orderIdList: ids, belongAssistantId: chosen })],
  ['修改所属群主', found, 'updateBelongGroupOwner', (ids) => ({ orderIdList: ids, belongGroupOwnerId: chosen })],
  ['批量修改所属用户', found, 'batchUpdateUserId', (ids) => ({ ids, userId: chosen })],
  ['修改标签', pick('加急'), 'batchSetLabels', (ids) => ({ ids, labelIds: ['1'] })],
  ['修改折扣/佣金', typed('7'), 'batchUpdateDiscount', (ids) => ({ orderIds: joined(ids), discount: '7' })],
  ['修改上级折扣/佣金', typed('8'), 'batchUpdateInDiscount', (ids) => ({ orderIds: joined(ids), discount: '8' })],
  ['修改订单金额', typed('0'), 'batchUpdateField', (ids) => ({ ids, fieldName: 'price', fieldValue: '0' })],
  [
    '批量修改售后扣减',
    typed('5'),
    'batchUpdateAfterSaleDeduction',
    (ids) => ({ ids, afterSaleDeduction: '5' }),
  ],
  [
    '修改发票状态',
    lastChoice,
    '/order/condition/updateInvoiceStatus',
    (ids) => ({ queryParams: { idList: ids }, hasNeedInvoice: chosen, businessPayType: 1, invoiceAddTaxRate: 1, totalRecordCount: 2 }),
  ],
  ['批量修改转寄地址', found, 'batchUpdateForwardingAddress', (ids) => ({ orderIds: ids, forwardingAddressId: chosen })],
  ['批量修公司', found, 'batchFixCompany', (ids) => ({ orderIds: ids, targetCompanyId: chosen })],
  ['调整公司', found, 'adjustCompany', (ids) => ({ orderIds: ids, targetCompanyId: chosen })],
];
// These rows have to be added before `test.each` reads `changes` below. A path without a leading
// slash is completed: "batchSetLabels" becomes "/quenta/qntOrder/batchSetLabels".
for (const [entry, fill, path, body] of fields) {
  changes[entry] = { named: '操作单数 2', fill, press: ['确定'], path: path.startsWith('/') ? path : `/quenta/qntOrder/${path}`, body };
}

/** All that the user has entered. */
const inputOf = (place: Locator): unknown[] =>
  [...place.element().querySelectorAll<HTMLInputElement>('input, select, textarea')].map(({ value, checked }) => [value, checked]);

/**
 * Taps each button twice in quick succession, in the form or in the question, whichever is due.
 */
async function press(buttons: readonly string[]): Promise<void> {
  for (const [index, name] of buttons.entries()) {
    // From the second button on it is the question that is meant. The first button is sought there
    // too if a question is already open. `elements()` doesn't wait, so the caller must have seen
    // the dialog first.
    const asked = index > 0 || question.elements().length > 0;
    await (asked ? question : form).getByRole('button', { name, exact: true }).dblClick();
  }
}

test.each(Object.entries(changes))('%s', async (entry, { status, named, fill, press: buttons, path, body }) => {
  // Takes the second and third order and leaves the first unticked, so that a change which falls
  // back on the top of the list shows up in the ids.
  const orders = (await openOrders({ orderStatuses: status })).slice(1, 3);
  const ids = orders.map(({ id }) => id);
  await tick(orders);
  await chooseEntry(entry);
  const place = named ? form : question;
  // A question has no `named` text; it must at least show the count, 2.
  await expect.element(place).toHaveTextContent(named ?? '2');
  await fill?.(place);
  // Nothing is selected in the list that now shows. The body can match only if the dialog kept the
  // ids it was opened with.
  await returnToOthers({ orderStatuses: '21' });

  // Prepares the refusal for the first attempt. The reply is then held back, so the second tap
  // falls into the time when the request is still under way.
  await nextRequest({ path, body: { success: false, message: '稍后再试' } });
  const reply = holdReply(path);
  // Stays undefined for a question, which has no input to compare.
  const input = named && inputOf(place);
  await press(buttons);
  await reply.release();
  await expect.element(page.getByText('稍后再试')).toBeVisible();
  // One request in spite of the double tap.
  expect(await sentOrders(path)).toEqual([body(ids)]);
  // A question holds no input to keep, so its test ends with the refusal.
  if (!named) return;

  expect(inputOf(place)).toEqual(input);
  // No refusal is prepared this time: the same input goes through and the dialog closes.
  await press(buttons);
  await expect.element(place).not.toBeInTheDocument();
  // Two requests in all, the refused one and the repeated one, with equal bodies.
  await vi.waitFor(async () => expect(await sentOrders(path)).toEqual([body(ids), body(ids)]));
});
