/** The AI reads pictures of orders and holds them against what was reported. */
import { apiGet, apiPost, type ResponseEnvelope } from '@/utils/request';
import type { DepartFeature } from './depart-feature';
import type { Figure, Id } from './values';

/** Order pictures, or those of completed orders. */
export type AuditedImages = 'order' | 'complete';

/** What the AI has read in a picture of an order. */
export interface AiImageParseResult {
  id: Id;
  orderId?: Id;
  /** 0 at work, 1 read, 2 unreadable. */
  parseStatus?: Figure;
  parseFailReason?: string;
  createTime?: string;
  imgPath?: string;
  /** Codes joined with ",". */
  auditRule?: string;
  auditStatus?: Figure;
  auditTime?: string;
  auditFailReason?: string;
  orderNo?: string;
  amount?: Figure;
  actualAmount?: Figure;
  shoppingGold?: Figure;
  shoppingGoldPrincipal?: Figure;
  shoppingGoldCheck?: Figure;
  quantity?: Figure;
  /** What else stands in the picture. */
  [detail: string]: unknown;
}

const results = '/quenta/aiImageParseResult';

export const loadParseResults = (orderId: Id, images: AuditedImages): Promise<ResponseEnvelope<AiImageParseResult[]>> =>
  apiGet(`${results}/queryByOrderId`, { orderId, imgType: images === 'complete' ? 1 : 0 });

export const changeAuditStatus = (id: Id, auditStatus: number): Promise<ResponseEnvelope> =>
  apiPost(`${results}/updateAuditStatus`, { id, auditStatus });

export interface Revalidation extends Partial<AiImageParseResult> {
  passed?: boolean;
  failReason?: string;
}

/** Corrects what was read; the server then checks it again. */
export const revalidate = (correction: object): Promise<ResponseEnvelope<Revalidation>> =>
  apiPost(`${results}/updateAndRevalidate`, correction);

/** The department's audit of many orders. */
export interface AiAuditTask {
  taskId?: Id | null;
  status?: 'QUEUED' | 'RUNNING' | 'COMPLETED' | 'STOPPED' | 'ERROR';
  queuedAhead?: number;
  total?: number;
  processed?: number;
  success?: number;
  fail?: number;
  failDetails?: { orderNo?: string; order_no?: string; errorMessage?: string; error_message?: string }[];
  errorMessage?: string;
}

const paths = {
  order: { start: 'batchAudit', progress: 'getAuditProgress', stop: 'stopBatchAudit' },
  complete: { start: 'batchAuditCompleteImage', progress: 'getCompleteImageAuditProgress', stop: 'stopBatchCompleteImageAudit' },
} as const;
const pathOf = (images: AuditedImages, call: keyof (typeof paths)['order']): string => `/quenta/aiAudit/${paths[images][call]}`;

export const startAiAudit = (images: AuditedImages, body: object): Promise<ResponseEnvelope<AiAuditTask | null>> =>
  apiPost(pathOf(images, 'start'), body);

/** Of the task, or, where its id isn't known, of whichever the department has. */
export const loadAiAuditTask = (images: AuditedImages, sysOrgCode: string, taskId?: Id | null): Promise<ResponseEnvelope<AiAuditTask>> =>
  apiGet(pathOf(images, 'progress'), taskId ? { taskId } : { sysOrgCode });

export const stopAiAudit = (images: AuditedImages, sysOrgCode: string, taskId?: Id | null): Promise<ResponseEnvelope> =>
  apiPost(pathOf(images, 'stop'), { sysOrgCode, taskId: taskId ?? null });

export const loadAiAuditQuota = (sysOrgCode: string): Promise<ResponseEnvelope<DepartFeature>> =>
  apiGet('/quenta/qntDepartFeature/queryBySysOrgCode', { sysOrgCode });

/** The reply's result tells in words what came of it. */
export const addAiAuditQuota = (sysOrgCode: string, rechargeQuota: number): Promise<ResponseEnvelope<string>> =>
  apiPost('/quenta/qntDepartFeature/rechargeAiAuditQuota', { sysOrgCode, rechargeQuota });
