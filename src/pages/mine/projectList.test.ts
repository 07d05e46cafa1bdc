/*
 * Plays the owner's work on the project list in a browser: adding, finding, editing and deleting,
 * with replies that are refused, held back or lost. The locators at the top are shared by the
 * tests, and each test opens the page anew. nextRequest and holdReply have to be set up before the
 * tap that sends the request they are meant for. The outcome is read from the cards and messages,
 * and in the first test also from the recorded request bodies.
 */
import { expect, test } from 'vitest';
import { cdp, page, userEvent, type Locator } from 'vitest/browser';
import { nextRequest, openApp, requests } from '../../../test/app';
import { holdReply, passTime } from '../../../test/hold';

const root = '/quenta/qntProject';
const dialog = page.getByRole('dialog');
const card = (name: string) => page.getByRole('article', { name, exact: true });
/**
 * Exact names keep a label from matching a longer one that contains it. Passing a dialog or a card
 * limits the search to it, which matters for buttons that each card repeats.
 */
const button = (name: string, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });

test('a project is made once, found by a part of its name, changed and deleted', async () => {
  await openApp('/pages/mine/projectList', { as: 'owner' });
  await button('新增').click();
  // A name of nothing but spaces counts as empty and is refused with a message.
  await dialog.getByRole('textbox', { name: '项目名' }).fill('   ');
  await button('保存', dialog).click();
  await expect.element(page.getByText('请输入项目名')).toBeVisible();
  await dialog.getByRole('textbox', { name: '项目名' }).fill(' 双十二备货 ');
  // The second tap lands while the first save is under way. The list of bodies below must hold a
  // single entry, with the spaces around the name cut off.
  await button('保存', dialog).dblClick();
  await expect.element(card('双十二备货')).toBeVisible();
  expect((await requests(`${root}/add`)).map(({ body }) => body)).toEqual([{ name: '双十二备货', decription: '' }]);

  await page.getByRole('searchbox').fill('十二');
  await button('查询').click();
  await expect.element(card('京东自营')).not.toBeInTheDocument();
  await button('编辑', card('双十二备货')).click();
  await dialog.getByRole('textbox', { name: '描述' }).fill('每日核对');
  await button('保存', dialog).click();
  await expect.element(card('双十二备货').getByText('每日核对')).toBeVisible();

  await button('删除', card('双十二备货')).click();
  await button('确定', page.getByRole('alertdialog')).click();
  // The search for 十二 is still in force, so deleting its one match leaves the list empty.
  await expect.element(page.getByText('暂无项目')).toBeVisible();
});

test('a project shows that was saved, and goes that was deleted, though the reply was lost', async () => {
  await openApp('/pages/mine/projectList', { as: 'owner' });
  await button('新增').click();
  await dialog.getByRole('textbox', { name: '项目名' }).fill('双十二备货');
  // The server carries out the request and only then is the connection cut, so the page sees a
  // failure for something that was done.
  await nextRequest({ path: `${root}/add`, abort: 'afterwards' });
  await button('保存', dialog).click();
  await expect.element(page.getByText('请求失败')).toBeVisible();
  // The card to delete below exists on the page only if the list is loaded again after the failed
  // save.
  await button('取消', dialog).click();
  await nextRequest({ path: `${root}/delete`, abort: 'afterwards' });
  await button('删除', card('双十二备货')).click();
  await button('确定', page.getByRole('alertdialog')).click();
  await expect.element(card('双十二备货')).not.toBeInTheDocument();
});

test('what is edited rests while it is saved, and can be edited on after a refusal', async () => {
  await openApp('/pages/mine/projectList', { as: 'owner' });
  await button('新增').click();
  const name = dialog.getByRole('textbox', { name: '项目名' });
  await name.fill('双十二备货');
  await nextRequest({ path: `${root}/add`, body: { success: false, message: '项目已存在' } });
  // Holding the reply keeps the save open for as long as the test needs. Waiting for its arrival
  // makes sure that the typing below falls into the save and not before it.
  const reply = holdReply(`${root}/add`);
  await button('保存', dialog).click();
  await reply.arrived;
  // A slow keyboard brings its last word after the tap.
  await cdp().send('Input.insertText', { text: '货' });
  // Focus is set by script, as a keyboard user could still reach the field. The 2 typed next must
  // not get into the name.
  (name.element() as HTMLElement).focus();
  await userEvent.keyboard('2');
  await dialog.getByRole('textbox', { name: '描述' }).click();
  await expect.element(page.getByText('正在处理，请稍候')).toBeVisible();
  // The tap on the description must not move the focus, so that typing can go on in the name after
  // the refusal.
  await expect.element(name).toHaveFocus();
  await reply.release();
  await expect.element(page.getByText('项目已存在')).toBeVisible();
  await userEvent.keyboard('3');
  // Only the 3 typed after the refusal was added. Neither the late 货 nor the 2 from the time of
  // saving is there.
  await expect.element(name).toHaveValue('双十二备货3');
});

test('a dialog that was left while it saved tells the outcome, and the list follows', async () => {
  await openApp('/pages/mine/projectList', { as: 'owner' });
  // Two rounds of the same steps: in the first the save succeeds, in the second it is answered
  // with status 500. The message must appear in both, though the dialog it belongs to is gone.
  for (const outcome of ['保存成功', '请求失败']) {
    await button('新增').click();
    await dialog.getByRole('textbox', { name: '项目名' }).fill('双十二备货');
    if (outcome !== '保存成功') await nextRequest({ path: `${root}/add`, status: 500 });
    const reply = holdReply(`${root}/add`);
    await button('保存', dialog).click();
    await reply.arrived;
    await passTime(1000);
    await button('取消', dialog).click();
    await expect.element(dialog).not.toBeInTheDocument();
    // While the first save is unanswered, a new dialog is put off with a message.
    await button('新增').click();
    await expect.element(page.getByText('正在保存，请稍候')).toBeVisible();
    await reply.release();
    await expect.element(page.getByText(outcome)).toBeVisible();
  }
  // This card comes from the first round, as the second save failed.
  await expect.element(card('双十二备货')).toBeVisible();
});

test('a project that products belong to stays', async () => {
  await openApp('/pages/mine/projectList', { as: 'owner' });
  await button('删除', card('京东自营')).click();
  await button('确定', page.getByRole('alertdialog')).click();
  // The refusal comes after the confirmation, and the card must survive it.
  await expect.element(page.getByText('该项目下还有产品，不能删除')).toBeVisible();
  await expect.element(card('京东自营')).toBeVisible();
});
