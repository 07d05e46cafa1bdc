import { firstText } from '@/utils/records';
import { apiDelete, apiGet, apiPost, apiPut, type ListReply, type PageQuery, type ResponseEnvelope } from '@/utils/request';
import type { Product } from './product';
import type { Id } from './values';

export const upperConfigApi = '/quenta/qntUpperConfig';

/** An account with an upstream channel. */
export interface UpperConfig {
  id: Id;
  platformName?: string;
  /** As the business calls the channel. */
  upperName?: string;
  reportAccount?: string;
  reportPassword?: string;
  home?: string;
  upperHome?: string;
  /** Those with one come first. */
  sortOrder?: number | null;
  createTime?: string;
  /** Its products can be taken over. */
  hasMarnex?: boolean;
  [field: string]: unknown;
}

export const listUpperConfigs = (query: PageQuery = {}): Promise<ListReply<UpperConfig>> =>
  apiGet(`${upperConfigApi}/list`, { pageNo: 1, pageSize: 200, ...query });

export const getUpperConfig = (id: Id): Promise<ResponseEnvelope<UpperConfig>> => apiGet(`${upperConfigApi}/queryById`, { id });

export const saveUpperConfig = (config: Omit<UpperConfig, 'id'> & { id?: Id }): Promise<ResponseEnvelope> =>
  config.id === undefined ? apiPost(`${upperConfigApi}/add`, config) : apiPut(`${upperConfigApi}/edit`, config);

export const deleteUpperConfig = (id: Id): Promise<ResponseEnvelope> => apiDelete(`${upperConfigApi}/delete`, { id });
export const deleteUpperConfigs = (ids: readonly Id[]): Promise<ResponseEnvelope> => apiDelete(`${upperConfigApi}/deleteBatch`, { ids: ids.join(',') });

/** The way into a channel's own client, signed in, and on to a page of it. */
export function upperLoginLink(site: string, account: string, password: string, target: string): string {
  const [who, secret, redirect] = [account, password, target].map(encodeURIComponent);
  return `${site}/upper-auto-login.html?account=${who}&password=${secret}&redirect=${redirect}`;
}

/** For the screen: nobody reads a password off it. */
export const withoutPassword = (link: string): string => link.replace(/([?&]password=)[^&]*/, '$1••••••');

/** The account's platform and name as one label. */
export function upperConfigLabel(config: UpperConfig): string {
  return joinPlatformAndName(platformNameOf(config), upperNameOf(config));
}

export const platformNameOf = (config: UpperConfig): string =>
  firstText(config, ['platformName', 'platName', 'platSource_dictText', 'platSource', 'platform']);

export const upperNameOf = (config: UpperConfig): string =>
  firstText(config, ['upperName', 'name', 'reportName', 'upperReportName', 'configName']);

/** Products name their channel in other fields than the channel itself. */
export const productUpperName = (product: Product): string =>
  firstText(product, ['upperName', 'upperReportName', 'upperConfigName', 'reportName', 'configName']);

export const productPlatformName = (product: Product): string =>
  firstText(product, ['upperReportPlatform', 'upperPlatformName', 'platformName', 'platName', 'platSource_dictText']);

export const joinPlatformAndName = (platform: string, name: string): string =>
  [platform, name].filter(Boolean).join('-');
