/*
 * Works the dialogs of the customer list in a real browser: bank cards, visible products and
 * passwords. The tests open the list under some account, find things by role and name, and then
 * look at the page, at the recorded requests or at what the API gives back. Replies that are to be
 * refused or late are arranged before the click that asks for them. Double clicks stand where a
 * second request would do harm, and the count of recorded bodies shows that there was none.
 */
import { expect, test } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { apiGet, apiPost, apiPut, type PageResult } from '@/utils/request';
import { freshPhone, nextRequest, openApp, requests, signIn, startAt } from '../../../../test/app';
import { holdReply } from '../../../../test/hold';

const list = '/pages/mine/userList';
/**
 * The name has to match exactly, since "新增" would otherwise find "新增一张" too.
 */
const button = (name: string, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });
const dialog = (name: string) => page.getByRole('dialog', { name, exact: true });
/**
 * The lookahead keeps #1 from matching #12 as well.
 */
const card = (id: number) => page.getByRole('article').filter({ hasText: new RegExp(`#${id}(?!\\d)`) });
const confirmDelete = async () => button('确定', page.getByRole('alertdialog', { name: '确认删除' })).click();
const bodies = async (path: string) => (await requests(path)).map(({ body }) => body);

const bank = '/quenta/qntUserBankInfo';
/**
 * A locator is looked up when it is used, so it can be made here before a dialog is open.
 */
const cards = dialog('银行卡信息');
const field = (name: string) => cards.getByRole('textbox', { name, exact: true });

interface PayeeRow {
  userId: string;
  options: { text: string }[];
}

test('a changed card is the one that payouts go to; what was refused stays in the form', async () => {
  await openApp(list, { as: 'owner' });
  // Without an id this picks a customer with a single card, so that the button reads "银行卡 1 张";
  // with the id it finds the same customer again after the change.
  const payees = async (userId?: string) => {
    const reply = await apiPost<PayeeRow[]>(`${bank}/listSelectionByOrderParams`, { exportType: '3', groupWay: '0', idList: [] });
    return reply.result!.find((row) => (userId ? row.userId === userId : Number(row.userId) <= 20 && row.options.length === 1))!;
  };
  const { userId } = await payees();
  const customer = card(Number(userId));
  await button('银行卡 1 张', customer).click();
  await button('编辑', cards).click();
  await field('卡号').fill('6222000011112222');
  // Has to be set up before the click, as it answers the next save.
  await nextRequest({ path: `${bank}/edit`, body: { success: false, message: '卡号校验未通过' } });
  await button('保存', cards).click();
  await expect.element(page.getByText('卡号校验未通过')).toBeVisible();
  await expect.element(field('卡号')).toHaveValue('6222000011112222');
  // The second save goes through. Clicking twice must not send it twice.
  await button('保存', cards).dblClick();
  await expect.element(cards.getByRole('listitem')).toHaveTextContent('6222000011112222');
  await expect.element(field('姓名')).toHaveValue('');
  // One refused and one accepted; a third would come from the double click.
  expect(await bodies(`${bank}/edit`)).toHaveLength(2);
  // The payout side is asked anew and has to show the end of the new number.
  expect((await payees(userId)).options).toMatchObject([{ text: expect.stringContaining('2222') }]);

  await button('新增', cards).click();
  await expect.element(page.getByText('请填写姓名和卡号')).toBeVisible();
  await field('姓名').fill('王伟');
  // As it is copied from a chat.
  await field('卡号').fill(' 6222 0000 3333 4444');
  // Starting afresh would throw away what was typed, so it asks first; going on with the form
  // keeps name and number for the save below.
  await button('新增一张', cards).click();
  await button('继续填写', page.getByRole('alertdialog', { name: '放弃填写的内容？' })).click();
  await button('新增', cards).dblClick();
  await expect.element(cards.getByRole('listitem').nth(1)).toHaveTextContent('6222000033334444');
  // A single body despite the double click, with the blanks gone from the number and the untouched
  // rows sent as empty strings.
  expect(await bodies(`${bank}/add`)).toEqual([{ userId, realName: '王伟', bankCardNumber: '6222000033334444', bankName: '', bankBranchName: '', phone: '' }]);
  await button('关闭', cards).click();
  await expect.element(button('银行卡 2 张', customer)).toBeVisible();
});

