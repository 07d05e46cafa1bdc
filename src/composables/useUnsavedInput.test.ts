/*
 * Types into one field of each form, goes back and answers the question both ways: staying keeps
 * the text, giving up leaves the page. An untouched form then has to close without a question.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { topRoute } from '@/platform/pages';
import { openApp } from '../../test/app';

const button = (name: string) => page.getByRole('button', { name, exact: true });

test.each([
  ['/pages/order/form', '订单号'],
  ['/pages/product/form', '产品名'],
  ['/pages/mine/userForm', '账号'],
  ['/pages/goodsLibrary/edit', '商品名称'],
])('%s: what was typed is left only after a question, an untouched form at once', async (address, label) => {
  await openApp(address, { as: 'owner' });
  const field = page.getByRole('textbox', { name: label }).first();
  await field.fill('half a text');
  await button('返回').click();
  await button('继续填写').click();
  await expect.element(field).toHaveValue('half a text');
  await button('返回').click();
  await button('放弃').click();
  await expect.poll(topRoute).not.toBe(address.slice(1));

  // Opened anew because one input marks a form as typed in for as long as it lives.
  await openApp(address, { as: 'owner' });
  await expect.element(field).toBeVisible();
  await button('返回').click();
  await expect.poll(topRoute).not.toBe(address.slice(1));
});
