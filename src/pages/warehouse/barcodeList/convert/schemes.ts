/** Sets of a scheme in place of the single goods that make them up. */
import type { SchemeItem } from '@/api/goods-library';
import { isSettleLocked } from '@/api/record-relations';
import { numberIfExact, type Figure, type Id } from '@/api/values';
import { barcodeApi, type WarehouseBarcodeItem, type WarehouseRecord } from '@/api/warehouse';
import { isMissing } from '@/utils/format';
import { nonNegative } from '@/utils/numbers';
import { apiPost, type ResponseEnvelope } from '@/utils/request';
import type { BarcodeList } from '../context';

/**
 * Describes one scheme within a plan. Figures may come as text or number, hence the conversion in
 * setsWithin.
 */
export interface PlanScheme {
  goodsId: Id;
  schemeGoodsName?: string;
  schemeBarcode?: string;
  /** Pieces that were scanned as whole sets. */
  directQty?: Figure;
  /** Sets that the server proposes, and the most that there can be. */
  componentQty?: Figure;
  /**
   * Missing or null means that the server names no limit.
   */
  maxComponentQty?: Figure | null;
  components?: { goodsName?: string; barcode?: string; consumedQty?: Figure; availableQty?: Figure; shortageQty?: Figure }[];
}

export interface SchemeConvertPlan {
  key: string;
  title?: string;
  recommended?: boolean;
  partial?: boolean;
  coveredQty?: Figure;
  totalQty?: Figure;
  schemeQty?: Figure;
  untouchedQty?: Figure;
  schemes?: PlanScheme[];
  untouchedItems?: { goodsName?: string; barcode?: string; count?: Figure }[];
}

/**
 * All fields are optional, so a reader has to cope with a reply that brings no plans at all.
 */
export interface SchemeConvertPreview {
  parentBarcode?: string;
  targetGroupName?: string;
  merge?: boolean;
  mergeGroups?: { parentBarcode?: string; selectedCount?: Figure }[];
  warnings?: string[];
  plans?: SchemeConvertPlan[];
  convertible?: boolean;
  skippedBarcodeIds?: Id[];
  error?: string;
}

/**
 * Used for the preview and the conversion alike, so a choice can be previewed and then sent on
 * unchanged.
 */
interface SchemeConvertRequest {
  ids: readonly Id[];
  parentBarcode?: string | null;
  dissolveScheme?: boolean;
  markRemainderAsScheme: boolean;
  singleBarcodeMode?: true;
  schemes: readonly { goodsId: Id; componentQty: number }[] | null;
}

const api = `${barcodeApi}/schemeConvert`;
/**
 * Asks what a conversion would come to, on a path of its own below the one that converts.
 */
export const previewConversion = (request: SchemeConvertRequest): Promise<ResponseEnvelope<SchemeConvertPreview>> => apiPost(`${api}/preview`, request);
export const convertToSchemes = (request: SchemeConvertRequest): Promise<ResponseEnvelope<{ schemeGoodsName?: string; schemeQty?: Figure }>> =>
  apiPost(api, request);

/**
 * The ceiling for the number of sets when the server names no usable limit.
 */
const unbounded = 999;

/** A number of sets that the scheme allows. */
export function setsWithin({ maxComponentQty }: PlanScheme, sets: unknown): number {
  // With a limit of 3, a wish for 5 gives 3. A limit of 0 holds and allows no set, while a
  // negative or unreadable one counts as none and gives way to 999.
  const most = isMissing(maxComponentQty) ? unbounded : Number(maxComponentQty);
  return Math.min(nonNegative(sets), Number.isFinite(most) && most >= 0 ? most : unbounded);
}

/**
 * A parcel qualifies in library mode, when it is not locked, has items and carries no scheme yet.
 */
export const isSchemeConvertible = ({ isGoodsLibraryMode }: BarcodeList, record: WarehouseRecord): boolean =>
  isGoodsLibraryMode.value && !isSettleLocked(record) && Boolean(record.items?.length) && !record.schemeSnapshots?.length;

/**
 * Decides which items are the same goods: the id if there is one, else the barcode without regard
 * to case or outer spaces, else the name. The prefixes keep an id of 12 apart from a barcode "12".
 */
const keyOf = ({ componentGoodsId, barcode, goodsName }: WarehouseBarcodeItem): string =>
  isMissing(componentGoodsId) ? (barcode ?? '').trim().toUpperCase() || `name:${goodsName ?? ''}` : `id:${componentGoodsId}`;

/** The goods of one parcel as the components of one set. */
export function componentsOf({ items }: WarehouseRecord): SchemeItem[] {
  // A Map keeps the order of first appearance, so the components come out in the order of the
  // parcel's items.
  const components = new Map<string, SchemeItem>();
  for (const item of items ?? []) {
    const count = nonNegative(item.count);
    // Goods without pieces are no part of a set.
    if (count === 0) continue;
    const key = keyOf(item);
    const known = components.get(key);
    // Items of the same goods add up: counts of 2 and 3 give one component with 5. The first item
    // supplies the name and barcode.
    if (known) known.requiredQty = (known.requiredQty ?? 0) + count;
    else {
      const { componentGoodsId, goodsName, productName, barcode } = item;
      // Goods outside the library have no id and go in as null, known by name and barcode alone.
      components.set(key, {
        componentGoodsId: isMissing(componentGoodsId) ? null : numberIfExact(componentGoodsId!),
        componentGoodsName: goodsName || productName || '',
        componentBarcode: (barcode ?? '').trim(),
        requiredQty: count,
      });
    }
  }
  return [...components.values()];
}
