/** Waybill records: what came in which parcel, and into which file of the inbound catalogue it was taken. */
import { nonNegative } from '@/utils/numbers';
import { apiGet, apiPost, succeeded, type CallOptions, type PageResult, type ResponseEnvelope } from '@/utils/request';
import { recordsOf } from '@/utils/records';
import { numberIfExact, type Figure, type Flag, type Id } from './values';

export const barcodeApi = '/quenta/warehouse/barcode';

/** Pictures of a field: stored paths joined with ",", or a list as some servers send it. */
export type StoredPictures = string | readonly (string | { url?: string; path?: string })[] | null;

/** One goods of a parcel. */
export interface WarehouseBarcodeItem {
  id?: Id;
  barcode?: string;
  goodsName?: string;
  /** Where parcels hold products. */
  productId?: Id | null;
  productName?: string;
  /** Of a component: its scheme, and itself in the library. */
  schemeGoodsId?: Id | null;
  componentGoodsId?: Id | null;
  count?: Figure;
  isProblem?: Flag;
  shortageCount?: Figure;
  shortageEvidence?: StoredPictures;
  evidence?: StoredPictures;
  /** Of the problem. */
  remark?: string;
  remarkText?: string;
  remarkImage?: StoredPictures;
  autoRemark?: string;
  buySampleImg?: string;
}

export interface SchemeSnapshotItem {
  componentGoodsId?: Id | null;
  componentBarcode?: string;
  componentGoodsName?: string;
  /** In one set; missing counts as 1. */
  requiredQty?: Figure;
  actualQty?: Figure;
  /** 1: set piece by piece, else it follows the sets. */
  manualAdjusted?: Flag;
}

/** A scheme in a parcel: its sets, and what came of their components. */
export interface SchemeSnapshot {
  id?: Id;
  goodsId?: Id;
  schemeBarcode?: string;
  schemeGoodsName?: string;
  schemeQty?: Figure;
  items?: readonly SchemeSnapshotItem[];
}

/** A record as it is written. */
export interface WarehouseBarcode {
  /** Of the stored record that it changes. */
  id?: Id | null;
  /** The number that the stored record had before. */
  originalBarcode?: string;
  barcode: string;
  userId?: Id | null;
  count: number;
  scanPhoto?: string | null;
  details: readonly WarehouseBarcodeItem[];
  schemeSnapshots?: readonly SchemeSnapshot[];
  shortageCount?: number;
  shortageEvidence?: string;
  isProblem?: number;
  remark?: string;
  firstScanTime?: string;
  lastScanTime?: string;
}

/** A record as the server tells it. */
export interface WarehouseRecord {
  id: Id;
  barcode?: string;
  trafficOrderNo?: string;
  groupId?: Id;
  folderName?: string;
  fileName?: string;
  userId?: Id | null;
  userName?: string;
  creatorName?: string;
  createBy?: string;
  count?: Figure;
  items?: readonly WarehouseBarcodeItem[] | null;
  schemeSnapshots?: readonly SchemeSnapshot[] | null;
  scanPhoto?: string | null;
  firstScanTime?: string | number;
  lastScanTime?: string | number;
  isProblem?: Flag;
  remark?: string;
  shortageCount?: Figure;
  shortageEvidence?: StoredPictures;
  /** 1: matched to orders. */
  matchStatus?: Figure;
  matchTime?: string | number;
  orderNo?: string;
  orderNos?: readonly string[] | null;
  relatedOrderNos?: readonly string[] | null;
  relatedOrderCount?: Figure;
  /** 1 官网直寄, 2 方案转寄, 3 单品转寄. */
  relatedOrderType?: Figure;
  /** Stands in a settlement bill. */
  settleLocked?: Flag;
  /** 0 not allocated, 1 allocated, 2 went wrong. */
  allocationStatus?: Figure;
  allocationRemark?: string;
  schemeStatusText?: string;
  schemeStatusTag?: string;
  schemeRelatedSummary?: string;
  aiCheckStatus?: Figure;
  aiCheckFailReason?: string;
  schemeConvertLogCount?: Figure;
  schemeConvertLogId?: Id;
  deleteTime?: string | number;
}