test('another card takes neither the number of the former branch along nor that of its holder', async () => {
  await openApp(list, { as: 'owner' });
  await button('银行卡 1 张', card(1)).click();
  await button('编辑', cards).click();
  // Kept to be typed in again below, which must make the warning go away.
  const { value: number } = field('卡号').element() as HTMLInputElement;
  await field('卡号').fill('6222000011112222');
  await expect.element(cards.getByText('原来的联行号不再适用')).toBeVisible();
  // With the old number back, the name is the only thing that differs when the card is saved.
  await field('卡号').fill(number);
  await expect.element(cards.getByText('不再适用')).not.toBeInTheDocument();
  await field('姓名').fill('王芳');
  await button('保存', cards).click();
  await expect.element(cards.getByRole('listitem')).toHaveTextContent('王芳');
  const stored = async () => (await apiGet<PageResult<object>>(`${bank}/list`, { userId: '1', pageNo: 1, pageSize: 1 })).result!.records;
  // The new name has cost the card its ID number, while the bank's link number, tied to number,
  // bank and branch, is still there.
  expect(await stored()).toMatchObject([{ idCardNo: '', bankLinkNo: expect.stringMatching(/^\d+$/) as string }]);
});

test('cards that come late belong to whom they were asked for; a deleted card is never saved again', async () => {
  await openApp(list, { as: 'owner' });
  // Holds back the cards of customer 1 until those of customer 2 are on show, so the replies
  // arrive in the wrong order.
  const late = holdReply(`${bank}/list`);
  await button('银行卡 1 张', card(1)).click();
  await button('关闭', cards).click();
  await button('银行卡 2 张', card(2)).click();
  await expect.element(cards.getByRole('listitem').nth(1)).toBeVisible();
  await late.release();
  // The reply for customer 1 is in by now and must not have replaced the cards of customer 2.
  await expect.element(cards.getByRole('listitem').first()).toHaveTextContent('李芳');

  await cards.getByRole('button', { name: '编辑' }).first().click();
  // Deletes the very card that is being edited.
  await cards.getByRole('button', { name: '删除' }).first().click();
  await confirmDelete();
  await expect.element(cards.getByRole('listitem').nth(1)).not.toBeInTheDocument();
  // The form keeps its text, though the record behind it is gone; from here on it can only be a
  // new card.
  await expect.element(field('姓名')).toHaveValue('李芳');
  await button('新增', cards).click();
  await expect.element(cards.getByRole('listitem').nth(1)).toBeVisible();
  expect(await bodies(`${bank}/edit`)).toEqual([]);
  const [added] = (await bodies(`${bank}/add`)) as Record<string, unknown>[];
  // Sent as an addition for customer 2 and without an id, which would point to the deleted card.
  expect([added!.userId, added!.realName, added!.id]).toEqual(['2', '李芳', undefined]);
});

test('who may only look at customers changes nothing of them but the bank cards', async () => {
  freshPhone();
  // The owner first changes the clerk's role; the clerk signs in only after that, and the list is
  // opened last.
  await signIn('owner');
  const found = await apiGet<PageResult<Record<string, unknown>>>('/sys/user/list', { username: 'clerk' });
  const { records } = found.result!;
  const form = { ...records[0], selectedroles: '1760000000000003007', selecteddeparts: '1760000000000000100', activitiSync: '1' };
  expect(await apiPut('/sys/user/edit', form)).toMatchObject({ success: true });
  await signIn('clerk');
  startAt(list);
  await button('银行卡 1 张', card(1)).click();
  await button('编辑', cards).click();
  await field('银行').fill('中信银行');
  await button('保存', cards).click();
  await expect.element(cards.getByRole('listitem')).toHaveTextContent('王伟 / 中信银行');
  await button('关闭', cards).click();
  // This is the text inside the button, which is shorter than the name it is found by. One entry
  // means that neither deleting nor any other action is offered.
  expect(card(1).getByRole('button').elements().map((element) => element.textContent!.trim())).toEqual(['1 张']);
  // Without checkboxes nobody can be selected, so there is nothing for a batch change to work on.
  await expect.element(page.getByRole('checkbox')).not.toBeInTheDocument();
});

