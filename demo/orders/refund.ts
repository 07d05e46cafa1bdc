/** Refunds: audited, and paid. */
import { idList, needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import { hasDictValue } from '../dictionaries.ts';
import { given, idsArray, idsText, maybe, number, oneOf, string, takes, time, truth, type Form } from '../forms.ts';
import { selectOrders, unknownFilter } from './filters.ts';
import { findOrders, noOrder } from './orders.ts';
import { toBePaid } from './payouts.ts';
import { toRecords } from './record.ts';
import { moveTo, refusalOf } from './status.ts';

/**
 * 9 and 21 are also results of an audit, so a decision can be audited again; 10 is not among them.
 */
const auditable = [6, 9, 21];

const list: Form = { name: '数组', fits: Array.isArray };
/**
 * A missing value doesn't fit: having no day must be said with null.
 */
const dayOrNull: Form = { name: '"YYYY-MM-DD" 或 null', fits: (value) => value === null || /^\d{4}-\d\d-\d\d$/.test(String(value)) };

/** What contradicts itself in an audit; whoever refuses pays nothing, and neither does who pays later. */
function contradictionIn({ idList: ids, auditRefundIds, recordCount, ...form }: Params): string | undefined {
  // The ids come twice, as a list and as text, along with their count, and all must agree, order
  // included: a and b with "a,b" and 2 pass, "b,a" is refused.
  const named = idList(ids);
  if (named.join() !== auditRefundIds || recordCount !== named.length) return '订单与数量不一致';
  if (form.auditStatus === '2' && !text(form.note)) return '请填写拒绝原因';
  if (form.auditStatus === '2' && (form.afterPayment || form.estimatePaymentTime !== null)) return '拒绝时不能设置打款时间';
  // This holds for putting payment off, too: an approval always names a day.
  if (form.auditStatus === '1' && form.estimatePaymentTime === null) return '请选择预计打款时间';
  if (form.hasConfirmRefund === '1' && (form.auditStatus === '2' || form.afterPayment)) return '拒绝或暂不打款时不能确认返款';
  return undefined;
}

/**
 * Both calls that change orders run all their checks before `moveTo`, so a refusal changes none of
 * the orders, even if only one is at fault.
 */
export const refundArea = newArea()
  .post(
    '/quenta/qntRefundOrder/auditRefund',
    needs('order:batchRefundAudit', 'order:immerseAudit'),
    takes({
      idList: idsArray,
      auditRefundIds: idsText,
      auditStatus: oneOf('1', '2'),
      note: string,
      afterPayment: truth,
      estimatePaymentTime: dayOrNull,
      hasConfirmRefund: oneOf('0', '1'),
      auditRefundPayWay: string,
      auditActionDate: time,
      refundNote: maybe(string),
      recordCount: number,
      userBankInfos: list,
    }),
    (c) => {
      const { params, data, user } = c.var;
      const contradiction = contradictionIn(params);
      if (contradiction) return refuse(contradiction);
      const pays = params.hasConfirmRefund === '1';
      // Confirming along with the audit takes the order straight to 10, so it needs the same right
      // as `batchConfirmRefund`.
      if (pays && !user.permissions.has('order:confirmRefund')) return refuse('没有权限将订单改为已返款');
      const found = findOrders(data, params.idList);
      if (!found) return noOrder();
      // A refusal gives 21, an approval 9, and an approval confirmed at once 10. A refusal that
      // also confirms can't get this far; `contradictionIn` has turned it away.
      const status = params.auditStatus === '2' ? 21 : pays ? 10 : 9;
      const refusal = refusalOf(c.var, found, auditable, status);
      if (refusal) return refusal;
      // The day is stored with midnight, as in "2030-05-04 00:00:00"; `toBePaid` compares its
      // first ten characters. Only a refusal leaves it empty, and status 21 is never due. The
      // action date and the refund note are passed on only when the refund is confirmed at once.
      moveTo(
        c.var,
        found,
        status,
        '返款审核',
        { reason: text(params.note), actionDate: pays ? text(params.auditActionDate) : '', payWay: Number(params.auditRefundPayWay) },
        {
          estimatePaymentTime: params.estimatePaymentTime ? `${text(params.estimatePaymentTime)} 00:00:00` : '',
          ...(pays && given(params, ['refundNote'])),
        },
      );
      return ok(null, '审核完成');
    },
  )
  .post('/order/condition/queryBatchRefundCandidates', takes({ idList: idsArray }), (c) => {
    // Only the ids are passed on as a filter, and orders not yet due drop out of the answer.
    const found = selectOrders(c.var.data, { idList: c.var.params.idList });
    return 'unknown' in found ? unknownFilter(found) : ok(toRecords(c.var.data, toBePaid(found)));
  })
  .post(
    '/quenta/qntRefundOrder/batchConfirmRefund',
    needs('order:confirmRefund'),
    takes({
      orderIds: idsText,
      totalRecordCount: number,
      status: oneOf('10'),
      refundPayWay: string,
      refundNote: maybe(string),
      actionDate: time,
      hasNeedInvoice: number,
      businessPayType: number,
      invoiceAddTaxRate: number,
      userBankInfos: list,
    }),
    (c) => {
      const { orderIds, totalRecordCount, refundPayWay, actionDate, queryParams } = c.var.params;
      if (!hasDictValue(c.var.data, 'refund_pay_way', refundPayWay)) return refuse('打款方式不存在');
      // The ids stand in the query as well as in `orderIds`; both must match, in the same order,
      // and so must the count.
      const named = idList((queryParams as Params | undefined)?.idList);
      if (named.join() !== orderIds || named.length !== totalRecordCount) return refuse('订单与数量不一致');
      const found = findOrders(c.var.data, orderIds);
      if (!found) return noOrder();
      const refusal = refusalOf(c.var, found, [9, 24], 10);
      if (refusal) return refusal;
      // The status has already passed `refusalOf`, so what can still fail in `toBePaid` is the
      // day. Asking for one order at a time finds the one to name in the answer.
      const early = found.find((order) => !toBePaid([order]).length);
      if (early) return refuse(`订单${early.orderNo}预计 ${early.estimatePaymentTime.slice(0, 10)} 打款`);
      moveTo(c.var, found, 10, '确认返款', { actionDate: text(actionDate), payWay: Number(refundPayWay) }, given(c.var.params, ['refundNote']));
      return ok(null, '确认返款成功');
    },
  )
  .post('/order/queryImmerseAuditOrderIds', (c) => {
    // All parameters serve as filters. Only orders in status 6 are returned, though an audit also
    // accepts 9 and 21.
    const found = selectOrders(c.var.data, c.var.params);
    return 'unknown' in found ? unknownFilter(found) : ok(found.filter((order) => order.orderStatus === 6).map((order) => order.id));
  });
