/*
 * Checks the address list in a browser: filling the form from a pasted text, the guard on
 * addresses with orders, saving again after lost replies, and what a clerk gets to see. The tests
 * act through buttons and fields and wait for the notice or card that follows. What was sent is
 * read back with requests(), which also shows that something was not sent.
 */
import { expect, test } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { currentToast } from '@/platform/notices';
import { nextRequest, openApp, requests } from '../../../test/app';

const root = '/quenta/qntForwardingAddress';
const dialog = page.getByRole('dialog');
/**
 * Looks in the whole page unless a dialog or card is given, since the same label can stand in
 * several places. `exact` keeps 新增 or 删除 from matching a longer label.
 */
const button = (name: string, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });

test('a pasted address fills the form; addresses that orders go to stay as they are', async () => {
  await openApp('/pages/mine/forwardingList', { as: 'owner' });
  await button('新增').click();
  const pasted = dialog.getByRole('textbox', { name: '地址信息' });
  await pasted.fill('李四 13800010008\n浙江省杭州市余杭区联创街12号');
  await button('自动解析', dialog).click();
  // Six are name, phone, province, city, district and the rest of the address. The next text gives
  // five, because 北京市 is taken as the province and no city is left.
  await expect.element(page.getByText('已解析6项')).toBeVisible();
  // The wrong one; nothing of it stays.
  await pasted.fill('张三 13800010009\n北京市朝阳区建国路88号');
  await button('自动解析', dialog).click();
  await expect.element(page.getByText('已解析5项')).toBeVisible();
  // Two quick clicks must save once; the comparison with a list of one body below would fail on a
  // second request.
  await button('保存', dialog).dblClick();
  await expect.element(page.getByRole('article', { name: '张三' })).toBeVisible();
  // The empty city matters: 杭州市 from the first text would show up here if parsing left old fields
  // alone.
  expect((await requests(`${root}/add`)).map(({ body }) => body)).toEqual([
    { bossName: '张三', bossPhone: '13800010009', province: '北京市', city: '', district: '朝阳区', detailAddress: '建国路88号', clientVisible: 1 },
  ]);

  const bound = page.getByRole('article', { name: '维阔转寄一仓', exact: true });
  await button('编辑', bound).click();
  await expect.element(page.getByText('已绑定订单，不允许编辑')).toBeVisible();
  await bound.getByRole('checkbox').click();
  await button('批量操作 ▾').click();
  await button('批量删除', dialog).click();
  await expect.element(page.getByText('选中地址包含已绑定订单地址，不允许删除')).toBeVisible();
  // The refusal comes before the server is asked, so no delete request may exist.
  expect(await requests(`${root}/delete`)).toEqual([]);
});

// After the loop the server holds the address with the first phone, while the dialog has seen two
// failures. The last save changes the phone, so the test tells a corrected record from a second
// one.
test('a new address whose reply got lost is there once, as it was saved last', async () => {
  await openApp('/pages/mine/forwardingList', { as: 'owner' });
  await button('新增').click();
  const phone = dialog.getByRole('textbox', { name: 'BOSS电话' });
  await dialog.getByRole('textbox', { name: 'BOSS名' }).fill('李四');
  await phone.fill('13800010001');
  // The first try never arrives, the second one does.
  for (const abort of [true, 'afterwards'] as const) {
    await nextRequest({ path: `${root}/add`, abort });
    await button('保存', dialog).click();
    await expect.element(page.getByText('请求失败')).toBeVisible();
    await expect.element(button('保存', dialog)).toBeEnabled();
    // Both rounds end with the same text. Were the first notice left standing, the second round
    // would find it and go on too early.
    currentToast.value = undefined;
  }
  await phone.fill('13800010002');
  await button('保存', dialog).click();
  await expect.element(page.getByRole('article', { name: '李四' })).toHaveTextContent('13800010002');
  await expect.element(page.getByRole('article', { name: '李四' })).toHaveLength(1);
});

test('without the right addresses can only be read', async () => {
  await openApp('/pages/mine/forwardingList', { as: 'clerk' });
  // Waits for a card first: on a page still loading, the two checks for absence would pass without
  // proving anything.
  await expect.element(page.getByRole('article').first()).toBeVisible();
  await expect.element(page.getByRole('checkbox')).not.toBeInTheDocument();
  await expect.element(button('新增')).not.toBeInTheDocument();
});
