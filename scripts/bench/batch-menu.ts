import type { Bench, Row } from '../bench.ts';

/** The order tab with its whole result selected: the menu of what can be done with it. */
export default async function batchMenu({ openPage, timeTap, medians }: Bench): Promise<Row[]> {
  const page = await openPage('owner');
  await page.goto('/#/pages/tabbar/order');
  await page.locator('article input[type=checkbox]').first().tap();
  await page.getByText('选中查询出的全部').tap();
  await page.getByText('（当前查询的全部结果）').waitFor();
  const count = Number(await page.locator('[aria-label=已选项] b').textContent());
  const [opened] = await medians(async () => {
    const time = await timeTap(page.getByText('批量操作 ▾'), '[role=dialog] h3');
    await page.getByLabel('关闭').tap();
    // The next tap at once would count as a double tap.
    await page.waitForTimeout(500);
    return [time];
  });
  await page.close();
  return [{ name: `ms from "批量操作" to its menu, ${count} orders selected`, value: opened, aim: 100 }];
}
