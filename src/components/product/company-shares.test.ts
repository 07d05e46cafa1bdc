/*
 * Checks which message a set of company shares gets, and that a share is sent with the rounding
 * used for the total.
 */
import { expect, test } from 'vitest';
import { companiesError, newCompanyRow, toShare } from './company-shares';

const rows = (...shares: [companyId: string, percent: string][]) =>
  shares.map(([companyId, commissionPercent]) => ({ ...newCompanyRow(), companyId, commissionPercent }));

// Only the first problem is told: a company chosen twice comes before its missing percentage, and
// the total is looked at last. 49.999 counts as 50, so with another 50 it makes 100.
test.each([
  [rows(), '请至少配置一个公司'],
  [rows(['1', ''], ['1', '100']), '不能重复选择同一个公司'],
  [rows(['1', '40'], ['', '60']), '第2个公司必须选择公司'],
  [rows(['1', ' ']), '第1个公司必须填写佣金占比'],
  [rows(['1', '40'], ['2', '120']), '第2个公司佣金占比必须在0-100之间'],
  [rows(['1', '六十'], ['2', '']), '第1个公司佣金占比必须在0-100之间'],
  [rows(['1', '60'], ['2', '30']), '所有公司佣金占比总和必须为100%，当前总和：90%'],
  [rows(['1', '33.33'], ['2', '33.33'], ['3', '33.34']), undefined],
  [rows(['1', '50'], ['2', '49.999']), undefined],
])('%o: %s', (shares, error) => {
  expect(companiesError(shares)).toBe(error);
});

test('a share is sent with two decimals, as it was counted', () => {
  expect(rows(['2', '49.999']).map(toShare)).toEqual([{ companyId: '2', commissionPercent: 50, commissionPayType: 1 }]);
});
