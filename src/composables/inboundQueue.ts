/**
 * Pending parcels on their way to the server, whatever page is open. They stay on the phone until it has confirmed
 * them; `start.ts` tells when another try is worth it.
 */
import { shallowRef } from 'vue';
import { numberIfExact } from '@/api/values';
import { batchScanBarcodes, sumOfBatchScans, type BatchScanResult, type SchemeSnapshot, type WarehouseBarcode, type WarehouseBarcodeItem } from '@/api/warehouse';
import type { CallOptions, ResponseEnvelope } from '@/utils/request';
import { attachScanPhotos, clearScanPhotos } from '@/utils/scan-photo-cache';
import { unsentEntries } from '@/utils/unsent';
import { compactCode } from '@/utils/waybill';

/** A parcel that was taken in or changed on this phone and that the server has not confirmed. */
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
  /** Present where parcels hold goods of the library. */
  readonly schemeSnapshots?: readonly SchemeSnapshot[];
  readonly scanPhoto?: string | null;
  readonly matchStatus: number;
  readonly firstScanTime: string;
  readonly lastScanTime: string;
  /** Why the server did not take it; the user has to change or drop it. */
  readonly refused?: string;
}

export const isRenamed = ({ id, barcode, originalBarcode }: PendingEntry): boolean => Boolean(id && originalBarcode && originalBarcode !== barcode);

export function toBatchItem(entry: PendingEntry): WarehouseBarcode {
  const { barcode, count, details, schemeSnapshots, scanPhoto } = entry;
  const waybill = {
    barcode,
    id: entry.id ? numberIfExact(entry.id) : null,
    originalBarcode: entry.id ? entry.originalBarcode : '',
    userId: entry.userId ? numberIfExact(entry.userId) : null,
    count,
    details,
  };
  if (schemeSnapshots) return { ...waybill, scanPhoto, schemeSnapshots };
  const { shortageEvidence, isProblem, remark, firstScanTime, lastScanTime } = entry;
  return { ...waybill, shortageCount: 0, shortageEvidence, isProblem, remark, firstScanTime, lastScanTime };
}

/** What an open page tells the user of its file. */
export interface SyncListener {
  readonly groupId: string;
  readonly stored: (result: BatchScanResult) => void;
  readonly refused: (message: string) => void;
  readonly unreachable: () => void;
}

type Sent = { readonly stored: readonly BatchScanResult[]; readonly refusals: readonly string[] };

const keyOf = ({ groupId, barcode }: Pick<PendingEntry, 'groupId' | 'barcode'>): string => `${groupId}:${barcode}`;
const inQuiet: CallOptions = { loading: false, silentError: true, timeout: 120_000 };

