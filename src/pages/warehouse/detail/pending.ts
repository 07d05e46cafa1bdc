/** Parcels that the server has not confirmed, among those that it has. */
import type { WarehouseRecord } from '@/api/warehouse';
import { preselectedContent, type ScannedParcel } from '@/composables/continuousScans';
import { isRenamed, type PendingEntry } from '@/composables/inboundQueue';
import { compactCode } from '@/utils/waybill';

export type FileRow = WarehouseRecord & {
  /** What it shows comes from a pending entry. */
  readonly pendingScan?: true;
  readonly refused?: string;
};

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

/** A parcel of a continuous scan, as if it waited like the others. */
export const entryOfScan = (groupId: string, { barcode, goods, photo }: ScannedParcel): PendingEntry => ({
  groupId,
  barcode,
  id: '',
  originalBarcode: '',
  userId: '',
  userName: '',
  ...preselectedContent(goods),
  scanPhoto: photo,
  storedCount: 0,
  matchStatus: 0,
  firstScanTime: '',
  lastScanTime: '',
});

const shownOf = ({ count, details, schemeSnapshots, lastScanTime, refused }: PendingEntry) => ({
  count,
  items: details,
  ...(schemeSnapshots && { schemeSnapshots }),
  lastScanTime,
  refused,
  pendingScan: true as const,
});
