/*
 * Sends scanned parcels for one file to the server in a single call and describes the counts that
 * come back.
 */
import type { Id } from '@/api/values';
import { apiPost, type CallOptions, type ResponseEnvelope } from '@/utils/request';

export interface BatchScanResult {
  newCount: number;
  repeatCount: number;
  matchedCount: number;
  conflictCount: number;
  conflictBarcodes: string[];
  permissionConflictCount: number;
  permissionConflictBarcodes: string[];
}

/**
 * Any field of the result may be absent, so callers need a fallback.
 */
export const batchScanBarcodes = (
  body: { groupId: Id; items: readonly object[] },
  options?: CallOptions,
): Promise<ResponseEnvelope<Partial<BatchScanResult>>> => apiPost('/quenta/warehouse/barcode/batchScan', body, options);
