/*
 * Runs pickImportFile through its three ways: Android's services, the file picker plugin and the
 * browser's file chooser. What a test puts on window.velquoShell decides the way, and removing it
 * after each test leaves the browser way for the last one. Rejections are checked by the text they
 * carry, or by cancel where the user backed out.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { keptFile } from '@/platform/files';
import type { ActivityIntent, AndroidServices, FilePickerPlugin } from '@/platform/shell';
import { answerFileChooser } from '../../../test/files';
import { pickImportFile } from './import-file';

afterEach(() => delete window.velquoShell);

const refused = () => Promise.reject(new Error('refused'));

/** An Android whose picker answers with this address, at once unless `open`. */
function android(data: string | undefined, services: Partial<AndroidServices> & { open?: boolean } = {}): AndroidServices {
  // The switch is for this helper only and stays out of the shell's own services.
  const { open, ...own } = services;
  const shell: AndroidServices = {
    // Answers before the call returns, so the pick must already be waiting by then. Without an
    // address it gives 0 and null, like a user who backs out; with open the test sends the results
    // itself.
    startActivityForResult: (_, code) => void (open || shell.onActivityResult!(code, data ? -1 : 0, data ? { data } : null)),
    queryContent: refused,
    extensionOfContent: refused,
    copyContent: async (_, folder, name) => ({ path: `/private/${folder}/${name}`, size: 10 }),
    externalStorage: '/storage/emulated/0',
    ...own,
  };
  window.velquoShell = { android: shell };
  return shell;
}

/**
 * Knows the display name only; the column "_data" gets null, so no path comes from it.
 */
const named = (name: string) => ({ queryContent: async (_: string, column: string) => (column === '_display_name' ? name : null) });
const noCopy = { copyContent: refused };
const storage = 'content://com.android.externalstorage.documents';
const unreadable = '文件读取失败，请在文件管理器中选择该文件后重试';

// What a row doesn't replace keeps its default: questions about name and type are refused, while
// copying works. So a row has to refuse the copy, or make it empty, to reach the path in storage.
test.each<[string, string | undefined, Partial<AndroidServices>, { path: string; name: string } | string]>([
  ['a document is copied', 'content://mail/7', named('订单.XLSX'), { path: '/private/quenta-imports/import_1000.xlsx', name: '订单.XLSX' }],
  ['without a name its kind serves', 'content://mail/7', { extensionOfContent: async () => 'XLS' }, { path: '/private/quenta-imports/import_1000.xls', name: 'import.xls' }],
  ['a file is taken where it is', 'file:///sdcard/%E8%AE%A2%E5%8D%95.xls', noCopy, { path: '/sdcard/订单.xls', name: '订单.xls' }],
  ['an empty copy does not count', `${storage}/document/primary%3ADownload%2Fa.xls`, { ...named('a.xls'), copyContent: async () => ({ path: '/x', size: 0 }) }, { path: '/storage/emulated/0/Download/a.xls', name: 'a.xls' }],
  ['from a memory card', `${storage}/tree/12AB%3A/document/12AB%3Aa%3Ab.xls`, { ...noCopy, ...named('b.xls') }, { path: '/storage/12AB/a:b.xls', name: 'b.xls' }],
  ['where its app names the path', 'content://media/9.xls', { ...noCopy, queryContent: async (_, column) => (column === '_data' ? '/sdcard/9.xls' : '') }, { path: '/sdcard/9.xls', name: '9.xls' }],
  ['not at all', 'content://media/9.xls', noCopy, unreadable],
  ['another kind', 'content://mail/7', named('a.csv'), '请选择 .xls / .xlsx 文件'],
  ['nothing chosen', undefined, {}, '已取消选择文件'],
  ['no picker', 'content://mail/7', { startActivityForResult: () => { throw new Error('none'); } }, '打开文件选择器失败'],
])('Android: %s', async (_, address, services, expected) => {
  // The time is part of a copy's name, so holding it at 1000 gives import_1000.
  vi.spyOn(Date, 'now').mockReturnValue(1000);
  android(address, services);
  // Spaces, the leading dot and capitals are taken off, so this allows xls and xlsx, as the
  // refusal of a.csv shows.
  const picking = pickImportFile({ extension: [' .XLS ', 'xlsx'] });
  // On Android the pick is made without a size, hence 0 even where the copy reports 10.
  if (typeof expected === 'string') await expect(picking).rejects.toThrow(expected);
  else await expect(picking).resolves.toMatchObject({ ...expected, tempFiles: [{ ...expected, size: 0 }] });
});

