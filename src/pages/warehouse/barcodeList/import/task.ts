/** The import of waybills. It belongs to the page and goes on without its dialog, also while another page covers this one. */
import { computed, onScopeDispose, shallowRef } from 'vue';
import { isSettleLocked } from '@/api/record-relations';
import { barcodeApi, batchScanBarcodes, type BatchScanResult, type WarehouseBarcode } from '@/api/warehouse';
import type { ImportReport } from '@/components/import/report';
import { findStored, overSame } from '@/composables/inboundQueue';
import { useAction } from '@/composables/useAction';
import { useTaskPoll } from '@/composables/useTaskPoll';
import { useTimer } from '@/composables/useTimer';
import { ask, toast } from '@/platform/notices';
import { uploadFile } from '@/utils/files/upload';
import { asText } from '@/utils/records';
import { apiGet, inBackground, type ResponseEnvelope } from '@/utils/request';
import { pasteError, pastedParcels, uploadError, uploadFields, type ImportForm } from './form';
import { pasteSummary, progressReport, taskSummary, type ImportTask } from './report';

/**
 * The sheet is uploaded to this path; result and running below it tell how a task stands.
 */
const importApi = `${barcodeApi}/import`;
/** Whoever is told of a failure too soon imports twice. */
const uploadTimeout = 300_000;

/**
 * Keyed by the reason the poll gives for stopping. None of them says the import has failed, as it
 * may go on at the server.
 */
const lostTexts = {
  refused: '查询导入进度失败，后台任务可能仍在执行',
  unreachable: '查询导入进度失败，请稍后重试',
  limit: '导入耗时较长，请稍后重新打开导入弹窗查看结果',
};

/**
 * Names three at most, and the count after them covers all: five numbers give the first three and
 * "等 5 条物流单".
 */
const someOf = (numbers: readonly string[]): string =>
  numbers.slice(0, 3).join('、') + (numbers.length > 3 ? ` 等 ${numbers.length} 条物流单` : '');

/** Rejects without a good reply: the import may have begun all the same. */
async function uploadSheet(form: ImportForm): Promise<ResponseEnvelope<ImportTask>> {
  // A rejected upload becomes undefined, so that it ends in the same throw as a bad answer.
  const answer = await uploadFile<ImportTask>({
    path: importApi,
    file: form.sheet!.path,
    formData: uploadFields(form),
    timeout: uploadTimeout,
  }).catch(() => undefined);
  // A reply that does not say whether it succeeded counts as refused.
  if (answer?.status === 200 && answer.reply) return { success: false, ...answer.reply };
  throw new Error(answer?.reply?.message);
}

/**
 * Pasted numbers are sent in one request, a sheet is uploaded and then polled, and both end in
 * succeed or fail. The page holds this state and the dialog only attaches to it, which is why an
 * import survives closing the dialog. The function given as ended is called whenever the list may
 * have changed.
 */
