/**
 * One parcel on its way into a file: its number, what its orders expect, its goods, and the save. Whatever is on its
 * way for a number (a preview, a record, the answer to a question) ends with that number.
 */
import { computed, reactive, ref, shallowRef } from 'vue';
import type { RelatedOrderProgress } from '@/api/kit-match';
import { getTrafficDetail } from '@/api/order-waybills';
import { isScheme, listGoodsLibrary } from '@/api/goods-library';
import { preselect, readGoodsSelection, type PreselectedGoods } from '@/api/preselected-goods';
import { completeScheme } from '@/api/scheme-lines';
import type { Id } from '@/api/values';
import { batchScanBarcodes, checkBarcodeExists, getBarcodeDetail, previewWaybillMatch, type BatchScanResult, type MatchPreview } from '@/api/warehouse';
import { useBackToWarehouseDetail } from '@/composables/useBackToWarehouseDetail';
import { useCameraScan } from '@/composables/useCameraScan';
import { useDialogs } from '@/composables/useDialogs';
import { useLatest } from '@/composables/useLatest';
import { useTimer } from '@/composables/useTimer';
import type { Query } from '@/platform/address';
import { writeLog } from '@/platform/log';
import { ask, showOverlay, toast } from '@/platform/notices';
import { onUnload, topPage, usePage } from '@/platform/pages';
import { readStorage, removeStorage } from '@/platform/storage';
import { scanWithSystemDialog } from '@/utils/app-scanner';
import { handOver } from '@/utils/handover';
import { storeImages } from '@/utils/image-list';
import { nonNegative } from '@/utils/numbers';
import { asText, listFrom, recordsOf } from '@/utils/records';
import { preloadWaybillSounds, releaseScanFeedback, signalWaybillAccepted, signalWaybillRejected } from '@/utils/scan-feedback';
import { useScanInput } from '@/utils/scan-input';
import { clearScanPhoto } from '@/utils/scan-photo-cache';
import { compactCode, normalizeWaybillCode } from '@/utils/waybill';
import { fillShortage, noProgressText } from './auto-fill';
import { collapseRepeatedOutput } from './count-into-lines';
import { contentOf, expectedScheme, findScheme, findSingle, fixedLines, linesOf, newScheme, newSingle, picturesToStore, setPieces, setSets, type GoodsLines } from './lines';
import { useCounting } from './useCounting';
import { useLabelPhoto } from './useLabelPhoto';

/** A stored record that is being modified. */
interface OpenRecord {
  readonly id: Id;
  readonly barcode: string;
  readonly isMatched: boolean;
  readonly userId: Id | null;
  /** Where it lies, unless in the file of this page. */
  readonly otherFile?: OtherFile;
}
interface OtherFile {
  readonly id: Id;
  readonly label: string;
}

const busyText = '正在处理上一单，请稍候';
const knownTitle = '物流单已存在';
const loadFailedText = '加载物流单失败';
const handedOverKey = 'warehousePendingAddedGoods';

