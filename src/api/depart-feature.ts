import { apiGet, type ResponseEnvelope } from '@/utils/request';

/** Settings of the user's department. */
export interface DepartFeature {
  /** 1: report links on the department's domain; 2: mini-program links from the server. */
  reportLinkType?: number | string;
  /** How new products start: a JSON text of the product form's fields. */
  productSettingDefaultValue?: string;
}

export const loadDepartFeature = (): Promise<ResponseEnvelope<DepartFeature>> =>
  apiGet('/quenta/qntDepartFeature/getDepartFeatureData', { hasWxQrCode: 0 });
