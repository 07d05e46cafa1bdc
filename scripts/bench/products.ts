import type { Bench, Row } from '../bench.ts';
import { longList, newList, scrollLongList } from '../long-list.ts';

/** The product tab with a thousand products: scrolled from end to end, then filtered. */
export default async function products({ openPage, timeTap }: Bench): Promise<Row[]> {
  const page = await openPage('owner');
  await page.request.post('/jeecg-boot/demo/products', { data: { count: 1.1 * longList } });
  await page.goto('/#/pages/tabbar/product');
  const frames = await scrollLongList(page, 'products');

  // Roles of that many elements take Playwright minutes.
  const button = (selector: string, hasText: string) => page.locator(selector, { hasText });
  await button('.filter', '筛选').tap();
  await button('[role=tab]', '状态').tap();
  await button('[role=dialog] label', '自营产品').tap();
  const filtered = await timeTap(button('[role=dialog] button', '确定'), newList);
  await page.close();

  return [
    ...frames,
    { name: `ms from "确定" in the filter, ${longList} products in the list, to the new list`, value: filtered },
  ];
}
