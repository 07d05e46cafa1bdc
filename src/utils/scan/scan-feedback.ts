/**
 * Tells the person at the scanner what became of a code without a look at the screen. Feedback
 * never stops the work: what can't sound or vibrate stays silent.
 */
import { writeLog } from '@/platform/log';
import { toast } from '@/platform/notices';
import { nativeShell } from '@/platform/shell';
import { loadSound, releaseSounds, SoundRefused, vibrate, type Sound } from '@/platform/sound';
import { nativeLogisticsVoice } from './scan-quenta';

const feedbacks = {
  logisticsOk: { file: 'scan-logistics-success', vibration: 'light' },
  logisticsFail: { file: 'scan-logistics-fail', vibration: 'heavy' },
  duplicate: { file: 'scan-duplicate', vibration: 'heavy' },
  countOk: { file: 'scan-count-ok', vibration: 'light' },
  countBad: { file: 'scan-count-bad', vibration: 'heavy' },
  /** No verdict yet. */
  read: { file: 'scan-read', vibration: 'light' },
} as const;

type ScanFeedbackType = keyof typeof feedbacks;

export const waybillSoundTypes: readonly ScanFeedbackType[] = ['logisticsOk', 'logisticsFail', 'duplicate'];
/** Lets the camera's own sound end first, and a quick correction replace the verdict. Where the server was asked it has passed in part. */
const waybillSoundDelay = 450;
/** So long a verdict may be that of the last scan. */
const longestLookUp = 2000;
const mostRetries = 8;
const retryDelay = 350;
/** Long enough for the next scanning page to open and keep the sounds. */
const releaseDelay = 1600;

const sounds = new Map<ScanFeedbackType, Sound>();
let latestFeedbackType: ScanFeedbackType | undefined;
let retries = 0;
const waitingSounds = new Map<ReturnType<typeof setTimeout>, ScanFeedbackType>();
let releaseTimer: ReturnType<typeof setTimeout> | undefined;

/** Time and text of the last signal of each kind that got through. */
const lastSignals = new Map<ScanFeedbackType, { time: number; message: string }>();

const fileOf = (type: ScanFeedbackType): string => `/static/audio/${feedbacks[type].file}.mp3`;

function soundOf(type: ScanFeedbackType): Sound {
  let sound = sounds.get(type);
  if (!sound) sounds.set(type, (sound = loadSound(fileOf(type))));
  return sound;
}

export function preloadScanSounds(types: readonly ScanFeedbackType[] = ['countOk', 'countBad']): void {
  clearTimeout(releaseTimer);
  for (const type of types) soundOf(type);
}

export const preloadWaybillSounds = (): void => preloadScanSounds(waybillSoundTypes);

function playSoundIn(delay: number, type: ScanFeedbackType): void {
  const timer = setTimeout(() => {
    waitingSounds.delete(timer);
    void playScanSound(type);
  }, delay);
  waitingSounds.set(timer, type);
}

function dropWaitingSounds(dropped?: ScanFeedbackType): void {
  for (const [timer, type] of waitingSounds) {
    if (dropped && type !== dropped) continue;
    clearTimeout(timer);
    waitingSounds.delete(timer);
  }
}

async function playScanSound(type: ScanFeedbackType): Promise<void> {
  clearTimeout(releaseTimer);
  writeLog('log', __here__, `[扫码提示音] 播放 ${type}`);
  try {
    await soundOf(type).play();
  } catch (error) {
    writeLog('warn', __here__, `[扫码提示音] 播放失败 type=${type} src=${fileOf(type)}`, error);
    // A file that did not load may load the next time.
    if (!(error instanceof SoundRefused)) sounds.delete(type);
    else if (type === latestFeedbackType && retries++ < mostRetries) playSoundIn(retryDelay, type);
  }
}

/** Vibrates at once and plays the sound. Only "taken" may be overtaken, by a refusal: each of many quick scans is heard. */
export function playScanFeedback(type: ScanFeedbackType): void {
  clearTimeout(releaseTimer);
  if (type === 'logisticsFail' || type === 'duplicate') dropWaitingSounds('logisticsOk');
  latestFeedbackType = type;
  retries = 0;
  if (waybillSoundTypes.includes(type)) {
    const age = Date.now() - attended.time;
    const delay = Math.max(0, waybillSoundDelay - (age < longestLookUp ? age : 0));
    writeLog('log', __here__, `[扫码提示音] 延迟播放 ${type} ${delay}ms`);
    playSoundIn(delay, type);
  } else void playScanSound(type);
  vibrateScan(feedbacks[type].vibration);
}

