/*
 * Drives the department list and the dialogs opened from it: search, export, adding, editing,
 * renewal, permissions, quota, keys, import and deletion. Many tests cut off or hold back one
 * reply, act again as a user would, and then read the requests that went out, to see that nothing
 * is sent twice and no newer data is overwritten by older. open() starts from a list narrowed to
 * one name, and openTree() goes on through the edit dialog to the permission tree.
 */
import { expect, test, vi } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { saveDepart } from '@/api/departments';
import { nextRequest, openApp, requests } from '../../../test/app';
import { answerFileChooser } from '../../../test/files';
import { holdReply } from '../../../test/hold';
import { departBody, departForm } from './departList/depart-form';

const depart = '/sys/sysDepart';
/**
 * The helpers need only getByRole, so they can search the whole page as well as a single card or
 * dialog.
 */
type Place = Pick<Locator, 'getByRole'>;
/**
 * The exact match is needed because names contain one another: '保存' would also find '保存权限'.
 */
const button = (name: string, within: Place = page) => within.getByRole('button', { name, exact: true });
const card = (name: string) => page.getByRole('article', { name, exact: true });
const dialog = (name: string) => page.getByRole('dialog', { name, exact: true });
const field = (name: string, within: Place) => within.getByRole('textbox', { name, exact: true });
const confirm = () => page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click();
const bodies = async (path: string) => (await requests(path)).map(({ body }) => body as Record<string, unknown>);

/**
 * A locator looks its element up anew at each use, so these can be made before the app is open and
 * stay valid when the list reloads.
 */
const own = card('维阔华东运营部');
const group = card('维阔供应链集团');

/**
 * 报单部 doesn't contain the search term, so its disappearance shows that the filtered list has
 * replaced the first one. Without that wait a test could act on a card that is about to be
 * replaced.
 */
async function search(name: string): Promise<void> {
  await page.getByRole('searchbox').fill(name);
  await button('查询').click();
  await expect.element(card('报单部')).not.toBeInTheDocument();
}

async function open(): Promise<void> {
  await openApp('/pages/mine/departList', { as: 'owner' });
  await search('维阔');
}

test('the search box comes before the name in the drawer; the export takes what the list shows', async () => {
  await openApp('/pages/mine/departList', { as: 'owner' });
  await button('筛选').click();
  await field('部门名称', dialog('筛选部门')).fill('贸易');
  await field('域名', dialog('筛选部门')).fill(' partner ');
  await button('确定', dialog('筛选部门')).click();
  // The drawer still holds 贸易 as the name. The search box has to replace it, while the domain from
  // the drawer stays in force.
  await page.getByRole('searchbox').fill('启航');
  await button('查询').click();
  await expect.element(page.getByRole('article')).toHaveLength(2);
  const queries = (await requests(`${depart}/list`)).map(({ query }) => query);
  // The first request is the one from opening the page, before any filter, so it is left out.
  // Names go out between asterisks, and the domain without its blanks.
  expect(queries.slice(1).map(({ departName, domain }) => [departName, domain])).toEqual([
    ['*贸易*', 'partner'],
    ['*启航*', 'partner'],
  ]);

  // Stubbed so that no click on a link starts a download in the test browser.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => undefined);
  // Typed but not searched for, so the export must still ask for 启航, the name behind the list on
  // show.
  await page.getByRole('searchbox').fill('还没有查询');
  await button('导出').click();
  await confirm();
  await expect.element(page.getByText(/导出文件已生成|文件已下载/)).toBeVisible();
  expect((await requests(`${depart}/exportXls`))[0]!.query).toEqual({
    pageNo: '1',
    pageSize: '10000',
    column: 'expireTime',
    order: 'desc',
    departName: '*启航*',
    domain: 'partner',
  });
});

