/** Settings that are kept under a name, to start other products with. `applyProductDefaultsJson` brings them back. */
import { shallowRef } from 'vue';
import { useLatest } from '@/composables/useLatest';
import { hasPermission } from '@/utils/permissions';
import { recordsOf } from '@/utils/records';
import { apiGet, inBackground, type ListResult } from '@/utils/request';
import { collectsTrafficNo } from '../interlocks';
import { sentFields, type ProductForm } from '../record';

export interface ProductTemplate {
  id: string;
  name: string;
}

/**
 * `templates` is replaced as a whole, since a `shallowRef` doesn't notice changes inside the list.
 */
export function useTemplates() {
  const templates = shallowRef<readonly ProductTemplate[]>([]);
  const latest = useLatest();

  /** After a failure there are none, or the former ones. */
  async function load(): Promise<void> {
    // The same permission as that of the templates card: without it no request goes out and the
    // list stays empty.
    if (!hasPermission('product:save4Template')) return;
    // Taken before the request: when two loads overlap, the answer to the earlier one is dropped,
    // even if it comes in last.
    const isLatest = latest.begin();
    const query = { classify: 1, pageNo: 1, pageSize: 50 };
    // A rejected call becomes `undefined`, so whoever waits for `load` together with other
    // requests doesn't fail with it.
    const reply = await inBackground(() => apiGet<ListResult<ProductTemplate>>('/quenta/qntTemplate/list', query)).catch(() => undefined);
    if (reply?.success && isLatest()) templates.value = recordsOf(reply.result);
  }

  return { templates, load };
}

const templateFields = [
  'refundCalWay',
  'hasShelf',
  'hasShowQuota',
  'hasSettlement',
  'hasActShow',
  'hasPresale',
  'hasCollectCommentImg',
  'hasCollectTrafficNo',
  'syncTrafficNoToUpper',
  'hasCollectFreightFee',
  'hasShuahuo',
  'hasPremiseDiscount',
  'maxReportInterval',
  'reportHiddenFields',
  'minOrderPrice',
  'maxOrderPrice',
] as const;

/** Flags are written as in the product. */
export function templateContent(form: ProductForm): string {
  // The flag is replaced by what `collectsTrafficNo` makes of the whole form, before `sentFields`
  // converts it, so the template holds the value in effect.
  const sent = sentFields({ ...form, hasCollectTrafficNo: collectsTrafficNo(form) });
  // Only booleans take their converted value; numbers and texts go in just as the form holds them.
  const valueOf = (key: keyof ProductForm) => (typeof form[key] === 'boolean' ? sent[key] : form[key]);
  return JSON.stringify(Object.fromEntries(templateFields.map((key) => [key, valueOf(key)])));
}
