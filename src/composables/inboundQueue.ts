/**
 * Pending parcels on their way to the server, whatever page is open. They stay on the phone until it has confirmed
 * them; `start.ts` tells when another try is worth it.
 */
import { shallowRef } from 'vue';
import { layParcelChanges, type WrittenParcel } from '@/api/parcel-changes';
import { buildRecordLines, contentText, picturesText } from '@/api/record-lines';
import { isSettleLocked, settleLockedText } from '@/api/record-relations';
import { numberIfExact } from '@/api/values';
import {
  batchScanBarcodes,
  findBarcodes,
  getBarcodeDetail,
  sumOfBatchScans,
  type BatchScanResult,
  type SchemeSnapshot,
  type WarehouseBarcode,
  type WarehouseBarcodeItem,
  type WarehouseRecord,
} from '@/api/warehouse';
import { inTurn } from '@/platform/turns';
import { sendInParts } from '@/utils/in-parts';
import { isFlagOn } from '@/utils/format';
import { nonNegative } from '@/utils/numbers';
import { asText } from '@/utils/records';
import type { CallOptions, ResponseEnvelope } from '@/utils/request';
import { attachScanPhotos, clearScanPhotos } from '@/utils/scan/scan-photo-cache';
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
  /** What a changed record held as its user began: the rest stays as it stands when this is sent. */
  readonly opened?: WrittenParcel;
  /** Pieces that the stored record has. */
  readonly storedCount: number;
  readonly details: readonly WarehouseBarcodeItem[];
  /** Present where parcels hold goods of the library. */
  readonly schemeSnapshots?: readonly SchemeSnapshot[];
  readonly scanPhoto?: string | null;
  readonly matchStatus: number;
  readonly firstScanTime: string;
  readonly lastScanTime: string;
  /** Why the server did not take it; the user has to change or drop it. */
  readonly refused?: string;
  /** The record that the file holds under its number: saved once more, the entry takes its place. */
  readonly replaces?: string;
  /** When the server said that the file doesn't hold the number. */
  readonly freeSince?: number;
  /** Each content that it had before: the server may have got it, and no word of that came back. */
  readonly earlier?: readonly string[];
}

export const isRenamed = ({ id, barcode, originalBarcode }: PendingEntry): boolean => Boolean(id && originalBarcode && originalBarcode !== barcode);

export const piecesIn = (details: readonly WarehouseBarcodeItem[]): number => details.reduce((sum, { count }) => sum + nonNegative(count), 0);

/** What the problems of its goods make of a parcel. */
const problemsOf = (details: readonly WarehouseBarcodeItem[]) => ({
  shortageCount: details.reduce((sum, { shortageCount }) => sum + nonNegative(shortageCount), 0),
  shortageEvidence: details.map(({ shortageEvidence }) => picturesText(shortageEvidence)).filter(Boolean).join(','),
  isProblem: details.some(({ isProblem }) => isFlagOn(isProblem)) ? 1 : 0,
  // Servers trim it; a difference would count as noted of the whole.
  remark: details.flatMap(({ remark }) => remark?.trim() || []).join('；'),
});

/** The same of a stored one: what that says of itself, and not of its goods, stays. */
function problemsOver(record: WarehouseRecord, details: readonly WarehouseBarcodeItem[]): ReturnType<typeof problemsOf> {
  const [whole, before] = [problemsOf([record]), problemsOf(record.items ?? [])];
  const own = Object.entries(whole).filter(([key, value]) => value !== before[key as keyof typeof before]);
  return { ...problemsOf(details), ...Object.fromEntries(own) };
}

function toBatchItem(entry: PendingEntry): WarehouseBarcode {
  const { barcode, details, schemeSnapshots, scanPhoto } = entry;
  const waybill = {
    barcode,
    id: entry.id ? numberIfExact(entry.id) : null,
    originalBarcode: entry.id ? entry.originalBarcode : '',
    userId: entry.userId ? numberIfExact(entry.userId) : null,
    count: piecesIn(details),
    details,
  };
  if (schemeSnapshots) return { ...waybill, scanPhoto, schemeSnapshots };
  const { firstScanTime, lastScanTime } = entry;
  return { ...waybill, ...problemsOf(details), firstScanTime, lastScanTime };
}

