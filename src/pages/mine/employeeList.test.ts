/*
 * Drives the employee page in a browser and checks both what it shows and which requests it sent.
 * Answers that fail, get lost or come back empty are arranged with nextRequest, which has to run
 * before the step that sends the request. Several tests then act on a card whose reload failed, to
 * see that the next change builds on what was saved.
 */
import { expect, test } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { apiGet, apiPost, requestClient } from '@/utils/request';
import { requestSigner } from '@/utils/signer';
import { freshPhone, nextRequest, openApp, requests, signIn, startAt } from '../../../test/app';

const root = '/quenta/qntEmployee';
const card = (name: string) => page.getByRole('article', { name, exact: true });
const dialog = page.getByRole('dialog');
/**
 * Without exact, '删除' would also match '已删除' and '确认删除'.
 */
const button = (name: string, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });
const confirm = (name: string) => button(name, page.getByRole('alertdialog'));
const open = (as = 'owner') => openApp('/pages/mine/employeeList', { as });

/** As the sign-in page does for employees. */
async function logIn(account: string, password: string) {
  const header = { 'X-Sign': requestSigner.getSign('', {}), 'X-TIMESTAMP': requestSigner.getDateTimeToString() };
  // The image is requested first and the captcha for the same key read afterwards; the login then
  // sends that key as checkKey.
  await requestClient.request({ url: '/sys/randomImage/k', header });
  const captcha = (await apiGet<string>('/demo/captcha/k')).result!;
  const { success, message } = await apiPost(`${root}/login`, { mainAccount: 'owner', account, password, captcha, checkKey: 'k' });
  // Gives true or the server's message, so one call can check a successful sign-in as well as the
  // reason for a refusal.
  return success || message;
}

test('a new employee signs in, is frozen with the roles kept, deleted and restored', async () => {
  await open();
  await button('+ 新增员工').click();
  await dialog.getByRole('textbox', { name: '姓名' }).fill(' 顾念 ');
  await dialog.getByRole('textbox', { name: '账号' }).fill('gunian');
  await dialog.getByLabelText('密码').fill('ab 456');
  await button('保存', dialog).click();
  await expect.element(page.getByText('密码不能包含空格')).toBeVisible();
  await dialog.getByLabelText('密码').fill('Gu-2026');
  await dialog.getByRole('checkbox', { name: '仓库员' }).click();
  await button('保存', dialog).dblClick();
  await expect.element(card('顾念').getByText('仓库员')).toBeVisible();
  // One request stands for two checks: the password with a space was never sent, and the double
  // click did not add the employee twice.
  expect(await requests(`${root}/add`)).toHaveLength(1);
  expect(await logIn('gunian', 'Gu-2026')).toBe(true);

  await button('冻结', card('顾念')).click();
  await confirm('确定').click();
  await expect.element(card('顾念').getByText('仓库员')).toBeVisible();
  await expect.element(button('解冻', card('顾念'))).toBeVisible();
  expect(await logIn('gunian', 'Gu-2026')).toMatch('冻结');

  await button('删除', card('顾念')).click();
  await confirm('确认删除').click();
  await expect.element(card('顾念')).not.toBeInTheDocument();
  await button('已删除').click();
  await button('恢复', card('顾念')).click();
  await expect.element(page.getByText('暂无已删除员工')).toBeVisible();
});

test('whoever taps down the rows meets one after the other: a restored one keeps its place until the list is asked for', async () => {
  await open();
  for (const name of ['杨舒淇', '韩磊']) {
    await button('删除', card(name)).click();
    // Waiting for the name in the question makes sure that the confirmation belongs to this
    // employee and not to the one before.
    await expect.element(page.getByText(`确认删除员工「${name}」？`)).toBeVisible();
    await confirm('确认删除').click();
    await expect.element(card(name)).not.toBeInTheDocument();
  }
  await button('已删除').click();
  const next = card('韩磊');
  await expect.element(next).toBeVisible();
  // Measured before the restore, while 杨舒淇 still stands above. The position must be the same once
  // that card is gone, and smaller only after the query.
  const { top } = next.element().getBoundingClientRect();
  await button('恢复', card('杨舒淇')).click();
  await expect.element(page.getByText('杨舒淇：恢复成功')).toBeVisible();
  await expect.element(card('杨舒淇')).not.toBeInTheDocument();
  expect(next.element().getBoundingClientRect().top).toBe(top);
  await button('查询').first().click();
  // Polled, because the cards move up only when the new list has arrived.
  await expect.poll(() => next.element().getBoundingClientRect().top).toBeLessThan(top);
});

