/**
 * Codes that a PDA's scan head sends as Android broadcasts. One receiver in the app: whoever starts
 * one takes over, and only the owner of the running one can stop it.
 */
import { writeLog } from '@/platform/log';
import { nativeShell, type BroadcastIntent } from '@/platform/shell';
import { systemInfo } from '@/platform/system';
import {
  hasNativePdaReceiver,
  pollNativePdaBroadcast,
  readNativePdaBroadcastField,
  startNativePdaBroadcast,
  stopNativePdaBroadcast,
} from './scan-quenta';

/** Names under which scan heads put the code, when none are configured. */
// prettier-ignore
export const defaultBroadcastExtras = [
  'barcode', 'barcode_string', 'barcodeString', 'data', 'scanResult', 'scan_result', 'value', 'SCAN_BARCODE1', 'scannerdata',
  'se4500', 'decode_data', 'com.motorolasolutions.emdk.datawedge.data_string',
];

export interface PdaBroadcastEvent {
  readonly action: string;
  /** Name of the extra that held the code; "data" for the intent's own data, empty when unknown. */
  readonly key: string;
  /** Empty when none was found. */
  readonly code: string;
  /** The extras as text. */
  readonly dump: string;
}

interface PdaListener {
  readonly actions: readonly string[];
  readonly extras: readonly string[];
  readonly onCode: (code: string) => void;
  /** Every broadcast, also one without a code. */
  readonly onRaw?: (event: PdaBroadcastEvent) => void;
  /** The receiver has stopped or could not read a broadcast. */
  readonly onError?: (error: unknown) => void;
}

export interface PdaReceiver {
  readonly actions: readonly string[];
  /** The scan plugin's receiver, or one through the shell's bridge to Android. */
  readonly mode: 'native' | 'bridge';
  readonly stop: () => void;
}

const pollInterval = 100;

let stopActive: (() => void) | undefined;

const canBridge = (): boolean => Boolean(nativeShell()?.registerReceiver);
export const canReceivePdaBroadcast = (): boolean => hasNativePdaReceiver() || canBridge();

/** Throws an error with the text to show when no receiver can be had. */
export function startPdaBroadcast(listener: PdaListener): PdaReceiver {
  if (!canReceivePdaBroadcast()) throw new Error('当前端不支持广播扫码（仅 App 端可用）');
  stopActive?.();
  const trimmed = (names: readonly string[]) => names.map((name) => name.trim()).filter(Boolean);
  const wanted = { ...listener, actions: trimmed(listener.actions), extras: trimmed(listener.extras) };
  if (wanted.actions.length === 0) throw new Error('未配置广播 action');

  if (hasNativePdaReceiver()) {
    try {
      return started('native', wanted, receiveFromPlugin(wanted));
    } catch (error) {
      stopNativePdaBroadcast();
      if (!canBridge()) throw error;
      writeLog('warn', __here__, '[PDA广播] 原生接收器不可用，改用兼容模式：', (error as Error).message);
    }
  }
  return started('bridge', wanted, receiveThroughBridge(wanted));
}

function started(mode: PdaReceiver['mode'], { actions }: PdaListener, end: () => void): PdaReceiver {
  function stop(): void {
    if (stopActive !== stop) return;
    stopActive = undefined;
    end();
  }
  stopActive = stop;
  return { actions, mode, stop };
}

function report({ onError }: PdaListener, error: unknown): void {
  if (onError) onError(error);
  else writeLog('warn', __here__, '[PDA广播]', error);
}

/** The plugin keeps broadcasts in a queue, which is emptied in short intervals. */
function receiveFromPlugin(listener: PdaListener): () => void {
  const problem = startNativePdaBroadcast(listener.actions, listener.extras);
  if (problem) throw new Error(`广播注册失败：${problem}`);
  const end = new AbortController();
  const timer = setInterval(() => {
    try {
      // A page may stop listening on a code; what is still waiting is not for it.
      while (!end.signal.aborted && pollNativePdaBroadcast()) {
        const [kind, code = '', action = '', dump = ''] = [0, 1, 2, 3].map(readNativePdaBroadcastField);
        listener.onRaw?.({ action, key: '', code, dump });
        if (kind === 'hit' && code) listener.onCode(code);
      }
    } catch (error) {
      // Unless another page has taken over meanwhile.
      if (!end.signal.aborted) stopActive?.();
      report(listener, error);
    }
  }, pollInterval);
  return () => {
    end.abort();
    clearInterval(timer);
    stopNativePdaBroadcast();
  };
}

function receiveThroughBridge(listener: PdaListener): () => void {
  const register = nativeShell()!.registerReceiver!;
  let running = true;

  function receive(intent: BroadcastIntent): void {
    // Off the call of Android, which must not wait for the page.
    setTimeout(() => {
      if (!running) return;
      try {
        const found = codeOf(intent, listener.extras.length > 0 ? listener.extras : defaultBroadcastExtras);
        listener.onRaw?.({ action: intent.action ?? '', ...found, dump: dumpOf(intent) });
        if (found.code) listener.onCode(found.code);
      } catch (error) {
        report(listener, error);
      }
    });
  }

  let unregister: () => void;
  try {
    unregister = registerExported(register, listener.actions, receive);
  } catch (error) {
    throw new Error(`广播注册失败：${(error as Error).message}`, { cause: error });
  }
  return () => {
    running = false;
    try {
      unregister();
    } catch {
      // Android had dropped it already.
    }
  };
}

type Register = NonNullable<NonNullable<ReturnType<typeof nativeShell>>['registerReceiver']>;

/** From Android 13 on, a receiver hears other apps only when it says so. */
function registerExported(register: Register, actions: readonly string[], receive: (intent: BroadcastIntent) => void) {
  const exported = 2;
  if (Number.parseInt(systemInfo().system) >= 13) {
    try {
      return register(actions, receive, exported);
    } catch {
      // Some phones know only the plain call.
    }
  }
  return register(actions, receive);
}

/** Finds the code: texts first, then lists of texts or bytes, then the intent's own data. */
function codeOf({ extras = {}, dataString = '' }: BroadcastIntent, names: readonly string[]): { key: string; code: string } {
  for (const read of [textOf, firstOf]) {
    for (const key of names) {
      const code = read(extras[key]).trim();
      if (code) return { key, code };
    }
  }
  const code = dataString.trim();
  return { key: code && 'data', code };
}

const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

function firstOf(value: unknown): string {
  if (!Array.isArray(value)) return '';
  return typeof value[0] === 'string' ? value[0] : bytesToText(value as number[]);
}

function bytesToText(bytes: readonly number[]): string {
  const end = bytes.indexOf(0);
  // Android's bytes run from -128 to 127.
  return String.fromCharCode(...bytes.slice(0, end < 0 ? undefined : end).map((byte) => byte & 0xff));
}

const dumpOf = ({ extras = {} }: BroadcastIntent): string =>
  Object.entries(extras)
    .slice(0, 12)
    .map(([key, value]) => `${key}=${String(value).slice(0, 60)}`)
    .join('; ')
    .slice(0, 400);