/** What is going to lie under a number. */
type Parcel = Pick<PendingEntry, 'barcode' | 'details' | 'schemeSnapshots' | 'earlier'>;

const isLibrary = ({ schemeSnapshots }: Pick<Parcel, 'schemeSnapshots'>): boolean => Boolean(schemeSnapshots);
const setsIn = (snapshots?: readonly SchemeSnapshot[] | null): string[] => (snapshots ?? []).map(({ goodsId }) => asText(goodsId)).sort();
/** Goods, notes, and the sets that were made of the goods. */
const contentOf = (items: unknown, schemeSnapshots?: readonly SchemeSnapshot[]): string =>
  [contentText(items, Boolean(schemeSnapshots)), ...setsIn(schemeSnapshots)].join(' ');

type StoredContent = Pick<WarehouseRecord, 'items' | 'schemeSnapshots'>;

const storedContentOf = (parcel: Parcel, { items, schemeSnapshots }: StoredContent): string => contentOf(items, parcel.schemeSnapshots && (schemeSnapshots ?? []));

/** The stored record is what this phone has sent before, without an answer. */
const isSentBefore = (parcel: Parcel, record: StoredContent): boolean => Boolean(parcel.earlier?.includes(storedContentOf(parcel, record)));

/** It came in without a word, and a bill has been made of it since: nothing is left to be written. */
export const isBilledAsSent = (parcel: Parcel, record: WarehouseRecord): boolean =>
  isSettleLocked(record) && contentOf(parcel.details, parcel.schemeSnapshots) === storedContentOf(parcel, record);

/** The stored record is what this phone has sent, or the same. */
export const isFrom = (parcel: Parcel, record: StoredContent): boolean =>
  contentText(parcel.details, isLibrary(parcel)) === contentText(record.items, isLibrary(parcel)) || isSentBefore(parcel, record);

/** The stored goods have been made into other sets since: written as they came, these would be gone. */
const undoesSets = (parcel: Parcel, record: StoredContent): boolean =>
  !isSentBefore(parcel, record) && setsIn(record.schemeSnapshots).some((goodsId) => !setsIn(parcel.schemeSnapshots).includes(goodsId));

/**
 * What the file holds under the numbers of new parcels: the same goods, or others, which they would replace, unless a
 * bill holds them. Whoever writes parcels without an id asks here first. Rejects when there is no answer.
 */
export async function findStored<Written extends Parcel>(groupId: string, parcels: readonly Written[]): Promise<Record<'same' | 'replaced', Map<Written, WarehouseRecord>>> {
  const records = parcels.length > 0 ? await findBarcodes(groupId, parcels.map(({ barcode }) => barcode)) : [];
  const stored = new Map(records.map((record) => [compactCode(record.barcode), record]));
  const found = { same: new Map<Written, WarehouseRecord>(), replaced: new Map<Written, WarehouseRecord>() };
  for (const parcel of parcels) {
    const record = stored.get(compactCode(parcel.barcode));
    if (record) found[isFrom(parcel, record) && !undoesSets(parcel, record) && !isSettleLocked(record) ? 'same' : 'replaced'].set(parcel, record);
  }
  return found;
}

/** A new parcel as it is written where the file holds the same goods: what was noted of the whole stays. */
export const overSame = (parcel: WarehouseBarcode, record?: WarehouseRecord): WarehouseBarcode => (record ? { ...parcel, ...problemsOver(record, parcel.details) } : parcel);

/** What the user learns before a stored record is replaced. */
export function replacedText(record: WarehouseRecord, library: boolean): string {
  const goods = buildRecordLines(record, { library }).map(({ goodsName, count }) => `${goodsName} × ${count}`);
  return `当前文件中已有该物流单（${goods.join('、') || '无商品'}）`;
}

