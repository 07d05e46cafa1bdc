/** What the parts of the page share: the file, its records with those still on the phone, and the selection. */
import { computed, inject, ref, type InjectionKey, type Ref } from 'vue';
import { numberIfExact } from '@/api/values';
import { listBarcodes, type WarehouseRecord } from '@/api/warehouse';
import { scannedParcels, type ScannedParcel } from '@/composables/continuousScans';
import { inboundQueue, type PendingEntry } from '@/composables/inboundQueue';
import { useGoodsMode } from '@/composables/useGoodsMode';
import { belowTotal } from '@/composables/usePagedList';
import { pageAddress } from '@/platform/address';
import { nonNegative } from '@/utils/numbers';
import { asText, recordsOf } from '@/utils/records';
import { hasPermission, isColumnVisible } from '@/utils/permissions';
import { compactCode } from '@/utils/waybill';
import { useListPage } from '@/components/useListPage';
import { matchRight } from '@/components/warehouse/match-task';
import { createLookups } from './lookups';
import { entryOfScan, mergePendingRecords, type FileRow } from './pending';

export const noFileText = '分组不存在';
/** Where one parcel is taken in or changed, if parcels hold goods of the library. */
export const inboundPath = '/pages/warehouse/inboundDetail';
/** Where goods are chosen for many parcels, and a continuous scan that was left goes on. */
export const selectPath = ({ id, name }: { readonly id: string; readonly name: string }): string =>
  pageAddress('/pages/warehouse/goodsSelect', { groupId: id, groupName: name, mode: 'scan' });

/** `matchStatus`: "1" matched to orders, "0" not yet. */
const blank: { keyword: string; matchStatus: '' | '1' | '0' } = { keyword: '', matchStatus: '' };

interface RecordQuery {
  /** As it was typed. */
  readonly keyword: string;
  readonly matchStatus?: number;
}

export function createFileRecords(file: { readonly id: string; readonly name: string }) {
  const mode = useGoodsMode();
  const queue = inboundQueue();
  const lookups = createLookups(file.id);

  /** Pieces in all records of the query; some servers leave it to the app. */
  const storedPieces = ref<number>();

  /** What the server has told, without what waits on the phone. */
  let stored!: Readonly<Ref<readonly WarehouseRecord[]>>;
  const pending = computed(() => queue.entries.value.filter(({ groupId }) => groupId === file.id));
  const scans = scannedParcels(file.id).entries;
  /** Of a continuous scan that was left. Where the file holds the number, that record shows: whether it gives way is not decided. */
  const scanned = computed(() => {
    if (scans.value.length === 0) return [];
    const known = new Set([...pending.value, ...stored.value].map(({ barcode }) => compactCode(barcode)));
    const isNew = ({ barcode, stored }: ScannedParcel) => !stored && !known.has(barcode) && !lookups.recordOf(barcode);
    return scans.value.filter(isNew).map((parcel) => entryOfScan(file.id, parcel));
  });
  const unsent = computed(() => [...pending.value, ...scanned.value]);
  const isNew = ({ id, replaces, barcode }: PendingEntry): boolean => !id && !replaces && !lookups.recordOf(barcode);

  const page = useListPage<FileRow, RecordQuery, typeof blank>({
    // Without a file it would be all that there are.
    fetch: async ({ keyword: typed, ...query }) =>
      file.id ? listBarcodes({ groupId: numberIfExact(file.id), keyword: compactCode(typed), ...query }) : { success: true, result: [] },
    line: blank,
    query: ({ keyword, matchStatus }) => ({ keyword, ...(matchStatus && { matchStatus: Number(matchStatus) }) }),
    // With bad reception also this may not have come.
    beside: () => mode.ask().catch(() => undefined),
    hasMore: belowTotal,
    refused: '加载失败',
    failed: '加载失败',
    onPage(reply) {
      const { totalCount } = reply as { totalCount?: unknown };
      storedPieces.value = asText(totalCount) === '' ? undefined : nonNegative(totalCount);
      lookups.remember(recordsOf(reply.result));
    },
    // A parcel that another window has sent gets its id from the server.
    selection: { onlyShown: true },
    shown(records) {
      stored = records;
      return computed(() => mergePendingRecords(records.value, unsent.value, lookups.recordOf));
    },
  });
  const { list, selection } = page;
  const selecting = ref(false);

  return {
    ...page,
    file,
    mode,
    queue,
    lookups,
    /** Some of it is going to be sent by itself. Refused entries wait for the user and hold up nothing else. */
    isUnsynced: computed(() => pending.value.some(({ refused }) => !refused)),
    /** None, as of the pieces, while the server has not told its own. */
    waybillCount: computed(() => (list.total.value === undefined ? undefined : list.total.value + unsent.value.filter(isNew).length)),
    pieceCount: computed(() => {
      if (list.total.value === undefined) return undefined;
      if (storedPieces.value === undefined) return list.rows.value.reduce((sum, { count }) => sum + nonNegative(count), 0);
      return storedPieces.value + unsent.value.reduce((sum, { count, storedCount }) => sum + count - storedCount, 0);
    }),
    canMatch: computed(() => mode.library.value === true && hasPermission(matchRight)),
    sees: {
      match: isColumnVisible('warehouseBarcodeColumn:matchStatus'),
      owner: isColumnVisible('warehouseBarcodeColumn:userName'),
      orderNo: isColumnVisible('warehouseBarcodeColumn:orderNo'),
    },
    selecting,
    setSelecting(on: boolean): void {
      selecting.value = on;
      if (!on) selection.clear();
    },
    /** Something has been written: numbers are looked up anew. */
    changed(): Promise<boolean> {
      lookups.reset();
      return page.refresh();
    },
    /** Its continuous scan goes on where it began. */
    isScanned: (no: string): boolean => scanned.value.some(({ barcode }) => barcode === no),
    /** The phone's own state of a number comes before the server's. */
    pendingOf: (no: string): PendingEntry | undefined => pending.value.find(({ barcode }) => barcode === no),
    storedOf: (no: string): WarehouseRecord | undefined => lookups.recordOf(no) ?? stored.value.find(({ barcode }) => compactCode(barcode) === no),
  };
}

export type FileRecords = ReturnType<typeof createFileRecords>;
export const fileRecordsKey: InjectionKey<FileRecords> = Symbol('file records');
export const useFileRecords = (): FileRecords => inject(fileRecordsKey)!;
