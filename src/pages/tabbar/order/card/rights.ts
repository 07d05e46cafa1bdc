/*
 * Collects this user's permission answers for order cards into one computed object, so that cards
 * read plain fields instead of asking by name. Column rights go through a shared prefix, rights to
 * act are asked by their full name, and the image kinds come out as a filtered list rather than as
 * a yes or no.
 */
import { computed } from 'vue';
import { orderImageKinds } from '@/api/order-rules';
import { hasPermission } from '@/utils/permissions';

/**
 * Puts the prefix before the name: `column('price')` asks for `ordercolumn:price`.
 */
const column = (name: string): boolean => hasPermission(`ordercolumn:${name}`);

/** What this user sees and changes on cards: asked once for all of them. */
export const cardRights = computed(() => ({
  project: column('projectId_dictText'),
  upperStatus: column('upperOrderStatus_dictText'),
  channelStatus: column('upperChannelStatus_dictText'),
  bossSettlement: column('bossSettlementStatus_dictText'),
  orderStatus: hasPermission('order:conditionUpdateOrderStatus'),
  sku: column('skuText'),
  price: column('price'),
  discount: column('discount'),
  inDiscount: column('inDiscount'),
  trafficOrderNo: column('trafficOrderNo'),
  combinedWaybills: column('combinedTrafficStatus_dictText'),
  orderImgAiAudit: column('orderImgAiAuditStatus'),
  completeImgAiAudit: column('completeImgAiAuditStatus'),
  imageKinds: orderImageKinds.filter(({ permission }) => hasPermission(permission)),
  edit: hasPermission('order:edit'),
  changeLog: hasPermission('order:changeAuditLog'),
}));

/**
 * Derived from the object above, so a right added there is known here at once.
 */
export type CardRights = typeof cardRights.value;
