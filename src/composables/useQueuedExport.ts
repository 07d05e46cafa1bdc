import { navigateTo, topPage } from '@/platform/pages';
import type { ResponseEnvelope } from '@/utils/request';
import { useAction } from './useAction';

/**
 * An export that the server makes by itself: tells that it was taken on and opens the export
 * records a little later, when the task stands there, unless the user has moved on.
 */
export function useQueuedExport<Args extends unknown[]>(options: {
  permission: string;
  call: (...args: Args) => Promise<ResponseEnvelope>;
  /** Milliseconds until the records open. */
  delay?: number;
}) {
  let page = topPage.value;
  const openRecords = () => topPage.value === page && navigateTo('/pages/mine/exportList');
  return useAction<Args>({
    permission: [options.permission, '导出'],
    call: (...args) => {
      page = topPage.value;
      return options.call(...args);
    },
    done: '导出任务已提交',
    refused: '导出失败',
    failed: '导出失败',
    after: () => void setTimeout(openRecords, options.delay ?? 1200),
  });
}
