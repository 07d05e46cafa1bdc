/*
 * Follows a match from the card, the selection or the query to its result. Replies of the server
 * are laid down before the click that needs them, and the requests are counted to see when the
 * task is asked after and when the list is loaded anew. The last test also stops the clock, so
 * that time between two questions passes only when the test says so.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { freshPhone, nextRequest, openApp, requests, signIn, startAt, tellServer } from '../../../../../test/app';
import { passTime, stopClock } from '../../../../../test/hold';

const api = '/quenta/warehouse/barcode';
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

test('a parcel is matched from its card: the server is asked until the task is over, then the list is new', async () => {
  await openApp('/pages/warehouse/barcodeList', { as: 'owner' });
  await button('匹配').first().click();
  // Status 0 keeps the page asking for the result; status 1 in the reply below ends that.
  await nextRequest({ path: `${api}/batchMatch`, body: { success: true, result: { taskId: 7, status: 0, pendingCount: 1 } } });
  await nextRequest({ path: `${api}/batchMatch/result`, body: { success: true, result: { taskId: 7, status: 1, pendingCount: 1, matchedCount: 1 } } });
  // Taken before the confirmation, so that exactly one further load is due to the finished task.
  const lists = (await requests(`${api}/list`)).length;
  await button('确定').click();
  await expect.element(page.getByRole('dialog', { name: '匹配结果' })).toHaveTextContent('已识别实际到货子单');
  await expect.poll(async () => (await requests(`${api}/list`)).length).toBe(lists + 1);
});

test('selected parcels are counted before they are matched, whatever their state; a count that fails starts nothing', async () => {
  freshPhone();
  await signIn('owner');
  await tellServer('department', { warehouseMatchRule: 2 });
  startAt('/pages/warehouse/barcodeList');
  await button('选择').click();
  await page.getByRole('checkbox').first().click();
  await nextRequest({ path: `${api}/batchMatch/preview`, body: { success: false, message: '系统繁忙' } });
  await button('批量匹配').click();
  const dialog = page.getByRole('dialog', { name: '批量匹配' });
  await expect.element(dialog).toHaveTextContent('系统繁忙');
  // The count has failed, yet the button can be pressed: it gives the reason once more as a notice
  // and starts nothing.
  await dialog.getByRole('button', { name: '开始匹配' }).click();
  // Beside the reason in the dialog.
  await expect.element(page.getByText('系统繁忙')).toHaveLength(2);
  await dialog.getByRole('button', { name: '关闭' }).click();
  await button('批量匹配').click();
  await dialog.getByRole('button', { name: '开始匹配（1 条）' }).click();
  await expect.element(page.getByRole('dialog', { name: '匹配结果' })).toBeVisible();
  // The preview and the result share the beginning of this path, so the start itself is picked out
  // by its end.
  const start = (await requests(`${api}/batchMatch`)).find(({ path }) => path.endsWith('/batchMatch'));
  // The selected parcel goes as an id in text form, and includeMatched lets it be matched whatever
  // its state.
  expect(start!.body).toEqual({ ids: [expect.any(String)], includeMatched: true });
});

test('a match of the query says what of it does not count', async () => {
  freshPhone();
  await signIn('owner');
  await tellServer('department', { warehouseMatchRule: 2 });
  startAt('/pages/warehouse/barcodeList');
  const dialog = page.getByRole('dialog');
  const note = dialog.getByText('其他筛选条件不生效');
  // A match by query always uses matchStatus 0. "未匹配" asks for the same, so there is nothing to
  // tell; "已匹配" sends 1, which is ignored, and the note must say so.
  for (const [state, isTold] of [['未匹配', false], ['已匹配', true]] as const) {
    await button(/^筛选/).click();
    await dialog.getByRole('radio', { name: state }).click();
    await dialog.getByRole('button', { name: '确定' }).click();
    await button('匹配').first().click();
    // Awaited first because the count of notes below is read at once: before the dialog is there,
    // 0 would be right by accident.
    await expect.element(dialog.getByText('匹配范围：当前查询条件下的物流单')).toBeVisible();
    expect(note.elements()).toHaveLength(Number(isTold));
    await dialog.getByRole('button', { name: '关闭' }).click();
  }
});

test('a match whose page was hidden is followed no longer: its list comes anew, and what was told stays', async () => {
  await openApp('/pages/warehouse/barcodeList', { as: 'owner' });
  const task = { taskId: 7, status: 0, pendingCount: 4 };
  await nextRequest({ path: `${api}/batchMatch/result`, body: { success: true, result: { ...task, processedCount: 3 } } });
  await nextRequest({ path: `${api}/batchMatch`, body: { success: true, result: task } });
  await button('匹配').first().click();
  // Stopped before the task starts, so that its first question cannot be asked until time is moved
  // on below.
  stopClock();
  await button('确定').click();
  const dialog = page.getByRole('dialog', { name: '匹配结果' });
  await expect.element(dialog).toHaveTextContent(/待匹配4.*匹配中…/);
  // Long enough for one question, whose answer adds the 3 processed.
  await passTime(1500);
  await expect.element(dialog).toHaveTextContent(/待匹配4已处理3.*匹配中…/);

  const asked = (await requests(`${api}/batchMatch/result`)).length;
  const lists = (await requests(`${api}/list`)).length;
  // The state is faked only for the first event; restored before the second, it makes the page
  // look hidden and then shown again.
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  document.dispatchEvent(new Event('visibilitychange'));
  visibility.mockRestore();
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(async () => (await requests(`${api}/list`)).length).toBe(lists + 1);
  // A whole minute would bring many more questions if the task were still followed; the number
  // must stay what it was.
  await passTime(60_000);
  expect(await requests(`${api}/batchMatch/result`)).toHaveLength(asked);
  await expect.element(dialog).toHaveTextContent(/待匹配4已处理3/);
  await dialog.getByRole('button', { name: '关闭' }).last().click();
  await expect.element(page.getByText('匹配仍在后台执行')).not.toBeInTheDocument();
});
