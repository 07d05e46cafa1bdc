/*
 * Drives the goods library list in a browser by what a user sees and clicks, and compares the
 * result with the cards on the page and the requests that were sent. Each test opens the app
 * itself and waits for cards or a message before acting, because reading names or requests takes a
 * snapshot and does not wait. The expected totals, 220 single goods among 260 items in pages of
 * 20, come from the data that the test app serves.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { nextRequest, openApp, requests } from '../../../test/app';
import { answerFileChooser } from '../../../test/files';
import { stopClock } from '../../../test/hold';

const api = '/quenta/qntGoodsLibrary';
const address = '/pages/goodsLibrary/list';
const button = (name: string) => page.getByRole('button', { name, exact: true });
const cards = page.getByRole('article');
const names = () => cards.elements().map((card) => card.getAttribute('aria-label'));
/**
 * Holds the queries of the list calls made so far, oldest first, so a test looks at the end for
 * the latest ones.
 */
const listed = async () => (await requests(`${api}/list`)).map(({ query }) => query);
const bar = page.getByRole('region', { name: '已选项' });

async function openList(as = 'owner'): Promise<void> {
  await openApp(address, { as });
  await expect.element(cards.first()).toBeVisible();
}

// The name is searched for with Enter, but the barcode is only typed. Neither the next page nor
// the export may pick up that barcode.
test('pages and exports follow what was searched for, whatever is typed since', async () => {
  await openList();
  await page.getByRole('radio', { name: '单品' }).click();
  await expect.element(page.getByText('共 220 条')).toBeVisible();
  await page.getByPlaceholder('模糊匹配商品名称').fill(' 0 ');
  await userEvent.keyboard('{Enter}');
  // The old total has to go first; otherwise the checkbox could be clicked on a card that the new
  // result is about to replace.
  await expect.element(page.getByText('共 220 条')).not.toBeInTheDocument();
  await cards.nth(1).getByRole('checkbox').click();
  await page.getByPlaceholder('精确匹配商品条码').fill('690');
  cards.last().element().scrollIntoView();
  // With 20 cards to a page, index 20 is the first card of the second page, so its presence proves
  // that scrolling loaded more.
  await expect.element(cards.nth(20)).toBeInTheDocument();

  const query = { goodsName: '0', goodsType: '1' };
  expect((await listed()).slice(-2)).toEqual([
    { ...query, pageNo: '1', pageSize: '20' },
    { ...query, pageNo: '2', pageSize: '20' },
  ]);
  // The records of exports open after a while.
  stopClock();
  await button('导出').click();
  await expect.element(page.getByText('导出任务已提交')).toBeVisible();
  const [exported] = await requests(`${api}/exportXls`);
  // A selection takes the place of the filter: one ticked card gives one number without commas,
  // and no name or type is sent along.
  expect(exported!.query).toEqual({ selections: expect.stringMatching(/^\d+$/) });

  await button('重置').click();
  await expect.element(page.getByText('共 260 条')).toBeVisible();
  await expect.element(bar).not.toBeInTheDocument();
});

test('the page joins what is selected; a refused delete keeps the selection, a good one ends it', async () => {
  await openList();
  await cards.nth(0).getByRole('checkbox').click();
  // The card ticked before is part of this page, so the selection becomes 20 and not 21. Once the
  // whole page is selected, the checkbox changes its name to 取消本页.
  await page.getByRole('checkbox', { name: '选中本页' }).click();
  await expect.element(bar).toHaveTextContent('已选 20 项');
  await page.getByRole('checkbox', { name: '取消本页' }).click();
  await expect.element(bar).not.toBeInTheDocument();

  const [first] = names();
  await cards.nth(0).getByRole('checkbox').click();
  const confirm = async () => {
    await bar.getByRole('button', { name: '删除' }).click();
    await expect.element(page.getByRole('alertdialog')).toHaveTextContent('确定删除选中的 1 个商品吗？');
    await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click();
  };
  // Its scheme still needs it.
  await confirm();
  await expect.element(page.getByText(/被方案“.+”使用，不能删除/)).toBeVisible();
  await expect.element(bar).toHaveTextContent('已选 1 项');
  // Unticks the refused card and ticks the second one, so that confirm can be used again with its
  // count of 1.
  await cards.nth(0).getByRole('checkbox').click();
  await cards.nth(1).getByRole('checkbox').click();
  await confirm();
  await expect.element(bar).not.toBeInTheDocument();
  // The rows may change later than the bar disappears, so the second name is polled. The first
  // card was not deleted and must still be there.
  await vi.waitFor(() => expect(names()[1]).not.toMatch('组合装'));
  expect(names()[0]).toBe(first);
});

