/** A phone with bad reception: the server does the work, and the app is never told. */
import { expect, test, vi } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { nextRequest, openApp, requests } from './app';
import { openOrders, orderCard, selectionBar } from './orders';
import { openProducts, own } from './products';

const dialog = page.getByRole('dialog');
const question = page.getByRole('alertdialog');
const cards = page.getByRole('article');
const button = (name: string | RegExp, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });
const fill = async (texts: Record<string, string>) => {
  for (const [name, text] of Object.entries(texts)) await dialog.getByRole('textbox', { name, exact: true }).fill(text);
};
/**
 * Matches only the end of the message, so it serves whatever action has failed.
 */
const told = () => expect.element(page.getByText(/失败，请核对后再试$/)).toBeVisible();

interface Change {
  readonly path: string;
  /** Opens the page, and gives what is changed there with the text that it shows then; none: it has gone. */
  readonly start: () => Promise<readonly [card: Locator, shown?: string]>;
  readonly change: (card: Locator) => Promise<unknown>;
}

const deletion = (address: string, path: string, card: () => Locator): Change => ({
  path,
  async start() {
    await openApp(address, { as: 'owner' });
    await expect.element(cards.first()).toBeVisible();
    // Made only now that cards are shown, as some rows read a text or label from the page at once.
    // A locator made from these keeps meaning the same record, where a bare cards.first() would
    // mean its neighbour after the deletion.
    const deleted = card();
    // Ticked so that there is a selection which has to go along with the card.
    for (const box of deleted.getByRole('checkbox').all()) await box.click();
    return [deleted];
  },
  async change(card) {
    await button('删除', card).click();
    await button(/^(删除|确定)$/, question).click();
  },
});

