/** The product form as its user sees it; its rules are tested beside them. */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { listProductBuyLinks } from '@/api/product';
import { recordsOf } from '@/utils/records';
import { apiPost } from '@/utils/request';
import { freshPhone, nextRequest, openApp, requests, signIn, startAt } from '../../../test/app';
import { holdChanges, tap } from '../../../test/finger';
import { holdReply } from '../../../test/hold';
import { fromUpstream, openProducts, own, sent } from '../../../test/products';

/**
 * The parts of the form are switched by radio buttons. A test has to switch to the right one
 * before it looks for a field there.
 */
const section = (name: string) => page.getByRole('radio', { name, exact: true }).click();
/**
 * Locators search anew at each use, so these constants also serve for elements that appear later.
 * The exact name keeps this one from matching 确认保存 in the dialog.
 */
const save = page.getByRole('button', { name: '保存', exact: true });
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
const dialog = page.getByRole('dialog');
/**
 * The name has to match in full, so a button that carries a count is asked for with it, as in
 * '确定（2）'.
 */
const confirm = (name = '确定') => dialog.getByRole('button', { name, exact: true }).click();

test('a changed product is saved once, asks about its orders, and the list shows it where it was', async () => {
  await openProducts();
  const cards = page.getByRole('article');
  await expect.element(cards).toHaveLength(20);
  // Bringing the twentieth card into view loads the next 20. The list then holds 40, which tells
  // later whether saving has thrown it back to its first page.
  cards.nth(19).element().scrollIntoView();
  await expect.element(cards).toHaveLength(40);
  await own.card.getByRole('button', { name: '编辑', exact: true }).click();
  await field('产品名').fill('联想小新 Pro 16 学生版');
  await section('返款');
  await field('默认折扣').fill('0.9');
  // The reply is held until the double click is over, so the second click falls into a save that
  // is still under way.
  const reply = holdReply('/quenta/qntProduct/edit');
  await save.click();
  await expect.element(dialog).toHaveTextContent('同步修改订单折扣');
  // Agrees to change the discount of existing orders too, which is sent as hasUpdateDiscount '1'.
  await dialog.getByRole('switch').click();
  await dialog.getByRole('button', { name: '确认保存' }).dblClick();
  await reply.release();

  await expect.element(page.getByRole('article', { name: '联想小新 Pro 16 学生版' })).toBeVisible();
  // Still 40 cards: the list was kept with its second page instead of being loaded from the start.
  expect(cards.elements()).toHaveLength(40);
  // toMatchObject compares the length of arrays as well, so a second request from the double click
  // would fail here.
  expect(await sent('edit')).toMatchObject([{ id: String(own.id), name: '联想小新 Pro 16 学生版', discount: 0.9, hasUpdateDiscount: '1' }]);
});

test('a new product: the first fault is shown where it is, then it is added with what its dialogs gave', async () => {
  await openApp('/pages/product/form', { as: 'owner' });
  // Nothing is filled in yet, so the missing name is the first fault to be told.
  await save.click();
  await expect.element(page.getByText('请输入产品名', { exact: true })).toBeVisible();
  await field('产品名').fill('西湖龙井 250g');
  await page.getByRole('button', { name: /^项目/ }).click();
  await page.getByRole('option').first().click();

  await page.getByRole('button', { name: /^购买链接/ }).click();
  await dialog.getByRole('button', { name: '+ 添加链接' }).click();
  await dialog.getByRole('textbox', { name: '链接名' }).fill('淘宝');
  await dialog.getByRole('textbox', { name: '链接内容' }).fill('https://tea.example/1');
  await confirm();
  // This product is not stored yet, so its links are only counted here. They travel with the
  // product itself, as JSON text in buyUrl.
  await expect.element(page.getByText('已配置 1 个')).toBeVisible();

  await section('额度规格');
  await page.getByRole('button', { name: '+ 添加规格' }).click();
  // Saving with the name of the specification left empty must point to that row by its number. Its
  // untouched limit is sent as 0 in the end.
  await save.click();
  await expect.element(page.getByText('第1个规格必须填写名称')).toBeVisible();
  await field('规格名称').fill('礼盒');

  await section('返款');
  await page.getByRole('button', { name: /^返款规则/ }).click();
  await dialog.getByRole('button', { name: '+ 添加规则' }).click();
  await dialog.getByRole('textbox', { name: '第 1 条 金额' }).fill('500');
  await dialog.getByRole('textbox', { name: '第 1 条 天数' }).fill('7');
  await confirm();

  await section('显示');
  await page.getByText('白名单可见', { exact: true }).click();
  await page.getByRole('button', { name: /^白名单用户 / }).click();
  await page.getByRole('option').nth(0).click();
  await page.getByRole('option').nth(1).click();
  await confirm('确定（2）');

  await save.click();
  // The request goes out some time after the click, so the check is repeated until it is there.
  await vi.waitFor(async () => expect(await sent('add')).toHaveLength(1));
  // The amounts and days of the rules stay the strings that were typed. The two chosen users
  // become one text of two ids with a comma between them.
  expect((await sent('add'))[0]).toMatchObject({
    name: '西湖龙井 250g',
    buyUrl: JSON.stringify([{ name: '淘宝', url: 'https://tea.example/1' }]),
    skuList: [{ skuName: '礼盒', limitCount: 0 }],
    refundRules: [{ limitPrice: '500', dayNumber: '7' }],
    visibleRange: 2,
    whiteUserList: expect.stringMatching(/^\d+,\d+$/) as string,
  });
});

