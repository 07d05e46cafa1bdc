/**
 * What every export promises: while its dialog is open the user comes back to other orders with nothing selected,
 * taps twice and is refused. Where the dialog stays, it keeps what was entered for the next try.
 */
import { expect, test, vi } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import type { Id } from '@/api/values';
import { nextRequest, openApp } from '../../../../../test/app';
import { holdReply } from '../../../../../test/hold';
import { chooseExport, openOrders, orderTab, returnToOthers, sentOrders, tick } from '../../../../../test/orders';

const exportOrders = '/order/exportXlsByEasy';
const saveCards = '/quenta/qntUserBankInfo/updateUserSelectBank';

interface Export {
  fill: (dialog: Locator) => unknown;
  /** Where the refusal comes from. */
  path?: string;
  /** What the export itself is asked for. */
  sentTo?: string;
  options: object;
  stays?: boolean;
}

const pick = (text: string) => (dialog: Locator) => dialog.getByText(text, { exact: true }).click();
const plainColumns = expect.stringMatching(/^序号,创建时间,.*,产品ID$/) as string;

const exports: Record<string, Export> = {
  导出订单: {
    fill: (dialog) => dialog.getByRole('textbox', { name: '文件名' }).fill('七月/对账'),
    options: { inclusions: plainColumns, imgType: 2, fileName: '七月对账', exportSuffixFormat: 'xls' },
    stays: true,
  },
  导出图片: {
    fill: async (dialog) => {
      for (const kind of ['订单图', '完成图', '评价图', '订单图']) await pick(kind)(dialog);
    },
    path: '/quenta/qntOrder/exportImg',
    options: { inclusions: '4,1', imgType: 1 },
  },
  导出物流单号: {
    fill: (dialog) => dialog.getByRole('radio', { name: '模板3' }).click(),
    options: { exportType: 4, trafficNoTemplateType: 3, inclusions: '物流单号', imgType: 1 },
  },
  导出支付宝打款: {
    // A way that was chosen before merges nothing.
    fill: pick('否'),
    options: {
      exportType: 2,
      hasUserMerge: 0,
      hasProductGroup: 0,
      hasCompanyGroup: 0,
      exportSuffixFormat: 'xls',
      inclusions: plainColumns,
      imgType: 2,
    },
  },
  导出银行卡打款: {
    fill: (dialog) => dialog.getByRole('combobox', { name: '500小额' }).selectOptions('建设银行-陈思远'),
    path: saveCards,
    sentTo: exportOrders,
    options: {
      exportType: 3,
      hasUserMerge: 1,
      hasProductGroup: 0,
      hasCompanyGroup: 1,
      hasCompanySplitExcel: 0,
      adminBankIds: ['0', '0', '3', '0', '0', '0', '0'],
      userBankSelections: expect.any(Array) as object[],
      inclusions: plainColumns,
      imgType: 2,
    },
    stays: true,
  },
};

test.each(Object.entries(exports))('%s', async (entry, { fill, path = exportOrders, sentTo = path, options, stays }) => {
  const orders = (await openOrders({ orderStatuses: '9' })).slice(1, 3);
  await tick(orders);
  const dialog = await chooseExport(entry);
  await expect.element(dialog).toHaveTextContent('已选 2 条订单');
  await fill(dialog);
  await returnToOthers({ orderStatuses: '21' });

  await nextRequest({ path, body: { success: false, message: '稍后再试' } });
  const reply = holdReply(path);
  const confirm = dialog.getByRole('button', { name: '确认导出' });
  await confirm.dblClick();
  await reply.release();
  await expect.element(page.getByText('稍后再试')).toBeVisible();
  const body = { ...options, selections: orders.map(({ id }: { id: Id }) => id).join(',') };
  const tries = await sentOrders(path);
  expect(tries).toHaveLength(1);
  expect(await sentOrders(sentTo)).toEqual(sentTo === path ? [body] : []);
  if (!stays) {
    await expect.element(dialog).not.toBeInTheDocument();
    return;
  }

  await confirm.dblClick();
  await expect.element(page.getByText('导出任务已提交')).toBeVisible();
  expect(await sentOrders(path)).toEqual([tries[0], tries[0]]);
  expect(await sentOrders(sentTo)).toEqual(sentTo === path ? [body, body] : [body]);
  await vi.waitFor(() => expect(location.hash).toContain('/pages/mine/exportList'));
});

test('whoever has few rights finds few exports', async () => {
  await openApp(orderTab, { as: 'clerk' });
  await page.getByRole('button', { name: '导出 ▾' }).click();
  const entries = () => page.getByRole('dialog').getByRole('button').elements().map((button) => button.textContent);
  await expect.poll(entries).toContain('导出图片');
  expect(entries()).not.toContain('导出银行卡打款');
});
