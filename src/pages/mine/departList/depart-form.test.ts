/*
 * Checks the plain functions behind the department form with literal records: possible parents,
 * the mobile number, the way into the form and back, and the choice of categories.
 */
import { expect, test } from 'vitest';
import { flattenDepartTree } from '@/api/departments';
import { categoriesFor, departBody, departForm, departFormError, possibleParents } from './depart-form';

test('nothing can hang below itself', () => {
  const depart = (id: number, parentId: number | null) => ({ id, parentId, departName: `D${id}` });
  // Department 1 holds 2 and 4, and 3 hangs below 2. So 2 loses itself and 3, which leaves '145',
  // while 9 is not in the tree and may choose them all.
  const tree = flattenDepartTree([depart(1, null), depart(2, 1), depart(3, 2), depart(4, 1), depart(5, null)]);
  const parentsOf = (id: number) => possibleParents(tree, { id }).map((option) => option.id).join('');
  expect([1, 2, 3, 4, 5, 9].map(parentsOf)).toEqual(['5', '145', '1245', '1235', '1234', '12345']);
});

test.each([
  ['', undefined],
  ['13812345678', undefined],
  ['12812345678', '请输入正确的手机号码'],
  ['1381234567', '请输入正确的手机号码'],
  ['138123456789', '请输入正确的手机号码'],
])('the mobile number %j', (mobile, error) => {
  expect(departFormError({ ...departForm(), departName: '岚石', mobile })).toBe(error);
});

test('what the form does not know or touch goes back as it came', () => {
  const stored = { id: 7, parentId: '99', departName: '仓储组', orgCode: 'A01', departOrder: 0, orgCategory: '3', memo: null, expireTime: '2028-01-01T08:00:00', depositMoney: 12 };
  // The null memo returns as an empty string because asText fills the form; depositMoney survives
  // only through the spread of the stored record.
  expect(departBody(departForm(stored), stored)).toMatchObject({ ...stored, memo: '' });
  // Number('abc') is NaN, which falls back to 0.
  expect(departBody({ ...departForm(stored), departOrder: 'abc', expireTime: '' }, stored)).toMatchObject({ departOrder: 0, expireTime: null });
  expect(departBody({ ...departForm(), departName: ' 岚石 ' })).not.toHaveProperty('id');
});

test.each([
  ['1', '公司'],
  ['2', '部门、岗位'],
  ['3', '部门、岗位'],
  [undefined, '部门、岗位'],
])('category %s can be changed within %s', (orgCategory, choices) => {
  expect(categoriesFor(departForm({ id: 1, orgCategory })).map(({ label }) => label).join('、')).toBe(choices);
});