export function createInbound(query: Query) {
  const file = { id: query.groupId ?? '', name: query.groupName ?? '' };
  const source = query.source || 'scan';
  const isScan = source === 'scan';
  const isPreselected = !query.recordId && query.preselect !== '0';
  const mayFill = query.preselect === '0' && query.autoFill !== '0';

  const page = usePage();
  const isOnTop = () => topPage.value === page;
  const dialogs = useDialogs();
  const back = useBackToWarehouseDetail(() => file);
  const camera = useCameraScan({ emptyText: '未识别到物流单号' });
  const nextScan = useTimer();

  const number = ref('');
  const currentNumber = () => normalizeWaybillCode(number.value);
  const record = shallowRef<OpenRecord>();
  /** A record that has to come before anything may be saved. */
  const awaited = shallowRef<{ id: Id; otherFile?: OtherFile }>();
  const preview = shallowRef<MatchPreview>();
  const progress = shallowRef<readonly RelatedOrderProgress[]>([]);
  const isLoadingProgress = ref(false);
  const isLooking = ref(false);
  const hasFailed = ref(false);
  const saving = ref(false);
  const lines = reactive<GoodsLines>({ schemes: [], singles: [] });
  const photo = useLabelPhoto(currentNumber);

  const latest = useLatest();
  let lookup: Promise<void> = Promise.resolve();
  let lookedUp = '';
  let filledFor = '';
  /** Goods that come late belong to the parcel that asked for them. */
  let parcel = 0;

  const target = (): Id => record.value?.otherFile?.id ?? file.id;
  const isKnown = () => !record.value && Boolean(preview.value?.existingRecordId || preview.value?.permissionConflict || preview.value?.departmentDuplicate);

  function setLines(next: GoodsLines): void {
    parcel++;
    Object.assign(lines, next);
  }

  function dropFilled(): void {
    filledFor = '';
    lines.schemes = lines.schemes.filter(({ autoFilled }) => !autoFilled);
    lines.singles = lines.singles.filter(({ autoFilled }) => !autoFilled);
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
  }

  function letRecordGo(): void {
    record.value = undefined;
    setLines({ schemes: [], singles: [] });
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

  async function runMatchPreview(): Promise<void> {
    const barcode = currentNumber();
    number.value = barcode;
    if (record.value?.otherFile && barcode !== normalizeWaybillCode(record.value.barcode)) letRecordGo();
    if (barcode !== lookedUp) {
      const wasShown = preview.value;
      forgetNumber();
      // The number field stands as long as the last answer allows it.
      if (barcode) preview.value = wasShown && { warnings: [], matched: wasShown.matched };
      void photo.show(barcode);
    }
    if (!barcode || !file.id) return;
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
      const content = `当前文件中已有该物流单，是否载入已有记录继续修改？${isScan ? '取消将重新扫码。' : ''}`;
      const loads = await ask({ title: knownTitle, content, confirmText: '载入修改', cancelText: isScan ? '重新扫码' : '取消' });
      if (!isCurrent()) return;
      if (loads) return loadRecordForEdit(found.existingRecordId);
      if (isScan) return rescan();
    } else if (!record.value && found.permissionConflict) {
      return refuseNumber(`${barcode} 已由其他账号在当前文件中创建，当前账号无权查看或修改。`, isCurrent);
    } else if (!record.value && found.departmentDuplicate) {
      return offerOtherFile(barcode, found.duplicateLocation || '部门其它文件', isCurrent);
    }
    await progressed;
    if (isCurrent()) autoFillFromOrders();
  }

  async function refuseNumber(text: string, isCurrent: () => boolean, hint = '请重新扫码。'): Promise<void> {
    if (!isScan) return void (await ask({ title: knownTitle, content: text, confirmText: '知道了', noCancel: true }));
    const again = await ask({ title: knownTitle, content: text + hint, confirmText: '重新扫码', cancelText: '返回' });
    if (!isCurrent()) return;
    if (again) await rescan();
    else back();
  }

  async function offerOtherFile(barcode: string, where: string, isCurrent: () => boolean): Promise<void> {
    const reply = await checkBarcodeExists(file.id, barcode).catch(() => undefined);
    if (!isCurrent()) return;
    const known = reply?.success && reply.result?.exists && reply.result.recordId ? reply.result : undefined;
    if (!known) return refuseNumber(`${barcode} 已在「${where}」入库，当前文件不能重复录入。`, isCurrent);
    const place = known.locationLabel || where;
    if (known.settleLocked) {
      const bill = known.settleBillNo ? `（${known.settleBillNo}）` : '';
      const content = `${barcode} 已在「${place}」入库，并已生成结算单${bill}，不能再修改入库内容。`;
      return void (await ask({ title: '物流单已结算锁定', content, confirmText: '知道了', noCancel: true }));
    }
    const content = `${barcode} 已在「${place}」入库，是否载入该记录继续修改？保存后会更新原文件，完成后返回当前文件列表。`;
    const loads = await ask({ title: knownTitle, content, confirmText: '载入修改', cancelText: isScan ? '重新扫码' : '返回' });
    if (!isCurrent()) return;
    if (!loads) return isScan ? rescan() : back();
    if (!known.recordId || !known.groupId) return toast('记录信息不完整，无法载入修改');
    const isHere = String(known.groupId) === String(file.id);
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
      number.value = barcode;
      lookedUp = currentNumber();
      record.value = { id, barcode, isMatched: Number(stored.matchStatus) === 1, userId: stored.userId ?? null, otherFile };
      preview.value = reply!.result!.preview;
      setLines(linesOf(reply!.result!));
      void photo.show(currentNumber(), { url: asText(stored.scanPhoto).split(',')[0] });
    });
    if (isCurrent() && record.value) await loadProgress(isCurrent);
  }

  function autoFillFromOrders(): void {
    const { matched, matchType, orders } = preview.value ?? {};
    if (!mayFill || record.value || !matched || matchType !== 'OFFICIAL' || !orders?.length || filledFor === currentNumber()) return;
    if (progress.value.length === 0) return toast(noProgressText);
    dropFilled();
    const text = fillShortage(lines, preview.value!, progress.value);
    filledFor = currentNumber();
    if (text) toast(text);
  }

  interface Adding {
    /** What goods that stand there already grow by; 0: they stay, and new ones start with 1. */
    readonly quantity?: number;
    /** A single goods that just one expected scheme holds goes there. */
    readonly autoMatchScheme?: boolean;
  }

  async function addGoodsToLines(goods: PreselectedGoods, { quantity = 0, autoMatchScheme = false }: Adding = {}): Promise<void> {
    const own = parcel;
    const entry = await completeScheme(goods);
    if (own !== parcel) return;
    const { goodsId, barcode, goodsName } = entry;
    if (isScheme(entry)) {
      const scheme = findScheme(lines, goodsId);
      if (!scheme) lines.schemes.push(newScheme(entry, quantity || 1));
      else if (quantity > 0) setSets(scheme, scheme.sets + quantity);
      return;
    }
    const code = compactCode(barcode);
    const holding = autoMatchScheme
      ? (preview.value?.schemes ?? []).filter((scheme) => scheme.goodsId && scheme.items?.some(({ componentBarcode }) => compactCode(componentBarcode) === code))
      : [];
    if (holding.length === 1) {
      const { goodsId } = holding[0]!;
      if (!findScheme(lines, goodsId)) lines.schemes.push(newScheme(expectedScheme(holding[0]!), 0));
      const item = findScheme(lines, goodsId)!.items.find((one) => compactCode(one.barcode) === code);
      if (item?.count === 0) setPieces(item, 1);
      return;
    }
    const single = findSingle(lines, code);
    if (single) single.count = nonNegative(single.count) + quantity;
    else lines.singles.push(newSingle(barcode, goodsName, quantity || 1));
  }

  const tellFailure = (error: Error): void => toast(error.message || '添加商品失败');

  async function applyPreselection(): Promise<void> {
    const own = parcel;
    for (const goods of isPreselected ? readGoodsSelection(file.id) : []) {
      if (own !== parcel) return;
      if (isScheme(goods) && findScheme(lines, goods.goodsId)) continue;
      await addGoodsToLines(goods, { quantity: nonNegative(goods.quickQty) || 1 }).catch(tellFailure);
    }
  }

  /** What another page has left for the parcel. */
  async function takeHandedOver(): Promise<void> {
    const goods = listFrom<PreselectedGoods>(readStorage(handedOverKey)) ?? [];
    if (goods.length === 0) return;
    removeStorage(handedOverKey);
    for (const one of goods) await addGoodsToLines(one, { quantity: nonNegative(one.quickQty) || 1 }).catch(tellFailure);
  }

  async function pickGoods(): Promise<void> {
    const own = parcel;
    const found = await dialogs.open(() => import('@/components/warehouse/GoodsPicker.vue'), { library: true, withComponents: true });
    if (!found || own !== parcel) return;
    const { id, barcode, goodsName, goodsType, schemeItems } = found;
    await addGoodsToLines(preselect({ id: id ?? '', barcode, goodsName, goodsType, schemeItems: [...schemeItems] })).catch(tellFailure);
  }

  async function scanGoods(): Promise<void> {
    const own = parcel;
    try {
      const read = await scanWithSystemDialog();
      if (read.cancelled) return;
      const code = compactCode(read.code);
      const isBarcode = /^[\w-]*\d[\w-]*$/.test(code);
      const reply = await listGoodsLibrary({ pageNo: 1, pageSize: 20, ...(isBarcode ? { barcode: code } : { goodsName: code }) });
      if (own !== parcel) return;
      const goods = reply.success ? recordsOf(reply.result).find(({ barcode }) => code && compactCode(barcode) === code) : undefined;
      if (!goods) return toast('未找到对应商品或方案');
      await addGoodsToLines(preselect(goods), { autoMatchScheme: true });
    } catch (error) {
      tellFailure(error as Error);
    }
  }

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
    forgetNumber();
    number.value = '';
    void photo.show('');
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
    const changes = await ask({ title: '是否更换物流单号？', content, confirmText: '更换', cancelText: '不更换' });
    if (!changes || currentNumber() !== current || saving.value) return;
    if (open && isScan) {
      letRecordGo();
      void applyPreselection();
    }
    takeNumber(barcode);
  }

  const scan = useScanInput({
    onCode: (code) => void takeCode(code),
    isBlocked: () => saving.value || (isLooking.value && !counting.isOpen.value),
    blockedText: busyText,
  });

  const counting = useCounting({ lines, scan, isModifying: () => Boolean(record.value), isBusy: () => saving.value, save: () => saveInbound(false) });

  /** Gives what the server has done; nothing when it was not asked. */
  async function write(): Promise<BatchScanResult | undefined> {
    const open = record.value;
    const barcode = currentNumber();
    const sent = fixedLines(lines);
    const wasLooking = isLooking.value;
    await lookup;
    // What has just come is told by a question, or has replaced what was to be saved.
    if (record.value !== open || (wasLooking && isKnown())) return undefined;
    const stop = (text: string) => void toast(text);
    if (awaited.value || (source === 'modify' && !open)) return stop(loadFailedText);
    if (!barcode) return stop('请输入物流单号');
    if (!open && preview.value?.permissionConflict) return stop('该物流单由其他账号创建，当前账号无权修改');
    if (!open && contentOf(sent).details.length === 0) return stop('请至少添加一个商品');

    for (const pictures of picturesToStore(sent)) await storeImages(pictures, { merge: true });
    const scanPhoto = await photo.addressFor(barcode);
    writeLog('log', __here__, `[入库] 提交 scanPhoto=${scanPhoto ?? '(无)'}`);
    const waybill = { id: open?.id ?? null, originalBarcode: open?.barcode ?? '', barcode, userId: open?.userId ?? null, scanPhoto, ...contentOf(sent) };
    const reply = await batchScanBarcodes(open?.otherFile?.id ?? file.id, [waybill]);
    if (!reply.success) return stop(reply.message || '保存失败');
    return reply.result ?? {};
  }

  async function saveInbound(goesOn: boolean): Promise<void> {
    if (saving.value) return;
    if (photo.uploading.value) return toast('快照上传中，请稍候');
    const barcode = currentNumber();
    saving.value = true;
    const hide = showOverlay('保存中...');
    let result: BatchScanResult | undefined;
    try {
      result = await write();
    } catch (error) {
      writeLog('error', __here__, '物流入库保存失败', error);
      toast((error as Error).message || '保存失败');
    } finally {
      hide();
    }
    const conflicts = [...(result?.conflictBarcodes ?? []), ...(result?.permissionConflictBarcodes ?? [])];
    const isForbidden = Number(result?.permissionConflictCount) > 0;
    if (!result || isForbidden || Number(result.conflictCount) > 0) {
      saving.value = false;
      if (!result) return;
      const numbers = conflicts.join('、') || barcode;
      const reason = isForbidden ? '已由其他账号在当前文件中创建，当前账号无权查看或修改，本次未保存。' : '已在部门其它文件中入库，本次未保存。';
      if (!isOnTop()) return toast(`${numbers} ${reason}`);
      return refuseNumber(`${numbers} ${reason}`, () => currentNumber() === barcode && isOnTop(), '可重新扫码录入其它物流单。');
    }

    latest.cancel();
    clearScanPhoto(barcode);
    handOver('warehouseListNeedsRefresh', true);
    const done = record.value || source === 'modify' ? '保存' : '入库';
    toast(Number(result.matchedCount) > 0 ? `${done}并匹配成功` : `${done}成功`, { icon: 'success' });
    // Busy until the page has gone: another tap would write again.
    if (!goesOn) return back(500);
    letRecordGo();
    forgetNumber();
    number.value = '';
    void photo.show('');
    saving.value = false;
    void applyPreselection();
    nextScan.after(500, startScan);
  }

  function retry(): void {
    if (awaited.value) void loadRecordForEdit(awaited.value.id, awaited.value.otherFile);
    else void runMatchPreview();
  }

  async function begin(): Promise<void> {
    preloadWaybillSounds();
    if (query.recordId) return loadRecordForEdit(query.recordId);
    void applyPreselection();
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

  return {
    source,
    number,
    record,
    preview,
    progress,
    isLoadingProgress,
    isLooking,
    hasFailed,
    awaited,
    saving,
    lines,
    photo,
    scan,
    dialogs,
    counting,
    filledCount: computed(() => [...lines.schemes, ...lines.singles].filter(({ autoFilled }) => autoFilled).length),
    begin,
    retry,
    runMatchPreview,
    takeHandedOver,
    pickGoods,
    scanGoods,
    saveInbound,
  };
}

export type Inbound = ReturnType<typeof createInbound>;
