/**
 * Writes the parcel on the page. What the server has not confirmed when the page is left goes on from the phone's own
 * queue, and stands in the record list of its file until it has arrived.
 */
import { ref, type Ref } from 'vue';
import { contentOf, fixedLines, picturesToStore, type GoodsLines } from '@/api/goods-lines';
import { settleLockedText } from '@/api/record-relations';
import type { BatchScanResult } from '@/api/warehouse';
import { inboundQueue, type PendingEntry } from '@/composables/inboundQueue';
import { writeLog } from '@/platform/log';
import { showOverlay, toast } from '@/platform/notices';
import { onUnload, topPage, usePage } from '@/platform/pages';
import { storeImages } from '@/utils/files/image-list';
import { currentDateTimeText } from '@/utils/format';
import { handOver } from '@/utils/handover';
import { asText } from '@/utils/records';
import { playScanFeedback } from '@/utils/scan/scan-feedback';
import { clearScanPhoto } from '@/utils/scan/scan-photo-cache';
import { storageFullText } from '@/utils/unsent';
import { isTaken, type Parcel } from './parcel';
import type { LabelPhoto } from './useLabelPhoto';
import { askAloud, knownTitle, loadFailedText, type Next, type Waybill } from './useWaybill';

interface Options {
  readonly parcel: Readonly<Ref<Parcel>>;
  /** As the parcel is written. */
  readonly currentNumber: () => string;
  readonly waybill: Waybill;
  readonly lines: GoodsLines;
  readonly photo: LabelPhoto;
  readonly source: string;
}

/** The user may be at the next parcel already. */
function tellFailure(message?: string): undefined {
  playScanFeedback('logisticsFail');
  toast(message || '保存失败');
}

