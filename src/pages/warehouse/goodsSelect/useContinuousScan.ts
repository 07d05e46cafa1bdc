/**
 * Scans many waybills that all bring the same goods, and writes them to the file in one go. Codes
 * come from a scan head, from the camera's window, or one by one from a camera without such a window.
 *
 * A taken waybill is on the phone's storage before its sound. There it stays, over everything that
 * can happen to the page, until the server has written it or the user has given it up.
 */
import { computed, ref, shallowRef } from 'vue';
import type { PreselectedGoods } from '@/api/preselected-goods';
import { isSettleLocked, settleLockedText } from '@/api/record-relations';
import { numberIfExact, type Id } from '@/api/values';
import { batchScanBarcodes, sumOfBatchScans, type BatchScanResult, type WarehouseBarcode } from '@/api/warehouse';
import { preselectedContent, scannedParcels, type ScannedParcel } from '@/composables/continuousScans';
import { findStored, inboundTurn, isBilledAsSent, overSame, replacedText } from '@/composables/inboundQueue';
import { useBackToWarehouseDetail } from '@/composables/useBackToWarehouseDetail';
import { useCameraScan } from '@/composables/useCameraScan';
import { useTimer } from '@/composables/useTimer';
import { ask, showOverlay, toast } from '@/platform/notices';
import { onBackPress, onUnload, usePage } from '@/platform/pages';
import { inTurn } from '@/platform/turns';
import { closeContinuousScan, hasCameraScanner, openContinuousScan, setContinuousScanPaused, updateScanPanel } from '@/utils/app-scanner';
import { handOver } from '@/utils/handover';
import { sendInParts } from '@/utils/in-parts';
import type { ScanInputBinding } from '@/utils/scan-input';
import { noWaybillText, playScanFeedback, preloadWaybillSounds, signalDuplicateScan, signalWaybillAccepted, signalWaybillRejected } from '@/utils/scan/scan-feedback';
import { clearScanPhotos, waitScanPhotoUrl } from '@/utils/scan/scan-photo-cache';
import { showNativeScanToast } from '@/utils/scan/scan-quenta';
import { storageFullText } from '@/utils/unsent';
import { compactCode } from '@/utils/waybill';

interface ScannedRow extends ScannedParcel {
  /** Pieces; 0 for a code that is no waybill. */
  readonly count: number;
  readonly status: string;
  readonly accepted: boolean;
  readonly photoUrl?: Promise<string>;
}

export const acceptedStatus = '待入库';
const replacingStatus = '待入库，将替换已有内容';
const nextScanDelay = 300;
/** The server works longer on hundreds of parcels than on other calls. */
const commitTimeout = 180_000;
const mostPhotoWait = 3000;

interface Options {
  readonly file: { readonly id: Id; readonly name: string };
  readonly scan: Pick<ScanInputBinding, 'isPda' | 'focusInput' | 'triggerKey'>;
  readonly isWaybill: (code: string) => boolean;
}

