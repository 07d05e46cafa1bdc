import { expect, test } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { apiPost, type PageResult } from '@/utils/request';
import { nextRequest, openApp, requests } from '../../../test/app';
import { holdReply } from '../../../test/hold';

const root = '/quenta/qntUser';
const button = (name: string, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });
const dialog = (name: string) => page.getByRole('dialog', { name, exact: true });
const cards = page.getByRole('article');
const card = (id: number) => cards.filter({ hasText: new RegExp(`#${id}(?!\\d)`) });
const confirm = async (title: string) => button('确定', page.getByRole('alertdialog', { name: title })).click();
const search = page.getByRole('searchbox');

async function openList(): Promise<void> {
  await openApp('/pages/mine/userList', { as: 'owner' });
  await expect.element(cards.first()).toBeVisible();
}

const lists = async () => (await requests(`${root}/list`)).map(({ query }) => query);
const lastList = async () => (await lists()).at(-1);

async function chooseBatch(name: string): Promise<void> {
  await button('批量操作 ▾').click();
  await button(name, dialog('批量操作')).click();
}

/** By a name, as in the customer's own form. */
const person = (field: string, name: string) => async (form: Locator) => {
  await button(`${field} 请选择`, form).click();
  await page.getByRole('option', { name }).click();
  await expect.element(button(`${field} ${name}`, form)).toBeVisible();
};

test('the drawer filters only with "确定"; an export holds what the list shows, not what has been typed since', async () => {
  await openList();
  await button('筛选').click();
  const drawer = dialog('筛选用户');
  await drawer.getByRole('tab', { name: '状态' }).click();
  await drawer.getByRole('radiogroup', { name: '状态' }).getByText('禁用').click();
  await button('关闭', drawer).click();
  await expect.element(button('移除筛选：状态 禁用')).toBeVisible();
  const old = page.getByText('筛选条件已改变，以下是之前的结果');
  await expect.element(old).toBeVisible();
  expect(await lists()).toHaveLength(1);

  await button('筛选1').click();
  await expect.element(drawer.getByRole('tab', { name: '状态' })).toHaveAttribute('aria-selected', 'true');
  await drawer.getByRole('tab', { name: '基础' }).click();
  await drawer.getByRole('textbox', { name: '账号' }).fill(' 13 ');
  await drawer.getByLabelText('结束日期').fill('2030-01-31');
  await button('确定', drawer).click();
  await expect.element(card(25)).toHaveTextContent('禁用');
  const asked = { account: '13', state: '0', lastOrderTime_end: '2030-01-31', column: 'createTime', order: 'desc', pageNo: '1', pageSize: '20' };
  expect(await lastList()).toEqual(asked);
  await expect.element(old).not.toBeInTheDocument();

  await search.fill('not searched for');
  await button('导出').dblClick();
  await expect.element(page.getByText('用户导出', { exact: false }).first()).toBeVisible();
  expect((await requests(`${root}/exportXls`)).map(({ query }) => query)).toEqual([asked]);
});

test('who is filtered by is told by name', async () => {
  await openList();
  await button('筛选').click();
  const drawer = dialog('筛选用户');
  await drawer.getByRole('tab', { name: '关系' }).click();
  await drawer.getByRole('button', { name: /^所属员工/ }).click();
  await page.getByRole('option', { name: '赵一鸣' }).click();
  await button('确定', drawer).click();
  await expect.element(button('移除筛选：所属员工 赵一鸣')).toBeVisible();
  expect(await lastList()).toMatchObject({ belongEmployeeId: '1760000000000000220' });
});

test('a search from far down shows its first rows, and asks for no more than these', async () => {
  await openList();
  cards.last().element().scrollIntoView();
  await expect.element(cards.nth(20)).toBeInTheDocument();
  await search.fill('13');
  await button('查询').click();
  await expect.poll(async () => (await lastList())!.account).toBe('13');
  await expect.element(card(1)).toBeInViewport();
  expect((await lists()).filter(({ account }) => account)).toHaveLength(1);
});

