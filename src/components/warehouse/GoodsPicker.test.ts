/*
 * Mounts the goods picker alone on a phone-sized page and drives it by keyboard and taps against a
 * stubbed server. Each test sets up its replies before it opens the picker, then looks at the
 * options on the screen, the requests made and what `onDone` was given. The locator for options is
 * looked up anew at each use, so one constant serves all tests.
 */
import { h } from 'vue';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { holdReply } from '../../../test/hold';
import { openPhone, tinyPage } from '../../../test/phone';
import { stubServer, type StubReply } from '../../../test/stub-server';
import type { FoundGoods } from './found-goods';
import GoodsPicker from './GoodsPicker.vue';

function openPicker(props: { library: boolean; atOnce?: boolean; withComponents?: boolean; refuse?: (goods: FoundGoods) => string | undefined }) {
  const onDone = vi.fn<(goods: FoundGoods) => void>();
  openPhone([tinyPage('/records', () => () => h(GoodsPicker, { ...props, onDone }))]);
  return onDone;
}
const options = page.getByRole('option');
const records = (list: object[]): StubReply => ({ body: { success: true, result: { records: list } } });

test.each([
  [{ library: true }, '/quenta/qntGoodsLibrary/listForSelect'],
  [{ library: true, withComponents: true }, '/quenta/qntGoodsLibrary/pickerList'],
  [{ library: false }, '/quenta/qntProduct/groupByBarcode'],
])('%o asks once the user has paused, and nothing without a word', async (props, path) => {
  // The second record has neither barcode nor product id, so `foundGoods` drops it and exactly one
  // option is left to match and click.
  const calls = stubServer(() => records([{ productId: 8, barcode: '69', name: '茶' }, { id: 9, goodsName: '没有条码' }]));
  const onDone = openPicker(props);
  await expect.element(page.getByText('输入关键字搜索商品')).toBeVisible();
  await userEvent.keyboard(' 茶');
  await expect.element(options).toHaveTextContent('茶');
  expect(calls).toEqual([expect.stringContaining(path)]);
  await options.click();
  // The record has no id, so the key falls to the product id as text, '8'. Fields that are
  // undefined, such as `id`, don't count in this comparison.
  expect(onDone).toHaveBeenCalledWith({ key: '8', productId: 8, barcode: '69', goodsName: '茶', schemeItems: [] });
  // A lone blank counts as no word: the hint comes back and the number of requests stays at one.
  await page.getByRole('searchbox').fill(' ');
  await expect.element(page.getByText('输入关键字搜索商品')).toBeVisible();
  expect(calls).toHaveLength(1);
});

test('for a filter it shows what there is before a word is typed', async () => {
  stubServer(() => records([{ id: 2, barcode: '2', goodsName: '茶' }]));
  openPicker({ library: true, atOnce: true });
  await expect.element(options).toHaveTextContent('茶');
});

test('a refused choice leaves the list open; an overtaken reply changes nothing', async () => {
  stubServer((call) =>
    call.includes(encodeURIComponent('慢')) ? records([{ id: 1, barcode: '1', goodsName: '慢' }]) : records([{ id: 2, barcode: '2', goodsName: '快' }]),
  );
  const onDone = openPicker({ library: true, refuse: ({ barcode }) => (barcode === '2' ? '同一批商品不能重复' : undefined) });
  const slow = holdReply('/quenta/qntGoodsLibrary/listForSelect');
  await userEvent.keyboard('慢{Enter}');
  // The second word may be typed only once the first request is under way; otherwise nothing would
  // be overtaken.
  await slow.arrived;
  await page.getByRole('searchbox').fill('快');
  await userEvent.keyboard('{Enter}');
  await options.click();
  await expect.element(page.getByText('同一批商品不能重复')).toBeVisible();
  // The older reply comes in last, when the newer rows already stand; 快 must remain.
  await slow.release();
  await expect.element(options).toHaveTextContent('快');
  expect(onDone).not.toHaveBeenCalled();
});
