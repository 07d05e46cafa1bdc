/** What a card and the toolbar do with records themselves. */
import { expect, test, vi } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import type { WarehouseRecord } from '@/api/warehouse';
import { isFlagOn } from '@/utils/format';
import { nextRequest } from '../../../../../test/app';
import { holdReply } from '../../../../../test/hold';
import { openParcels, parcelCard, sentParcels } from '../../../../../test/parcels';

const dialog = page.getByRole('dialog');
/**
 * Confirmations have a role of their own, which keeps them apart from a dialog that is still open
 * beneath them, as when restoring from the bin.
 */
const question = page.getByRole('alertdialog');
/**
 * Exact names keep '删除' on a card from also matching '删除 2' in the toolbar.
 */
const button = (name: string | RegExp, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });
const act = (record: WarehouseRecord, name: string) => button(name, parcelCard(record)).click();
const root = '/quenta/warehouse/barcode';

test('a number is sent compact; the same one sends nothing; a refusal keeps it', async () => {
  const [record] = await openParcels();
  await act(record!, '改单号');
  const field = dialog.getByRole('textbox', { name: '新单号' });
  // Lower case and outer spaces make it look different, yet it is the same number once compacted.
  // The dialog closes, and the two requests counted at the end show that nothing was sent here.
  await field.fill(` ${record!.barcode!.toLowerCase()} `);
  await button('保存', dialog).click();
  await expect.element(dialog).not.toBeInTheDocument();

  await act(record!, '改单号');
  // A blank is refused within the dialog, so it adds no request either.
  await field.fill(' ');
  await button('保存', dialog).click();
  await expect.element(page.getByText('请输入物流单号')).toBeVisible();
  await field.fill(' sf 99887766554 ');
  // Only the next call is refused. The second press of the button sends the same field again
  // without typing and gets the usual reply.
  await nextRequest({ path: `${root}/updateNo`, body: { success: false, message: '单号已存在' } });
  await button('保存', dialog).click();
  await expect.element(page.getByText('单号已存在')).toBeVisible();
  await button('保存', dialog).click();
  await expect.element(parcelCard({ ...record!, barcode: 'SF99887766554' })).toBeVisible();
  const sent = { id: record!.id, barcode: 'SF99887766554' };
  // ' sf 99887766554 ' went out as 'SF99887766554' both times, so the refusal did not change what
  // was in the field.
  expect(await sentParcels('updateNo')).toEqual([sent, sent]);
});

test('what a bill holds is neither changed, renumbered nor deleted, but moved', async () => {
  const records = await openParcels();
  const locked = records.find(({ settleLocked }) => isFlagOn(settleLocked))!;
  // The three buttons can still be pressed on a locked record; each one answers with its own
  // reason instead of acting.
  for (const [name, refusal] of [
    ['修改', '该物流单已生成结算单，不能修改入库内容'],
    ['改单号', '已结算锁定的物流单不能改单号'],
    ['删除', '该物流单已生成结算单，不能删除'],
  ] as const) {
    await act(locked, name);
    await expect.element(page.getByText(refusal)).toBeVisible();
  }
  // Moving has no lock test, so the dialog opens. The first press of its button, with no file
  // chosen, has to be turned away before the real move.
  await act(locked, '改文件');
  await button('确定', dialog).click();
  await expect.element(page.getByText('请选择目标文件')).toBeVisible();
  await dialog.getByRole('radio', { name: /^供应商直发|苏泊尔 直发/ }).first().click();
  await button('确定', dialog).click();
  await expect.element(parcelCard(locked)).toHaveTextContent('苏泊尔 直发');
  expect(await sentParcels('moveFile')).toMatchObject([{ ids: [locked.id] }]);
});

test('selected records are deleted, and come back from the bin', async () => {
  const records = await openParcels();
  const [one, two] = records.filter(({ settleLocked }) => !isFlagOn(settleLocked)) as [WarehouseRecord, WarehouseRecord];
  await button('选择').click();
  for (const record of [one, two]) await parcelCard(record).getByRole('checkbox').click();
  await button('删除 2').click();
  await expect.element(question).toHaveTextContent('确认删除选中的 2 条物流单？');
  await button('确定', question).click();
  await expect.element(parcelCard(one)).not.toBeInTheDocument();
  // The body of a call is the bare list of ids, hence the double brackets: one call with two ids,
  // not two calls.
  expect(await sentParcels('delete')).toEqual([[one.id, two.id]]);
  // The region is still there with nothing in it: the ids are dropped, but selecting goes on.
  await expect.element(page.getByRole('region', { name: '已选项' })).toHaveTextContent('已选 0 项');

  await button('已删除').click();
  await expect.element(page.getByRole('dialog', { name: '已删除物流单（2）' })).toBeVisible();
  await button(`恢复 ${two.barcode}`, dialog).click();
  await button('确定', question).click();
  await expect.element(page.getByRole('dialog', { name: '已删除物流单（1）' })).toBeVisible();
  await button('关闭', dialog).last().click();
  await expect.element(parcelCard(two)).toBeVisible();
  expect(await sentParcels('restore')).toEqual([[two.id]]);
});

