/** One parcel on its way into a file: what the parts of the page share, and what becomes of a scanned code. */
import { shallowRef } from 'vue';
import type { MatchPreview } from '@/api/warehouse';
import { useBackToWarehouseDetail } from '@/composables/useBackToWarehouseDetail';
import { useCameraScan } from '@/composables/useCameraScan';
import { useDialogs } from '@/composables/useDialogs';
import { useTimer } from '@/composables/useTimer';
import type { Query } from '@/platform/address';
import { toast } from '@/platform/notices';
import { onUnload, topPage, usePage } from '@/platform/pages';
import { preloadWaybillSounds, releaseScanFeedback, signalWaybillAccepted, signalWaybillRejected } from '@/utils/scan-feedback';
import { useScanInput } from '@/utils/scan-input';
import { normalizeWaybillCode } from '@/utils/waybill';
import { collapseRepeatedOutput } from './count-into-lines';
import { useCounting } from './useCounting';
import { useGoods } from './useGoods';
import { useSaving } from './useSaving';
import { askAloud, loadFailedText, useWaybill } from './useWaybill';

export function createInbound(query: Query) {
  const file = { id: query.groupId ?? '', name: query.groupName ?? '' };
  const source = query.source || 'scan';
  const isScan = source === 'scan';

  const page = usePage();
  const isOnTop = () => topPage.value === page;
  const dialogs = useDialogs();
  const back = useBackToWarehouseDetail(() => file);
  const camera = useCameraScan({ emptyText: '未识别到物流单号' });
  const nextScan = useTimer();

  const preview = shallowRef<MatchPreview>();
  const goods = useGoods({ fileId: file.id, isPreselected: !query.recordId && query.preselect !== '0', preview, dialogs });
  const mayFill = query.preselect === '0' && query.autoFill !== '0';
  const waybill = useWaybill({ fileId: file.id, isScan, mayFill, preview, goods, rescan: () => void rescan(), back });
  const { number, currentNumber, record, awaited, isLooking, photo, runMatchPreview, loadRecordForEdit } = waybill;

  const saving = useSaving({
    isModifying: source === 'modify',
    waybill,
    lines: goods.lines,
    back,
    goOn() {
      void goods.applyPreselection();
      nextScan.after(500, startScan);
    },
    skip() {
      waybill.letRecordGo();
      void goods.applyPreselection();
      void rescan();
    },
  });
  const isSaving = () => saving.saving.value;

  /** A scanned number: the parcel on the page is this one from now on. */
  function takeNumber(barcode: string, path = ''): void {
    number.value = barcode;
    signalWaybillAccepted();
    void runMatchPreview();
    void photo.show(barcode, { path });
  }

  /** Resolves to false when no label was read. */
  async function scanWaybill(): Promise<boolean> {
    const read = await camera.scan();
    if (read === 'busy') return true;
    if (typeof read === 'string') return false;
    takeNumber(normalizeWaybillCode(read.code), read.photoPath);
    return true;
  }

  function startScan(): void {
    if (number.value || !isOnTop()) return;
    if (!scan.isPda.value) return void scanWaybill();
    scan.focusInput();
    toast(scan.isBluetooth.value ? '蓝牙扫码枪：直接按扫码键' : 'PDA 模式：直接按枪键扫码');
  }

  /** The number is given up, so that the next one needs no question. */
  async function rescan(): Promise<void> {
    if (!isOnTop()) return;
    waybill.clear();
    if (!scan.isPda.value) return (await scanWaybill()) ? undefined : back();
    scan.focusInput();
    toast(`请按${scan.triggerKey.value}扫描新的物流单`);
  }

  async function takeCode(text: string): Promise<void> {
    if (counting.isActive()) return void counting.countScannedCode(text);
    if (dialogs.opened.length > 0) return signalWaybillRejected('请先完成当前弹窗里的操作');
    const barcode = normalizeWaybillCode(collapseRepeatedOutput(normalizeWaybillCode(text)));
    const current = currentNumber();
    if (!barcode) return;
    if (source === 'modify' && !record.value) return signalWaybillRejected(loadFailedText);
    if (!current) return takeNumber(barcode);
    if (barcode === current) {
      signalWaybillAccepted();
      toast(preview.value ? '扫码成功（单号未变）' : '扫码成功，重新匹配中', { duration: 900 });
      return preview.value || awaited.value ? undefined : runMatchPreview();
    }
    const open = record.value;
    if (open?.isMatched && !open.otherFile && !isScan) return signalWaybillRejected('已匹配的物流单不能改单号');
    const content = `当前：${current}\n新扫：${barcode}\n更换后已选的入库商品、快照会按新单号重新匹配。`;
    const changes = await askAloud({ title: '是否更换物流单号？', content, confirmText: '更换', cancelText: '不更换' });
    if (!changes || currentNumber() !== current || isSaving()) return;
    if (open && isScan) {
      waybill.letRecordGo();
      void goods.applyPreselection();
    }
    takeNumber(barcode);
  }

  const scan = useScanInput({
    onCode: (code) => void takeCode(code),
    isBlocked: () => isSaving() || (isLooking.value && !counting.isOpen.value),
    blockedText: '正在处理上一单，请稍候',
  });

  const counting = useCounting({ lines: goods.lines, scan, isModifying: () => Boolean(record.value), isBusy: isSaving, save: () => saving.saveInbound(false) });

  async function begin(): Promise<void> {
    preloadWaybillSounds();
    if (query.recordId) return loadRecordForEdit(query.recordId);
    void goods.applyPreselection();
    number.value = normalizeWaybillCode(query.barcode);
    if (number.value) {
      const matched = runMatchPreview();
      void photo.show(currentNumber(), { path: query.photo });
      await matched;
    } else if (query.autoScan === '1') nextScan.after(250, startScan);
  }

  onUnload(() => {
    counting.leave();
    releaseScanFeedback();
  });

  return { ...waybill, ...saving, source, goods, scan, dialogs, counting, begin };
}

export type Inbound = ReturnType<typeof createInbound>;