/** An entry as it is to be written, a changed record over what that holds by now; or why it can't be. Rejects when there is no answer. */
async function itemFor(entry: PendingEntry, same?: WarehouseRecord): Promise<WarehouseBarcode | string> {
  const { id, opened, originalBarcode } = entry;
  if (!id || !opened) return overSame(toBatchItem(entry), same);
  const { success, message, result } = await getBarcodeDetail(id, inQuiet);
  if (!success || !result?.barcode) return message || '加载物流单失败';
  const { barcode, items, schemeSnapshots } = result;
  const record = { ...barcode, items, schemeSnapshots };
  // What this phone has sent without an answer gives way whole.
  const laid = isSentBefore(entry, record)
    ? entry
    : { ...entry, ...layParcelChanges(entry, opened, record), originalBarcode: originalBarcode && compactCode(record.barcode) };
  return { ...toBatchItem(laid), ...problemsOver(record, laid.details) };
}

/** A new parcel whose number is taken waits for the user. */
function besideStored(entry: PendingEntry, record: WarehouseRecord): PendingEntry {
  if (isSettleLocked(record)) return { ...entry, refused: settleLockedText };
  const refused = `${replacedText(record, isLibrary(entry))}，再次保存会替换其内容`;
  return { ...entry, refused, replaces: String(record.id), storedCount: nonNegative(record.count) };
}

/** What an open page tells the user of its file. */
export interface SyncListener {
  readonly groupId: string;
  readonly stored: (result: BatchScanResult) => void;
  readonly refused: (message: string) => void;
  readonly unreachable: () => void;
  /** Another window has sent or dropped entries. */
  readonly changedElsewhere: () => void;
}

interface Outcome {
  readonly stored: BatchScanResult[];
  readonly refusals: string[];
}

const inQuiet: CallOptions = { loading: false, silentError: true, timeout: 120_000 };
/** Windows that write the same parcel at the same time: its older content could be the last to arrive. */
export const inboundTurn = 'inbound';
/** So long a number that was free is not asked for again: enough to save at once. Whoever counts may be overtaken by a colleague. */
const freeFor = 10_000;

