/*
 * Times the searchable select: its first opening, the narrowing of its options by a typed letter,
 * and its opening again. Each round opens a page of its own, because a first opening happens only
 * once in a page. The options come from a made-up reply, which has to be in place before the page
 * asks for them.
 */
import type { Bench, Row } from '../bench.ts';

/** The searchable select with 500 options, in the filter of the products. */
export default async function select({ openPage, timeTap, timeKey, medians }: Bench): Promise<Row[]> {
  // Every tenth holds the letter that is typed.
  const upperName = (index: number) => `渠道${index}${index % 10 === 0 ? 'k' : ''}`;
  const records = Array.from({ length: 500 }, (_, index) => ({ id: index, platformName: '云采', upperName: upperName(index) }));
  const [first, narrowed, later] = await medians(async () => {
    const page = await openPage('owner');
    await page.route('**/qntUpperConfig/list*', (route) => route.fulfill({ json: { success: true, result: { records } } }));
    await page.goto('/#/pages/tabbar/product', { waitUntil: 'networkidle' });
    await page.getByRole('button', { name: /^筛选/ }).tap();
    const field = page.getByRole('button', { name: '上级配置' });
    const open = await timeTap(field, '[role=option]');
    await page.waitForTimeout(500);
    // Holds once no element in the list box is a 51st child. Of the 500 names 50 hold a "k", those
    // with index 0, 10 and so on to 490.
    const type = await timeKey(page, 'k', '[role=listbox]:not(:has(:nth-child(51)))');
    await page.getByRole('button', { name: '取消', exact: true }).tap();
    await page.waitForTimeout(500);
    const again = await timeTap(field, '[role=option]');
    await page.close();
    return [open, type, again];
  });
  return [
    { name: 'ms from a tap to a select with 500 options, first opening', value: first, aim: 50 },
    { name: 'ms from a tap to a select with 500 options, later openings', value: later, aim: 50 },
    { name: 'ms from a typed letter to the options that hold it', value: narrowed, aim: 50 },
  ];
}
