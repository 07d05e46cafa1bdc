import { md5 } from '@noble/hashes/legacy.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { settings } from '@/settings';

/** Signs the few calls whose sender the server verifies. */
export const requestSigner = {
  /** Header "X-Sign": covers the parameters in the order of their names. The path is not part of it. */
  getSign(_path: string, params: Record<string, unknown>): string {
    const ordered = Object.fromEntries(Object.entries(params).sort(([a], [b]) => (a < b ? -1 : 1)));
    return bytesToHex(md5(utf8ToBytes(JSON.stringify(ordered) + settings.signingSecret))).toUpperCase();
  },
  /** Header "X-TIMESTAMP". */
  getDateTimeToString(): string {
    return String(Date.now());
  },
};
