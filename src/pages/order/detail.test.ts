/*
 * Checks the order detail page on two levels. The first tests call `sectionsOf` and `statusOf`
 * directly with small records and compare the texts they give. The later ones open the page in a
 * browser and steer single replies of the order list to see a failed load, a return from the form
 * and an unknown order. A prepared reply has to be set before the step that causes its request.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { listOrders, type Order } from '@/api/order';
import { navigateBack } from '@/platform/pages';
import { recordsOf } from '@/utils/records';
import { freshPhone, nextRequest, openApp, requests, signIn, startAt } from '../../../test/app';
import { sectionsOf, statusOf } from './detail/sections';

/**
 * Reduces the sections to title and "label value" texts. A section that is left out has no key, so
 * `toEqual` notices it as well as a missing or misplaced row.
 */
const lines = (order: Partial<Order>) =>
  Object.fromEntries(sectionsOf({ id: 1, ...order }).map(({ title, rows }) => [title, rows.map(({ label, value }) => `${label} ${value}`)]));

test('rows without a value stay away where the record need not have one', () => {
  // A deduction of 0 neither gets a row nor brings up the refund section.
  expect(lines({ price: 0, afterSaleDeduction: 0 })).toEqual({
    基础信息: ['订单号 -', '产品 -', '产品编码 -', '用户 -'],
    金额信息: ['金额 -', '折扣 -', '件数 -'],
    '状态 & 时间': ['订单状态 -', '创建 -'],
  });
  // The nulls matter here: `actualPayMoney` and `taxRate` were sent, so their rows stay with "-",
  // while the absent `commission` has none.
  expect(
    lines({
      productName: '空调',
      realname: '周岚',
      price: '12.5',
      actualPayMoney: null,
      mcount: 0,
      refundMoney: 3,
      taxRate: null,
      gmtCreate: '2026-12-01 08:30:00',
      auditFailReason: '金额不符',
    }),
  ).toEqual({
    基础信息: ['订单号 -', '产品 空调', '产品编码 -', '用户 周岚'],
    金额信息: ['金额 12.50', '实付 -', '折扣 -', '件数 0'],
    返款信息: ['返款金额 3.00', '税 -%'],
    '状态 & 时间': ['订单状态 -', '创建 2026-12-01'],
    备注: ['失败原因 金额不符'],
  });
});

// Number 0 falls through to the order status, whereas text "0" is looked up as an audit code.
test.each([
  [{ orderStatus: 3, orderStatus_dictText: '已丢单' }, '已丢单'],
  [{ orderStatus: 3, orderStatus_dictText: '已丢单', auditStatus: 0 }, '已丢单'],
  [{ orderStatus: 3, orderStatus_dictText: '已丢单', auditStatus: '0' }, '待审核'],
  [{ orderStatus: 3, auditStatus: 2 }, '已驳回'],
  [{ auditStatus: 7, auditStatus_dictText: '复核中' }, '复核中'],
  [{}, '--'],
])('%j reads %s', (order, text) => {
  expect(statusOf({ id: 1, ...order }).text).toBe(text);
});

test('a failed load is no missing order; from the form the user comes back to the saved values', async () => {
  freshPhone();
  await signIn('owner');
  const [order] = recordsOf((await listOrders({ pageNo: 1, pageSize: 1 })).result);
  await nextRequest({ path: '/quenta/qntOrder/list', abort: true });
  startAt(`/pages/order/detail?id=${order!.id}`);
  await expect.element(page.getByText('加载失败')).toBeVisible();
  await page.getByRole('button', { name: '重试' }).click();
  await expect.element(page.getByText(order!.orderNo!)).toBeVisible();
  await page.getByRole('button', { name: '编辑' }).click();
  expect(location.hash).toBe(`#/pages/order/form?id=${order!.id}`);
  // The note exists only in the prepared reply, so seeing it shows that the page asked again after
  // the form.
  const saved = { ...order, customerNote: '只收白色' };
  await nextRequest({ path: '/quenta/qntOrder/list', body: { success: true, result: { records: [saved], total: 1 } }, times: 2 });
  navigateBack();
  await expect.element(page.getByText('只收白色')).toBeVisible();
});

test('says when there is no such order, without asking for none', async () => {
  await openApp('/pages/order/detail?id=404', { as: 'owner' });
  await expect.element(page.getByText('订单不存在')).toBeVisible();
  await openApp('/pages/order/detail', { as: 'owner' });
  await expect.element(page.getByText('订单不存在')).toBeVisible();
  expect(await requests('/quenta/qntOrder/list')).toEqual([]);
});
