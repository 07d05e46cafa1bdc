/*
 * Runs the owner's user administration in a browser: adding, editing, freezing, deleting and
 * restoring, importing, exporting and resetting passwords. Many tests bend a single reply, by
 * refusing it, holding it back or losing it after the work was done, and then check that the page
 * neither repeats the work nor undoes it with old data. Proof comes from the recorded requests and
 * from signing in as the changed user, besides the cards. The order of the steps matters: a reply
 * has to be prepared after the requests it must not hit and before the tap that sends its own.
 */
import { expect, test, vi } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { answerFileChooser, pictureFile } from '../../../test/files';
import { nextRequest, openApp, requests, signIn, tellServer } from '../../../test/app';
import { holdReply } from '../../../test/hold';
import { hasPermission } from '@/utils/permissions';

const root = '/sys/user';
const dialog = (name: string) => page.getByRole('dialog', { name });
const button = (name: string, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });
const card = (name: string) => page.getByRole('article', { name, exact: true });
/**
 * Naming the title makes sure that the question answered is the expected one.
 */
const confirm = async (title: string) => button('确定', page.getByRole('alertdialog', { name: title })).click();

/**
 * Without a search it returns once a card is visible. With one it returns right after the tap, and
 * the caller's next step has to wait for its card.
 */
async function openList(search = ''): Promise<void> {
  await openApp('/pages/mine/sysUserList', { as: 'owner' });
  if (search) await find(search);
  else await expect.element(page.getByRole('article').first()).toBeVisible();
}

async function find(account: string): Promise<void> {
  await page.getByRole('searchbox').fill(account);
  await button('查询').click();
}

/**
 * The keys are the labels of the form's text fields, matched exactly and filled in the given
 * order.
 */
const fill = async (form: Locator, texts: Record<string, string>) => {
  for (const [name, text] of Object.entries(texts)) await form.getByRole('textbox', { name, exact: true }).fill(text);
};

