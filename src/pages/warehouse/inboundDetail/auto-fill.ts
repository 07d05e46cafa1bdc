/** What the orders of a parcel still lack, as lines to start from. */
import { expectedScheme, findScheme, findSingle, newScheme, newSingle, type GoodsLines } from '@/api/goods-lines';
import type { RelatedOrderProgress } from '@/api/kit-match';
import { piecesPerSet } from '@/api/scheme-lines';
import type { ExpectedOrder, ExpectedScheme, MatchPreview } from '@/api/warehouse';
import { nonNegative } from '@/utils/numbers';
import { asText } from '@/utils/records';
import { compactCode } from '@/utils/waybill';

/**
 * Given by fillShortage when it added nothing and at least one order has no entry in the progress.
 */
export const noProgressText = '未取到订单入库进度，请手动添加商品';

/**
 * Ids are compared as strings, so 7 and "7" are the same order. The result is undefined when the
 * progress doesn't hold the order.
 */
export const progressOf = (progress: readonly RelatedOrderProgress[], { orderId }: ExpectedOrder): RelatedOrderProgress | undefined =>
  progress.find((one) => String(one.orderId) === String(orderId));

/**
 * The first scheme in the list that fits by barcode or by name wins. An empty barcode matches
 * nothing, otherwise an order without a code would get the first scheme that has none either; an
 * empty scheme name is skipped for the same reason.
 */
function schemeFor(order: ExpectedOrder, schemes: readonly ExpectedScheme[]): ExpectedScheme | undefined {
  const code = compactCode(order.expectedGoodsBarcode);
  return schemes.find(
    ({ schemeBarcode, schemeGoodsName }) =>
      (code !== '' && compactCode(schemeBarcode) === code) || (Boolean(schemeGoodsName) && schemeGoodsName === order.expectedSchemeName),
  );
}

/** Adds to the lines what is missing there, and gives the text that tells of it. */
export function fillShortage(lines: GoodsLines, { orders = [], schemes = [] }: MatchPreview, progress: readonly RelatedOrderProgress[]): string {
  // Expected 3 and actual 1 give a shortage of 2; a surplus gives 0, not a negative number.
  const shortages = orders.map((order) => {
    const { expectedGroups, actualGroups } = progressOf(progress, order) ?? {};
    return { order, shortage: Math.max(0, nonNegative(expectedGroups) - nonNegative(actualGroups)) };
  });
  const short = shortages.filter(({ shortage }) => shortage > 0);

  /** Several orders may want the same. */
  const wantedSets = new Map<string, { orders: typeof short; sets: number }>();
  const wantedPieces = new Map<string, { barcode: string; name: string; count: number }>();
  for (const one of short) {
    const { order, shortage } = one;
    if (order.expectedGoodsType === '方案') {
      // Orders that share both barcode and scheme name fall into one group: two orders that lack 2
      // sets each give one entry with 4 sets.
      const key = `${compactCode(order.expectedGoodsBarcode)} ${asText(order.expectedSchemeName)}`;
      const group = wantedSets.get(key) ?? { orders: [], sets: 0 };
      wantedSets.set(key, { orders: [...group.orders, one], sets: group.sets + shortage });
      continue;
    }
    const item = order.expectedItems?.[0];
    const barcode = item?.componentBarcode || asText(order.expectedGoodsBarcode);
    const name = item?.componentGoodsName || order.expectedSchemeName || asText(order.productName);
    const key = compactCode(barcode) || asText(order.productId) || asText(order.orderNo);
    // Orders for the same goods add up under one key; the barcode and name of the last one stay.
    if (key) wantedPieces.set(key, { barcode, name, count: (wantedPieces.get(key)?.count ?? 0) + shortage });
  }

  let added = 0;
  // A line that is already there keeps its count, so what the user has entered is not raised or
  // doubled. Goods without a barcode get no line.
  function addSingle(barcode: string, name: string, count: number): void {
    if (count <= 0 || !compactCode(barcode) || findSingle(lines, barcode)) return;
    lines.singles.push(newSingle(barcode, name, count, { autoFilled: true }));
    added++;
  }

  for (const { orders, sets } of wantedSets.values()) {
    // A group is created together with its first order, so there is one at index 0, and it stands
    // for the others because they share barcode and name.
    const scheme = schemeFor(orders[0]!.order, schemes);
    if (scheme?.goodsId && scheme.items?.length) {
      const code = compactCode(scheme.schemeBarcode);
      // A scheme that the lines already hold, by id or by barcode, is left as it is. The check on
      // code keeps two empty barcodes from passing as the same scheme.
      if (findScheme(lines, scheme.goodsId) || (code && lines.schemes.some(({ barcode }) => compactCode(barcode) === code))) continue;
      lines.schemes.push(newScheme(expectedScheme(scheme), sets, true));
      added++;
      continue;
    }
    // The library doesn't know the scheme: its parts, summed over the orders that want them.
    const parts = new Map<string, { barcode: string; name: string; count: number }>();
    for (const { order, shortage } of orders) {
      for (const { componentBarcode, componentGoodsName, requiredQty, itemType } of order.expectedItems ?? []) {
        if (itemType === 'IGNORE') continue;
        const barcode = asText(componentBarcode);
        const known = parts.get(compactCode(barcode));
        // A shortage of 2 sets with 3 pieces in each adds 6 to what earlier orders wanted of this
        // part.
        parts.set(compactCode(barcode), { barcode, name: asText(componentGoodsName), count: (known?.count ?? 0) + shortage * piecesPerSet(requiredQty) });
      }
    }
    for (const { barcode, name, count } of parts.values()) addSingle(barcode, name, count);
  }
  for (const { barcode, name, count } of wantedPieces.values()) addSingle(barcode, name, count);

  // Counts the lines that were added, not their pieces or sets.
  if (added > 0) return `已按订单欠缺带入 ${added} 项商品`;
  // Has to come before the next check: an order without progress shows no shortage and would
  // otherwise pass for complete.
  if (orders.some((order) => !progressOf(progress, order))) return noProgressText;
  // The empty text means that something is short but brought no new line, for instance because the
  // lines hold it already.
  return short.length === 0 ? '关联订单已齐套，无需补齐' : '';
}