test('Android: a second pick cancels the first, and results of others go on to who waits for them', async () => {
  const others = vi.fn();
  // This handler is there before the first pick, so the listener has to wrap it and not replace
  // it.
  const shell = android(undefined, { open: true, onActivityResult: others });
  const first = pickImportFile();
  const second = pickImportFile();
  await expect(first).rejects.toMatchObject({ cancel: true });
  const intent: ActivityIntent = { data: 'file:///a.xls' };
  // Code 5 isn't the picker's, so it goes to the earlier handler with its arguments unchanged. The
  // next result has the picker's code, settles the second pick and is not passed on, which leaves
  // one call.
  shell.onActivityResult!(5, -1, intent);
  shell.onActivityResult!(41472, -1, intent);
  await expect(second).resolves.toMatchObject({ path: '/a.xls' });
  expect(others.mock.calls).toEqual([[5, -1, intent]]);
});

// The first name is percent-decoded from an address. The second comes from a plain path, where "#"
// is part of the name and must not cut it short.
test.each<[string, FilePickerPlugin['chooseFileByJs'], object]>([
  ['a file', (_, done) => done({ success: true, paths: ['file:///tmp/%E8%AE%A2%E5%8D%95.xlsx'] }), { name: '订单.xlsx', tempFiles: [{ size: 5 }] }],
  ['a path that is no address', (_, done) => done({ success: true, paths: ['/tmp/12.18#补单.xlsx'] }), { name: '12.18#补单.xlsx' }],
  ['no path', (_, done) => done({ success: true, paths: [] }), new Error('文件读取失败')],
  ['another kind', (_, done) => done({ success: true, paths: ['/a.pdf'] }), new Error('请选择 .xls / .xlsx 文件')],
  ['backing out', (_options, _done, cancel) => cancel(), new Error('已取消选择文件')],
  ['a plugin that cannot run', () => { throw new Error(''); }, new Error('选择文件失败')],
])('iOS: %s', async (_, chooseFileByJs, expected) => {
  const plugin = { chooseFileByJs: vi.fn(chooseFileByJs) };
  // These five bytes are the size that the first row expects.
  window.velquoShell = { filePicker: plugin, readFile: async () => new Blob(['12345']) };
  const picking = pickImportFile();
  if (expected instanceof Error) await expect(picking).rejects.toThrow(expected.message);
  else await expect(picking).resolves.toMatchObject(expected);
  // The default extensions reach the plugin with their dots put back.
  expect(plugin.chooseFileByJs.mock.calls[0]![0]).toEqual({ extension: ['.xls', '.xlsx'], count: 1 });
});

test('browser: the chosen file can be uploaded, another kind and backing out reject', async () => {
  const sheet = new File(['12345'], '12.18#补单.xlsx');
  const picking = pickImportFile();
  await answerFileChooser(sheet);
  const { path, name, tempFiles } = await picking;
  expect([name, tempFiles[0].size, await keptFile(path)]).toEqual(['12.18#补单.xlsx', 5, sheet]);

  const wrong = pickImportFile({ extension: ['csv'] });
  // Both run together so that the rejection is already being listened for when the answer causes
  // it.
  await Promise.all([expect(wrong).rejects.toThrow('请选择 .csv 文件'), answerFileChooser(sheet)]);
  const none = pickImportFile();
  await Promise.all([expect(none).rejects.toMatchObject({ cancel: true }), answerFileChooser()]);
});
