/**
 * Learns what is known of a waybill number, and asks what is to become of one that is stored already. Whatever is on
 * its way for a number (a preview, a record, the answer to a question) ends with that number.
 */
import type { Ref, ShallowRef } from 'vue';
import { contentOf, linesOf } from '@/api/goods-lines';
import { getTrafficDetail } from '@/api/order-waybills';
import { isSettleLocked, settleLockedText } from '@/api/record-relations';
import type { Id } from '@/api/values';
import { checkBarcodeExists, getBarcodeDetail, previewWaybillMatch, type MatchPreview, type WarehouseRecord } from '@/api/warehouse';
import { inboundQueue } from '@/composables/inboundQueue';
import { useLatest } from '@/composables/useLatest';
import { ask, toast, type Question } from '@/platform/notices';
import { asText } from '@/utils/records';
import { playScanFeedback } from '@/utils/scan/scan-feedback';
import { compactCode, normalizeWaybillCode } from '@/utils/waybill';
import { fillShortage, noProgressText } from './auto-fill';
import { noParcel, type Parcel, type RecordPlace } from './parcel';
import type { Goods } from './useGoods';
import type { LabelPhoto } from './useLabelPhoto';

interface Options {
  readonly parcel: ShallowRef<Parcel>;
  /** As scanned or typed. */
  readonly number: Ref<string>;
  /** As the parcel is written. */
  readonly currentNumber: () => string;
  readonly fileId: Id;
  /** The page takes in parcel after parcel: a number that can't be used makes room for the next. */
  readonly isScan: boolean;
  /** What the orders still lack may be filled in. */
  readonly mayFill: boolean;
  readonly goods: Goods;
  readonly photo: LabelPhoto;
}

/** What the user wants now: scan another parcel in place of this one, or go back to the file. */
export type Next = 'rescan' | 'leave' | undefined;

export const knownTitle = '物流单已存在';
export const loadFailedText = '加载物流单失败';

/** Whoever scans doesn't look at the screen: the question is heard. */
export function askAloud(question: Question): Promise<boolean | undefined> {
  playScanFeedback('duplicate');
  return ask(question);
}

