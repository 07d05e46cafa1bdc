/**
 * What the server has not confirmed yet: kept on the phone, so that it outlives a reload, a crash
 * and a sign-out, and is sent when the server answers again. Each user has entries of their own.
 *
 *   const waiting = unsentEntries<Parcel>('collection');
 *   if (!waiting.put(parcel)) return signalWaybillRejected(storageFullText); // before any sound says "taken"
 *   …                                                                        // send, if waiting.isOwn()
 *   waiting.drop(parcel);                                                    // once the server has confirmed it
 *   onSendAgain(send);
 *
 * Entries are plain records that JSON can hold. `scope` keeps those of one file apart from another's. Several windows
 * of the app work on the same entries: each entry has a stored text of its own, so that no window writes another one's.
 */
import { shallowRef, watch, type ShallowRef } from 'vue';
import { onReturn } from '@/platform/app-state';
import { onStoredElsewhere, outlivesRun, readStorage, removeStorage, storageKeys, writeStorage } from '@/platform/storage';
import { listFrom } from './records';
import { serverAnswers } from './request';
import { getToken, getUserInfo } from './session';

/** What is kept: the beginning of its stored keys, which signing out leaves alone, and the fields that tell entries apart. */
const purposes = {
  /** Parcels registered as collected. */
  collection: { start: 'traffic_collect_pending:', fields: ['trafficOrderNo'] },
  /** Parcels with their products, taken in or changed. */
  inbound: { start: 'warehouse_inbound_pending:', fields: ['groupId', 'barcode'] },
  /** Parcels of a continuous scan that has not been written, with the goods that each of them brings. */
  continuousScan: { start: 'warehouse_continuous_scan:', fields: ['barcode'] },
  /** Goods of all parcels of such a scan: earlier versions kept them apart. */
  continuousGoods: { start: 'warehouse_continuous_goods:', fields: ['id'] },
} as const;
type Purpose = keyof typeof purposes;

export const storageFullText = '手机存储已满，未能登记，请清理后重新扫码';

export const isUnsentKey = (key: string): boolean => Object.values(purposes).some(({ start }) => key.startsWith(start));

function currentUser(): string {
  const { id, username } = getUserInfo() ?? {};
  return String(id || username || '');
}

/** Entries or their keys. */
type Named<Entry> = string | Partial<Entry>;

interface UnsentEntries<Entry> {
  /** In the order in which they came. Untouched ones stay the same objects: whoever shows them draws only what has changed. */
  readonly entries: Readonly<ShallowRef<readonly Entry[]>>;
  readonly keyOf: (entry: Partial<Entry>) => string;
  /** As it is stored at this moment: word of another window's change may still be on its way. */
  readonly find: (entry: Named<Entry>) => Entry | undefined;
  /** Adds an entry, or replaces the one of its key. False when it would not survive a restart; then it is not kept at all. */
  readonly put: (entry: Entry) => boolean;
  /** The same for many: all or none. */
  readonly putAll: (entries: readonly Entry[]) => boolean;
  readonly drop: (...entries: readonly Named<Entry>[]) => void;
  /** Another window has written it not long ago, and so is going to send it. */
  readonly isElsewhere: (entry: Entry) => boolean;
  /** Calls back when another window has added, changed or dropped an entry. Returns the way to stop. */
  readonly onElsewhere: (callback: (before: Entry | undefined, now: Entry | undefined) => void) => () => void;
  /** Whether their user is still the one who is signed in: nobody sends another's work as their own. */
  readonly isOwn: () => boolean;
}

/** Without a word for so long, a window has gone. */
const othersTime = 60_000;

const opened = new Map<string, UnsentEntries<object>>();

/** Entries of whoever is signed in now. */
export function unsentEntries<Entry extends object>(purpose: Purpose, scope = ''): UnsentEntries<Entry> {
  const { start, fields } = purposes[purpose];
  const user = currentUser();
  const storageKey = `${start}${user}${scope && `:${scope}`}`;
  const isOwn = () => Boolean(getToken()) && currentUser() === user;
  let known = opened.get(storageKey) as UnsentEntries<Entry> | undefined;
  if (!known) {
    const keyOf = (entry: Partial<Entry>) => fields.map((field) => (entry as Record<string, unknown>)[field]).join(':');
    known = { ...openEntries(storageKey, keyOf), isOwn };
    opened.set(storageKey, known as unknown as UnsentEntries<object>);
  }
  return known;
}

interface Kept<Entry> {
  readonly text: string;
  /** When it came. */
  readonly at: number;
  readonly entry: Entry;
}

