/** What roles and single customers have of their own for a product: discounts, fixed profits, quotas. */
import type { RoleDiscountEntry } from '../../src/api/product.ts';
import { refundUnit } from '../../src/api/order-refund.ts';
import { needs, newArea, ok, text, type Params } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { customers, type Customer } from '../customers/customers.ts';
import { roles } from '../customers/roles.ts';
import { flag, id, idNumber, idsArray, listOf, maybe, number, numeric, oneOf, string, takes } from '../forms.ts';
import { pageOf } from '../list.ts';
import { change as changeOrders } from '../orders/log.ts';
import { isRefundSettled } from '../orders/order.ts';
import { orders, type Order } from '../orders/orders.ts';
import { newId, seeded, type DataSet } from '../store.ts';
import { change } from './log.ts';
import { findProduct, findProducts, noProduct, firstProducts, type RoleValues, type StoredProduct } from './products.ts';

/** One entry for each role, with its value if it has one. */
const entriesOf = (data: DataSet, values: RoleValues = {}): RoleDiscountEntry[] =>
  roles(data).map((role) => ({ roleId: role.id, roleName: role.roleName, discount: values[role.id] ?? null }));

/** What a customer has of his own; one record holds both. */
interface CustomerLimit {
  id: string;
  /**
   * A number as in the product, whereas `userId` is text as in the customer; comparisons here are
   * strict.
   */
  productId: number;
  userId: string;
  /**
   * Null means that the customer has none of his own; 0 is a real discount and takes precedence
   * over the role's.
   */
  discount: number | null;
  limitAmount: number | null;
}

/**
 * One product in five gets two records. The second index counts the filtered products, so the
 * first of them goes to users 1 and 2, the next to users 2 and 3, with amounts of 500, then 600.
 */
const customerLimits = seeded((data): CustomerLimit[] =>
  firstProducts(data)
    .filter((_, index) => index % 5 === 0)
    .flatMap((product, index) => {
      const limit = (userId: number, own: Partial<CustomerLimit>): CustomerLimit => {
        return { id: newId(), productId: product.id, userId: String(userId), discount: null, limitAmount: null, ...own };
      };
      return [
        limit(index + 1, { discount: Number(product.discount) }),
        limit(index + 2, { limitAmount: 500 + index * 100 }),
      ];
    }),
);

/**
 * Gives customers new values of one kind; whoever is no longer named loses his.
 * A customer without any value has no record.
 */
function setLimits(data: DataSet, productId: number, field: 'discount' | 'limitAmount', rows: readonly Params[]): void {
  const all = customerLimits(data);
  // A new array holding the same record objects, so clearing a field below changes the stored
  // records themselves.
  const own = all.filter((limit) => limit.productId === productId);
  // Clearing comes first; the rows then fill in the customers who are named. The other kind of
  // value is left untouched.
  for (const limit of own) limit[field] = null;
  for (const row of rows) {
    const userId = text(row.userId);
    let limit = own.find((one) => one.userId === userId);
    // The new record joins `own` at once, so a second row for the same customer finds it and the
    // last row wins.
    if (!limit) {
      limit = { id: newId(), productId, userId, discount: null, limitAmount: null };
      own.push(limit);
    }
    // A missing value becomes null, but 0 is kept.
    limit[field] = (row[field] as number | undefined) ?? null;
  }
  const others = all.filter((limit) => limit.productId !== productId);
  // Refills the shared array in place and drops records with neither value. A customer with a
  // discount of 5 and an amount of 500 who is not among the new discounts keeps his record with
  // the 500.
  all.splice(0, Infinity, ...others, ...own.filter(({ discount, limitAmount }) => discount !== null || limitAmount !== null));
}

/**
 * `Number('')` would be 0, so empty text has to be caught before the conversion.
 */
const numberOrNull = (value: unknown): number | null => (text(value) === '' ? null : Number(value));
/**
 * Compares units, not the ways themselves: two different ways with the same unit count as equal.
 */
