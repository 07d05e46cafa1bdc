/** What the server tells of an import, as the user reads it. */
import type { BatchScanResult } from '@/api/warehouse';
import type { Figure, Id } from '@/api/values';
import type { ImportReport } from '@/components/import/report';
import { nonNegative } from '@/utils/numbers';

/**
 * Either part may be missing; the report then shows a dash in its place.
 */
interface ImportFailure {
  readonly barcode?: string;
  readonly reason?: string;
}

export interface ImportTask {
  taskId?: Id;
  /** 0 runs, 1 is over, 2 has failed. */
  status?: Figure;
  totalCount?: Figure;
  processedCount?: Figure;
  successCount?: Figure;
  failureCount?: Figure;
  duplicateCount?: Figure;
  overwrittenCount?: Figure;
  mergedSchemeCount?: Figure;
  createdGoodsCount?: Figure;
  failures?: ImportFailure[];
  message?: string;
}

/**
 * Describes a task that is still running. The server's own message is the title if there is one,
 * and the counts go through nonNegative, as any of them may be absent.
 */
export function progressReport(task: ImportTask): ImportReport {
  // The names are matched to the counts by place, so both lists must keep the same order.
  const [processed, total, success, failure, duplicate] = [
    task.processedCount,
    task.totalCount,
    task.successCount,
    task.failureCount,
    task.duplicateCount,
  ].map(nonNegative);
  return {
    state: 'running',
    title: task.message || '正在导入…',
    text: `已处理 ${processed}/${total} · 成功 ${success} · 失败 ${failure} · 重复 ${duplicate}`,
  };
}

/**
 * Limits only the list; the counts in the title still cover all failures.
 */
const mostFailures = 20;

/**
 * The first group is told even at 0, the others only above it. One new and one conflicting parcel
 * give "新增 1 条，更新 0 条，其它文件已存在 1 条".
 */
function summary(always: readonly string[], others: readonly [before: string, count: unknown, unit: string][], failures: readonly ImportFailure[]): ImportReport {
  const further = others.filter(([, count]) => nonNegative(count) > 0).map(([before, count, unit]) => `${before} ${nonNegative(count)} ${unit}`);
  // Two lines of text for each failure, the number first and the reason below it.
  const lines = failures.slice(0, mostFailures).map(({ barcode, reason }) => `${barcode || '-'}\n${reason || '-'}`);
  return { state: 'done', title: [...always, ...further].join('，'), failures: { title: '未导入', lines } };
}

/**
 * For a finished spreadsheet import: 2 successes and 1 new product read "成功 2 条，新建商品 1 个", with
 * the zero counts left out.
 */
export const taskSummary = (task: ImportTask): ImportReport =>
  summary(
    [`成功 ${nonNegative(task.successCount)} 条`],
    [
      ['重复跳过', task.duplicateCount, '条'],
      ['失败', task.failureCount, '条'],
      ['覆盖', task.overwrittenCount, '条'],
      ['合并方案', task.mergedSchemeCount, '组'],
      ['新建商品', task.createdGoodsCount, '个'],
    ],
    task.failures ?? [],
  );

/**
 * The server only lists the numbers it held back, so the reasons are added here. The counts come
 * from the reply's own figures, not from the length of those lists.
 */
export const pasteSummary = (result: BatchScanResult): ImportReport =>
  summary(
    [`新增 ${nonNegative(result.newCount)} 条`, `更新 ${nonNegative(result.repeatCount)} 条`],
    [
      ['其它文件已存在', result.conflictCount, '条'],
      ['无权修改', result.permissionConflictCount, '条'],
    ],
    [
      ...(result.conflictBarcodes ?? []).map((barcode) => ({ barcode, reason: '已在其它文件入库，本次未导入' })),
      ...(result.permissionConflictBarcodes ?? []).map((barcode) => ({ barcode, reason: '由其他账号创建，当前账号无权修改' })),
    ],
  );
