/** How the companies of a product share its commission. */
import type { ProductCompanyShare } from '@/api/product';
import type { Id } from '@/api/values';
import type { OptionSource } from '@/composables/useOptions';
import { roundDecimal } from '@/utils/decimal';
import { asText } from '@/utils/records';

export interface CompanyRow {
  companyId: string;
  /** As typed, or as the server sent it. */
  commissionPercent: string | number;
  commissionPayType: 1 | 2;
}

/** The part of a form row that chooses one of the invoice companies. */
export const companyControl = (options: OptionSource) =>
  ({ kind: 'search', options, title: '选择公司', searchHint: '搜索公司名', emptyText: '暂无公司', noMatchText: '无匹配公司' }) as const;

export const commissionPayTypeOptions = [
  { label: '线上', value: 1 },
  { label: '线下', value: 2 },
] as const;

export const newCompanyRow = (): CompanyRow => ({ companyId: '', commissionPercent: '', commissionPayType: 1 });

export const toCompanyRow = (share: Partial<ProductCompanyShare>): CompanyRow => ({
  companyId: asText(share.companyId),
  commissionPercent: share.commissionPercent ?? '',
  commissionPayType: Number(share.commissionPayType) === 2 ? 2 : 1,
});

const percentOf = (row: CompanyRow): number => roundDecimal(Number(row.commissionPercent) || 0);

/** Each share counts with two decimals, as it is sent. */
export const commissionTotal = (rows: readonly CompanyRow[]): number =>
  roundDecimal(rows.reduce((sum, row) => sum + percentOf(row), 0));

/** How a screen says what is wrong, and with which digits it counts. */
export interface ShareRules {
  /** Absent: a product may do without companies. */
  readonly none?: string;
  readonly noCompany: string;
  readonly noNumber: string;
  readonly outOfRange: string;
  readonly total: (rows: readonly CompanyRow[]) => number;
  readonly wrongTotal: (total: number) => string;
}

const outOfRange = '佣金占比必须在0-100之间';
const batchRules: ShareRules = {
  none: '请至少配置一个公司',
  noCompany: '必须选择公司',
  noNumber: outOfRange,
  outOfRange,
  total: commissionTotal,
  wrongTotal: (total) => `所有公司佣金占比总和必须为100%，当前总和：${total}%`,
};

/** What keeps the shares from being saved. */
export function companiesError(rows: readonly CompanyRow[], rules = batchRules): string | undefined {
  if (rows.length === 0) return rules.none;
  const chosen = rows.map((row) => row.companyId).filter(Boolean);
  if (new Set(chosen).size < chosen.length) return '不能重复选择同一个公司';
  for (const [index, { companyId, commissionPercent }] of rows.entries()) {
    const which = `第${index + 1}个公司`;
    const percent = Number(commissionPercent);
    if (!companyId) return which + rules.noCompany;
    if (String(commissionPercent).trim() === '') return `${which}必须填写佣金占比`;
    if (Number.isNaN(percent)) return which + rules.noNumber;
    if (percent < 0 || percent > 100) return which + rules.outOfRange;
  }
  const total = rules.total(rows);
  return total === 100 ? undefined : rules.wrongTotal(total);
}

export const setCompanies = (ids: readonly Id[], companies: readonly ProductCompanyShare[]) => ({
  productIds: ids.join(','),
  companies,
});

export const toShare = (row: CompanyRow): ProductCompanyShare => ({
  ...row,
  commissionPercent: percentOf(row),
});
