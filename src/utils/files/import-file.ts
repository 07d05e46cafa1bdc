/*
 * Lets the user pick one file and gives it as a PickedFile, whichever way the platform offers. The
 * wanted extensions are brought to one form first; then Android's services are preferred, next the
 * picker plugin, and the browser serves when there is neither. Every way checks the extension
 * again once a file is chosen, and reports trouble by rejecting.
 */
import { withSystemScreen } from '@/platform/app-state';
import { keepFile, keptFile } from '@/platform/files';
import { nativeShell, type FilePickerPlugin } from '@/platform/shell';
import { chooseFile } from '@/platform/user-files';
import { pickOnAndroid } from './import-file-android';
import {
  extensionMismatchError,
  fileExtensionOf,
  fileNameOfPath,
  isAllowedExtension,
  pickCancelledError,
  pickedFile,
  type PickedFile,
} from './picked-file';

/**
 * Lets the user pick one spreadsheet (or what `extension` lists) to upload. Rejects with the
 * text to show, and with `cancel` set when there is nothing to tell.
 */
export function pickImportFile({ extension = [] }: { extension?: readonly string[] } = {}): Promise<PickedFile> {
  const wanted = extension.length > 0 ? extension : ['xls', 'xlsx'];
  // " .XLS " becomes "xls"; entries that end up empty are dropped.
  const allowed = wanted.map((entry) => String(entry).trim().replace(/^\./, '').toLowerCase()).filter(Boolean);
  const { android, filePicker } = nativeShell() ?? {};
  if (android) return withSystemScreen(() => pickOnAndroid(android, allowed));
  if (filePicker) return withSystemScreen(() => pickWithPlugin(filePicker, allowed));
  return pickInBrowser(allowed);
}

async function pickInBrowser(allowed: readonly string[]): Promise<PickedFile> {
  const file = await chooseFile(allowed);
  if (!file) throw pickCancelledError();
  // A filter in a browser's chooser is only a hint, so another kind can still arrive.
  if (!isAllowedExtension(allowed, fileExtensionOf(file.name))) throw extensionMismatchError(allowed);
  return pickedFile(keepFile(file), file.name, file.size);
}

async function pickWithPlugin(plugin: FilePickerPlugin, allowed: readonly string[]): Promise<PickedFile> {
  // Turns the plugin's two callbacks into one promise. The catch gives a plugin that throws at
  // once a text fit to show.
  const path = await new Promise<string>((resolve, reject) => {
    try {
      plugin.chooseFileByJs(
        { extension: allowed.map((extension) => `.${extension}`), count: 1 },
        (reply) => {
          // Falsy for a missing reply, a failed one and an empty list alike.
          const path = reply?.success && reply.paths?.[0];
          if (path) resolve(path);
          else reject(new Error('文件读取失败'));
        },
        () => reject(pickCancelledError()),
      );
    } catch {
      reject(new Error('选择文件失败'));
    }
  });
  const name = fileNameOfPath(path);
  if (!isAllowedExtension(allowed, fileExtensionOf(name))) throw extensionMismatchError(allowed);
  // A size that can't be read becomes 0 and doesn't spoil the pick.
  const size = await keptFile(path).then((file) => file.size, () => 0);
  return pickedFile(path, name, size);
}
