/** The specifications that orders hold, and their quotas. */
import { needs, newArea, ok, text } from '../area.ts';
import { id, takes } from '../forms.ts';
import { findProduct, noProduct, type StoredProduct } from '../products/products.ts';
import { skusInForce } from '../products/skus.ts';
import { seeded, type DataSet } from '../store.ts';
import type { Order } from './order.ts';
import { deletedOrders, findOrder, firstOrders, noOrder } from './orders.ts';

/**
 * The name is kept beside the id, so a chosen row still reads the same after the product's list
 * changes.
 */
interface OrderSku {
  skuId: string;
  skuName: string;
  count: number;
}

/** Another product has others. */
const keyOf = ({ id, productId }: Order): string => `${id} ${productId}`;

/**
 * Holds only what somebody has set. Rows of a former product stay under their old key and count
 * again if the order returns to it.
 */
const chosen = seeded(() => new Map<string, OrderSku[]>());
/** Who has reported the first orders: that tells their specifications. */
const reporters = seeded((data) => new Map([...deletedOrders(data), ...firstOrders(data)].map((order) => [keyOf(order), Number(order.userId)])));

/** As customers reported them, until somebody changed them. */
export function orderSkusOf(data: DataSet, order: Order, product: StoredProduct): OrderSku[] {
  // An empty list counts as known too: it means that somebody chose no specification.
  const known = chosen(data).get(keyOf(order));
  // One alone holds all pieces of the order.
  if (known) return known.length === 1 ? [{ ...known[0]!, count: order.mcount }] : known;
  // Customer 7 with a list of 3 gets index 1. Without a known reporter, or with an empty list, the
  // remainder is NaN and the order has no specification.
  const { list } = skusInForce(data, product);
  const sku = list[reporters(data).get(keyOf(order))! % list.length];
  return sku ? [{ skuId: sku.id, skuName: sku.skuName, count: order.mcount }] : [];
}

/** Nothing changes when the list is not given. */
export function setOrderSkus(data: DataSet, order: Order, rows: unknown): void {
  if (!Array.isArray(rows)) return;
  const list = rows as OrderSku[];
  // Replaces the whole list and takes over just these three fields, as text and number.
  chosen(data).set(keyOf(order), list.map(({ skuId, skuName, count }) => ({ skuId: text(skuId), skuName: text(skuName), count: Number(count) })));
}

/** Which of several specifications has more pieces by now a piece count alone doesn't tell. */
export function countFault(data: DataSet, orders: readonly Order[], mcount: unknown): string | undefined {
  // The comparison is strict, so mcount must be a number. An order that keeps its count passes,
  // even with several specifications.
  const mixed = orders.find((order) => order.mcount !== mcount && (chosen(data).get(keyOf(order)) ?? []).length > 1);
  return mixed && `订单 ${mixed.orderNo} 有多个规格，请编辑订单，按规格修改件数`;
}

export const orderSkuArea = newArea()
  .get('/quenta/qntOrder/queryOrderSku', takes({ orderId: id }), (c) => {
    const order = findOrder(c.var.data, c.var.params.orderId);
    const product = order && findProduct(c.var.data, order.productId);
    // An order whose product is gone still answers, with an empty list.
    return order ? ok(product ? orderSkusOf(c.var.data, order, product) : []) : noOrder();
  })
  .post('/quenta/qntOrder/checkSkuQuota', needs('order:edit'), (c) => {
    const { data, params } = c.var;
    const product = findProduct(data, params.productId);
    if (!product) return noProduct();
    const { list, inherited } = skusInForce(data, product);
    const order = findOrder(data, params.id);
    // What the order holds already counts as taken from the quota. A new order has nothing here,
    // so its full count is needed.
    const before = new Map((order ? orderSkusOf(data, order, product) : []).map((row) => [row.skuId, row.count]));
    const rows = (params.orderSkuList as OrderSku[] | null) ?? [];
    const short = rows.flatMap((row) => {
      const sku = list.find((one) => one.id === text(row.skuId));
      // Only the extra pieces matter: going from 2 to 5 needs 3, which fits if 3 are left but not
      // if 2 are. A limit of 0 means no limit.
      const more = Number(row.count) - (before.get(text(row.skuId)) ?? 0);
      return sku && sku.limitCount > 0 && more > sku.leftLimitCount ? [`规格“${sku.skuName}”仅剩 ${sku.leftLimitCount} 件`] : [];
    });
    const isShort = short.length > 0;
    // With inherited specifications a shortage is valid but needs confirming; with the product's
    // own it is refused.
    return ok({
      valid: !isShort || inherited,
      needConfirm: isShort && inherited,
      message: isShort ? `${short.join('；')}${inherited ? '，保存后可能推不上去，是否继续？' : ''}` : '',
      orderSkuList: rows,
    });
  });
