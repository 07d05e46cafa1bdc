/**
 * What the server has not confirmed yet: kept on the phone, so that it outlives a reload, a crash
 * and a sign-out, and is sent when the server answers again. Each user has entries of their own.
 *
 *   const waiting = unsentEntries<Parcel>('collection', (parcel) => parcel.trafficOrderNo);
 *   if (!waiting.put(parcel)) return signalWaybillRejected(storageFullText); // before any sound says "taken"
 *   …                                                                        // send, if waiting.isOwn()
 *   waiting.drop(parcel.trafficOrderNo);                                     // once the server has confirmed it
 *   onSendAgain(send);
 *
 * Entries are plain records that JSON can hold. `scope` keeps those of one file apart from another's.
 */
import { watch } from 'vue';
import { onReturn } from '@/platform/app-state';
import { outlivesRun, readStorage, removeStorage, writeStorage } from '@/platform/storage';
import { serverAnswers } from './request';
import { getToken, getUserInfo } from './session';

/** What is kept, and the beginning of its stored keys. Signing out empties all others. */
const purposes = {
  /** Parcels registered as collected. */
  collection: 'traffic_collect_pending:',
  /** Parcels with their products, taken in or changed. */
  inbound: 'warehouse_inbound_pending:',
  /** Parcels of a continuous scan that has not been written, and the goods that each of them brings. */
  continuousScan: 'warehouse_continuous_scan:',
  continuousGoods: 'warehouse_continuous_goods:',
} as const;

export const storageFullText = '手机存储已满，未能登记，请清理后重新扫码';

export const isUnsentKey = (key: string): boolean => Object.values(purposes).some((start) => key.startsWith(start));

function currentUser(): string {
  const { id, username } = getUserInfo() ?? {};
  return String(id || username || '');
}

interface UnsentEntries<Entry> {
  /** In the order in which they came. */
  readonly list: () => readonly Entry[];
  /** Adds an entry, or replaces the one of its key. False when it would not survive a restart; then it is not kept at all. */
  readonly put: (entry: Entry) => boolean;
  /** The same for many: all or none. */
  readonly putAll: (entries: readonly Entry[]) => boolean;
  readonly drop: (...keys: readonly string[]) => void;
  /** Whether their user is still the one who is signed in: nobody sends another's work as their own. */
  readonly isOwn: () => boolean;
}

/** Entries of whoever is signed in now. Other windows of the app work on the same ones. */
export function unsentEntries<Entry extends object>(
  purpose: keyof typeof purposes,
  keyOf: (entry: Entry) => string,
  scope = '',
): UnsentEntries<Entry> {
  const user = currentUser();
  const storageKey = `${purposes[purpose]}${user}${scope && `:${scope}`}`;
  let text = '';
  let entries: readonly Entry[] = [];

  function list(): readonly Entry[] {
    const stored = readStorage(storageKey);
    if (stored !== text) [text, entries] = [stored, parsed(stored)];
    return entries;
  }

  function store(next: string): boolean {
    if (next) writeStorage(storageKey, next);
    else removeStorage(storageKey);
    return outlivesRun(storageKey);
  }

  function write(next: readonly Entry[]): boolean {
    const nextText = next.length > 0 ? JSON.stringify(next) : '';
    const stored = store(nextText);
    // Untouched entries stay the same objects: whoever shows them draws only what has changed.
    if (stored) [text, entries] = [nextText, next];
    else store(text);
    return stored;
  }

  function putAll(changed: readonly Entry[]): boolean {
    const all = new Map([...list(), ...changed].map((entry) => [keyOf(entry), entry]));
    return write([...all.values()]);
  }

  return {
    list,
    put: (entry) => putAll([entry]),
    putAll,
    drop(...keys) {
      const doomed = new Set(keys);
      const kept = list().filter((entry) => !doomed.has(keyOf(entry)));
      if (kept.length < entries.length) write(kept);
    },
    isOwn: () => Boolean(getToken()) && currentUser() === user,
  };
}

/** A damaged text holds nothing that could be sent. */
function parsed<Entry>(text: string): readonly Entry[] {
  try {
    const list = JSON.parse(text || '[]') as unknown;
    return Array.isArray(list) ? list.filter((entry) => entry !== null && typeof entry === 'object') : [];
  } catch {
    return [];
  }
}

/** Whether whoever is signed in has left something. */
export const hasUnsent = (purpose: keyof typeof purposes): boolean => unsentEntries(purpose, String).list().length > 0;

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
