/** One parcel on its way into a file: what the parts of the page share, and what becomes of a scanned code. */
import { ref, shallowRef } from 'vue';
import { useBackToWarehouseDetail } from '@/composables/useBackToWarehouseDetail';
import { useCameraScan } from '@/composables/useCameraScan';
import { useDialogs } from '@/composables/useDialogs';
import { useTimer } from '@/composables/useTimer';
import { askToGiveUp } from '@/composables/useUnsavedInput';
import type { Query } from '@/platform/address';
import { ask, currentQuestion, toast } from '@/platform/notices';
import { onUnload, topPage, usePage } from '@/platform/pages';
import { useScanInput } from '@/utils/scan-input';
import { preloadWaybillSounds, releaseScanFeedback, signalWaybillAccepted, signalWaybillRejected } from '@/utils/scan/scan-feedback';
import { normalizeWaybillCode } from '@/utils/waybill';
import { collapseRepeatedOutput } from './count-into-lines';
import { isTaken, noParcel } from './parcel';
import { useCounting } from './useCounting';
import { useGoods } from './useGoods';
import { useLabelPhoto } from './useLabelPhoto';
import { useSaving } from './useSaving';
import { askAloud, loadFailedText, useWaybill, type Next } from './useWaybill';

/**
 * Builds the state of the page and wires its parts: goods, waybill, saving and counting work on
 * the same parcel and the same lines. Nothing is loaded until begin is called.
 */
