/** What becomes of a scanned code: a parcel to take in, one that is known, or none at all. */
import { ref } from 'vue';
import type { BarcodeExistsResult } from '@/api/warehouse';
import { classifyWaybillCode } from '@/api/waybill-codes';
import { useCameraScan } from '@/composables/useCameraScan';
import { pageAddress } from '@/platform/address';
import { writeLog } from '@/platform/log';
import { ask, currentQuestion, toast, type Question } from '@/platform/notices';
import { navigateTo, topPage, usePage } from '@/platform/pages';
import { useScanInput } from '@/utils/scan-input';
import { quickScan, waybillFilter } from '@/utils/scan/inbound-switches';
import { answeredSoon, playScanFeedback, signalDuplicateScan, signalWaybillAccepted, signalWaybillRejected } from '@/utils/scan/scan-feedback';
import { compactCode, normalizeWaybillCode } from '@/utils/waybill';
import { inboundPath, noFileText, selectPath, type FileRecords } from './context';
import type { OpenWaybill } from './waybill/open';

/**
 * Serves both for a scan that arrives while something is open and for one that was overtaken
 * during a wait.
 */
const blockedText = '请先完成当前弹窗里的操作';
const failedText = '扫码处理失败，请重试';

/**
 * Without `canModify` the question is a mere notice, and confirming it changes nothing.
 */
interface KnownWaybill {
  readonly question: Question;
  readonly canModify?: boolean;
}

/** What to say of a number that stands somewhere already; nothing when it can be taken in here. */
function knownWaybill(no: string, found: BarcodeExistsResult | null): KnownWaybill | undefined {
  const notice = (title: string, content: string) => ({ question: { title, content, confirmText: '知道了', noCancel: true } });
  if (!found?.exists) {
    return found?.permissionConflict ? notice('物流单已存在', `${no} 已由其他账号在当前文件创建，当前账号无权查看或修改。`) : undefined;
  }
  // Where numbers need to be unique only within a file, a parcel in another file is no obstacle,
  // so nothing is said.
  if (!found.sameGroup && found.fileUniqueMode) return undefined;
  const place = `${no} 已在「${found.locationLabel || (found.sameGroup ? '当前文件' : '其它文件')}」入库`;
  // Must come before the offer to modify, which a settled parcel may not get.
  if (found.settleLocked) {
    const bill = found.settleBillNo ? `（${found.settleBillNo}）` : '';
    return notice('物流单已结算锁定', `${place}，并已生成结算单${bill}，不能再修改入库内容。\n如需更正，请先处理结算单后再改。`);
  }
  return {
    question: { title: '物流单已存在', content: `${place}，是否去修改该物流单的商品明细？`, confirmText: '去修改', cancelText: '继续扫码' },
    canModify: true,
  };
}

