/**
 * Collected parcels on their way to the server. The user scans on; each number is on the phone first and leaves it
 * only when the server has it, whatever page is open by then. `start.ts` tells when another try is worth it.
 */
import { currentDateTimeText } from '@/utils/format';
import { serverAnswers, type ResponseEnvelope } from '@/utils/request';
import { waitScanPhotoUrl } from '@/utils/scan/scan-photo-cache';
import { unsentEntries } from '@/utils/unsent';
import { registerCollected, type CollectOutcome } from './calls';

export interface CollectQueueEntry {
  readonly trafficOrderNo: string;
  readonly remark: string;
  /** The camera took a photo of the label, which is uploaded on its own. */
  readonly waitPhoto: boolean;
  /** Tries that got no reply. */
  readonly attempts: number;
  readonly collectTime: string;
  /** Stands aside: after a refusal until the user asks for another try, else until the server answers again. */
  readonly failed: boolean;
  readonly refused?: boolean;
  readonly lastError: string;
}

/** What the open page tells the user. */
interface Listener {
  readonly saved: (entry: CollectQueueEntry, outcome: CollectOutcome) => void;
  readonly refused: (reply: ResponseEnvelope) => void;
  /** The last try of a row got no reply. */
  readonly stuck: () => void;
  /** Another window has sent or dropped it. */
  readonly gone: (entry: CollectQueueEntry) => void;
}

const mostSaves = 2;
const mostAttempts = 3;
const retryDelay = 1200;
const photoTime = 2500;

function createCollectQueue() {
  const store = unsentEntries<CollectQueueEntry>('collection');
  const { entries } = store;
  const listeners = new Set<Listener>();
  const saving = new Set<string>();
  /** Earliest time of the next try. */
  const dueAt = new Map<string, number>();
  /** Stood aside and may try once more. */
  const released = new Set<string>();
  /** Their photos may still be on their way; those of an earlier run have come or never will. */
  const photographed = new Set<string>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let ended = false;

  const tell = (message: (listener: Listener) => void) => listeners.forEach(message);

  function change(no: string, changes: Partial<CollectQueueEntry>): void {
    const entry = store.find(no);
    if (entry) store.put({ ...entry, ...changes });
  }

  function pump(): void {
    clearTimeout(timer);
    if (ended || !store.isOwn()) return;
    let next = Infinity;
    for (const entry of entries.value) {
      const { trafficOrderNo: no, failed } = entry;
      if (saving.has(no) || store.isElsewhere(entry) || (failed && !released.has(no))) continue;
      const due = failed ? 0 : (dueAt.get(no) ?? 0);
      if (due > Date.now()) next = Math.min(next, due);
      else if (saving.size < mostSaves) void save(entry);
      else return;
    }
    if (next < Infinity) timer = setTimeout(pump, next - Date.now());
  }

  async function save(entry: CollectQueueEntry): Promise<void> {
    const { trafficOrderNo, remark, waitPhoto, failed } = entry;
    saving.add(trafficOrderNo);
    try {
      const timeout = photographed.has(trafficOrderNo) ? photoTime : 0;
      const collectSnapshot = waitPhoto ? await waitScanPhotoUrl(trafficOrderNo, { timeout }) : '';
      // Another user may have signed in meanwhile, or another window may have sent it.
      if (!store.isOwn() || !store.find(trafficOrderNo)) return;
      const silentError = failed || listeners.size === 0;
      const reply = await registerCollected({ trafficOrderNo, collectSnapshot, remark }, { silentError });
      if (reply.success || reply.result?.alreadyCollected) {
        store.drop(trafficOrderNo);
        tell((listener) => listener.saved(entry, reply.result ?? {}));
      } else if (reply.success === false) {
        change(trafficOrderNo, { failed: true, refused: true, lastError: reply.message || '保存失败' });
        tell((listener) => listener.refused(reply));
      } else throw new Error(reply.message);
    } catch (error) {
      if (!failed) miss(entry, error as Error);
    } finally {
      saving.delete(trafficOrderNo);
      released.delete(trafficOrderNo);
      pump();
    }
  }

  function miss({ trafficOrderNo, attempts: before }: CollectQueueEntry, error: Error): void {
    const attempts = before + 1;
    const failed = attempts >= mostAttempts;
    dueAt.set(trafficOrderNo, Date.now() + retryDelay * attempts);
    change(trafficOrderNo, { attempts, failed, lastError: error.message || '保存失败' });
    if (failed) tell((listener) => listener.stuck());
  }

  const stopListening = store.onElsewhere((before, now) => before && !now && tell((listener) => listener.gone(before)));
  pump();

  return {
    /** In the order in which they were scanned. */
    entries,
    isOwn: store.isOwn,
    isSaving: (no: string): boolean => saving.has(no),
    /** False when the phone can't keep it: then it is not registered at all. */
    add(trafficOrderNo: string, waitPhoto: boolean): boolean {
      const fresh = { remark: '', attempts: 0, failed: false, lastError: '' };
      dueAt.delete(trafficOrderNo);
      if (!store.put({ trafficOrderNo, waitPhoto, collectTime: currentDateTimeText(), ...fresh })) return false;
      if (waitPhoto) photographed.add(trafficOrderNo);
      pump();
      return true;
    },
    /** At the user's wish: counts from the beginning. */
    retry(no: string): void {
      dueAt.delete(no);
      change(no, { failed: false, refused: false, attempts: 0, lastError: '' });
      pump();
    },
    /** What got no reply tries again: all of it, or a scout while the server is silent. */
    resume(): void {
      const aside = entries.value.filter(({ failed, refused }) => failed && !refused);
      for (const { trafficOrderNo } of serverAnswers.value ? aside : aside.slice(0, 1)) released.add(trafficOrderNo);
      pump();
    },
    drop(no: string): void {
      store.drop(no);
      pump();
    },
    /** Another queue has taken over what is left. */
    end(): void {
      ended = true;
      stopListening();
      clearTimeout(timer);
    },
    /** Returns the way to stop. */
    listen(listener: Listener): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

let queue: ReturnType<typeof createCollectQueue> | undefined;

/** That of whoever is signed in. */
export function collectQueue(): ReturnType<typeof createCollectQueue> {
  if (!queue?.isOwn()) {
    queue?.end();
    queue = createCollectQueue();
  }
  return queue;
}
