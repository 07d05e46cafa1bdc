/** How far the goods that have come make up the sets that orders expect. */
import type { Figure, Id } from './values';

interface WarehouseItem {
  key?: string;
  barcode?: string;
  goodsName?: string;
  count?: Figure;
}

export interface SchemeProgress {
  /** REQUIRED unless given; DIRECT_GROUP: the set's own barcode was scanned, and none of its parts. */
  itemType?: 'REQUIRED' | 'DIRECT_GROUP' | 'IGNORE';
  componentBarcode?: string;
  componentGoodsName?: string;
  /** For one set. */
  requiredQty?: Figure;
  scannedQty?: Figure;
}

export interface RelatedOrderProgress {
  orderId: Id;
  orderNo?: string;
  productId?: Id | null;
  productName?: string;
  productBarcode?: string;
  goodsName?: string;
  schemeBarcode?: string;
  schemeGoodsName?: string;
  schemeConfigItems?: readonly Pick<SchemeProgress, 'componentBarcode' | 'componentGoodsName' | 'requiredQty'>[] | null;
  schemeItems?: readonly SchemeProgress[] | null;
  /** Sets that the order wants, and complete ones that have come. */
  expectedGroups?: Figure;
  actualGroups?: Figure;
  combinedTrafficStatus?: Figure;
  problemDescription?: string;
  problemBarcodes?: readonly { remark?: string; autoRemark?: string }[] | null;
}

/** Of one waybill. */
export interface TrafficMatchDetail {
  warehouseItems?: readonly WarehouseItem[] | null;
  relatedOrders?: readonly RelatedOrderProgress[] | null;
}

/** Of all waybills of an order. */
export interface KitMatchSummary {
  readonly expectedGroups: number;
  readonly actualGroups: number;
  readonly warehouseItems: readonly WarehouseItem[];
  readonly relatedOrders: readonly RelatedOrderProgress[];
}

const amountOf = (value: unknown): number => Number(value) || 0;
const sumOf = <Item>(items: readonly Item[], amount: (item: Item) => unknown): number =>
  items.reduce((sum, item) => sum + amountOf(amount(item)), 0);

/** The first item of each key, in the order in which they came. */
function firstOfEach<Item>(items: readonly Item[], key: (item: Item) => unknown): Item[] {
  const found = new Map<string, Item>();
  for (const item of items) {
    const text = String(key(item) ?? '');
    if (text && !found.has(text)) found.set(text, item);
  }
  return [...found.values()];
}

export function mergeTrafficDetails(details: readonly TrafficMatchDetail[]): KitMatchSummary | undefined {
  if (details.length === 0) return undefined;
  const goods = new Map<string, WarehouseItem>();
  for (const { key, barcode = '', goodsName = '', count } of details.flatMap(({ warehouseItems }) => warehouseItems ?? [])) {
    const name = key || `${barcode}-${goodsName}`;
    const known = goods.get(name) ?? { barcode, goodsName };
    goods.set(name, { ...known, count: amountOf(known.count) + amountOf(count) });
  }
  // An order whose goods come in several parcels is told with each of them.
  const relatedOrders = firstOfEach(details.flatMap((detail) => detail.relatedOrders ?? []), ({ orderId }) => orderId);
  return {
    expectedGroups: sumOf(relatedOrders, ({ expectedGroups }) => expectedGroups),
    actualGroups: sumOf(relatedOrders, ({ actualGroups }) => actualGroups),
    warehouseItems: [...goods.values()],
    relatedOrders,
  };
}

/** One order for each product: what its sets consist of. */
export const kitSchemeCards = ({ relatedOrders }: KitMatchSummary): RelatedOrderProgress[] =>
  firstOfEach(relatedOrders, ({ productId, productName, orderId }) => productId || productName || orderId);

interface KitShortage {
  readonly barcode: string;
  readonly goodsName: string;
  readonly required: number;
  readonly scanned: number;
  readonly shortage: number;
}

/** What is missing until every order has all its sets. Sets that came whole leave fewer to be made of parts. */
export function kitShortageRows({ relatedOrders }: KitMatchSummary): KitShortage[] {
  const rows = new Map<string, KitShortage>();
  for (const { expectedGroups, schemeItems } of relatedOrders) {
    const expected = amountOf(expectedGroups);
    const items = (schemeItems ?? []).map((item) => ({ ...item, itemType: item.itemType || 'REQUIRED' }));
    const whole = sumOf(items.filter(({ itemType }) => itemType === 'DIRECT_GROUP'), ({ scannedQty }) => scannedQty);
    const ofParts = items.some(({ itemType }) => itemType === 'REQUIRED');

    for (const { itemType, componentBarcode: barcode = '', componentGoodsName: goodsName = '', requiredQty, scannedQty } of items) {
      const isWhole = itemType === 'DIRECT_GROUP';
      if (itemType === 'IGNORE' || (isWhole && ofParts)) continue;
      const required = isWhole ? expected : amountOf(requiredQty) * Math.max(expected - whole, 0);
      const scanned = amountOf(scannedQty);
      if (required <= scanned) continue;
      const key = `${barcode}-${itemType}`;
      const known = rows.get(key) ?? { barcode, goodsName, required: 0, scanned: 0, shortage: 0 };
      rows.set(key, {
        ...known,
        required: known.required + required,
        scanned: known.scanned + scanned,
        shortage: known.shortage + required - scanned,
      });
    }
  }
  return [...rows.values()];
}

export function kitMatchCaption({ expectedGroups: expected, actualGroups: actual }: KitMatchSummary): string {
  if (expected <= 0) return '未配置方案组数';
  return actual >= expected
    ? `已满足要求，入库可合并 ${actual} 组`
    : `当前入库仅可合并 ${actual} 组，还差 ${expected - actual} 组`;
}