test('what was cancelled in a dialog leaves the form as it was; links of a stored product are saved at once', async () => {
  await openApp(`/pages/product/form?id=${own.id}`, { as: 'owner' });
  await page.getByRole('button', { name: /^购买链接/ }).click();
  await dialog.getByRole('button', { name: '+ 添加链接' }).click();
  await dialog.getByRole('textbox', { name: '链接名' }).last().fill('京东');
  await dialog.getByRole('button', { name: '取消' }).click();
  // Saving links begins by clearing the stored ones, so no call to clear means that the cancelled
  // dialog has touched nothing.
  expect(await requests('/quenta/qntProductBuyLink/clear')).toEqual([]);

  await page.getByRole('button', { name: /^购买链接/ }).click();
  await dialog.getByRole('button', { name: '+ 添加链接' }).click();
  // The product already has links and a new one is added at the end, hence the last textbox.
  await dialog.getByRole('textbox', { name: '链接名' }).last().fill('京东');
  await confirm();
  // Each link is added by a request of its own, and the new one comes last. The product itself has
  // not been saved at this point.
  await vi.waitFor(async () =>
    expect((await requests('/quenta/qntProductBuyLink/add')).at(-1)?.body).toMatchObject({ productId: String(own.id), linkName: '京东' }),
  );
});

test('texts, rules and profits stay as typed however their dialogs are left; a tap beside the last question saves nothing', async () => {
  // Clicks the element around the dialog directly, as a tap outside of its content would.
  const tapBeside = () => dialog.element().parentElement!.click();
  const cross = () => dialog.getByRole('button', { name: '关闭' }).click();
  await openApp(`/pages/product/form?id=${own.id}`, { as: 'owner' });

  await section('其他');
  await page.getByRole('button', { name: /^下单方案/ }).click();
  await dialog.getByRole('textbox').fill('先领券');
  tapBeside();
  await expect.element(dialog).not.toBeInTheDocument();

  await section('返款');
  await page.getByRole('button', { name: /^返款规则/ }).click();
  await dialog.getByRole('button', { name: '+ 添加规则' }).click();
  await dialog.getByRole('textbox', { name: '第 1 条 金额' }).fill('500');
  // The browser's way back closes the dialog and must leave the form open, since the test goes on
  // in it.
  history.back();
  await expect.element(dialog).not.toBeInTheDocument();

  await section('上级');
  await page.getByRole('button', { name: '分角色' }).click();
  await dialog.getByRole('textbox').first().fill('0.03');
  await cross();

  await section('显示');
  await page.getByText('白名单可见', { exact: true }).click();
  await page.getByRole('button', { name: /^白名单用户 / }).click();
  await page.getByRole('option').first().click();
  await confirm('确定（1）');
  await page.getByRole('button', { name: '白名单用户 已选 1 个' }).click();
  // Clearing the choice is not confirmed: the cross leaves the dialog, and the one user confirmed
  // before must still be sent. Here a selection differs from the typed texts, which are kept
  // without a confirmation.
  await dialog.getByRole('button', { name: '清空' }).click();
  await expect.element(dialog.getByRole('button', { name: '确定（0）' })).toBeVisible();
  await cross();

  await save.click();
  await expect.element(dialog).toHaveTextContent('同步修改上级返款折扣');
  // The question must survive this tap. Had it closed, the cross after it would find no button to
  // press.
  tapBeside();
  await cross();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(await sent('edit')).toEqual([]);
  // The dismissed question has to come again with the next save, and only its confirmation sends
  // the product.
  await save.click();
  await confirm('确认保存');
  await vi.waitFor(async () => expect(await sent('edit')).toHaveLength(1));
  // Each value was left in another way: the plan by a tap beside it, the rule by going back, the
  // profit by the cross. The pattern without a comma proves that exactly one user remained.
  expect((await sent('edit'))[0]).toMatchObject({
    planHtml: '先领券',
    refundRules: [{ limitPrice: '500' }],
    roleProfits: expect.arrayContaining([expect.objectContaining({ discount: '0.03' })]) as unknown,
    whiteUserList: expect.stringMatching(/^\d+$/) as string,
  });
});

