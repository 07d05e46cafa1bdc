/*
 * Turns the server's reply to an order import into the report that the import dialog shows, with a
 * line for each failure and a button that copies the failed numbers.
 */
import type { ImportReport } from '@/components/import/report';
import { toast } from '@/platform/notices';
import { copyText } from '@/utils/copy';
import type { ResponseEnvelope } from '@/utils/request';

interface ImportFailure {
  readonly orderNo?: string;
  readonly reason?: string;
}

function copyNumbers(failures: readonly ImportFailure[]): void {
  // An order that failed in several rows is copied once, and failures without a number are
  // dropped.
  const numbers = [...new Set(failures.map(({ orderNo }) => orderNo).filter(Boolean))];
  if (numbers.length === 0) toast('没有失败单号');
  else void copyText(numbers.join('\n'), '失败单号已复制', 'none');
}

export const importFile = { title: '文件', hint: '选择 Excel 文件' };

/** What became of an import that is over with its upload; also a success may have left out orders. */
export function importReport({ success, message, result }: Partial<ResponseEnvelope>): ImportReport {
  // A reply without a result or a list counts as no failures, and the title then says 0.
  const failures = (result as { failOrderNos?: readonly ImportFailure[] } | undefined)?.failOrderNos ?? [];
  return {
    state: success ? 'done' : 'failed',
    title: message || (success ? '导入成功' : '导入失败'),
    failures: {
      title: `失败订单 ${failures.length} 单`,
      lines: failures.map(({ orderNo, reason }) => `${orderNo || '-'}：${reason || '导入失败'}`),
      action: { label: '复制失败单号', run: () => copyNumbers(failures) },
    },
  };
}
