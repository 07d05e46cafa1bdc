/** Who is to be paid, how much, and to which card. */
import { needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import { companies } from '../companies.ts';
import { dictText } from '../dictionaries.ts';
import { oneOf, takes, type Form } from '../forms.ts';
import { groupBy } from '../list.ts';
import type { DataSet } from '../store.ts';
import { paidCard, payeeOf, payees } from './cards.ts';
import { factsOf } from './facts.ts';
import { selectOrders, unknownFilter } from './filters.ts';
import { sumOf } from './list.ts';
import type { Order } from './order.ts';

/** Refunds that are approved and not paid yet. */
const payable = new Set([9, 24]);
export const toBePaid = (found: readonly Order[]): Order[] => found.filter((order) => payable.has(order.orderStatus));

/** Payments by customer, and if wanted by product or company as well. */
export function paymentsOf(orders: readonly Order[], way: 'user' | 'product' | 'company' | 'order') {
  const more: Record<typeof way, (order: Order) => string> = {
    user: () => '',
    product: (order) => `-${order.productId}`,
    company: (order) => `-${order.companyId}`,
    order: (order) => `-${order.id}`,
  };
  return [...groupBy(orders, (order) => order.userId + more[way](order))].map(([id, list]) => ({
    id,
    first: list[0]!,
    money: sumOf(list, 'publicRefundMoney'),
  }));
}

/** Cards for small amounts cost less. */
const smallAmount = 500;

const ways = { 0: 'user', 1: 'product', 2: 'company' } as const;

function payeeRows(data: DataSet, orders: readonly Order[], way: keyof typeof ways) {
  const facts = factsOf(data);
  return paymentsOf(orders, ways[way]).map(({ id, first, money }) => {
    const { cards, chosen } = payeeOf(data, first.userId);
    const customer = facts.customer(first);
    const part = { user: '', product: first.productName, company: companies[first.companyId] ?? '' }[ways[way]];
    const isSmall = money <= smallAmount;
    return {
      id,
      userId: first.userId,
      label: [customer.realname || customer.account, part].filter(Boolean).join(' - '),
      templateType: isSmall ? 2 : 1,
      selectReason: isSmall ? `不超过 ${smallAmount} 元` : '',
      payChannelText: dictText(data, 'pay_channel', first.payChannel),
      refundMoney: money,
      options: cards.map((card) => ({ value: card.id, text: `${card.bankName} ${card.bankCardNumber.slice(-4)} ${card.realName}` })),
      currentBankId: chosen,
    };
  });
}

const list: Form = { name: '数组', fits: Array.isArray };
const bankRight = 'ordercolumn:bankCardNumber';
const root = '/quenta/qntUserBankInfo';

export const payoutArea = newArea()
  .post(`${root}/listSelectionByOrderParams`, needs(bankRight), takes({ exportType: oneOf('3'), groupWay: oneOf('0', '1', '2'), idList: list }), (c) => {
    const { exportType: _, groupWay, hasOrderNoLikeSearch: __, ...query } = c.var.params;
    const found = selectOrders(c.var.data, query);
    return 'unknown' in found ? unknownFilter(found) : ok(payeeRows(c.var.data, toBePaid(found), Number(groupWay) as 0));
  })
  .post(`${root}/updateUserSelectBank`, needs(bankRight), takes({ forms: list }), (c) => {
    const chosen = (c.var.params.forms as Params[]).map((row) => ({ payee: payees(c.var.data).get(text(row.userId)), card: text(row.currentBankId) }));
    const isKnown = ({ payee, card }: (typeof chosen)[number]) => payee && (payee.cards.length === 0 || paidCard({ ...payee, chosen: card }));
    if (!chosen.every(isKnown)) return refuse('收款卡不存在，请重新选择');
    for (const { payee, card } of chosen) payee!.chosen = card;
    return ok(null, '保存成功');
  });
