/**
 * Sheets by which money is paid: refunds, received goods, bills. Nobody is paid whom the user has not seen, and nobody
 * makes a second sheet without having read that a first may exist. Prices that are confirmed begin the same way.
 */
import { ask } from '@/platform/notices';
import { navigateTo } from '@/platform/pages';
import { inBackground, type ResponseEnvelope } from './request';

/** Who is paid by a sheet, as its dialog shows it. */
interface ShownPayments<Payment> {
  readonly fetch: () => Promise<ResponseEnvelope<Payment[]>>;
  readonly shown: readonly Payment[];
  /** What the user goes by: who, how much, to which account. */
  readonly partsOf: (payment: Payment) => readonly unknown[];
  readonly show: (payments: Payment[]) => void;
  /** Told in place of what fits a sheet. */
  readonly failed?: string;
  readonly changed?: string;
}

/**
 * The server makes a sheet of what it finds by then. So the payments are loaded once more before: where others stand now,
 * the dialog shows them, and the text asks the user to look again.
 */
export async function changedPayments<Payment>({
  fetch,
  shown,
  partsOf,
  show,
  failed = '打款名单加载失败，请重试',
  changed = '打款名单、金额或收款账号已变化，请核对后再导出',
}: ShownPayments<Payment>): Promise<string | undefined> {
  const reply = await inBackground(fetch).catch(() => undefined);
  if (!reply?.success) return reply?.message || failed;
  const now = reply.result ?? [];
  // They may come in another order.
  const textOf = (payments: readonly Payment[]) => payments.map((payment) => JSON.stringify(partsOf(payment))).sort().join();
  if (textOf(now) === textOf(shown)) return undefined;
  show(now);
  return changed;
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