export interface BatchScanResult {
  newCount?: Figure;
  /** In the file already, and updated. */
  repeatCount?: Figure;
  matchedCount?: Figure;
  /** Stored in another file; skipped. */
  conflictCount?: Figure;
  conflictBarcodes?: string[];
  /** Created by another account, which this one may not touch; skipped. */
  permissionConflictCount?: Figure;
  permissionConflictBarcodes?: string[];
  barcodeCount?: Figure;
}

const batchScanCounts = ['barcodeCount', 'newCount', 'repeatCount', 'matchedCount', 'conflictCount', 'permissionConflictCount'] as const;
type BatchScanSum = Record<(typeof batchScanCounts)[number], number> & { conflictBarcodes: string[]; permissionConflictBarcodes: string[] };

/** Of parcels that went in one call or several. */
export function sumOfBatchScans(results: readonly BatchScanResult[]): BatchScanSum {
  const sums = batchScanCounts.map((name) => [name, results.reduce((sum, result) => sum + nonNegative(result[name]), 0)]);
  return {
    ...(Object.fromEntries(sums) as Record<(typeof batchScanCounts)[number], number>),
    conflictBarcodes: results.flatMap(({ conflictBarcodes }) => conflictBarcodes ?? []),
    permissionConflictBarcodes: results.flatMap(({ permissionConflictBarcodes }) => permissionConflictBarcodes ?? []),
  };
}

/** Whether a number is known, and where. */
export interface BarcodeExistsResult {
  exists?: boolean;
  sameGroup?: boolean;
  /** The department takes a number in once for each file. */
  fileUniqueMode?: boolean;
  permissionConflict?: boolean;
  settleLocked?: boolean;
  settleBillNo?: string;
  locationLabel?: string;
  recordId?: Id | null;
  groupId?: Id | null;
  fileName?: string;
  barcode?: string;
}

/** What the orders of a waybill expect in it. */
export interface MatchPreview {
  matched?: boolean;
  /** "OFFICIAL": the business's orders; "SHOUHUO": forwarding orders. */
  matchType?: string;
  barcode?: string;
  orders?: readonly ExpectedOrder[];
  schemes?: readonly ExpectedScheme[];
  existingRecordId?: Id | null;
  permissionConflict?: boolean;
  departmentDuplicate?: boolean;
  duplicateLocation?: string;
  warnings?: readonly string[];
}

export interface ExpectedOrder {
  orderId: Id;
  orderNo?: string;
  userName?: string;
  price?: Figure;
  productId?: Id;
  productName?: string;
  /** "方案", else single goods. */
  expectedGoodsType?: string;
  expectedSchemeName?: string;
  expectedGroups?: Figure;
  expectedGoodsBarcode?: string;
  expectedItems?: readonly { componentBarcode?: string; componentGoodsName?: string; requiredQty?: Figure; itemType?: string }[];
}

export interface ExpectedScheme {
  goodsId: Id;
  schemeBarcode?: string;
  schemeGoodsName?: string;
  productName?: string;
  items?: readonly { componentGoodsId?: Id | null; componentBarcode?: string; componentGoodsName?: string; requiredQty?: Figure }[];
}

interface BarcodeDetail {
  barcode?: WarehouseRecord;
  preview?: MatchPreview;
  items?: readonly WarehouseBarcodeItem[];
  schemeSnapshots?: readonly SchemeSnapshot[];
}

export interface BatchMatchPreview {
  unmatchedCount?: Figure;
  matchedCount?: Figure;
  /** What the task would match. */
  expectedCount?: Figure;
  /** Decides in place of the user's right, where the server tells. */
  includeMatchedAllowed?: boolean | null;
  message?: string;
}

/** A task of the server that matches records to orders. */
export interface BatchMatchProgress {
  taskId?: Id;
  /** 0 runs, 2 failed, anything else is over. */
  status?: Figure;
  pendingCount?: Figure;
  processedCount?: Figure;
  matchedCount?: Figure;
  unmatchedCount?: Figure;
  message?: string;
}

