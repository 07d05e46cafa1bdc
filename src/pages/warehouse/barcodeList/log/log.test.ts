/*
 * Checks the two logs of the barcode list: the changes of one parcel and the conversions into
 * sets. The parsing of changed fields is tested directly, without a page; the other tests open the
 * list, go through its dialogs and compare what was sent to the server. Replies are held or made
 * to fail beforehand, so that late answers and retries happen in a fixed order.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { nextRequest, requests } from '../../../../../test/app';
import { holdReply } from '../../../../../test/hold';
import { openParcels, parcelCard, sentParcels } from '../../../../../test/parcels';
import { fieldChanges } from './changes';

const dialog = page.getByRole('dialog');
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

/**
 * An empty text becomes "-" while the number 0 stays "0", and a null change still makes a line.
 */
const changed = { count: { field_label: '数量', before_text: '', after_text: 0 }, remark: null };
test.each([
  ['a record', changed, 2],
  ['its JSON text', JSON.stringify(changed), 2],
  ['no JSON', '{count', 0],
  ['a bare value', '7', 0],
])('changed fields as %s', (_, value, count) => {
  const lines = [
    { field: 'count', label: '数量', beforeText: '-', afterText: '0' },
    { field: 'remark', label: 'remark', beforeText: '-', afterText: '-' },
  ];
  expect(fieldChanges(value as never)).toEqual(lines.slice(0, count));
});

test('the log of a record: an entry of each kind, or of one; the last choice wins', async () => {
  const [record] = await openParcels();
  await parcelCard(record!).getByRole('button', { name: '修改日志' }).click();
  await expect.element(dialog).toHaveTextContent(new RegExp(`新建.*${record!.creatorName}扫码端 · 扫码入库物流单号- → ${record!.barcode}`));
  // Held before the click, so that the answer for "新建" comes after the one for "删除" and would
  // overwrite it if the dialog took whatever came last.
  const late = holdReply('/quenta/warehouse/barcode/log/page');
  await dialog.getByRole('radio', { name: '新建' }).click();
  await late.arrived;
  await dialog.getByRole('radio', { name: '删除' }).click();
  await expect.element(dialog).toHaveTextContent('暂无变更记录');
  await late.release();
  await expect.element(dialog).toHaveTextContent('暂无变更记录');
  const page1 = { barcodeId: record!.id, pageNo: 1, pageSize: 20 };
  // No eventType stands for all kinds; both choices start at page 1.
  expect(await sentParcels('log/page')).toEqual([page1, { ...page1, eventType: 'CREATE' }, { ...page1, eventType: 'DELETE' }]);
});

test('conversions: searched for, opened, and back; one that did not come can be tried again', async () => {
  await openParcels({ library: true });
  await button('转换记录').first().click();
  const entries = dialog.getByRole('button', { name: / 组 · 来源 / });
  await expect.element(entries.first()).toBeVisible();
  await dialog.getByRole('searchbox').fill(' sf1390285590037 ');
  await dialog.getByRole('button', { name: '查询' }).click();
  await vi.waitFor(() => expect(entries.elements()).toHaveLength(1));
  // The blanks around the number are gone, but its small letters are sent as typed.
  expect((await sentParcels('schemeConvert/log/page')).at(-1)).toMatchObject({ mainBarcode: 'sf1390285590037' });

  // Laid down only once the search has come, as the path of the list begins the same way and could
  // take the failure meant for the details.
  await nextRequest({ path: '/quenta/warehouse/barcode/schemeConvert/log/', body: { success: false, message: '明细已归档' } });
  await entries.click();
  await expect.element(page.getByText('明细已归档')).toBeVisible();
  await entries.click();
  await expect.element(page.getByRole('region', { name: '来源物流单（转换前）' })).toHaveTextContent('SF1390285590037-14 件');
  await dialog.getByRole('button', { name: '返回列表' }).click();
  // Back to a full page of 20: the search for one number is not kept.
  await vi.waitFor(() => expect(entries.elements()).toHaveLength(20));
  expect(await requests('/quenta/warehouse/barcode/schemeConvert/log/1')).toHaveLength(2);
});
