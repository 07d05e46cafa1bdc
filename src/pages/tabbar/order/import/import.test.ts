/*
 * Drives the import dialog of the order tab in a browser, from the template to the changed card in
 * the list. The steps build on each other: the file chosen once is sent twice, first in vain.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { nextRequest } from '../../../../../test/app';
import { answerFileChooser } from '../../../../../test/files';
import { chooseExport, openOrders, sentOrders } from '../../../../../test/orders';

test('an import tells which orders were left out, and the list follows it when the dialog closes', async () => {
  const orders = await openOrders({ orderStatuses: '4' });
  const dialog = await chooseExport('导入修改');
  const press = (name: string) => dialog.getByRole('button', { name, exact: true }).click();
  await press('下载修改模板');
  await expect.poll(() => navigator.clipboard.readText()).toMatch(/^https?:.+\/templates\/%/);
  await press('导入');
  await expect.element(page.getByText('请选择修改字段')).toBeVisible();
  for (const field of ['金额', '折扣']) await dialog.getByText(field, { exact: true }).click();
  await press('选择文件');
  // One order that exists and the unknown number 77 twice: two failures in the report, but a
  // single number to copy.
  await answerFileChooser(new File([`订单号,金额,折扣\n${orders[0]!.orderNo},188,9\n77,5,9\n77,6,9`], '改价.XLSX'));
  await expect.element(dialog).toHaveTextContent('改价.XLSX');

  // The first upload breaks off, and the dialog must let the same file be sent again.
  await nextRequest({ path: '/order/importExcel', abort: true });
  await press('导入');
  await expect.element(dialog.getByRole('status')).toHaveTextContent('上传失败');
  await press('导入');
  await expect.element(dialog).toHaveTextContent('失败订单 2 单');
  await expect.element(dialog).toHaveTextContent('77：订单不存在');
  await press('复制失败单号');
  await expect.poll(() => navigator.clipboard.readText()).toBe('77');
  // Exactly two requests, so the press without chosen fields sent nothing.
  expect(await sentOrders('/order/importExcel')).toMatchObject([{}, { updateColumns: 'price,discount' }]);

  await dialog.getByText('关闭').click();
  await expect.element(page.getByRole('article', { name: orders[0]!.orderNo })).toHaveTextContent('188');
});