test.each<[string, Change]>([
  [
    'the quota of a product',
    {
      path: '/quenta/userProductLimitConfig/batchSaveLimit',
      // The quota goes from 500.0w by +1W to 501.0w, which the card must show although the save
      // seemed to fail.
      start: async () => (await openProducts(), [own.card, '501.0w']),
      async change(card) {
        await button('500.0w', card).click();
        await button('+1W', dialog).click();
        await button('保存', dialog).click();
      },
    },
  ],
  [
    'the price of an order',
    {
      path: '/quenta/qntOrder/batchUpdateField',
      // The price is typed as 88.5 and shown with two decimals.
      start: async () => [orderCard((await openOrders({ orderStatuses: '4' }))[1]!), '88.50'],
      async change(card) {
        await button(/^金额/, card).click();
        await dialog.getByRole('textbox').fill('88.5');
        await button('保存', dialog).click();
      },
    },
  ],
  ['a deleted customer', deletion('/pages/mine/userList', '/quenta/qntUser/delete', () => cards.filter({ hasText: /#2(?!\d)/ }))],
  ['a deleted channel', deletion('/pages/mine/upperConfigList', '/quenta/qntUpperConfig/delete', () => cards.filter({ hasText: '华南总仓' }))],
  ['a deleted export record', deletion('/pages/mine/exportList', '/sys/sysExport/delete', () => cards.filter({ hasText: cards.first().element().textContent! }))],
  ['deleted goods', deletion('/pages/goodsLibrary/list', '/quenta/qntGoodsLibrary/delete', () => page.getByRole('article', { name: cards.nth(1).element().getAttribute('aria-label')!, exact: true }))],
])('%s: the list shows what stands', async (_, { path, start, change }) => {
  const [card, shown] = await start();
  // Set up before the change, since it applies to the next request to this path: the server does
  // the work, and only then is the reply cut off.
  await nextRequest({ path, abort: 'afterwards' });
  await change(card);
  await told();
  // The dialog is still open after the failure and is left by cancelling, so the new value on the
  // card can't come from a second save. A deleted card must vanish without further help, together
  // with the bar for the selection.
  if (shown) {
    await button('取消', dialog).click();
    await expect.element(card).toHaveTextContent(shown);
  } else {
    await expect.element(card).not.toBeInTheDocument();
    await expect.element(selectionBar).not.toBeInTheDocument();
  }
});

interface Addition {
  readonly what: string;
  readonly path: string;
  readonly address: string;
  readonly open: () => Promise<void>;
  readonly texts: Record<string, string>;
  readonly save: string;
  /** What the question calls it. */
  readonly name: string;
}

// The name is put directly before 已在列表中, so it brings its own spacing: '条码 69001 ' gives '条码 69001
// 已在列表中'. It is made of the texts typed in, as 'marnex' and '西南总仓' become 「marnex-西南总仓」.
test.each<Addition>([
  {
    what: 'a bank card',
    path: '/quenta/qntUserBankInfo/add',
    address: '/pages/mine/userList',
    open: () => button('银行卡 1 张', cards.first()).click(),
    texts: { 姓名: '王伟', 卡号: '6222000033334444' },
    save: '新增',
    name: '「王伟 / -」',
  },
  {
    what: 'a forwarding product',
    path: '/quenta/shouhuoProduct/add',
    address: '/pages/shouhuo/productList',
    open: () => button('＋ 新增').click(),
    texts: { 商品名称: '龙井', 商品条码: '69001' },
    save: '保存',
    name: '条码 69001 ',
  },
  {
    what: 'a project',
    path: '/quenta/qntProject/add',
    address: '/pages/mine/projectList',
    open: () => button('新增').click(),
    texts: { 项目名: '双十二' },
    save: '保存',
    name: '项目「双十二」',
  },
  {
    what: 'an upstream channel',
    path: '/quenta/qntUpperConfig/add',
    address: '/pages/mine/upperConfigList',
    open: () => button('新增').click(),
    texts: { 平台名: 'marnex', 渠道名: '西南总仓' },
    save: '保存',
    name: '渠道「marnex-西南总仓」',
  },
  {
    what: 'a product taken over from a channel',
    path: '/quenta/qntProduct/copyUpperProduct',
    address: '/pages/mine/upperConfigList',
    // Two lists follow each other: the channel is picked first, then the first card there that is
    // marked 未继承.
    async open() {
      await button('继承产品', cards.filter({ hasText: '华南总仓' })).click();
      await button('继承', cards.filter({ hasText: '未继承' }).first()).click();
    },
    texts: { 产品名: '年货礼盒' },
    save: '确认继承',
    name: '产品「年货礼盒」',
  },
])('$what is not added again unasked', async ({ path, address, open, texts, save, name }) => {
  await openApp(address, { as: 'owner' });
  await open();
  await fill(texts);
  await nextRequest({ path, abort: 'afterwards' });
  await button(save, dialog).click();
  await told();
  // The same texts are saved once more. The server has them already, so the app has to ask before
  // it sends anything.
  await button(save, dialog).click();
  await expect.element(question).toHaveTextContent(`${name}已在列表中`);
  await button('取消', question).click();
  // After the question is declined, the first request, whose reply was lost, must be the only one.
  await vi.waitFor(async () => expect(await requests(path)).toHaveLength(1));
});

interface Correction {
  readonly path: string;
  readonly address: string;
  /** Opens the dialog that changes it. */
  readonly open: () => Promise<void>;
  readonly field: string;
}

test.each<[string, Correction]>([
  [
    'the number of a parcel',
    {
      path: '/quenta/warehouse/barcode/updateNo',
      address: '/pages/warehouse/barcodeList',
      open: () => button('改单号', cards).first().click(),
      field: '新单号',
    },
  ],
  [
    'the name of a file',
    {
      path: '/quenta/warehouse/group/rename',
      address: '/pages/tabbar/warehouse',
      async open() {
        // The entry for renaming is reached by a right click on the file.
        await page.getByRole('button', { name: /^文件 可复美套装 / }).click({ button: 'right' });
        await button(/^重命名/).click();
      },
      field: '名称',
    },
  ],
])('%s that was mistyped, and then put back, is put back on the server, too', async (_, { path, address, open, field }) => {
  await openApp(address, { as: 'owner' });
  await open();
  const text = dialog.getByRole('textbox', { name: field });
  await expect.element(text).toBeVisible();
  // Read before the field is filled, as it is both the base of the mistyped value and what is put
  // back later.
  const former = (text.element() as HTMLInputElement).value;
  await text.fill(`${former}9`);
  await nextRequest({ path, abort: 'afterwards' });
  await button('保存', dialog).click();
  await told();
  // The text now equals what the dialog opened with, but the server holds the one ending in 9. A
  // save skipped as unchanged would leave the mistake there.
  await text.fill(former);
  await button('保存', dialog).click();
  await expect.element(dialog).not.toBeInTheDocument();
  // Takes the last property of each body, whatever its name, so the new text has to stay last in
  // what the app sends.
  const sent = (await requests(path)).map(({ body }) => Object.values(body as object).at(-1));
  expect(sent).toEqual([`${former}9`, former]);
});
