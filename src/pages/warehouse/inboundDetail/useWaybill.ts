/**
 * The waybill on the page: its number, the stored record that is being modified, and what its orders expect. Whatever
 * is on its way for a number (a preview, a record, the answer to a question) ends with that number.
 */
import { ref, shallowRef } from 'vue';
import type { RelatedOrderProgress } from '@/api/kit-match';
import { getTrafficDetail } from '@/api/order-waybills';
import type { Id } from '@/api/values';
import { checkBarcodeExists, getBarcodeDetail, previewWaybillMatch, type MatchPreview } from '@/api/warehouse';
import { inboundQueue } from '@/composables/inboundQueue';
import { useLatest } from '@/composables/useLatest';
import { ask, toast, type Question } from '@/platform/notices';
import { asText } from '@/utils/records';
import { playScanFeedback } from '@/utils/scan-feedback';
import { compactCode, normalizeWaybillCode } from '@/utils/waybill';
import { fillShortage, noProgressText } from './auto-fill';
import { linesOf } from './lines';
import type { Goods } from './useGoods';
import { useLabelPhoto } from './useLabelPhoto';

/** A stored record that is being modified. */
export interface OpenRecord {
  readonly id: Id;
  readonly barcode: string;
  readonly isMatched: boolean;
  readonly userId: Id | null;
  readonly userName: string;
  /** Pieces that it holds. */
  readonly count: number;
  /** Where it lies, unless in the file of this page. */
  readonly otherFile?: OtherFile;
}
interface OtherFile {
  readonly id: Id;
  readonly label: string;
}

interface Options {
  readonly fileId: Id;
  /** The page takes in parcel after parcel: a number that can't be used makes room for the next. */
  readonly isScan: boolean;
  /** What the orders still lack may be filled in. */
  readonly mayFill: boolean;
  readonly preview: ReturnType<typeof shallowRef<MatchPreview | undefined>>;
  readonly goods: Goods;
  readonly rescan: () => unknown;
  readonly back: () => void;
}

export const knownTitle = '物流单已存在';
export const loadFailedText = '加载物流单失败';

/** Whoever scans doesn't look at the screen: the question is heard. */
export function askAloud(question: Question): Promise<boolean> {
  playScanFeedback('duplicate');
  return ask(question);
}

