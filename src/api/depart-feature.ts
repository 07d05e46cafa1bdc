import { once } from '@/utils/once';
import { apiGet, succeeded, type ResponseEnvelope } from '@/utils/request';

/** Settings of the user's department. */
export interface DepartFeature {
  /** 1: report links on the department's domain; 2: mini-program links from the server. */
  reportLinkType?: number | string;
  /** How new products start: a JSON text of the product form's fields. */
  productSettingDefaultValue?: string;
  /** 2: parcels bring goods of the library, which make up sets; else products. */
  warehouseMatchRule?: number | string;
  /** 1: a waybill may be taken in once for each file, else once for the department. */
  warehouseFileUniqueMode?: number | string;
  /** Pictures that the AI may read for the department, and those that it has read. */
  aiAuditTotalQuota?: number | string;
  aiAuditUsedCount?: number | string;
}

export const loadDepartFeature = (): Promise<ResponseEnvelope<DepartFeature>> =>
  apiGet('/quenta/qntDepartFeature/getDepartFeatureData', { hasWxQrCode: 0 });

/** Whether the warehouse takes in goods of the library. A page asks once; after a failure, which counts as no, the next call asks again. */
export function goodsLibraryMode(): () => Promise<boolean> {
  const matchRule = once(async () => Number(succeeded(await loadDepartFeature())?.warehouseMatchRule));
  return () => matchRule().then((rule) => rule === 2, () => false);
}
