/** The lists of waybill records: filtered, counted, summed by who took them in, exported. */
import { accounts } from '../accounts/accounts.ts';
import { idList, namesNone, needs, newArea, ok, text, type Params } from '../area.ts';
import { queueExport } from '../exports.ts';
import { number, takes } from '../forms.ts';
import { ordersFor } from '../orders/waybills.ts';
import type { DataSet } from '../store.ts';
import { filesIn } from './nodes.ts';
import { countOf, nodesById, parcels, type Parcel } from './parcels.ts';
import { allocationOf, schemeStatusOf, toRecords } from './records.ts';

/**
 * Ignores case, and an empty part is found in everything.
 */
const within = (whole: string, part: string): boolean => whole.toLowerCase().includes(part.toLowerCase());

/** One number: itself with all its children, else itself, else what begins with it, else what holds it. Several: exactly those. */
function byNumbers(list: readonly Parcel[], wanted: string): Parcel[] {
  // Numbers may be parted by commas of either width or by white space. The set drops repeats, so
  // "ab1, AB1" is one number and is searched in the wider ways below. Separators alone give no
  // number and an empty result.
  const numbers = new Set(wanted.split(/[,，\s]+/).filter(Boolean).map((one) => one.toUpperCase()));
  if (numbers.size !== 1) return list.filter(({ barcode }) => numbers.has(barcode));
  const [one] = [...numbers] as [string];
  // For AB1, both AB1-2 and AB1-2-3 are children; AB12 and AB1-x are not.
  const isChild = (barcode: string) => barcode.startsWith(one) && /^[-_/]\d+/.test(barcode.slice(one.length));
  const ways: ((barcode: string) => boolean)[] = [
    (barcode) => barcode === one || isChild(barcode),
    (barcode) => barcode.startsWith(one),
    (barcode) => barcode.includes(one),
  ];
  // The first way that finds something ends the search, so the order runs from narrow to wide.
  // With AB1, AB1-2 and AB12 stored, AB1 gives the first two; if only AB12 is stored, the second
  // way finds it.
  for (const way of ways) {
    const found = list.filter(({ barcode }) => way(barcode));
    if (found.length > 0) return found;
  }
  return [];
}

type Test = (parcel: Parcel, wanted: string, data: DataSet) => boolean;

/**
 * The keys are the names of query fields, and findParcels runs a test only when its field is not
 * empty. A new filter of this kind needs just an entry here.
 */
const tests: Record<string, Test> = {
  groupId: ({ groupId }, wanted) => groupId === wanted,
  ids: ({ id }, wanted) => wanted.split(',').includes(id),
  // The product name is searched only for items without a goods name.
  keyword: ({ barcode, items }, wanted) => within(barcode, wanted) || items.some(({ goodsName, productName }) => within(goodsName || productName, wanted)),
  creatorId: ({ creatorId }, wanted) => creatorId === wanted,
  // Times are compared as text with both ends included, which follows time only while query and
  // record write them in the same layout.
  inboundStartTime: ({ firstScanTime }, wanted) => firstScanTime >= wanted,
  inboundEndTime: ({ firstScanTime }, wanted) => firstScanTime <= wanted,
  goodsBarcode: ({ items, schemeSnapshots }, wanted) =>
    items.some(({ barcode }) => barcode === wanted) || schemeSnapshots.some(({ schemeBarcode }) => schemeBarcode === wanted),
  productId: ({ items }, wanted) => items.some(({ productId }) => productId === wanted),
  // The value 2 asks for parcels with schemes, and any other value for those without.
  goodsType: ({ schemeSnapshots }, wanted) => schemeSnapshots.length > 0 === (wanted === '2'),
  matchStatus: ({ matchTime }, wanted) => Number(Boolean(matchTime)) === Number(wanted),
  isProblem: ({ isProblem }, wanted) => isProblem === Number(wanted),
  // The chain can end in 0, an empty string or a boolean, which Number turns into 0 or 1. Orders
  // are looked up only for matched problem parcels. A wanted 0 finds all parcels that are no
  // exception, also those without a problem.
  allocationException: (parcel, wanted, data) =>
    Number(parcel.isProblem && parcel.matchTime && allocationOf(parcel, ordersFor(data, parcel.barcode).length) === 2) === Number(wanted),
  schemeStatus: (parcel, wanted) => schemeStatusOf(parcel) === Number(wanted),
  aiCheckStatus: ({ aiCheckStatus }, wanted) => aiCheckStatus === Number(wanted),
  aiCheckFailReason: ({ aiCheckFailReason }, wanted) => within(aiCheckFailReason, wanted),
};

