/*
 * Checks `decide` against a table of order counts and rights, without any request. Each row sets
 * the user's rights first, because `decide` reads them from the session rather than from its
 * arguments.
 */
import { beforeEach, expect, test } from 'vitest';
import { setAllPermissionList, setPermissionList } from '@/utils/session';
import { decide, type OrderCheck, type StatusKind } from './order-status';

// Vitest runs the returned function after each test, so the list of known rights doesn't leak.
beforeEach(() => {
  setAllPermissionList(['order:confirmRefund']);
  return () => setAllPermissionList([]);
});

const none: OrderCheck = { total: 0, refundedCount: 0 };
const some: OrderCheck = { total: 8, refundedCount: 0 };
const refundedOnes: OrderCheck = { total: 8, refundedCount: 2 };
/**
 * Both obstacles at once: for '4' the invalid order must win over the confirmation.
 */
const audited: OrderCheck = { total: 8, refundedCount: 2, invalid: { orderNo: 'B7' } };

test.each<[StatusKind, status: string, OrderCheck, confirmRefund: boolean, expected: ReturnType<typeof decide>]>([
  ['channel', '2', none, true, { refuse: '没有匹配的订单' }],
  ['channel', '2', audited, false, 'send'],
  ['order', '10', refundedOnes, false, { refuse: '没有权限将订单改为已返款' }],
  ['order', '10', refundedOnes, true, 'send'],
  ['order', '4', audited, true, { refuse: '订单B7的状态不支持修改' }],
  ['order', '21', refundedOnes, true, 'confirm'],
  ['order', '21', some, true, 'send'],
])('%s status → %s, orders %o, may pay out: %s', (kind, status, check, mayConfirm, expected) => {
  setPermissionList(mayConfirm ? ['order:confirmRefund'] : []);
  expect(decide(kind, status, check)).toEqual(expected);
});
