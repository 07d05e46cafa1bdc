/** The parcels of an order, and what came in them. */
import type { Order } from '@/api/order';
import { toast } from '@/platform/notices';
import type { OrderTab } from '../context';

export const openLogistics = (_tab: OrderTab, _order: Order): void => toast('暂未开放');
