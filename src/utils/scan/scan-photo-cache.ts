/**
 * Label photos on their way to the server. A scan starts the upload and goes on; whoever saves
 * the waybill later asks here for the photo's address, also on another page.
 */
import { writeLog } from '@/platform/log';
import { readStorage, removeStorage, storageKeys, writeStorage } from '@/platform/storage';
import { compactCode } from '../waybill';

interface ScanPhotoEntry {
  readonly pending?: true;
  readonly url?: string;
  /** When it was written, in milliseconds. */
  readonly ts: number;
}

const keyPrefix = 'warehouse_scan_photo:';
const lifetime = 3_600_000;
const sweepInterval = 60_000;

/** The upload started last for each code; kept after it has ended. */
const pendingScanPhotos = new Map<string, Promise<string>>();
let sweptAt = 0;

/** The stored entry; one that is too old or damaged is removed. */
function readEntry(key: string): ScanPhotoEntry | undefined {
  const text = readStorage(keyPrefix + key);
  if (!text) return undefined;
  try {
    const entry = JSON.parse(text) as ScanPhotoEntry;
    if (entry.ts && Date.now() - entry.ts <= lifetime) return entry;
  } catch {
    // Removed below.
  }
  removeStorage(keyPrefix + key);
  return undefined;
}

const writeEntry = (key: string, entry: Omit<ScanPhotoEntry, 'ts'>): void =>
  writeStorage(keyPrefix + key, JSON.stringify({ ...entry, ts: Date.now() }));

function sweep(): void {
  if (Date.now() - sweptAt < sweepInterval) return;
  sweptAt = Date.now();
  for (const key of storageKeys()) if (key.startsWith(keyPrefix)) readEntry(key.slice(keyPrefix.length));
}

/** Remembers the upload of a waybill's photo; the newest one for a code counts. Gives back the upload. */
export function registerScanPhoto(code: unknown, upload: Promise<string> = Promise.resolve('')): Promise<string> {
  const key = compactCode(code);
  if (!key) return upload;
  sweep();
  pendingScanPhotos.set(key, upload);
  writeEntry(key, { pending: true });
  void upload
    .catch(() => '')
    .then((url) => {
      if (pendingScanPhotos.get(key) !== upload) return;
      if (url) writeEntry(key, { url });
      else removeStorage(keyPrefix + key);
    });
  return upload;
}

interface WaitOptions {
  /** Milliseconds. */
  readonly timeout?: number;
  /** Between looks at an upload that an earlier run of the app began. */
  readonly interval?: number;
}

/** The address of a waybill's photo, or an empty text when there is none in time. Never rejects. */
export async function waitScanPhotoUrl(code: unknown, { timeout = 8000, interval = 400 }: WaitOptions = {}): Promise<string> {
  const key = compactCode(code);
  const upload = pendingScanPhotos.get(key);
  if (upload) return raceWithTimeout(upload, timeout);
  const deadline = Date.now() + timeout;
  let entry = readEntry(key);
  while (entry && !entry.url && Date.now() < deadline) {
    await new Promise((resolve) => setTimeout(resolve, interval));
    entry = readEntry(key);
  }
  return entry?.url ?? '';
}

function raceWithTimeout(upload: Promise<string>, timeout: number): Promise<string> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, timeout, '');
    upload.then(resolve, () => resolve('')).finally(() => clearTimeout(timer));
  });
}

export function clearScanPhoto(code: unknown): void {
  const key = compactCode(code);
  if (!key) return;
  pendingScanPhotos.delete(key);
  removeStorage(keyPrefix + key);
}

export function clearScanPhotos(codes: readonly unknown[] = []): void {
  for (const code of codes) clearScanPhoto(code);
}

/** Sets `scanPhoto` on every item whose photo's address comes in time. Gives back the list. */
export async function attachScanPhotos<Item extends { barcode?: string; scanPhoto?: string | null }>(
  items: Item[],
  { timeout = 1500 }: Pick<WaitOptions, 'timeout'> = {},
): Promise<Item[]> {
  await Promise.all(
    items.map(async (item) => {
      const url = item.barcode ? await waitScanPhotoUrl(item.barcode, { timeout }) : '';
      if (url) item.scanPhoto = url;
    }),
  );
  const count = items.filter((item) => item.scanPhoto).length;
  writeLog('log', __here__, `[扫码] 提交携带快照 ${count}/${items.length} 条`);
  return items;
}

/** A path as the file functions take it. */
export const toLocalFilePath = (path: string): string => path.replace(/^file:\/\//, '');
