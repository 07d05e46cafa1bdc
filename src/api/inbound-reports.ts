/** What was taken in, goods by goods: each line of each parcel, and the sums of each day. */
import { apiGet, apiPost, type ListReply, type ResponseEnvelope } from '@/utils/request';
import type { Figure, Flag, Id } from './values';
import { barcodeApi, type WarehouseRecord } from './warehouse';

type OfParcel = Pick<
  WarehouseRecord,
  'folderName' | 'fileName' | 'userName' | 'matchStatus' | 'relatedOrderType' | 'relatedOrderCount' | 'orderNos' | 'orderNo' | 'creatorName' | 'firstScanTime'
>;

/** A goods of a parcel. */
export interface InboundItem extends OfParcel {
  id: Id;
  /** The parcel's number. */
  barcode?: string;
  goodsName?: string;
  productName?: string;
  goodsBarcode?: string;
  /** Of the scheme that it is a part of. */
  schemeGoodsName?: string;
  schemeBarcode?: string;
  autoRemark?: string;
  count?: Figure;
  /** The settled price. */
  unitPrice?: Figure;
  amount?: Figure;
  isProblem?: Flag;
  /** Who last set the price. */
  settleModifyUser?: string;
  settleModifyTime?: string | number;
}

export interface ItemProblem {
  barcode?: string;
  goodsName?: string;
  goodsBarcode?: string;
  count?: Figure;
  shortageCount?: Figure;
  remark?: string;
  autoRemark?: string;
  images?: readonly string[] | null;
}

export const listItems = (query: object): Promise<ListReply<InboundItem>> => apiPost(`${barcodeApi}/itemList`, query);
export const findItemIds = (query: object): Promise<ResponseEnvelope<Id[]>> => apiPost(`${barcodeApi}/itemIds`, query);
export const exportItems = (query: object): Promise<ResponseEnvelope> => apiPost(`${barcodeApi}/itemExport`, query);
export const loadItemProblem = (itemId: Id): Promise<ResponseEnvelope<ItemProblem>> => apiGet(`${barcodeApi}/itemProblem`, { itemId });

/** Sums of a day's goods, or of the whole report. */
export interface InboundSums {
  totalCount?: Figure;
  totalAmount?: Figure;
  avgPrice?: Figure;
  claimedAmount?: Figure;
  unclaimedAmount?: Figure;
}

interface DailyReportRow extends InboundSums {
  /** Made here: the server sends none. */
  id: Id;
  statDate?: string | number;
  goodsName?: string;
  barcode?: string;
}

export async function loadDailyReport(query: object): Promise<ListReply<DailyReportRow>> {
  const reply = await apiPost<{ records?: Omit<DailyReportRow, 'id'>[]; total: number }>(`${barcodeApi}/dailyReport`, query);
  const records = (reply.result?.records ?? []).map((row) => ({ ...row, id: [row.statDate, row.barcode, row.goodsName].join('|') }));
  return { ...reply, result: { ...reply.result, total: reply.result?.total ?? 0, records } };
}
export const exportDailyReport = (query: object): Promise<ResponseEnvelope> => apiPost(`${barcodeApi}/dailyReport/export`, query);
