/*
 * Turns the state of an import task, as the server tells it, into what the import dialog shows:
 * running with a percentage, done with its failures, or failed with a reason. It keeps no state,
 * so it can be called afresh for every reply.
 */
import type { GoodsLibraryImportTask } from '@/api/goods-library';
import type { ImportReport } from '@/components/import/report';
import { isMissing } from '@/utils/format';

const mostFailures = 50;

/**
 * The server's own percentage wins and is held between 0 and 100, with 0 for what is not a number.
 * Otherwise 1 of 3 gives 33, and a total of 0 gives 0 instead of a division by zero.
 */
function percentOf({ percent, processed, total }: GoodsLibraryImportTask): number {
  if (!isMissing(percent)) return Math.min(100, Math.max(0, Number(percent) || 0));
  return Number(total) > 0 ? Math.round(((processed ?? 0) / total!) * 100) : 0;
}

/** What the dialog shows of a task; the server has lost one that is no longer there. */
export function importReport(task: GoodsLibraryImportTask | undefined): ImportReport {
  if (!task) return { state: 'failed', title: '导入失败', text: '导入任务状态已失效，请重新导入' };
  const { total = 0, processed = 0, success = 0, fail = 0, failures } = task;
  // Case does not matter. A missing or unknown status ends in the default branch and counts as
  // failed.
  switch (String(task.status).toUpperCase()) {
    case 'PREPARING':
    case 'RUNNING':
      return {
        state: 'running',
        title: task.step || '正在处理...',
        percent: percentOf(task),
        text: total > 0 && processed > 0 ? `已处理 ${processed} / ${total} 条` : undefined,
      };
    case 'COMPLETED':
      return {
        state: 'done',
        title: '导入完成',
        text: `共处理 ${total} 条，成功 ${success} 条，失败 ${fail} 条`,
        failures: {
          title: `失败明细（最多展示前 ${mostFailures} 条）`,
          lines: (failures ?? [])
            .slice(0, mostFailures)
            .map(({ rowNum, goodsName, barcode, reason }) =>
              [`第 ${rowNum ?? '-'} 行 · ${goodsName || '-'}`, `条码：${barcode || '-'}`, reason || '未知原因'].join('\n'),
            ),
        },
      };
    default:
      return { state: 'failed', title: '导入失败', text: task.errorMessage || '请稍后重试' };
  }
}
