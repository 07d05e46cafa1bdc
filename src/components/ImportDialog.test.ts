/*
 * Drives the product import in the opened app, from the button to the reloaded list. One dialog
 * stays open through three tries: without a file, with a reply that can't be read, and with a good
 * one. The file is picked only once.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { nextRequest, openApp, requests } from '../../test/app';
import { answerFileChooser } from '../../test/files';

const upload = '/quenta/qntProduct/importExcel';

test('a failed import keeps the chosen file; an unreadable reply is no success; then the products are there', async () => {
  await openApp('/pages/tabbar/product', { as: 'owner' });
  await page.getByRole('button', { name: '导入' }).click();
  const dialog = page.getByRole('dialog', { name: '导入产品' });
  const submit = dialog.getByRole('button', { name: '确认导入' });

  await submit.click();
  await expect.element(page.getByText('请先选择文件')).toBeVisible();

  const template = await (await fetch('/jeecg-boot/templates/产品导入模板.xls')).blob();
  await dialog.getByRole('button', { name: '选择文件' }).click();
  await answerFileChooser(new File([template], '新品.xlsx'));
  await expect.element(dialog).toHaveTextContent('新品.xlsx');

  // Has to be set before the tap. It answers the next upload only, so the second try gets through
  // with the same file.
  await nextRequest({ path: upload, text: '<html>' });
  await submit.click();
  await expect.element(page.getByText('导入失败')).toBeVisible();
  await expect.element(dialog).toHaveTextContent('新品.xlsx');

  // Counted just before the good try, so that the one request more is the list's reload.
  const listed = (await requests('/quenta/qntProduct/list')).length;
  await submit.click();
  await expect.element(page.getByText('成功导入 1 个产品')).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
  await vi.waitFor(async () => expect((await requests('/quenta/qntProduct/list')).length).toBe(listed + 1));
});