test('a new company is sent once, however often "保存" is tapped', async () => {
  await open();
  await button('添加部门').click();
  const form = dialog('添加部门');
  await button('保存', form).click();
  await expect.element(page.getByText('请输入机构名称', { exact: true })).toBeVisible();
  await field('机构名称', form).fill(' 维阔北方公司 ');
  await button('保存', form).dblClick();
  await expect.element(card('维阔北方公司')).toBeVisible();
  const sent = await bodies(`${depart}/add`);
  // The array has exactly one element, so a second request from the double click would fail here
  // as well. The name goes out without the blanks around it.
  expect(sent).toEqual([expect.objectContaining({ departName: '维阔北方公司', orgCategory: '1', departOrder: 0, parentId: '', expireTime: null })]);
  expect(sent[0]).not.toHaveProperty('id');
});

test('a new company whose reply was lost is not added again unasked', async () => {
  await open();
  await button('添加部门').click();
  const form = dialog('添加部门');
  await field('机构名称', form).fill('维阔北方公司');
  // The department is created and only the reply is lost, so the form can't tell whether the save
  // worked.
  await nextRequest({ path: `${depart}/add`, abort: 'afterwards' });
  await button('保存', form).click();
  await expect.element(page.getByText('请求失败')).toBeVisible();
  await button('保存', form).click();
  // The second save finds the name in the list and asks first. Cancelling sends nothing, which
  // leaves a single add request at the end.
  await expect.element(page.getByText(/「维阔北方公司」已在列表中/)).toBeVisible();
  await button('取消', page.getByRole('alertdialog')).click();
  await button('取消', form).click();
  await expect.element(card('维阔北方公司')).toBeVisible();
  expect(await requests(`${depart}/add`)).toHaveLength(1);
});

test('a department is never offered itself or what hangs below it as its parent', async () => {
  await open();
  await button('编辑', card('维阔华南运营部')).click();
  // A slip there would move it to the top.
  await expect.element(button('清空 上级部门')).not.toBeInTheDocument();
  await button('上级部门 维阔供应链集团').click();
  const parents = dialog('选择上级部门').getByRole('option');
  // elements() reads what is there at that moment without waiting, so the options must have loaded
  // first.
  await expect.element(parents.getByText('A01A02', { exact: true })).toBeVisible();
  const codes = parents.elements().map((option) => option.querySelector('small')?.textContent);
  // A01A03 is the department being edited and is the one missing here. A01A04A01 shows that
  // children of its siblings remain on offer.
  expect(codes.filter((code) => code?.startsWith('A01'))).toEqual(['A01', 'A01A01', 'A01A02', 'A01A04', 'A01A04A01']);
  await button('设为顶级', dialog('选择上级部门')).click();
  await button('保存', dialog('编辑部门')).click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  // Becoming a top department is sent as an empty parentId; the request still carries the old
  // orgCode.
  expect(await bodies(`${depart}/edit`)).toEqual([expect.objectContaining({ parentId: '', orgCode: 'A01A03' })]);
});

test('a renewal is not lost to an edit that begins before the list has come anew', async () => {
  await open();
  // The reloads after the renewal fail, so the edit begins while the server's new list is still
  // missing.
  await nextRequest({ path: `${depart}/list`, query: { pageSize: '20' }, status: 500, times: 5 });
  await button('续费', own).click();
  await page.getByRole('radio', { name: '半年' }).click();
  await button('确认续费').dblClick();
  await expect.element(dialog('部门续费')).not.toBeInTheDocument();
  await button('编辑', own).click();
  await field('备注', dialog('编辑部门')).fill('已续费');
  await button('保存', dialog('编辑部门')).click();
  await expect.element(dialog('编辑部门')).not.toBeInTheDocument();
  const [renewed, edited, ...more] = await bodies(`${depart}/edit`);
  expect(more).toEqual([]);
  // The edit has to repeat everything that the renewal sent, the new expiry date included, and
  // differ in the memo alone. An edit built from the old card would set the date back.
  expect(edited).toEqual({ ...renewed, memo: '已续费' });
});

