/** The account with an upstream channel to which the product's orders are reported. */
import { joinPlatformAndName, platformNameOf, upperConfigLabel, upperLoginLink, upperNameOf, withoutPassword, type UpperConfig } from '@/api/upper-config';
import { hasPermission, hasScopedPermission } from '@/utils/permissions';
import { asText } from '@/utils/records';
import type { ProductForm } from '../record';

export const canUpdateUpper = (): boolean => hasScopedPermission('updateUpper', 'product');
export const showUpperSection = (): boolean =>
  hasPermission('productcolumn:inDiscount') || hasPermission('productcolumn:upperReportName');

/** By the accounts that are known, else by what the product itself tells. */
export function upperAccountLabel(form: ProductForm, configs: readonly UpperConfig[] = []): string {
  const config = configs.find(({ id }) => String(id) === form.upperConfigId);
  if (config) return upperConfigLabel(config);
  return form.upperConfigId && joinPlatformAndName(form.upperPlatformName || form.upperHome, form.upperReportName);
}

export function chooseUpperConfig(form: ProductForm, config: UpperConfig): void {
  Object.assign(form, {
    upperConfigId: String(config.id),
    upperReportAccount: asText(config.reportAccount),
    upperReportPassword: asText(config.reportPassword),
    upperReportName: upperNameOf(config),
    upperPlatformName: platformNameOf(config),
    upperHome: config.home || config.upperHome || '',
  });
}

const emptied = (...keys: (keyof ProductForm)[]) => Object.fromEntries(keys.map((key) => [key, '']));

export function clearUpperAccount(form: ProductForm): void {
  const account = ['upperConfigId', 'upperReportAccount', 'upperReportPassword', 'upperReportName'] as const;
  Object.assign(form, emptied(...account, 'upperPlatformName', 'upperHome'));
}

export function clearUpperLink(form: ProductForm): void {
  Object.assign(form, emptied('upperReportUrl', 'upperProductId', 'upperProductName', 'upperQuota'));
  clearUpperAccount(form);
}

const reportPath = '/quenta/link/h5/order/upload/';

/** A report link of a system like this one wants an account to report with. */
export const lacksUpperAccount = (form: ProductForm): boolean =>
  form.upperReportUrl.includes(reportPath) && form.upperConfigId === '';

/** Where the upstream takes reports for the product, signed in where an account is known; empty without a link. */
export function upperEntryLink(form: ProductForm): string {
  const base = form.upperReportUrl || form.upperHome;
  const misses = base !== '' && form.upperProductId !== '' && !base.includes(reportPath);
  const link = misses ? base.replace(/\/+$/, '') + reportPath + form.upperProductId : base;
  const { upperReportAccount: account, upperReportPassword: password } = form;
  const site = /^https?:\/\/[^/?#]+\/[^/?#]+/i.exec(link)?.[0];
  if (!site || !account || !password) return link;
  return upperLoginLink(site, account, password, link);
}

/** The start of the link, for a question. */
export const upperEntryPreview = (link: string): string => `${withoutPassword(link).slice(0, 100)}...`;
