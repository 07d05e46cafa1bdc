import { expect, test } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { isBillable, listSettleConfirms } from '@/api/settlement';
import { navigateTo } from '@/platform/pages';
import { recordsOf } from '@/utils/records';
import { freshPhone, requests, signIn, startAt } from './app';

const dialog = page.getByRole('dialog');
const button = (name: string, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });

async function find(hint: string, number: string): Promise<void> {
  await page.getByPlaceholder(hint).last().fill(number);
  await button('查询').last().click();
}

test('a parcel and its money: price confirmed, bill made, audited, paid; a second bill is given up and sets its records free', async () => {
  freshPhone();
  await signIn('owner');
  const rows = recordsOf((await listSettleConfirms({ pageNo: 1, pageSize: 200, billed: 0, claimed: 1 })).result).filter(isBillable);
  const isAlone = (number?: string) => rows.filter(({ trafficNo }) => trafficNo === number).length === 1;
  const [{ trafficNo = '', qty }, other] = rows.filter((row) => isAlone(row.trafficNo)) as [(typeof rows)[0], (typeof rows)[0]];
  const amount = `¥${(3.5 * Number(qty)).toFixed(2)}`;

  startAt('/pages/warehouse/itemList');
  await find('物流单号（支持子单/前缀）', trafficNo);
  await expect.element(page.getByText('共 1 条明细')).toBeVisible();
  await button('修改单价').click();
  await dialog.getByPlaceholder('必填').fill('3.5');
  await button('保存', dialog).click();
  await button('关闭', dialog).last().click();
  await expect.element(page.getByText(/^改价：/)).toBeVisible();

  const bill = async (number: string) => {
    await find('物流单号（支持子单/前缀）', number);
    await expect.element(page.getByText('1 条', { exact: true }).last()).toBeVisible();
    await page.getByRole('article', { name: number }).last().getByRole('checkbox').click();
    await button('生成结算单').click();
    await button('确认生成', dialog).click();
    const made = dialog.getByText(/^结算单号：/);
    await expect.element(made).toBeVisible();
    const billNo = made.element().textContent!.replace('结算单号：', '').trim();
    await button('关闭', dialog).last().click();
    return billNo;
  };
  navigateTo('/pages/warehouse/settleConfirmList');
  await expect.element(button('生成结算单')).toBeVisible();
  const given = await bill(other.trafficNo!);
  const paid = await bill(trafficNo);
  await expect.element(page.getByRole('article', { name: trafficNo }).last().getByText(`金额 ${amount}`)).toBeVisible();

  navigateTo('/pages/warehouse/settleBillList');
  const card = (number: string) => page.getByRole('article', { name: number });
  await expect.element(card(paid).getByText(amount)).toBeVisible();
  await button('审核', card(paid)).click();
  await button('提交审核', dialog).click();
  await button('打款', card(paid)).click();
  await dialog.getByRole('textbox', { name: '凭证地址' }).fill('temp/voucher.png');
  await button('确认打款', dialog).dblClick();
  await expect.element(card(paid).getByText('已打款', { exact: true })).toBeVisible();
  expect(await requests('/quenta/claimSettle/bill/pay')).toHaveLength(1);

  await button('作废', card(given)).click();
  await page.getByRole('alertdialog').getByRole('button').last().click();
  await expect.element(card(given).getByText('作废', { exact: true })).toBeVisible();
  const [free] = recordsOf((await listSettleConfirms({ pageNo: 1, pageSize: 5, trafficNo: other.trafficNo })).result);
  expect(isBillable(free!)).toBe(true);
});