test('a renewal whose reply was lost is not undone by an edit over the old list', async () => {
  await open();
  await button('续费', own).click();
  await nextRequest({ path: `${depart}/edit`, abort: 'afterwards' });
  await button('确认续费').click();
  await expect.element(page.getByText('请求失败')).toBeVisible();
  // The reload fails too, so the page still shows the old date although the server has the new
  // one.
  await nextRequest({ path: `${depart}/list`, status: 500 });
  await button('取消', dialog('部门续费')).click();
  await button('编辑', own).click();
  // While the list is known to be out of date, the edit is refused with a notice in place of the
  // dialog.
  await expect.element(page.getByText('列表加载中，请稍候')).toBeVisible();
  await expect.element(dialog('编辑部门')).not.toBeInTheDocument();
  // The moment at which the fresh list arrives isn't known, so the click itself is repeated until
  // the dialog opens.
  await vi.waitFor(async () => {
    await button('编辑', own).click();
    await expect.element(dialog('编辑部门')).toBeVisible();
  });
  await button('保存', dialog('编辑部门')).click();
  await expect.element(dialog('编辑部门')).not.toBeInTheDocument();
  const [renewed, edited] = await bodies(`${depart}/edit`);
  // No reply ever told the page about the new date; it can only come from the list loaded
  // afterwards.
  expect(edited!.expireTime).toBe(renewed!.expireTime);
});

const rights = '/sys/permission';
const tree = dialog('部门权限配置');
const box = (name: string) => tree.getByRole('checkbox', { name, exact: true });

/**
 * The edit dialog stays open below the tree, so tests can reopen the tree or save the department
 * after it has closed.
 */
async function openTree(of: Locator): Promise<void> {
  await button('编辑', of).click();
  await page.getByRole('button', { name: /^部门权限/ }).click();
}

test('permissions are never saved over a tree that did not load', async () => {
  await open();
  await nextRequest({ path: '/sys/role/queryTreeList', body: { success: false, message: '繁忙' } });
  await openTree(own);
  await expect.element(tree.getByText('加载权限失败')).toBeVisible();
  // force skips the check whether the button can be clicked, so the click is tried even on a
  // disabled one. Neither this nor the next may lead to a save request.
  await button('全部勾选', tree).click({ force: true });
  await button('保存权限', tree).click({ force: true });
  await button('重试', tree).click();
  await expect.element(box('首页')).toBeChecked();
  expect(await requests(`${rights}/saveDepartPermission`)).toEqual([]);

  await button('合并所有', tree).click();
  await box('官网产品').click();
  await button('保存权限', tree).dblClick();
  await expect.element(tree).not.toBeInTheDocument();
  const saves = await bodies(`${rights}/saveDepartPermission`);
  // The request carries the ids before and after the change as comma-separated text. Compared as
  // sets, exactly one id is gone and none has been added, so unticking one box withdrew one right.
  const [before, after] = [saves[0]!.lastpermissionIds, saves[0]!.permissionIds].map((ids) => new Set(String(ids).split(',')));
  expect(saves).toHaveLength(1);
  expect([...before!].filter((id) => !after!.has(id))).toHaveLength(1);
  expect([...after!].filter((id) => !before!.has(id))).toEqual([]);

  // Opening the tree again reads the rights back, which shows that the change was stored.
  await page.getByRole('button', { name: /^部门权限/ }).click();
  await expect.element(box('首页')).toBeChecked();
  await button('合并所有', tree).click();
  await expect.element(box('官网产品')).not.toBeChecked();

  // The server obeys at once.
  await box('部门管理').click();
  // With 部门管理 withdrawn, the very next save of the department is refused.
  await button('保存权限', tree).click();
  await expect.element(tree).not.toBeInTheDocument();
  await button('保存', dialog('编辑部门')).click();
  await expect.element(page.getByText('没有权限，请联系管理员授权')).toBeVisible();
});

