import type { Bench, Row } from '../bench.ts';

/** The searchable select with 500 options, in the filter of the products. */
export default async function select({ openPage, timeTap, timeKey, medians }: Bench): Promise<Row[]> {
  // Every tenth holds the letter that is typed.
  const upperName = (index: number) => `渠道${index}${index % 10 === 0 ? 'k' : ''}`;
  const records = Array.from({ length: 500 }, (_, index) => ({ id: index, platformName: '云采', upperName: upperName(index) }));
  const [opened, narrowed] = await medians(async () => {
    const page = await openPage('owner');
    await page.route('**/qntUpperConfig/list*', (route) => route.fulfill({ json: { success: true, result: { records } } }));
    await page.goto('/#/pages/tabbar/product', { waitUntil: 'networkidle' });
    await page.getByRole('button', { name: /^筛选/ }).tap();
    const open = await timeTap(page.getByRole('button', { name: '选择上级配置' }), '[role=option]');
    await page.waitForTimeout(500);
    const type = await timeKey(page, 'k', '[role=listbox]:not(:has(:nth-child(51)))');
    await page.close();
    return [open, type];
  });
  return [
    { name: 'ms from a tap to a select with 500 options', value: opened, aim: 50 },
    { name: 'ms from a typed letter to the options that hold it', value: narrowed, aim: 50 },
  ];
}