export function useWaybillImport({ ended }: { ended: () => unknown }) {
  let isOpen = false;
  const outcome = shallowRef<ImportReport>();
  /** Waits while the page is covered. */
  const notice = useTimer();

  // Set by start before either action runs, as begin calls it without checking.
  let tellBegun: () => void;
  // Called at the moment of sending, after the check and the question. A fault or a cancelled
  // question therefore leaves the former report and the form alone.
  function begin(): void {
    outcome.value = undefined;
    tellBegun();
  }

  // For when the dialog is closed: the timer holds the message back until the page shows again.
  function tell(title: string, content: string): void {
    notice.after(0, () => void ask({ title, content, noCancel: true }));
  }

  // The report is kept in either case, while the short notice depends on whether the dialog is
  // there to show it.
  function succeed(report: ImportReport): void {
    outcome.value = report;
    if (isOpen) toast('导入完成', { icon: 'success' });
    else tell('导入完成', report.title);
    void ended();
  }

  // Leaves no report behind; begin has already emptied the former one.
  function fail(text: string): void {
    if (isOpen) toast(text);
    else tell('导入失败', text);
  }

  const poll = useTaskPoll<ImportTask>({
    // Anything but 1 or 2 counts as running, a missing status too. Going through text lets the
    // server send numbers or strings.
    isRunning: (task) => !['1', '2'].includes(asText(task?.status)),
    interval: 1500,
    failures: 4,
    limit: 481,
    whileHidden: true,
    onEnd(task = {}) {
      if (asText(task.status) === '1') succeed(taskSummary(task));
      else fail(task.message || '导入失败');
    },
    // The outcome stays unknown, so neither succeed nor fail is called.
    onLost: (reason) => toast(lostTexts[reason]),
  });

  // Hands the first known state to the poll, so progress can be shown before any reply, with the
  // given message if the task has none.
  function follow(task: ImportTask, message: string): void {
    const { taskId } = task;
    poll.follow(() => apiGet<ImportTask>(`${importApi}/result`, { taskId }, { silentError: true }), { ...task, message: task.message || message });
  }

  // Filled by the check below and read by call, so what is sent is what was compared with the
  // file.
  let parcels: readonly WarehouseBarcode[] = [];
  /** Pasted numbers that the file holds with other goods. */
  let replaced: readonly string[] = [];
  const paste = useAction<[ImportForm], BatchScanResult>({
    // Returns the text of a fault, or undefined to go on. It also prepares what the question and
    // the call need, so it has to run first.
    async check(form) {
      const error = pasteError(form);
      if (error) return error;
      const pasted = pastedParcels(form);
      // These very objects are the keys of the maps that come back, so the lookups below must use
      // them and not the pasted ones.
      const asked = pasted.map((parcel) => ({ ...parcel, schemeSnapshots: [] }));
      // If the lookup fails the import stops, since nobody could be warned of goods about to be
      // replaced.
      const found = await findStored(String(form.target!.id), asked).catch(() => undefined);
      if (!found) return '导入失败';
      // One settled parcel refuses the whole paste, so nothing goes in by halves.
      const settled = [...found.replaced].filter(([, record]) => isSettleLocked(record)).map(([{ barcode }]) => barcode);
      if (settled.length > 0) return `${someOf(settled)} 已生成结算单，不能修改入库内容`;
      replaced = [...found.replaced.keys()].map(({ barcode }) => barcode);
      // A parcel whose goods are the same is merged with its stored record, which keeps notes such
      // as a remark; the others go as pasted.
      parcels = pasted.map((parcel, index) => overSame(parcel, found.same.get(asked[index]!)));
      return undefined;
    },
    question: () =>
      replaced.length > 0
        ? {
            title: '物流单已存在',
            content: `目标文件中已有 ${someOf(replaced)}，导入会把其中的商品替换为默认商品 × 1。`,
            confirmText: '替换',
            danger: true,
          }
        : undefined,
    // The target must be the file the check looked in, because the parcels were prepared against
    // it.
    call(form) {
      begin();
      return batchScanBarcodes(form.target!.id, parcels);
    },
    refused: '导入失败',
    failed: '导入失败',
    tellFailure: fail,
    // Without a reply the parcels may still have been stored, so the list is loaded again.
    lost: () => void ended(),
    after: ({ result }) => succeed(pasteSummary(result ?? {})),
  });

  const upload = useAction<[ImportForm], ImportTask>({
    check: uploadError,
    // Only overwriting needs a confirmation; a plain import goes straight on.
    question: ({ forceOverride }) =>
      forceOverride
        ? {
            title: '确认强制覆盖？',
            content:
              '将用 Excel 里的商品明细、方案、问题标记、货主用户覆盖已存在的入库记录，已匹配的物流单会一并覆盖并重算签收状态，覆盖后无法撤销。',
            confirmText: '确认覆盖',
            danger: true,
          }
        : undefined,
    call(form) {
      begin();
      return uploadSheet(form);
    },
    refused: '导入失败',
    failed: '导入请求失败，请核对后再试',
    failedByServer: true,
    tellFailure: fail,
    // The server may be working on the file all the same. The list is renewed and a running task,
    // if there is one, is taken up.
    lost() {
      void ended();
      void resume();
    },
    after({ result, message }) {
      const accepted = '导入任务已提交，正在后台执行…';
      // The total is passed along so that progress can read 0/2 from the start.
      if (result?.taskId) follow({ totalCount: result.totalCount, taskId: result.taskId, message: result.message }, message || accepted);
      // Nothing can be asked about it.
      else outcome.value = { state: 'done', title: message || accepted };
    },
  });

  // The upload action is over once the server accepts the file, so polling has to count too, or a
  // second import could start beside the first.
  const busy = computed(() => paste.busy.value || upload.busy.value || poll.running.value);

  /** Follows what the server still works on, unless something else has begun by then. */
  async function resume(): Promise<void> {
    // A failure here is passed over in silence, as nobody asked for this lookup.
    const reply = await inBackground(() => apiGet<ImportTask>(`${importApi}/running`, {}, { silentError: true })).catch(() => undefined);
    const task = reply?.success ? reply.result : undefined;
    // Busy is read after the wait, because an import may have begun in the meantime.
    if (task?.taskId && asText(task.status) === '0' && !busy.value) follow(task, '已恢复正在执行的导入任务');
  }

  return {
    busy,
    /** How far it is, or how it ended. */
    report: computed(() => (poll.running.value ? progressReport(poll.task.value ?? {}) : outcome.value)),
    /** Calls back when it is sent. */
    async start(form: ImportForm, begun: () => void): Promise<void> {
      // Leaving before the next line keeps the callback of the running import in place.
      if (busy.value) return;
      tellBegun = begun;
      await (form.mode === 'text' ? paste : upload).run(form);
    },
    /** Called by the dialog's setup: what comes of the import is told there for as long as it is open. */
    attach(): void {
      isOpen = true;
      // Needs the dialog's active scope, so attach has to be called during its setup. Once that
      // scope ends, results are told by a question instead.
      onScopeDispose(() => (isOpen = false));
      // An old result is not shown on reopening, but a running import still is, since its report
      // comes from the poll.
      outcome.value = undefined;
      if (!busy.value) void resume();
    },
  };
}

export type WaybillImport = ReturnType<typeof useWaybillImport>;
