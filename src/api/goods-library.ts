/** The catalogue of goods known by their barcode: single goods, and schemes made of them. */
import { apiDelete, apiGet, apiPost, apiPut, type CallOptions, type PageQuery, type PageResult, type ResponseEnvelope } from '@/utils/request';
import type { Id } from './values';

const goodsLibraryApi = '/quenta/qntGoodsLibrary';
export const goodsLibraryImportApi = '/quenta/qntGoodsLibraryImport';

/** A component of a scheme. */
export interface SchemeItem {
  id?: Id;
  /** None: typed by hand, not yet in the library. */
  componentGoodsId?: Id | null;
  componentGoodsName?: string;
  componentBarcode?: string;
  /** Pieces in one set; missing or not positive counts as 1. */
  requiredQty?: number;
  /** None: not priced. */
  unitPrice?: number | null;
  sortNo?: number;
  enabled?: number;
}

export interface GoodsLibraryItem {
  id: Id;
  goodsName?: string;
  /** The name in older records. */
  name?: string;
  barcode?: string;
  /** 2: a scheme; anything else: a single goods. */
  goodsType?: number | string;
  detail?: string;
  /** Stored path or address of the picture. */
  img?: string;
  unitPrice?: number | null;
  schemeItems?: SchemeItem[];
  schemeTotalPrice?: number | null;
  /** Pieces or sets that a parcel usually holds; missing or not positive counts as 1. */
  quickQty?: number | null;
  createTime?: string | number;
}

export const isScheme = (item: Pick<GoodsLibraryItem, 'goodsType'>): boolean => Number(item.goodsType) === 2;

export const goodsTypeOptions = [
  { label: '方案', value: '2' },
  { label: '单品', value: '1' },
];
export const goodsTypeText = (type: unknown): string => goodsTypeOptions.find(({ value }) => value === String(type))?.label ?? '-';

/** For lists that show both at first. */
export const goodsTypeFilterOptions = [
  { label: '全部', value: 0 },
  { label: '单品', value: 1 },
  { label: '方案', value: 2 },
];

/** Empty values are left out. */
export interface GoodsLibraryFilter {
  goodsName?: string;
  barcode?: string;
  goodsType?: number | string;
}

type PageReply = Promise<ResponseEnvelope<PageResult<GoodsLibraryItem>>>;

/** `goodsName` matches loosely, `barcode` exactly; more may come back than was meant. */
export const listGoodsLibrary = (query: GoodsLibraryFilter & { pageNo: number; pageSize: number }): PageReply => apiGet(`${goodsLibraryApi}/list`, query);

/** Not paged; the records alone. */
export const listGoodsLibraryForSelect = (
  query: { keyword: string; goodsType?: number | string; pageSize: number },
  options?: CallOptions,
): Promise<ResponseEnvelope<GoodsLibraryItem[]>> => apiGet(`${goodsLibraryApi}/listForSelect`, query, options);

/** With the components of schemes, which may be missing: then the detail has them. */
export const listGoodsLibraryForPicker = (
  query: PageQuery & {
    keyword?: string;
    goodsType?: number;
    sortField?: 'lastInboundTime' | 'createTime';
    sortOrder?: 'desc' | 'asc';
  },
): PageReply => apiGet(`${goodsLibraryApi}/pickerList`, query);

export const getGoodsLibraryDetail = (id: Id, options?: CallOptions): Promise<ResponseEnvelope<GoodsLibraryItem>> =>
  apiGet(`${goodsLibraryApi}/detail`, { id }, options);

/** The result names the new item: `id`, else `goodsId`. */
export const addGoodsLibraryItem = (
  item: Omit<GoodsLibraryItem, 'id'>,
): Promise<ResponseEnvelope<{ id?: Id; goodsId?: Id }>> => apiPost(`${goodsLibraryApi}/add`, item);

export const editGoodsLibraryItem = (item: GoodsLibraryItem): Promise<ResponseEnvelope> => apiPut(`${goodsLibraryApi}/edit`, item);

export const deleteGoodsLibraryItem = (id: Id): Promise<ResponseEnvelope> => apiDelete(`${goodsLibraryApi}/delete`, { id });

export const deleteGoodsLibraryBatch = (ids: readonly Id[]): Promise<ResponseEnvelope> =>
  apiDelete(`${goodsLibraryApi}/deleteBatch`, { ids: ids.join(',') });

/** Queued by the server: the export records list it. */
export const exportGoodsLibrary = (query: GoodsLibraryFilter & { selections?: string }): Promise<ResponseEnvelope> =>
  apiGet(`${goodsLibraryApi}/exportXls`, query);

/** What the server tells of the import that the user has started last. */
export interface GoodsLibraryImportTask {
  /** "PREPARING", "RUNNING", "COMPLETED" or "ERROR", in any case. */
  status: string;
  step?: string;
  percent?: number | string | null;
  total?: number;
  processed?: number;
  success?: number;
  fail?: number;
  failures?: { rowNum?: number; goodsName?: string; barcode?: string; reason?: string }[];
  errorMessage?: string;
}

export const getGoodsLibraryImportStatus = (): Promise<ResponseEnvelope<GoodsLibraryImportTask | null>> =>
  apiGet(`${goodsLibraryImportApi}/taskStatus`, undefined, { loading: false });

export const clearGoodsLibraryImportTask = (): Promise<ResponseEnvelope> => apiPost(`${goodsLibraryImportApi}/clearTask`);
