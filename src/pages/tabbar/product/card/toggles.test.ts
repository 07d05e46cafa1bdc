/*
 * Checks which chips read as on for given product values, and who may change the shelf state. Both
 * depend on permission lists kept in the session, so the list of all permissions is emptied after
 * each test to keep one case from narrowing the next.
 */
import { afterEach, expect, test } from 'vitest';
import type { Product } from '@/api/product';
import { setAllPermissionList, setPermissionList } from '@/utils/session';
import { canToggleShelf, maySaveToggle, shelfToggle, visibleToggles } from './toggles';

afterEach(() => setAllPermissionList([]));

const chipsOn = (product: Partial<Product>): string[] =>
  visibleToggles().flatMap(({ chips }) => chips.filter((chip) => chip.isOn(product as Product)).map((chip) => chip.text));

// Only the number 0 turns 同步上级 off: a missing value and the text '0' both leave it on.
test.each<[Partial<Product>, string[]]>([
  [{}, ['同步上级']],
  [{ syncTrafficNoToUpper: '0' }, ['同步上级']],
  [{ syncTrafficNoToUpper: 0, hasPresale: 'Y', hasCollectCompleteImg: '1', hasCollectCommentImg: 'N' }, ['预售', '完']],
])('%o shows as on: %o', (product, texts) => {
  expect(chipsOn(product)).toEqual(texts);
});

test('who may only put products on the shelf opens those that are off it, and may leave them there', () => {
  setAllPermissionList(['product:onShelf', 'product:offShelf']);
  setPermissionList(['product:onShelf']);
  expect([1, 0].map((hasShelf) => canToggleShelf({ id: 1, hasShelf }))).toEqual([false, true]);
  const save = (wasOn: boolean, on: boolean) => maySaveToggle(shelfToggle, wasOn, on);
  // Saving an unchanged state needs no right, so (false, false) passes; (true, false) takes the
  // product off and needs 'product:offShelf', which this user lacks.
  expect([save(false, true), save(false, false), save(true, false)]).toEqual([true, true, false]);
});
