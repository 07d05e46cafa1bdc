/*
 * Checks that `resolveOrders` gathers every selected order across pages and gives nothing when one
 * is gone. Each case scripts the replies of a stubbed server, then compares the number of orders
 * and, for paging, the number of requests.
 */
import { expect, test } from 'vitest';
import { stubServer } from '../../../../../test/stub-server';
import { resolveOrders } from './resolve';

const page = (first: number, count: number): { id: string }[] => Array.from({ length: count }, (_, index) => ({ id: String(first + index) }));
const answer = (records: object[], total?: number) => ({ body: { success: true, result: { records, total } } });

// In the third case the second page starts at 3000, which the first page already held: 3000 + 2 -
// 1 = 3001.
test.each([
  ['ends with the count that the server names', [answer(page(1, 3000), 3002), answer(page(3001, 2), 3002)], 3002],
  ['without one goes on while pages are full', [answer(page(1, 3000)), answer(page(3001, 3000)), answer([])], 6000],
  ['counts an order once that new ones have pushed to the next page', [answer(page(1, 3000), 3001), answer(page(3000, 2), 3001)], 3001],
  ['ends when a page comes again', [answer(page(1, 3000)), answer(page(1, 3000))], 3000],
])('every selected order: %s', async (_, replies, count) => {
  // `shift` empties this copy; `replies` must stay whole for the count below.
  const rest = [...replies];
  const calls = stubServer(() => rest.shift()!);
  expect(await resolveOrders({ ids: page(1, count).map(({ id }) => id) })).toHaveLength(count);
  expect(calls).toHaveLength(replies.length);
});

test('an order that is no longer there stops the action', async () => {
  stubServer(() => answer(page(1, 2), 2));
  // Ids are matched as text, so the number 1 finds "1".
  expect(await resolveOrders({ ids: ['2', 1] })).toEqual([{ id: '1' }, { id: '2' }]);
  // Two records for two ids, yet "3" isn't among them: comparing counts wouldn't be enough.
  expect(await resolveOrders({ ids: ['2', '3'] })).toBeUndefined();
});
