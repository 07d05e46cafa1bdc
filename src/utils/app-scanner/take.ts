/*
 * Sorts the codes of a continuous scan into taken, duplicate and passed over. Each run has its own
 * set of accepted codes, so a new window starts without memory of the last.
 */
import { writeLog } from '@/platform/log';
import { normalizeWaybillCode } from '../waybill';
import { keepSnapshot } from './snapshot';
import type { ContinuousScanOptions } from './types';

export const duplicateText = '该物流单已扫过，请勿重复扫描';

type Taker = (text: string, photoPath: () => string) => 'taken' | 'duplicate' | 'passed over';

/** Decides what becomes of each code of a run, in whichever window it was read. */
export function codeTaker(options: ContinuousScanOptions): Taker {
  const { barcodeType, captureSnapshot = true, dedupe = true, shouldAccept, onMarked } = options;
  const accepted = new Set<string>();

  return (text, photoPath) => {
    const code = barcodeType === 'goods' ? text.trim() : normalizeWaybillCode(text);
    if (!code) return 'passed over';
    if (accepted.has(code)) {
      writeLog('log', __here__, `[扫码] 重复扫码：${code}`);
      return 'duplicate';
    }
    if (shouldAccept?.(code) === false) {
      writeLog('log', __here__, `[扫码] 命中被业务层过滤：${code}`);
      return 'passed over';
    }
    if (dedupe) accepted.add(code);
    // Called only for a code that got this far, so no picture is stored for the others.
    const path = photoPath();
    writeLog('log', __here__, `[扫码] 连扫识别 code=${code} 截图=${captureSnapshot ? path || '(无)' : '(未采集)'}`);
    // Only false gives the code back. The upload has begun by then, as its promise is an argument.
    if (onMarked?.(code, path, captureSnapshot ? keepSnapshot(code, path) : Promise.resolve('')) !== false) return 'taken';
    writeLog('log', __here__, `[扫码] 业务层未接收，撤销已扫标记：${code}`);
    accepted.delete(code);
    return 'passed over';
  };
}
