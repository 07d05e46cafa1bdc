/** What the server has told of numbers: each is asked for once, until something has been written. */
import type { Id } from '@/api/values';
import { checkBarcodeExists, findBarcode, type BarcodeExistsResult, type WarehouseRecord } from '@/api/warehouse';
import { compactCode } from '@/utils/waybill';

const nothing = () => ({
  records: new Map<string, WarehouseRecord>(),
  /** Numbers whose record, or its absence, is known, and since when. */
  looked: new Map<string, number>(),
  finds: new Map<string, Promise<void>>(),
  exists: new Map<string, Promise<BarcodeExistsResult | null>>(),
});

export function createLookups(groupId: Id) {
  // A late reply writes into what was known when it was asked for, and so changes nothing after a reset.
  let known = nothing();

  function keep(target: typeof known, records: readonly WarehouseRecord[]): void {
    for (const record of records) {
      const no = compactCode(record.barcode);
      if (!no) continue;
      target.records.set(no, record);
      target.looked.set(no, Date.now());
    }
  }

  return {
    recordOf: (no: string): WarehouseRecord | undefined => known.records.get(no),
    /** When the server said that the file doesn't hold a number; nothing when it does, or has not said. */
    freeSince: (no: string): number | undefined => (known.records.has(no) ? undefined : known.looked.get(no)),
    remember: (records: readonly WarehouseRecord[]): void => keep(known, records),
    reset: (): void => void (known = nothing()),

    /** The file's own record of a number. A failure leaves it to be asked for again. */
    find(no: string): Promise<void> {
      const now = known;
      if (!no || now.looked.has(no)) return Promise.resolve();
      const running = now.finds.get(no);
      if (running) return running;
      const find = findBarcode(groupId, no)
        .then(({ success, result }) => {
          if (!success) return;
          if (result && compactCode(result.barcode) === no) keep(now, [result]);
          else now.looked.set(no, Date.now());
        })
        .catch(() => undefined)
        .finally(() => now.finds.delete(no));
      now.finds.set(no, find);
      return find;
    },

    /** Whether and where the department has a number; nothing when there is no answer. */
    exists(no: string): Promise<BarcodeExistsResult | null> {
      const now = known;
      const asked = now.exists.get(no);
      if (asked) return asked;
      const answer = checkBarcodeExists(groupId, no)
        .catch(() => ({ success: false, result: null }))
        .then(({ success, result }) => {
          if (!success) now.exists.delete(no);
          return now === known && success ? (result ?? null) : null;
        });
      now.exists.set(no, answer);
      return answer;
    },
  };
}
