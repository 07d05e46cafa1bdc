import { expect, test } from 'vitest';
import { page, userEvent, type Locator } from 'vitest/browser';
import { apiDelete } from '@/utils/request';
import { nextRequest, openApp, requests } from '../../../test/app';

const root = '/quenta/qntUser';
const button = (name: string, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
const tab = (name: string) => page.getByRole('radio', { name, exact: true });
const answer = (name: string) => button(name, page.getByRole('alertdialog')).click();
const sent = async (path: string) => (await requests(path)).map(({ body }) => body as Record<string, unknown>);
const open = (id = '', as = 'owner') => openApp(`/pages/mine/userForm${id && `?id=${id}`}`, { as });

test('a new customer starts as the department says and is made once; what is missing shows its tab', async () => {
  await open();
  await expect.element(page.getByRole('combobox', { name: '用户类型' })).toHaveValue('1');
  await field('账号').fill(' 13900001111 ');
  await tab('时间与备注').click();
  await button('保存').click();
  await expect.element(page.getByText('请填写支付宝姓名')).toBeVisible();
  await field('支付宝姓名').fill('顾念');
  await field('支付宝账号').fill('gu@velquo.example');
  await button('保存').dblClick();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  expect(await sent(`${root}/add`)).toEqual([expect.objectContaining({ account: '13900001111', roleId: '1', userType: 1, state: 1, password: '***', hasUpdateOrder: 0 })]);
});

test('a password typed over the usual one is the one that counts', async () => {
  await open();
  const password = page.getByLabelText('密码', { exact: true });
  await password.click();
  await userEvent.keyboard('Gu-20');
  // The keyboard had gone and comes back.
  await password.click();
  await userEvent.keyboard('26');
  await expect.element(password).toHaveValue('Gu-2026');
});

test('no type is guessed for a new customer while the one of the department is not known', async () => {
  await openApp('/pages/tabbar/mine', { as: 'owner' });
  await nextRequest({ path: '/quenta/qntDepartFeature/getDepartFeatureData', status: 500 });
  window.location.hash = '#/pages/mine/userForm';
  await expect.element(page.getByText('用户类型加载失败')).toBeVisible();
  await field('账号').fill('13900002222');
  await button('保存').click();
  await expect.element(page.getByText('请选择用户类型')).toBeVisible();
});

test('another type and another employee ask what else is to change, and no answer stops the save', async () => {
  await open('2');
  await page.getByRole('combobox', { name: '用户类型' }).selectOptions('代理');
  await tab('归属关系').click();
  await page.getByRole('button', { name: '所属员工 赵一鸣' }).click();
  await page.getByRole('option', { name: '钱浩' }).click();
  await button('保存').click();
  await answer('不同步');
  await answer('一并转移');
  await expect.element(page.getByText('保存成功')).toBeVisible();
  const [body] = await sent(`${root}/edit`);
  expect(body).toMatchObject({ id: '2', roleId: '2', userType: 2, hasUpdateOrder: 0, hasTransferBelongEmployeeOrders: 1 });
  expect(body).not.toHaveProperty('password');
});

test('the way back from a question gives the save up; a state can be chosen, but not emptied', async () => {
  await open('2');
  const state = page.getByRole('combobox', { name: '状态' });
  await state.selectOptions('禁用');
  expect([...(state.element() as HTMLSelectElement).options].map(({ text }) => text)).toEqual(['禁用', '启用']);
  await page.getByRole('combobox', { name: '用户类型' }).selectOptions('代理');
  await button('保存').click();
  await expect.element(page.getByRole('alertdialog')).toBeVisible();
  history.back();
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  await button('保存').click();
  await answer('同步');
  await expect.element(page.getByText('保存成功')).toBeVisible();
  expect(await sent(`${root}/edit`)).toEqual([expect.objectContaining({ state: '0', hasUpdateOrder: 1 })]);
});

test('what the record holds as nothing goes back as nothing, and a cleared remark stays cleared', async () => {
  const stored = { id: '3', account: '13800000003', roleId: '99', roleId_dictText: '老用户', userType: null, state: null, channelSource: null, alipayName: '王', alipayAccount: 'w', note: '旧备注' };
  await openApp('/pages/tabbar/mine', { as: 'owner' });
  await nextRequest({ path: `${root}/queryById`, body: { success: true, result: stored }, times: 2 });
  window.location.hash = '#/pages/mine/userForm?id=3';
  await expect.element(page.getByRole('combobox', { name: '用户类型' })).toHaveDisplayValue('老用户');
  await tab('时间与备注').click();
  await expect.element(field('备注')).toHaveValue('旧备注');
  await field('备注').fill('');
  await button('保存').click();
  await expect.poll(() => sent(`${root}/edit`)).toHaveLength(1);
  expect((await sent(`${root}/edit`))[0]).toMatchObject({ roleId: '99', userType: null, state: null, channelSource: null, remark: '', note: '' });
});

test('a customer who has been deleted meanwhile is not saved, and that is said', async () => {
  await open('2');
  await field('账号').fill('13910049999');
  await apiDelete(`${root}/delete`, { id: 2 });
  await button('保存').click();
  await expect.element(page.getByText('该用户已被删除')).toBeVisible();
  expect(await sent(`${root}/edit`)).toEqual([]);
  await expect.element(field('账号')).toHaveValue('13910049999');
});

test.each([
  ['did not load', { status: 500 }],
  ['came as another one', { body: { success: true, result: { id: '9', account: 'y' } } }],
  ['came as a text', { body: { success: true, result: '<html>' } }],
])('nothing is saved over a customer that %s, and no other one is taken for it', async (_, fault) => {
  await openApp('/pages/tabbar/mine', { as: 'owner' });
  await nextRequest({ path: `${root}/queryById`, ...fault });
  await nextRequest({ path: `${root}/list`, body: { success: true, result: { records: [{ id: '7', account: 'x' }], total: 1 } } });
  window.location.hash = '#/pages/mine/userForm?id=8';
  await expect.element(page.getByText('加载失败')).toBeVisible();
  await expect.element(button('保存')).not.toBeInTheDocument();
});
