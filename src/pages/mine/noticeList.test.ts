/*
 * Drives the notice list in a browser as the owner and checks both the cards shown and the queries
 * that arrived under one list path. A keyword fans out into several list requests, so the tests
 * compare the recorded queries and not just the page. They search first with an empty filter, then
 * with an order number set in the drawer, then with one of the parts refused.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { nextRequest, openApp, requests } from '../../../test/app';

const path = '/quenta/velquoNotice/list';

test('a keyword is looked for in numbers, titles and contents, and a notice found twice shows once', async () => {
  await openApp('/pages/mine/noticeList', { as: 'owner' });
  await expect.element(page.getByRole('article').first()).toBeVisible();
  await page.getByRole('searchbox').fill(' 返款 ');
  await page.getByRole('button', { name: '查询' }).click();
  // One request comes from opening the page and three from the keyword: order number, title and
  // content. The slice below drops the first. The spaces typed around the word must be gone from
  // the queries.
  await expect.poll(async () => (await requests(path)).length).toBe(4);
  expect((await requests(path)).slice(1).map(({ query }) => query)).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ orderNo: '返款' }),
      expect.objectContaining({ noticeTitle: '*返款*' }),
      expect.objectContaining({ noticeContent: '*返款*' }),
    ]),
  );
  await expect.element(page.getByRole('article', { name: '系统维护' })).not.toBeInTheDocument();
  // Title and content both hold the word.
  const found = page.getByRole('article', { name: '返款申请被退回' });
  await expect.element(found.first()).toBeVisible();
  const texts = found.elements().map((card) => card.textContent);
  // A set drops equal texts, so the sizes differ as soon as the same card is shown twice.
  expect(new Set(texts).size).toBe(texts.length);
});

test('a keyword takes nothing from the filter', async () => {
  await openApp('/pages/mine/noticeList', { as: 'owner' });
  const drawer = page.getByRole('dialog', { name: '筛选通知' });
  await page.getByRole('button', { name: '筛选', exact: true }).click();
  await drawer.getByRole('textbox', { name: '订单号' }).fill('12');
  await drawer.getByRole('button', { name: '确定' }).click();
  await page.getByRole('searchbox').fill('返款');
  await page.getByRole('button', { name: '查询' }).click();
  // With the order number set to 12, that field is no longer free for the keyword, so just two
  // requests follow and not three. They may arrive in either order, hence arrayContaining.
  await expect.poll(async () => (await requests(path)).slice(-2).map(({ query }) => query)).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ orderNo: '12', noticeTitle: '*返款*' }),
      expect.objectContaining({ orderNo: '12', noticeContent: '*返款*' }),
    ]),
  );
  expect(JSON.stringify(await requests(path))).not.toContain('"orderNo":"返款"');
});

test('a search of which one part was refused never passes for a complete one', async () => {
  await openApp('/pages/mine/noticeList', { as: 'owner' });
  await page.getByRole('searchbox').fill('返款');
  // Prepared after the page has loaded and before the tap, so the refusal meets a part of the
  // search and not the first list.
  await nextRequest({ path, body: { success: false, message: '查询超时' } });
  await page.getByRole('button', { name: '查询' }).click();
  await expect.element(page.getByText('查询超时')).toBeVisible();
  await expect.element(page.getByRole('button', { name: '重试' })).toBeVisible();
});
