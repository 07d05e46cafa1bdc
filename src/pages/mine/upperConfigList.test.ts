/*
 * Works the page of channel configurations in a browser as a user would: adding, editing,
 * searching, sorting, binding and taking over products. The result is read from two sides, from
 * what the page shows and from the requests that were recorded. Replies that are to fail, get lost
 * or come late are arranged before the step that triggers them, so the order of the lines matters.
 */
import { expect, test } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { overlayTitle } from '@/platform/notices';
import { nextRequest, openApp, requests } from '../../../test/app';
import { holdReply, passTime, stopClock } from '../../../test/hold';

const root = '/quenta/qntUpperConfig';
const dialog = (name: string | RegExp) => page.getByRole('dialog', { name });
const card = (name: string, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('article', { name, exact: true });
/**
 * Exact, because a name otherwise matches as a part: 继承 would also find 继承产品 and 确认继承.
 */
const button = (name: string, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });
const bodies = async (path: string) => (await requests(path)).map(({ body }) => body);
const open = (as = 'owner') => openApp('/pages/mine/upperConfigList', { as });

test('a channel is added once; its password is nowhere to be read', async () => {
  await open();
  await button('新增').click();
  const form = dialog('新增渠道配置');
  await form.getByRole('textbox', { name: '平台名' }).fill('marnex');
  await form.getByRole('textbox', { name: '渠道名' }).fill('岭南直供');
  await form.getByLabelText('报单密码').fill('Secret-1');
  // No number, so the form has to stop it; the single request found at the end shows that this
  // attempt was never sent.
  await form.getByRole('textbox', { name: '排序' }).fill('1x');
  await button('保存', form).click();
  await expect.element(page.getByText('排序格式错误')).toBeVisible();
  await form.getByRole('textbox', { name: '排序' }).fill('0');
  // The second click of the pair must not add the channel again.
  await button('保存', form).dblClick();
  await expect.element(card('岭南直供')).toBeVisible();
  // toMatchObject compares the length of arrays too, so this also proves that there was just one
  // request. The 0 has to arrive as a number and must not be taken for an empty field.
  expect(await bodies(`${root}/add`)).toMatchObject([{ upperName: '岭南直供', sortOrder: 0 }]);
  expect(document.body.textContent).not.toContain('Secret-1');
});

test('a second edit keeps what the first one changed, though the list could not be loaded since', async () => {
  await open();
  const edit = async (field: string, value: string) => {
    await button('编辑', card('华南总仓')).click();
    const form = dialog('编辑渠道配置');
    await form.getByLabelText(field).fill(value);
    await button('保存', form).click();
    await expect.element(form).not.toBeInTheDocument();
  };
  await expect.element(card('华南总仓')).toBeVisible();
  // Lets the loading after the first save fail. With a fresh list the test couldn't tell whether
  // the page itself had kept the first change.
  await nextRequest({ path: `${root}/list`, status: 500 });
  await edit('报单账号', 'vk_new');
  await edit('平台名', '云采');
  // An edit sends the whole record, so the second body must carry the new account of the first; a
  // stale row would have written the old one back.
  expect(await bodies(`${root}/edit`)).toMatchObject([{ reportAccount: 'vk_new' }, { reportAccount: 'vk_new', platformName: '云采' }]);
});

test('the server knows a text or conditions: what was filled in last counts, and the other goes', async () => {
  await open();
  const box = page.getByRole('searchbox');
  // `end` is the button with which the drawer is left: 确定 applies the conditions, 关闭 only closes
  // it.
  const fill = async (platform: string, end: string) => {
    await page.getByRole('button', { name: /^筛选/ }).click();
    await dialog('筛选渠道配置').getByRole('textbox', { name: '平台名' }).fill(platform);
    await button(end, dialog('筛选渠道配置')).click();
  };
  // Asks anew on each call, so that expect.poll can wait for a request still to come.
  const lastQuery = async () => (await requests(`${root}/list`)).at(-1)!.query;
  await fill('京东', '确定');
  // The text comes after the condition, so the condition has to go: its chip disappears and the
  // query no longer names the platform.
  await box.fill('华南');
  await button('查询').click();
  await expect.element(page.getByRole('button', { name: /^移除筛选/ })).not.toBeInTheDocument();
  await expect.poll(lastQuery).toMatchObject({ keyword: '华南' });
  expect(await lastQuery()).not.toHaveProperty('platformName');

  // The other way round, and without confirming: a condition filled in last empties the search box
  // even if the drawer is merely closed. The search then starts from the status line.
  await fill('京东', '关闭');
  await expect.element(box).toHaveValue('');
  await page.getByRole('status').getByRole('button', { name: '查询' }).click();
  await expect.poll(lastQuery).toMatchObject({ platformName: '京东' });
  expect(await lastQuery()).not.toHaveProperty('keyword');
});