/** Some servers put the page into a field of its own, beside the sum of all pieces. */
type RecordPage = Partial<PageResult<WarehouseRecord>> & { page?: PageResult<WarehouseRecord>; totalCount?: Figure };
interface RecordListReply extends ResponseEnvelope<PageResult<WarehouseRecord>> {
  /** Pieces in all records that the query finds. */
  totalCount?: Figure;
}

export async function listBarcodes(query: object, options?: CallOptions): Promise<RecordListReply> {
  const { result, ...reply } = await apiPost<RecordPage>(`${barcodeApi}/list`, query, options);
  const page = result?.page ?? result;
  return { ...reply, totalCount: result?.totalCount, result: { ...page, records: recordsOf(page as PageResult<WarehouseRecord>), total: page?.total ?? 0 } };
}

const uncovered: CallOptions = { loading: false };
/** A scanned parcel waits for it. */
const lookUp: CallOptions = { ...uncovered, timeout: 8000 };
/** Thousands of parcels keep the server busy. */
const patience: CallOptions = { timeout: 120_000 };

/** The record of a number in a file, if there is one. */
export const findBarcode = (groupId: Id, barcode: string): Promise<ResponseEnvelope<WarehouseRecord | null>> =>
  apiPost(`${barcodeApi}/find`, { groupId: numberIfExact(groupId), barcode }, lookUp);
/** The records of several numbers in a file. Says nothing of a failure, and rejects. */
export async function findBarcodes(groupId: Id, numbers: readonly string[]): Promise<WarehouseRecord[]> {
  const inQuiet = { ...uncovered, silentError: true };
  const file = numberIfExact(groupId);
  // To the list, one number alone also means those that hold it.
  if (numbers.length === 1) return [succeeded(await apiPost<WarehouseRecord | null>(`${barcodeApi}/find`, { groupId: file, barcode: numbers[0] }, inQuiet)) ?? []].flat();
  const found: WarehouseRecord[] = [];
  for (let pageNo = 1; ; pageNo++) {
    const { records, total } = succeeded(await listBarcodes({ groupId: file, barcodes: numbers.join(), pageNo, pageSize: 200 }, inQuiet))!;
    found.push(...records);
    if (records.length === 0 || found.length >= total) return found;
  }
}
/** Says nothing of a failure: the scan goes on without the answer. */
export const checkBarcodeExists = (groupId: Id, barcode: string): Promise<ResponseEnvelope<BarcodeExistsResult | null>> =>
  apiPost(`${barcodeApi}/exists`, { groupId: numberIfExact(groupId), barcode }, { ...lookUp, silentError: true });
export const previewWaybillMatch = (groupId: Id, barcode: string, options?: CallOptions): Promise<ResponseEnvelope<MatchPreview | null>> =>
  apiPost(`${barcodeApi}/matchPreview`, { groupId: numberIfExact(groupId), barcode }, options);
export const getBarcodeDetail = (id: Id, options?: CallOptions): Promise<ResponseEnvelope<BarcodeDetail>> => apiGet(`${barcodeApi}/detail`, { id }, options);
/** Stores parcels: those that can't be are named in the result, the others are in. */
export const batchScanBarcodes = (groupId: Id, items: readonly WarehouseBarcode[], options: CallOptions = patience): Promise<ResponseEnvelope<BatchScanResult>> =>
  apiPost(`${barcodeApi}/batchScan`, { groupId: numberIfExact(groupId), items }, options);
export const deleteBarcodes = (ids: readonly Id[]): Promise<ResponseEnvelope> => apiPost(`${barcodeApi}/delete`, ids);
export const exportBarcodes = (body: object): Promise<ResponseEnvelope> => apiPost(`${barcodeApi}/export`, body);
export const startBarcodeBatchMatch = (scope: object): Promise<ResponseEnvelope<BatchMatchProgress>> => apiPost(`${barcodeApi}/batchMatch`, scope);
/** How many records such a task would match. */
export const previewBarcodeBatchMatch = (scope: object): Promise<ResponseEnvelope<BatchMatchPreview>> => apiPost(`${barcodeApi}/batchMatch/preview`, scope);
export const getBarcodeBatchMatchResult = (taskId: Id): Promise<ResponseEnvelope<BatchMatchProgress>> =>
  apiGet(`${barcodeApi}/batchMatch/result`, { taskId }, uncovered);
