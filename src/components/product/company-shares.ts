/** How the companies of a product share its commission. */
import type { ProductCompanyShare } from '@/api/product';
import type { Id } from '@/api/values';
import { roundDecimal } from '@/utils/decimal';

export interface CompanyRow {
  companyId: string;
  commissionPercent: string;
  commissionPayType: 1 | 2;
}

export const commissionPayTypeOptions = [
  { label: '线上', value: 1 },
  { label: '线下', value: 2 },
] as const;

export const newCompanyRow = (): CompanyRow => ({ companyId: '', commissionPercent: '', commissionPayType: 1 });

const percentOf = (row: CompanyRow): number => roundDecimal(Number(row.commissionPercent) || 0);

/** Each share counts with two decimals, as it is sent. */
export const commissionTotal = (rows: readonly CompanyRow[]): number =>
  roundDecimal(rows.reduce((sum, row) => sum + percentOf(row), 0));

/** What keeps the shares from being saved. */
export function companiesError(rows: readonly CompanyRow[]): string | undefined {
  if (rows.length === 0) return '请至少配置一个公司';
  const chosen = rows.map((row) => row.companyId).filter(Boolean);
  if (new Set(chosen).size < chosen.length) return '不能重复选择同一个公司';
  for (const [index, { companyId, commissionPercent }] of rows.entries()) {
    const which = `第${index + 1}个公司`;
    const percent = Number(commissionPercent);
    if (!companyId) return `${which}必须选择公司`;
    if (commissionPercent.trim() === '') return `${which}必须填写佣金占比`;
    if (Number.isNaN(percent) || percent < 0 || percent > 100) return `${which}佣金占比必须在0-100之间`;
  }
  const total = commissionTotal(rows);
  return total === 100 ? undefined : `所有公司佣金占比总和必须为100%，当前总和：${total}%`;
}

export const setCompanies = (ids: readonly Id[], companies: readonly ProductCompanyShare[]) => ({
  productIds: ids.join(','),
  companies,
});

export const toShare = (row: CompanyRow): ProductCompanyShare => ({
  ...row,
  commissionPercent: percentOf(row),
});
