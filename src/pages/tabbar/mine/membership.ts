/** How long an account has existed, and how long it still runs. */
import { parseDateTime } from '@/utils/format';

const day = 86_400_000;

/** The day of joining counts as the first. */
export function memberDays(created: string | undefined, now = Date.now()): string {
  const since = now - parseDateTime(created);
  if (Number.isNaN(since)) return '-';
  return `${since < 0 ? 0 : Math.floor(since / day) + 1} 天`;
}

interface ExpiryStatus {
  readonly text: string;
  readonly tone: 'red' | 'amber' | 'green';
}

export function expiryStatus(expireTime: string | undefined, now = Date.now()): ExpiryStatus | undefined {
  const left = parseDateTime(expireTime) - now;
  if (Number.isNaN(left)) return undefined;
  if (left <= 0) return { text: '已过期', tone: 'red' };
  if (left < 30 * day) return { text: '即将到期', tone: 'amber' };
  return { text: '正常', tone: 'green' };
}
