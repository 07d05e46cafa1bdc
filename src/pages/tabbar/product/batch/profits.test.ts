/*
 * Feeds typed texts through `profitRows` and `profitChange` and compares the request body or the
 * error text.
 */
import { expect, test } from 'vitest';
import { profitChange, profitRows } from './profits';

test.each([
  ['', ['', ' '], '请至少填写一项赚点'],
  ['0.02', ['', ''], { productIds: [5], roleProfits: [], defaultProfit: 0.02 }],
  ['', ['', '0'], { productIds: [5], roleProfits: [{ roleId: 2, roleName: '同行', discount: 0 }] }],
  ['0,02', ['', ''], '默认赚点格式错误'],
  ['', ['1e999', ''], '代理赚点格式错误'],
])('default "%s", roles %o', (defaultProfit, typed, expected) => {
  // The role "0" is everybody and takes no profit of its own.
  const rows = profitRows([{ id: 0, roleName: '全部' }, { id: 1, roleName: '代理' }, { id: 2, name: '同行' }]);
  // Texts pair with rows after role 0 is gone, so '1e999' belongs to 代理; it overflows to Infinity
  // and is refused.
  const roles = rows.map((row, index) => ({ ...row, discount: typed[index]! }));
  expect(profitChange([5], defaultProfit, roles)).toEqual(expected);
});
