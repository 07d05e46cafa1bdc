/** One day in the business through its screens, with three people: what one does, the others see. */
import { expect, test } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { listCollected } from '@/api/parcel-collection';
import { saveScanSource } from '@/utils/scan-input/settings';
import { freshPhone, signIn, startAt } from './app';
import { answerFileChooser, pictureFile } from './files';
import { chooseEntry, chooseExport, orderTab } from './orders';
import { typeAsGun } from './scanner-gun';

const dialog = page.getByRole('dialog');
const question = page.getByRole('alertdialog');
const button = (name: string, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
const card = (name: string) => page.getByRole('article', { name, exact: true });
const told = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible();

const orderNo = '2612230000000017';
const trafficNo = 'SF2612230000017';
const productName = '年末备货 取暖器';
const customerId = '2';

async function work(as: string, address: string): Promise<void> {
  await signIn(as);
  saveScanSource('bluetooth');
  startAt(address);
}

async function findOrder(): Promise<Locator> {
  await page.getByRole('searchbox').fill(orderNo);
  await button('查询').click();
  await expect.poll(() => page.getByRole('article').elements().length).toBe(1);
  return card(orderNo);
}

async function change(entry: string, fill: (form: Locator) => Promise<unknown>, press: string): Promise<void> {
  await card(orderNo).getByRole('checkbox').click();
  await chooseEntry(entry);
  await fill(dialog);
  await button(press, dialog).click();
  await expect.element(dialog).not.toBeInTheDocument();
}

test('one day in the business', { timeout: 90_000 }, async () => {
  freshPhone();

  // What was collected before today stands there before today's orders.
  await signIn('packer');
  await listCollected({ pageNo: 1, pageSize: 1 });

  // The owner takes over a product from a channel.
  await work('owner', '/pages/mine/upperConfigList');
  await button('继承产品', card('华南总仓')).click();
  await dialog.getByRole('radio', { name: '未继承' }).click();
  await button('继承', dialog.getByRole('article').first()).click();
  await page.getByRole('button', { name: /^项目 / }).click();
  await page.getByRole('option', { name: '京东自营', exact: true }).click();
  await field('产品名').fill(productName);
  await field('默认折扣').fill('0.9');
  await button('确认继承', dialog).click();
  await told('已继承产品');

  // A clerk reports an order for it, with its picture.
  await work('clerk', '/pages/order/form');
  await field('订单号').fill(orderNo);
  await field('金额').fill('200');
  await field('报单用户').fill(customerId);
  await field('物流单号').fill(trafficNo);
  await page.getByRole('button', { name: /^产品 / }).click();
  await dialog.getByRole('searchbox').fill(productName);
  await button('搜索', dialog).click();
  await page.getByRole('option', { name: productName }).click();
  await page.getByRole('radio', { name: '图片' }).click();
  await page.getByRole('button', { name: /添加/ }).first().click();
  await answerFileChooser(await pictureFile(40, 40));
  await button('保存').click();
  await told('保存成功');

  // The owner reports it upstream, lets the refund pass and pays it by the sheet for the bank.
  await work('owner', orderTab);
  const order = await findOrder();
  await order.getByRole('button', { name: /^上级/ }).click();
  await button('确认推单', dialog).click();
  await told('成功 1 单，失败 0 单');
  await button('关闭', dialog).last().click();
  await change('修改订单状态', (form) => form.getByText('返款待审核', { exact: true }).click(), '确认修改');
  await change('返款审核', (form) => form.getByText('审核通过', { exact: true }).click(), '确认审核');
  await expect.element(card(orderNo).getByText('返款审核通过')).toBeVisible();
  await card(orderNo).getByRole('checkbox').click();
  const sheet = await chooseExport('导出银行卡打款');
  await expect.element(sheet.getByRole('article')).toBeVisible();
  await sheet.getByRole('combobox', { name: '500小额' }).selectOptions('建设银行-陈思远');
  await button('确认导出', sheet).click();
  await told('导出任务已提交');
  await card(orderNo).getByRole('checkbox').click();
  await change('确认返款', async () => undefined, '确认返款');
  await expect.element(card(orderNo).getByText('已返款', { exact: true })).toBeVisible();

  // The parcel is collected by whoever works in the warehouse.
  await work('packer', '/pages/warehouse/collectScan');
  await told('仅显示当前账号');
  await typeAsGun(`${trafficNo}{Enter}`);
  await expect.element(card(trafficNo).getByText(/^已(登记|揽件)$/)).toBeVisible();

  // Home page and log tell the same story.
  await work('owner', '/pages/index/index');
  await expect.element(page.getByRole('region', { name: '今日报单' })).toBeVisible();
  startAt(orderTab);
  await findOrder();
  await button('轨迹', card(orderNo)).click();
  await expect.element(dialog.getByText('新增订单').first()).toBeVisible();
  await button('关闭', dialog).last().click();

  // An order that was deleted by mistake comes back.
  await card(orderNo).getByRole('checkbox').click();
  await chooseEntry('批量删除');
  await dialog.getByRole('textbox', { name: '删除原因' }).fill('点错了');
  await button('确认删除', dialog).click();
  await button('确定', question).click();
  await expect.element(card(orderNo)).not.toBeInTheDocument();
  startAt('/pages/recycle/index?tab=order');
  await told(orderNo);
  await button('恢复').first().click();
  await button('恢复', question).click();
  await expect.element(page.getByText(orderNo)).not.toBeInTheDocument();
  startAt(orderTab);
  await expect.element(await findOrder()).toBeVisible();

  // Whoever leaves the business is frozen, and can do nothing more.
  startAt('/pages/mine/sysUserList');
  await page.getByRole('searchbox').fill('clerk');
  await button('查询').click();
  await expect.poll(() => page.getByRole('article').elements().length).toBe(1);
  await button('冻结').click();
  await button('确定', question).click();
  await expect.element(button('解冻')).toBeVisible();
});