test('many accounts: parted as people paste them, each asked for once, 2000 at most', async () => {
  await openList();
  const accounts = (count: number) => Array.from({ length: count }, (_, index) => String(13_000_000_000 + index));
  const ask = async (text: string) => {
    await button('多账号').click();
    const form = dialog('批量账号查询');
    await form.getByRole('textbox').fill(text);
    await button('查询', form).click();
    return form;
  };
  const refused = await ask(accounts(2001).join(','));
  await expect.element(page.getByText('最大只支持2000个账号')).toBeVisible();
  expect(await lists()).toHaveLength(1);
  await button('取消', refused).click();

  await ask([...accounts(2000), accounts(1)[0]].join('+'));
  await expect.element(page.getByText('暂无数据')).toBeVisible();
  expect((await lastList())!.account!.split(',')).toHaveLength(2000);

  await ask('13810000000，13910048611,a b+13810000000\r\n 14010097222 ');
  await expect.element(cards.nth(2)).toBeVisible();
  await expect.element(cards.nth(3)).not.toBeInTheDocument();
  expect((await lastList())!.account).toBe('13810000000,13910048611,a b,14010097222');
});

test.each<[menu: string, change: ((form: Locator) => Promise<void>) | undefined, path: string, body: object]>([
  [
    '修改用户类型',
    async (form) => {
      // Nothing is chosen for them.
      await button('确定', form).click();
      await expect.element(page.getByText('请选择用户类型')).toBeVisible();
      await form.getByRole('combobox').selectOptions('散客');
      await form.getByRole('switch').click();
    },
    'updateUserType',
    { ids: '3,1', roleId: '1', hasUpdateOrder: 1 },
  ],
  ['修改纳税类型', async (form) => form.getByRole('combobox').selectOptions('小规模纳税人'), 'batchUpdateField', { ids: ['3', '1'], fieldName: 'tax_payer_type', fieldValue: '2' }],
  ['修改渠道来源', async (form) => form.getByRole('combobox').selectOptions('自然注册'), 'batchUpdateField', { ids: ['3', '1'], fieldName: 'channel_source', fieldValue: '1' }],
  ['修改是否开票', async (form) => form.getByRole('combobox').selectOptions('可开票'), 'batchUpdateField', { ids: ['3', '1'], fieldName: 'has_support_invoice', fieldValue: '1' }],
  ['修改渠道总', person('渠道总', '何俊杰'), 'batchUpdateField', { ids: ['3', '1'], fieldName: 'belong_channel_boss_id', fieldValue: '1760000000000000205' }],
  ['修改员工', person('员工', '赵一鸣'), 'batchUpdateField', { ids: ['3', '1'], fieldName: 'belong_employee_id', fieldValue: '1760000000000000220' }],
  ['修改介绍人', person('介绍人', '何俊杰'), 'batchUpdateField', { ids: ['3', '1'], fieldName: 'introducer_id', fieldValue: '1760000000000000205' }],
])('%s: the ticked ones in the order of their ticks, once', async (menu, change, path, body) => {
  await openList();
  for (const id of [3, 5, 1, 5]) await card(id).getByRole('checkbox').click();
  await chooseBatch(menu);
  const form = page.getByRole('dialog');
  await change?.(form);
  await button('确定', form).dblClick();
  await expect.element(page.getByText('修改成功')).toBeVisible();
  await expect.element(page.getByRole('region', { name: '已选项' })).not.toBeInTheDocument();
  expect((await requests(`${root}/${path}`)).map((request) => request.body)).toEqual([body]);
});