function createInboundQueue() {
  const store = unsentEntries<PendingEntry>('inbound');
  const { entries, keyOf } = store;
  const listeners = new Set<SyncListener>();
  /** Keys of those that their pages send. */
  const held = new Set<string>();
  /** A sync that the user waits for. */
  const syncing = shallowRef(false);
  let running = false;
  let asked: 'quiet' | 'loud' | undefined;

  const listenersOf = (groupId: string) => [...listeners].filter((one) => one.groupId === groupId);
  const find = (groupId: string, barcode: string) => store.find({ groupId, barcode });

  const textOf = (entry?: PendingEntry): string => JSON.stringify({ ...entry, earlier: undefined });
  /** Those that nobody has saved again while they were on their way, here or in another window. */
  const unchanged = (sent: readonly PendingEntry[]): PendingEntry[] =>
    sent.filter((entry) => {
      const now = store.find(entry);
      return now === entry || textOf(now) === textOf(entry);
    });

  /** They wait for the user, as `aside` gives them. A refused change of number goes back to the number that the record has, unless another entry stands there. */
  function putAside(sent: readonly PendingEntry[], aside: (entry: PendingEntry) => PendingEntry): void {
    const entries = unchanged(sent);
    if (entries.length === 0) return;
    const isBack = (entry: PendingEntry) => isRenamed(entry) && !find(entry.groupId, entry.originalBarcode);
    const back = entries.filter(isBack);
    const kept = store.putAll(entries.map((entry) => ({ ...aside(entry), ...(back.includes(entry) && { barcode: entry.originalBarcode }) })));
    if (kept) store.drop(...back);
  }

  /** Skipped parcels are told by the page of their file; while none is open they wait there for the user. */
  function settle(groupId: string, sent: readonly PendingEntry[], result: BatchScanResult): BatchScanResult {
    clearScanPhotos(sent.map(({ barcode }) => barcode));
    const skipped = new Set([...(result.conflictBarcodes ?? []), ...(result.permissionConflictBarcodes ?? [])].map(compactCode));
    const isLeft = ({ barcode }: PendingEntry) => skipped.has(barcode) && listenersOf(groupId).length === 0;
    store.drop(...unchanged(sent).filter((entry) => !isLeft(entry)));
    putAside(sent.filter(isLeft), (entry) => ({ ...entry, refused: '已在部门其它文件中入库，或由其他账号创建' }));
    return result;
  }

  /** New parcels whose number the file holds, as they wait for the user; those that are done; and the records that hold the same goods. */
  async function findTaken(groupId: string, entries: readonly PendingEntry[]) {
    const unsure = entries.filter(({ id, freeSince = 0 }) => !id && Date.now() - freeSince > freeFor);
    const { same, replaced } = await findStored(groupId, unsure);
    const arrived = [...replaced].flatMap(([entry, record]) => (isBilledAsSent(entry, record) ? [entry] : []));
    for (const entry of arrived) replaced.delete(entry);
    return { same, arrived, aside: new Map([...replaced].map(([entry, record]) => [entry, besideStored(entry, record)])) };
  }

  /** One request for all; what is refused goes in ever smaller parts, so that one bad parcel holds up no other. Rejects when nobody answers. */
  async function send(groupId: string, entries: readonly PendingEntry[], { stored, refusals }: Outcome, options?: CallOptions): Promise<void> {
    const { same, arrived, aside } = await findTaken(groupId, entries);
    if (arrived.length > 0) stored.push(settle(groupId, arrived, { repeatCount: arrived.length }));
    const items = new Map<PendingEntry, WarehouseBarcode>();
    await Promise.all(
      entries.filter((entry) => !aside.has(entry) && !arrived.includes(entry)).map(async (entry) => {
        const item = await itemFor(entry, same.get(entry));
        if (typeof item === 'string') aside.set(entry, { ...entry, refused: item });
        else items.set(entry, item);
      }),
    );
    putAside([...aside.keys()], (entry) => aside.get(entry)!);
    refusals.push(...[...aside.values()].map(({ refused = '' }) => refused));
    const sent = entries.filter((entry) => items.has(entry));
    await attachScanPhotos([...items.values()].filter(({ scanPhoto }) => !scanPhoto));
    // Another user may have signed in meanwhile.
    if (sent.length === 0 || !store.isOwn()) return;
    const refused = await sendInParts(sent, async (part) => {
      const reply = await batchScanBarcodes(groupId, part.map((entry) => items.get(entry)!), options);
      if (!reply.success) return reply.message || '同步失败';
      stored.push(settle(groupId, part, reply.result ?? {}));
      return '';
    });
    putAside([...refused.keys()], (entry) => ({ ...entry, refused: refused.get(entry) }));
    refusals.push(...refused.values());
  }

  /** All that goes by itself. */
  const waiting = () => entries.value.filter((entry) => !entry.refused && !held.has(keyOf(entry)) && !store.isElsewhere(entry));

  async function syncFile(groupId: string, loud: boolean): Promise<void> {
    const outcome: Outcome = { stored: [], refusals: [] };
    const { stored, refusals } = outcome;
    // Another window may have sent some of them while this one waited for its turn.
    const left = unchanged(waiting().filter((entry) => entry.groupId === groupId));
    const isAnswered = await send(groupId, left, outcome, loud ? undefined : inQuiet).then(() => true, () => false);
    for (const listener of listenersOf(groupId)) {
      if (stored.length > 0) listener.stored(sumOfBatchScans(stored));
      if (refusals.length > 0) listener.refused(refusals.at(-1)!);
      if (!isAnswered && loud) listener.unreachable();
    }
  }

  async function syncFiles(isLoud: boolean): Promise<void> {
    const files = new Set(waiting().map(({ groupId }) => groupId));
    syncing.value = isLoud && files.size > 0;
    for (const groupId of files) if (store.isOwn()) await syncFile(groupId, isLoud);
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
        if (waiting().length > 0) await inTurn(inboundTurn, () => syncFiles(isLoud));
        isLoud = (asked as typeof asked) === 'loud';
      } while (asked);
    } finally {
      running = false;
      syncing.value = false;
    }
  }

  /** False when the phone can't keep it. `former` is the number under which it waited until now. */
  function put(entry: PendingEntry, former = entry.barcode): boolean {
    const before = find(entry.groupId, former);
    const earlier = before && [...new Set([...(before.earlier ?? []), contentOf(before.details, before.schemeSnapshots)])];
    if (!store.put({ ...entry, earlier })) return false;
    if (former !== entry.barcode) store.drop({ ...entry, barcode: former });
    return true;
  }

  function drop(entry: Pick<PendingEntry, 'groupId' | 'barcode'>): void {
    held.delete(keyOf(entry));
    store.drop(entry);
  }

  store.onElsewhere((before, now) => {
    if (before && !now) for (const { changedElsewhere } of listenersOf(before.groupId)) changedElsewhere();
  });

  return {
    entries,
    syncing,
    isOwn: store.isOwn,
    sync,
    put,
    drop,
    find,
    /**
     * Sends an entry for the page that waits for the answer. It is on the phone first, and left alone until the page has
     * done with it, confirmed or released it. What is refused stays only if it waited here before: the page still shows it.
     * A new parcel whose number the file holds is not sent: it comes back as `taken`, and stays until the user has decided.
     */
    async write(entry: PendingEntry): Promise<ResponseEnvelope<BatchScanResult> & { sent: PendingEntry; taken?: PendingEntry }> {
      const isKnown = Boolean(find(entry.groupId, entry.barcode));
      held.add(keyOf(entry));
      // Without room for it, what waited here until now must not follow it.
      if (!put(entry)) store.drop(entry);
      const sent = find(entry.groupId, entry.barcode) ?? entry;
      let taken: PendingEntry | undefined;
      const send = async (): Promise<ResponseEnvelope<BatchScanResult>> => {
        const { same, arrived, aside } = await findTaken(entry.groupId, [sent]);
        if (arrived.length > 0) return { success: true, result: { repeatCount: 1 } };
        taken = aside.get(sent);
        const item = taken?.refused ?? (await itemFor(sent, same.get(sent)));
        return typeof item === 'string' ? { success: false, message: item } : batchScanBarcodes(entry.groupId, [item]);
      };
      const reply = await (isKnown ? inTurn(inboundTurn, send) : send());
      held.delete(keyOf(entry));
      if (!reply.success && unchanged([sent]).length > 0) {
        if (isKnown || taken?.replaces) put({ ...entry, ...taken, refused: reply.message || '保存失败' });
        else drop(entry);
      }
      return { ...reply, sent, taken };
    },
    /** The record that a new parcel has become, though no word of that came back. Rejects when there is no answer. */
    async findArrived({ groupId, barcode, userId, details, schemeSnapshots, earlier }: PendingEntry): Promise<Pick<PendingEntry, 'id' | 'originalBarcode' | 'opened'> | undefined> {
      const [record] = await findBarcodes(groupId, [barcode]);
      if (!record || !isFrom({ barcode, details, schemeSnapshots, earlier }, record)) return undefined;
      return { id: String(record.id), originalBarcode: barcode, opened: { barcode, userId, details, schemeSnapshots } };
    },
    /** The server has what was sent. What another window has saved anew meanwhile is still to come. */
    done: (sent: PendingEntry): void => store.drop(...unchanged([sent])),
    /** The page has got no answer, and doesn't wait any more. False when the phone could not keep the entry. */
    release(entry: PendingEntry): boolean {
      const isKept = Boolean(find(entry.groupId, entry.barcode));
      held.delete(keyOf(entry));
      void sync();
      return isKept;
    },
    /** An entry has reached the server by another way. */
    confirm(entry: PendingEntry, result: BatchScanResult): void {
      settle(entry.groupId, [entry], result);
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
