/** The operations of the shell's scan plugin, each of which may be missing. */
import { writeLog } from '@/platform/log';
import { nativeShell, type NativeScanOptions, type ScanPlugin } from '@/platform/shell';
import { systemInfo } from '@/platform/system';

const plugin = (): ScanPlugin => nativeShell()?.quentaScan ?? {};

writeLog('log', __here__, `[扫码] quenta-scan 已加载, openScan=${typeof plugin().openScanByJs}`);

export const hasNativeScanner = (): boolean => Boolean(plugin().openScanByJs);
export const openNativeScan = (options: NativeScanOptions): void => plugin().openScanByJs?.(options);
export const updateNativePanel = (panel: string): void => plugin().updateScanPanelByJs?.(panel);
export const resumeNativeScan = (): void => plugin().resumeScanByJs?.();
export const closeNativeScan = (): void => plugin().closeScanByJs?.();

/** A short text over the plugin's camera window. */
export function showNativeScanToast(message: string): void {
  if (message) plugin().showScanToastByJs?.(message);
}

/** The sound of a counted piece, or one that was not, inside the camera window. False when it can't be played. */
export function playNativeCountFeedback(ok: boolean): boolean {
  const { playCountFeedbackByJs } = plugin();
  if (!playCountFeedbackByJs) return false;
  try {
    playCountFeedbackByJs(ok);
    return true;
  } catch {
    return false;
  }
}

/** The voice that tells whether a waybill was taken. False when it was not played. */
export function nativeLogisticsVoice(ok: boolean): boolean {
  try {
    return plugin().playLogisticsVoiceByJs?.(ok) === true;
  } catch {
    return false;
  }
}

export const hasNativePdaReceiver = (): boolean =>
  Boolean(plugin().startPdaBroadcastByJs) && systemInfo().platform === 'android';

/** Gives an empty text, or what went wrong. */
export function startNativePdaBroadcast(actions: readonly string[], extras: readonly string[]): string {
  try {
    return plugin().startPdaBroadcastByJs!(actions.join(','), extras.join(','));
  } catch (error) {
    return `原生广播启动异常：${(error as Error).message}`;
  }
}

export function stopNativePdaBroadcast(): void {
  try {
    plugin().stopPdaBroadcastByJs?.();
  } catch {
    // Nothing is left to stop.
  }
}

export function pollNativePdaBroadcast(): boolean {
  try {
    return Boolean(plugin().pollPdaBroadcastByJs?.());
  } catch {
    return false;
  }
}

export function readNativePdaBroadcastField(index: number): string {
  try {
    return String(plugin().pdaBroadcastFieldByJs?.(index) ?? '');
  } catch {
    return '';
  }
}
