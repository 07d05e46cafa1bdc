/** Until when a department's service runs once it has been paid for again. */
import { formatDateTime, parseDateTime } from '@/utils/format';

export const renewalDurations = [
  { value: 1, label: '1个月' },
  { value: 6, label: '半年' },
  { value: 12, label: '一年' },
  { value: 24, label: '两年' },
];

/** What has not run out goes on from its end; everything else starts now. */
function renewalBase(expireTime: string | null | undefined, now: Date): Date {
  const end = parseDateTime(expireTime);
  return end > now.getTime() ? new Date(end) : now;
}

/** The same day and time so many months later, or the last day of a month that is too short. */
function addMonthsClamped(date: Date, months: number): Date {
  const later = new Date(date);
  later.setDate(1);
  later.setMonth(later.getMonth() + months);
  const lastDay = new Date(later.getFullYear(), later.getMonth() + 1, 0).getDate();
  later.setDate(Math.min(date.getDate(), lastDay));
  return later;
}

/** As the server writes it. */
export const renewedUntil = (expireTime: string | null | undefined, months: number, now = new Date()): string =>
  formatDateTime(addMonthsClamped(renewalBase(expireTime, now), months).getTime());
