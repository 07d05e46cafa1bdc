/** Some changes can be carried over to the product's existing orders. The user is asked for each. */
import type { ProductForm } from '../record';
import { sameRoleValues } from '../refund/role-values';
import type { ProductDraft, ProductValues } from './draft';

export interface OrderSync {
  readonly key: 'hasUpdateDiscount' | 'hasUpdateInDiscount' | 'hasUpdateParentRefundStatus' | 'hasUpdateBossRecyclePrice';
  readonly label: string;
  readonly fields: readonly (keyof ProductForm)[];
  readonly roles?: 'roleDiscounts' | 'roleProfits';
}

export type OrderSyncKey = OrderSync['key'];

export const orderSyncs: readonly OrderSync[] = [
  { key: 'hasUpdateDiscount', label: '同步修改订单折扣', fields: ['discount'], roles: 'roleDiscounts' },
  { key: 'hasUpdateInDiscount', label: '同步修改上级返款折扣', fields: ['inDiscount', 'profitDiscount'], roles: 'roleProfits' },
  { key: 'hasUpdateParentRefundStatus', label: '同步修改上级返款状态', fields: ['parentRefundStatus'] },
  { key: 'hasUpdateBossRecyclePrice', label: '同步修改老板回收价', fields: ['bossRecyclePrice'] },
];

const differs = (now: ProductValues, before: ProductValues, { fields, roles }: OrderSync): boolean =>
  fields.some((key) => now.form[key] !== before.form[key]) ||
  (roles !== undefined && !sameRoleValues(now[roles] ?? [], before[roles] ?? []));

/** What there is to ask; nothing for a new product, which has no orders. */
export const offeredOrderSyncs = (draft: ProductDraft): OrderSync[] =>
  orderSyncs.filter((sync) => draft.before && differs(draft, draft.before, sync));
