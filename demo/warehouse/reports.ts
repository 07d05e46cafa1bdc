/** What was taken in, goods by goods: the lines of all parcels with their settled prices, and the sums of each day. */
import { needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import { queueExport } from '../exports.ts';
import { number, takes } from '../forms.ts';
import { groupBy, pageOf } from '../list.ts';
import { claims } from '../settlement/claims.ts';
import type { DataSet } from '../store.ts';
import { findParcels } from './list.ts';
import { numbersOf, parcels, type Parcel, type ParcelItem } from './parcels.ts';
import { toRecords } from './records.ts';

/**
 * Pairs an item with its parcel because the item has no way back to it. Both are the stored
 * objects, not copies.
 */
export interface Line {
  readonly parcel: Parcel;
  readonly item: ParcelItem;
}

/** Null until somebody has confirmed one. */
export const priceOf = ({ item }: Line): number | null => item.settled?.price ?? null;
/**
 * Null means that no price is settled, which is not the same as an amount of 0; rows pass the null
 * on, while sumOf adds it as 0.
 */
const amountOf = ({ item }: Line): number | null => (item.settled ? item.settled.price * item.count : null);
/**
 * An item outside a scheme has a schemeGoodsId of null, which equals no snapshot's goodsId, so the
 * result is undefined.
 */
export const schemeOf = ({ parcel, item }: Line) => parcel.schemeSnapshots.find(({ goodsId }) => goodsId === item.schemeGoodsId);
export const nameOf = ({ item }: Line): string => item.goodsName || item.productName;

/**
 * Keyed by query parameter. A name listed here is tested on the line and withheld from the parcel
 * search, so isProblem asks about the item and not about its parcel. For goodsType, '2' keeps
 * lines that belong to a scheme and any other value keeps the rest; for priceMissing, '1' keeps
 * lines without a price and any other value those with one.
 */
const tests: Record<string, (line: Line, wanted: string) => boolean> = {
  goodsName: (line, wanted) => nameOf(line).toLowerCase().includes(wanted.toLowerCase()),
  goodsBarcode: ({ item }, wanted) => item.barcode === wanted,
  schemeBarcode: (line, wanted) => schemeOf(line)?.schemeBarcode === wanted,
  goodsType: (line, wanted) => Boolean(schemeOf(line)) === (wanted === '2'),
  isProblem: ({ item }, wanted) => item.isProblem === Number(wanted),
  priceMissing: (line, wanted) => (priceOf(line) === null) === (wanted === '1'),
};

/**
 * Splits the query in two: findParcels gets the names that have no test here and picks the
 * parcels, then their items are spread into lines and tested one by one.
 */
export function findLines(data: DataSet, query: Params): Line[] {
  const ofParcel = Object.fromEntries(Object.entries(query).filter(([name]) => !(name in tests)));
  // Blank filters must be dropped here, not tested: a blank goodsType would otherwise count as
  // "not 2" and hide all lines of schemes.
  const asked = Object.entries(tests).flatMap(([name, test]) => {
    const wanted = text(query[name]);
    return wanted === '' ? [] : [(line: Line) => test(line, wanted)];
  });
  // A line has to pass all the tests asked for; with none asked, every line of the found parcels
  // stays.
  return findParcels(data, ofParcel)
    .flatMap((parcel) => parcel.items.map((item) => ({ parcel, item })))
    .filter((line) => asked.every((test) => test(line)));
}

function toRows(data: DataSet, lines: readonly Line[]) {
  // Several lines can share a parcel, so the Set has each parcel turned into a record only once.
  const records = new Map(toRecords(data, [...new Set(lines.map(({ parcel }) => parcel))]).map((record) => [record.id, record]));
  return lines.map((line) => {
    const { parcel, item } = line;
    // The record is sure to be there, since the map was built from the parcels of these same
    // lines.
    const { barcode, folderName, fileName, userName, matchStatus, relatedOrderType, relatedOrderCount, orderNos, creatorName, firstScanTime } = records.get(parcel.id)!;
    const scheme = schemeOf(line);
    return {
      barcode,
      folderName,
      fileName,
      userName,
      matchStatus,
      relatedOrderType,
      relatedOrderCount,
      orderNos,
      creatorName,
      firstScanTime,
      id: item.id,
      goodsName: item.goodsName,
      productName: item.productName,
      goodsBarcode: item.barcode,
      schemeGoodsName: scheme?.schemeGoodsName ?? '',
      schemeBarcode: scheme?.schemeBarcode ?? '',
      autoRemark: item.autoRemark,
      count: item.count,
      unitPrice: priceOf(line),
      amount: amountOf(line),
      isProblem: item.isProblem,
      settleModifyUser: item.settled?.by ?? '',
      settleModifyTime: item.settled?.time ?? null,
    };
  });
}

/**
 * The claimed and unclaimed amounts add up to totalAmount.
 */
interface Sums {
  totalCount: number;
  totalAmount: number;
  avgPrice: number;
  claimedAmount: number;
  unclaimedAmount: number;
}

/**
 * Pieces without a settled price count in totalCount but add nothing to the amount: 3 pieces at 4
 * and 2 unpriced ones give 5 pieces, an amount of 12 and an avgPrice of 2.4.
 */
function sumOf(lines: readonly Line[], claimed: ReadonlySet<string>): Sums {
  const sum = (list: readonly Line[]) => list.reduce((total, line) => total + (amountOf(line) ?? 0), 0);
  const totalCount = lines.reduce((total, { item }) => total + item.count, 0);
  const totalAmount = sum(lines);
  // A claim may name the box or its shipment: a box 'X-2' counts as claimed under 'X-2' or under
  // 'X'.
  const claimedAmount = sum(lines.filter(({ parcel }) => numbersOf(parcel.barcode).some((number) => claimed.has(number))));
  // With no pieces the average is 0, which avoids dividing by zero.
  return { totalCount, totalAmount, avgPrice: totalCount ? totalAmount / totalCount : 0, claimedAmount, unclaimedAmount: totalAmount - claimedAmount };
}

/** Newest day first; its goods by name or barcode. */
function daily(data: DataSet, { goodsName, ...days }: Params) {
  // goodsName is taken out of the query before findLines sees it. Left in, it would demand a match
  // by name, and lines that match only by barcode would be lost.
  const wanted = text(goodsName);
  const lines = findLines(data, days).filter((line) => tests.goodsName!(line, wanted) || line.item.barcode === wanted);
  const claimed = new Set(claims(data).map(({ trafficNo }) => trafficNo));
  // One group for each day and barcode; its row takes the displayed name from the first line in
  // it.
  const groups = groupBy(lines, ({ parcel, item }) => `${parcel.firstScanTime.slice(0, 10)} ${item.barcode}`);
  const rows = [...groups.values()].map((group) => ({
    statDate: group[0]!.parcel.firstScanTime.slice(0, 10),
    goodsName: nameOf(group[0]!),
    barcode: group[0]!.item.barcode,
    ...sumOf(group, claimed),
  }));
  // The sums are taken from the lines and not from the rows, so avgPrice is weighted by pieces
  // instead of being an average of averages.
  return { rows, sums: sumOf(lines, claimed) };
}

const root = '/quenta/warehouse/barcode';
const paging = takes({ pageNo: number, pageSize: number });

export const inboundReportArea = newArea()
  .post(`${root}/itemList`, paging, (c) => {
    const { data, params } = c.var;
    // The paging values are split off so that they do not reach findParcels as filters.
    const { pageNo, pageSize, ...query } = params;
    const lines = findLines(data, query);
    // Only this page is turned into rows, while itemCount and orderCount cover all lines found;
    // orderCount is the number of distinct parcels among them.
    const page = pageOf(lines, { pageNo, pageSize });
    return ok({
      ...page,
      records: toRows(data, page.records),
      orderCount: new Set(lines.map(({ parcel }) => parcel)).size,
      itemCount: lines.reduce((sum, { item }) => sum + item.count, 0),
    });
  })
  .post(`${root}/itemIds`, (c) => ok(findLines(c.var.data, c.var.params).map(({ item }) => item.id)))
  .post(`${root}/itemExport`, needs('warehouseBarcode:export'), (c) => {
    // The cells must stay in the order of the headings below. A missing price becomes an empty
    // cell.
    const rows = findLines(c.var.data, c.var.params).map((line) => [line.parcel.barcode, nameOf(line), line.item.barcode, line.item.count, priceOf(line) ?? '']);
    return queueExport(c.var.data, '入库商品明细', [['物流单号', '商品', '商品条码', '件数', '单价'], ...rows]);
  })
  .get(`${root}/itemProblem`, (c) => {
    const { data, params } = c.var;
    // Searches parcels(), which leaves out those in the bin, so an item of a deleted parcel is
    // refused as not found.
    const parcel = parcels(data).find(({ items }) => items.some(({ id }) => id === text(params.itemId)));
    const item = parcel?.items.find(({ id }) => id === text(params.itemId));
    if (!parcel || !item) return refuse('明细不存在，请刷新后重试');
    const { count, shortageCount, remark, autoRemark } = item;
    // Each field may hold several pictures joined by commas. An empty field splits into one empty
    // string, which the filter removes.
    const images = [item.evidence, item.shortageEvidence, parcel.scanPhoto].flatMap((stored) => stored.split(',')).filter(Boolean);
    return ok({ barcode: parcel.barcode, goodsName: nameOf({ parcel, item }), goodsBarcode: item.barcode, count, shortageCount, remark, autoRemark, images });
  })
  .post(`${root}/dailyReport`, paging, (c) => {
    const { pageNo, pageSize, ...query } = c.var.params;
    // Only the rows are paged; the sums stay those of the whole result on every page.
    const { rows, sums } = daily(c.var.data, query);
    return ok({ ...pageOf(rows, { pageNo, pageSize }), ...sums });
  })
  .post(`${root}/dailyReport/export`, needs('warehouseBarcode:export'), (c) => {
    const rows = daily(c.var.data, c.var.params).rows.map((row) => [row.statDate, row.goodsName, row.barcode, row.totalCount, row.totalAmount]);
    return queueExport(c.var.data, '入库商品日报', [['日期', '商品', '条码', '总件数', '总价'], ...rows]);
  });
