/**
 * Exports that the server makes by itself: the user is told that it was taken on, and the export
 * records open a little later, when the task stands there.
 */
import { isInDialog } from '@/platform/focus';
import { navigateTo, topPage } from '@/platform/pages';
import { lostPayout } from '@/utils/payout';
import type { ResponseEnvelope } from '@/utils/request';
import { useAction } from './useAction';

/** Milliseconds. */
const doubleTap = 400;

export const exportTexts = { done: '导出任务已提交', doneDuration: 2000, refused: '导出失败' } as const;

/** Unless the user has moved on, to another page or into a dialog. That of the export itself may stay. */
export function openExportRecords(delay = 1200, page = topPage.value): void {
  const fromDialog = isInDialog();
  setTimeout(() => topPage.value === page && (fromDialog || !isInDialog()) && navigateTo('/pages/mine/exportList'), delay);
}

export function useQueuedExport<Args extends unknown[]>(options: {
  /** Absent: everybody may. */
  permission?: string;
  call: (...args: Args) => Promise<ResponseEnvelope>;
  /** Told when no good reply came. */
  failed?: string;
  /** Money is paid by it. */
  payout?: boolean;
  /** The server's own message comes before the usual one. */
  doneByServer?: boolean;
  /** Milliseconds until the records open. */
  delay?: number;
}) {
  let page = topPage.value;
  let sentAt = -Infinity;
  /** When the last one was sent that the server has taken on. */
  let takenAt = -Infinity;
  return useAction<Args>({
    ...exportTexts,
    permission: options.permission ? [options.permission, '导出'] : undefined,
    // A quick server is done between the two taps of a double tap, and the second one would make another file.
    check: () => (performance.now() - takenAt < doubleTap ? '' : undefined),
    call: (...args) => {
      sentAt = performance.now();
      page = topPage.value;
      return options.call(...args);
    },
    doneByServer: options.doneByServer,
    failed: options.failed ?? '导出失败',
    ...(options.payout && lostPayout),
    after() {
      takenAt = sentAt;
      openExportRecords(options.delay, page);
    },
  });
}
