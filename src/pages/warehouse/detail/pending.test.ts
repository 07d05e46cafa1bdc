/*
 * Merges two stored rows with varying waiting entries and compares the outcome as one line of
 * text. Each parcel is written as number:count, with a star where a pending entry supplied what is
 * shown, so order, content and origin are checked together.
 */
import { expect, test } from 'vitest';
import type { WarehouseRecord } from '@/api/warehouse';
import type { PendingEntry } from '@/composables/inboundQueue';
import { mergePendingRecords } from './pending';

const rows: WarehouseRecord[] = [
  { id: '1', barcode: 'SF1', count: 2, userName: '周岚' },
  { id: '2', barcode: 'SF2', count: 5 },
];
const entry = (barcode: string, more: Partial<PendingEntry> = {}): PendingEntry => ({
  groupId: '9',
  barcode,
  id: '',
  originalBarcode: '',
  userId: '',
  userName: '',
  count: 7,
  storedCount: 0,
  details: [],
  matchStatus: 0,
  firstScanTime: '',
  lastScanTime: '',
  ...more,
});

test.each([
  ['nothing waits', [], 'SF1:2 SF2:5'],
  ['a new number comes first', [entry('SF3')], 'SF3:7* SF1:2 SF2:5'],
  ['a changed record keeps its place', [entry('SF2', { id: '2', originalBarcode: 'SF2' })], 'SF1:2 SF2:7*'],
  ['a changed number leaves its old row', [entry('SF4', { id: '1', originalBarcode: 'SF1' })], 'SF4:7* SF2:5'],
  ['a number given up by one record and taken by another', [entry('SF4', { id: '1', originalBarcode: 'SF1' }), entry('SF1')], 'SF4:7* SF1:7* SF2:5'],
])('%s', (_, entries, expected) => {
  const shown = mergePendingRecords(rows, entries);
  expect(shown.map(({ barcode, count, pendingScan }) => `${barcode}:${count}${pendingScan ? '*' : ''}`).join(' ')).toBe(expected);
  // No two rows may share an id. In the last case SF4 keeps id 1, while the SF1 that waits anew
  // gets local-SF1.
  expect(new Set(shown.map(({ id }) => id)).size).toBe(shown.length);
});
