import { firstText } from '@/utils/records';
import { apiGet, type ListReply, type PageQuery } from '@/utils/request';
import type { Product } from './product';
import type { Id } from './values';

/** An account with an upstream channel. */
export interface UpperConfig {
  id: Id;
  reportAccount?: string;
  reportPassword?: string;
  home?: string;
  upperHome?: string;
  [field: string]: unknown;
}

export const listUpperConfigs = (query: PageQuery = {}): Promise<ListReply<UpperConfig>> =>
  apiGet('/quenta/qntUpperConfig/list', { pageNo: 1, pageSize: 200, ...query });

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