function openEntries<Entry extends object>(storageKey: string, keyOf: (entry: Partial<Entry>) => string): Omit<UnsentEntries<Entry>, 'isOwn'> {
  const start = `${storageKey}/`;
  /** What is stored, so that a scan among hundreds reads and writes one text. */
  const kept = new Map<string, Kept<Entry>>();
  const entries = shallowRef<readonly Entry[]>([]);
  const elsewhere = new Map<string, number>();
  const callbacks = new Set<(before?: Entry, now?: Entry) => void>();
  let latest = 0;

  const show = () => void (entries.value = [...kept.values()].map(({ entry }) => entry));
  const nameOf = (entry: Named<Entry>): string => (typeof entry === 'string' ? entry : keyOf(entry));

  function take(key: string, text: string): Entry | undefined {
    const known = kept.get(key);
    if (text === (known?.text ?? '')) return known?.entry;
    const stored = parsed<Entry>(text);
    if (stored) kept.set(key, stored);
    else kept.delete(key);
    show();
    return stored?.entry;
  }

  function write(list: readonly Entry[]): boolean {
    const written = list.map((entry): [string, Kept<Entry>] => {
      const key = keyOf(entry);
      latest = Math.max(Date.now(), latest + 1);
      const at = kept.get(key)?.at ?? latest;
      return [key, { at, entry, text: JSON.stringify([at, entry]) }];
    });
    for (const [key, { text }] of written) writeStorage(start + key, text);
    const isStored = written.every(([key]) => outlivesRun(start + key));
    for (const [key, entry] of written) {
      const before = kept.get(key);
      if (isStored) kept.set(key, entry);
      else if (before) writeStorage(start + key, before.text);
      else removeStorage(start + key);
      elsewhere.delete(key);
    }
    show();
    return isStored;
  }

  /** Earlier versions kept all entries in one text; such a version may still run in another window. What finds no room yet stays there. */
  function takeOver(): void {
    const list = listFrom<Entry | null>(readStorage(storageKey)) ?? [];
    const added = list.filter((entry): entry is Entry => entry !== null && typeof entry === 'object' && !kept.has(keyOf(entry)));
    const left = write(added) ? [] : added.filter((entry) => !write([entry]));
    if (left.length === 0) removeStorage(storageKey);
    else writeStorage(storageKey, JSON.stringify(left));
  }

  const stored = storageKeys().flatMap((key): [string, Kept<Entry>][] => {
    const one = key.startsWith(start) && parsed<Entry>(readStorage(key));
    return one ? [[key.slice(start.length), one]] : [];
  });
  for (const [key, one] of stored.sort(([, a], [, b]) => a.at - b.at)) kept.set(key, one);
  show();
  takeOver();

  onStoredElsewhere((key, before, now) => {
    if (key === storageKey) takeOver();
    else if (key === null) {
      kept.clear();
      show();
    } else if (key.startsWith(start)) {
      const name = key.slice(start.length);
      take(name, readStorage(key));
      if (now) elsewhere.set(name, Date.now());
      else elsewhere.delete(name);
      for (const callback of callbacks) callback(parsed<Entry>(before)?.entry, parsed<Entry>(now)?.entry);
    }
  });

  return {
    entries,
    keyOf,
    find(entry) {
      const key = nameOf(entry);
      return take(key, readStorage(start + key));
    },
    put: (entry) => write([entry]),
    putAll: write,
    drop(...list) {
      for (const key of list.map(nameOf)) {
        removeStorage(start + key);
        kept.delete(key);
      }
      show();
    },
    isElsewhere: (entry) => Date.now() - (elsewhere.get(keyOf(entry)) ?? 0) < othersTime,
    onElsewhere(callback) {
      callbacks.add(callback);
      return () => callbacks.delete(callback);
    },
  };
}

/** A damaged text holds nothing that could be sent. */
function parsed<Entry extends object>(text: string): Kept<Entry> | undefined {
  const [at, entry] = listFrom<number | Entry>(text) ?? [];
  return typeof at === 'number' && entry && typeof entry === 'object' ? { at, entry, text } : undefined;
}

/** Whether whoever is signed in has left something. */
export const hasUnsent = (purpose: Purpose): boolean => unsentEntries(purpose).entries.value.length > 0;

const retryInterval = 20_000;

/**
 * Calls back whenever another try is worth it: the server answers after calls that got no reply, the phone is
 * online again or back in the user's hand, and every so often. Returns the way to stop.
 */
export function onSendAgain(send: () => void): () => void {
  const timer = setInterval(send, retryInterval);
  const stops = [onReturn(send), watch(serverAnswers, (answers) => answers && send())];
  return () => {
    clearInterval(timer);
    for (const stop of stops) stop();
  };
}
