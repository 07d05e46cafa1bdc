/*
 * Runs the department settings page in a browser and compares what the user sees with what is sent
 * to the edit path. The small helpers open the page, choose a tab and collect the saved bodies.
 * Where a test needs special settings or a failed load, nextRequest replaces the reply before the
 * page asks for it. The last test starts at the product tab and follows a change of the department
 * back to tabs that were already open.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { today } from '@/utils/format';
import { apiGet } from '@/utils/request';
import { navigateTo, switchTab } from '@/platform/pages';
import { nextRequest, openApp, requests } from '../../../test/app';
import { openProducts, own, productTab } from '../../../test/products';

const root = '/quenta/qntDepartFeature';
const open = (as = 'owner') => openApp('/pages/mine/departFeature', { as });
const tab = (name: string) => page.getByRole('radio', { name, exact: true });
const save = page.getByRole('button', { name: '保存', exact: true });
/**
 * Collects the bodies of the edit requests, so a surplus save shows up as a further entry.
 */
const saved = async () => (await requests(`${root}/edit`)).map(({ body }) => body as Record<string, unknown>);

test('settings are saved once, in the server’s own mixture of numbers and booleans, and stay', async () => {
  await open();
  await tab('返款规则').click();
  await page.getByRole('textbox', { name: '第 1 条 天数' }).fill('5');
  await page.getByRole('button', { name: '删除第 2 条' }).click();
  await tab('报单设置').click();
  await page.getByRole('switch', { name: '支持上传多图' }).click();
  await page.getByRole('switch', { name: '暂停下级推单' }).click();
  await page.getByRole('switch', { name: '生成小程序链接' }).click();
  // The second click must not send anything, which is why `more` has to be empty below.
  await save.dblClick();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  const [body, ...more] = await saved();
  expect(more).toEqual([]);
  // Each value has the form that the server expects: 1 for hasMultipleImg, true for
  // hasStopJuniorPush, and 2 for reportLinkType, whose switch goes between 1 and 2. The days stay
  // the text '5' as typed.
  expect(body).toMatchObject({
    sysOrgCode: 'A01A02',
    refundRules: [{ id: '1', limitPrice: '500', dayNumber: '5' }],
    hasMultipleImg: 1,
    hasStopJuniorPush: true,
    reportLinkType: 2,
    autoPushOrder: false,
    hasReceiveOrderNotify: 1,
  });
  // This field decides whether the notification card shows; it is not sent back.
  expect(body).not.toHaveProperty('wechatBindModule');
  // What the page doesn't edit is still there.
  expect((await apiGet(`${root}/getDepartFeatureData`)).result).toMatchObject({ warehouseMatchRule: 1, hasMultipleImg: 1 });
});

test('what is turned on starts today, not at a former start; turned off by mistake and on again it keeps its own', async () => {
  await openApp('/pages/tabbar/mine', { as: 'owner' });
  const january = '2026-01-05 00:00:00';
  const result = { sysOrgCode: 'A01A02', autoPushOrder: false, pushOrderMinTime: january, autoRefundOrder: true, refundOrderMinTime: january };
  // Both switches come with a start in January, but only the refund one is on. That difference
  // decides which start may survive.
  await nextRequest({ path: `${root}/getDepartFeatureData`, body: { success: true, result }, times: 2 });
  await page.getByRole('button', { name: /个性化设置/ }).click();
  await tab('自动化设置').click();
  await page.getByRole('switch', { name: '自动推单' }).click();
  // Off and on again: the refund start must still be January after these two taps, whereas the
  // single tap above has to give today.
  await page.getByRole('switch', { name: '自动申请返款' }).click();
  await page.getByRole('switch', { name: '自动申请返款' }).click();
  await save.click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  expect(await saved()).toMatchObject([{ autoPushOrder: true, pushOrderMinTime: `${today()} 00:00:00`, autoRefundOrder: true, refundOrderMinTime: january }]);
});