test('an import is followed to its failures and taken up again after a closed dialog', async () => {
  await openList();
  await button('导入').click();
  const dialog = page.getByRole('dialog', { name: '商品库导入' });
  await dialog.getByRole('button', { name: '开始导入' }).click();
  await expect.element(page.getByText('请选择 Excel 文件')).toBeVisible();
  await dialog.getByRole('button', { name: '选择文件' }).click();
  // The three rows give one success and two failures: one has no barcode and the last repeats the
  // first one's. The header counts as row 1, so 无码 is reported as row 3.
  await answerFileChooser(new File(['商品名称,商品条码\n新茶,6900000000901\n无码,\n旧茶,6900000000901'], '茶.xlsx'));
  await nextRequest({ path: `${api}Import/startImport`, body: { success: false, message: '服务器忙' } });
  await dialog.getByRole('button', { name: '开始导入' }).click();
  await expect.element(page.getByText('服务器忙')).toBeVisible();
  // The chosen file survives the refused start, so the next attempt needs no new choice.
  await expect.element(dialog).toHaveTextContent('茶.xlsx');
  await dialog.getByRole('button', { name: '开始导入' }).click();
  await expect.element(dialog.getByRole('progressbar')).toBeVisible();
  // Closes the dialog while the task is still running; opening it again has to lead to the same
  // task's result.
  await dialog.getByRole('button', { name: '关闭' }).last().click();

  await button('导入').click();
  await expect.element(dialog).toHaveTextContent('共处理 3 条，成功 1 条，失败 2 条');
  await expect.element(dialog.getByRole('listitem').first()).toHaveTextContent('第 3 行 · 无码 条码：- 商品条码为空');
  await dialog.getByRole('button', { name: '关闭' }).last().click();
  await expect.element(cards.first()).toHaveAccessibleName('新茶');
});

test('a saved item changes where it stands; a new one is on top', async () => {
  await openList();
  cards.last().element().scrollIntoView();
  await expect.element(cards.nth(39)).toBeInTheDocument();
  // Index 29 lies on the second page. The count of 40 afterwards shows that the row was updated in
  // place, since a fresh load would leave only the first 20.
  await cards.nth(29).getByRole('button', { name: '编辑' }).click();
  const name = page.getByRole('textbox', { name: '商品名称' });
  await name.fill('改过的名字');
  await button('保存').click();
  await expect.element(cards.nth(29)).toHaveAccessibleName('改过的名字');
  expect(names()).toHaveLength(40);

  await button('新增').click();
  await name.fill('新的');
  await page.getByRole('textbox', { name: '商品条码' }).fill('6900000000901');
  await button('保存').click();
  await expect.element(cards.first()).toHaveAccessibleName('新的');
});

test('without the menu right the page says so and leads back', async () => {
  await openApp(address, { as: 'clerk' });
  await expect.element(page.getByText('暂无商品库权限')).toBeVisible();
  // The right is checked before loading, so no list request goes out at all.
  expect(await listed()).toEqual([]);
  await button('返回').last().click();
  await expect.element(page.getByRole('heading', { name: '首页' })).toBeVisible();
});
