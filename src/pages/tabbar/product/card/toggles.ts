/** The flags that a product card shows as chips, and how each is saved. */
import { productApi, type Product } from '@/api/product';
import type { Id } from '@/api/values';
import { isFlagOn } from '@/utils/format';
import { hasPermission } from '@/utils/permissions';
import { apiPost } from '@/utils/request';

export interface ToggleChip {
  readonly text: string;
  readonly title: string;
  /** Name under which the server saves it. */
  readonly field: string;
  readonly trueValue: string | number;
  readonly falseValue: string | number;
  readonly permission?: string;
  readonly isOn: (product: Product) => boolean;
}

function chip(text: string, title: string, key: string, field: string, yn: boolean): ToggleChip {
  return {
    text,
    title,
    field,
    trueValue: yn ? 'Y' : 1,
    falseValue: yn ? 'N' : 0,
    permission: `productcolumn:${key}_dictText`,
    isOn: (product) => isFlagOn(product[key]),
  };
}

const families: readonly { readonly label?: string; readonly chips: readonly ToggleChip[] }[] = [
  {
    chips: [
      chip('预售', '是否预售', 'hasPresale', 'hasPresale', true),
      chip('活动页', '活动页是否显示', 'hasActShow', 'hasActShow', true),
      chip('额度', '是否显示额度', 'hasShowQuota', 'hasShowQuota', true),
    ],
  },
  {
    chips: [
      chip('物流单', '是否收集物流单号', 'hasCollectTrafficNo', 'has_collect_traffic_no', false),
      {
        ...chip('同步上级', '物流单同步给上级', 'syncTrafficNoToUpper', 'sync_traffic_no_to_upper', false),
        // The server syncs unless it is told not to.
        isOn: (product) => product.syncTrafficNoToUpper !== 0,
      },
      chip('运费', '是否收集运费', 'hasCollectFreightFee', 'has_collect_freight_fee', false),
    ],
  },
  {
    label: '收图',
    chips: [
      chip('完', '收集完成图', 'hasCollectCompleteImg', 'has_collect_complete_img', false),
      chip('评', '收集评价图', 'hasCollectCommentImg', 'has_collect_comment_img', true),
    ],
  },
];

/** What this user may see of them. */
export const visibleToggles = () =>
  families
    .map((family) => ({ ...family, chips: family.chips.filter((chip) => hasPermission(chip.permission)) }))
    .filter((family) => family.chips.length > 0);

export const isOnShelf = (product: Product): boolean => Number(product.hasShelf) === 1;

export const shelfToggle: ToggleChip = {
  text: '上架',
  title: '上架状态',
  field: 'hasShelf',
  trueValue: 1,
  falseValue: 0,
  isOn: isOnShelf,
};

const shelfPermission = (onShelf: boolean): string => (onShelf ? 'product:onShelf' : 'product:offShelf');

/** Taking a product off the shelf and putting it back are two rights. */
export const canToggleShelf = (product: Product): boolean => hasPermission(shelfPermission(!isOnShelf(product)));

export function maySaveToggle(toggle: ToggleChip, wasOn: boolean, on: boolean): boolean {
  if (toggle !== shelfToggle) return hasPermission(toggle.permission);
  return on === wasOn || hasPermission(shelfPermission(on));
}

/** Flags with an endpoint of their own take the ids as one text, the others as a list. */
const endpoints: Record<string, { path: string; ids: string }> = {
  hasPresale: { path: 'batchSetPresale', ids: 'ids' },
  hasActShow: { path: 'batchSetActShow', ids: 'ids' },
  hasShowQuota: { path: 'batchUpdateHasShowQuota', ids: 'ids' },
  hasShelf: { path: 'batchOnOrOffShelf', ids: 'productIds' },
};

export function saveToggle({ field, trueValue, falseValue }: ToggleChip, productId: Id, on: boolean) {
  const value = on ? trueValue : falseValue;
  const own = endpoints[field];
  return own
    ? apiPost(`${productApi}/${own.path}`, { [own.ids]: String(productId), [field]: value })
    : apiPost(`${productApi}/batchUpdateField`, { ids: [productId], fieldName: field, fieldValue: value });
}