export const vibrateScan = (strength: 'light' | 'heavy' = 'light'): void => vibrate(strength);

function showScanToast(message: string, duration = 1500): void {
  if (message) toast(message, { duration });
}

/** The code that a scan head has brought last. */
const noScan = { code: '', time: -Infinity };
let attended = noScan;

/** Sooner, the same code again is a gun that repeats itself. */
export const repeatWindow = 300;

/** A scan head has brought a code: what becomes of it is heard, however soon it follows on the one before. */
export function attendScan(code: string): void {
  const time = Date.now();
  if (code !== attended.code || time - attended.time >= repeatWindow) lastSignals.clear();
  attended = { code, time };
}

const answerDelay = 300;

/** With bad reception the server's word comes late: the scan is answered before it, or it would be made again. */
export function answeredSoon<Result>(code: string, reply: Promise<Result>): Promise<Result> {
  const timer = setTimeout(() => {
    playScanFeedback('read');
    showScanToast(`${code} 查询中...`, 3000);
  }, answerDelay);
  return reply.finally(() => clearTimeout(timer));
}

/** False for a signal that follows too soon on the last one of its kind. */
function isDue(type: ScanFeedbackType, pause: number, message = ''): boolean {
  const last = lastSignals.get(type);
  if (last?.message === message && Date.now() - last.time < pause) return false;
  lastSignals.set(type, { time: Date.now(), message });
  return true;
}

/** The tone of Android's own generator, which sounds sooner than a file. False where there is none. */
function playAndroidTone(ok: boolean): boolean {
  try {
    const shell = nativeShell();
    if (!shell?.playTone) return false;
    // The music stream at full volume, with the tones for "acknowledged" and "not acknowledged".
    shell.playTone({ stream: 3, volume: 100, tone: ok ? 25 : 26, duration: 220 });
    writeLog('log', __here__, `[扫码提示音] Android 原生 tone ${ok ? 'countOk' : 'countBad'}`);
    return true;
  } catch (error) {
    writeLog('warn', __here__, '[扫码提示音] Android 原生 tone 不可用，改用内置提示音', error);
    return false;
  }
}

/** The scan plugin's voice. False when it was not played. */
function playNativeLogisticsVoice(ok: boolean): boolean {
  const played = nativeLogisticsVoice(ok);
  if (played) writeLog('log', __here__, `[扫码提示音] 原生语音 ${ok ? 'logisticsOk' : 'logisticsFail'}`);
  return played;
}

/** A waybill was taken. */
export function signalWaybillAccepted(): void {
  if (!playNativeLogisticsVoice(true)) playScanFeedback('logisticsOk');
}

export const noWaybillText = '非运单条码，已忽略';

/** A code that is no waybill, or that can't be taken now. */
export function signalWaybillRejected(message = ''): void {
  if (!isDue('logisticsFail', 1200)) return;
  if (!playNativeLogisticsVoice(false)) playScanFeedback('logisticsFail');
  showScanToast(message || noWaybillText);
}

/** A waybill scanned twice. */
export function signalDuplicateScan(message = '该物流单已扫过，请勿重复扫描'): void {
  if (!isDue('duplicate', 1500, message)) return;
  playScanFeedback('duplicate');
  showScanToast(message);
}

export function signalCountOk(): void {
  if (playAndroidTone(true)) vibrateScan('light');
  else playScanFeedback('countOk');
}

export function signalCountBad(message = ''): void {
  if (!isDue('countBad', 1000)) return;
  if (playAndroidTone(false)) vibrateScan('heavy');
  else playScanFeedback('countBad');
  showScanToast(message || '该条码未计数，请重扫');
}

/** Call when a scanning page closes. The next one may still take the sounds over. */
export function releaseScanFeedback(): void {
  clearTimeout(releaseTimer);
  releaseTimer = setTimeout(() => {
    dropWaitingSounds();
    releaseSounds();
    sounds.clear();
    lastSignals.clear();
    attended = noScan;
    latestFeedbackType = undefined;
  }, releaseDelay);
}
