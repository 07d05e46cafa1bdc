/*
 * Runs `useRefundWays` on a reactive draft and checks what a change of refund way does to the
 * amounts, the roles' discounts and the upstream's way. `open` gives a loaded draft, and the tests
 * then write to `draft.form` as a user's taps would. Since the watchers run synchronously, the
 * results can be read on the next line, without waiting for a tick.
 */
import { beforeEach, expect, test } from 'vitest';
import { reactive } from 'vue';
import { clearAllStorage, setAllPermissionList } from '@/utils/session';
import { applyProductDefaultsJson, toProductForm, type ProductForm } from '../record';
import type { ProductDraft } from '../save/draft';
import { missingRoles, useRefundWays } from './ways';

beforeEach(() => clearAllStorage());

const stored = { id: 7, refundCalWay: 1, discount: 0.92, agentDiscount: 0.9, inRefundCalWay: 1, inDiscount: 0.85 };
const roles = (discount: unknown) => [{ roleId: '2', roleName: '代理', discount: discount as number }];

function open(change: object = {}) {
  // Builds new objects on each call, so that writing to the form leaves `before` as it was.
  const values = () => ({ form: toProductForm({ ...stored, ...change }), roleDiscounts: roles(0.9), roleProfits: roles(null) });
  const draft: ProductDraft = reactive({ form: toProductForm({ id: 0 }), companiesLoaded: true, before: values() });
  const ways = useRefundWays(draft);
  // The form is replaced after the watchers exist, as when a product loads. They see another form
  // object and move nothing.
  Object.assign(draft, values());
  return { draft, ...ways, gone: () => [ways.numbers.refundCalWay.gone.value, ways.numbers.inRefundCalWay.gone.value] };
}
const way = (refundCalWay: string) => ({ refundCalWay });
const upstreamWay = (inRefundCalWay: string) => ({ inRefundCalWay });

// The columns are the changes in order, the form expected after them, the agent's discount and the
// `gone` flags, the business's first. In the last row the upstream chose '9' itself, so it stays
// there with its 8, although the business also passes through '9' on its way to '2'.
test.each<[string, Partial<ProductForm>[], Partial<ProductForm>, unknown, boolean[]]>([
  ['a discount is no price', [way('2')], { discount: '', agentDiscount: '', inRefundCalWay: '2', inDiscount: '' }, '', [true, true]],
  ['a discount of what was really paid', [way('6')], { discount: '0.92', inRefundCalWay: '6', inDiscount: '0.85' }, 0.9, [false, false]],
  ['a slip, taken back over another one', [way('2'), way('9'), way('1')], { discount: '0.92', agentDiscount: '0.9', inRefundCalWay: '1', inDiscount: '0.85' }, 0.9, [false, false]],
  ['typed under the new way', [way('2'), { discount: '50' }, way('1'), way('2')], { discount: '50' }, '', [false, true]],
  ['a commission for the order is none for each piece', [way('7'), { discount: '3' }, way('8')], { discount: '' }, '', [true, true]],
  ['an upstream way of its own', [upstreamWay('9'), { inDiscount: '8' }, way('9'), way('2')], { inRefundCalWay: '9', inDiscount: '8' }, '', [true, true]],
])('refund ways: %s', (_, taps, expected, agent, missed) => {
  const { draft, gone } = open();
  for (const tap of taps) Object.assign(draft.form, tap);
  expect(draft).toMatchObject({ form: expected, roleDiscounts: roles(agent) });
  expect(gone()).toEqual(missed);
});

// The first change of way compares the upstream's '9' with the business's former '1'. They differ,
// so the upstream does not follow.
test('a stored upstream way that differs is its own', () => {
  const { draft } = open({ inRefundCalWay: 9, inDiscount: 8 });
  Object.assign(draft.form, way('2'));
  expect(draft.form).toMatchObject({ inRefundCalWay: '9', inDiscount: '8' });
});

test('whoever may not see what the upstream pays does not change it', () => {
  // The right is listed as one that exists but is not granted, so `hasPermission` refuses it.
  setAllPermissionList(['productcolumn:inDiscount']);
  const { draft } = open();
  Object.assign(draft.form, way('2'));
  expect(draft.form).toMatchObject({ discount: '', inRefundCalWay: '1', inDiscount: '0.85' });
});

test('a template brings its way, and with it numbers of its own', () => {
  const { draft } = open();
  // The discount stands before the way in the JSON, yet 12 must survive the change of way. The
  // upstream follows to '9', where its 0.85 is emptied.
  applyProductDefaultsJson(draft.form, '{"discount":12,"refundCalWay":"9"}');
  expect(draft).toMatchObject({ form: { discount: '12', inRefundCalWay: '9', inDiscount: '' }, roleDiscounts: roles('') });
});

test('roles whose numbers come after another way was chosen: they go, too, and come back; without them nothing can be saved', () => {
  const { draft, takeRoles } = open();
  draft.roleDiscounts = undefined;
  Object.assign(draft.form, way('2'));
  // The upstream went to '2' as well, but its `roleProfits` are there, so only the other list is
  // missing.
  expect(missingRoles(draft)).toEqual(['roleDiscounts']);
  draft.roleDiscounts = roles(0.9);
  // The late 0.9 belongs to the stored way '1', so it is put away under that way and the list
  // shows empty values under '2'.
  takeRoles('refundCalWay');
  expect(draft.roleDiscounts).toEqual(roles(''));
  Object.assign(draft.form, way('1'));
  expect(draft.roleDiscounts).toEqual(roles(0.9));
});