test('a freeze after a reload that failed starts from what was saved, not from the old card', async () => {
  await open();
  const zhao = card('赵一鸣');
  await expect.element(zhao).toBeVisible();
  // Set up only after the card is visible: otherwise the first load would take the failure meant
  // for the reload after the freeze.
  await nextRequest({ path: `${root}/list`, query: { pageSize: '20' }, status: 500 });
  await button('冻结', zhao).click();
  await confirm('确定').click();
  await expect.element(button('解冻', zhao)).toBeVisible();
  await button('解冻', zhao).click();
  await confirm('确定').click();
  // The freeze sends 2 and the thaw 1. A second tap that started from the old card would not give
  // this pair.
  await expect.poll(async () => (await requests(`${root}/edit`)).map(({ body }) => (body as { status: number }).status)).toEqual([2, 1]);
});

test('a role that was withdrawn does not return with the next freeze: over the old list, or after a lost reply', async () => {
  await open();
  const sun = card('孙若曦');
  const edits = async () => (await requests(`${root}/edit`)).map(({ body }) => (body as { roleIds: string }).roleIds);
  async function changeRole(from: string, to: string): Promise<void> {
    await button('编辑', sun).click();
    // Clicking toggles a box, so from must be ticked and to unticked when the dialog opens.
    for (const name of [from, to]) await dialog.getByRole('checkbox', { name }).click();
    await button('保存', dialog).click();
  }

  await expect.element(sun).toBeVisible();
  await nextRequest({ path: `${root}/list`, query: { pageSize: '20' }, status: 500 });
  await changeRole('录单员', '客服');
  await button('冻结', sun).click();
  await confirm('确定').click();
  await expect.element(button('解冻', sun)).toBeVisible();

  // The edit takes effect but its reply is lost. The dialog reports a failure, yet after
  // cancelling, the card shows the new role 财务.
  await nextRequest({ path: `${root}/edit`, abort: 'afterwards' });
  await changeRole('客服', '财务');
  await expect.element(page.getByText('保存失败')).toBeVisible();
  await button('取消', dialog).click();
  await expect.element(sun.getByText('财务')).toBeVisible();
  await nextRequest({ path: `${root}/edit`, abort: 'afterwards' });
  await button('解冻', sun).click();
  await confirm('确定').click();
  await expect.element(button('冻结', sun)).toBeVisible();

  // Four edits in the order they were sent: role to 客服, freeze, role to 财务, thaw. Each change of
  // status must carry the roles of the edit just before it.
  const [service, frozen, finance, thawed] = await edits();
  expect([frozen, thawed]).toEqual([service, finance]);
  // Were the two role changes equal, the comparison above would also pass with outdated roles.
  expect(service).not.toBe(finance);
});

test('roles that are made after the page was opened are offered', async () => {
  freshPhone();
  await signIn('owner');
  // The first query for roles is answered with an empty list, so 仓库员 can appear in the dialog only
  // if the roles are asked for again. This is why the steps of opening the page are spelled out
  // here, with the answer arranged before startAt.
  await nextRequest({ path: `${root}/queryRoles`, body: { success: true, result: [] } });
  startAt('/pages/mine/employeeList');
  await expect.element(card('孙若曦')).toBeVisible();
  await button('+ 新增员工').click();
  await expect.element(dialog.getByRole('checkbox', { name: '仓库员' })).toBeVisible();
});

test('whoever may not manage employees sees none, and the server gives none', async () => {
  await open('clerk');
  await expect.element(page.getByText('暂无权限')).toBeVisible();
  // The page must not even ask: no request below the employee path may have gone out.
  expect(await requests(root)).toEqual([]);
  await signIn('clerk');
  // Asks past the page, to see that the server itself refuses the clerk and does not rely on the
  // hidden list.
  expect(await apiGet(`${root}/list`, {}, { silentError: true })).toMatchObject({ success: false });
});
