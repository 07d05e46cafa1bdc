import { hasPermission } from '@/utils/permissions';
import { companiesToSend } from '../basic/companies';
import { isDiscountRefundWay, isPieceReceiveMode, mayCollectExpressCompany, needsTrafficNo } from '../interlocks';
import { skusToSend } from '../quota/skus';
import { sentFields } from '../record';
import type { ProductDraft } from './draft';
import { orderSyncs, type OrderSyncKey } from './order-sync';

const flag = (on: boolean): 1 | 0 => (on ? 1 : 0);

/** Goods that are received by the piece are reported so, whatever the form shows. */
const pieceSettings = { limitType: 1, hasOptionalOrderImg: 1, hasCollectCompleteImg: 0, hasCollectTrafficNo: 1 };

/** The product as the server takes it: a field that stays away is emptied there. `syncs` also change its orders. */
export function productBody(draft: ProductDraft, syncs: readonly OrderSyncKey[] = []): Record<string, unknown> {
  const { form, before, roleDiscounts, roleProfits } = draft;
  return {
    ...sentFields(form),
    hasCollectTrafficNo: flag(form.hasCollectTrafficNo || needsTrafficNo(form)),
    hasCollectMcount: flag(form.hasCollectMcount && isDiscountRefundWay(form)),
    hasCollectExpressCompany: flag(form.hasCollectExpressCompany && mayCollectExpressCompany(form)),
    ...(isPieceReceiveMode(form) && pieceSettings),
    roleDiscounts,
    roleProfits,
    ...(draft.companiesLoaded && { companies: companiesToSend(form, before?.form) }),
    ...(hasPermission('productcolumn:skuList') && skusToSend(form)),
    ...Object.fromEntries(orderSyncs.map(({ key }) => [key, syncs.includes(key) ? '1' : '0'])),
    ...(form.id && { id: form.id }),
  };
}
