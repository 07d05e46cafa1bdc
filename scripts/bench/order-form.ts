import type { Bench, Row } from '../bench.ts';

/** An order that has everything: opened from its card, its discount changed. */
export default async function orderForm({ openPage, timeTap, timeKey, medians }: Bench): Promise<Row[]> {
  const page = await openPage('owner');
  await page.goto('/#/pages/tabbar/order');
  const edit = page.getByRole('article').first().getByRole('button', { name: '编辑', exact: true });
  const [opened, typed] = await medians(async () => {
    const open = await timeTap(edit, 'input[aria-label=订单号]');
    await page.getByRole('radio', { name: '返款信息' }).click();
    await page.getByRole('textbox', { name: /^销售/ }).focus();
    // What follows from a key is drawn with the next frame.
    const digit = await timeKey(page, '1', 'body');
    await page.goBack();
    await page.getByRole('button', { name: '放弃', exact: true }).tap();
    await page.waitForTimeout(500);
    return [open, digit];
  });
  await page.close();
  return [
    { name: 'ms from "编辑" on an order to its form', value: opened, aim: 500 },
    { name: 'ms until a typed digit has changed the refund', value: typed, aim: 50 },
  ];
}
