/**
 * Sheets by which money is paid: refunds, received goods, bills. A sheet names the records that its dialog was opened
 * for, since by then its query may find others; and nobody makes a second one without having read that a first may exist.
 */
import { ask, showOverlay, toast } from '@/platform/notices';
import { navigateTo } from '@/platform/pages';
import { recordsOf } from './records';
import type { ListReply } from './request';

/** Servers take some 8000 characters of an address. */
const longestAddress = 7000;
const mostRecords = 500;

/** Names all records that the query finds now, for an address; those with an empty name stay out. Nothing, after telling why, when that can't be done. */
export async function nameListed<Row>(list: (query: object) => Promise<ListReply<Row>>, query: object, nameOf: (row: Row) => string): Promise<string[] | undefined> {
  const hide = showOverlay();
  const reply = await list({ ...query, pageNo: 1, pageSize: mostRecords }).catch(() => undefined).finally(hide);
  if (!reply?.success) return void toast(reply?.message || '名单加载失败，请重试');
  const records = recordsOf(reply.result);
  const total = Array.isArray(reply.result) ? records.length : Number(reply.result?.total);
  const names = records.map(nameOf).filter(Boolean);
  const { length } = encodeURIComponent(names.join());
  if (total > records.length || length > longestAddress) {
    const most = Math.min(mostRecords, Math.floor((names.length * longestAddress) / length) || mostRecords);
    return void toast(`符合条件的有 ${total || records.length} 条，一张打款表最多 ${most} 条，请先按状态或时间筛选`, { duration: 4000 });
  }
  // No names would mean all.
  if (names.length === 0) return void toast('没有可打款的记录');
  return names;
}

/** For `useAction`, where the server makes the sheet: told until it has been read. */
export const lostPayout = {
  failed: '',
  async lost(): Promise<void> {
    const question = {
      title: '没有收到结果',
      content: '打款表可能已经生成，再导出一次会重复打款。请先到导出记录核对。',
      confirmText: '查看导出记录',
      cancelText: '稍后核对',
    };
    if (await ask(question)) navigateTo('/pages/mine/exportList');
  },
} as const;
