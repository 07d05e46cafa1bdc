/** The order form as tables: seven tabs, their cards and rows in the order in which they show. */
import type { Order } from '@/api/order';
import type { FormCard } from '@/components/form/cards';
import { basicCards } from './cards/basic';
import { refundCards } from './cards/refund';
import { platformCard, upperCard, upstreamCard } from './cards/upper';
import type { OrderPage } from './context';
import { column } from './record';

/**
 * A save that finds a fault writes the key of its tab into the page's `tab`, so that the faulty
 * field comes into view.
 */
export type OrderTabKey = 'basic' | 'platform' | 'label' | 'refund' | 'upper' | 'velquoUpper' | 'image';

/**
 * The check before a save passes over a tab whose `permission` the user lacks: a fault in its rows
 * stops nobody who could not see it.
 */
export interface OrderFormTab {
  readonly key: OrderTabKey;
  readonly label: string;
  readonly permission?: string;
  readonly cards: readonly FormCard<Order>[];
}

/**
 * The order counts for more than the display: the check before a save walks the tabs in it and
 * opens the first with a fault. The label and image cards have no rows, so they add nothing to
 * that check.
 */
export const orderFormTabs = (page: OrderPage): readonly OrderFormTab[] => [
  { key: 'basic', label: '基础信息', cards: basicCards(page) },
  { key: 'platform', label: '平台信息', permission: column('orderSource_dictText'), cards: [platformCard(page)] },
  { key: 'label', label: '标签', permission: column('labelIds'), cards: [{ key: 'labels', title: '标签', rows: [] }] },
  { key: 'refund', label: '返款信息', cards: refundCards(page) },
  { key: 'upper', label: '上级信息', permission: column('inDiscount'), cards: [upperCard(page)] },
  { key: 'velquoUpper', label: 'velquo上级', permission: column('upperOrderStatus_dictText'), cards: [upstreamCard] },
  { key: 'image', label: '图片', cards: [{ key: 'images', title: '图片', rows: [] }] },
];
