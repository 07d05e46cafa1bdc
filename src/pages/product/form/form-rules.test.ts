/*
 * Checks the form's rules without mounting a component: quota arithmetic, the picture that goods
 * bring along, specifications, company shares, buy links and the way into the upstream system.
 * Tests that need a form build a whole one with `formOf`, let a rule change it in place or compute
 * from it, and compare the outcome. The base is a product with nothing but an id, read by
 * `toProductForm`, so its fields hold what reading a missing value gives and not the starts of a
 * new product.
 */
import { expect, test } from 'vitest';
import { parseBuyLinks } from './basic/buy-links';
import { companyPercentTotal } from './basic/companies';
import { bindGoods, clearBoundGoods } from './basic/goods';
import { followLimitType, recalcLeftQuota, recalcTotalQuota, todayLeftQuota } from './quota/quotas';
import { addSkuRow, isSkuInfo, shownSkuRows, skuQuotaText, skusToSend, takeSkuInfo, upperSkusIn, type SkuInfo } from './quota/skus';
import { toProductForm, type ProductForm } from './record';
import { upperEntryLink, upperEntryPreview } from './upper/channel';

/**
 * `change` is laid over values that were already read, without conversion, so it has to be in the
 * form's own shape: the text '1' for a type, not the number.
 */
const formOf = (change: Partial<ProductForm>): ProductForm => ({ ...toProductForm({ id: 7 }), ...change });

// 500 − 620 would be −120 and is cut to '0'. 100 − 99.9 is 0.0999… in floating point, and rounding
// makes it '0.1'. With `limitType` '1' the 30 pieces count and not the money, so 70 are left. The
// other way round, 100 + 620 gives a total of 720.
test.each<[string, (form: ProductForm) => void, Partial<ProductForm>, Partial<ProductForm>]>([
  ['quota used up', recalcLeftQuota, { totalLimitMoney: '500', orderActualMoney: '620' }, { leftLimitMoney: '0' }],
  ['cents', recalcLeftQuota, { totalLimitMoney: '100', orderActualMoney: '99.9' }, { leftLimitMoney: '0.1' }],
  ['pieces', recalcLeftQuota, { limitType: '1', totalLimitMoney: '100', orderTotalCount: '30' }, { leftLimitMoney: '70' }],
  ['more left', recalcTotalQuota, { leftLimitMoney: '100', orderActualMoney: '620' }, { totalLimitMoney: '720' }],
])('%s', (_, rule, change, expected) => {
  const form = formOf(change);
  rule(form);
  expect(form).toMatchObject(expected);
});

// By the form's orders 500 − 420 = 80 would be left, but the server said 20. Pieces give 500 − 30
// = 470, and going back must bring the 20, not the 80. Once the total is 600 the old figure no
// longer applies: 600 − 420 = 180.
test('what is left follows the type of the quota; put back, it is what it was', () => {
  // The server counts more than the orders in the form.
  const form = formOf({ totalLimitMoney: '500', leftLimitMoney: '20', orderActualMoney: '420', orderTotalCount: '30' });
  // The old type has to be read first, as `Object.assign` overwrites it before `followLimitType`
  // runs.
  const choose = (limitType: string) => {
    const before = form.limitType;
    followLimitType(Object.assign(form, { limitType }), before);
    return form.leftLimitMoney;
  };
  expect([choose('1'), choose('0')]).toEqual(['470', '20']);
  choose('1');
  form.totalLimitMoney = '600';
  expect(choose('0')).toBe('180');
});

test('the picture of goods goes with them, one that was chosen itself stays', () => {
  const form = formOf({ goodsId: '9' });
  const pictures = () => form.buySampleImg.map(({ url }) => url);
  const goods = (id: string, img?: string) => ({ id, goodsName: id, img });
  // The comma binds one goods and then reads the pictures, so each step starts from the form that
  // the last one left.
  const shown = [goods('1', 'a.png'), goods('2', 'b.png'), goods('3')].map((one) => (bindGoods(form, one), pictures()));
  expect(shown).toEqual([['a.png'], ['b.png'], []]);
  // Goods 9 were bound at the start without a picture; coming back to them restores that and does
  // not take c.png.
  bindGoods(form, goods('9', 'c.png'));
  expect(pictures()).toEqual([]);
  bindGoods(form, goods('1', 'a.png'));
  clearBoundGoods(form);
  expect(pictures()).toEqual([]);
  form.buySampleImg = [{ url: 'own.png' }];
  bindGoods(form, goods('1', 'a.png'));
  expect(pictures()).toEqual(['own.png']);
});

test.each<[Partial<ProductForm>, string]>([
  [{}, '-'],
  [{ dayLimitMoney: '500', todayOrderMoney: '620' }, '-120'],
  [{ dayLimitMoney: '50', todayTotalCount: '20', limitType: '1' }, '30'],
])('left today with %o: %s', (change, left) => {
  // Unlike what is left of the total, this figure is not cut at zero: 500 − 620 stays −120.
  // Without a day limit there is only a dash.
  expect(todayLeftQuota(formOf(change))).toBe(left);
});

