/**
 * Counts a parcel: each scan of a goods barcode is one piece more. Codes come from a scan head, from the camera's
 * window, or one by one from the scan dialog. A save waits for the pieces that are still being looked up.
 */
import { computed, reactive, ref, shallowRef, watch, type Ref } from 'vue';
import { isScheme, listGoodsLibrary, type GoodsLibraryItem } from '@/api/goods-library';
import { findScheme, newScheme, newSingle, type GoodsLines } from '@/api/goods-lines';
import { preselect } from '@/api/preselected-goods';
import { completeScheme } from '@/api/scheme-lines';
import { toast } from '@/platform/notices';
import { closeContinuousScan, hasCameraScanner, openContinuousScan, scanWithSystemDialog, updateScanPanel } from '@/utils/app-scanner';
import { recordsOf } from '@/utils/records';
import { inBackground } from '@/utils/request';
import type { ScanInputBinding } from '@/utils/scan-input';
import { answeredSoon, preloadScanSounds, signalCountBad, signalCountOk } from '@/utils/scan/scan-feedback';
import { playNativeCountFeedback, showNativeScanToast } from '@/utils/scan/scan-quenta';
import { compactCode } from '@/utils/waybill';
import { addSet, collapseRepeatedOutput, componentKey, countIntoLines, isGoodsCode, moveCounted, setKey, singleKey, type CountedPiece } from './count-into-lines';
import type { Parcel } from './parcel';

interface Options {
  /**
   * Changed in place: counting raises pieces and adds lines here, and the rows below are computed
   * from it.
   */
  readonly lines: GoodsLines;
  /** Changes when the lines are another parcel's. */
  readonly generation: Readonly<Ref<number>>;
  readonly parcel: Readonly<Ref<Parcel>>;
  readonly scan: ScanInputBinding;
  readonly saving: Readonly<Ref<boolean>>;
  readonly save: () => unknown;
}

/**
 * Milliseconds in which the same code is taken for the same piece still in view. A refused repeat
 * doesn't extend them: of scans at 0, 500 and 700 the last one counts again.
 */
const repeatWindow = 600;
/**
 * Milliseconds between the request to save and the save, in which one more scan can still come in.
 */
const saveDelay = 260;
const [mostCountedRows, mostRefusedRows] = [10, 8];

/** What one opening of the dialog knows: late replies of the one before change nothing. */
const newTally = (barcode = '') => ({
  /** Of the parcel; empty when it was counted before its number was known. */
  barcode,
  counted: new Set<string>(),
  seenAt: new Map<string, number>(),
  inProcess: new Set<string>(),
  lookups: new Map<string, Promise<GoodsLibraryItem | undefined>>(),
});

/**
 * A code goes to countScannedCode, which adds it to a line at once or has countNewGoods look it
 * up; both end in accept or refuse, which update sounds, rows and panel. Each opening has its own
 * tally object, and a reply is dropped when that object is no longer the current one.
 */
