/**
 * Writes the parcel on the page. What the server has not confirmed when the page is left goes on from the phone's own
 * queue, and stands in the record list of its file until it has arrived.
 */
import { ref } from 'vue';
import type { BatchScanResult } from '@/api/warehouse';
import { inboundQueue, type PendingEntry } from '@/composables/inboundQueue';
import { writeLog } from '@/platform/log';
import { showOverlay, toast } from '@/platform/notices';
import { onUnload, topPage, usePage } from '@/platform/pages';
import { currentDateTimeText } from '@/utils/format';
import { handOver } from '@/utils/handover';
import { storeImages } from '@/utils/image-list';
import { asText } from '@/utils/records';
import { playScanFeedback } from '@/utils/scan-feedback';
import { clearScanPhoto } from '@/utils/scan-photo-cache';
import { storageFullText } from '@/utils/unsent';
import { contentOf, fixedLines, picturesToStore, type GoodsLines } from './lines';
import { askAloud, knownTitle, loadFailedText, type OpenRecord, type Waybill } from './useWaybill';

interface Options {
  /** A stored record is to be changed: without one there is nothing to save. */
  readonly isModifying: boolean;
  readonly waybill: Waybill;
  readonly lines: GoodsLines;
  readonly back: (delay?: number) => void;
  /** Makes the page ready for the next parcel. */
  readonly goOn: () => void;
  /** Scans another parcel in place of one that can't be saved. What was counted belongs to that one. */
  readonly skip: () => void;
}

const replaceQuestion = { title: knownTitle, content: '当前文件中已有该物流单，保存会替换其中已有的商品。', confirmText: '替换', danger: true };

/** The user may be at the next parcel already. */
function tellFailure(message?: string): undefined {
  playScanFeedback('logisticsFail');
  toast(message || '保存失败');
}

