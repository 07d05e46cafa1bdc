/** The barcode list, for the tests of its parts. */
import { page, type Locator } from 'vitest/browser';
import { listBarcodes, type WarehouseRecord } from '@/api/warehouse';
import { recordsOf } from '@/utils/records';
import { freshPhone, requests, signIn, startAt, tellServer } from './app';

/** Gives the first records that the query finds, as the list shows them. */
export async function openParcels({ library = false, as = 'owner', query = {} } = {}): Promise<WarehouseRecord[]> {
  freshPhone();
  await signIn(as);
  if (library) await tellServer('department', { warehouseMatchRule: 2 });
  const records = recordsOf((await listBarcodes({ pageNo: 1, pageSize: 20, ...query })).result);
  startAt('/pages/warehouse/barcodeList');
  return records;
}

export const parcelCard = ({ barcode }: WarehouseRecord): Locator => page.getByRole('article', { name: barcode, exact: true });

/** What the server got under a path of the waybill records. */
export const sentParcels = async (path: string): Promise<unknown[]> =>
  (await requests(`/quenta/warehouse/barcode/${path}`)).filter((request) => request.path.endsWith(`/${path}`)).map(({ body }) => body);