export function useCounting({ lines, generation, parcel, scan, saving, save }: Options) {
  const isOpen = ref(false);
  const inWindow = ref(false);
  // True while the window gives its own feedback; the page's sounds then step in only if the
  // native one reports that it didn't play.
  let isNativeWindow = false;
  const last = shallowRef<{ ok: boolean; text: string }>();
  const count = ref(0);
  const refused = reactive(new Map<string, { reason: string; count: number }>());
  /** When each line was counted last: the newest stand below. */
  const order = reactive(new Map<string, number>());
  // Runs on from one opening to the next, so that the places in order stay comparable.
  let sequence = 0;
  let tally = newTally();
  // Keeps the counting active after the dialog has closed, so that pieces still being looked up
  // reach the lines before the save.
  let saveRequested = false;
  let isLeft = false;
  let saveTimer: ReturnType<typeof setTimeout> | undefined;

  const rows = computed(() => {
    const all = [
      ...lines.singles.map((line) => ({ key: singleKey(line.barcode), code: line.barcode, name: line.name || line.barcode, count: line.count, kind: '' })),
      ...lines.schemes.flatMap((scheme) =>
        scheme.items.map((item) => ({
          key: componentKey(scheme, item.barcode),
          code: item.barcode,
          name: item.name || item.barcode,
          count: item.count,
          kind: scheme.name || '方案',
        })),
      ),
    ];
    const place = (key: string) => order.get(key) ?? 0;
    // Lines without pieces are hidden. Those not counted here have place 0 and come first, sorted
    // by name.
    return all.filter((row) => row.count > 0).sort((a, b) => place(a.key) - place(b.key) || a.name.localeCompare(b.name, 'zh-Hans-CN'));
  });
  const total = computed(() => rows.value.reduce((sum, row) => sum + row.count, 0));

  function pushPanel(): void {
    if (!inWindow.value) return;
    const unknown = refused.size > 0 ? ` · 未识别 ${refused.size}` : '';
    updateScanPanel({
      scanned: rows.value.length,
      totalCount: total.value,
      header: `本次 ${count.value} 件 · 本单 ${total.value} 件${unknown}`,
      status: last.value ? (last.value.ok ? `＋1 ${last.value.text}` : '未计数') : '对准商品69码',
      busy: false,
      rows: [
        ...rows.value.slice(-mostCountedRows).map((row) => ({ barcode: row.name, status: [row.code, row.kind].filter(Boolean).join(' · '), count: row.count })),
        ...[...refused].slice(-mostRefusedRows).map(([code, { reason }]) => ({ barcode: code, status: reason.replace(code, '').trim() || '未识别', count: 0 })),
      ],
    });
  }

  // Must run after the lines were changed: the key in counted tells the next piece to add instead
  // of starting anew. A line of 5 goes to 1 with the first scan and to 2 with the second.
  function accept({ key, name }: CountedPiece): true {
    tally.counted.add(key);
    order.set(key, ++sequence);
    if (!(isNativeWindow && playNativeCountFeedback(true))) signalCountOk();
    count.value++;
    last.value = { ok: true, text: name };
    pushPanel();
    return true;
  }

  function refuse(code: string, reason: string): false {
    if (!(isNativeWindow && playNativeCountFeedback(false))) signalCountBad(reason);
    last.value = { ok: false, text: reason };
    // The same code refused twice stays one entry with count 2, so the number of unrecognized
    // codes counts codes, not scans.
    refused.set(code, { reason, count: (refused.get(code)?.count ?? 0) + 1 });
    pushPanel();
    return false;
  }

  // When the orders have filled in schemes, pieces that were counted as singles move into them. It
  // runs synchronously, so the next scan already finds the component instead of the old single
  // line.
  watch(
    () => parcel.value.goodsFrom === 'orders',
    (isFilled) => {
      // A tally begun for another number is left alone; one without a number belongs to the parcel
      // that has just got its number.
      if (!isFilled || (tally.barcode && tally.barcode !== parcel.value.barcode)) return;
      // accept has given each counted key a place, so there is one to hand on to the new key.
      for (const [before, now] of moveCounted(lines, tally.counted)) order.set(now, order.get(before)!);
      pushPanel();
    },
    { flush: 'sync' },
  );

  /** One request for each code; after a failure the next scan asks again. */
  function findGoods({ lookups }: typeof tally, code: string): Promise<GoodsLibraryItem | undefined> {
    // The promise itself is kept, so a second request for the code shares the one under way.
    const known = lookups.get(code);
    if (known) return known;
    const lookup = inBackground(() => listGoodsLibrary({ pageNo: 1, pageSize: 20, barcode: code })).then((reply) => {
      if (!reply.success) throw new Error(reply.message);
      // The reply may hold other barcodes as well, so only exact matches are used. If single goods
      // and a scheme share the code, the single goods win.
      const same = recordsOf(reply.result).filter(({ barcode }) => compactCode(barcode) === code);
      return same.find((goods) => !isScheme(goods)) ?? same[0];
    });
    lookups.set(code, lookup);
    // Removes the failed entry; the caller still gets the rejection from the promise returned
    // below.
    lookup.catch(() => lookups.delete(code));
    return lookup;
  }

  const isActive = (): boolean => isOpen.value || saveRequested;
  // Made afresh for each piece, because a record may have been loaded since the last one, and from
  // then on pieces add to what it holds.
  const tallyNow = () => ({ counted: tally.counted, isModifying: Boolean(parcel.value.record) });

  // Resolves to true only if the piece was counted. The tally is held in own, so that after each
  // wait it can be compared with the current one.
  async function countScannedCode(scanned: string): Promise<boolean> {
    const own = tally;
    const isLive = () => own === tally && isActive();
    const text = compactCode(scanned);
    if (!isLive() || !text) return false;
    const code = isGoodsCode(text) ? text : collapseRepeatedOutput(text);
    // A code not seen before gives an infinite distance and so is no repeat.
    const isRepeat = Date.now() - (own.seenAt.get(code) ?? -Infinity) < repeatWindow;
    if (isRepeat || own.inProcess.has(code)) {
      const reason = isRepeat ? '刚扫过，请移开这件再继续' : '这一件正在处理，请稍候';
      if (isNativeWindow) showNativeScanToast(reason);
      else signalCountBad(reason);
      return false;
    }
    // Noted before the code is checked, so a code that is refused doesn't sound again at once
    // while it stays in view.
    own.seenAt.set(code, Date.now());
    if (!isGoodsCode(code)) return refuse(code, '不是商品条码，未计数');
    // Goods that already have a line need no request and are counted without waiting.
    const known = countIntoLines(lines, code, tallyNow());
    if (known) return accept(known);

    // Set before the first wait: the same code scanned during its lookup is turned away, even
    // after the 600 ms.
    own.inProcess.add(code);
    try {
      const isCounted = await countNewGoods(own, code, isLive);
      // The user has heard nothing of this piece yet and would take it for counted. After the page
      // was left the hint is omitted.
      if (!isLive() && !isLeft) signalCountBad(`${code} 未计数：计数已关闭，请重扫`);
      return isCounted;
    } finally {
      own.inProcess.delete(code);
      // A requested save may have been waiting for this very piece, so it is scheduled again,
      // whether the lookup succeeded or not.
      if (own === tally) scheduleSave();
    }
  }

  async function countNewGoods(own: typeof tally, code: string, isLive: () => boolean): Promise<boolean> {
    let found: GoodsLibraryItem | undefined;
    try {
      found = await answeredSoon(code, findGoods(own, code));
    } catch {
      return isLive() && refuse(code, '查询商品失败，请重试');
    }
    if (!isLive()) return false;
    // Another scan may have brought the line meanwhile.
    const known = countIntoLines(lines, code, tallyNow());
    if (known) return accept(known);
    if (!found) return refuse(code, `商品库未找到 ${code}`);
    try {
      const goods = await inBackground(() => completeScheme(preselect(found)));
      // This second wait gives the parcel time to change too; without the check the goods would
      // land in the lines of another one.
      if (!isLive()) return false;
      const name = goods.goodsName || goods.barcode;
      if (!isScheme(goods)) {
        lines.singles.push(newSingle(goods.barcode, name, 1));
        return accept({ key: singleKey(goods.barcode), name });
      }
      const stored = findScheme(lines, goods.goodsId);
      // addSet has to see the counted keys as they were before this set, so accept, which adds the
      // set's key, follows it.
      if (stored) addSet(stored, tallyNow());
      else lines.schemes.push(newScheme(goods, 1));
      return accept({ key: setKey(findScheme(lines, goods.goodsId)!), name });
    } catch {
      return isLive() && refuse(code, '添加商品失败，请重试');
    }
  }

  function closeWindow(): void {
    if (inWindow.value) closeContinuousScan();
    inWindow.value = false;
    isNativeWindow = false;
  }

  async function openCamera(): Promise<void> {
    if (!isOpen.value || inWindow.value) return;
    if (!hasCameraScanner()) return scanOne();
    // Set before the window is awaited, so that a second call doesn't open another one.
    inWindow.value = true;
    const ended = () => {
      inWindow.value = false;
      isNativeWindow = false;
    };
    try {
      const { driver } = await openContinuousScan({
        barcodeType: 'goods',
        captureSnapshot: false,
        dedupe: false,
        systemSound: 'none',
        vibrate: true,
        pauseAfterMark: true,
        hintText: '对准商品69码',
        emptyText: '对准商品69码，扫完后点下方「返回」',
        finishText: '返回',
        onMarked: (code) => void countScannedCode(code),
        onError(error) {
          ended();
          toast(error.message || '扫码启动失败，请检查相机权限');
        },
        onClosed: ended,
        onFinish() {
          closeWindow();
          if (isOpen.value) toast('已返回，核对后点「保存入库」', { duration: 1200 });
        },
      });
      // The window may have closed while it was opening; then its native feedback must not be
      // used.
      isNativeWindow = inWindow.value && driver === 'quenta';
      pushPanel();
    } catch (error) {
      ended();
      toast((error as Error).message || '扫码窗口打开失败');
      // If the window can't be opened, one code can still be read with the system's dialog.
      await scanOne();
    }
  }

  async function scanOne(): Promise<void> {
    try {
      const read = await scanWithSystemDialog();
      if (!read.cancelled) await countScannedCode(read.code);
    } catch {
      if (isOpen.value) toast('扫码失败');
    }
  }

  function go(prompt: string): void {
    if (!scan.isPda.value) return void openCamera();
    scan.focusInput();
    toast(`请按${scan.triggerKey.value}${prompt}`);
  }

  function startCounting(): void {
    // A new tally would drop the pieces that a requested save still waits for, so the dialog
    // doesn't open until that is done.
    if (saving.value || isActive()) return;
    tally = newTally(parcel.value.barcode);
    last.value = undefined;
    count.value = 0;
    refused.clear();
    isOpen.value = true;
    preloadScanSounds(['countOk', 'countBad', 'read']);
    go('扫69码，扫一件计一件');
  }

  // Keeps the tally. Lookups still under way count only if a save was requested; otherwise their
  // pieces are reported as not counted.
  function closeCounting(): void {
    isOpen.value = false;
    closeWindow();
    if (refused.size > 0) toast(`还有 ${refused.size} 个码未识别，未计数`);
  }

  // Drops a requested save as well, since the lines it was meant for are gone. The new tally makes
  // replies to older scans void.
  function end(): void {
    clearTimeout(saveTimer);
    saveRequested = false;
    tally = newTally();
    isOpen.value = false;
    closeWindow();
  }
  // Synchronous, so that no reply can slip in between the change of the lines and the new tally.
  watch(generation, end, { flush: 'sync' });

  /** After the last piece that is being looked up; at once when the page has been left. */
  function scheduleSave(): void {
    if (!saveRequested || tally.inProcess.size > 0) return;
    clearTimeout(saveTimer);
    // Checks again after the delay, because a scan may have started a lookup meanwhile. The
    // request stays set then, and the end of that lookup schedules the save anew.
    const run = () => {
      if (tally.inProcess.size > 0) return;
      saveRequested = false;
      void save();
    };
    if (isLeft) run();
    else saveTimer = setTimeout(run, saveDelay);
  }

  return {
    isOpen,
    inWindow,
    last,
    count,
    refused,
    rows,
    total,
    isActive,
    countScannedCode,
    startCounting,
    closeCounting,
    continueCounting: () => go('扫69码'),
    // The request is noted first: scheduleSave does nothing without it, and it keeps the counting
    // active once the dialog is closed.
    saveFromCounting(): void {
      if (saving.value || !isOpen.value) return;
      saveRequested = true;
      closeCounting();
      scheduleSave();
    },
    leave(): void {
      isOpen.value = false;
      closeWindow();
      // Has to be set before the call below, which then saves without the delay. Without a
      // requested save that call does nothing.
      isLeft = true;
      scheduleSave();
    },
  };
}
