/** Parcels that somebody has collected: known by their waybill numbers, whatever is in them. */
import type { Id } from '@/api/values';
import { apiGet, apiPost, type CallOptions, type PageResult, type ResponseEnvelope } from '@/utils/request';
import type { Tone } from '@/utils/tone';

export interface TrafficCollectRecord {
  id?: Id;
  trafficOrderNo?: string;
  collectTime?: string;
  collectUserName?: string;
  /** Address of the label's photo. */
  collectSnapshot?: string | null;
  remark?: string | null;
  trafficStatus?: number | string | null;
}

/** What came of a scan. A number that was collected before keeps its first record. */
export interface CollectOutcome extends TrafficCollectRecord {
  signed?: boolean;
  alreadyCollected?: boolean;
}

const statuses: Record<string, [text: string, tone: Tone]> = { 2: ['已揽件', 'green'], 9: ['已签收', 'brand'] };
export const collectStatus = ({ trafficStatus }: TrafficCollectRecord): [text: string, tone: Tone] =>
  statuses[String(trafficStatus)] ?? ['已登记', 'plain'];

const root = '/quenta/trafficCollect';

export const registerCollected = (
  parcel: { trafficOrderNo: string; collectSnapshot: string; remark: string },
  options?: CallOptions,
): Promise<ResponseEnvelope<CollectOutcome | null>> => apiPost(`${root}/scan`, parcel, { ...options, loading: false });

/** Of one collector, or of all. */
export const listCollected = (query: {
  pageNo: number;
  pageSize: number;
  collectUserId?: Id;
}): Promise<ResponseEnvelope<PageResult<TrafficCollectRecord & { id: Id }>>> => apiPost(`${root}/page`, query);

/** The numbers that were collected last. */
export const listRecentCollectNos = (query: { limit: number; collectUserId?: Id }): Promise<ResponseEnvelope<unknown>> =>
  apiGet(`${root}/recentNos`, query);

export const updateCollectRemark = (id: Id, remark: string): Promise<ResponseEnvelope> => apiPost(`${root}/updateRemark`, { id, remark });

export const deleteCollected = (id: Id): Promise<ResponseEnvelope> => apiPost(`${root}/delete`, { id });