test('a buy link that a colleague adds while the links are open stays, and none is lost when their saving fails at first', async () => {
  const links = '/quenta/qntProductBuyLink';
  await openApp(`/pages/product/form?id=${own.id}`, { as: 'owner' });
  await page.getByRole('button', { name: /^购买链接 已配置/ }).click();
  // Changes a link that exists, so that the dialog has something of its own to save.
  await dialog.getByRole('textbox', { name: '链接名' }).first().fill('京东自营');
  // Goes to the server past the form, while the dialog still shows the links from before. It has
  // to come ahead of the prepared failures, or it would use up one of them.
  await apiPost(`${links}/add`, { productId: own.id, linkName: '拼多多', buyLink: 'https://p.example/1', linkType: 1 });
  // Two links were there.
  await nextRequest({ path: `${links}/add`, status: 500, times: 3 });
  // Two links and the colleague's make three, and the three failures meet the adding of each.
  await confirm();
  await expect.element(page.getByText('保存链接失败')).toBeVisible();
  const stored = async () => recordsOf((await listProductBuyLinks(own.id)).result).map(({ linkName }) => linkName);
  // The old links were cleared before the adding failed, so the server has none now. The open
  // dialog is what still holds them, the colleague's included.
  expect(await stored()).toEqual([]);
  // The failures are used up, so the same button can now bring all three back.
  await confirm();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(await stored()).toHaveLength(3);
  expect(await stored()).toEqual(expect.arrayContaining(['京东自营', '拼多多']));
});

test('buy links keep their order, and those whose saving failed are read again: the field tells how many the server still has', async () => {
  await openApp(`/pages/product/form?id=${own.id}`, { as: 'owner' });
  await page.getByRole('button', { name: /^购买链接/ }).click();
  await dialog.getByRole('button', { name: '+ 添加链接' }).click();
  await dialog.getByRole('textbox', { name: '链接名' }).last().fill('京东');
  // Delays just the first of the adding requests. If the links were sent side by side, the later
  // ones would overtake it and their order would change.
  await nextRequest({ path: '/quenta/qntProductBuyLink/add', delay: 200 });
  await confirm();
  await expect.element(dialog).not.toBeInTheDocument();

  // More failures than there are links, so that none of them gets through.
  await nextRequest({ path: '/quenta/qntProductBuyLink/add', abort: true, times: 9 });
  // The two links from before and the new one make three.
  await page.getByRole('button', { name: '购买链接 已配置 3 个' }).click();
  await expect.element(dialog.getByRole('textbox', { name: '链接名' }).last()).toHaveValue('京东');
  await confirm();
  await expect.element(page.getByText('保存链接失败')).toBeVisible();
  await dialog.getByRole('button', { name: '取消' }).click();
  // Clearing worked and adding did not, so the server has no links left. Showing 3 here would mean
  // that the field had kept its old count.
  await expect.element(page.getByRole('button', { name: '购买链接 未配置' })).toBeVisible();
});