export function createInbound(query: Query) {
  const file = { id: query.groupId ?? '', name: query.groupName ?? '' };
  // An empty source counts as a scan too.
  const source = query.source || 'scan';
  const isScan = source === 'scan';
  /** Opened to change one record, which gets what is scanned or typed as its number. */
  const isModifying = source === 'modify';

  const page = usePage();
  const isOnTop = () => topPage.value === page;
  const dialogs = useDialogs();
  const back = useBackToWarehouseDetail(() => file);
  const camera = useCameraScan({ emptyText: '未识别到物流单号' });
  const nextScan = useTimer();

  const parcel = shallowRef(noParcel);
  /** As scanned or typed. */
  const number = ref('');
  // What stands in the field is compared in its normalized form, so a difference that normalizing
  // removes doesn't make it another parcel.
  const currentNumber = () => normalizeWaybillCode(number.value);
  const photo = useLabelPhoto(currentNumber);
  const goods = useGoods({ fileId: file.id, isPreselected: !query.recordId && query.preselect !== '0', parcel, dialogs });
  // Excludes the preselection above: with preselect '0' the orders may fill the lines, with
  // another value or none they may not.
  const mayFill = query.preselect === '0' && query.autoFill !== '0';
  const waybill = useWaybill({ parcel, number, currentNumber, fileId: file.id, isScan, mayFill, goods, photo });
  const { saving, save, isUnanswered, letGo, giveUp } = useSaving({ parcel, currentNumber, waybill, lines: goods.lines, photo, source });

  // Carries out what a lookup asks for; with other answers the page stays as it is.
  async function follow(answer: Promise<Next>): Promise<void> {
    const next = await answer;
    if (next === 'rescan') return rescan();
    if (next === 'leave') back();
  }

  function startNext(): void {
    letGo();
    waybill.startNext();
  }

  /** The number is that of the next parcel: a record that was loaded for its own number doesn't get another one. */
  const isNext = (): boolean => Boolean(parcel.value.record) && !isModifying && currentNumber() !== parcel.value.barcode;

  // The number is read before startNext and written back after it, so the field holds the new
  // number whatever startNext does to it.
  function look(photoPath?: string): Promise<void> {
    const barcode = currentNumber();
    if (isNext()) {
      startNext();
      number.value = barcode;
    }
    return follow(waybill.look(photoPath));
  }

  /** A typed number. What was changed in the record before it is not thrown away unasked. */
  async function lookTyped(): Promise<void> {
    const { barcode } = parcel.value;
    // Asks only if a record is open, its goods were changed, and no save of it is waiting for a
    // reply. If another question is already open the number is not looked up; if the user
    // declines, the field gets the record's own number back.
    if (isNext() && goods.isChanged() && !isUnanswered()) {
      if (currentQuestion.value) return;
      if (!(await ask(askToGiveUp(`${barcode} 的修改还没有保存，录入下一单后不再提交。`)))) return void (number.value = barcode);
    }
    await look();
  }

  // With goesOn the page stays for the next parcel, without it the user is led back after a save.
  // A number that differs from the parcel's goes through lookTyped first, and while it still
  // counts as the next parcel's nothing is saved.
  async function saveInbound(goesOn: boolean): Promise<void> {
    if (saving.value) return;
    // The number field may not have been left yet.
    if (currentNumber() !== parcel.value.barcode) void lookTyped();
    // The user is asked about the one before it.
    if (isNext()) return;
    const outcome = await save(!goesOn);
    if (outcome === 'saved' && !goesOn) return back(500);
    if (outcome === 'leave') return back();
    if (outcome === 'rescan') return rescan();
    // Without an outcome parcel and goods stay on the page as they are.
    if (!outcome) return;
    startNext();
    // startScan checks again when the 500 ms are over, so a number typed meanwhile keeps the
    // scanner from starting.
    nextScan.after(500, startScan);
  }

  /** A scanned number: the parcel on the page is this one from now on. */
  function takeNumber(barcode: string, photoPath?: string): void {
    // Set before look is called, since look takes its number from this field.
    number.value = barcode;
    signalWaybillAccepted();
    void look(photoPath);
  }

  /** Resolves to false when no label was read. */
  async function scanWaybill(): Promise<boolean> {
    // A scan that is already running counts as read; otherwise rescan would leave the page while
    // it goes on. Other texts mean that no label was read.
    const read = await camera.scan();
    if (read === 'busy') return true;
    if (typeof read === 'string') return false;
    takeNumber(normalizeWaybillCode(read.code), read.photoPath);
    return true;
  }

  function startScan(): void {
    // Called late by a timer as well: by then a number may stand in the field or another page may
    // lie on top.
    if (number.value || !isOnTop()) return;
    if (!scan.isPda.value) return void scanWaybill();
    scan.focusInput();
    toast(scan.isBluetooth.value ? '蓝牙扫码枪：直接按扫码键' : 'PDA 模式：直接按枪键扫码');
  }

  /** The parcel is given up with its goods, so that the next one needs no question. */
  async function rescan(): Promise<void> {
    if (!isOnTop()) return;
    startNext();
    // With the camera, a scan that reads nothing leads back; with a scan head the page stays and
    // waits for the trigger.
    if (!scan.isPda.value) return (await scanWaybill()) ? undefined : back();
    scan.focusInput();
    toast(`请按${scan.triggerKey.value}扫描新的物流单`);
  }

  // Decides whom a code belongs to, in this order: the counting, which takes it as goods; an open
  // dialog, which refuses it; then the waybill number. The order matters, because counting has to
  // get its codes while its own dialog is open.
  async function takeCode(text: string): Promise<void> {
    if (counting.isActive()) return void counting.countScannedCode(text);
    if (dialogs.opened.length > 0) return signalWaybillRejected('请先完成当前弹窗里的操作');
    // Normalized once so that the repeats are alike, then again for the part that is left:
    // YT9900000001YT9900000001 becomes YT9900000001.
    const barcode = normalizeWaybillCode(collapseRepeatedOutput(normalizeWaybillCode(text)));
    const current = currentNumber();
    const { record, preview, awaited } = parcel.value;
    if (!barcode) return;
    if (isModifying && !record) return signalWaybillRejected(loadFailedText);
    if (!current) return takeNumber(barcode);
    // The same label again starts a new lookup only if there is neither a preview nor a record to
    // wait for.
    if (barcode === current) {
      signalWaybillAccepted();
      toast(preview ? '扫码成功（单号未变）' : '扫码成功，重新匹配中', { duration: 900 });
      return preview || awaited ? undefined : look();
    }
    if (isModifying && record?.isMatched) return signalWaybillRejected('已匹配的物流单不能改单号');
    // Its goods would be stored under both numbers.
    const isSent = isScan && isUnanswered();
    const outcome = isSent ? '当前单的保存还没有收到回复，会自动继续提交；更换后开始录入新单。' : '更换后已选的入库商品、快照会按新单号重新匹配。';
    const content = `当前：${current}\n新扫：${barcode}\n${outcome}`;
    const changes = await askAloud({ title: '是否更换物流单号？', content, confirmText: '更换', cancelText: '不更换' });
    // While the question was open the number may have changed or a save may have begun; the
    // scanned code is dropped then, as the answer was meant for another state.
    if (!changes || currentNumber() !== current || saving.value) return;
    // In these two cases the goods must not move on to the new number, so the parcel is started
    // anew before it is taken.
    if (isSent || (isScan && isTaken(parcel.value))) startNext();
    takeNumber(barcode);
  }

  const scan = useScanInput({
    onCode: (code) => void takeCode(code),
    // During a lookup goods can still be counted, but no waybill is taken; during a save nothing
    // is. The functions read counting when they are called, since it is created below and needs
    // scan itself.
    isBlocked: () => saving.value || (parcel.value.stage === 'looking' && !counting.isOpen.value),
    blockedText: '正在处理上一单，请稍候',
  });

  // A save from the counting dialog doesn't go on to a next parcel: once saved, the page is left.
  const counting = useCounting({ lines: goods.lines, generation: goods.generation, parcel, scan, saving, save: () => saveInbound(false) });

  // A record id comes before a barcode, and the scanner starts by itself only if neither is given.
  // The timer set here is subject to the checks in startScan.
  async function begin(): Promise<void> {
    preloadWaybillSounds();
    if (query.recordId) return waybill.load({ id: query.recordId });
    void goods.startAnew();
    number.value = normalizeWaybillCode(query.barcode);
    if (number.value) await look(query.photo);
    else if (query.autoScan === '1') nextScan.after(250, startScan);
  }

  // leave still lets a save run that was requested from the counting dialog, which merely closing
  // the dialog would not do.
  onUnload(() => {
    counting.leave();
    releaseScanFeedback();
  });

  return {
    source,
    number,
    parcel,
    photo,
    goods,
    scan,
    dialogs,
    counting,
    saving,
    begin,
    scanAnother: () => (number.value ? rescan() : startScan()),
    look: lookTyped,
    // A record that has to come first is loaded again; without one the number in the field is
    // looked up.
    retry: () => (parcel.value.awaited ? follow(waybill.load(parcel.value.awaited)) : lookTyped()),
    // The parcel is a shallowRef, so it is replaced whole: changing its owner in place would not
    // be noticed.
    setOwner: ({ id, name }: { id: string; name: string }) => void (parcel.value = { ...parcel.value, owner: { id, name } }),
    saveInbound,
    giveUp,
  };
}

export type Inbound = ReturnType<typeof createInbound>;
