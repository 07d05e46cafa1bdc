/**
 * Codes from a scan head for a page: typed by a scanner gun, or broadcast by a PDA. The page hears
 * of each code once and whole, and only while it is shown. Codes that it can't take are refused
 * aloud. `ScanHead` shows how the scan head stands.
 */
import { computed, nextTick, ref, watch, type ComputedRef, type Ref } from 'vue';
import { isFocusInUse } from '@/platform/focus';
import { currentQuestion } from '@/platform/notices';
import { onHide, onShow, onUnload, usePage } from '@/platform/pages';
import { takeCodes, type CodeTaker } from '@/platform/scanner-gun';
import { currentWindow } from '@/platform/windows';
import { startPdaBroadcast, type PdaReceiver } from '../scan/pda-broadcast';
import { attendScan, repeatWindow, signalWaybillRejected } from '../scan/scan-feedback';
import { isKeyboardSource, readPdaBroadcastConfig, readScanSource, type ScanSource } from './settings';
import { createKeyboardWedge } from './wedge';

interface ScanInputOptions {
  readonly onCode: (code: string) => void;
  /** While true, codes are dropped and the focus is left alone. Reads reactive state. */
  readonly isBlocked?: () => boolean;
  /** Told, with a sound, when a code is dropped; without it the page drops codes silently. */
  readonly blockedText?: string;
}

export interface ScanInputBinding {
  readonly source: Ref<ScanSource>;
  /** Any scan head: the page needs no camera. */
  readonly isPda: ComputedRef<boolean>;
  readonly isKeyboard: ComputedRef<boolean>;
  readonly isBluetooth: ComputedRef<boolean>;
  readonly isBroadcast: ComputedRef<boolean>;
  /** What the user presses to scan, for prompts: `请按${triggerKey}扫描物流单`. */
  readonly triggerKey: ComputedRef<string>;
  /** How the scan head is called where it is told to begin: `${headName}：请按${triggerKey}`. */
  readonly headName: ComputedRef<string>;
  readonly inputValue: Ref<string>;
  /** The capture input is to have the focus. */
  readonly focusToken: Ref<boolean>;
  readonly focusLost: Ref<boolean>;
  /** Why no broadcasts arrive; empty when they do. */
  readonly broadcastError: Ref<string>;
  /** For scan heads that put whole codes into the input. */
  onInput(value: string): void;
  onFocus(): void;
  onBlur(): void;
  focusInput(): void;
  /** Reads the chosen source again. */
  refreshSource(): void;
}

const blurDelay = 220;
const mostAttempts = 3;
const coveredText = '请先完成当前弹窗里的操作';
const tooEarlyText = '页面刚打开，请重新扫码';

export function useScanInput({ onCode, isBlocked = () => false, blockedText }: ScanInputOptions): ScanInputBinding {
  const page = usePage();
  const source = ref(readScanSource());
  const isKeyboard = computed(() => isKeyboardSource(source.value));
  const focusToken = ref(false);
  const focusLost = ref(false);
  const broadcastError = ref('');
  const isShown = ref(false);
  let focusTimer: ReturnType<typeof setTimeout> | undefined;
  let receiver: PdaReceiver | undefined;
  let last = { code: '', time: -Infinity };

  const isCovered = () => !isShown.value || Boolean(currentQuestion.value);

  /** Whether no code can be taken now, which is told. */
  function refuses(code: string): boolean {
    attendScan(code);
    const text = isCovered() ? coveredText : isBlocked() ? (blockedText ?? '') : undefined;
    if (text) signalWaybillRejected(text);
    return text !== undefined;
  }

  function deliver(text: string, time = performance.now()): void {
    const code = text.trim();
    if (!code || refuses(code)) return;
    if (code === last.code && time - last.time < repeatWindow) return;
    last = { code, time };
    onCode(code);
  }

  const wedge = createKeyboardWedge(deliver);
  const taker: CodeTaker = {
    type(character, time) {
      if (focusLost.value) focusInput();
      wedge.feed(wedge.text.value + character, time);
    },
    enter: wedge.submit,
    enterAlone: () => void refuses(''),
    cut() {
      wedge.reset();
      signalWaybillRejected(tooEarlyText);
    },
  };
  watch(isKeyboard, (takes, _, onCleanup) => takes && onCleanup(takeCodes(page, taker)), { immediate: true, flush: 'sync' });

  const wantsFocus = () => isKeyboard.value && !isCovered() && !currentWindow.value && !isBlocked();

  /** Until it has succeeded: `onFocus` ends it. Whoever uses another field keeps the focus. */
  function winFocus(delay: number, attempts = 0): void {
    clearTimeout(focusTimer);
    focusTimer = setTimeout(() => {
      if (!wantsFocus()) return;
      if (isFocusInUse()) return winFocus(blurDelay);
      if (attempts === mostAttempts) focusLost.value = true;
      else takeFocus(attempts + 1);
    }, delay);
  }

  function takeFocus(attempts: number): void {
    focusToken.value = false;
    void nextTick(() => (focusToken.value = wantsFocus()));
    winFocus(blurDelay, attempts);
  }

  function focusInput(): void {
    focusLost.value = false;
    takeFocus(1);
  }

  function listen(): void {
    receiver?.stop();
    receiver = undefined;
    broadcastError.value = '';
    if (!isShown.value || source.value !== 'broadcast') return;
    const fail = (error: unknown) => (broadcastError.value = (error as Error).message || '广播注册失败');
    try {
      receiver = startPdaBroadcast({ ...readPdaBroadcastConfig(), onCode: deliver, onError: fail });
    } catch (error) {
      fail(error);
    }
  }

  watch(wantsFocus, (wants) => {
    clearTimeout(focusTimer);
    focusToken.value = false;
    focusLost.value = false;
    if (wants) winFocus(0);
  });

  function refreshSource(): void {
    source.value = readScanSource();
    listen();
  }

  function show(shown: boolean): void {
    isShown.value = shown;
    refreshSource();
  }
  onShow(() => show(true));
  onHide(() => show(false));
  onUnload(() => {
    show(false);
    wedge.reset();
  });

  return {
    source,
    isPda: computed(() => source.value !== 'camera'),
    isKeyboard,
    isBluetooth: computed(() => source.value === 'bluetooth'),
    isBroadcast: computed(() => source.value === 'broadcast'),
    triggerKey: computed(() => (source.value === 'bluetooth' ? '扫码键' : '枪键')),
    headName: computed(() => (source.value === 'bluetooth' ? '蓝牙扫码枪' : 'PDA 模式')),
    inputValue: wedge.text,
    focusToken,
    focusLost,
    broadcastError,
    onInput: (value) => wedge.feed(value),
    onFocus() {
      clearTimeout(focusTimer);
      focusLost.value = false;
    },
    onBlur: () => winFocus(blurDelay),
    focusInput,
    refreshSource,
  };
}
