/*
 * Checks the product detail page on two levels. The first two tests call sectionsOf directly with
 * a fixed product, stored rights and roles, and compare the resulting texts. The others run the
 * app in a browser, where nextRequest prepares the reply to a coming request and holdReply keeps
 * one back. Such replies have to be set up before the step that sends the request, which is why
 * they stand ahead of startAt or navigateBack.
 */
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { freshPhone, nextRequest, openApp, requests, signIn, startAt } from '../../../test/app';
import { holdReply } from '../../../test/hold';
import { navigateBack, navigateTo } from '@/platform/pages';
import { setAllPermissionList, setPermissionList } from '@/utils/session';
import { sectionsOf } from './detail/sections';

/**
 * The values mix the ways in which a field can be empty. An empty dayLimitMoney drops its row, a
 * null todayTotalNum counts as 0 orders, and a zero orderActualMoney becomes '-'. The zeros in
 * terminalDiscount and taxRate are real values and stay visible.
 */
const product = {
  id: 7,
  name: '蒙牛特仑苏纯牛奶',
  limitType: 1,
  totalLimitMoney: 125_000,
  leftLimitMoney: '9999',
  dayLimitMoney: '',
  todayTotalNum: null,
  todayOrderMoney: 1480.5,
  orderTotalNum: 12,
  orderActualMoney: 0,
  discount: 0.58,
  peerDiscount: 0.6,
  agentDiscount: '',
  terminalDiscount: 0,
  extendDiscount1: 0.55,
  customerServiceCashback: 0,
  taxRate: 0,
  salePrice: 69.9,
  minOrderPrice: 10,
  endTime: '2026-12-31T23:59:59',
  adminNote2: '只发华东',
  gmtCreate: '2026-12-01 08:30:00',
};

/**
 * The default [] stands for roles that loaded but are none, which brings in the fallback
 * discounts. Each section becomes a title with its 'label value' texts, so toEqual checks the
 * order of the rows but not that of the sections.
 */
const lines = (roles: Parameters<typeof sectionsOf>[1] = []) =>
  Object.fromEntries(sectionsOf(product, roles).map(({ title, rows }) => [title, rows.map(({ label, value }) => `${label} ${value}`)]));

beforeEach(freshPhone);

test('shows every field while no rights are declared', () => {
  // Fields that the product lacks, such as productCode, still show '-'. 125000 is shortened to
  // 12.5w, and 修改 is absent because there is no gmtModified.
  expect(lines()).toEqual({
    基础信息: ['产品编码 -', '项目 -', '公司 -'],
    '额度 & 数据': ['额度类型 件数', '总额度 12.5w', '剩余额度 9999', '今日订单 0 单 / 1480.50', '总订单 12 单 / -'],
    '折扣 & 返款': ['默认折扣 0.58', '同行 0.6', '散客 0', '税率 0%', '售价 69.90'],
    时间范围: ['开始报单 -', '结束报单 2026-12-31', '金额范围 10.00 ~ -'],
    备注: ['管理员备注 -', '备注 2 只发华东'],
    时间戳: ['创建 2026-12-01'],
  });
});

test('shows what the user may see, and the discounts of the roles that there are', () => {
  // A column that is not declared is visible, as the test above shows. The fields that this
  // product lacks must therefore be declared too, or their rows would turn up with '-'.
  const fields = [...Object.keys(product), 'productCode', 'projectId_dictText', 'companyIds_dictText', 'taxRate_dictText', 'note', 'startTime'];
  setAllPermissionList(fields.map((field) => `productcolumn:${field}`));
  // startTime is granted but has no value, while the set endTime and minOrderPrice are not
  // granted. No field is both visible and set, so the whole section 时间范围 must go.
  setPermissionList(['productcolumn:todayOrderMoney', 'productcolumn:extendDiscount1', 'productcolumn:startTime']);
  const roles = [
    { id: 1, roleName: '团长', userType: 4 },
    { id: 2, roleName: '同行', userType: 3 },
  ];
  expect(lines(roles)).toEqual({ '额度 & 数据': ['今日订单 1480.50'], '折扣 & 返款': ['团长 0.55'] });
});

test('fetches missing rights first, and offers editing to those who may', async () => {
  await signIn('owner');
  // Empties the rights that signing in left, so that the page has to ask for them.
  setPermissionList([]);
  await nextRequest({
    path: '/sys/permission',
    body: { success: true, result: { auth: ['product:edit'], allAuth: ['product:edit', 'productcolumn:salePrice'] } },
  });
  await nextRequest({ path: '/quenta/qntProduct/findById', body: { success: true, result: product } });
  // Keeps the rights back while the page starts, so that they arrive late.
  const rights = holdReply('/sys/permission');
  startAt('/pages/product/detail?id=7');
  await rights.release();
  await page.getByRole('button', { name: '编辑' }).click();
  await expect.element(page.getByRole('heading', { name: '产品编辑' })).toBeVisible();
  expect(location.hash).toBe('#/pages/product/form?id=7');
  // allAuth declares productcolumn:salePrice but auth does not grant it, so the price of 69.9 must
  // stay hidden.
  expect(document.body.textContent).not.toContain('售价');
});

test('whoever comes back from another page sees what has changed meanwhile', async () => {
  await openApp('/pages/product/detail?id=10482', { as: 'owner' });
  await expect.element(page.getByText('产品编码')).toBeVisible();
  navigateTo('/pages/mine/scanMode');
  // Prepared after the first load has been shown, otherwise that load would use up this reply. The
  // new name can then come only from a request made on return.
  await nextRequest({ path: '/quenta/qntProduct/findById', body: { success: true, result: product } });
  navigateBack();
  await expect.element(page.getByRole('heading', { name: product.name })).toBeVisible();
});

test('says when there is no such product', async () => {
  await openApp('/pages/product/detail', { as: 'owner' });
  await expect.element(page.getByText('产品不存在')).toBeVisible();
  // Without an id in the address there is nothing to ask the server for.
  expect(await requests('/quenta/qntProduct/findById')).toEqual([]);
});

// Each row holds the end of the test's name, the fault for nextRequest and the text expected on
// the page. A refusal shows the server's own message; the other two have none to show.
test.for([
  ['no reply', { abort: true }, '产品加载失败'],
  ['a refusal', { body: { success: false, message: '服务繁忙' } }, '服务繁忙'],
  ['a reply without a product', { body: { success: true, result: [] } }, '产品加载失败'],
] as const)('%s is no missing product, and can be repeated', async ([, fault, told]) => {
  freshPhone();
  await signIn('owner');
  await nextRequest({ path: '/quenta/qntProduct/findById', ...fault });
  // The roles fail as well, so the product that comes with the retry still lacks its role
  // discounts.
  await nextRequest({ path: '/quenta/qntRole/list', status: 500 });
  startAt('/pages/product/detail?id=10482');
  await expect.element(page.getByText(told)).toBeVisible();
  await page.getByRole('button', { name: '重试' }).click();
  await expect.element(page.getByText('产品编码')).toBeVisible();

  // Without the roles nobody can tell which discounts there are.
  await expect.element(page.getByText('角色折扣加载失败')).toBeVisible();
  // The fallback columns contain 同行, but they stand in for an empty list of roles and not for one
  // that failed to load.
  expect(document.body.textContent).not.toContain('同行');
  await page.getByRole('button', { name: '重试' }).click();
  await expect.element(page.getByText('同行')).toBeVisible();
});
