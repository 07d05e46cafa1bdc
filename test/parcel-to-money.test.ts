/*
 * Takes one parcel through the app's pages from scan to payment, as a signed-in owner. A claim
 * linked to an order supplies the waybill number, and takeIn scans it, binds it and hands it on,
 * so that the later pages can be searched for it. A second record, chosen before the scan, gets a
 * bill of its own that is voided. The steps build on what the server has stored, so their order
 * matters.
 */
import { expect, test, vi } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { isBillable, listClaims, listSettleConfirms, yuan } from '@/api/settlement';
import { listBarcodes, type WarehouseRecord } from '@/api/warehouse';
import { navigateTo } from '@/platform/pages';
import { isFlagOn } from '@/utils/format';
import { recordsOf } from '@/utils/records';
import { saveScanSource } from '@/utils/scan-input/settings';
import { freshPhone, requests, signIn, startAt, tellServer } from './app';
import { typeAsGun } from './scanner-gun';

const dialog = page.getByRole('dialog');
const button = (name: string, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });

/**
 * With last(), the field and button furthest down the document are used when several have the same
 * hint or name.
 */
async function find(hint: string, number: string): Promise<void> {
  await page.getByPlaceholder(hint).last().fill(number);
  await button('查询').last().click();
}

/** Takes in a parcel that an order waits for, which matches it; gives its number. */
async function takeIn(): Promise<string> {
  const claims = recordsOf((await listClaims({ pageNo: 1, pageSize: 100, claimStatus: 0 })).result);
  // An order-linked claim must be among the first 100; without one, the destructuring throws and
  // the test ends here.
  const { trafficNo = '' } = claims.find(({ orderLinked }) => isFlagOn(orderLinked))!;
  const [{ groupId }] = recordsOf((await listBarcodes({ pageNo: 1, pageSize: 1 })).result) as [WarehouseRecord];
  saveScanSource('bluetooth');
  startAt(`/pages/warehouse/inboundDetail?groupId=${groupId}&preselect=0`);
  await expect.element(page.getByRole('heading', { name: '待扫描物流单号' })).toBeVisible();
  await typeAsGun(`${trafficNo}{Enter}`);
  await expect.element(page.getByText(/已按订单欠缺自动带入/)).toBeVisible();
  await button('完成入库').click();
  // The list is opened only once the scan request is on record; a search before that could miss
  // the parcel.
  await vi.waitUntil(async () => (await requests('/quenta/warehouse/barcode/batchScan')).length === 1);

  startAt('/pages/warehouse/barcodeList');
  await find('物流单号（支持子单/前缀）', trafficNo);
  const parcel = page.getByRole('article', { name: trafficNo });
  await expect.element(parcel.getByText('已匹配', { exact: true })).toBeVisible();

  startAt('/pages/warehouse/claimList');
  await find('物流单号（模糊）', trafficNo);
  // The locator looks anew at each use, so parcel now means the claim's card, which has the same
  // number as its name.
  await button('补绑入库', parcel).click();
  await page.getByRole('alertdialog').getByRole('button').last().click();
  await expect.element(parcel.getByText('已入库', { exact: true })).toBeVisible();
  return trafficNo;
}

test('a parcel and its money: scanned, matched, priced, billed, audited, paid; a second bill is given up and sets its records free', async () => {
  freshPhone();
  await signIn('owner');
  await tellServer('department', { warehouseMatchRule: 2 });
  const rows = recordsOf((await listSettleConfirms({ pageNo: 1, pageSize: 200, billed: 0, claimed: 1 })).result).filter(isBillable);
  // The number must occur once, as bill expects a single row: of A, A and B, only B will do. The
  // rows were read before takeIn, so a record that the scan makes can't be picked.
  const other = rows.find(({ trafficNo }) => rows.filter((row) => row.trafficNo === trafficNo).length === 1)!;
  const trafficNo = await takeIn();

  startAt('/pages/warehouse/itemList');
  await find('物流单号（支持子单/前缀）', trafficNo);
  await expect.element(page.getByText('共 1 条明细')).toBeVisible();
  await button('修改单价').click();
  await dialog.getByPlaceholder('必填').fill('3.5');
  await button('保存', dialog).click();
  await button('关闭', dialog).last().click();
  await expect.element(page.getByText(/^改价：/)).toBeVisible();
  const [{ qty }] = recordsOf((await listSettleConfirms({ pageNo: 1, pageSize: 5, trafficNo })).result) as [(typeof rows)[0]];
  // The quantity comes from the server: 2 pieces would give 3.5 * 2 = 7, put through the app's own
  // yuan.
  const amount = yuan(3.5 * Number(qty));

  const bill = async (number: string) => {
    await find('物流单号（支持子单/前缀）', number);
    await expect.element(page.getByText('1 条', { exact: true }).last()).toBeVisible();
    await page.getByRole('article', { name: number }).last().getByRole('checkbox').click();
    await button('生成结算单').click();
    await button('确认生成', dialog).click();
    const made = dialog.getByText(/^结算单号：/);
    await expect.element(made).toBeVisible();
    // element() throws while nothing matches, hence the wait for the text before it. "结算单号：X"
    // leaves "X".
    const billNo = made.element().textContent!.replace('结算单号：', '').trim();
    await button('关闭', dialog).last().click();
    return billNo;
  };
  navigateTo('/pages/warehouse/settleConfirmList');
  // The item list has a search field with the same hint. Without this wait, find could still fill
  // that one.
  await expect.element(button('生成结算单')).toBeVisible();
  const given = await bill(other.trafficNo!);
  // The parcel is billed last, so the list is still searched for it when its amount is checked.
  const paid = await bill(trafficNo);
  await expect.element(page.getByRole('article', { name: trafficNo }).last().getByText(`金额 ${amount}`)).toBeVisible();

  navigateTo('/pages/warehouse/settleBillList');
  const card = (number: string) => page.getByRole('article', { name: number });
  await expect.element(card(paid).getByText(amount)).toBeVisible();
  await button('审核', card(paid)).click();
  await button('提交审核', dialog).click();
  await button('打款', card(paid)).click();
  await dialog.getByRole('textbox', { name: '凭证地址' }).fill('temp/voucher.png');
  // Pressed twice on purpose: the payment must reach the server once.
  await button('确认打款', dialog).dblClick();
  await expect.element(card(paid).getByText('已打款', { exact: true })).toBeVisible();
  expect(await requests('/quenta/claimSettle/bill/pay')).toHaveLength(1);

  await button('作废', card(given)).click();
  await page.getByRole('alertdialog').getByRole('button').last().click();
  await expect.element(card(given).getByText('作废', { exact: true })).toBeVisible();
  // The number had one billable row, which must be billable again now that its bill is void.
  const [free] = recordsOf((await listSettleConfirms({ pageNo: 1, pageSize: 5, trafficNo: other.trafficNo })).result);
  expect(isBillable(free!)).toBe(true);
}, 60_000);
