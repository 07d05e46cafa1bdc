/**
 * Codes from a scan head for a page: typed by a scanner gun into `ScanCapture`, or broadcast by a
 * PDA. The page hears of each code once, and only while it is shown.
 */
import { computed, nextTick, ref, watch, type ComputedRef, type Ref } from 'vue';
import { isTyping } from '@/platform/focus';
import { toast } from '@/platform/notices';
import { onHide, onShow, onUnload } from '@/platform/pages';
import { startPdaBroadcast, type PdaReceiver } from '../pda-broadcast';
import { isKeyboardSource, readPdaBroadcastConfig, readScanSource, type ScanSource } from './settings';
import { createKeyboardWedge } from './wedge';

interface ScanInputOptions {
  readonly onCode: (code: string) => void;
  /** While true, codes are dropped and the focus is left alone. Reads reactive state. */
  readonly isBlocked?: () => boolean;
  /** Told when a code is dropped. */
  readonly blockedText?: string;
}

export interface ScanInputBinding {
  readonly source: Ref<ScanSource>;
  /** Any scan head: the page needs no camera. */
  readonly isPda: ComputedRef<boolean>;
  readonly isKeyboard: ComputedRef<boolean>;
  readonly isBluetooth: ComputedRef<boolean>;
  readonly isBroadcast: ComputedRef<boolean>;
  readonly gunLabel: ComputedRef<string>;
  readonly inputValue: Ref<string>;
  /** The capture input is to have the focus. */
  readonly focusToken: Ref<boolean>;
  readonly focusLost: Ref<boolean>;
  /** Why no broadcasts arrive; empty when they do. */
  readonly broadcastError: Ref<string>;
  onInput(value: string): void;
  onConfirm(value: string): void;
  onFocus(): void;
  onBlur(): void;
  focusInput(): void;
  /** Reads the chosen source again. */
  refreshSource(): void;
}

const repeatWindow = 300;
const focusDelay = 30;
const blurDelay = 220;
const mostRefocuses = 3;
/** For a dialog to close. */
const unblockDelay = 120;
const blockedToastPause = 1500;

export function useScanInput({ onCode, isBlocked = () => false, blockedText }: ScanInputOptions): ScanInputBinding {
  const source = ref(readScanSource());
  const isKeyboard = computed(() => isKeyboardSource(source.value));
  const inputValue = ref('');
  const focusToken = ref(false);
  const focusLost = ref(false);
  const broadcastError = ref('');
  let shown = false;
  let refocuses = 0;
  let focusTimer: ReturnType<typeof setTimeout> | undefined;
  let receiver: PdaReceiver | undefined;
  let last = { code: '', time: 0 };
  let blockedAt = 0;

  function deliver(text: string): void {
    const code = text.trim();
    if (!code) return;
    const now = Date.now();
    if (isBlocked()) {
      if (blockedText && now - blockedAt >= blockedToastPause) {
        blockedAt = now;
        toast(blockedText);
      }
      return;
    }
    if (code === last.code && now - last.time < repeatWindow) return;
    last = { code, time: now };
    onCode(code);
  }

  const wedge = createKeyboardWedge((code) => {
    inputValue.value = '';
    wedge.feed('');
    deliver(code);
  });

  const wantsFocus = () => shown && isKeyboard.value && !isBlocked();

  function later(delay: number, action: () => void): void {
    clearTimeout(focusTimer);
    focusTimer = setTimeout(() => wantsFocus() && action(), delay);
  }

  /** Takes the focus anew, also when the input is believed to have it. */
  function focus(): void {
    focusToken.value = false;
    void nextTick(() => later(focusDelay, () => (focusToken.value = true)));
  }

  function focusInput(): void {
    refocuses = 0;
    focusLost.value = false;
    focus();
  }

  function onBlur(): void {
    later(blurDelay, () => {
      // Whoever writes into another field keeps it; the scan head comes back afterwards.
      if (isTyping()) return onBlur();
      if (refocuses >= mostRefocuses) focusLost.value = true;
      else {
        refocuses++;
        focus();
      }
    });
  }

  function listen(): void {
    receiver?.stop();
    receiver = undefined;
    broadcastError.value = '';
    if (!shown || source.value !== 'broadcast') return;
    const fail = (error: unknown) => (broadcastError.value = (error as Error).message || '广播注册失败');
    try {
      receiver = startPdaBroadcast({ ...readPdaBroadcastConfig(), onCode: deliver, onError: fail });
    } catch (error) {
      fail(error);
    }
  }

  function refreshSource(): void {
    source.value = readScanSource();
    listen();
    if (shown && isKeyboard.value) return focusInput();
    clearTimeout(focusTimer);
    focusToken.value = false;
    focusLost.value = false;
  }

  function leave(): void {
    shown = false;
    refreshSource();
    wedge.reset();
  }

  onShow(() => {
    shown = true;
    refreshSource();
  });
  onHide(leave);
  onUnload(leave);
  watch(isBlocked, (blocked) => !blocked && later(unblockDelay, focusInput));

  return {
    source,
    isPda: computed(() => source.value !== 'camera'),
    isKeyboard,
    isBluetooth: computed(() => source.value === 'bluetooth'),
    isBroadcast: computed(() => source.value === 'broadcast'),
    gunLabel: computed(() => (source.value === 'bluetooth' ? '蓝牙扫码枪' : 'PDA')),
    inputValue,
    focusToken,
    focusLost,
    broadcastError,
    onInput(value) {
      inputValue.value = value;
      if (value) {
        refocuses = 0;
        focusLost.value = false;
      }
      wedge.feed(value);
    },
    onConfirm: (value) => wedge.submit(value),
    onFocus() {
      clearTimeout(focusTimer);
      focusLost.value = false;
    },
    onBlur,
    focusInput,
    refreshSource,
  };
}
