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

const target = (query: OrderTarget['query'], ids: OrderTarget['ids'] = [], whole = false): OrderTarget => ({ ids, whole, query, loaded: [] });

test.each([
  [target({ gmtCreate_begin: '2026-07-01 00:00:00' }), true],
  [target({ projectIds: '3' }), false],
  [target({ projectIds: '3' }, [1]), true],
  [target({ projectIds: '3' }, [1], true), false],
  [target({}), false],
])('%j is asked for a payout: %s', (orders, narrowed) => expect(isPayoutNarrowed(orders)).toBe(narrowed));

test('payees are asked for exactly the orders that are paid', () => {
  expect(payoutCondition(target({ userIds: '7' }, ['12', '1934857203948572123']), 2)).toMatchObject({
    userIds: '7',
    orderStatuses: '',
    exportType: '3',
    idList: [12, '1934857203948572123'],
    groupWay: '2',
  });
  expect(Object.keys(payoutCondition(target({}), 0))).toHaveLength(29);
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
