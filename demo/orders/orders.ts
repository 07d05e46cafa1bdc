/** All orders, and the recycle bin. */
import { idList, refuse } from '../area.ts';
import { moment, seeded, type DataSet } from '../store.ts';
import type { Order } from './order.ts';
import { seedOrders } from './seed.ts';

export type { Order };

/** The first orders are the same for all; each data set gets copies, which is much faster. */
let today: { day: string; orders: readonly Order[] } | undefined;

/** Newest first. */
export const orders = seeded((): Order[] => {
  const day = moment().slice(0, 10);
  if (today?.day !== day) today = { day, orders: seedOrders({ id: 'orders' }) };
  return today.orders.map((order) => ({ ...order }));
});

export interface DeletedOrder extends Order {
  deleteTime: string;
  deleteReason: string;
}

export const deletedOrders = seeded((): DeletedOrder[] => []);

export function deleteOrders(data: DataSet, test: (order: Order) => boolean, deleteReason = ''): void {
  const all = orders(data);
  const deleteTime = moment();
  deletedOrders(data).unshift(...all.filter(test).map((order) => ({ ...order, deleteTime, deleteReason })));
  all.splice(0, Infinity, ...all.filter((order) => !test(order)));
}

export const noOrder = (): Response => refuse('订单不存在或已删除');

/** All that the ids name, or undefined when one of them names none. */
export function findOrders(data: DataSet, ids: unknown): Order[] | undefined {
  const wanted = new Set(idList(ids));
  const found = orders(data).filter((order) => wanted.has(order.id));
  return found.length === wanted.size && wanted.size > 0 ? found : undefined;
}

export const findOrder = (data: DataSet, id: unknown): Order | undefined => findOrders(data, id)?.[0];
