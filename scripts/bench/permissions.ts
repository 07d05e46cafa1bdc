import type { Bench, Row } from '../bench.ts';

/** The permissions of a department, some thousand tick boxes: opened, and the branch of the orders ticked while it is in view. */
export default async function permissions({ openPage, timeTap, medians }: Bench): Promise<Row[]> {
  const page = await openPage('owner');
  await page.goto('/#/pages/mine/departList', { waitUntil: 'networkidle' });
  await page.getByRole('button', { name: '编辑', exact: true }).first().tap();
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();
  const [opened, ticked] = await medians(async () => {
    const open = await timeTap(button(/^部门权限/), '[aria-label=权限] li');
    await button('取消全选').tap();
    const orders = page.getByRole('checkbox', { name: '订单管理', exact: true });
    while (!(await orders.count())) await page.locator('[aria-label=权限]').evaluate((list) => list.parentElement!.scrollBy(0, 400));
    await orders.evaluate((box) => box.scrollIntoView());
    // The next tap at once would count as a double tap.
    await page.waitForTimeout(500);
    const tick = await timeTap(orders, '[aria-label=权限] :checked');
    await button('关闭').tap();
    await page.waitForTimeout(500);
    return [open, tick];
  });
  await page.close();
  return [
    { name: 'ms from "部门权限" to a tree of 1000 entries', value: opened, aim: 300 },
    { name: 'ms from a tap on a branch of 200 entries there to its ticks', value: ticked, aim: 50 },
  ];
}