test('a double tap deletes one rule, not the one that moves up as well', async () => {
  await open();
  await tab('返款规则').click();
  // After the first click the second rule moves up under the pointer. Its amount is 3000, so
  // finding that in row 1 shows that only the rule above it went.
  await page.getByRole('button', { name: '删除第 1 条' }).dblClick();
  await expect.element(page.getByRole('textbox', { name: '第 1 条 金额' })).toHaveValue('3000');
});

test.each([
  ['are refused', { success: false, message: '' }],
  ['come as something else', { success: true, result: [{ id: 1 }] }],
])('nothing is saved over settings that %s', async (_, body) => {
  await openApp('/pages/tabbar/mine', { as: 'owner' });
  await nextRequest({ path: `${root}/getDepartFeatureData`, body });
  // The page is entered by its button, so that the prepared reply is in place before the settings
  // are requested.
  await page.getByRole('button', { name: /个性化设置/ }).click();
  await expect.element(page.getByText('设置加载失败')).toBeVisible();
  // With no save button, an empty form can't overwrite the settings that failed to load.
  await expect.element(save).not.toBeInTheDocument();
  await page.getByRole('button', { name: '重试' }).click();
  await expect.element(save).toBeVisible();
});

test('the text for customers shows its look, and nothing in it acts', async () => {
  await open();
  await tab('图片与说明').click();
  await expect.element(page.getByText('7 天')).toHaveStyle({ color: 'rgb(196, 50, 50)' });
  await page.getByRole('button', { name: '编辑' }).click();
  await page
    .getByRole('textbox', { name: '返款说明' })
    .fill('<p onclick="document.title=1" style="position:fixed;font-weight:700">新规则</p><script>document.title = 2</script><img src="x" onerror="document.title=3">');
  await page.getByRole('button', { name: '预览' }).click();
  const text = page.getByText('新规则');
  // The weight is kept and the position dropped: static is what CSS gives an element without a
  // position.
  await expect.element(text).toHaveStyle({ fontWeight: '700', position: 'static' });
  // The parent is searched because the script and the picture would stand beside the paragraph,
  // not inside it.
  expect(text.element().parentElement!.innerHTML).not.toMatch(/script|onclick|onerror/);
});

test('product tab and menus follow what the department has saved, without being opened anew', async () => {
  await openProducts();
  // Waits for the notice before reading the clipboard, so that the link has been written by then.
  // It runs once before the change and once after it.
  const copiedLink = async () => {
    switchTab(productTab);
    await own.card.getByRole('button', { name: '链接', exact: true }).click();
    await expect.element(page.getByText('链接已复制')).toBeVisible();
    return navigator.clipboard.readText();
  };
  expect(await copiedLink()).toMatch(/^https:\/\/baodan\.velquo\.example\//);

  switchTab('/pages/tabbar/mine');
  const tool = page.getByRole('button', { name: /^通知管理/ });
  await expect.element(tool).toBeVisible();
  navigateTo('/pages/mine/departList');
  await page.getByRole('article', { name: '维阔华东运营部', exact: true }).getByRole('button', { name: '编辑' }).click();
  // Line breaks, a full-width semicolon, a scheme and a trailing slash all have to be coped with.
  // The first entry, new.velquo.example, is the one that the copied link must use at the end.
  await page.getByRole('textbox', { name: '域名', exact: true }).fill('\nhttps://new.velquo.example/；baodan.velquo.example\nbd2.velquo.example');
  await page.getByRole('button', { name: /^部门权限/ }).click();
  const rights = page.getByRole('dialog', { name: '部门权限配置' });
  await rights.getByRole('button', { name: '合并所有' }).click();
  await rights.getByRole('checkbox', { name: '通知管理', exact: true }).click();
  await rights.getByRole('button', { name: '保存权限' }).click();
  await expect.element(rights).not.toBeInTheDocument();
  // The rights were saved by their own button; the domain goes out only with this one.
  await save.click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  switchTab('/pages/tabbar/mine');
  await expect.element(tool).not.toBeInTheDocument();
  expect(await copiedLink()).toMatch(/^https:\/\/new\.velquo\.example\//);
});