export function useSaving({ parcel, currentNumber, waybill, lines, photo, source }: Options) {
  /** A stored record is to be changed: without one there is nothing to save. */
  const isModifying = source === 'modify';
  /** What a whole van has brought. */
  const isBulk = source === 'bulk';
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
  /** What the server has made of a new parcel without a word, under the number that it had before. */
  let arrived: Awaited<ReturnType<typeof queue.findArrived>>;

  function entryOf({ record, owner, barcode: lookedUp, freeSince }: Parcel, barcode: string, sent: GoodsLines, scanPhoto: string | null): PendingEntry {
    const now = currentDateTimeText();
    return {
      groupId: String(waybill.target()),
      barcode,
      id: asText(record?.id),
      originalBarcode: record?.barcode ?? '',
      opened: record?.opened,
      userId: owner?.id ?? '',
      userName: owner?.name ?? '',
      ...contentOf(sent),
      scanPhoto,
      storedCount: record?.count ?? 0,
      matchStatus: record?.isMatched ? 1 : 0,
      firstScanTime: now,
      lastScanTime: now,
      freeSince: lookedUp === barcode ? freeSince : undefined,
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
    const before = parcel.value;
    const barcode = currentNumber();
    let sent = fixedLines(lines);
    const isEmpty = () => contentOf(sent).details.length === 0;
    await waybill.lookedUp();
    const now = parcel.value;
    // What has just come is told by a question, or has replaced what was to be saved.
    if (now.record !== before.record || (before.stage === 'looking' && isTaken(now))) return undefined;
    const stop = (text: string) => void toast(text);
    if (now.awaited || (isModifying && !now.record)) return stop(now.isSettled ? settleLockedText : loadFailedText);
    if (!barcode) return stop(isBulk ? '请输入整车标识' : '请输入物流单号');
    if (isBulk && !now.owner?.id) return stop('请选择货主用户');
    if (!now.record && now.preview?.permissionConflict) return stop('该物流单由其他账号创建，当前账号无权修改');
    if (!now.record && isEmpty()) {
      await waybill.filled();
      if (parcel.value.barcode !== now.barcode) return undefined;
      sent = fixedLines(lines);
      if (isEmpty()) return stop('请至少添加一个商品');
    }
    waybill.keepGoods();

    await storePictures(sent);
    const scanPhoto = await photo.addressFor(barcode);
    writeLog('log', __here__, `[入库] 提交 scanPhoto=${scanPhoto ?? '(无)'}`);
    let entry = entryOf(now, barcode, sent, scanPhoto);
    if (isLeft) return keep(entry);
    if (unconfirmed?.barcode !== barcode) {
      // The same parcel under another number takes the place of what was sent.
      const isSame = now.record ? unconfirmed?.id === entry.id : isNew && now.goodsFrom !== 'phone';
      if (unconfirmed && isSame) {
        if (!now.record) arrived = (await queue.findArrived(unconfirmed)) ?? arrived;
        queue.drop(unconfirmed);
      } else letGo();
      isNew = !queue.find(entry.groupId, barcode);
    }
    if (!now.record) entry = { ...entry, ...arrived };
    unconfirmed = entry;
    const reply = await send(entry);
    unconfirmed = undefined;
    if (!reply) return undefined;
    // A refused one waits in its file for the user.
    if (isLeft) return reply.success ? void queue.confirm(reply.sent, reply.result ?? {}) : keep({ ...entry, ...reply.taken, refused: reply.message || '保存失败' });
    if (!reply.success) return tellFailure(reply.message);
    queue.done(reply.sent);
    arrived = undefined;
    return reply.result ?? {};
  }

  /** What the file holds under the number is replaced only if the user says so. */
  async function send(entry: PendingEntry): Promise<Awaited<ReturnType<typeof queue.write>> | undefined> {
    const reply = await queue.write(entry);
    const { replaces, refused = '' } = (!isLeft && reply.taken) || {};
    if (!replaces) return reply;
    const isAgreed = await askAloud({ title: knownTitle, content: refused, confirmText: '替换', danger: true });
    if (isLeft) return reply;
    if (isNew) queue.drop(entry);
    return isAgreed ? queue.write({ ...entry, id: replaces, originalBarcode: entry.barcode }) : undefined;
  }

  function keep(entry: PendingEntry): undefined {
    if (queue.put(entry)) void queue.sync();
    else toast(storageFullText);
  }

  /** The queue goes on with it. */
  function letGo(): void {
    if (unconfirmed && !queue.release(unconfirmed)) toast(storageFullText);
    unconfirmed = undefined;
    arrived = undefined;
  }

  /** Tells what came of it, and what the user wants now. Busy until the page has gone after its last parcel: another tap would write again. */
  async function save(isLast: boolean): Promise<'saved' | Next> {
    if (photo.uploading.value && !isLeft) return void toast('快照上传中，请稍候');
    const barcode = currentNumber();
    saving.value = true;
    if (!isLeft) hideOverlay = showOverlay('保存中...', { mayLeave: true });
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
    if (isLeft) return undefined;
    const isForbidden = Number(result?.permissionConflictCount) > 0;
    if (!result || isForbidden || Number(result.conflictCount) > 0) {
      saving.value = false;
      if (!result) return undefined;
      const conflicts = [...(result.conflictBarcodes ?? []), ...(result.permissionConflictBarcodes ?? [])];
      const { record, preview } = parcel.value;
      const place = record && !preview?.departmentDuplicate ? '已是另一物流单的单号' : '已在部门其它文件中入库';
      const reason = isForbidden ? '已由其他账号在当前文件中创建，当前账号无权查看或修改，本次未保存。' : `${place}，本次未保存。`;
      const text = `${conflicts.join('、') || barcode} ${reason}`;
      const isHere = () => topPage.value === page && currentNumber() === barcode;
      if (!isHere()) return void toast(text);
      const next = await waybill.refuse(text, '可重新扫码录入其它物流单。');
      return isHere() ? next : undefined;
    }

    waybill.close();
    clearScanPhoto(barcode);
    handOver('warehouseListNeedsRefresh', true);
    const done = parcel.value.record || isModifying ? '保存' : '入库';
    toast(Number(result.matchedCount) > 0 ? `${done}并匹配成功` : `${done}成功`, { icon: 'success' });
    saving.value = isLast;
    return 'saved';
  }

  onUnload(() => {
    isLeft = true;
    hideOverlay?.();
    if (!saving.value) letGo();
  });

  return {
    saving,
    save,
    /** A save got no answer: the queue brings it there, whatever is scanned next. */
    isUnanswered: (): boolean => Boolean(unconfirmed),
    letGo,
    /** The user doesn't want what could not be saved. */
    giveUp(): void {
      if (!unconfirmed || !isNew) return;
      queue.drop(unconfirmed);
      unconfirmed = undefined;
    },
  };
}