/** The records that a query means, newest first. */
export function findParcels(data: DataSet, query: Params): Parcel[] {
  // This must come first, since the filters below take an empty value as no condition.
  if (namesNone(query)) return [];
  const nodes = nodesById(data);
  // Undefined means no limit by file, while an empty set lets nothing through.
  const files = query.groupIds ? new Set(filesIn(data, idList(query.groupIds))) : undefined;
  const [folderName, fileName, barcodes] = [text(query.folderName), text(query.fileName), text(query.barcodes)];
  // Lists are joined with commas, which the test for ids splits again.
  const asked = Object.entries(tests).flatMap(([name, test]) => {
    const wanted = Array.isArray(query[name]) ? query[name].join() : text(query[name]);
    return wanted === '' ? [] : [(parcel: Parcel) => test(parcel, wanted, data)];
  });
  const found = parcels(data).filter((parcel) => {
    const file = nodes.get(parcel.groupId);
    if (files && !files.has(parcel.groupId)) return false;
    if (fileName && !within(file?.name ?? '', fileName)) return false;
    if (folderName && !within(nodes.get(file?.parentId ?? '')?.name ?? '', folderName)) return false;
    return asked.every((test) => test(parcel));
  });
  // The numbers are searched last, among what the other filters left. If AB1 lies in one file and
  // AB12 in another, a search for AB1 limited to the second file gives AB12.
  return barcodes ? byNumbers(found, barcodes) : found;
}

function creatorStatistics(data: DataSet, query: Params) {
  const names = new Map(accounts(data).map(({ id, realname }) => [id, realname]));
  const rows = new Map<string, { creatorId: string; creatorName: string; logisticsCount: number; receivedItemCount: number }>();
  for (const parcel of findParcels(data, query)) {
    const { creatorId } = parcel;
    const row = rows.get(creatorId) ?? { creatorId, creatorName: names.get(creatorId) ?? '', logisticsCount: 0, receivedItemCount: 0 };
    row.logisticsCount++;
    row.receivedItemCount += countOf(parcel);
    rows.set(creatorId, row);
  }
  // Creators with equal counts stay in the order in which their first parcel was found.
  return [...rows.values()].sort((a, b) => b.logisticsCount - a.logisticsCount);
}

const root = '/quenta/warehouse/barcode';

export const parcelListArea = newArea()
  .post(`${root}/list`, takes({ pageNo: number, pageSize: number }), (c) => {
    const { data, params } = c.var;
    // Both totals cover everything found, not just the page. Pages count from 1: page 2 of size 20
    // takes the records at 20 to 39.
    const found = findParcels(data, params);
    const [pageNo, pageSize] = [Number(params.pageNo), Number(params.pageSize)];
    return ok({
      records: toRecords(data, found.slice((pageNo - 1) * pageSize, pageNo * pageSize)),
      total: found.length,
      totalCount: found.reduce((sum, parcel) => sum + countOf(parcel), 0),
    });
  })
  .post(`${root}/ids`, (c) => ok(findParcels(c.var.data, c.var.params).map(({ id }) => id)))
  .post(`${root}/creatorStatistics`, needs('warehouseBarcode:statistics'), (c) => ok(creatorStatistics(c.var.data, c.var.params)))
  .post(`${root}/creatorStatistics/export`, needs('warehouseBarcode:statistics'), (c) => {
    const rows = creatorStatistics(c.var.data, c.var.params).map((row) => [row.creatorName, row.logisticsCount, row.receivedItemCount]);
    return queueExport(c.var.data, '入库人统计', [['入库人', '物流单数', '签收商品数'], ...rows]);
  })
  .post(`${root}/export`, needs('warehouseBarcode:export'), (c) => {
    const records = toRecords(c.var.data, findParcels(c.var.data, c.var.params));
    const rows = records.map((record) => [record.barcode ?? '', record.fileName ?? '', record.creatorName ?? '', Number(record.count), String(record.firstScanTime)]);
    return queueExport(c.var.data, '物流单导出', [['物流单号', '文件', '入库人', '签收商品数', '入库时间'], ...rows]);
  });