export function useContinuousScan({ file, scan, isWaybill }: Options) {
  const page = usePage();
  const usualTitle = page.title;
  const back = useBackToWarehouseDetail(() => file);
  const camera = useCameraScan({ emptyText: '未识别到物流单号' });
  const nextScan = useTimer({ whileHidden: true });

  const rows = shallowRef<readonly ScannedRow[]>([]);
  const running = ref(false);
  /** The camera's window is open: it shows the rows, and the page's own panel stays away. */
  const inWindow = ref(false);
  const paused = ref(false);
  const committing = ref(false);
  /** An earlier visit has left the rows; until the user goes on. */
  const restored = ref(false);
  /** Why the server took none of the parcels, or not all, when they were last sent. */
  const refusal = ref('');
  const seen = new Set<string>();
  /** What the coming parcels bring, and how many pieces that is. */
  let goods: readonly PreselectedGoods[] = [];
  let pieceCount = 0;
  const kept = scannedParcels(file.id);

  const accepted = computed(() => rows.value.filter((row) => row.accepted));
  /** The file holds their numbers with other goods. */
  const undecided = computed(() => accepted.value.filter(({ stored, replaces }) => stored && !replaces).length);
  const pieces = computed(() => rows.value.reduce((sum, { count }) => sum + count, 0));

  function begin(next: readonly PreselectedGoods[]): void {
    preloadWaybillSounds();
    goods = next;
    pieceCount = preselectedContent(goods).count;
    seen.clear();
    rows.value = [];
    running.value = true;
    paused.value = false;
    restored.value = false;
    refusal.value = '';
  }

  function end(): void {
    running.value = false;
    paused.value = false;
    inWindow.value = false;
    rows.value = [];
    nextScan.stop();
    closeContinuousScan();
    page.title = usualTitle;
  }

  const statusOf = ({ stored, replaces }: ScannedParcel): string => (replaces ? replacingStatus : (stored?.text ?? acceptedStatus));

  /** What an earlier visit has left. Gives the goods that its last parcel brings, for those to come. */
  function restore(): readonly PreselectedGoods[] | undefined {
    const parcels = kept.entries.value.filter((parcel) => parcel.goods?.length > 0);
    if (parcels.length === 0) return undefined;
    begin(parcels.at(-1)!.goods);
    rows.value = parcels.map((parcel) => ({ ...parcel, count: preselectedContent(parcel.goods).count, status: statusOf(parcel), accepted: true }));
    for (const { barcode } of parcels) seen.add(barcode);
    restored.value = true;
    pause();
    return goods;
  }

  function start(chosen: readonly PreselectedGoods[]): void {
    if (committing.value) return;
    begin(chosen);
    void openSource();
  }

  async function openSource(): Promise<void> {
    if (scan.isPda.value || !hasCameraScanner()) {
      page.title = '入库连扫';
      if (scan.isPda.value) scan.focusInput();
      else await scanOne();
      return;
    }
    inWindow.value = true;
    try {
      await openContinuousScan({ cameraHeight: '45%', pauseAfterMark: true, shouldAccept, onMarked, onError, onClosed, onFinish: commit });
      pushPanel();
    } catch {
      onClosed();
      toast('扫码窗口打开失败');
    }
  }

  function shouldAccept(code: string): boolean {
    const barcode = compactCode(code);
    if (seen.has(barcode)) signalDuplicateScan();
    else if (isWaybill(barcode)) return true;
    else signalWaybillRejected();
    return false;
  }
  const onMarked = (code: string, _path: string, photoUrl: Promise<string>): boolean => mark(code, photoUrl);
  const onError = (error: Error): void => toast(error.message || '扫码启动失败，请检查相机权限');

  /** By the user, or because it failed: what was scanned in it is still to be written. */
  function onClosed(): void {
    if (!running.value) return;
    inWindow.value = false;
    if (accepted.value.length > 0) pause();
    else if (!committing.value) end();
  }

  function pause(): void {
    paused.value = true;
    page.title = '入库连扫';
  }

  async function scanOne(): Promise<void> {
    if (!running.value || committing.value || paused.value) return;
    const read = await camera.scan();
    if (!running.value || paused.value || read === 'busy') return;
    if (typeof read === 'object') mark(read.code, read.photoUrl);
    else if (read === 'empty') nextScan.after(nextScanDelay, scanOne);
    else paused.value = true;
  }

  /** After a code that brought no parcel. */
  function scanOn(): void {
    if (!inWindow.value && !scan.isPda.value) nextScan.after(nextScanDelay, scanOne);
  }

  /** False when the code could not be taken, so that it can be scanned again. */
  function mark(code: string, photoUrl?: Promise<string>): boolean {
    const barcode = compactCode(code);
    if (committing.value || !running.value || !barcode) return false;
    if (paused.value && !inWindow.value) {
      signalWaybillRejected('连扫已暂停，请先点「继续扫码」');
      return false;
    }
    // Another window may have scanned it.
    if (seen.has(barcode) || kept.find(barcode)) {
      signalDuplicateScan();
      scanOn();
      return true;
    }
    const isAccepted = isWaybill(barcode);
    if (isAccepted && !kept.put({ barcode, goods, photo: '' })) {
      signalWaybillRejected(storageFullText);
      scanOn();
      return false;
    }
    seen.add(barcode);
    const row = isAccepted ? { count: pieceCount, status: acceptedStatus } : { count: 0, status: noWaybillText };
    rows.value = [...rows.value, { ...row, barcode, goods, accepted: isAccepted, photo: '', photoUrl }];
    if (isAccepted) {
      signalWaybillAccepted();
      if (!inWindow.value && !scan.isPda.value) paused.value = true;
    } else {
      signalWaybillRejected();
      scanOn();
    }
    pushPanel();
    void photoUrl?.then((photo) => showPhoto(barcode, photo));
    return true;
  }

  /** On the page and on the phone. */
  function change(barcode: string, changes: Partial<ScannedParcel>): void {
    const parcel = kept.find(barcode);
    // Another visit may have written it meanwhile.
    if (!parcel) return;
    const changed = { ...parcel, ...changes };
    kept.put(changed);
    const status = changes.photo ? {} : { status: statusOf(changed) };
    rows.value = rows.value.map((row) => (row.barcode === barcode ? { ...row, ...changes, ...status } : row));
    pushPanel();
  }
  const showPhoto = (barcode: string, photo: string): void => void (photo && change(barcode, { photo }));

  function pushPanel(): void {
    if (inWindow.value) updateScanPanel({ scanned: rows.value.length, totalCount: pieces.value, rows: rows.value, busy: committing.value });
  }

  function resume(): void {
    if (!running.value || committing.value) return;
    paused.value = false;
    restored.value = false;
    void openSource();
  }

  function forget(barcodes: readonly string[]): void {
    clearScanPhotos(barcodes);
    kept.drop(...barcodes);
  }

  function giveUp(barcodes: readonly string[]): void {
    const parcels = barcodes.flatMap((barcode) => kept.find(barcode) ?? []);
    kept.putAll(parcels.map((parcel) => ({ ...parcel, givenUp: true })));
    forget(barcodes);
  }

  /** Another window goes on with this one's parcels as if an earlier visit had left them: it may write them, but not give them up. */
  const stopListening = kept.onElsewhere((before, now) => {
    const row = !now && accepted.value.find(({ barcode }) => barcode === before?.barcode);
    if (!row) return;
    const { barcode, goods, photo, stored, replaces } = row;
    if (before?.givenUp) kept.put({ barcode, goods, photo, stored, replaces });
    else rows.value = rows.value.filter((one) => one !== row);
  });

  async function exit(): Promise<void> {
    if (committing.value) return toast('正在入库，请稍候');
    const count = accepted.value.length;
    const question = {
      title: '退出连扫',
      content: `已扫 ${count} 单还没入库，退出后这些记录会丢弃。`,
      confirmText: '退出',
      cancelText: '继续扫',
      danger: true,
    };
    if (count > 0 && !(await ask(question))) return;
    giveUp(rows.value.map(({ barcode }) => barcode));
    end();
    scan.focusInput();
  }

  /** Of a parcel that the server refuses, or that doesn't belong here: the others can be written without it. */
  async function remove({ barcode }: ScannedRow): Promise<void> {
    const content = `物流单 ${barcode} 还没入库，移除后不再写入。`;
    if (committing.value || !(await ask({ title: '移除物流单', content, confirmText: '移除', danger: true }))) return;
    giveUp([barcode]);
    seen.delete(barcode);
    rows.value = rows.value.filter((row) => row.barcode !== barcode);
    if (accepted.value.length === 0) refusal.value = '';
  }

  /** What the file holds under its number gives way, or after all doesn't. */
  function toggleReplacing({ barcode, replaces }: ScannedRow): void {
    if (!committing.value) change(barcode, { replaces: !replaces });
  }

  async function photoOf({ barcode, photo, photoUrl }: ScannedRow): Promise<string> {
    if (photo) return photo;
    const inTime = new Promise<string>((resolve) => setTimeout(resolve, mostPhotoWait, ''));
    return Promise.race([photoUrl ?? waitScanPhotoUrl(barcode, { timeout: 1500 }), inTime]).catch(() => '');
  }

  /** Over the plugin's window, too. */
  function say(text: string): void {
    toast(text);
    if (inWindow.value) showNativeScanToast(text);
  }

  async function commit(): Promise<void> {
    if (committing.value) return;
    if (inWindow.value) setContinuousScanPaused(true);
    else if (!scan.isPda.value) paused.value = true;
    const parcels = accepted.value.filter(({ stored, replaces }) => !stored || replaces);
    if (parcels.length === 0) {
      say(undecidedText() || (rows.value.length > 0 ? '没有有效物流单' : '本次没有扫到物流单'));
      return goOnAfterFailure();
    }
    committing.value = true;
    pushPanel();
    const hide = showOverlay('正在统一入库');
    const written: BatchScanResult[] = [];
    let problem = '';
    try {
      const items = await Promise.all(
        parcels.map(async (row) => {
          const { barcode, stored, replaces } = row;
          const scanPhoto = await photoOf(row);
          const target = replaces && { id: numberIfExact(stored!.id), originalBarcode: barcode };
          return { barcode, ...preselectedContent(row.goods), ...target, ...(scanPhoto && { scanPhoto }) };
        }),
      );
      await inTurn(inboundTurn, () => write(items, written));
      problem = refusal.value || undecidedText() || '这些物流单已在另一窗口处理';
    } catch (error) {
      problem = (error as Error).message || '统一入库失败';
    }
    committing.value = false;
    hide();
    if (written.length > 0) return tell(written, parcels.length, problem);
    playScanFeedback('logisticsFail');
    say(problem);
    goOnAfterFailure();
  }

  const undecidedText = (): string => (undecided.value > 0 ? `${undecided.value} 单在当前文件中已有，请选择替换或移除` : '');

  function goOnAfterFailure(): void {
    if (!inWindow.value) return;
    // What is to be decided stands on the page.
    if (undecided.value > 0) return leaveWindow();
    setContinuousScanPaused(false);
    pushPanel();
  }

  function leaveWindow(): void {
    closeContinuousScan();
    onClosed();
  }

  /** In one go; what the server has refused so before, in parts. `written` gets what it tells of those that it took. */
  async function write(items: readonly WarehouseBarcode[], written: BatchScanResult[]): Promise<void> {
    function settle(part: readonly WarehouseBarcode[], result: BatchScanResult): void {
      written.push(result);
      const numbers = new Set(part.map(({ barcode }) => barcode));
      forget([...numbers]);
      rows.value = rows.value.filter(({ barcode }) => !numbers.has(barcode));
    }
    async function send(part: readonly WarehouseBarcode[]): Promise<string> {
      const reply = await batchScanBarcodes(file.id, part, { timeout: commitTimeout, loading: false });
      if (!reply.success) return reply.message || '入库失败';
      settle(part, reply.result ?? {});
      return '';
    }
    // Another window may have written some while this one waited for its turn.
    const left = items.filter(({ barcode }) => kept.find(barcode));
    const { same, replaced } = await findStored(String(file.id), left.filter(({ id }) => !id));
    const arrived = [...replaced].flatMap(([item, record]) => (isBilledAsSent(item, record) ? [item] : []));
    if (arrived.length > 0) settle(arrived, { repeatCount: arrived.length });
    for (const [{ barcode }, record] of replaced) {
      const stored = isSettleLocked(record) ? { id: '', text: settleLockedText } : { id: String(record.id), text: replacedText(record, true) };
      change(barcode, { stored });
    }
    const sent = left.filter((item) => !replaced.has(item)).map((item) => overSame(item, same.get(item)));
    if (sent.length === 0) return;
    if (!refusal.value) {
      refusal.value = await send(sent);
      return;
    }
    const refused = new Map([...(await sendInParts(sent, send))].map(([{ barcode }, reason]) => [barcode, reason]));
    rows.value = rows.value.map((row) => ({ ...row, status: refused.get(row.barcode) ?? row.status }));
    refusal.value = [...refused.values()].at(-1) ?? '';
  }

  /** What became of the parcels that were sent. `problem` is why some of them are still here. */
  async function tell(written: readonly BatchScanResult[], sent: number, problem: string): Promise<void> {
    const { newCount, repeatCount, matchedCount, conflictCount, permissionConflictCount, ...skipped } = sumOfBatchScans(written);
    const left = accepted.value.length;
    const refused = left - undecided.value;
    handOver('warehouseListNeedsRefresh', true);
    if (left === 0) end();
    else if (inWindow.value) leaveWindow();
    if (conflictCount + permissionConflictCount + left === 0) {
      toast(matchedCount > 0 ? `入库成功，匹配${matchedCount}条` : `入库成功，共${sent}单`, { icon: 'success' });
      return back(700);
    }
    const lines = [
      `新增 ${newCount} 单，更新 ${repeatCount} 单，匹配 ${matchedCount} 条。`,
      refused > 0 && `${refused} 单未能入库，仍在列表中：${problem}`,
      undecidedText(),
      conflictCount > 0 && `${conflictCount} 单已在其他入库文件中，本次未写入。`,
      permissionConflictCount > 0 && `${permissionConflictCount} 单由其他账号在当前文件中创建，当前账号无权修改，本次未写入。`,
      ...skipped.conflictBarcodes,
      ...skipped.permissionConflictBarcodes,
    ];
    const title = left > 0 ? '部分物流单未入库' : '入库完成，部分条码已跳过';
    playScanFeedback('logisticsFail');
    await ask({ title, content: lines.filter(Boolean).join('\n'), confirmText: '知道了', noCancel: true });
    if (left === 0) back();
  }

  onBackPress(() => {
    const count = accepted.value.length;
    if (committing.value) toast('正在入库，请稍候');
    else if (count > 0) toast(`${count} 单还没入库，已存在本机，下次打开时继续`, { duration: 2500 });
    return committing.value;
  });
  onUnload(() => {
    running.value = false;
    closeContinuousScan();
    stopListening();
  });

  return { rows, pieces, running, inWindow, paused, committing, restored, refusal, undecided, restore, start, mark, remove, toggleReplacing, resume, exit, commit };
}

export type ContinuousScan = ReturnType<typeof useContinuousScan>;