export function useSaving({ isModifying, waybill, lines, back, goOn, skip }: Options) {
  const { record, awaited, preview, photo, currentNumber } = waybill;
  const page = usePage();
  // Of whoever counts here, also when the page is left because the login has ended.
  const queue = inboundQueue();
  const saving = ref(false);
  let isLeft = false;
  let hideOverlay: (() => void) | undefined;
  /** What was sent last, while there is no answer to it: also kept on the phone, should the app end. */
  let unconfirmed: PendingEntry | undefined;
  /** Nothing of it was there before this page. */
  let isNew = false;

  function entryOf(open: OpenRecord | undefined, barcode: string, sent: GoodsLines, scanPhoto: string | null): PendingEntry {
    const content = contentOf(sent);
    const now = currentDateTimeText();
    return {
      groupId: String(waybill.target()),
      barcode,
      id: asText(open?.id),
      originalBarcode: open?.barcode ?? '',
      userId: asText(open?.userId),
      userName: open?.userName ?? '',
      ...content,
      scanPhoto,
      storedCount: open?.count ?? 0,
      isProblem: content.details.some(({ isProblem }) => isProblem) ? 1 : 0,
      shortageEvidence: '',
      remark: '',
      matchStatus: open?.isMatched ? 1 : 0,
      firstScanTime: now,
      lastScanTime: now,
    };
  }

  /** Uploads what the lines show. Pieces that were counted don't wait for a picture once the page has gone. */
  async function storePictures(sent: GoodsLines): Promise<void> {
    for (const pictures of picturesToStore(sent)) {
      try {
        await storeImages(pictures, { merge: !isLeft });
      } catch (error) {
        if (!isLeft) throw error;
        toast('有图片未能上传，商品数量照常保存');
      }
    }
  }

  /** Gives what the server has done; nothing when it was not asked, or when the page doesn't wait for it. */
  async function write(): Promise<BatchScanResult | undefined> {
    const open = record.value;
    const barcode = currentNumber();
    const sent = fixedLines(lines);
    const wasLooking = waybill.isLooking.value;
    await waybill.lookedUp();
    // What has just come is told by a question, or has replaced what was to be saved.
    if (record.value !== open || (wasLooking && waybill.isKnown())) return undefined;
    const stop = (text: string) => void toast(text);
    if (awaited.value || (isModifying && !open)) return stop(loadFailedText);
    if (!barcode) return stop('请输入物流单号');
    if (!open && preview.value?.permissionConflict) return stop('该物流单由其他账号创建，当前账号无权修改');
    if (!open && contentOf(sent).details.length === 0) return stop('请至少添加一个商品');
    const replaced = open || isLeft ? undefined : preview.value?.existingRecordId;
    if (replaced && !(await askAloud(replaceQuestion))) return undefined;

    await storePictures(sent);
    const scanPhoto = await photo.addressFor(barcode);
    writeLog('log', __here__, `[入库] 提交 scanPhoto=${scanPhoto ?? '(无)'}`);
    const entry = { ...entryOf(open, barcode, sent, scanPhoto), ...(replaced && { id: String(replaced), originalBarcode: barcode }) };
    if (isLeft) return keep(entry);
    if (unconfirmed?.barcode !== barcode) {
      letGo();
      isNew = !queue.find(entry.groupId, barcode);
    }
    unconfirmed = entry;
    const reply = await queue.write(entry);
    unconfirmed = undefined;
    if (isLeft) return void (reply.success ? queue.confirm(entry, reply.result ?? {}) : keep(entry));
    if (!reply.success) return tellFailure(reply.message);
    queue.drop(entry);
    return reply.result ?? {};
  }

  function keep(entry: PendingEntry): undefined {
    if (queue.put(entry)) void queue.sync();
    else toast(storageFullText);
  }

  /** The queue goes on with it. */
  function letGo(): void {
    if (unconfirmed && !queue.release(unconfirmed)) toast(storageFullText);
    unconfirmed = undefined;
  }

  async function saveInbound(goesOn: boolean): Promise<void> {
    if (saving.value) return;
    if (photo.uploading.value && !isLeft) return toast('快照上传中，请稍候');
    const barcode = currentNumber();
    saving.value = true;
    if (!isLeft) hideOverlay = showOverlay('保存中...');
    let result: BatchScanResult | undefined;
    try {
      result = await write();
    } catch (error) {
      writeLog('error', __here__, '物流入库保存失败', error);
      if (isLeft) letGo();
      else tellFailure((error as Error).message);
    } finally {
      hideOverlay?.();
    }
    if (isLeft) return;
    const isForbidden = Number(result?.permissionConflictCount) > 0;
    if (!result || isForbidden || Number(result.conflictCount) > 0) {
      saving.value = false;
      if (!result) return;
      const conflicts = [...(result.conflictBarcodes ?? []), ...(result.permissionConflictBarcodes ?? [])];
      const reason = isForbidden ? '已由其他账号在当前文件中创建，当前账号无权查看或修改，本次未保存。' : '已在部门其它文件中入库，本次未保存。';
      const text = `${conflicts.join('、') || barcode} ${reason}`;
      const isHere = () => topPage.value === page && currentNumber() === barcode;
      return isHere() ? waybill.refuseNumber(text, isHere, '可重新扫码录入其它物流单。', skip) : toast(text);
    }

    waybill.close();
    clearScanPhoto(barcode);
    handOver('warehouseListNeedsRefresh', true);
    const done = record.value || isModifying ? '保存' : '入库';
    toast(Number(result.matchedCount) > 0 ? `${done}并匹配成功` : `${done}成功`, { icon: 'success' });
    // Busy until the page has gone: another tap would write again.
    if (!goesOn) return back(500);
    waybill.letRecordGo();
    waybill.clear();
    saving.value = false;
    goOn();
  }

  onUnload(() => {
    isLeft = true;
    hideOverlay?.();
    if (!saving.value) letGo();
  });

  return {
    saving,
    saveInbound,
    /** The user doesn't want what could not be saved. */
    giveUp(): void {
      if (!unconfirmed || !isNew) return;
      queue.drop(unconfirmed);
      unconfirmed = undefined;
    },
  };
}