test('a new user: what is taken is named, a double tap adds one, and the role counts at the first sign-in', async () => {
  await openList();
  await button('添加用户').click();
  const form = dialog('添加用户');
  await fill(form, { 用户账号: 'clerk', 登录密码: 'Abc-12345', 确认密码: 'Abc-12345', 用户姓名: '新同事', 工号: 'G0001', 手机号码: '13700010001' });
  // The button's name is its label followed by the current choice, so the locator also checks that
  // no role is chosen yet.
  await button('角色分配 请选择角色', form).click();
  await page.getByRole('option', { name: '仓库员' }).click();
  await button('确定', dialog('选择角色')).click();
  await button('保存', form).click();
  // The staff number is taken as well.
  await expect.element(page.getByText('用户账号已存在')).toBeVisible();
  // Both taken values are replaced. The spaces around the account must not be sent, as the request
  // below shows.
  await fill(form, { 用户账号: ' xintong ', 工号: 'G9001' });
  // The upload is held back so that the double tap on save comes while the picture is still on its
  // way. The form must wait for it and then add one user, with the picture's path.
  const picture = holdReply('/sys/common/upload');
  await button('上传', form).click();
  await answerFileChooser(await pictureFile(20, 20));
  await expect.element(form.getByRole('status')).toHaveTextContent('上传中');
  await button('保存', form).dblClick();
  await picture.release();
  await expect.element(card('新同事')).toBeVisible();

  const added = await requests(`${root}/add`);
  expect(added.map(({ body }) => body)).toEqual([
    expect.objectContaining({ username: 'xintong', workNo: 'G9001', sex: null, accountType: null, userIdentity: 1, email: '', avatar: expect.stringMatching(/^temp\//) }),
  ]);
  // The repeated password serves the form's own check and is not sent.
  expect(added[0]!.body).not.toHaveProperty('confirmpassword');
  // Signing in as the new user shows what the role is worth: it opens the warehouse barcodes but
  // not the orders.
  await signIn('xintong');
  expect([hasPermission('/tarsel/warehouse-barcodes'), hasPermission('/quenta/order')]).toEqual([true, false]);
});

test('roles that have not loaded are never saved as none', async () => {
  await openList('clerk');
  await nextRequest({ path: `${root}/queryUserRole`, body: { success: false, message: '系统繁忙' } });
  await button('编辑', card('陈思远')).click();
  const form = dialog('编辑用户');
  await expect.element(form.getByText('角色与部门加载失败，暂不能保存')).toBeVisible();
  // Forced, since the click would otherwise wait for a button that can be pressed. The count of
  // edits below shows that it sent nothing.
  await button('保存', form).click({ force: true });
  await button('重试', form).click();
  // The button now names the role the user already has, so the retry has loaded it.
  await button('角色分配 录单员', form).click();
  await page.getByRole('option', { name: '仓库员' }).click();
  await button('确定', dialog('选择角色')).click();
  await button('保存', form).click();
  await expect.element(form).not.toBeInTheDocument();

  const edits = await requests(`${root}/edit`);
  // Just the last save was sent. Had the forced one gone out as well, there would be two.
  expect(edits).toHaveLength(1);
  expect(edits[0]!.body).not.toHaveProperty('password');
  await signIn('clerk');
  // The role added in the form stands beside the old one: the barcodes are new, and the orders are
  // still open to the user.
  expect([hasPermission('/tarsel/warehouse-barcodes'), hasPermission('/quenta/order')]).toEqual([true, true]);
});

test('what loads late belongs to the user whose form asked for it', async () => {
  // The search is short so that both users needed below are listed.
  await openList('e');
  // Holds the roles of the first user while the second user's form loads its own.
  const late = holdReply(`${root}/queryUserRole`);
  await button('编辑', card('陈思远')).click();
  await button('取消', dialog('编辑用户')).click();
  await button('编辑', card('何俊杰')).click();
  await expect.element(button('角色分配 渠道总', dialog('编辑用户'))).toBeVisible();
  await late.release();
  // The same check as before the release: a late reply written into the open form would change the
  // role here.
  await expect.element(button('角色分配 渠道总', dialog('编辑用户'))).toBeVisible();
});

/**
 * Asks the server directly with a given token, apart from the page's own session: 200 while the
 * token is valid, 401 once it isn't.
 */
const statusOf = async (token: string): Promise<number> =>
  (await fetch('/jeecg-boot/sys/permission/getUserPermissionByToken', { headers: { 'X-Access-Token': token } })).status;

test('a frozen account is out at once, and an edit over the old list does not thaw it', async () => {
  await openList('clerk');
  // Gives the clerk a session on the server, while the page stays signed in as the owner.
  const { token } = await tellServer<{ token: string }>('session', { account: 'clerk' });
  expect(await statusOf(token)).toBe(200);
  await button('冻结', card('陈思远')).click();
  // Set after the list has loaded and before the confirmation, so it hits the reload that follows
  // the freeze. The card must show the new state all the same.
  await nextRequest({ path: `${root}/list`, status: 500 });
  await confirm('确认操作');
  await expect.element(button('解冻', card('陈思远'))).toBeVisible();
  expect(await statusOf(token)).toBe(401);

  await button('编辑', card('陈思远')).click();
  await button('保存', dialog('编辑用户')).click();
  await expect.element(dialog('编辑用户')).not.toBeInTheDocument();
  // The edit sends the status along, so one taken from the list as it was before the freeze would
  // thaw the account.
  expect((await requests(`${root}/edit`))[0]!.body).toMatchObject({ status: 2 });

  await button('解冻', card('陈思远')).click();
  await confirm('确认操作');
  await expect.element(button('冻结', card('陈思远'))).toBeVisible();
  // Thawing lets the user sign in again but doesn't bring the old session back.
  expect(await statusOf(token)).toBe(401);
});

test('"admin" is never frozen, alone or among others', async () => {
  await openList('in');
  await button('冻结', card('系统管理员')).click();
  const refusal = page.getByText('管理员账号不允许此操作');
  await expect.element(refusal).toBeVisible();
  // The first message has to be gone, or the check after the batch would find it and prove
  // nothing.
  await expect.element(refusal).not.toBeInTheDocument();

  await button('批量操作').click();
  // Selects the whole page, the administrator among the others.
  await page.getByRole('checkbox', { name: '选中本页' }).click();
  await button('批量操作 ▾').click();
  await button('批量冻结').click();
  await expect.element(refusal).toBeVisible();
  // Neither the single freeze nor the batch has reached the server.
  expect(await requests(`${root}/frozenBatch`)).toEqual([]);
});

test('"admin" is not frozen unseen when the list comes back without it', async () => {
  await openList('in');
  await button('批量操作').click();
  const box = (name: string) => page.getByRole('checkbox', { name: `选择 ${name}` });
  await box('系统管理员').click();
  await expect.element(box('系统管理员')).toBeChecked();
  // The next list holds one other user, so the selected administrator drops out of sight.
  await nextRequest({ path: `${root}/list`, body: { success: true, result: { records: [{ id: '7', username: 'other', realname: '别人' }] } } });
  // Makes the page believe that it was hidden; the second event, with the real value restored,
  // brings it back. Its return is what loads the list again.
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  document.dispatchEvent(new Event('visibilitychange'));
  visibility.mockRestore();
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.element(box('别人')).toBeVisible();
  await button('批量操作 ▾').click();
  await button('批量冻结').click();
  // The selection went with the row. Had it been kept, the batch would have carried a user that
  // nobody sees.
  await expect.element(page.getByText('请先选择用户')).toBeVisible();
  expect(await requests(`${root}/frozenBatch`)).toEqual([]);
});

test('what was done without a reply is not undone by an edit over the old list', async () => {
  await openList('clerk');
  await button('冻结', card('陈思远')).click();
  // The freeze is carried out but its reply is lost, so the page must find out from the list that
  // it was done.
  await nextRequest({ path: `${root}/frozenBatch`, abort: 'afterwards' });
  await confirm('确认操作');
  await expect.element(button('解冻', card('陈思远'))).toBeVisible();

  const form = dialog('编辑用户');
  await button('编辑', card('陈思远')).click();
  await fill(form, { 用户姓名: '陈思源' });
  await nextRequest({ path: `${root}/edit`, abort: 'afterwards' });
  await button('保存', form).click();
  // The edit must have reached the server before the list is held, or the reload could still bring
  // the old name.
  await expect.poll(() => requests(`${root}/edit`)).toHaveLength(1);
  // Set before leaving the form, because leaving it after an unanswered save loads the list again.
  const list = holdReply(`${root}/list`);
  await button('取消', form).click();
  // The old card is still shown here. Editing from it would send back the old name, so the tap is
  // put off until the list has arrived.
  await button('编辑', card('陈思远')).click();
  await expect.element(page.getByText('列表加载中，请稍候')).toBeVisible();
  await list.release();
  await button('编辑', card('陈思源')).click();
  await button('保存', form).click();
  await expect.element(form).not.toBeInTheDocument();
  // The last edit carries both changes whose replies were lost: the freeze and the new name.
  expect((await requests(`${root}/edit`)).at(-1)!.body).toMatchObject({ status: 2, realname: '陈思源' });
});

test('deleted accounts wait in the bin: one comes back, one is gone for good', async () => {
  await openList();
  await find('tang');
  // Waits for the search result, so that the boxes ticked below belong to it and not to the first
  // list.
  await expect.element(card('唐晓峰')).toBeVisible();
  await button('批量操作').click();
  for (const name of ['唐晓峰', '唐志远']) await page.getByRole('checkbox', { name: `选择 ${name}` }).click();
  await button('批量操作 ▾').click();
  await button('批量删除').click();
  await confirm('批量删除');
  await expect.element(card('唐晓峰')).not.toBeInTheDocument();

  await button('回收站').click();
  const bin = dialog('用户回收站');
  const row = (name: string) => bin.getByRole('listitem', { name });
  await button('彻底删除', row('唐志远')).click();
  await expect.element(page.getByText('确定彻底删除用户「唐志远」？该操作不可恢复！')).toBeVisible();
  await confirm('彻底删除');
  await expect.element(row('唐志远')).not.toBeInTheDocument();
  // Select all and then none: nothing may stay selected, so that the restore below covers just the
  // one ticked by hand.
  await button('全选', bin).click();
  await button('取消全选', bin).click();
  await row('唐晓峰').getByRole('checkbox').click();
  await button('批量还原', bin).click();
  await confirm('还原用户');
  await expect.element(row('唐晓峰')).not.toBeInTheDocument();
  // More than one control in the bin is called 关闭; the last one is used.
  await button('关闭', bin).last().click();
  // The search for "tang" still applies, so the restored user is back in the list, and the one
  // deleted for good is not.
  await expect.element(card('唐晓峰')).toBeVisible();
  await expect.element(card('唐志远')).not.toBeInTheDocument();
});

test('list and export ask for the same: the search box before the drawer, the department until it is cleared', async () => {
  await openList();
  await button('部门 全部部门').click();
  await page.getByRole('option', { name: '维阔华东运营部' }).click();
  await button('确定', dialog('筛选部门')).click();
  await button('筛选').click();
  // Reset must clear this value, and the drawer stays open for the next ones.
  await fill(dialog('筛选用户'), { 用户账号: 'owner' });
  await button('重置', dialog('筛选用户')).click();
  await fill(dialog('筛选用户'), { 用户账号: 'weak', 手机号码: '139' });
  await button('确定', dialog('筛选用户')).click();
  await expect.element(card('王梓涵')).toBeVisible();
  // The drawer still holds "weak" as the account. The search box takes its place, while the
  // drawer's phone number stays in force.
  await find('clerk');
  await expect.element(card('陈思远')).toBeVisible();
  // Typed, but never searched for.
  await page.getByRole('searchbox').fill('nobody');
  await button('导出').click();
  await confirm('导出用户');
  // Either message counts as a finished export.
  await expect.element(page.getByText(/导出文件已生成|文件已下载/)).toBeVisible();
  const [file] = await requests(`${root}/exportXls`);
  // The account comes from the search box as *clerk*, not from the drawer and not from "nobody",
  // which was never searched for. The phone number comes from the drawer and the code from the
  // chosen department.
  const asked = { column: 'createTime', order: 'desc', username: '*clerk*', phone: '139', orgCode: 'A01A02' };
  expect(file!.query).toEqual({ ...asked, pageNo: '1', pageSize: '10000' });

  // Once the box is emptied and the rest cleared, the list asks with nothing but its order and
  // paging.
  await page.getByRole('searchbox').fill('');
  await button('清空').click();
  // The request follows the tap with some delay, so the comparison is repeated until it holds.
  await vi.waitFor(async () => {
    expect((await requests(`${root}/list`)).at(-1)!.query).toEqual({ column: 'createTime', order: 'desc', pageNo: '1', pageSize: '20' });
  });
});

test('a spreadsheet brings users; one that is refused stays chosen, and after a lost reply the list tells', async () => {
  await openList();
  await button('导入').click();
  const form = dialog('导入用户');
  const sheet = (account: string, workNo = 'G9100', name = '表中人') =>
    new File([`用户账号,用户姓名,工号\n${account},${name},${workNo}`], '用户.xls');
  await button('选择', form).click();
  await answerFileChooser(sheet('clerk'));
  await button('开始导入', form).click();
  await expect.element(page.getByText('第 2 行：账号、工号、手机号或邮箱已存在')).toBeVisible();
  await expect.element(form.getByText('用户.xls')).toBeVisible();
  // The button is called 重选 as long as a file is chosen, so the refused one is still there to be
  // replaced.
  await button('重选', form).click();
  await answerFileChooser(sheet('biaozhong'));
  await button('开始导入', form).click();
  await expect.element(card('表中人')).toBeVisible();

  // It was done, though nobody said so.
  await button('导入').click();
  await button('选择', form).click();
  await answerFileChooser(sheet('shisheng', 'G9101', '失声人'));
  await nextRequest({ path: `${root}/importExcel`, abort: 'afterwards' });
  await button('开始导入', form).click();
  await expect.element(page.getByText('导入失败')).toBeVisible();
  // The form stays open after the failure. Once it is left, the list must show the user who was
  // added without a reply.
  await button('取消', form).click();
  await expect.element(card('失声人')).toBeVisible();
});

test('a reset without changes sets the usual password', async () => {
  await openList('clerk');
  await button('重置密码', card('陈思远')).click();
  const form = dialog('重置密码');
  // Only the repetition is changed; the first field keeps the password it was opened with.
  await form.getByLabelText('确认密码').fill('other');
  await button('确定', form).click();
  await expect.element(page.getByText('两次输入的密码不一致')).toBeVisible();
  // The first field is never typed into, so this passes only if it already holds the same
  // password.
  await form.getByLabelText('确认密码').fill('907284');
  // Two taps, but one password change may be sent.
  await button('确定', form).dblClick();
  await expect.element(form).not.toBeInTheDocument();
  expect(await requests(`${root}/changePassword`)).toHaveLength(1);
});
