/*
 * Checks how customer roles and discount entries end up with a discount column, and which words a
 * refund way shows. One table builds columns straight from roles; the next test resolves entries
 * against an index of known roles, with the entry list itself as the last resort. Each case makes
 * its own data, so the order of the tests doesn't matter.
 */
import { expect, test } from 'vitest';
import type { RoleDiscountEntry } from './product';
import type { CustomerRole } from './customer-role';
import {
  buildRoleDiscountColumns,
  indexRoleDiscountColumns,
  refundWayHintInDialog,
  refundWayHintInForm,
  refundWayWord,
  resolveRoleDiscountColumn,
} from './product-rules';

/** Roles of these types with ids 1, 2, 3 …, created in this order. */
const rolesOf = (...types: CustomerRole['userType'][]): CustomerRole[] =>
  types.map((userType, index) => ({ id: index + 1, userType, createTime: `2026-01-0${index + 1} 08:00:00` }));
/**
 * With no type and one common time, the number alone decides: 9 comes before '10', which a
 * comparison as text would reverse.
 */
const atOnce = (...ids: (string | number)[]): CustomerRole[] => ids.map((id) => ({ id, createTime: '2026-01-01 08:00:00' }));

// Type 4 sorts first but has no fixed column, so role 6 takes extendDiscount1. '' and 'abc' count
// as no type.
test.each<[string, CustomerRole[], string]>([
  [
    'the highest type first, roles without one last',
    rolesOf(2, null, 1, 3, null, 4),
    '6:extendDiscount1 4:peerDiscount 1:agentDiscount 3:terminalDiscount 2:extendDiscount2 5:extendDiscount3',
  ],
  [
    'five extended columns, none for further roles',
    rolesOf(null, '', 'abc', undefined, null, null, null),
    '1:extendDiscount1 2:extendDiscount2 3:extendDiscount3 4:extendDiscount4 5:extendDiscount5',
  ],
  ['roles of one fixed type share its column', rolesOf('2', 2), '1:agentDiscount 2:agentDiscount'],
  ['created at once: by number', atOnce('10', 9), '9:extendDiscount1 10:extendDiscount2'],
])('discount columns: %s', (_, roles, expected) => {
  const columns = buildRoleDiscountColumns(roles);
  expect(columns.map(({ roleId, code }) => `${roleId}:${code}`).join(' ')).toBe(expected);
});

test('the column of an entry: by role, else by a fixed name, else by its place among the others', () => {
  // Type 3 gives role 7 peerDiscount, and its id outweighs the name 代理. The role without an id
  // stays out of the index.
  const known = indexRoleDiscountColumns([{ id: 7, roleName: '代理', userType: 3 }, { roleName: '无编号' }]);
  const entry = (roleId: string | number, roleName: string): RoleDiscountEntry => ({ roleId, roleName });
  const entries = [
    entry('7', '代理'),
    entry(8, '代理'),
    entry(21, '团长'),
    entry(9, '散客'),
    ...[22, 23, 24, 25, 26].map((id) => entry(id, `角色${id}`)),
  ];
  // Fixed names take no place among the others: 21 is first, 25 fifth, and 26, the sixth, gets
  // nothing.
  const codes = entries.map((entry) => resolveRoleDiscountColumn(entry, known, entries)?.code);
  expect(codes).toEqual([
    'peerDiscount',
    'agentDiscount',
    'extendDiscount1',
    'terminalDiscount',
    'extendDiscount2',
    'extendDiscount3',
    'extendDiscount4',
    'extendDiscount5',
    undefined,
  ]);
  expect(resolveRoleDiscountColumn(entries[1], known, entries)).toEqual({
    roleId: '8',
    roleName: '代理',
    extendIndex: null,
    code: 'agentDiscount',
    permission: 'productcolumn:agentDiscount',
  });
  expect(resolveRoleDiscountColumn(entry(99, '新角色'), known, entries)).toBeNull();
  expect(resolveRoleDiscountColumn(null, known, entries)).toBeNull();
});

test.each([
  ['5', ['金额', '0', '金额']],
  [1, ['折扣', '如 58 折填 0.58', '如58折填0.58']],
  ['77', ['服务费率', '0', '如3%填0.03']],
])('words of refund way %j', (code, words) => {
  expect([refundWayWord(code), refundWayHintInForm(code), refundWayHintInDialog(code)]).toEqual(words);
});
