/** Refunds, of one order or of many, are passed or refused; passed ones are paid later, or confirmed as paid at once. */
import type { Id } from '@/api/values';
import { filledIn, type FormRow } from '@/components/form/rows';
import type { OptionSource } from '@/composables/useOptions';
import { currentDateTimeText, today } from '@/utils/format';
import { apiPost, type ResponseEnvelope } from '@/utils/request';
import { paymentRows, type Payment } from './refund-payment';

/**
 * Holds everything the user has touched, also what a later choice has overruled: `payLater` may
 * still be true after a refusal. Ask the functions below what counts instead of reading the
 * switches directly.
 */
interface RefundAudit extends Payment {
  status: '1' | '2';
  refusal: string;
  payLater: boolean;
  /**
   * Empty until a day is chosen, and sent only for a deferred payment.
   */
  payDay: string;
  paid: boolean;
}

const statuses = [
  { label: '审核通过', value: '1' },
  { label: '审核不通过', value: '2' },
];

/**
 * These conditions decide both which rows are shown and what is sent. Changing one changes both,
 * which keeps hidden choices out of the request.
 */
const isPassed = ({ status }: RefundAudit): boolean => status === '1';
const isDeferred = (audit: RefundAudit): boolean => isPassed(audit) && audit.payLater;
/** What was chosen before the user refused or deferred pays nothing. */
const isPaid = (audit: RefundAudit): boolean => isPassed(audit) && !audit.payLater && audit.paid;

/**
 * A function, so that each form gets an object of its own and the payment time is that of the
 * call.
 */
export const newAudit = (): RefundAudit => ({
  status: '1',
  refusal: '',
  payLater: false,
  payDay: '',
  paid: false,
  actionDate: currentDateTimeText(),
  payWay: '1',
  refundNote: '',
});

/**
 * The expected payment day depends on the choices: the chosen day such as "2030-01-05" if
 * deferred, today if passed without deferring, null if refused. The ids go out both as a list and
 * joined, so "7" and "9" also become "7,9" with a count of 2.
 */
export function auditBody(ids: readonly Id[], audit: RefundAudit) {
  // Unless the refund is paid at once, the payment fields come from a fresh audit. A note typed
  // before the user deferred is thus dropped, while the default way and the current time are still
  // sent.
  const { payWay, actionDate, refundNote }: Payment = isPaid(audit) ? audit : newAudit();
  return {
    idList: ids,
    auditRefundIds: ids.join(','),
    auditStatus: audit.status,
    note: isPassed(audit) ? '' : audit.refusal,
    afterPayment: isDeferred(audit),
    estimatePaymentTime: isDeferred(audit) ? audit.payDay : isPassed(audit) ? today() : null,
    hasConfirmRefund: isPaid(audit) ? '1' : '0',
    auditRefundPayWay: payWay,
    auditActionDate: actionDate,
    ...filledIn({ refundNote }),
    recordCount: ids.length,
    userBankInfos: [],
  };
}

/** Thousands of refunds keep the server busy, and some are paid at once. */
export const sendRefundAudit = (ids: readonly Id[], audit: RefundAudit): Promise<ResponseEnvelope> =>
  apiPost('/quenta/qntRefundOrder/auditRefund', auditBody(ids, audit), { timeout: 180_000 });

/**
 * Rows appear and vanish with the choices above them, but hiding one does not clear its value:
 * switching back brings the earlier input into view again.
 */
export const refundAuditRows = (payWays: OptionSource): readonly FormRow<RefundAudit>[] => [
  { key: 'status', label: '审核结果', kind: 'choice', options: statuses },
  { key: 'refusal', label: '拒绝原因', kind: 'multiline', placeholder: '请输入拒绝原因', required: '请填写拒绝原因', shown: ({ status }) => status === '2' },
  {
    key: 'payLater',
    label: '暂不打款',
    hint: '开启后需先填预计打款时间',
    kind: 'switch',
    shown: isPassed,
    permission: 'ordercolumn:estimatePaymentTime',
  },
  { key: 'payDay', label: '预计打款时间', kind: 'date', required: '请选择预计打款时间', shown: isDeferred },
  {
    key: 'paid',
    label: '直接确认返款',
    hint: '开启后需填打款时间、方式与备注',
    kind: 'switch',
    // Not `isPaid`, which also needs the switch to be on: the switch would then be hidden before
    // anybody could turn it on.
    shown: (audit) => isPassed(audit) && !audit.payLater,
    permission: 'order:confirmRefund',
  },
  { key: 'actionDate', label: '打款时间', kind: 'date', time: '12:00:00', required: '请选择打款时间', shown: isPaid },
  ...paymentRows(payWays, isPaid),
];
