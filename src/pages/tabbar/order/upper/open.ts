/** What a card opens about its order's copy at the upstream. */
import type { Order } from '@/api/order';
import { toast } from '@/platform/notices';
import type { OrderTab } from '../context';

/** Reports an order that the upstream doesn't know yet; shows the copy of any other. */
export const openUpper = (_tab: OrderTab, _order: Order): void => toast('暂未开放');
/** Asks the upstream whether it knows the order by now. */
export const syncUpper = (_tab: OrderTab, _order: Order): void => toast('暂未开放');
/** Whether this user can mend what the last push failed for. */
export const canFixPush = (_order: Order): boolean => false;
export const openPushFix = (_tab: OrderTab, _order: Order): void => toast('暂未开放');
