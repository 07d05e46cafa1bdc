/** Who is to be paid, how much, and to which card. */
import { needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import { companies } from '../companies.ts';
import { dictText } from '../dictionaries.ts';
import { oneOf, takes, type Form } from '../forms.ts';
import { groupBy } from '../list.ts';
import { moment, type DataSet } from '../store.ts';
import { payeeOf, payees } from './cards.ts';
import { factsOf } from './facts.ts';
import { selectOrders, unknownFilter } from './filters.ts';
import { sumOf } from './list.ts';
import type { Order } from './order.ts';

/** Refunds that are approved and not paid yet; one that was put off waits for its day. */
export const toBePaid = (found: readonly Order[]): Order[] =>
  found.filter(({ orderStatus, estimatePaymentTime }) => [9, 24].includes(orderStatus) && estimatePaymentTime.slice(0, 10) <= moment().slice(0, 10));

/**
 * Each value leads to a key in `partOf`; a new one needs an entry there, or the record no longer
 * fits its type.
 */
type Way = 'user' | 'product' | 'company' | 'order';
const partOf: Readonly<Record<Way, (order: Order) => string>> = {
  user: () => '',
  product: ({ productId }) => `-${productId}`,
  company: ({ companyId }) => `-${companyId}`,
  order: ({ id }) => `-${id}`,
};
/**
 * The customer comes first, then the part: customer u1 with product p7 gives "u1-p7" by product
 * and plain "u1" by user. The same text comes back as `row.id` when cards are chosen and is then
 * looked up in `chosenFor`, so changing its form would orphan the choices already stored.
 */
export const paymentId = (order: Order, way: Way): string => order.userId + partOf[way](order);

/** Payments by customer, and if wanted by product or company as well. */
export function paymentsOf(orders: readonly Order[], way: Way) {
  // A group exists only because an order fell into it, so `list[0]!` holds.
  return [...groupBy(orders, (order) => paymentId(order, way))].map(([id, list]) => ({
    id,
    first: list[0]!,
    money: sumOf(list, 'publicRefundMoney'),
  }));
}

/** Cards for small amounts cost less. */
const smallAmount = 500;

/**
 * Keyed by the `groupWay` of the request. Payments per order can't be asked for here.
 */
const ways = { 0: 'user', 1: 'product', 2: 'company' } as const;

function payeeRows(data: DataSet, orders: readonly Order[], way: keyof typeof ways) {
  const facts = factsOf(data);
  return paymentsOf(orders, ways[way]).map(({ id, first, money }) => {
    // Orders of one payment share their customer, so the first one speaks for the group.
    const { cards, chosen, chosenFor } = payeeOf(data, first.userId);
    const customer = facts.customer(first);
    // Empty when grouped by user or when the company is unknown; the filter in `label` then drops
    // it, and no loose " - " remains.
    const part = { user: '', product: first.productName, company: companies[first.companyId] ?? '' }[ways[way]];
    // The limit itself is still small: 500 gives template 2 and a reason, 500.01 gives template 1
    // and none.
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
      currentBankId: chosenFor.get(id) ?? chosen,
    };
  });
}

const list: Form = { name: '数组', fits: Array.isArray };
const bankRight = 'ordercolumn:bankCardNumber';
const root = '/quenta/qntUserBankInfo';

export const payoutArea = newArea()
  .post(`${root}/listSelectionByOrderParams`, needs(bankRight), takes({ exportType: oneOf('3'), groupWay: oneOf('0', '1', '2'), idList: list }), (c) => {
    // The underscored names are taken out so that they don't reach `selectOrders` as filters.
    const { exportType: _, groupWay, hasOrderNoLikeSearch: __, idList: ids, ...query } = c.var.params;
    // This call always has a list of ids: without any the filters say whose orders are meant.
    const found = selectOrders(c.var.data, (ids as unknown[]).length > 0 ? { ...query, idList: ids } : query);
    // Orders that are not due are left out without a word. The cast only satisfies the compiler;
    // the number may be 0, 1 or 2.
    return 'unknown' in found ? unknownFilter(found) : ok(payeeRows(c.var.data, toBePaid(found), Number(groupWay) as 0));
  })
  .post(`${root}/updateUserSelectBank`, needs(bankRight), takes({ forms: list }), (c) => {
    // One entry per customer, with the wanted card by payment id. If a payment id comes twice, its
    // last row counts.
    const byPayee = [...groupBy(c.var.params.forms as Params[], (row) => text(row.userId))].map(([userId, rows]) => ({
      payee: payees(c.var.data).get(userId),
      cards: new Map(rows.map((row) => [text(row.id), text(row.currentBankId)])),
    }));
    // An unknown customer fails. Whoever has cards may choose only among these; with no cards
    // there is nothing to compare with.
    const isKnown = ({ payee, cards }: (typeof byPayee)[number]) =>
      payee && (payee.cards.length === 0 || [...cards.values()].every((card) => payee.cards.some(({ id }) => id === card)));
    // All customers are checked before the first is changed, so a refusal leaves every choice as
    // it was.
    if (!byPayee.every(isKnown)) return refuse('收款卡不存在，请重新选择');
    for (const { payee, cards } of byPayee) {
      // The set leaves distinct cards: c1, c1 is one card for everything, while c1, c2 keeps the
      // whole map. That map replaces the earlier one rather than adding to it. With a single card
      // the map is emptied, since an entry in it would win over `chosen` in `payeeRows`.
      const [chosen, ...others] = new Set(cards.values());
      // One for all payments is the customer's own from now on.
      Object.assign(payee!, others.length > 0 ? { chosenFor: cards } : { chosen, chosenFor: new Map() });
    }
    return ok(null, '保存成功');
  });