test('the list shows what stands after a restore whose dialog was closed early, and after calls without a reply', async () => {
  const records = await openParcels();
  // Only unlocked records will do, since the card's own delete button refuses a locked one before
  // it asks anything.
  const [one, two] = records.filter(({ settleLocked }) => !isFlagOn(settleLocked)) as [WarehouseRecord, WarehouseRecord];
  // The server carries out the deletion and only the reply is lost, which is why the record can be
  // restored from the bin further down. The list must drop the card although the call seemed to
  // fail.
  await nextRequest({ path: `${root}/delete`, abort: 'afterwards' });
  await act(one, '删除');
  await button('确定', question).click();
  await expect.element(parcelCard(one)).not.toBeInTheDocument();
  await act(two, '删除');
  await button('确定', question).click();
  await expect.element(parcelCard(two)).not.toBeInTheDocument();

  await button('已删除').click();
  // The hold has to be in place before the click. Waiting for `arrived` makes sure that the
  // request is under way when the dialog is closed; the reply comes only after that, and the list
  // still has to show the record.
  const restored = holdReply(`${root}/restore`);
  await button(`恢复 ${one.barcode}`, dialog).click();
  await button('确定', question).click();
  await restored.arrived;
  await button('关闭', dialog).last().click();
  await restored.release();
  await expect.element(parcelCard(one)).toBeVisible();

  await button('已删除').click();
  // The restore is done but its reply is lost. The bin must come to 0 all the same, so it cannot
  // go by the reply alone.
  await nextRequest({ path: `${root}/restore`, abort: 'afterwards' });
  await button(`恢复 ${two.barcode}`, dialog).click();
  await button('确定', question).click();
  await expect.element(page.getByRole('dialog', { name: '已删除物流单（0）' })).toBeVisible();
  await button('关闭', dialog).last().click();
  await expect.element(parcelCard(two)).toBeVisible();
});

test('an export holds the query, or what is selected', async () => {
  const [one] = await openParcels();
  await page.getByPlaceholder(/^物流单号（/).fill('SF');
  await button('查询').click();
  // The export takes the query in force, so the test waits until the list has been asked for with
  // `barcodes`; pressing sooner could export without it.
  await vi.waitFor(async () => expect((await sentParcels('list')).at(-1)).toHaveProperty('barcodes'));
  await nextRequest({ path: `${root}/export`, body: { success: false, message: '导出过于频繁' } });
  await button('导出').click();
  await expect.element(page.getByText('导出过于频繁')).toBeVisible();
  await button('选择').click();
  await parcelCard(one!).getByRole('checkbox').click();
  await button('导出').click();
  await expect.element(page.getByText('导出任务已提交')).toBeVisible();
  // The refused call counts as sent, too. In the second one the ids stand alone: with one record
  // selected, the query is left out although it still filters the list.
  expect(await sentParcels('export')).toEqual([{ barcodes: 'SF' }, { ids: [one!.id] }]);
  await expect.element(page.getByRole('heading', { name: '导出记录' }).first()).toBeVisible();
});

test('a matched record leads to its orders', async () => {
  // Only matched records are opened, because the button that leads to the orders is hidden on
  // others.
  const [record] = await openParcels({ query: { matchStatus: 1 } });
  await page.getByPlaceholder(/^物流单号（/).fill(record!.barcode!);
  await button('查询').click();
  await expect.element(parcelCard(record!)).toHaveTextContent(`订单号 ${record!.orderNos![0]}`);
  await act(record!, '查看订单');
  await button('跳转', question).click();
  // The order list was given nothing but the waybill number, so finding the order there shows that
  // the number arrived and was searched for.
  await expect.element(page.getByRole('article', { name: record!.orderNos![0], exact: true })).toBeVisible();
});