function createInboundQueue() {
  const store = unsentEntries<PendingEntry>('inbound', keyOf);
  const entries = shallowRef(store.list());
  const listeners = new Set<SyncListener>();
  /** A sync that the user waits for. */
  const syncing = shallowRef(false);
  let running = false;
  let asked: 'quiet' | 'loud' | undefined;

  const listenersOf = (groupId: string) => [...listeners].filter((one) => one.groupId === groupId);
  const refresh = () => void (entries.value = store.list());
  const find = (groupId: string, barcode: string) => store.list().find((entry) => entry.groupId === groupId && entry.barcode === barcode);
  /** Nobody has saved it again while it was on its way. */
  const isUnchanged = (sent: PendingEntry): boolean => JSON.stringify(find(sent.groupId, sent.barcode)) === JSON.stringify(sent);

  /** A refused change of number goes back to the number that the record has, unless another entry stands there. */
  function putAside(entry: PendingEntry, refused: string): void {
    if (!isUnchanged(entry)) return;
    const back = isRenamed(entry) && !find(entry.groupId, entry.originalBarcode);
    if (!store.put({ ...entry, barcode: back ? entry.originalBarcode : entry.barcode, refused })) return;
    if (back) store.drop(keyOf(entry));
  }

  /** Skipped parcels are told by the page of their file; while none is open they wait there for the user. */
  function settle(groupId: string, sent: readonly PendingEntry[], result: BatchScanResult): BatchScanResult {
    clearScanPhotos(sent.map(({ barcode }) => barcode));
    const skipped = new Set([...(result.conflictBarcodes ?? []), ...(result.permissionConflictBarcodes ?? [])].map(compactCode));
    for (const entry of sent) {
      if (!isUnchanged(entry)) continue;
      if (skipped.has(entry.barcode) && listenersOf(groupId).length === 0) putAside(entry, '已在部门其它文件中入库，或由其他账号创建');
      else store.drop(keyOf(entry));
    }
    return result;
  }

  /** One request for all; where it is refused each goes alone, so that one bad parcel holds up no other. Rejects when nobody answers. */
  async function send(groupId: string, sent: readonly PendingEntry[], options?: CallOptions): Promise<Sent> {
    const items = sent.map(toBatchItem);
    await attachScanPhotos(items.filter(({ scanPhoto }) => !scanPhoto));
    // Another user may have signed in meanwhile.
    if (!store.isOwn()) return { stored: [], refusals: [] };
    const reply: ResponseEnvelope<BatchScanResult> = await batchScanBarcodes(groupId, items, options);
    if (reply.success) return { stored: [settle(groupId, sent, reply.result ?? {})], refusals: [] };
    if (sent.length === 1) {
      const message = reply.message || '同步失败';
      putAside(sent[0]!, message);
      return { stored: [], refusals: [message] };
    }
    const outcomes: Sent[] = [];
    for (const entry of sent) outcomes.push(await send(groupId, [entry], options));
    return { stored: outcomes.flatMap(({ stored }) => stored), refusals: outcomes.flatMap(({ refusals }) => refusals) };
  }

  async function syncFile(groupId: string, loud: boolean): Promise<void> {
    const sent = store.list().filter((entry) => entry.groupId === groupId && !entry.refused);
    const tell = (message: (listener: SyncListener) => void) => listenersOf(groupId).forEach(message);
    try {
      const { stored, refusals } = await send(groupId, sent, loud ? undefined : inQuiet);
      refresh();
      if (stored.length > 0) tell((listener) => listener.stored(sumOfBatchScans(stored)));
      if (refusals.length > 0) tell((listener) => listener.refused(refusals.at(-1)!));
    } catch {
      refresh();
      if (loud) tell((listener) => listener.unreachable());
    }
  }

  /** Sends what waits. What is saved meanwhile goes in another run; a `loud` one tells the user also of a failure. */
  async function sync({ loud = false } = {}): Promise<void> {
    if (running) {
      asked = loud ? 'loud' : (asked ?? 'quiet');
      return;
    }
    running = true;
    try {
      let isLoud = loud;
      do {
        asked = undefined;
        refresh();
        const files = new Set(entries.value.filter(({ refused }) => !refused).map(({ groupId }) => groupId));
        syncing.value = isLoud && files.size > 0;
        for (const groupId of files) if (store.isOwn()) await syncFile(groupId, isLoud);
        isLoud = (asked as typeof asked) === 'loud';
      } while (asked);
    } finally {
      running = false;
      syncing.value = false;
    }
  }

  return {
    entries,
    syncing,
    isOwn: store.isOwn,
    sync,
    /** False when the phone can't keep it. `former` is the number under which it waited until now. */
    put(entry: PendingEntry, former = ''): boolean {
      if (!store.put(entry)) return false;
      if (former && former !== entry.barcode) store.drop(keyOf({ ...entry, barcode: former }));
      refresh();
      return true;
    },
    drop(entry: Pick<PendingEntry, 'groupId' | 'barcode'>): void {
      store.drop(keyOf(entry));
      refresh();
    },
    find,
    /** An entry has reached the server by another way. */
    confirm(entry: PendingEntry, result: BatchScanResult): void {
      settle(entry.groupId, [entry], result);
      refresh();
      for (const { stored } of listenersOf(entry.groupId)) stored(result);
    },
    /** Returns the way to stop. */
    listen(listener: SyncListener): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

let queue: ReturnType<typeof createInboundQueue> | undefined;

/** That of whoever is signed in. */
export function inboundQueue(): ReturnType<typeof createInboundQueue> {
  if (!queue?.isOwn()) queue = createInboundQueue();
  return queue;
}
