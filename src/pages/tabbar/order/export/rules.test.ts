import { expect, test } from 'vitest';
import type { OrderTarget } from '../context';
import { isPayoutNarrowed, payeeError, payoutCondition, withCard } from './payout';
import { normalizeExportStatuses } from './request';

test.each([
  [undefined, false, '1,2,4,6,9,24,10,13,21'],
  ['2, 3,,4', false, '2,4'],
  ['3', false, '3'],
  ['2,3', true, '2,3'],
  ['', true, undefined],
])('of the statuses %j an export covers, lost orders wanted: %s, %j', (asked, withLost, exported) => {
  expect(normalizeExportStatuses(asked, withLost)).toBe(exported);
});

const target = (ids: OrderTarget['ids'] = [], whole = false): OrderTarget => ({ ids, whole, loaded: [] });

test.each([
  [target(), { gmtCreate_begin: '2026-07-01 00:00:00' }, true],
  [target(), { projectIds: '3' }, false],
  [target([1]), { projectIds: '3' }, true],
  [target([1], true), { projectIds: '3' }, false],
  [target(), {}, false],
])('%j of %j is asked for a payout: %s', (orders, query, narrowed) => expect(isPayoutNarrowed(orders, query)).toBe(narrowed));

test('payees are asked for exactly the orders that are paid', () => {
  const { exportType, idList, groupWay, ...filters } = payoutCondition(target(['12', '1934857203948572123']), 2) as Record<string, unknown>;
  expect([exportType, idList, groupWay]).toEqual(['3', [12, '1934857203948572123'], '2']);
  expect(new Set(Object.values(filters))).toEqual(new Set(['']));
});

test('nobody is paid to a card that is not on the screen', () => {
  const options = [
    { value: 5, text: '招商银行 1234' },
    { value: 6, text: '建设银行 5678' },
  ];
  const payee = (more: object) => withCard({ id: 1, label: '周岚', ...more });
  expect(payee({ options }).currentBankId).toBe('5');
  expect(payeeError([payee({ options, currentBankId: '6' }), payee({ options: [], currentBankId: '9' }), payee({})])).toBeUndefined();
  expect(payeeError([payee({ options, currentBankId: '9' })])).toBe('请为「周岚」选择收款卡');
  expect(payeeError([])).toBe('没有需要打款的客户');
});
