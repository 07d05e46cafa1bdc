/** What the server keeps of a product beside the record itself: how each part is asked for, and how it gets into the form. */
import { queryProductRoleDiscounts, queryProductRoleProfits, type Product, type ProductCompanyShare, type RoleDiscountEntry } from '@/api/product';
import { toCompanyRow } from '@/components/product/company-shares';
import { toast } from '@/platform/notices';
import { hasPermission } from '@/utils/permissions';
import { isObject, recordsOf } from '@/utils/records';
import { apiGet, type ListResult, type ResponseEnvelope } from '@/utils/request';
import { isSkuInfo, takeSkuInfo, type SkuInfo } from './quota/skus';
import type { ProductValues } from './save/draft';

export interface StoredPart<Result> {
  /** `id` is empty for a new product. */
  readonly fetch: (id: string) => Promise<ResponseEnvelope<Result>>;
  readonly take: (values: ProductValues, result: Result | undefined) => void;
}

/**
 * Stands for a successful answer without a result, so a new product counts as loaded without a
 * request.
 */
const none = { success: true };

const roleValues = (key: 'roleDiscounts' | 'roleProfits', fetch: typeof queryProductRoleDiscounts): StoredPart<RoleDiscountEntry[]> => ({
  fetch,
  // Copies each entry, so that editing a role's value in the form leaves the reply's own objects
  // unchanged.
  take(values, result) {
    values[key] = recordsOf(result).map((entry) => ({ ...entry }));
  },
});

const companies: StoredPart<ListResult<ProductCompanyShare>> = {
  fetch: async (id) => (id ? apiGet('/quenta/qntProductCompany/list', { productId: id }) : none),
  take({ form }, result) {
    // No result leaves the form's companies as they are, whereas an empty list from the server
    // clears them.
    if (!result) return;
    form.companies = recordsOf(result).map(toCompanyRow);
    // The single choice follows the first row and keeps its value when there is no row.
    form.singleCompanyId = form.companies[0]?.companyId ?? form.singleCompanyId;
  },
};

const skus: StoredPart<SkuInfo> = {
  async fetch(id) {
    // A missing permission counts as success with nothing to take. As a failure it would block
    // each save, because the last check refuses when specifications have failed.
    if (!id || !hasPermission('productcolumn:skuList')) return none;
    // A lost connection becomes undefined here and ends in the same toast and failure as a refusal
    // or a malformed result.
    const reply = await apiGet<SkuInfo>('/quenta/qntProductSku/getSkuInfo', { productId: id }).catch(() => undefined);
    if (reply?.success && isObject(reply.result) && isSkuInfo(reply.result)) return reply;
    toast(reply?.message || '规格加载失败');
    return { success: false };
  },
  take({ form }, info) {
    if (info) takeSkuInfo(form, info);
  },
};

/** The long texts. A refusal says that there are none. */
const texts: StoredPart<Pick<Product, 'planHtml' | 'reportPopupsTip'>> = {
  async fetch(id) {
    if (!id) return none;
    const { success, result } = await apiGet<Pick<Product, 'planHtml' | 'reportPopupsTip'>>('/quenta/qntProductMediumtext/queryById', { id });
    // Only a result of the wrong shape fails the part. An error thrown by `apiGet` is not caught,
    // so a lost connection fails it too, and the save is then refused instead of overwriting
    // unknown texts.
    return { success: !success || !result || isObject(result), result: success ? result : undefined };
  },
  take({ form }, found) {
    // An empty or missing text keeps what the form already holds.
    form.planHtml = String(found?.planHtml || form.planHtml);
    form.reportPopupsTip = String(found?.reportPopupsTip || form.reportPopupsTip);
  },
};

export const storedParts = {
  roleDiscounts: roleValues('roleDiscounts', queryProductRoleDiscounts),
  roleProfits: roleValues('roleProfits', queryProductRoleProfits),
  companies,
  skus,
  texts,
};
