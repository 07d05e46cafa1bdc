/**
 * A bad day in the warehouse, for measurements: two windows of one account take parcels in at the same time.
 * "PARCELS=2000 npm run bench -- collect inbound continuous-scan" plays a whole one.
 */
import type { Page } from 'playwright-core';
import { dice } from '../test/labels.ts';
import type { Row } from './bench.ts';

/** What a scanner gun brings to each window. */
export const parcels = Number(process.env.PARCELS) || 200;
const windows = 2;
const start = 'YT99';
export const waybill = (index: number): string => `${start}${String(index).padStart(9, '0')}`;

/** What one window does, with the numbers of its parcels and the chance of its mishaps. */
type Work = (page: Page, numbers: readonly string[], chance: () => number) => Promise<void>;

/** Does the work in all windows at once, while the given one stands open beside them. Only that one is slowed. */
export async function inAllWindows(page: Page, work: Work, count = parcels): Promise<Page[]> {
  await page.goto('/');
  const pages: Page[] = [];
  while (pages.length < windows) pages.push(await page.context().newPage());
  const numbersOf = (index: number) => Array.from({ length: count }, (_, parcel) => waybill(index * count + parcel));
  await Promise.all(pages.map((one, index) => work(one, numbersOf(index), dice(7 + index))));
  return pages;
}

/** A third of the calls to an address is lost, refused, doubled or late. Gives the way to a good line. */
export async function spoilLine(page: Page, address: string): Promise<() => Promise<void>> {
  const chance = dice(7);
  const phone = page.context();
  await phone.route(address, async (route) => {
    const fate = chance() * 12;
    try {
      if (fate < 1) await route.abort();
      else if (fate < 2) await route.fulfill({ json: { success: false, message: '系统繁忙' } });
      else if (fate < 3) {
        await route.fetch();
        await route.abort();
      } else {
        if (fate < 4) await new Promise((resolve) => setTimeout(resolve, 1500));
        await route.continue();
      }
    } catch {
      // The page that asked has gone.
    }
  });
  return () => phone.unroute(address);
}

/** Where parcels are taken in. */
export async function findFile(page: Page): Promise<string> {
  await page.goto('/');
  return page.evaluate(someFile);
}

/** Compares the floor with the numbers that the server lists in the end under `path`. */
export async function compareWithServer(page: Page, path: string, query: object, count = parcels): Promise<Row[]> {
  const numbers = await page.evaluate(listedNumbers, { path, query: { pageNo: 1, pageSize: 100_000, ...query } });
  const scanned = numbers.filter((number) => number.startsWith(start));
  const arrived = new Set(scanned);
  const all = windows * count;
  return [
    { name: `of ${all} parcels from ${windows} windows lost on a bad day`, value: all - arrived.size, aim: 0 },
    { name: `of ${all} parcels from ${windows} windows doubled on a bad day`, value: scanned.length - arrived.size, aim: 0 },
  ];
}

// The rest runs in the page, so it can't use anything of this file.

async function someFile(): Promise<string> {
  const headers = { 'X-Access-Token': localStorage.getItem('quenta_admin_quenta_admin_token')! };
  const reply = await fetch('/jeecg-boot/quenta/warehouse/group/all', { headers });
  const { result } = (await reply.json()) as { result: { id: string; nodeType: number }[] };
  return result.find(({ nodeType }) => nodeType === 2)!.id;
}

async function listedNumbers({ path, query }: { path: string; query: object }): Promise<string[]> {
  const reply = await fetch(`/jeecg-boot/quenta/${path}`, {
    method: 'POST',
    headers: { 'X-Access-Token': localStorage.getItem('quenta_admin_quenta_admin_token')! },
    body: JSON.stringify(query),
  });
  const { result } = (await reply.json()) as { result: { records: { trafficOrderNo?: string; barcode?: string }[] } };
  return result.records.map(({ trafficOrderNo, barcode }) => trafficOrderNo ?? barcode!);
}
