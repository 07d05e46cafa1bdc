/** What only this page asks of the server. */
import { type Figure, type Id } from '@/api/values';
import { barcodeApi, type WarehouseRecord } from '@/api/warehouse';
import { apiPost, type PageResult, type ResponseEnvelope } from '@/utils/request';

/**
 * Any field may be absent, so a reader needs a fallback for each.
 */
export interface CreatorStatRow {
  creatorId?: Id;
  creatorName?: string;
  /** Parcels. */
  logisticsCount?: Figure;
  /** Goods in them. */
  receivedItemCount?: Figure;
}

export const updateBarcodeNumber = (id: Id, barcode: string): Promise<ResponseEnvelope> => apiPost(`${barcodeApi}/updateNo`, { id, barcode });
/**
 * The target file travels as targetGroupId, one for all the ids.
 */
export const moveBarcodes = (ids: readonly Id[], file: Id): Promise<ResponseEnvelope> =>
  apiPost(`${barcodeApi}/moveFile`, { ids, targetGroupId: file });
export const listDeletedBarcodes = (page: object): Promise<ResponseEnvelope<PageResult<WarehouseRecord>>> => apiPost(`${barcodeApi}/deletedList`, page);
/**
 * The server takes a list here, so a single id is wrapped in one.
 */
export const restoreBarcode = (id: Id): Promise<ResponseEnvelope> => apiPost(`${barcodeApi}/restore`, [id]);
export const loadCreatorStatistics = (query: object): Promise<ResponseEnvelope<CreatorStatRow[]>> => apiPost(`${barcodeApi}/creatorStatistics`, query);
/**
 * Takes a query like loadCreatorStatistics but brings no rows back: success only means that the
 * export was accepted, which the page reports as a submitted task.
 */
export const exportCreatorStatistics = (query: object): Promise<ResponseEnvelope> => apiPost(`${barcodeApi}/creatorStatistics/export`, query);