export function createIntake(page: FileRecords, openWaybill: OpenWaybill) {
  const { file, lookups, mode, dialogs } = page;
  // Kept from creation, so that isFree can tell later whether this page is still on top.
  const own = usePage();
  /** Goods that the orders still lack are filled in on the next page. */
  const autoFill = ref(false);
  // A label held before the scanner is refused again and again; each number is logged once, while
  // the signal is given every time.
  const logged = new Set<string>();

  const isBlocked = (): boolean => dialogs.opened.length > 0 || page.queue.syncing.value;
  /** After a wait the user may be at something else, which no scan may push aside. */
  const isFree = (): boolean => topPage.value === own && !currentQuestion.value && !isBlocked();
  const scan = useScanInput({ onCode: (code) => void take(code), isBlocked, blockedText });
  const camera = useCameraScan({ emptyText: '未识别到物流单号' });

  // Besides answering, a refusal here already gives its signal, so callers just return.
  function passesFilter(no: string): boolean {
    if (!waybillFilter.read()) return true;
    const { status, reason = '疑似非运单号，已忽略' } = classifyWaybillCode(no);
    if (status === 'pass') return true;
    if (!logged.has(no)) writeLog('warn', __here__, `[扫码] 拒收 ${no}：${reason}`);
    logged.add(no);
    signalWaybillRejected(reason);
    return false;
  }

  /** Goods that were chosen for other parcels don't go there. */
  function openInbound({ source = 'scan', barcode = '', photo = '' }): void {
    const query = { source, barcode, preselect: 0, autoFill: autoFill.value ? 1 : 0, photo };
    navigateTo(pageAddress(inboundPath, { groupId: file.id, groupName: file.name, ...query }));
  }

  // Codes from the scan input come here. The mode of the department decides the way: with a
  // library and no quick scan the next page opens at once, otherwise the number is looked up
  // first.
  async function take(raw: string): Promise<void> {
    const no = normalizeWaybillCode(raw);
    if (!no) return;
    if (!file.id) return signalWaybillRejected(noFileText);
    try {
      const library = await answeredSoon(no, mode.ask());
      // The wait for the mode may have let a dialog open or the page change, so the state is
      // tested again.
      if (!isFree()) return signalWaybillRejected(blockedText);
      if (!passesFilter(no)) return;
      if (library && !quickScan.read()) openInbound({ barcode: no });
      else await lookUp(no, library);
    } catch {
      // The caller doesn't await this, so an error that was not caught here would never reach the
      // user.
      signalWaybillRejected(failedText);
    }
  }

  async function lookUp(no: string, library: boolean): Promise<void> {
    // Both questions go out together. The second result is not taken here: find() stores the
    // record in the lookups, where storedOf() reads it below. A failed answer comes as null, and
    // the number is then treated as one the server has not reported.
    const [found] = await answeredSoon(no, Promise.all([lookups.exists(no), lookups.find(compactCode(no))]));
    if (!isFree()) return signalWaybillRejected(`${no} 未处理：${blockedText}`);
    const known = knownWaybill(no, found);
    if (known) return tellKnown(no, known, found!, library);
    const isKnown = Boolean(page.pendingOf(no) ?? page.storedOf(no));
    if (library) {
      // Quick scan with a library opens no parcel from here: a new number needs goods chosen
      // first.
      if (isKnown) signalDuplicateScan('该条码已录入');
      else signalWaybillRejected('请先选择产品');
      return;
    }
    // A number already in the file still opens below; only the sound differs.
    if (isKnown) playScanFeedback('duplicate');
    else {
      signalWaybillAccepted();
      toast('扫码成功', { icon: 'success', duration: 650 });
    }
    void openWaybill(no, 'scan');
  }

  async function tellKnown(no: string, { question, canModify }: KnownWaybill, found: BarcodeExistsResult, library: boolean): Promise<void> {
    playScanFeedback('duplicate');
    // Confirming a notice also gives a yes, so `canModify` is needed to tell it from a wish to
    // change the parcel.
    const wantsChange = (await ask(question)) && canModify;
    if (!wantsChange) return scan.focusInput();
    // Edited on this page only if the file is the same and the record is at hand; else the
    // answer's own ids lead to the detail page, possibly in another file.
    if (!library && found.sameGroup && (page.pendingOf(no) ?? page.storedOf(no))) return void openWaybill(no, 'modify');
    const { recordId, groupId, fileName } = found;
    if (recordId && groupId) navigateTo(pageAddress(inboundPath, { groupId, groupName: fileName ?? '', source: 'modify', recordId }));
    else {
      toast('记录信息已失效，请重新扫码');
      scan.focusInput();
    }
  }

  // On a PDA this only prepares the input, and the code then arrives through take(). The camera's
  // code goes straight to the next page together with its picture, without a lookup.
  async function scanDirectly(): Promise<void> {
    if (scan.isPda.value) {
      scan.focusInput();
      return toast(`请按${scan.triggerKey.value}扫描物流单`);
    }
    const read = await camera.scan();
    // Text instead of a reading means that there is no code to go on with.
    if (typeof read === 'string') return;
    const no = normalizeWaybillCode(read.code);
    if (!no) return toast('未识别到物流单号');
    if (!passesFilter(no)) return;
    signalWaybillAccepted();
    openInbound({ barcode: no, photo: read.photoPath });
  }

  return {
    scan,
    enterByHand(): void {
      if (!file.id) return toast(noFileText);
      openInbound({ source: 'manual' });
    },
    async start(): Promise<void> {
      if (!file.id) return toast(noFileText);
      // The dialog gets the ref itself, so what it sets there is read when openInbound builds the
      // address. Closing it without a choice starts nothing.
      const way = await dialogs.open(() => import('./StartInboundDialog.vue'), { autoFill });
      if (way === 'preselect') navigateTo(selectPath(file));
      else if (way) await scanDirectly();
    },
  };
}
