/** What a product card offers for its product, in the order in which it shows. */
import { isPinnedProduct, nameOf, type Product, productApi } from '@/api/product';
import type { RecordAction } from '@/components/record/actions';
import type { SavedRecord } from '@/composables/useDialogs';
import { pageAddress } from '@/platform/address';
import { navigateTo } from '@/platform/pages';
import { requirePermission } from '@/utils/permissions';
import { apiPost } from '@/utils/request';
import type { ProductTab } from '../context';
import type { EntryKind } from '@/components/EntriesDialog.vue';
import { brushAddresses, buyLinks, couponLinks } from './entries';
import { copyPromotionText, copyReportLink } from './report-link';
import { copyProduct, syncUpperOrderStatus, toggleProductTop } from './row-actions';

/**
 * Ties the shared record action to this tab and to products, so `run` gets both, and `label` and
 * `shown` can depend on the product.
 */
type CardAction = RecordAction<ProductTab, Product>;

/** The card hides what the user may not do; rights may have changed since it was drawn. */
const forEditors = (open: CardAction['run']): CardAction['run'] => (tab, product) =>
  requirePermission(['product:edit', '编辑']) && open(tab, product);

/** Beside the shelf tag. */
export const cardTags: readonly CardAction[] = [
  { label: '链接', run: copyReportLink },
  { label: '推广', permission: 'productcolumn:promotionInfo', run: copyPromotionText },
];

/**
 * The kind is fixed when the tables below are built; tab and product arrive with the tap. One
 * dialog thus serves buy links, brush addresses and coupon links.
 */
const openEntries = (kind: EntryKind) => (tab: ProductTab, product: Product) =>
  tab.dialogs.open(() => import('@/components/EntriesDialog.vue'), { subtitle: nameOf(product), owner: { productId: product.id }, kind });

/** Words of the change log for its kinds of change. */
const auditEvents = {
  CREATE: '新增',
  UPDATE: '修改',
  DELETE: '删除',
  RESTORE: '恢复',
  IMPORT: '导入',
  COPY: '复制',
};

const openAuditLog = (tab: ProductTab, { id }: Product) =>
  tab.dialogs.open(() => import('@/components/ChangeLogDialog.vue'), {
    title: '产品变更轨迹',
    events: auditEvents,
    // The dialog supplies the paging values for each call; the product id stays bound to the card
    // that opened it.
    fetch: (page) => apiPost(`${productApi}/auditLogs`, { productId: id, ...page }),
  });

/** The line of small editors under the flags. */
export const cardEditors: readonly CardAction[] = [
  {
    label: '基础字段',
    permission: 'product:edit',
    run: forEditors(async (tab, product) => {
      // Three outcomes: a saved record is patched into the list without reloading it, 'lost'
      // fetches the product again, and an empty result changes nothing. 'lost' must be tested
      // first, since it is truthy too and would be patched in as if it were a record.
      const saved = (await tab.dialogs.open(() => import('./HiddenFieldsDialog.vue'), { product })) as SavedRecord<Product>;
      if (saved === 'lost') void tab.refreshProduct(product.id);
      else if (saved) tab.list.patch(product.id, saved);
    }),
  },
  {
    label: '扩展字段',
    permission: 'product:editExtendField',
    // Reuses the batch dialog with a list of one id. It isn't wrapped in `forEditors`, which would
    // demand 'product:edit' on top of this entry's own right.
    run: (tab, product) =>
      tab.edit(product, () => import('../batch/CustomFieldsDialog.vue'), { ids: [product.id], product }),
  },
  { label: '购买链接', permission: 'product:multiBuyLink', run: openEntries(buyLinks) },
  { label: '刷货地址', permission: 'product:configBuyAddress', run: openEntries(brushAddresses) },
];

export const cardActions: readonly CardAction[] = [
  {
    label: '编辑',
    permission: 'product:edit',
    run: forEditors((_, { id }) => navigateTo(pageAddress('/pages/product/form', { id }))),
  },
  {
    // Worked out per product, while the same handler serves both directions.
    label: (product) => (isPinnedProduct(product) ? '取消置顶' : '置顶'),
    permission: 'product:setTop',
    run: toggleProductTop.run,
  },
  { label: '变更轨迹', permission: 'product:auditLog', run: openAuditLog },
  { label: '优惠券链接', permission: 'product:multiCouponLink', run: openEntries(couponLinks) },
  { label: '复制创建产品', permission: 'product:insert', run: copyProduct.run },
  {
    label: '同步上级订单',
    permission: 'product:syncUpperOrderStatus',
    // Without an upstream product there are no upstream orders to match, so a missing, empty or
    // zero id hides the action.
    shown: ({ upperProductId }) => Boolean(upperProductId),
    run: syncUpperOrderStatus.run,
  },
  {
    label: '删除',
    permission: 'product:delete',
    danger: true,
    run: async (tab, product) => {
      const outcome: unknown = await tab.dialogs.open(() => import('./DeleteDialog.vue'), { products: [product], single: true });
      // Closed without deleting: selection and list stay as they are.
      if (!outcome) return;
      // 'lost' leaves the product selected, since it doesn't report a finished deletion; `settle`
      // follows in both cases.
      if (outcome !== 'lost') tab.selection.drop(product.id);
      tab.settle(product.id);
    },
  },
];

/**
 * This and the next two stand outside the tables and carry no `permission` of their own, so
 * `forEditors` is their check. When it fails, the dialog's code isn't even loaded.
 */
export const openDiscount = forEditors((tab, product) => tab.edit(product, () => import('./DiscountDialog.vue'), { product }));
export const openQuota = forEditors((tab, product) => tab.edit(product, () => import('./QuotaDialog.vue'), { product }));
export const openUpper = forEditors((tab, product) => tab.edit(product, () => import('./UpperInfoDialog.vue'), { product }));
