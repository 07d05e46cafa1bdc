/*
 * Times three steps of editing the first product in the list: opening its form, typing one letter
 * and saving. Each round works on the page that the last one left, so a round has to end with the
 * form closed and the list in view.
 */
import type { Bench, Row } from '../bench.ts';

/** A product that exists: opened from its card, changed and saved. */
export default async function productForm({ openPage, timeTap, timeKey, medians }: Bench): Promise<Row[]> {
  const page = await openPage('owner');
  await page.goto('/#/pages/tabbar/product');
  const card = page.getByRole('article').first();
  const name = page.getByRole('textbox', { name: '产品名', exact: true });
  let round = 0;
  const [opened, typed, saved] = await medians(async () => {
    const open = await timeTap(card.getByRole('button', { name: '编辑', exact: true }), '[aria-label=产品名]:not(:disabled)');
    // The count gives each round a name of its own. Round 1 fills in "测量 1", the typed 0 makes it
    // "测量 10", and only a card with that label ends the timing of the save.
    const changed = `测量 ${++round}`;
    await name.fill(changed);
    const letter = await timeKey(page, '0', 'body');
    const save = await timeTap(page.getByRole('button', { name: '保存', exact: true }), `article[aria-label="${changed}0"]`);
    // The next tap at once would count as a double tap.
    await page.waitForTimeout(500);
    return [open, letter, save];
  });
  await page.close();
  return [
    { name: 'ms from "编辑" on a product to its form', value: opened, aim: 500 },
    { name: 'ms until a letter typed there is drawn', value: typed, aim: 50 },
    { name: 'ms from "保存" to the product in the list, less the second in which the user reads that it is saved', value: saved - 1000, aim: 1000 },
  ];
}
