/*
 * Checks the list of exports in a browser: how a file's type is found, and downloading, deleting
 * and searching on the page. Before each test a spy on anchor clicks notes the file names in
 * `saved` in place of a real download, and the page is opened as owner. Where a reply has to fail,
 * nextRequest is called just before the click that needs it; the same click is then repeated to
 * show that the record can still be used.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { nextRequest, openApp, requests } from '../../../test/app';
import { exportFileType, exportTypeText } from './exportList/records';

const record = (name: string) => page.getByRole('article', { name });
const daily = record('订单导出_每日对账.csv');
const button = (place: typeof daily, name: string) => place.getByRole('button', { name, exact: true });

/** The names under which files reached the phone. */
const saved: string[] = [];
// `saved` outlives a single test, so it is emptied first. The spy stands before the page opens.
beforeEach(async () => {
  saved.length = 0;
  // A plain function, not an arrow: `this` has to be the clicked anchor, whose download name is
  // noted.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    saved.push(this.download);
  });
  await openApp('/pages/mine/exportList', { as: 'owner' });
});

test('a file is known by its type, else by its name', () => {
  // The record's type wins over the name's .csv, and loses its dot and its capitals.
  expect(exportFileType({ id: 1, type: '.PDF', filename: '对账.csv' })).toBe('pdf');
  // An empty type counts as none. Of the two dots in the name the last one decides, which gives
  // csv and not "15 对账.CSV".
  expect(exportFileType({ id: 1, type: '', filename: '7.15 对账.CSV' })).toBe('csv');
  expect(exportFileType({ id: 1, filename: '对账' })).toBe('xls');
  expect(exportTypeText({ id: 1, type: '.zip', category: '图片' })).toBe('图片 .zip');
  expect(exportTypeText({ id: 1 })).toBe('-');
});

test('only a finished file is fetched, and a refusal is no file', async () => {
  await button(record('订单图片_待审核.csv'), '下载').click();
  await expect.element(page.getByText('文件尚未导出完成')).toBeVisible();
  // The reply is a refusal in its body, not a failed request; its message has to reach the user.
  await nextRequest({ path: '/sys/sysExport/downloadFile', body: { success: false, message: '文件已清理' } });
  await button(daily, '下载').click();
  await expect.element(page.getByText('文件已清理')).toBeVisible();
  // Covers both clicks so far: the unfinished export and the refused one.
  expect(saved).toEqual([]);

  await button(daily, '下载').click();
  await expect.poll(() => saved).toEqual(['订单导出_每日对账.csv']);
  // A zip is not among the types that phones show, so it is saved and the notice says so.
  await button(record('订单图片_10月.zip'), '下载').click();
  await expect.element(page.getByText('文件已下载')).toBeVisible();
  expect(saved).toHaveLength(2);
});

test('a record leaves the list once the server has deleted it', async () => {
  const remove = async () => {
    await button(daily, '删除').click();
    await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click();
  };
  // The first deletion fails with status 500, and the card must still be there afterwards. The
  // second try gets no prepared reply and removes it.
  await nextRequest({ path: '/sys/sysExport/delete', status: 500, body: { message: '正在使用' } });
  await remove();
  await expect.element(page.getByText('正在使用')).toBeVisible();
  await expect.element(daily).toBeVisible();
  await remove();
  await expect.element(daily).not.toBeInTheDocument();
  // The next one has moved up.
  await expect.poll(() => page.getByRole('article').elements().length).toBe(20);
});

test('records are found by a part of their name and by their whole category', async () => {
  // The blanks around both words must be gone in the request. Only the file name gets stars around
  // it; the category is sent as it is and so has to match whole.
  await page.getByPlaceholder('文件名').fill(' 10月 ');
  await page.getByPlaceholder('分类').fill(' 订单图片导出 ');
  await page.getByRole('button', { name: '查询' }).click();
  await expect.poll(() => page.getByRole('article').elements().length).toBe(1);
  // Opening the page has already asked for the list, so the last request is the one to look at.
  expect((await requests('/sys/sysExport/list')).at(-1)!.query).toMatchObject({
    filename: '*10月*',
    category: '订单图片导出',
    pageNo: '1',
    pageSize: '20',
    column: 'createTime',
    order: 'desc',
  });
});
