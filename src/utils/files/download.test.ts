/*
 * Drives downloadAndOpen from the request to the toast, with a native shell whose openDocument is
 * a mock. Each test starts with a fresh phone, a signed-in owner and no recorded calls, and the
 * shell is removed afterwards. The tests compare the returned outcome with the toast on show and
 * with what reached the opener.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { currentToast } from '@/platform/notices';
import { freshPhone, nextRequest, requests, signIn } from '../../../test/app';
import { downloadAndOpen, type DownloadError } from './download';

const path = '/quenta/qntGoodsLibraryImport/template';
const texts = { failed: '导出失败', unopened: '已下载，无法预览', opened: '已打开' };
const openDocument = vi.fn<(file: File) => Promise<void>>(() => Promise.resolve());

/**
 * Only the empty text is dropped from the query, by strict comparison, so merge: 0 still reaches
 * the server, as '0'.
 */
const download = (more: Partial<typeof texts> = {}) =>
  downloadAndOpen({ path, query: { ids: '1,2', merge: 0, name: '', day: null }, name: '打款.xlsx' }, { ...texts, ...more });

beforeEach(async () => {
  freshPhone();
  await signIn('owner');
  openDocument.mockClear();
  window.velquoShell = { openDocument };
});
afterEach(() => delete window.velquoShell);

test('a file comes with the session, and opens under its name and type', async () => {
  expect(await download()).toBe('opened');
  const [file] = openDocument.mock.calls[0]!;
  expect([file.name, file.type]).toEqual(['打款.xlsx', 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet']);
  // An xlsx is a ZIP archive, and those begin with the letters PK.
  expect(await file.slice(0, 2).text()).toBe('PK');
  expect(await requests(path)).toMatchObject([{ query: { ids: '1,2', merge: '0' } }]);
  expect(currentToast.value).toMatchObject({ text: '已打开', icon: 'success' });

  // Rejects a single call: the file still comes, so the outcome is 'unopened' and not 'failed'.
  openDocument.mockRejectedValueOnce(new Error('no app'));
  expect(await download()).toBe('unopened');
  expect(currentToast.value?.text).toBe('已下载，无法预览');
});

// The two refusals are read for a message, and without one the caller's text stands in. With 502
// the status decides before the body is looked at.
test.each([
  ['a refusal in place of the file', { body: { success: false, message: '没有可导出的数据' } }, '没有可导出的数据'],
  ['a refusal without a word', { body: { success: false } }, '导出失败'],
  ['an error', { status: 502, text: 'PK' }, '导出失败'],
  ['no reply', { abort: true }, '导出失败'],
])('%s is told and never opened', async (_, fault, text) => {
  await nextRequest({ path, ...fault });
  expect(await download()).toBe('failed');
  expect(currentToast.value?.text).toBe(text);
  expect(openDocument).not.toHaveBeenCalled();
});

test('a caller may word each failure', async () => {
  // A function gets the whole error. The body of a 500 is not read, so message is empty and the
  // text ends at the bracket.
  const failed = ({ status, message }: DownloadError) => `导出失败（${status}）${message}`;
  await nextRequest({ path, status: 500 });
  await downloadAndOpen({ path, name: 'a.xls' }, { failed });
  expect(currentToast.value?.text).toBe('导出失败（500）');
});
