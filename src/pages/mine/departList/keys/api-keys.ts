/** The keys with which a department's own systems reach the server. */
import type { Figure, Id } from '@/api/values';
import { apiDelete, apiGet, apiPost, apiPut, type ResponseEnvelope } from '@/utils/request';

export interface DepartApiKey {
  id: Id;
  keyName?: string;
  accessKeyId?: string;
  accessKeySecret?: string;
  /** 1 enabled. */
  status?: Figure;
  note?: string | null;
  createTime?: string;
}

const root = '/sys/velquoApiKey';

export const listApiKeys = (sysOrgCode: string): Promise<ResponseEnvelope<DepartApiKey[]>> => apiGet(`${root}/listByDepart`, { sysOrgCode });
export const saveApiKey = (id: Id | undefined, body: { keyName: string; note: string }, sysOrgCode: string): Promise<ResponseEnvelope> =>
  id ? apiPut(`${root}/edit`, { id, ...body }) : apiPost(`${root}/generate`, { ...body, sysOrgCode });
export const switchApiKey = (id: Id, status: 0 | 1): Promise<ResponseEnvelope> => apiPost(`${root}/status`, { id, status });
export const deleteApiKey = (id: Id): Promise<ResponseEnvelope> => apiDelete(`${root}/delete`, { id });

/** Its last signs tell one secret from another; a short one shows nothing. */
export const maskedSecret = (secret: string): string => secret && `********${secret.length > 12 ? secret.slice(-4) : ''}`;