export function useWaybill({ fileId, isScan, mayFill, preview, goods, rescan, back }: Options) {
  const number = ref('');
  const currentNumber = () => normalizeWaybillCode(number.value);
  const record = shallowRef<OpenRecord>();
  /** A record that has to come before anything may be saved. */
  const awaited = shallowRef<{ id: Id; otherFile?: OtherFile }>();
  const progress = shallowRef<readonly RelatedOrderProgress[]>([]);
  const isLoadingProgress = ref(false);
  const isLooking = ref(false);
  const hasFailed = ref(false);
  const photo = useLabelPhoto(currentNumber);

  const latest = useLatest();
  let lookup: Promise<void> = Promise.resolve();
  let lookedUp = '';
  let filledFor = '';
  /** The goods on the page were kept on the phone for this number. */
  let isKept = false;

  const target = (): Id => record.value?.otherFile?.id ?? fileId;

  function dropFilled(): void {
    filledFor = '';
    goods.dropFilled();
  }

  /** Ends whatever is on its way for the number. */
  function forgetNumber(): void {
    latest.cancel();
    awaited.value = undefined;
    preview.value = undefined;
    progress.value = [];
    isLoadingProgress.value = false;
    isLooking.value = false;
    hasFailed.value = false;
    lookedUp = '';
    dropFilled();
    if (!isKept) return;
    letRecordGo();
    void goods.applyPreselection();
  }

  function letRecordGo(): void {
    record.value = undefined;
    isKept = false;
    goods.replace();
  }

  /** The next parcel comes. */
  function clear(): void {
    forgetNumber();
    number.value = '';
    void photo.show('');
  }

  /** Runs a call that a save has to wait for. */
  function lookUp(call: () => Promise<void>): Promise<void> {
    isLooking.value = true;
    hasFailed.value = false;
    return (lookup = call());
  }

  async function loadProgress(isCurrent: () => boolean): Promise<void> {
    progress.value = [];
    const { matchType, orders = [], barcode } = preview.value ?? {};
    const order = matchType === 'OFFICIAL' ? orders.find(({ orderId }) => orderId) : undefined;
    isLoadingProgress.value = Boolean(order);
    if (!order) return;
    const reply = await getTrafficDetail(normalizeWaybillCode(barcode) || currentNumber(), order.orderId).catch(() => undefined);
    if (!isCurrent()) return;
    progress.value = (reply?.success && reply.result?.relatedOrders) || [];
    isLoadingProgress.value = false;
  }

  /** What was counted for the number before, and has not reached the server. */
  function takeKept(barcode: string): void {
    const kept = record.value ? undefined : inboundQueue().find(String(fileId), compactCode(barcode));
    if (!kept || kept.id) return;
    goods.replace(linesOf({ items: kept.details, schemeSnapshots: kept.schemeSnapshots }));
    isKept = true;
    filledFor = barcode;
  }

  async function runMatchPreview(): Promise<void> {
    const barcode = currentNumber();
    number.value = barcode;
    if (record.value?.otherFile && barcode !== normalizeWaybillCode(record.value.barcode)) letRecordGo();
    if (barcode !== lookedUp) {
      const wasShown = preview.value;
      forgetNumber();
      // The number field stands as long as the last answer allows it.
      if (barcode) preview.value = wasShown && { warnings: [], matched: wasShown.matched };
      takeKept(barcode);
      void photo.show(barcode);
    }
    if (!barcode || !fileId) return;
    lookedUp = barcode;
    const isCurrent = latest.begin();
    await lookUp(async () => {
      const reply = await previewWaybillMatch(target(), barcode, { loading: false }).catch(() => undefined);
      if (!isCurrent()) return;
      isLooking.value = false;
      hasFailed.value = !reply?.success;
      preview.value = (reply?.success && reply.result) || undefined;
      if (reply && !reply.success) toast(reply.message || '匹配预览失败');
    });
    if (isCurrent() && preview.value) await followPreview(preview.value, barcode, isCurrent);
  }

  async function followPreview(found: MatchPreview, barcode: string, isCurrent: () => boolean): Promise<void> {
    const progressed = loadProgress(isCurrent);
    if (!record.value && found.existingRecordId) {
      const kept = isKept ? '\n载入后，本机录入的商品不再提交。' : '';
      const content = `当前文件中已有该物流单，是否载入已有记录继续修改？${isScan ? '取消将重新扫码。' : ''}${kept}`;
      const loads = await askAloud({ title: knownTitle, content, confirmText: '载入修改', cancelText: isScan ? '重新扫码' : '取消' });
      if (!isCurrent()) return;
      if (loads) return loadRecordForEdit(found.existingRecordId);
      if (isScan) return void rescan();
    } else if (!record.value && found.permissionConflict) {
      return refuseNumber(`${barcode} 已由其他账号在当前文件中创建，当前账号无权查看或修改。`, isCurrent);
    } else if (!record.value && found.departmentDuplicate) {
      return offerOtherFile(barcode, found.duplicateLocation || '部门其它文件', isCurrent);
    }
    await progressed;
    if (isCurrent()) autoFillFromOrders();
  }

  async function refuseNumber(text: string, isCurrent: () => boolean, hint = '请重新扫码。', next = rescan): Promise<void> {
    if (!isScan) return void (await askAloud({ title: knownTitle, content: text, confirmText: '知道了', noCancel: true }));
    const again = await askAloud({ title: knownTitle, content: text + hint, confirmText: '重新扫码', cancelText: '返回' });
    if (!isCurrent()) return;
    if (again) next();
    else back();
  }

  async function offerOtherFile(barcode: string, where: string, isCurrent: () => boolean): Promise<void> {
    const reply = await checkBarcodeExists(fileId, barcode).catch(() => undefined);
    if (!isCurrent()) return;
    const known = reply?.success && reply.result?.exists && reply.result.recordId ? reply.result : undefined;
    if (!known) return refuseNumber(`${barcode} 已在「${where}」入库，当前文件不能重复录入。`, isCurrent);
    const place = known.locationLabel || where;
    if (known.settleLocked) {
      const bill = known.settleBillNo ? `（${known.settleBillNo}）` : '';
      const content = `${barcode} 已在「${place}」入库，并已生成结算单${bill}，不能再修改入库内容。`;
      return void (await askAloud({ title: '物流单已结算锁定', content, confirmText: '知道了', noCancel: true }));
    }
    const content = `${barcode} 已在「${place}」入库，是否载入该记录继续修改？保存后会更新原文件，完成后返回当前文件列表。`;
    const loads = await askAloud({ title: knownTitle, content, confirmText: '载入修改', cancelText: isScan ? '重新扫码' : '返回' });
    if (!isCurrent()) return;
    if (!loads) return void (isScan ? rescan() : back());
    if (!known.recordId || !known.groupId) return toast('记录信息不完整，无法载入修改');
    const isHere = String(known.groupId) === String(fileId);
    await loadRecordForEdit(known.recordId, isHere ? undefined : { id: known.groupId, label: known.locationLabel || known.fileName || '其它文件' });
  }

  /** Record, number and lines change together, once all has come; until then nothing can be saved over it. */
  async function loadRecordForEdit(id: Id, otherFile?: OtherFile): Promise<void> {
    const isCurrent = latest.begin();
    awaited.value = { id, otherFile };
    await lookUp(async () => {
      const reply = await getBarcodeDetail(id).catch(() => undefined);
      if (!isCurrent()) return;
      isLooking.value = false;
      const stored = reply?.success ? reply.result?.barcode : undefined;
      hasFailed.value = !stored;
      if (!stored) return reply && toast(reply.message || loadFailedText);
      const barcode = asText(stored.barcode);
      awaited.value = undefined;
      filledFor = '';
      isKept = false;
      number.value = barcode;
      lookedUp = currentNumber();
      record.value = {
        id,
        barcode,
        isMatched: Number(stored.matchStatus) === 1,
        userId: stored.userId ?? null,
        userName: asText(stored.userName),
        count: Number(stored.count) || 0,
        otherFile,
      };
      preview.value = reply!.result!.preview;
      // A change that has not reached the server comes before what it holds.
      const kept = inboundQueue().find(String(target()), compactCode(barcode));
      goods.replace(linesOf(kept?.id === String(id) ? { items: kept.details, schemeSnapshots: kept.schemeSnapshots } : reply!.result!));
      void photo.show(currentNumber(), { url: asText(stored.scanPhoto).split(',')[0] });
    });
    if (isCurrent() && record.value) await loadProgress(isCurrent);
  }

  function autoFillFromOrders(): void {
    const { matched, matchType, orders } = preview.value ?? {};
    if (!mayFill || record.value || !matched || matchType !== 'OFFICIAL' || !orders?.length || filledFor === currentNumber()) return;
    if (progress.value.length === 0) return toast(noProgressText);
    dropFilled();
    const text = fillShortage(goods.lines, preview.value!, progress.value);
    filledFor = currentNumber();
    if (text) toast(text);
  }

  return {
    number,
    currentNumber,
    record,
    awaited,
    preview,
    progress,
    isLoadingProgress,
    isLooking,
    hasFailed,
    photo,
    target,
    /** Ends when what is asked for the number has come. */
    lookedUp: () => lookup,
    /** The number stands somewhere already, and nothing of it has been loaded. */
    isKnown: () => !record.value && Boolean(preview.value?.existingRecordId || preview.value?.permissionConflict || preview.value?.departmentDuplicate),
    letRecordGo,
    clear,
    /** Questions about the number are over. */
    close: latest.cancel,
    refuseNumber,
    runMatchPreview,
    loadRecordForEdit,
    retry(): void {
      if (awaited.value) void loadRecordForEdit(awaited.value.id, awaited.value.otherFile);
      else void runMatchPreview();
    },
  };
}

export type Waybill = ReturnType<typeof useWaybill>;