test('channels that were bound show, though the reply was lost', async () => {
  await open();
  await nextRequest({
    path: `${root}/quickBindStatus`,
    body: { success: true, result: { hasOpenid: true, upperList: [{ upperOrgCode: 'A07A01', upperName: '江浙优选', bound: false }] } },
  });
  await button('快速绑定').click();
  const bind = dialog('快速绑定渠道');
  await expect.element(bind.getByRole('checkbox', { name: '江浙优选' })).toBeChecked();
  // The request reaches the server and only its reply is cut off, so the page reports a failure
  // for something that took place.
  await nextRequest({ path: `${root}/bindByOpenid`, abort: 'afterwards' });
  await button('绑定选中渠道', bind).click();
  await expect.element(page.getByText('绑定失败')).toBeVisible();
  // Leaving by 取消 must load the list all the same, or the channel that was bound wouldn't show.
  await button('取消', bind).click();
  await expect.element(card('江浙优选')).toBeVisible();
});

test('one place in the order goes to all that were selected, and nothing typed takes it away after a question', async () => {
  await open();
  await card('星河分销').getByRole('checkbox').click();
  await card('云采直供').getByRole('checkbox').click();
  await button('批量操作 ▾').click();
  await button('批量排序').click();
  // The place was left empty, which would clear it for both channels; that is why a question
  // follows.
  await button('保存', dialog('批量设置排序')).click();
  await button('确认清空', page.getByRole('alertdialog')).click();
  // Both ids go out in one request, and the empty place as null, not as 0, which is a place of its
  // own.
  await expect.poll(() => bodies(`${root}/batchUpdateSort`)).toEqual([{ ids: ['2', '3'], sortOrder: null }]);
  await expect.element(page.getByRole('region', { name: '已选项' })).not.toBeInTheDocument();
});

test('quick bind waits until the user follows the account, then binds what is not bound', async () => {
  await open();
  // The dialog also looks by itself.
  const goOn = stopClock();
  await button('快速绑定').click();
  const bind = dialog('快速绑定渠道');
  await expect.element(bind.getByText('https://follow.velquo.example/code')).toBeVisible();
  await button('绑定选中渠道', bind).click();
  await expect.element(page.getByText('请先绑定微信公众号')).toBeVisible();
  // A refused refresh takes nothing away, neither now nor once the account is followed.
  await nextRequest({ path: `${root}/quickBindStatus`, body: { success: false, message: '公众号繁忙' } });
  await button('刷新绑定状态', bind).click();
  await expect.element(page.getByText('公众号繁忙')).toBeVisible();
  // Time runs again, and the dialog finds by itself that the account is followed, with no further
  // tap on refresh.
  goOn();
  await expect.element(bind.getByRole('radio', { name: '未绑定 2' })).toBeVisible();
  await bind.getByRole('searchbox').fill('江浙');
  // The search narrows what is shown, not what is chosen: the button still counts 2, including the
  // channel that the text doesn't match.
  await expect.element(button('绑定选中的 2 个渠道', bind)).toBeVisible();
  await bind.getByRole('searchbox').fill('');
  await bind.getByRole('checkbox', { name: '北方联采' }).click();
  await button('绑定选中渠道', bind).click();
  await expect.element(card('江浙优选')).toBeVisible();
  // 北方联采 was unticked, so just one of the two codes is sent.
  expect(await bodies(`${root}/bindByOpenid`)).toEqual([{ upperOrgCodes: ['A07A01'] }]);
});