test('a refused value stays in its dialog, and the selection with it', async () => {
  await openList();
  await card(2).getByRole('checkbox').click();
  await chooseBatch('修改员工');
  const form = dialog('批量修改员工');
  await button('确定', form).click();
  await expect.element(page.getByText('请输入或选择值')).toBeVisible();
  await person('员工', '赵一鸣')(form);
  await nextRequest({ path: `${root}/batchUpdateField`, body: { success: false, message: '该员工已离职' } });
  await button('确定', form).click();
  await expect.element(page.getByText('该员工已离职')).toBeVisible();
  await expect.element(button('员工 赵一鸣', form)).toBeVisible();
  await button('取消', form).click();
  await expect.element(card(2).getByRole('checkbox')).toBeChecked();
});

test('a whole page is disabled without the one that was unticked; disabled people get no new orders', async () => {
  await openList();
  await card(1).getByRole('checkbox').click();
  await page.getByRole('checkbox', { name: '选中本页' }).click();
  await card(2).getByRole('checkbox').click();
  await chooseBatch('批量禁用');
  await expect.element(page.getByText('确定禁用选中的 19 个用户？')).toBeVisible();
  await confirm('确认操作');
  await expect.element(card(1)).toHaveTextContent('禁用');
  await expect.element(card(2)).toHaveTextContent('启用');
  const [request] = await requests(`${root}/updateUserState`);
  const ids = request!.query.userIds!.split(',');
  expect([ids.length, ids.includes('2'), request!.query.state]).toEqual([19, false, '0']);

  const found = await apiPost<PageResult<{ id: string }>>('/quenta/qntOrder/list', { pageNo: 1, pageSize: 1 });
  const give = (userId: string) => apiPost('/quenta/qntOrder/batchUpdateUserId', { ids: [found.result!.records[0]!.id], userId });
  expect([await give('1'), await give('2')]).toMatchObject([{ success: false, message: '用户不存在或已禁用' }, { success: true }]);
});

test('one card: state and bindings change in place, a refusal changes nothing, a deleted customer leaves list and selection', async () => {
  await openList();
  await nextRequest({ path: `${root}/updateUserState`, body: { success: false, message: '该用户有未结算订单' } });
  await button('启用', card(2)).click();
  await confirm('确认操作');
  await expect.element(page.getByText('该用户有未结算订单')).toBeVisible();
  await button('启用', card(2)).click();
  await confirm('确认操作');
  await expect.element(button('禁用', card(2))).toBeVisible();

  await button('公众号 解绑', card(2)).click();
  await expect.element(page.getByText(/^确定解绑用户「.+」的公众号微信？/)).toBeVisible();
  await confirm('确认解绑');
  // The nickname came from there.
  await expect.element(page.getByRole('article', { name: 'wx_99u', exact: true })).toHaveTextContent('公众号未绑定');
  await expect.element(button('小程序 解绑', card(2))).toBeVisible();
  expect(await lists()).toHaveLength(1);

  for (const id of [2, 3]) await card(id).getByRole('checkbox').click();
  await button('删除', card(2)).click();
  await expect.element(page.getByText('确定删除用户 13910048611？')).toBeVisible();
  await confirm('确认删除');
  await expect.element(card(2)).not.toBeInTheDocument();
  await expect.element(page.getByRole('region', { name: '已选项' })).toHaveTextContent('已选 1 项');
});

test('the list shows what a slow save stored, and user types made meanwhile are there to choose', async () => {
  await openList();
  await button('编辑', card(2)).click();
  await page.getByRole('radio', { name: '时间与备注' }).click();
  await page.getByRole('textbox', { name: '备注' }).fill('老客户介绍');
  const reply = holdReply(`${root}/edit`);
  await button('保存').click();
  await reply.arrived;
  history.back();
  await expect.element(page.getByText('正在保存，请稍候')).toBeVisible();
  await nextRequest({ path: '/quenta/qntRole/list', body: { success: true, result: [{ id: 77, roleName: '直播客户' }] } });
  await reply.release();
  await expect.element(card(2)).toHaveTextContent('老客户介绍');
  await button('筛选').click();
  await expect.element(dialog('筛选用户').getByRole('combobox', { name: '用户类型' })).toHaveTextContent('直播客户');
});
