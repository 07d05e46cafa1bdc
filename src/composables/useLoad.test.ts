/*
 * Runs `useLoad` against good and bad replies: only a successful one whose result `recordsOf`
 * accepts may end in "done" and reach the taker.
 */
import { expect, test, vi } from 'vitest';
import { recordsOf } from '@/utils/records';
import type { ListResult, ResponseEnvelope } from '@/utils/request';
import { useLoad } from './useLoad';

// The refusal carries a readable list, so `success` alone decides that row.
test.each<[string, () => Promise<ResponseEnvelope<unknown>>, 'done' | 'failed']>([
  ['no reply', () => Promise.reject(new Error()), 'failed'],
  ['a refusal', () => Promise.resolve({ success: false, result: [1] }), 'failed'],
  ['a text in place of the list', () => Promise.resolve({ success: true, result: '<html>' }), 'failed'],
  ['a record in place of the list', () => Promise.resolve({ success: true, result: { id: 1 } }), 'failed'],
  ['a page whose records are a text', () => Promise.resolve({ success: true, result: { records: 'none' } }), 'failed'],
  ['nothing where there are no records', () => Promise.resolve({ success: true, result: null }), 'done'],
  ['a list', () => Promise.resolve({ success: true, result: [1] }), 'done'],
])('%s', async (_, fetch, state) => {
  const taken = vi.fn();
  // `recordsOf` runs before `taken`: if it throws, `taken` stays uncalled and `load` catches the
  // error as "failed".
  const list = useLoad(fetch, (result) => taken(recordsOf(result as ListResult<number>)));
  // `useLoad` has already started loading by itself, so the state is polled until it leaves
  // "loading".
  await vi.waitFor(() => expect(list.state.value).toBe(state));
  expect(taken).toHaveBeenCalledTimes(state === 'done' ? 1 : 0);
});
