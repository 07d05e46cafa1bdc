/*
 * Measures the barcode list when it is full of data. Replies of the list call are rewritten on
 * their way to the page, so that each parcel carries ten goods, and the list is loaded and
 * scrolled. The labels of the cards then go into the search field as one pasted text, and the tap
 * that submits them is timed until a list of one page stands there.
 */
import type { Bench, Row } from '../bench.ts';
import { longList, newList, scrollLongList } from '../long-list.ts';

const linesEach = 10;

/** The barcode list with a thousand parcels of ten goods each: scrolled, then searched for as many numbers. */
export default async function parcels({ openPage, timeTap }: Bench): Promise<Row[]> {
  const page = await openPage('owner');
  await page.route('**/warehouse/barcode/list', async (route) => {
    const response = await route.fetch();
    const reply = (await response.json()) as { result: { records: { items: { productId: string }[] }[] } };
    // Copies of the first item, told apart by a productId from "0" to "9", take the place of the
    // real goods.
    for (const record of reply.result.records) {
      record.items = Array.from({ length: linesEach }, (_, index) => ({ ...record.items[0]!, productId: String(index) }));
    }
    await route.fulfill({ response, json: reply });
  });
  await page.goto('/#/pages/warehouse/barcodeList');
  const frames = await scrollLongList(page, `parcels with ${linesEach} goods each`);

  // From here on the server's replies come straight.
  await page.unroute('**/warehouse/barcode/list');
  const numbers = await page.locator('article').evaluateAll((cards) => cards.map((card) => card.getAttribute('aria-label')).join('\n'));
  await page.locator('[type=search]').focus();
  const pasted = await page.evaluate(async (text) => {
    const start = performance.now();
    const clipboardData = new DataTransfer();
    clipboardData.setData('text', text);
    document.activeElement!.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
    // Frame callbacks run before the browser paints, so the timeout behind this one lets the
    // measured time take in that frame's work too.
    await new Promise(requestAnimationFrame);
    await new Promise((resolve) => setTimeout(resolve));
    return performance.now() - start;
  }, numbers);
  const found = await timeTap(page.locator('[type=submit]'), newList);
  await page.close();

  return [
    ...frames,
    { name: `ms until ${longList} pasted numbers stand in the search box`, value: pasted, aim: 100 },
    { name: `ms from "查询" for ${longList} numbers to the new list`, value: found, aim: 500 },
  ];
}
