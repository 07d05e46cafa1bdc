/*
 * Takes the import dialog through failure and success in both of its uses. On the product page the
 * reply to the upload is already the result; mounted alone, the dialog follows a task by asking
 * the server for its status. Replies that should fail or wait have to be arranged before the click
 * that causes the request.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { h, ref } from 'vue';
import { freshPhone, nextRequest, openApp, requests, signIn } from '../../../test/app';
import { answerFileChooser } from '../../../test/files';
import { holdReply } from '../../../test/hold';
import { openPhone, tinyPage } from '../../../test/phone';
import { apiGet, apiPost } from '@/utils/request';
import ImportDialog from './ImportDialog.vue';
import type { FollowedImport } from './report';

const upload = '/quenta/qntProduct/importExcel';

test('a failed import keeps the chosen file; an unreadable reply is no success; then the products are there', async () => {
  await openApp('/pages/tabbar/product', { as: 'owner' });
  await page.getByRole('button', { name: '导入' }).click();
  const dialog = page.getByRole('dialog', { name: '导入产品' });
  const submit = dialog.getByRole('button', { name: '确认导入' });

  // Without a file the button still answers, with a message instead of an upload.
  await submit.click();
  await expect.element(page.getByText('请先选择文件')).toBeVisible();

  const template = await (await fetch('/jeecg-boot/templates/产品导入模板.xls')).blob();
  await dialog.getByRole('button', { name: '选择文件' }).click();
  await answerFileChooser(new File([template], '新品.xlsx'));
  await expect.element(dialog).toHaveTextContent('新品.xlsx');

  // Only the next upload gets this reply. The second click sends the same file without choosing it
  // again and meets the usual answer.
  await nextRequest({ path: upload, text: '<html>' });
  await submit.click();
  await expect.element(page.getByText('导入失败')).toBeVisible();
  await expect.element(dialog).toHaveTextContent('新品.xlsx');

  // Counted before the upload, so that exactly one reload of the list can be shown. It may come
  // after the dialog has gone, hence the waiting below.
  const listed = (await requests('/quenta/qntProduct/list')).length;
  await submit.click();
  await expect.element(page.getByText('成功导入 1 个产品')).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
  await vi.waitFor(async () => expect((await requests('/quenta/qntProduct/list')).length).toBe(listed + 1));
});

interface GoodsTask {
  status: string;
  step?: string;
  percent?: number;
  failures?: { rowNum: number; reason: string }[];
}

const api = '/quenta/qntGoodsLibraryImport';
const goodsImport: FollowedImport<GoodsTask> = {
  fetch: () => apiGet<GoodsTask>(`${api}/taskStatus`),
  clear: () => apiPost(`${api}/clearTask`),
  started: { status: 'PREPARING' },
  resume: true,
  interval: 100,
  // Ended states are told first, and whatever other status the server names counts as running. No
  // task at all is a failure here. A failure with `rowNum` 3 and the reason "商品条码为空" becomes the
  // line "第 3 行 商品条码为空".
  report(task) {
    if (task?.status === 'COMPLETED') {
      const lines = task.failures!.map(({ rowNum, reason }) => `第 ${rowNum} 行 ${reason}`);
      return { state: 'done', title: '导入完成', failures: { title: '失败明细', lines } };
    }
    if (!task || task.status === 'ERROR') return { state: 'failed', title: '导入失败' };
    return { state: 'running', title: task.step || '正在处理...', percent: task.percent };
  },
};

test('an import that the server goes on with is followed, taken up again and started anew', async () => {
  freshPhone();
  await signIn('owner');
  const open = ref(true);
  const onDone = vi.fn(() => (open.value = false));
  // With so small a limit, 2000 letters are too large while three short rows pass.
  const props = { title: '商品库导入', uploadPath: `${api}/startImport`, task: goodsImport, maxSize: 0.001, tooLarge: '太大' };
  // Closing removes the dialog altogether, so one opened later knows nothing of the import and has
  // to learn of it from the server.
  const draw = () => open.value && h(ImportDialog<GoodsTask>, { ...props, onDone, onClose: () => (open.value = false) });
  openPhone([tinyPage('/goods', () => draw)]);
  const dialog = page.getByRole('dialog', { name: '商品库导入' });
  const choose = async (...rows: string[]) => {
    // The button has one name before a file is chosen and another afterwards.
    await dialog.getByRole('button', { name: /^(重选|选择)$/ }).click();
    await answerFileChooser(new File([['商品名称,商品条码', ...rows].join('\n')], '商品.xlsx'));
  };

  await choose('x'.repeat(2000));
  await expect.element(page.getByText('太大')).toBeVisible();
  // The heading is row 1, so "乙", which has no barcode, is row 3: the failure that the report has
  // to list.
  await choose('甲,6900000000901', '乙,', '丙,6900000000903');
  await nextRequest({ path: `${api}/taskStatus`, status: 500 });
  const reply = holdReply(`${api}/taskStatus`);
  await dialog.getByRole('button', { name: '确认导入' }).click();
  await expect.element(dialog.getByRole('progressbar')).toBeVisible();
  // The first question is on its way when the dialog closes.
  await reply.arrived;
  // One question came from opening the dialog, as `resume` looks for an earlier task, and one from
  // the import just started.
  expect(await requests(`${api}/taskStatus`)).toHaveLength(2);
  await dialog.getByRole('button', { name: '关闭' }).last().click();
  await expect.element(dialog).not.toBeInTheDocument();
  // The answer arrives when its dialog is gone, and must not report an end to the owner.
  await reply.release();
  expect(onDone).not.toHaveBeenCalled();

  open.value = true;
  await expect.element(dialog).toHaveTextContent('导入完成');
  await expect.element(dialog.getByRole('listitem')).toHaveTextContent('第 3 行 商品条码为空');
  await dialog.getByRole('button', { name: '重新导入' }).click();
  await expect.element(dialog).toHaveTextContent('点击选择文件');
  await dialog.getByRole('button', { name: '关闭' }).last().click();
  // Counted over both dialogs: none for the one closed early, one for the import that was shown as
  // done.
  expect(onDone).toHaveBeenCalledOnce();
});
