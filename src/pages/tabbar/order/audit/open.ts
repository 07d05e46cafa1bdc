/** What the AI has read in an order's pictures. */
import type { Order } from '@/api/order';
import { toast } from '@/platform/notices';
import type { OrderTab } from '../context';

export const openAiResult = (_tab: OrderTab, _order: Order, _images: 'order' | 'complete'): void => toast('暂未开放');
