import { navigateTo } from '@/platform/pages';
import type { ResponseEnvelope } from '@/utils/request';
import { useAction } from './useAction';

/**
 * An export that the server makes by itself: tells that it was taken on and opens the export
 * records a little later, when the task stands there. It runs also if the user has moved on.
 */
export function useQueuedExport<Args extends unknown[]>(options: {
  permission?: string;
  call: (...args: Args) => Promise<ResponseEnvelope>;
  /** Milliseconds until the records open. */
  delay?: number;
}) {
  return useAction<Args>({
    permission: options.permission,
    noPermission: '暂无导出权限',
    call: options.call,
    done: '导出任务已提交',
    refused: '导出失败',
    failed: '导出失败',
    after: () => void setTimeout(() => navigateTo('/pages/mine/exportList'), options.delay ?? 1200),
  });
}
