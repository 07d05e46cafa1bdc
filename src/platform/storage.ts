/**
 * Synchronous key-value storage of texts. Where the browser refuses (storage full, switched
 * off or unreadable), values live for this run, so that the app goes on working.
 */
const unsaved = new Map<string, string>();

/** The stored text, or an empty text when there is none. */
export function readStorage(key: string): string {
  return unsaved.get(key) ?? attempt(() => localStorage.getItem(key)) ?? '';
}

export function writeStorage(key: string, value: string): void {
  unsaved.set(key, value);
  attempt(() => {
    localStorage.setItem(key, value);
    unsaved.delete(key);
  });
}

/** False while the key's value lives for this run only. */
export const outlivesRun = (key: string): boolean => !unsaved.has(key);

export function removeStorage(key: string): void {
  unsaved.delete(key);
  attempt(() => localStorage.removeItem(key));
}

export const storageKeys = (): string[] => [...unsaved.keys(), ...(attempt(() => Object.keys(localStorage)) ?? [])];

/** Empties the storage but for what `keep` names. */
export function clearStorage(keep: (key: string) => boolean = () => false): void {
  for (const key of storageKeys()) if (!keep(key)) removeStorage(key);
}

/**
 * Calls back when another window of the app writes or removes a text, or empties the storage: then there is no key.
 * Returns the way to stop.
 */
export function onStoredElsewhere(callback: (key: string | null, before: string, now: string) => void): () => void {
  const listener = ({ key, oldValue, newValue }: StorageEvent) => callback(key, oldValue ?? '', newValue ?? '');
  window.addEventListener('storage', listener);
  return () => window.removeEventListener('storage', listener);
}

function attempt<T>(access: () => T): T | undefined {
  try {
    return access();
  } catch {
    return undefined;
  }
}
