import { cardRows } from '@/components/form/cards';
import { valueOf } from '@/components/form/rows';
import { hasPermission } from '@/utils/permissions';
import { companiesToSend } from '../basic/companies';
import { sectionCards } from '../cards';
import { collectsCount, collectsTrafficNo, isPieceReceiveMode } from '../interlocks';
import { skusToSend } from '../quota/skus';
import { sentFields, type ProductForm } from '../record';
import type { ProductDraft } from './draft';
import { orderSyncs, type OrderSyncKey } from './order-sync';

const flag = (on: boolean): 1 | 0 => (on ? 1 : 0);

/** Goods that are received by the piece are reported so, whatever the form shows. */
const pieceSettings = { limitType: 1, hasOptionalOrderImg: 1, hasCollectCompleteImg: 0, hasCollectTrafficNo: 1 };

/** What a condition hides is as it was: whoever saves does not see it. */
function withoutHidden({ form, before, start = form }: ProductDraft): ProductForm {
  const opened = before?.form ?? start;
  // What only stored products show is hidden by no choice.
  const stored = { ...form, id: form.id || 'new' };
  const rows = Object.values(sectionCards).flatMap((cards) => cards.flatMap(cardRows));
  const hidden = rows.filter(({ shown = true }) => !valueOf(shown, stored));
  return { ...form, ...Object.fromEntries(hidden.map(({ key }) => [key, opened[key]])) };
}

/** The product as the server takes it: a field that stays away is emptied there. `syncs` also change its orders. */
export function productBody(draft: ProductDraft, syncs: readonly OrderSyncKey[] = []): Record<string, unknown> {
  const { before, roleDiscounts, roleProfits } = draft;
  const form = withoutHidden(draft);
  return {
    ...sentFields(form),
    hasCollectTrafficNo: flag(collectsTrafficNo(form)),
    hasCollectMcount: flag(collectsCount(form)),
    hasCollectExpressCompany: flag(form.hasCollectExpressCompany && collectsTrafficNo(form)),
    ...(isPieceReceiveMode(form) && pieceSettings),
    roleDiscounts,
    roleProfits,
    ...(draft.companiesLoaded && { companies: companiesToSend(form, before?.form) }),
    ...(hasPermission('productcolumn:skuList') && skusToSend(form)),
    ...Object.fromEntries(orderSyncs.map(({ key }) => [key, syncs.includes(key) ? '1' : '0'])),
    ...(form.id && { id: form.id }),
  };
}
