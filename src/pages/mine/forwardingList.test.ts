import { expect, test } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { openApp, requests } from '../../../test/app';

const root = '/quenta/qntForwardingAddress';
const dialog = page.getByRole('dialog');
const button = (name: string, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });

test('a pasted address fills the form; addresses that orders go to stay as they are', async () => {
  await openApp('/pages/mine/forwardingList', { as: 'owner' });
  await button('新增').click();
  await dialog.getByRole('textbox', { name: '地址信息' }).fill('张三 13800010009\n浙江省杭州市余杭区联创街12号');
  await button('自动解析', dialog).click();
  await expect.element(page.getByText('已解析6项')).toBeVisible();
  await button('保存', dialog).dblClick();
  await expect.element(page.getByRole('article', { name: '张三' })).toBeVisible();
  expect((await requests(`${root}/add`)).map(({ body }) => body)).toEqual([
    { bossName: '张三', bossPhone: '13800010009', province: '浙江省', city: '杭州市', district: '余杭区', detailAddress: '联创街12号', clientVisible: 1 },
  ]);

  const bound = page.getByRole('article', { name: '维阔转寄一仓', exact: true });
  await button('编辑', bound).click();
  await expect.element(page.getByText('已绑定订单，不允许编辑')).toBeVisible();
  await bound.getByRole('checkbox').click();
  await button('批量操作 ▾').click();
  await button('批量删除', dialog).click();
  await expect.element(page.getByText('选中地址包含已绑定订单地址，不允许删除')).toBeVisible();
  expect(await requests(`${root}/delete`)).toEqual([]);
});

test('without the right addresses can only be read', async () => {
  await openApp('/pages/mine/forwardingList', { as: 'clerk' });
  await expect.element(page.getByRole('article').first()).toBeVisible();
  await expect.element(page.getByRole('checkbox')).not.toBeInTheDocument();
  await expect.element(button('新增')).not.toBeInTheDocument();
});