test('after a save without a reply the next one gives back what that one withdrew', async () => {
  await open();
  await openTree(own);
  await expect.element(box('首页')).toBeChecked();
  await button('合并所有', tree).click();
  await box('官网产品').click();
  // The server withdraws the right, but the page doesn't learn of it and stays open with the box
  // unticked.
  await nextRequest({ path: `${rights}/saveDepartPermission`, abort: 'afterwards' });
  await button('保存权限', tree).click();
  await expect.element(page.getByText('请求失败')).toBeVisible();
  // Ticked again, the tree equals what was first loaded, yet the server no longer has this right.
  // The next save must still give it back, as the reopened tree shows.
  await box('官网产品').click();
  await button('保存权限', tree).click();
  await expect.element(tree).not.toBeInTheDocument();
  await page.getByRole('button', { name: /^部门权限/ }).click();
  await expect.element(box('首页')).toBeChecked();
  await button('合并所有', tree).click();
  await expect.element(box('官网产品')).toBeChecked();
});

test('permissions that arrive late for one department are not saved for another', async () => {
  await open();
  await nextRequest({ path: `${rights}/queryDepartPermission`, body: { success: true, result: ['foreign'] } });
  // Holds back the reply to the first query, the one for the group, which would bring the id
  // 'foreign'.
  const late = holdReply(`${rights}/queryDepartPermission`);
  await openTree(group);
  await button('关闭', tree).click();
  await button('关闭', dialog('编辑部门')).click();
  await openTree(own);
  await expect.element(box('首页')).toBeChecked();
  // Released only when the other department's tree is on show, which is when a late reply could do
  // harm.
  await late.release();
  await button('保存权限', tree).click();
  await expect.element(tree).not.toBeInTheDocument();
  const [saved] = await bodies(`${rights}/saveDepartPermission`);
  // The id of the department opened last. Neither it nor the list of former rights may come from
  // the late reply.
  expect(saved!.departId).toBe('1760000000000000100');
  expect(saved!.lastpermissionIds).not.toContain('foreign');
});

test('a top-up whose reply was lost is not sent again unasked', async () => {
  const path = '/quenta/qntDepartFeature/rechargeAiAuditQuota';
  await open();
  await button('AI额度充值', own).click();
  const quota = dialog('AI审核额度充值');
  await expect.element(quota.getByText('11520 次')).toBeVisible();
  await button('确认充值', quota).click();
  await expect.element(page.getByText('请输入充值额度（大于0）')).toBeVisible();
  await nextRequest({ path, abort: 'afterwards' });
  await field('充值额度', quota).fill('500');
  // The total was 12000, so 500 more make 12500; of that total 11520 were left before the top-up.
  await expect.element(quota.getByText('充值后总额度将变为 12500 次')).toBeVisible();
  await button('确认充值', quota).dblClick();
  // It had arrived.
  await expect.element(quota.getByText('12500 次', { exact: true })).toBeVisible();
  await button('确认充值', quota).click();
  // The lost reply makes the dialog ask before it sends again, so the one request below is the
  // first.
  await expect.element(page.getByText(/上次充值没有收到结果/)).toBeVisible();
  expect(await bodies(path)).toEqual([{ sysOrgCode: 'A01A02', rechargeQuota: 500 }]);
});

test('beside a top-up that was left under way there is no second one from the old quota', async () => {
  await open();
  await button('AI额度充值', own).click();
  const quota = dialog('AI审核额度充值');
  await field('充值额度', quota).fill('500');
  const reply = holdReply('/quenta/qntDepartFeature/rechargeAiAuditQuota');
  await button('确认充值', quota).click();
  // Waits until the request has reached the server; closing the dialog earlier wouldn't show that
  // a top-up is under way.
  await reply.arrived;
  await button('取消', quota).click();
  await button('AI额度充值', own).click();
  // The dialog doesn't open while the top-up is running, since it would calculate with the old
  // quota.
  await expect.element(page.getByText('正在保存，请稍候')).toBeVisible();
  await reply.release();
  await expect.element(page.getByText('正在保存，请稍候')).not.toBeInTheDocument();
  await button('AI额度充值', own).click();
  // 11520 + 500 = 12020, so the reopened dialog shows the new quota.
  await expect.element(quota.getByText('12020 次', { exact: true })).toBeVisible();
});