// The second case answers with a valid product that has another id than the one asked for, and the
// third with a success that holds no product. Both must count as failed loads.
test.each([
  ['did not load', { abort: true }],
  ['came as another one', { body: { success: true, result: { id: own.id, name: own.name } } }],
  ['came as a list', { body: { success: true, result: [] } }],
])('a product that %s can be asked for again, and nothing is saved meanwhile', async (_, fault) => {
  freshPhone();
  await signIn('owner');
  await nextRequest({ path: '/quenta/qntProduct/findById', ...fault });
  startAt(`/pages/product/form?id=${fromUpstream.id}`);
  await expect.element(page.getByText('产品加载失败')).toBeVisible();
  // Without the button nobody can save an empty or foreign form over the stored product.
  await expect.element(save).not.toBeInTheDocument();
  await page.getByRole('button', { name: '重试' }).click();
  await expect.element(field('产品名')).toHaveValue(fromUpstream.name);
});

test('what a tap by mistake changes comes back with the tap that takes it back, and the form tells which numbers have gone', async () => {
  await openApp(`/pages/product/form?id=${own.id}`, { as: 'owner' });
  await section('返款');
  await expect.element(field('代理')).toBeVisible();
  // Read before anything is switched, to be compared once the switch has been taken back.
  const agents = (field('代理').element() as HTMLInputElement).value;
  // Another way of calculating makes the old numbers meaningless: a discount of 0.92 is no fixed
  // amount. They are emptied on the screen but remembered.
  await page.getByRole('radio', { name: '固定金额', exact: true }).click();
  await expect.element(field('默认固定金额')).toHaveValue('');
  await expect.element(field('代理')).toHaveValue('');
  await expect.element(page.getByText('原来的数值已全部清空')).toBeVisible();
  await save.click();
  // This question has the role alertdialog, so the `dialog` locator would not find it.
  const question = page.getByRole('alertdialog');
  await expect.element(question).toHaveTextContent('默认固定金额还没有填写');
  await question.getByRole('button', { name: '取消' }).click();
  // Going back to the first way of calculating restores both the default discount and the agents'
  // one.
  await page.getByRole('radio', { name: '报单金额*(1-折扣)', exact: true }).click();
  await expect.element(field('默认折扣')).toHaveValue('0.92');
  await expect.element(field('代理')).toHaveValue(agents);

  await section('报单');
  const toggle = (name: string) => page.getByRole('switch', { name, exact: true });
  await expect.element(toggle('收集物流单号')).not.toBeChecked();
  // Collecting the freight requires the tracking number: its switch goes on and is locked. Turning
  // the freight off again must also restore the earlier off.
  await toggle('收集运费').click();
  await expect.element(toggle('收集物流单号')).toBeChecked();
  await expect.element(toggle('收集物流单号')).toBeDisabled();
  await toggle('收集运费').click();
  await expect.element(toggle('收集物流单号')).not.toBeChecked();

  await save.click();
  await vi.waitFor(async () => expect(await sent('edit')).toHaveLength(1));
  // After both detours the values are those from the start. The discount is 0.92 again, so saving
  // asks nothing about the orders and sends hasUpdateDiscount '0'.
  expect((await sent('edit'))[0]).toMatchObject({ refundCalWay: '1', inRefundCalWay: '1', discount: 0.92, hasCollectTrafficNo: 0, hasUpdateDiscount: '0' });
});

test('templates come up with the fields below them, and a finger that was there before applies none', async () => {
  freshPhone();
  await signIn('owner');
  const templates = holdReply('/quenta/qntTemplate/list');
  startAt('/pages/product/form');
  // Waits until the request has reached the held reply, so that the loading state is surely the
  // one being looked at.
  await templates.arrived;
  await expect.element(page.getByText('加载中')).toBeVisible();
  await expect.element(field('产品名')).not.toBeInTheDocument();
  // From here to endChanges the button has appeared but a tap on it must not count, as the finger
  // may have been aimed at what was there before.
  const endChanges = holdChanges();
  await templates.release();
  const apply = page.getByRole('button', { name: '应用 刷货产品' });
  await tap(apply);
  expect(await requests('/quenta/qntTemplate/queryById')).toEqual([]);
  endChanges();
  // The same tap works once the hold has ended, which shows that the first was ignored for its
  // timing and not for a wrong target.
  await tap(apply);
  await expect.element(page.getByText('已应用模板')).toBeVisible();
});