test('a product of a channel becomes one of the own, and the product tab finds it', async () => {
  await open();
  await button('继承产品', card('华南总仓')).click();
  const products = dialog('继承产品');
  await products.getByRole('radio', { name: '未继承' }).click();
  const product = products.getByRole('article').first();
  await product.getByRole('button', { name: /^复制报单链接/ }).click();
  await expect.element(page.getByText('链接已复制')).toBeVisible();
  // Read before the product is taken over, because it then moves to the other tab and has to be
  // found there by its name.
  const name = product.element().getAttribute('aria-label')!;
  expect(await navigator.clipboard.readText()).toMatch(/^https:\/\/up1\.channel\.example\/quenta\/upper-auto-login\.html\?account=vk_report01&password=Channel-7310&redirect=/);
  await button('继承', product).click();
  const inherit = dialog('继承渠道产品');
  // The first attempt is refused; the dialog must stay open for the second.
  await nextRequest({ path: '/quenta/qntProduct/copyUpperProduct', body: { success: false, message: '渠道繁忙' } });
  await button('确认继承', inherit).click();
  await expect.element(page.getByText('渠道繁忙')).toBeVisible();
  await button('确认继承', inherit).dblClick();
  await expect.element(page.getByText('已继承产品')).toBeVisible();
  // One refused request and one that went through: the double click has added no third.
  expect(await bodies('/quenta/qntProduct/copyUpperProduct')).toHaveLength(2);

  await products.getByRole('radio', { name: '已继承' }).click();
  await button('查看', card(name, products)).click();
  await expect.element(page.getByRole('article').getByText(name).first()).toBeVisible();
});

test('who has taken over a product far down the list goes on there: neither it nor the others move', async () => {
  await open();
  await button('继承产品', card('华南总仓')).click();
  const products = dialog('继承产品');
  const rows = products.getByRole('article');
  await expect.element(rows.nth(9)).toBeVisible();
  const reply = holdReply('/quenta/qntProduct/listAct');
  await products.getByRole('radio', { name: '未继承' }).click();
  await reply.release();
  // Reaching the end of the list makes more rows come, which the test needs to have one at index
  // 12.
  rows.last().element().scrollIntoView();
  await expect.element(rows.nth(12)).toBeVisible();
  // The element itself and not a locator, which would find whatever row stands at that index
  // later.
  const next = rows.nth(12).element();
  // Typed, but not searched for.
  await products.getByPlaceholder('请输入产品关键字').fill('nobody');
  await button('继承', rows.nth(11)).click();
  await button('确认继承', dialog('继承渠道产品')).click();
  await expect.element(page.getByText('已继承产品')).toBeVisible();
  // The very element that stood at 12 is now the accessible row at 11: the row taken over no
  // longer counts, and the one after it wasn't built anew.
  await expect.poll(() => rows.nth(11).element()).toBe(next);
  // Pixels would tell of the moment in which the list comes up, too.
  const places = products.getByRole('article', { includeHidden: true });
  // Counted with the hidden rows it is still at 12. The row taken over keeps its place and can
  // still be seen, so nothing below it moves up.
  expect(places.nth(12).element()).toBe(next);
  await expect.element(places.nth(11)).toBeVisible();
});

test('products that are slow to come cover nothing: the dialog can be left', async () => {
  await open();
  const products = dialog('继承产品');
  // Never released in this test, so the products stay outstanding until the end.
  const reply = holdReply('/quenta/qntProduct/listAct');
  await button('继承产品', card('华南总仓')).click();
  await expect.element(products.getByText('搜索中...')).toBeVisible();
  await reply.arrived;
  // Time passes only after the request has arrived, so the two seconds are spent waiting for
  // products.
  await passTime(2000);
  // No overlay has come up in that time; one would cover the button that is clicked next.
  expect(overlayTitle.value).toBeUndefined();
  await button('关闭', products).click();
  await expect.element(products).not.toBeInTheDocument();
});

test('the drawer begins a new search: what stood in the search box no longer counts', async () => {
  await open();
  const box = page.getByPlaceholder('搜索平台/渠道/账号');
  await box.fill('星河分销');
  await button('查询').click();
  await expect.element(card('云采直供')).not.toBeInTheDocument();
  await button('筛选').click();
  // Nothing is filled in. Confirming an empty drawer is enough to drop the text that was searched
  // for, which brings the other channel back.
  await button('确定', dialog('筛选渠道配置')).click();
  await expect.element(card('云采直供')).toBeVisible();
  await expect.element(box).toHaveValue('');
});