test('the secret of a key is copied, but never shown', async () => {
  await open();
  await button('密钥管理', own).click();
  const keys = dialog('密钥管理');
  await button('生成密钥', keys).click();
  await field('密钥名称', dialog('生成密钥')).fill('收银');
  // The key is made, but the page gets no reply. Another save under the same name therefore has to
  // ask first, and cancelling leaves one request.
  await nextRequest({ path: '/sys/velquoApiKey/generate', abort: 'afterwards' });
  await button('保存', dialog('生成密钥')).dblClick();
  await expect.element(page.getByText('请求失败')).toBeVisible();
  // It is there.
  await button('保存', dialog('生成密钥')).click();
  await expect.element(page.getByText(/密钥「收银」已在列表中/)).toBeVisible();
  await button('取消', page.getByRole('alertdialog')).click();
  await button('取消', dialog('生成密钥')).click();
  const key = keys.getByRole('article', { name: '收银' });
  await button('复制密钥', key).click();
  await expect.element(page.getByText('已复制')).toBeVisible();
  const secret = await navigator.clipboard.readText();
  expect(secret).toMatch(/^[0-9a-f]{40}$/);
  // The markup of the whole document is searched, so a secret in an attribute would be found as
  // well as one in the text.
  expect(document.documentElement.outerHTML).not.toContain(secret);
  expect(await requests('/sys/velquoApiKey/generate')).toHaveLength(1);

  await button('启用', key).click();
  await expect.element(button('禁用', key)).toBeVisible();
});

test('what an import without a reply may have brought is shown', async () => {
  await open();
  await button('导入').click();
  const form = dialog('导入部门');
  await form.getByText('点击选择文件').click();
  // The file has a header and one row, whose empty first column leaves the new department without
  // a code.
  await answerFileChooser(new File(['机构编码,机构名称\n,维阔新部'], '部门.xls'));
  await nextRequest({ path: `${depart}/importExcel`, abort: 'afterwards' });
  await button('开始导入', form).click();
  await expect.element(page.getByText('导入失败')).toBeVisible();
  // The import was reported as failed, so the card can appear only if the list is loaded again.
  await button('取消', form).click();
  await expect.element(card('维阔新部')).toBeVisible();
});

test('selected departments are deleted once the user has confirmed how many; a refusal keeps them selected', async () => {
  await openApp('/pages/mine/departList', { as: 'owner' });
  // Created directly through the API before the search, so that the list loaded by the search
  // contains both.
  for (const departName of ['维阔一部', '维阔二部']) await saveDepart(departBody({ ...departForm(), departName }));
  await search('维阔');
  await button('批量删除').click();
  // In selection mode the cards have no edit button; its return at the end shows that the mode was
  // left.
  await expect.element(button('编辑', own)).not.toBeInTheDocument();
  const bar = page.getByRole('region', { name: '已选项' });
  await button('批量删除', bar).click();
  await expect.element(page.getByText('请先选择部门')).toBeVisible();

  const tick = (one: Locator) => one.getByRole('checkbox').click();
  // The number in the question is fixed at 2, so both calls need exactly two departments selected.
  const remove = async () => {
    await button('批量删除', bar).click();
    await expect.element(page.getByText('确定删除选中的 2 个部门（含子节点数据）？')).toBeVisible();
    await confirm();
  };
  // People work there.
  await tick(own);
  await tick(card('维阔一部'));
  await remove();
  await expect.element(page.getByText('部门或其下级还有在用的账号，不能删除')).toBeVisible();
  // 维阔一部 is not ticked again. The count of 2 in the next question holds only because the refused
  // deletion kept it selected.
  await tick(own);
  await tick(card('维阔二部'));
  await remove();
  await expect.element(card('维阔二部')).not.toBeInTheDocument();
  await expect.element(card('维阔一部')).not.toBeInTheDocument();
  await expect.element(button('编辑', own)).toBeVisible();
});
