/*
 * Follows the audit dialogs from the order list through start, progress, failure and correction,
 * then checks two text helpers on their own. The replies that matter are prepared just before the
 * tap that asks for them; each applies to the next request on its path, so a repeated tap gets the
 * ordinary answer. What was sent is compared as a whole, which also shows which orders a task was
 * given.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { Order } from '@/api/order';
import { nextRequest } from '../../../../../test/app';
import { chooseEntry, openOrders, openSamples, orderCard, returnToOthers, sentOrders, tick } from '../../../../../test/orders';
import { maskVendor } from './batch-form';
import { correctionError } from './results';

const root = '/quenta/aiAudit';
const question = page.getByRole('alertdialog');
const told = (text: string) => expect.element(page.getByText(text)).toBeVisible();

test('many orders are audited once, as selected at the tap, and the failed ones can be looked at', async () => {
  const orders = (await openOrders({ orderStatuses: '2' })).slice(0, 2);
  await tick(orders);
  await chooseEntry('AI审核完成图');
  const dialog = page.getByRole('dialog', { name: 'AI审核完成图' });
  const start = dialog.getByRole('button', { name: '开始执行' });
  await expect.element(dialog).toHaveTextContent('待审核订单2 条');
  // The list behind the dialog changes, yet the task must still get the two orders ticked before;
  // the ids in body check that.
  await returnToOthers({ orderStatuses: '21' });

  // Only the first start is refused. The second must send the very same body, hence body twice
  // below.
  await nextRequest({ path: `${root}/batchAuditCompleteImage`, body: { success: false, message: '稍后再试' } });
  await dialog.getByRole('checkbox', { name: '金额匹配' }).click();
  await start.click();
  await question.getByRole('button', { name: '确定' }).click();
  await told('稍后再试');
  await start.click();
  await question.getByRole('button', { name: '确定' }).click();
  await told('审核任务已排队');
  // Closing is refused while the task runs: a message appears, and the dialog is still there for
  // the checks that follow.
  await dialog.getByRole('button', { name: '关闭', exact: true }).first().click();
  await told('任务进行中，可点击停止执行');
  const body = {
    orderIds: orders.map(({ id }) => id),
    forceAudit: false,
    auditConditions: ['ORDER_NO', 'RECEIVED_CONFIRMED'],
    extractOptions: [],
    auditRemarkCondition: '',
    approveRefundOnAiPass: false,
    shoppingGoldRule: 'SG_PRINCIPAL',
  };
  expect(await sentOrders(`${root}/batchAuditCompleteImage`)).toEqual([body, body]);

  await expect.element(dialog).toHaveTextContent('已完成 2 / 2');
  await expect.element(dialog).toHaveTextContent('失败详情（2）');
  await dialog.getByRole('button', { name: '查看失败订单' }).click();
  // The failed orders are looked up through the ordinary search, their numbers joined by commas.
  await expect.element(page.getByRole('searchbox')).toHaveValue(orders.map(({ orderNo }) => orderNo).join(','));
});

test('a task whose start got no reply is found again, and can be stopped', async () => {
  await tick((await openOrders()).slice(0, 1));
  await chooseEntry('AI审核订单图');
  const dialog = page.getByRole('dialog', { name: 'AI审核订单图' });
  await expect.element(dialog).toHaveTextContent('点击开始执行按钮进行AI审核');
  // The connection breaks, so the page can't know whether the task began. It asks for the progress
  // instead, and the prepared answer tells of a task in the queue.
  await nextRequest({ path: `${root}/batchAudit`, abort: true });
  await nextRequest({ path: `${root}/getAuditProgress`, body: { success: true, result: { taskId: 'x', status: 'QUEUED', queuedAhead: 2 } } });
  await dialog.getByRole('button', { name: '开始执行' }).click();
  await question.getByRole('button', { name: '确定' }).click();
  await expect.element(question).toHaveTextContent('检测到当前部门有正在执行的审核任务');
  await question.getByRole('button', { name: '查看' }).click();
  await expect.element(dialog).toHaveTextContent('排队中（前面还有 2 个任务）');
  await nextRequest({ path: `${root}/stopBatchAudit`, body: { success: true } });
  await dialog.getByRole('button', { name: '停止执行' }).click();
  await question.getByRole('button', { name: '确定' }).click();
  await told('已取消排队中的任务');
  // The start never returned an id, so x can only come from the progress reply. Of the department
  // code, the test asks only that it isn't empty.
  expect(await sentOrders(`${root}/stopBatchAudit`)).toEqual([{ sysOrgCode: expect.stringMatching(/./) as string, taskId: 'x' }]);
});

test('what was misread is corrected and checked again; a status set by hand shows on the card', async () => {
  const [order] = (await openSamples(['aiReview'])) as [Order];
  await orderCard(order).getByRole('button', { name: /AI订单图/ }).click();
  const dialog = page.getByRole('dialog', { name: 'AI订单图解析结果' });
  await expect.element(dialog.getByRole('radio').first()).toHaveTextContent('解析记录 3');
  await dialog.getByRole('button', { name: '修正单号 / 金额 / 件数' }).click();
  const form = page.getByRole('dialog', { name: /^修正单号/ });
  // The order's own price, so that the new check finds the amounts equal and passes.
  await form.getByRole('textbox', { name: '订单金额' }).fill(String(order.price));
  await form.getByRole('button', { name: '确定并重新校验' }).click();
  await told('修正后校验通过');
  const status = dialog.getByRole('combobox', { name: '审核状态' });
  await expect.element(status).toHaveDisplayValue('AI审核通过');
  await expect.element(orderCard(order)).toHaveTextContent(/AI订单图\s*通过/);

  const path = '/quenta/aiImageParseResult/updateAuditStatus';
  // After a refusal the choice falls back to the status that still holds. The same choice made
  // again is accepted, and the card follows.
  await nextRequest({ path, body: { success: false, message: '无权修改' } });
  await status.selectOptions('需人工核验');
  await told('无权修改');
  await expect.element(status).toHaveDisplayValue('AI审核通过');
  await status.selectOptions('需人工核验');
  await told('审核状态已更新');
  await expect.element(orderCard(order)).toHaveTextContent('需人工');
});

// The maker's name gives way to a single "AI", also where one already follows it, as in the first
// row. Text without a maker stays as it is.
test.each([
  ['千问AI AI 解析失败', 'AI 解析失败'],
  ['通义千问AI 超时', 'AI 超时'],
  ['阿里百炼 Qwen-VL 忙', 'AI 忙'],
  ['金额不符', '金额不符'],
])('a failure "%s" names no maker', (text, shown) => expect(maskVendor(text)).toBe(shown));

// Each row fills one field over an otherwise empty form. Empty fields are accepted, and so are
// spaces around a number; a unit after it is not.
test.each([
  [{}, undefined],
  [{ amount: ' 12.5 ' }, undefined],
  [{ amount: '12元' }, '金额请填写数字'],
  [{ quantity: '0' }, '商品件数请填写大于 0 的整数'],
  [{ quantity: '2.5' }, '商品件数请填写大于 0 的整数'],
])('a correction %j is refused with %s', (typed, error) =>
  expect(correctionError({ orderNo: '', amount: '', shoppingGold: '', shoppingGoldPrincipal: '', quantity: '', ...typed })).toBe(error));
