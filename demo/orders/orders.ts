/** All orders, and the recycle bin. */
import { idList, refuse } from '../area.ts';
import { moment, seeded, type DataSet } from '../store.ts';
import { seedDeletedOrders, type DeletedOrder } from './deleted.ts';
import type { Order } from './order.ts';
import { seedOrders } from './seed.ts';

export type { Order };

/** The first orders are the same for all; each data set gets copies, which is much faster. */
let today: { day: string; orders: readonly Order[] } | undefined;

/** As the data set began: other areas tell from these what happened before, whatever has become of the orders since. */
export const firstOrders = seeded((): readonly Order[] => {
  const day = moment().slice(0, 10);
  if (today?.day !== day) today = { day, orders: seedOrders({ id: 'orders' }) };
  return today.orders;
});

/** Newest first. */
export const orders = seeded((data): Order[] => firstOrders(data).map((order) => ({ ...order })));

export const deletedOrders = seeded((data): DeletedOrder[] => seedDeletedOrders(data, firstOrders(data)));

export function deleteOrders(data: DataSet, test: (order: Order) => boolean, deleteReason = ''): void {
  const all = orders(data);
  const deleteTime = moment();
  deletedOrders(data).unshift(...all.filter(test).map((order) => ({ ...order, deleteTime, deleteReason, whoDelete: 2 as const })));
  all.splice(0, Infinity, ...all.filter((order) => !test(order)));
}

/** Back to their places among the others, by age. */
export function restoreOrders(data: DataSet, deleted: readonly DeletedOrder[]): Order[] {
  const restored = deleted.map((one): Order => {
    const order: Order & Partial<DeletedOrder> = { ...one };
    for (const field of ['deleteTime', 'deleteReason', 'whoDelete'] as const) delete order[field];
    return order;
  });
  purgeOrders(data, (order) => deleted.includes(order));
  const all = orders(data);
  for (const order of restored) {
    const older = all.findIndex(({ gmtCreate }) => gmtCreate < order.gmtCreate);
    all.splice(older < 0 ? all.length : older, 0, order);
  }
  return restored;
}

/** The number of one of these that another order has, too. */
export function takenNumber(data: DataSet, changed: readonly Pick<Order, 'id' | 'orderNo'>[]): string | undefined {
  const ids = new Set(changed.map(({ id }) => id));
  const numbers = new Set(orders(data).filter(({ id }) => !ids.has(id)).map(({ orderNo }) => orderNo));
  return changed.find(({ orderNo }) => numbers.has(orderNo) || !numbers.add(orderNo))?.orderNo;
}
export const numberTaken = (orderNo: string): Response => refuse(`订单号 ${orderNo} 已存在`);

/** They are nowhere from now on. */
export function purgeOrders(data: DataSet, test: (order: DeletedOrder) => boolean): void {
  const bin = deletedOrders(data);
  bin.splice(0, Infinity, ...bin.filter((order) => !test(order)));
}

/** By the waybill numbers under which their goods come. */
export function ordersByNumber(list: readonly Order[]): Map<string, Order[]> {
  const known = new Map<string, Order[]>();
  for (const order of list) for (const number of idList(order.trafficOrderNo)) known.set(number, [...(known.get(number) ?? []), order]);
  return known;
}

export const noOrder = (): Response => refuse('订单不存在或已删除');

/** All that the ids name, or undefined when one of them names none. */
export function findOrders(data: DataSet, ids: unknown): Order[] | undefined {
  const wanted = new Set(idList(ids));
  const found = orders(data).filter((order) => wanted.has(order.id));
  return found.length === wanted.size && wanted.size > 0 ? found : undefined;
}

export const findOrder = (data: DataSet, id: unknown): Order | undefined => findOrders(data, id)?.[0];

/** All orders whose goods come under this number. */
export const ordersIn = (data: DataSet, trafficOrderNo: string): Order[] =>
  orders(data).filter((order) => order.trafficOrderNo.includes(trafficOrderNo) && idList(order.trafficOrderNo).includes(trafficOrderNo));
