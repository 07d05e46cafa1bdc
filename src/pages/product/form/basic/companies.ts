/** The companies of the product that is being edited. */
import { companiesError, type CompanyRow, type ShareRules } from '@/components/product/company-shares';
import { fixedDecimal, roundDecimal } from '@/utils/decimal';
import { hasPermission, hasScopedPermission } from '@/utils/permissions';
import type { ProductForm } from '../record';

const sumOf = (rows: readonly CompanyRow[]): number =>
  rows.reduce((sum, { commissionPercent }) => sum + (Number(commissionPercent) || 0), 0);

/** As it shows; it is right when it reads "100.00". */
export const companyPercentTotal = (rows: readonly CompanyRow[]): string => fixedDecimal(sumOf(rows));

/** Each share counts with all its digits, as it is sent. */
const rules: ShareRules = {
  noCompany: '必须选择',
  noNumber: '佣金占比格式错误',
  outOfRange: '佣金占比须在0-100之间',
  total: (rows) => roundDecimal(sumOf(rows), 6),
  wrongTotal: (total) => `佣金占比合计须为100%，当前${total}%`,
};

export const managesCompanies = (): boolean => hasScopedPermission('companyManage', 'product');
export const choosesOneCompany = (): boolean => hasPermission('product:singleCompany') && !managesCompanies();

/** Marks both rows of a company that was chosen twice. */
export const isChosenTwice = (rows: readonly CompanyRow[], row: CompanyRow): boolean =>
  row.companyId !== '' && rows.some((other) => other !== row && other.companyId === row.companyId);

/** Whoever doesn't manage companies never saw the shares: they are saved as they came. */
export const productCompaniesError = (form: ProductForm): string | undefined =>
  managesCompanies() ? companiesError(form.companies, rules) : undefined;

/**
 * Whoever may choose one company only gives it the whole commission; where he leaves it as it was, the shares stay.
 * `before` is the form as it was loaded, absent for a new product.
 */
export function companiesToSend(form: ProductForm, before: ProductForm | undefined): CompanyRow[] {
  if (managesCompanies() || form.singleCompanyId === before?.singleCompanyId) return form.companies;
  if (!form.singleCompanyId || !choosesOneCompany()) return [];
  return [{ companyId: form.singleCompanyId, commissionPercent: 100, commissionPayType: 1 }];
}
