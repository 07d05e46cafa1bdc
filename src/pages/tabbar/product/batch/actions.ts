/** Batch changes that are one question and one call, and what opens the larger dialogs. */
import { productApi } from '@/api/product';
import { askedChange, forSelected, openForIds, selectedIds, showOutcome } from '@/components/batch/actions';
import { ask, toast } from '@/platform/notices';
import { loadDictOptions } from '@/utils/dict';
import { hasPermission } from '@/utils/permissions';
import { apiPost } from '@/utils/request';
import type { ProductTab } from '../context';
import type { StatusKind } from './order-status';

/**
 * The word given as action fills the question, the messages and the right's title, while hasShelf
 * picks the right and is sent as 1 or 0. Both have to agree, as nothing here checks them against
 * each other.
 */
function setShelf(action: '上架' | '下架', hasShelf: 0 | 1) {
  return askedChange({
    permission: [hasShelf ? 'product:onShelf' : 'product:offShelf', action],
    question: { title: `批量${action}`, content: `确认将所选产品批量${action}？` },
    call: (ids) => apiPost(`${productApi}/batchOnOrOffShelf`, { productIds: ids.join(','), hasShelf }),
    done: `${action}成功`,
    refused: `${action}失败`,
  });
}
export const putOnShelf = setShelf('上架', 1);
export const takeOffShelf = setShelf('下架', 0);

export const splitCompanyRefund = askedChange({
  question: { title: '确认自动分配公司打款', content: '确认对所选产品进行自动分配公司打款操作？' },
  // The array of ids is the whole body here, not a joined string inside an object as for the shelf
  // state.
  call: (ids) => apiPost(`${productApi}/splitRefundCompany`, ids),
  done: '操作成功',
  refused: '操作失败',
});

const statusDictCodes: Record<StatusKind, string> = {
  order: 'query_can_update_order_status',
  channel: 'upper_channel_status',
};

/**
 * The inner function has a name so that a retry can call it again with the same ids, without going
 * through the selection a second time.
 */
export const openStatusChange = (kind: StatusKind) =>
  forSelected(undefined, async function open(tab: ProductTab, ids): Promise<void> {
    // The question below tells the failure.
    const options = await loadDictOptions(statusDictCodes[kind], { cached: true, silentError: true }).catch(() => []);
    // A failed load was turned into an empty list, so it and a dictionary without entries lead to
    // the same question. Declining ends it without a dialog.
    if (options.length > 0) void openForIds(tab, ids, () => import('./StatusChangeDialog.vue'), { kind, options });
    else if (await ask({ title: '状态加载失败', content: '没有取到可以改成的状态。', confirmText: '重试' })) await open(tab, ids);
  });

/** Only loaded products can be deleted: their orders are counted first. */
export async function deleteSelected(tab: ProductTab): Promise<void> {
  // Takes whole product records, not ids, because the dialog works with the products themselves.
  const products = tab.selection.loaded.value;
  if (products.length === 0) toast('请选择产品');
  else showOutcome(tab, await tab.dialogs.open(() => import('../card/DeleteDialog.vue'), { products }));
}

/** Shares among several companies, or one company for all, by the user's right. */
export function openCompanies(tab: ProductTab): void {
  // With both rights the dialog for several companies wins. The rights are checked before the
  // selection, so a user without either hears of the right first.
  const several = hasPermission('product:companyManage');
  if (!several && !hasPermission('product:singleCompany')) return toast('暂无批量设置公司权限');
  const ids = selectedIds(tab);
  // Without selected ids no dialog opens.
  if (ids.length === 0) return;
  if (several) void openForIds(tab, ids, () => import('./CompaniesDialog.vue'));
  else void openForIds(tab, ids, () => import('./CompanyDialog.vue'));
}
