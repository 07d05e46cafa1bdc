/** What an order's status means and allows. */
import { hasPermission } from '@/utils/permissions';
import type { Order } from './order';

export const orderStatuses = {
  reported: 1,
  followed: 2,
  lost: 3,
  submitted: 4,
  /** Its refund waits to be audited. */
  refunding: 6,
  refundAudited: 9,
  refunded: 10,
  refused: 21,
  financeAudited: 24,
} as const;

export type Status = keyof typeof orderStatuses;

export const hasStatus = ({ orderStatus }: Order, ...statuses: readonly Status[]): boolean =>
  statuses.some((status) => orderStatuses[status] === Number(orderStatus));

/** Whoever is kept from touching orders whose refund has been decided. */
export const isRefundRestricted = (): boolean => hasPermission('restrict:refund_update_forbidden');
export const isRefundLocked = (order: Order): boolean => hasStatus(order, 'refundAudited', 'refunded');
