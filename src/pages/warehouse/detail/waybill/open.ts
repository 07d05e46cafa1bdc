/** Opens the products of a parcel, and keeps on the phone what the user saves. */
import { isSettleLocked, settleLockedText } from '@/api/record-relations';
import type { WarehouseBarcodeItem } from '@/api/warehouse';
import { isFrom, piecesIn, type PendingEntry } from '@/composables/inboundQueue';
import { toast } from '@/platform/notices';
import { currentDateTimeText } from '@/utils/format';
import { nonNegative } from '@/utils/numbers';
import { once } from '@/utils/once';
import { asText } from '@/utils/records';
import { storageFullText } from '@/utils/unsent';
import { compactCode, normalizeWaybillCode } from '@/utils/waybill';
import type { FileRecords } from '../context';

export interface EditedWaybill {
  readonly barcode: string;
  readonly userId: string;
  readonly userName: string;
  readonly details: readonly WarehouseBarcodeItem[];
  /** As they would be without a change. */
  readonly openedDetails: readonly WarehouseBarcodeItem[];
}

export type OpenWaybill = (code: string, mode: 'scan' | 'modify') => Promise<void>;

/** Held ready for the first scan: it must not wait for a part of the app, least of all with bad reception. */
export const loadWaybillDialog = once(() => import('./WaybillDialog.vue'));

export function createWaybillDialog(page: FileRecords): OpenWaybill {
  return async (code, mode) => {
    const no = compactCode(code);
    if (!no) return;
    const entry = page.pendingOf(no);
    const record = page.storedOf(entry?.originalBarcode || no);
    if (record && isSettleLocked(record)) return toast(settleLockedText);
    const base = entry ?? record;
    // A new parcel may have arrived without a word.
    const storedId = asText(entry?.id || (record && (!entry || isFrom(entry, record)) ? record.id : ''));
    const former = mode === 'modify' ? entry?.originalBarcode || no : '';

    /** What speaks against the number; the server is asked where it has not been yet. */
    async function check(number: string): Promise<string> {
      await page.lookups.find(number);
      const other = page.pendingOf(number) ?? page.storedOf(number);
      if (mode === 'scan') return !base && other ? '该物流单已在当前文件，请重新扫码' : '';
      return number !== no && number !== former && other && (!storedId || asText(other.id) !== storedId) ? '物流单号已存在' : '';
    }

    function save({ barcode, userId, userName, details, openedDetails }: EditedWaybill): string {
      const now = currentDateTimeText();
      // Under another number it is a parcel of its own.
      const id = storedId || (barcode === no && entry?.replaces) || '';
      const saved: PendingEntry = {
        groupId: page.file.id,
        barcode,
        id,
        originalBarcode: id && former,
        // What waits already goes on from where it began.
        opened: entry?.id ? entry.opened : storedId ? { barcode: compactCode(normalizeWaybillCode(no)), userId: asText(base?.userId), details: openedDetails } : undefined,
        userId: page.sees.owner ? userId : asText(base?.userId),
        userName: page.sees.owner ? userName : asText(base?.userName),
        count: piecesIn(details),
        details,
        storedCount: id ? nonNegative(record?.count ?? entry?.storedCount) : 0,
        matchStatus: Number(base?.matchStatus) || 0,
        firstScanTime: asText(base?.firstScanTime) || now,
        lastScanTime: now,
        freeSince: page.lookups.freeSince(barcode),
      };
      return page.queue.put(saved, no) ? '' : storageFullText;
    }

    await page.dialogs.open(loadWaybillDialog, {
      mode,
      barcode: no,
      editable: mode === 'modify' && Number(base?.matchStatus) !== 1,
      owner: page.sees.owner ? { id: asText(base?.userId), name: asText(base?.userName) } : undefined,
      items: entry?.details ?? record?.items ?? [],
      check,
      save,
    });
    void page.queue.sync({ loud: true });
  };
}
