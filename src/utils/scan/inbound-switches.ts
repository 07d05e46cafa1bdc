/** How parcels are scanned in: chosen once for each phone, in the dialog that begins it. */
import { readStorage, writeStorage } from '@/platform/storage';

const storedSwitch = (key: string, otherwise: boolean) => ({
  read: (): boolean => (otherwise ? readStorage(key) !== '0' : readStorage(key) === '1'),
  write: (on: boolean): void => writeStorage(key, on ? '1' : '0'),
});

/** Only codes that look like waybills are taken. */
export const waybillFilter = storedSwitch('warehouseShipmentFilterEnabled', true);
/** One parcel after the other, without a look at each. For goods of the library only. */
export const quickScan = storedSwitch('warehouseRule2QuickScan', false);
