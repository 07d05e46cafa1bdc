/**
 * Matches waybill records to orders: the server works on it, the page follows and a dialog shows how far it is.
 *
 *   const match = useMatchTask({ dialogs, noun: '条码', ended: reload });
 *   void match.start({ groupId, ids }, { title: '匹配条码', content: `是否匹配当前条码？\n\n${batchMatchHint}` });
 */
import { computed, shallowRef, watch } from 'vue';
import { getBarcodeBatchMatchResult, startBarcodeBatchMatch, type BatchMatchProgress } from '@/api/warehouse';
import { useAction } from '@/composables/useAction';
import type { Dialogs } from '@/composables/useDialogs';
import { onHide, onShow } from '@/platform/pages';
import { useTaskPoll } from '@/composables/useTaskPoll';
import { toast, type Question } from '@/platform/notices';
import { nonNegative } from '@/utils/numbers';
import { asText } from '@/utils/records';

export const matchRight = 'warehouseBarcode:batchMatch';
export const batchMatchHint =
  '匹配会先按条码精确查找母单，再按快递子单特征提取母单号。同一母单关联多个订单时会全部更新为已签收，并记录实际到货子单号。';

/** What the page calls a record. */
type MatchNoun = '条码' | '物流单';
const pendingLabels: Readonly<Record<MatchNoun, string>> = { 条码: '待匹配条码', 物流单: '待匹配' };

export interface MatchReport {
  readonly text: string;
  readonly pending: number;
  readonly processed: number;
  readonly matched: number;
  readonly unmatched: number;
}

const isRunning = (progress: BatchMatchProgress | undefined): boolean => asText(progress?.status) === '0';

function matchReport(progress: BatchMatchProgress, noun: MatchNoun): MatchReport {
  const [pending, processed, matched] = [progress.pendingCount, progress.processedCount, progress.matchedCount].map(nonNegative) as [number, number, number];
  const unmatched = progress.unmatchedCount === undefined ? Math.max(0, pending - matched) : nonNegative(progress.unmatchedCount);
  return { text: textOf(), pending, processed, matched, unmatched };

  function textOf(): string {
    if (isRunning(progress)) return '正在识别子单并匹配母单，请稍候。同一母单关联的多个订单会全部更新。';
    if (Number(progress.status) === 2) return progress.message || '匹配失败，请稍后重试。';
    if (pending === 0) return `没有需要匹配的未匹配${noun}。`;
    if (matched > 0) return '已识别实际到货子单并匹配母单，关联订单的物流状态和签收件数已更新。';
    return `没有匹配到系统里的物流单号，${noun}仍保持未匹配状态。`;
  }
}

interface Options {
  readonly dialogs: Dialogs;
  readonly noun: MatchNoun;
  /** The task is over, well or not: records have changed. */
  readonly ended: () => unknown;
  /** Most questions to the server for one task. */
  readonly limit?: number;
  /** Told when the limit is reached. */
  readonly limitText?: string;
  /** Told when the user closes the dialog before the end, which then ends the following. Otherwise the next news opens it again. */
  readonly closedText?: string;
  /** Goes on while another page covers this one. Otherwise that ends the following: the list is new when the page shows again. */
  readonly whileHidden?: boolean;
}

export function useMatchTask({ dialogs, noun, ended, limit, limitText, closedText, whileHidden }: Options) {
  const progress = shallowRef<BatchMatchProgress>({});
  let taskId = '';
  let isOpen = false;

  const poll = useTaskPoll<BatchMatchProgress>({
    // Without an id there is nothing to ask for.
    isRunning: (task) => taskId !== '' && isRunning(task),
    interval: 1500,
    failures: 0,
    limit,
    whileHidden,
    onEnd: ended,
    onLost: (reason, message) => toast(reason === 'limit' ? (limitText ?? '') : message || '查询匹配结果失败'),
  });
  watch(poll.task, (task) => {
    progress.value = task ?? {};
    void show();
  });

  let hidden = false;
  if (!whileHidden) {
    onHide(() => {
      hidden = true;
      poll.stop();
    });
    onShow(() => (hidden = false));
  }

  async function show(): Promise<void> {
    if (isOpen) return;
    isOpen = true;
    await dialogs.open(() => import('./MatchResultDialog.vue'), {
      report: () => matchReport(progress.value, noun),
      pendingLabel: pendingLabels[noun],
      closeText: () => (!closedText ? '知道了' : poll.running.value ? '匹配中…' : '关闭'),
    });
    isOpen = false;
    if (!closedText || !poll.running.value) return;
    poll.stop();
    toast(closedText);
  }

  const { busy, run } = useAction<[scope: object, question?: Question], BatchMatchProgress>({
    permission: [matchRight, '匹配'],
    question: (...[, question]) => question,
    call: (scope) => startBarcodeBatchMatch(scope),
    done: '匹配任务已提交',
    refused: '匹配失败',
    failed: '匹配失败',
    after({ result }) {
      taskId = asText(result?.taskId);
      // A copy, so that also a second task without news is one.
      poll.follow(() => getBarcodeBatchMatchResult(taskId), { ...result });
      if (hidden) poll.stop();
    },
  });

  return {
    running: computed(() => busy.value || poll.running.value),
    /** `scope` is what the server takes: ids, or a query. Another task takes the place of one that is followed. */
    start: run,
    /** Shows how far the task is. */
    show,
  };
}