export function useWaybill({ parcel, number, currentNumber, fileId, isScan, mayFill, goods, photo }: Options) {
  const latest = useLatest();
  let lookup: Promise<void> = Promise.resolve();
  let filling: Promise<void> | undefined;

  const target = (): Id => parcel.value.record?.otherFile?.id ?? fileId;
  const learn = (news: Partial<Parcel>): void => void (parcel.value = { ...parcel.value, ...news });

  /** Another number, or none. A record gets it, unless the next parcel comes. */
  function change({ barcode = '', isNext = false, photoPath = '' }): void {
    const { record, owner, goodsFrom } = parcel.value;
    const isRenamed = record && !isNext;
    latest.cancel();
    number.value = barcode;
    parcel.value = isRenamed ? { stage: 'stored', barcode, record, owner } : { ...noParcel, barcode, owner: record ? undefined : owner };
    if (isNext || goodsFrom === 'phone') void goods.startAnew();
    else goods.dropFilled();
    if (barcode && !isRenamed) takeKept(barcode);
    void photo.show(barcode, { path: photoPath, stays: Boolean(isRenamed) });
  }

  /** What was counted for the number before, and has not reached the server. */
  function takeKept(barcode: string): void {
    const kept = inboundQueue().find(String(fileId), compactCode(barcode));
    if (!kept || kept.id) return;
    goods.replace(linesOf({ items: kept.details, schemeSnapshots: kept.schemeSnapshots }));
    learn({ goodsFrom: 'phone' });
  }

  async function loadProgress(isCurrent: () => boolean): Promise<void> {
    const { barcode, preview: { matchType, orders = [], barcode: matched } = {} } = parcel.value;
    const order = matchType === 'OFFICIAL' ? orders.find(({ orderId }) => orderId) : undefined;
    const reply = order && (await getTrafficDetail(normalizeWaybillCode(matched) || barcode, order.orderId).catch(() => undefined));
    if (isCurrent()) learn({ progress: (reply?.success && reply.result?.relatedOrders) || [] });
  }

  /** Asks for the number as it stands in the field. */
  async function look(photoPath?: string): Promise<Next> {
    const barcode = currentNumber();
    number.value = barcode;
    if (barcode !== parcel.value.barcode) change({ barcode, photoPath });
    if (!barcode || !fileId) return undefined;
    const isCurrent = latest.begin();
    learn({ stage: 'looking', awaited: undefined });
    const asked = previewWaybillMatch(target(), barcode, { loading: false }).catch(() => undefined);
    await (lookup = asked.then((reply) => {
      if (!isCurrent()) return;
      const preview = (reply?.success && reply.result) || undefined;
      const stage = !reply?.success ? 'failed' : parcel.value.record ? 'stored' : 'new';
      learn({ stage, preview, progress: undefined, freeSince: preview && !preview.existingRecordId ? Date.now() : undefined });
      if (reply && !reply.success) toast(reply.message || '匹配预览失败');
    }));
    if (!isCurrent() || !parcel.value.preview) return undefined;
    const next = await follow(parcel.value.preview, isCurrent);
    return isCurrent() ? next : undefined;
  }

  async function follow(found: MatchPreview, isCurrent: () => boolean): Promise<Next> {
    const progressed = loadProgress(isCurrent);
    const { barcode, record } = parcel.value;
    if (!record && found.existingRecordId) {
      const content = `当前文件中已有该物流单，是否载入已有记录继续修改？${isScan ? '取消将重新扫码。' : ''}${replacedText()}`;
      const loads = await askAloud({ title: knownTitle, content, confirmText: '载入修改', cancelText: isScan ? '重新扫码' : '取消' });
      if (!isCurrent()) return undefined;
      if (loads) return load({ id: found.existingRecordId });
      if (isScan) return 'rescan';
    } else if (!record && found.permissionConflict) {
      return refuse(`${barcode} 已由其他账号在当前文件中创建，当前账号无权查看或修改。`);
    } else if (!record && found.departmentDuplicate) {
      return offerOtherFile(barcode, found.duplicateLocation || '部门其它文件', isCurrent);
    }
    await (filling = progressed.then(() => (isCurrent() ? fillFromOrders() : undefined)));
    return undefined;
  }

  const replacedText = (): string => (goods.lines.schemes.length + goods.lines.singles.length > 0 ? '\n载入后，本机录入的商品不再提交。' : '');

  /** The number can't be used here. */
  async function refuse(text: string, hint = '请重新扫码。'): Promise<Next> {
    if (!isScan) return void (await askAloud({ title: knownTitle, content: text, confirmText: '知道了', noCancel: true }));
    return (await askAloud({ title: knownTitle, content: text + hint, confirmText: '重新扫码', cancelText: '返回' })) ? 'rescan' : 'leave';
  }

  async function offerOtherFile(barcode: string, where: string, isCurrent: () => boolean): Promise<Next> {
    const reply = await checkBarcodeExists(fileId, barcode).catch(() => undefined);
    if (!isCurrent()) return undefined;
    const known = reply?.success && reply.result?.exists && reply.result.recordId ? reply.result : undefined;
    if (!known) return refuse(`${barcode} 已在「${where}」入库，当前文件不能重复录入。`);
    const place = known.locationLabel || where;
    if (known.settleLocked) {
      const bill = known.settleBillNo ? `（${known.settleBillNo}）` : '';
      const content = `${barcode} 已在「${place}」入库，并已生成结算单${bill}，不能再修改入库内容。`;
      return void (await askAloud({ title: '物流单已结算锁定', content, confirmText: '知道了', noCancel: true }));
    }
    const content = `${barcode} 已在「${place}」入库，是否载入该记录继续修改？保存后会更新原文件，完成后返回当前文件列表。${replacedText()}`;
    const loads = await askAloud({ title: knownTitle, content, confirmText: '载入修改', cancelText: isScan ? '重新扫码' : '返回' });
    if (!isCurrent()) return undefined;
    if (!loads) return isScan ? 'rescan' : 'leave';
    if (!known.recordId || !known.groupId) return void toast('记录信息不完整，无法载入修改');
    const otherFile = { id: known.groupId, label: known.locationLabel || known.fileName || '其它文件' };
    return load({ id: known.recordId, otherFile: String(known.groupId) === String(fileId) ? undefined : otherFile });
  }

  /** Record, number and lines change together, once all has come; until then nothing can be saved over it. */
  async function load(place: RecordPlace): Promise<undefined> {
    const isCurrent = latest.begin();
    learn({ stage: 'looking', awaited: place });
    const asked = getBarcodeDetail(place.id).catch(() => undefined);
    await (lookup = asked.then((reply) => {
      if (!isCurrent()) return;
      const { barcode: stored, preview, ...content } = (reply?.success && reply.result) || {};
      const isSettled = stored && isSettleLocked(stored);
      if (stored && !isSettled) return open(place, stored, preview, content);
      learn({ stage: 'failed', isSettled });
      if (reply) toast(isSettled ? settleLockedText : reply.message || loadFailedText);
    }));
    if (isCurrent() && parcel.value.record) await loadProgress(isCurrent);
  }

  function open(place: RecordPlace, stored: WarehouseRecord, preview: MatchPreview | undefined, content: Parameters<typeof linesOf>[0]): void {
    number.value = asText(stored.barcode);
    const barcode = currentNumber();
    const userId = asText(stored.userId);
    // A change that has not reached the server comes before what it holds.
    const waiting = inboundQueue().find(String(place.otherFile?.id ?? fileId), barcode);
    const kept = waiting?.id === String(place.id) ? waiting : undefined;
    const opened = kept ? kept.opened : { barcode, userId, ...contentOf(linesOf(content)) };
    parcel.value = {
      stage: 'stored',
      barcode,
      preview,
      record: { ...place, barcode: number.value, isMatched: Number(stored.matchStatus) === 1, opened, count: Number(stored.count) || 0 },
      owner: { id: userId, name: asText(stored.userName) },
    };
    goods.replace(linesOf(kept ? { items: kept.details, schemeSnapshots: kept.schemeSnapshots } : content));
    void photo.show(barcode, { url: asText(stored.scanPhoto).split(',')[0] });
  }

  function fillFromOrders(): void {
    const { record, preview, progress = [], goodsFrom } = parcel.value;
    if (!mayFill || record || goodsFrom || !preview?.matched || preview.matchType !== 'OFFICIAL' || !preview.orders?.length) return;
    if (progress.length === 0) return toast(noProgressText);
    const text = fillShortage(goods.lines, preview, progress);
    learn({ goodsFrom: 'orders' });
    if (text) toast(text);
  }

  return {
    target,
    /** Ends when what is asked for the number has come. */
    lookedUp: () => lookup,
    /** Ends when what its orders lack has been filled in. */
    filled: () => (mayFill ? filling : undefined),
    look,
    load,
    refuse,
    /** The parcel is saved with the goods that the user has seen: what its orders lack comes too late. */
    keepGoods: (): void => learn({ goodsFrom: parcel.value.goodsFrom ?? 'orders' }),
    /** The next parcel comes, with goods of its own. */
    startNext: () => change({ isNext: true }),
    /** Questions about the number are over. */
    close: latest.cancel,
  };
}

export type Waybill = ReturnType<typeof useWaybill>;