const meansSame = (way: unknown, other: unknown): boolean => refundUnit(text(way)) === refundUnit(text(other));

/** By what a customer's order of the product is reckoned: with a discount of his own, else his role's, else the product's. */
export function termsFor(data: DataSet, product: StoredProduct, customer: Customer) {
  const own = customerLimits(data).find(({ productId, userId }) => productId === product.id && userId === customer.id);
  const { inDiscount, inRefundCalWay, refundCalWay } = product;
  // A product without a discount refunds nothing; with a discount of 0 it would refund all.
  const discount = numberOrNull(product.discount);
  // `??` moves on at null or undefined, not at 0. A customer whose record holds just an amount
  // therefore falls through to his role, and a role without an entry to the product. `inDiscount`
  // borrows the ordinary discount when both ways share a unit, since the number would mean
  // something else otherwise.
  return {
    discount: own?.discount ?? product.roleDiscounts[customer.roleId] ?? discount,
    refundCalWay: Number(refundCalWay),
    inDiscount: numberOrNull(inDiscount) ?? (meansSame(inRefundCalWay, refundCalWay) ? discount : null),
    inRefundCalWay: Number(inRefundCalWay),
    customerServiceCashback: Number(product.customerServiceCashback ?? 0),
    salePrice: product.salePrice,
    couponRebateRate: (product.couponRebateRate as number | null) ?? null,
    taxRate: Number(product.taxRate ?? 0),
    hasFaxCalProfit: product.hasFaxCalProfit === true,
  };
}

/** Payouts that are approved or made stay as they are. */
export const openOrders = (data: DataSet, { id }: StoredProduct): Order[] =>
  orders(data).filter((order) => order.productId === String(id) && !isRefundSettled(order));

/** Gives open orders what their customers get now; under another way also what else that asks for. */
export function updateDiscounts(asker: Asker, open: readonly Order[], where: string): void {
  // Fetched once for the whole run instead of for each order.
  const all = customers(asker.data);
  for (const order of open) {
    const product = findProduct(asker.data, order.productId);
    if (!product) continue;
    // The orders passed in must belong to existing customers, because `termsFor` reads the
    // customer's id and role.
    const customer = all.find(({ id }) => id === order.userId)!;
    // The two `in` values are part of the terms but are not written to the orders here.
    const { inDiscount: _, inRefundCalWay: __, ...terms } = termsFor(asker.data, product, customer);
    // While the way is the same, the discount alone changes and the order keeps its other terms.
    // Under a new way the whole set is taken over together. Orders are changed singly because the
    // terms depend on the customer.
    changeOrders(asker, [order], terms.refundCalWay === order.refundCalWay ? { discount: terms.discount } : terms, where);
  }
}

/** Customers' own discounts say something else under some ways. */
export function followWay(data: DataSet, { id, refundCalWay }: StoredProduct, wayBefore: unknown): void {
  // Call it once the product has its new way, with the old one as `wayBefore`. The empty list
  // takes away the customers' own discounts for this product; their amounts remain.
  if (!meansSame(refundCalWay, wayBefore)) setLimits(data, id, 'discount', []);
}

const config = '/quenta/qntProductRoleRefundConfig';

