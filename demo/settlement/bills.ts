/** Settlement bills: made of confirmations, audited, paid. One that is refused or cancelled sets its confirmations free. */
import { idList, needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { download } from '../exports.ts';
import { id, idsArray, oneOf, string, takes, truth } from '../forms.ts';
import { groupBy, pageOf, selectFrom, type Rules } from '../list.ts';
import { paidCard, payeeOf } from '../orders/cards.ts';
import { moment, newId, type DataSet } from '../store.ts';
import { bills, claimantsOf, confirms, groupsOf, isFree, newBill, release, sumOf, type StoredBill } from './settlements.ts';

/**
 * Used by the list and, through payable, by the payouts, so a payout sheet follows the same
 * filters as the page. One matching line is enough for a bill to be found by trafficNo.
 */
const rules: Rules<StoredBill> = {
  billNo: ({ billNo }, part) => billNo.toLowerCase().includes(part.toLowerCase()),
  trafficNo: ({ lines }, start) => lines.some(({ trafficNo }) => trafficNo.startsWith(start.toUpperCase())),
  ids: ({ id }, wanted) => wanted.split(',').includes(id),
  startTime: ({ createTime }, start) => createTime.slice(0, start.length) >= start,
  // The time is cut to the length of the bound. With a bare day as end, the whole of that day
  // still counts; compared in full, everything in it would be later than the bound and drop out.
  endTime: ({ createTime }, end) => createTime.slice(0, end.length) <= end,
};

const findBill = (data: DataSet, wanted: unknown): StoredBill | undefined => bills(data).find((bill) => bill.id === text(wanted));

/** Tells why not. */
function audit({ data, user }: Asker, bill: StoredBill | undefined, { pass, remark }: Params): string | undefined {
  // A bill that wasn't found has no status and is refused by the same test. Only status 0 passes,
  // so no bill can be audited twice.
  if (bill?.status !== 0) return '只有待审核的结算单可以审核';
  // Status 1 makes the bill payable; 3 ends it, and its confirmations are set free for another
  // bill.
  Object.assign(bill, { status: pass ? 1 : 3, remark: text(remark), auditBy: user.realname, auditTime: moment() });
  if (!pass) release(data, bill);
  return undefined;
}

/**
 * Only audited bills of the one channel. Bills that are paid, refused or cancelled have left
 * status 1 and can't get into a payout.
 */
const payable = (data: DataSet, query: Params, channel: 1 | 2): StoredBill[] =>
  selectFrom(bills(data), query, rules).filter(({ status, payChannel }) => status === 1 && payChannel === channel);

function payoutSheet(data: DataSet, query: Params, channel: 1 | 2): Response {
  const list = payable(data, query, channel);
  if (list.length === 0) return refuse('没有可导出的待打款结算单');
  // The picks arrive as claimUserId:bankId pairs joined by commas, 'u1:c5,u2:c7' for example, and
  // become a map from user to card.
  const cards = new Map(text(query.bankSelectionStr).split(',').map((pair) => pair.split(':') as [string, string]));
  /** The card that the user has picked, else the one that was proposed, else that of the bill. */
  const payeeOfBill = ({ claimUserId, payeeName = '', payeeBankCard = '' }: StoredBill) => {
    const payee = payeeOf(data, claimUserId);
    // Cards matter for channel 1 only. For channel 2 the name and account always come from the
    // bill.
    const card = channel === 1 ? paidCard({ ...payee, chosen: cards.get(claimUserId) ?? payee.chosen }) : undefined;
    return card ? [card.realName, card.bankCardNumber] : [payeeName, payeeBankCard];
  };
  // One payment goes to one account: an older bill may name another one.
  const groups = groupBy(list, (bill) => (text(query.hasUserMerge) === '1' ? [bill.claimUserId, ...payeeOfBill(bill)].join(' ') : bill.id));
  // The first bill can speak for its group, because the payee is part of the merging key. Two
  // bills of 100 and 50 for one user and card give one row of 150 when merged, else two rows.
  // sumOf adds up amount, hence the renaming.
  const rows = [...groups.values()].map((some) => [...payeeOfBill(some[0]!), sumOf(some.map(({ totalAmount: amount }) => ({ amount })))]);
  return download(`打款.${text(query.fileType) || 'xls'}`, [['收款人', '收款账号', '金额'], ...rows]);
}

const root = '/quenta/claimSettle/bill';

export const billArea = newArea()
  .post(`${root}/page`, (c) => {
    const page = pageOf(bills(c.var.data), c.var.params, rules);
    // The lines are blanked in a copy, so the stored bill keeps them; the detail call delivers
    // them.
    return ok({ ...page, records: page.records.map((bill) => ({ ...bill, lines: undefined })) });
  })
  .post(`${root}/detail`, takes({ id }), (c) => {
    const bill = findBill(c.var.data, c.var.params.id);
    if (!bill) return refuse('结算单不存在');
    const { lines, ...shown } = bill;
    // Each line gets a new id at every call. What refers to the confirmation is sourceConfirmId.
    return ok({
      bill: shown,
      confirmList: lines.map((line) => ({ ...line, id: newId(), sourceConfirmId: line.id })),
      confirmCount: lines.length,
      barcodeCount: new Set(lines.map(({ trafficNo }) => trafficNo)).size,
      totalAmount: bill.totalAmount,
    });
  })
  .post(`${root}/createFromConfirms`, needs('quenta:claimSettle:bill:create'), takes({ confirmIds: idsArray, mergeByClaimUser: truth }), (c) => {
    const { data, params } = c.var;
    // A set, so that an id sent twice isn't counted as outdated further down.
    const wanted = new Set(idList(params.confirmIds));
    const asked = confirms(data).filter((confirm) => wanted.has(confirm.id));
    if (asked.length === 0) return refuse('所选记录不存在，请刷新后重试');
    const claimantOf = claimantsOf(data);
    const unclaimed = asked.filter((confirm) => !claimantOf(confirm));
    // Usable means claimed and not yet in a bill. The rest is skipped and reported in messages
    // instead of failing the whole request.
    const usable = asked.filter((confirm) => isFree(confirm) && !unclaimed.includes(confirm));
    if (usable.length === 0) return refuse(unclaimed.length === asked.length ? '所选记录都没有认领人，无法生成结算单' : '所选记录已生成结算单');
    // The key of a group starts with the claimant's id, up to the first space. The running number
    // goes on from the bills there are: with 12 of them, the new ones get 13, 14 and so on. The
    // list must therefore not grow until all are made.
    const made = [...groupsOf(data, usable, Boolean(params.mergeByClaimUser))].map(([key, lines], index) =>
      newBill(data, key.split(' ')[0]!, lines, bills(data).length + index + 1),
    );
    bills(data).unshift(...made);
    // What is left over has vanished or is already in a bill: of 10 ids with 6 usable and 3
    // unclaimed, 1 is outdated.
    const outdated = wanted.size - usable.length - unclaimed.length;
    return ok({
      billCount: made.length,
      rowCount: usable.length,
      totalAmount: sumOf(usable),
      billNos: made.map(({ billNo }) => billNo),
      messages: [...unclaimed.map(({ trafficNo }) => `${trafficNo}：未认领，已跳过`), ...(outdated > 0 ? [`${outdated} 条记录已变化或已生成结算单，已跳过`] : [])],
    });
  })
  .post(`${root}/audit`, needs('quenta:claimSettle:bill:audit'), takes({ id, pass: truth, remark: string }), (c) => {
    const fault = audit(c.var, findBill(c.var.data, c.var.params.id), c.var.params);
    return fault ? refuse(fault) : ok(null);
  })
  .post(`${root}/auditBatch`, needs('quenta:claimSettle:bill:audit'), takes({ ids: idsArray, pass: truth, remark: string }), (c) => {
    const { data, params } = c.var;
    // Each bill is audited for itself, and a failure doesn't undo or stop the others. A missing
    // bill ends up among the fails with an amount of 0.
    const results = idList(params.ids).map((one) => {
      const bill = findBill(data, one);
      return { id: one, billNo: bill?.billNo, amount: bill?.totalAmount ?? 0, reason: audit(c.var, bill, params) };
    });
    const fails = results.filter(({ reason }) => reason);
    const done = results.filter(({ reason }) => !reason);
    return ok({ successCount: done.length, failCount: fails.length, totalAmount: sumOf(done), fails });
  })
  .post(`${root}/pay`, needs('quenta:claimSettle:bill:pay'), takes({ id, voucherUrl: string }), (c) => {
    const bill = findBill(c.var.data, c.var.params.id);
    // Payment needs a passed audit, and it moves the bill to status 2, so a second payment is
    // refused here.
    if (bill?.status !== 1) return refuse('只有待打款的结算单可以打款');
    Object.assign(bill, { status: 2, voucherUrl: text(c.var.params.voucherUrl), payBy: c.var.user.realname, payTime: moment() });
    return ok(null);
  })
  .post(`${root}/cancel`, needs('quenta:claimSettle:bill:cancel'), takes({ id }), (c) => {
    const bill = findBill(c.var.data, c.var.params.id);
    // Bills waiting for audit or payment can be cancelled. Above 1 they are paid, refused or
    // cancelled already, and their confirmations must not be released from here.
    if (!bill || bill.status > 1) return refuse('已打款或已结束的结算单不能作废');
    bill.status = 4;
    release(c.var.data, bill);
    return ok(null);
  })
  .post(`${root}/bankSelection`, takes({ hasUserMerge: oneOf(0, 1) }), (c) => {
    const { data, params } = c.var;
    return ok(
      [...groupBy(payable(data, params, 1), ({ claimUserId }) => claimUserId)].map(([claimUserId, list]) => {
        // One entry per claimant, with name, payee and masked account taken from the first of the
        // bills. The bankId of an option is what payoutSheet expects back in bankSelectionStr.
        const { cards, chosen } = payeeOf(data, claimUserId);
        return {
          claimUserId,
          claimUserName: list[0]!.claimUserName,
          payeeName: list[0]!.payeeName,
          billCount: list.length,
          totalAmount: sumOf(list.map(({ totalAmount: amount }) => ({ amount }))),
          currentBankId: chosen,
          options: cards.map((card) => ({ bankId: card.id, text: `${card.bankName} 尾号${card.bankCardNumber.slice(-4)}` })),
          payeeBankCardMasked: `**** ${String(list[0]!.payeeBankCard).slice(-4)}`,
        };
      }),
    );
  })
  .get(`${root}/exportBank`, (c) => payoutSheet(c.var.data, c.var.params, 1))
  .get(`${root}/exportAlipay`, (c) => payoutSheet(c.var.data, c.var.params, 2));
