/** Conversions of single goods into sets of a scheme, as the server keeps them. */
import type { Figure, Id } from '@/api/values';
import { barcodeApi } from '@/api/warehouse';
import { apiGet, apiPost, type PageResult, type ResponseEnvelope } from '@/utils/request';

export interface ConvertedLine {
  goodsName?: string;
  barcode?: string;
  count?: Figure;
}

export interface Conversion {
  id: Id;
  /** The parcel that holds the sets. */
  mainBarcode?: string;
  createTime?: string | number;
  createBy?: string;
  schemeGoodsNames?: string;
  schemeQty?: Figure;
  sourceBarcodeCount?: Figure;
  /** Parcels of the same waybill that were merged. */
  childBarcodeCount?: Figure;
  /** How the prices that follow from it stand. */
  recalcStatus?: Figure;
  recalcError?: string;
  groupName?: string;
  /** What there was before: lists, or their JSON texts. */
  sourceBarcodes?: string | readonly ConvertedLine[] | null;
  sourceItems?: string | readonly ConvertedLine[] | null;
}

const recalculations = ['待重算', '重算成功', '待重试', '需人工', '处理中'];
export const recalculationLabel = (status: unknown): string => recalculations[Number(status ?? NaN)] ?? '-';

const root = `${barcodeApi}/schemeConvert/log`;
export const listConversions = (query: object): Promise<ResponseEnvelope<PageResult<Conversion>>> => apiPost(`${root}/page`, query);
export const findConversion = (id: string): Promise<ResponseEnvelope<Conversion | null>> => apiGet(`${root}/${encodeURIComponent(id)}`);
