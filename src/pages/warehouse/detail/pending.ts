/** Parcels that were taken in or changed on this phone and that the server has not confirmed. */
import type { WarehouseBarcode, WarehouseBarcodeItem, WarehouseRecord } from '@/api/warehouse';
import { numberIfExact } from '@/api/values';
import { compactCode } from '@/utils/waybill';

export interface PendingEntry {
  /** The file that takes it in. */
  readonly groupId: string;
  /** Compact, as all numbers here. */
  readonly barcode: string;
  /** Of the stored record that it changes; else empty. */
  readonly id: string;
  /** The number of that record before the change; else empty. */
  readonly originalBarcode: string;
  readonly userId: string;
  readonly userName: string;
  readonly count: number;
  /** Pieces that the stored record has. */
  readonly storedCount: number;
  readonly shortageEvidence: string;
  readonly isProblem: 0 | 1;
  readonly remark: string;
  readonly details: readonly WarehouseBarcodeItem[];
  readonly matchStatus: number;
  readonly firstScanTime: string;
  readonly lastScanTime: string;
  /** Why the server did not take it; the user has to change or drop it. */
  readonly refused?: string;
}

export type FileRow = WarehouseRecord & {
  /** What it shows comes from a pending entry. */
  readonly pendingScan?: true;
  readonly refused?: string;
};

export const isRenamed = ({ id, barcode, originalBarcode }: PendingEntry): boolean => Boolean(id && originalBarcode && originalBarcode !== barcode);

/** The list as it will be once everything has been sent: new numbers first, changed records in their place. */
export function mergePendingRecords(
  rows: readonly WarehouseRecord[],
  entries: readonly PendingEntry[],
  stored: (barcode: string) => WarehouseRecord | undefined = () => undefined,
): FileRow[] {
  if (entries.length === 0) return [...rows];
  const waiting = new Map(entries.map((entry) => [entry.barcode, entry]));
  const formerNumbers = new Map(entries.filter(isRenamed).map(({ id, originalBarcode }) => [id, originalBarcode]));
  const changed = rows
    .filter(({ id, barcode }) => formerNumbers.get(String(id)) !== compactCode(barcode))
    .map((row): FileRow => {
      const entry = waiting.get(compactCode(row.barcode));
      if (!entry) return row;
      waiting.delete(entry.barcode);
      return { ...row, ...shownOf(entry), userId: entry.userId || row.userId, userName: entry.userName || row.userName };
    });
  const added = [...waiting.values()].map((entry): FileRow => {
    const known = stored(entry.originalBarcode || entry.barcode);
    return {
      ...shownOf(entry),
      id: entry.id || known?.id || `local-${entry.barcode}`,
      barcode: entry.barcode,
      userId: known?.userId || entry.userId,
      userName: known?.userName || entry.userName,
      firstScanTime: known?.firstScanTime ?? entry.firstScanTime,
      matchStatus: entry.matchStatus,
      orderNo: known?.orderNo,
      relatedOrderType: known?.relatedOrderType,
    };
  });
  return [...added, ...changed];
}

const shownOf = ({ count, shortageEvidence, isProblem, remark, details, lastScanTime, refused }: PendingEntry) => ({
  count,
  shortageCount: 0,
  shortageEvidence,
  isProblem,
  remark,
  items: details,
  lastScanTime,
  refused,
  pendingScan: true as const,
});

export const toBatchItem = (entry: PendingEntry): WarehouseBarcode => ({
  barcode: entry.barcode,
  id: entry.id ? numberIfExact(entry.id) : null,
  originalBarcode: entry.id ? entry.originalBarcode : '',
  userId: entry.userId ? numberIfExact(entry.userId) : null,
  count: entry.count,
  shortageCount: 0,
  shortageEvidence: entry.shortageEvidence,
  isProblem: entry.isProblem,
  remark: entry.remark,
  details: entry.details,
  firstScanTime: entry.firstScanTime,
  lastScanTime: entry.lastScanTime,
});
