import { readStorage, removeStorage, writeStorage } from '@/platform/storage';

export const storageKeyPrefix = 'quenta_admin_';

/** Records come back as records; every other value comes back as its text. Null when it can't be read. */
export function getStorageValue(key: string): unknown {
  try {
    const text = readStorage(storageKeyPrefix + key);
    return text.startsWith('{') || text.startsWith('[') ? JSON.parse(text) : text;
  } catch {
    return null;
  }
}

export function setStorageValue(key: string, value: unknown): void {
  writeStorage(storageKeyPrefix + key, typeof value === 'object' ? JSON.stringify(value) : String(value));
}

export function removeStorageValue(key: string): void {
  removeStorage(storageKeyPrefix + key);
}