export const productDiscounts = newArea()
  .get('/quenta/userProductLimitConfig/list', takes({ productId: id }), (c) => {
    // Cut to one page first, so customers are looked up just for the records that are sent.
    const page = pageOf(customerLimits(c.var.data), c.var.params);
    const records = page.records.map((limit) => {
      const customer = customers(c.var.data).find((one) => one.id === limit.userId);
      // A record whose customer is no longer found is still listed, with empty names.
      return { ...limit, account: customer?.account ?? '', wechatName: customer?.wechatName ?? '' };
    });
    return ok({ ...page, records });
  })
  .post(
    '/quenta/userProductLimitConfig/batchSaveLimit',
    needs('product:edit'),
    takes({
      productId: idNumber,
      totalLimitMoney: { name: '数字或 null', fits: (value) => value === null || typeof value === 'number' },
      items: listOf({ id: maybe(id), userId: idNumber, limitAmount: number }),
    }),
    (c) => {
      const { productId, totalLimitMoney, items } = c.var.params;
      const product = findProduct(c.var.data, productId);
      if (!product) return noProduct();
      change(c.var, [product], { totalLimitMoney: totalLimitMoney as number | null }, '额度设置');
      // Customers are matched by `userId`; an `id` sent with a row is not used. Whoever is left
      // out of the items loses his amount.
      setLimits(c.var.data, product.id, 'limitAmount', items as Params[]);
      return ok(null, '保存成功');
    },
  )
  .post(
    '/quenta/qntProduct/saveDiscountSetting',
    needs('product:edit'),
    takes({
      productId: idNumber,
      discount: maybe(numeric),
      refundCalWay: maybe(oneOf(1, 2, 3, 4, 5, 6, 7, 8, 9)),
      hasUpdateDiscount: flag,
      roleDiscounts: listOf({ roleId: id, roleName: string, discount: maybe(numeric) }),
      userDiscounts: listOf({ id: maybe(id), userId: idNumber, discount: maybe(number) }),
    }),
    (c) => {
      const { productId, discount, refundCalWay, hasUpdateDiscount, roleDiscounts, userDiscounts } = c.var.params;
      const product = findProduct(c.var.data, productId);
      if (!product) return noProduct();
      // Roles left blank get no key at all, so `termsFor` falls back to the product's discount for
      // them. A typed 0 stays.
      const typed = (roleDiscounts as RoleDiscountEntry[]).filter((entry) => entry.discount !== undefined);
      // A missing discount clears the product's, whereas a missing way keeps the present one. The
      // role discounts are replaced as a whole, so roles not typed lose theirs.
      const values = {
        discount: discount === undefined ? null : Number(discount),
        refundCalWay: (refundCalWay as number | undefined) ?? product.refundCalWay,
        roleDiscounts: Object.fromEntries(typed.map((entry) => [entry.roleId, Number(entry.discount)])),
      };
      change(c.var, [product], values, '折扣设置');
      setLimits(c.var.data, product.id, 'discount', userDiscounts as Params[]);
      // Has to come last: `updateDiscounts` reckons from the stored product and customer
      // discounts, which the two steps before have just set.
      if (hasUpdateDiscount === 1) updateDiscounts(c.var, openOrders(c.var.data, product), '折扣设置');
      return ok(null, '保存成功');
    },
  )
  .post(`${config}/queryRoleDiscounts`, (c) =>
    ok(entriesOf(c.var.data, findProduct(c.var.data, c.var.params.productId)?.roleDiscounts)),
  )
  .post(`${config}/queryRoleProfits`, (c) =>
    ok(entriesOf(c.var.data, findProduct(c.var.data, c.var.params.productId)?.roleProfits)),
  )
  .post(
    '/quenta/qntProductRoleProfitConfig/batchEditProductProfits',
    needs('product:batchEditProfit'),
    takes({
      productIds: idsArray,
      roleProfits: listOf({ roleId: id, roleName: string, discount: number }),
      defaultProfit: maybe(number),
    }),
    (c) => {
      const { productIds, roleProfits, defaultProfit } = c.var.params;
      const found = findProducts(c.var.data, productIds);
      if (!found) return noProduct();
      // Keyed by role, so it can be laid over what a product has: roles not named here keep their
      // profit, unlike in the discount settings above. If a role is named twice, the later entry
      // wins.
      const typed = Object.fromEntries((roleProfits as RoleDiscountEntry[]).map((entry) => [entry.roleId, entry.discount]));
      for (const product of found) {
        // What was not typed stays.
        change(
          c.var,
          [product],
          {
            roleProfits: { ...product.roleProfits, ...typed },
            ...(defaultProfit !== undefined && { profitDiscount: defaultProfit as number }),
          },
          '修改固定赚点',
        );
      }
      return ok(null, '修改成功');
    },
  );
