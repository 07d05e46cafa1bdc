/** The parcels of orders. */
import { apiPost, type ListReply, type ResponseEnvelope } from '@/utils/request';
import type { TrafficMatchDetail } from './kit-match';
import type { Figure, Id } from './values';

export interface OrderTrafficNo {
  id: Id;
  trafficOrderNo?: string;
  trafficStatus?: Figure;
  trafficStatus_dictText?: string;
  signTime?: string;
  /** 1: somebody vouched for it; 0: it was scanned or imported. */
  manualSigned?: Figure;
  manualSignedCount?: Figure;
  /** Scans that show that it has really come. */
  signedChildCount?: Figure;
  relatedOrderCount?: Figure;
  relatedOrderTotalCount?: Figure;
}

/** Of a parcel that has come. */
export const signedStatus = '9';

const root = '/quenta/qntOrderTrafficNo';
const uncovered = { loading: false };

export const listOrderWaybills = (orderId: Id): Promise<ListReply<OrderTrafficNo>> =>
  apiPost(`${root}/list`, { orderId, pageNo: 1, pageSize: 100 }, uncovered);

/** What came under a waybill, and how far it brings the orders that share it. */
export const getTrafficDetail = (trafficOrderNo: string, orderId: Id): Promise<ResponseEnvelope<TrafficMatchDetail>> =>
  apiPost(`${root}/trafficDetail`, { trafficOrderNo, orderId }, uncovered);

export const updateWaybillStatus = (id: Id, trafficStatus: string): Promise<ResponseEnvelope> =>
  apiPost(`${root}/updateStatus`, { id, trafficStatus });

/** Vouches for every parcel of the order. */
export const signOrderWaybills = (orderId: Id): Promise<ResponseEnvelope> => apiPost(`${root}/batchManualSign`, { orderId }, uncovered);