test('visible products: several are added one after another, each once, and taken back', async () => {
  const api = '/quenta/qntUserProduct';
  await openApp(list, { as: 'owner' });
  await button('可见产品', card(2)).click();
  const form = dialog('可见产品');
  const visible = form.getByRole('list', { name: '可见产品' }).getByRole('listitem');
  await expect.element(form.getByText('暂无可见产品')).toBeVisible();

  await form.getByRole('searchbox').fill('电动牙刷');
  await button('搜索', form).click();
  const offers = form.getByRole('list', { name: '添加产品' }).getByRole('listitem');
  await expect.element(offers.first()).toHaveTextContent('电动牙刷');
  /** Where it comes to rest. */
  function offerTop(): number {
    // Ends running movements so that the place measured is the final one. Endless ones are left
    // out, because finish() throws on an animation without an end.
    for (const movement of form.element().getAnimations({ subtree: true })) if (movement.effect?.getTiming().iterations !== Infinity) movement.finish();
    return offers.nth(1).element().getBoundingClientRect().top;
  }
  const before = offerTop();
  // While this reply is held, the second click on the first offer and the click on the next one
  // both fall into the wait.
  const reply = holdReply(`${api}/add`);
  await offers.nth(0).getByRole('button').dblClick();
  await offers.nth(1).getByRole('button').click();
  await reply.release();
  await expect.element(visible.nth(1)).toBeVisible();
  const added = (await bodies(`${api}/add`)) as { userId: string; productIds: number[] }[];
  // Three clicks, two requests: one product each, both for customer 2.
  expect(added.map(({ userId, productIds }) => [userId, productIds.length])).toEqual([['2', 1], ['2', 1]]);
  expect(added[0]!.productIds).not.toEqual(added[1]!.productIds);

  await expect.element(offers.nth(1)).toHaveTextContent('已添加');
  // What has just come up is still on its last few pixels; a row is 45 high.
  expect(Math.abs(offerTop() - before)).toBeLessThan(10);
  // The element itself is remembered, to tell a row that stayed from one drawn anew with the same
  // text.
  const kept = visible.nth(1).element();
  await visible.nth(0).getByRole('button').click();
  await expect.element(visible.nth(1)).not.toBeInTheDocument();
  expect(visible.nth(0).element()).toBe(kept);
  // Hidden rows are counted here too: the one taken back still holds the first place while it
  // leaves, so the kept one is still second.
  const places = form.getByRole('list', { name: '可见产品' }).getByRole('listitem', { includeHidden: true });
  expect(places.nth(1).element()).toBe(kept);
  // Waits until the leaving row is out of the list and the first place is a visible one again.
  await expect.element(places.nth(0)).toBeVisible();
  // What was taken back can be added again.
  await expect.element(offers.nth(0).getByRole('button')).toBeVisible();
});

test('a refused password stays to be changed; blanks are none', async () => {
  await openApp(list, { as: 'owner' });
  await button('重置密码', card(3)).click();
  const form = dialog('重置密码');
  const password = form.getByRole('textbox');
  await password.fill('  ');
  // Blanks alone are turned down by the form; the requests compared at the end contain none for
  // them.
  await button('确定', form).click();
  await expect.element(page.getByText('请输入新密码')).toBeVisible();
  await password.fill('123456');
  await button('确定', form).click();
  await expect.element(page.getByText('密码过于简单，请更换')).toBeVisible();
  await expect.element(password).toHaveValue('123456');
  await password.fill('Lan-2026');
  // Of the two requests expected below one is the refused password and one is this, so the double
  // click may send just one.
  await button('确定', form).dblClick();
  await expect.element(page.getByText('重置成功')).toBeVisible();
  // Passwords are masked there.
  expect(await bodies('/quenta/qntUser/resetPassword')).toEqual([{ id: '3', password: '***' }, { id: '3', password: '***' }]);
});