/**
 * Ids count from 1 and the order from 0, just as `skusToSend` numbers rows, so one helper serves
 * as input and as expected result.
 */
const rows = (...names: string[]) => names.map((skuName, sortOrder) => ({ id: sortOrder + 1, skuName, limitCount: 5, sortOrder }));

// Inherited rows in force must not become the product's own, while rows in force without a flag
// must, or saving would send an empty list.
test.each<[string, SkuInfo, string[], object]>([
  ['own', { ownSkuList: rows('红'), hasOwnSku: 1, upperSkuList: rows('大') }, ['红'], { hasOwnSku: 1, skuList: rows('红') }],
  ['own, as a text', { ownSkuList: JSON.stringify(rows('红')), hasOwnSku: true }, ['红'], { hasOwnSku: 1, skuList: rows('红') }],
  ['inherited', { upperSkuList: rows('大'), skuList: rows('大'), isInheritedSku: 1 }, ['大'], { hasOwnSku: 0, skuList: [] }],
  ['in force without a flag', { skuList: rows('红') }, ['红'], { hasOwnSku: 1, skuList: rows('红') }],
  ['none', {}, [], { hasOwnSku: 0, skuList: [] }],
])('specifications, %s', (_, info, shown, saved) => {
  const form = formOf({});
  takeSkuInfo(form, info);
  expect(shownSkuRows(form, upperSkusIn(info)).map((row) => row.skuName)).toEqual(shown);
  expect(skusToSend(form)).toEqual(saved);
});

test('own specifications outlast a look at the upstream ones; ten are the most', () => {
  const form = formOf({});
  expect(isSkuInfo({ ownSkuList: '[{' })).toBe(false);
  const info = { ownSkuList: rows('红'), hasOwnSku: 1, upperSkuList: rows('大'), hasUpperSku: 1 };
  takeSkuInfo(form, info);
  // The flag only decides which rows are shown; the product's own row stays in `skuList` for when
  // it is set again.
  form.hasOwnSku = false;
  expect(shownSkuRows(form, upperSkusIn(info))).toMatchObject([{ skuName: '大' }]);
  form.hasOwnSku = true;
  // One row is there already, so nine calls add a row and the tenth is refused.
  const refusals = Array.from({ length: 10 }, () => addSkuRow(form));
  expect(refusals.filter(Boolean)).toEqual(['规格最多只能配置10个']);
  expect(form.skuList).toHaveLength(10);
  expect([5, 0].map((limitCount) => skuQuotaText({ skuName: '红', limitCount }))).toEqual(['剩余 5 / 5', '不限量']);
});

test('shares show their sum with two decimals', () => {
  const share = (commissionPercent: string) => ({ companyId: '1', commissionPercent, commissionPayType: 1 as const });
  // A share that is not a number adds nothing: 60 and '一' make 60.00.
  expect([[], ['60.5', '39.5'], ['60', '一']].map((shares) => companyPercentTotal(shares.map(share)))).toEqual(['0.00', '100.00', '60.00']);
});

// Only a JSON list is split into links. Other text, a single JSON object too, stays one link as it
// is; in a list `buyLink` may stand for `url`, and a missing name is empty.
test.each([
  ['', []],
  ['淘￥abc￥', [{ name: '', url: '淘￥abc￥' }]],
  ['{"url":"a"}', [{ name: '', url: '{"url":"a"}' }]],
  ['[{"name":"京东","url":"a"},{"buyLink":"b"}]', [{ name: '京东', url: 'a' }, { name: '', url: 'b' }]],
])('buy links in "%s"', (text, links) => {
  expect(parseBuyLinks(text)).toEqual(links);
});

const report = 'https://up.example/quenta/link/h5/order/upload/88';
/**
 * `&`, `?` and `=` have a meaning in a query, so the login link is right only if both values are
 * encoded.
 */
const account = { upperReportAccount: 'a&b', upperReportPassword: 'p?=&w' };

test.each<[Partial<ProductForm>, string]>([
  [{}, ''],
  [{ upperReportUrl: 'https://up.example/quenta/', upperProductId: '88' }, 'https://up.example/quenta/quenta/link/h5/order/upload/88'],
  [{ upperHome: 'https://up.example', upperProductId: '88' }, report],
  [{ upperReportUrl: report, upperProductId: '99' }, report],
  [
    { upperReportUrl: report, ...account },
    `https://up.example/quenta/upper-auto-login.html?account=a%26b&password=p%3F%3D%26w&redirect=${encodeURIComponent(report)}`,
  ],
  [{ upperReportUrl: 'https://up.example', ...account }, 'https://up.example'],
])('the way into the upstream system, %#', (change, link) => {
  expect(upperEntryLink(formOf(change))).toBe(link);
});

test('a question about the link shows no password', () => {
  const preview = upperEntryPreview(upperEntryLink(formOf({ upperReportUrl: report, ...account })));
  expect(preview).toContain('password=••••••&redirect=');
  // The encoded password ends in `w`, right before `&redirect`, so 'w&' would appear if its end
  // were left in the preview.
  expect(preview).not.toContain('w&');
});
