/** Android's own document picker. What it gives is an address that no upload can read, so its content is copied. */
import type { ActivityIntent, ActivityResultListener, AndroidServices } from '@/platform/shell';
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
 * Goes out with the start of the picker and comes back with its result, which is how the listener
 * tells it from other results.
 */
const filePickerRequestCode = 41472;
const resultOk = -1;

/**
 * Carries a pick from its start to its result. Its resolve takes a promise, so a failure while the
 * file is read rejects the pick itself.
 */
interface PendingPick {
  readonly allowed: readonly string[];
  readonly resolve: (file: Promise<PickedFile>) => void;
  readonly reject: (error: Error) => void;
}

/**
 * At most one pick waits here. It is cleared before its result is worked on, so a second result
 * with the same code can't settle it again.
 */
let pending: PendingPick | undefined;
let listener: ActivityResultListener | undefined;

/** A newer pick cancels one that is still open. */
export function pickOnAndroid(android: AndroidServices, allowed: readonly string[]): Promise<PickedFile> {
  return new Promise((resolve, reject) => {
    try {
      listen(android);
      pending?.reject(pickCancelledError());
      // Must stand before the start: a result that came during that call would otherwise find no
      // pick waiting.
      pending = { allowed, resolve, reject };
      android.startActivityForResult(
        { action: 'android.intent.action.GET_CONTENT', category: 'android.intent.category.OPENABLE', type: '*/*' },
        filePickerRequestCode,
      );
    } catch {
      pending = undefined;
      reject(new Error('打开文件选择器失败'));
    }
  });
}

function listen(android: AndroidServices): void {
  const current = android.onActivityResult;
  // Wrapping our own listener again would lengthen the chain with each pick. One that others have
  // set since is wrapped, so they still get their results.
  if (current && current === listener) return;
  listener = (requestCode, resultCode, ...others) => {
    if (requestCode !== filePickerRequestCode || !pending) return current?.(requestCode, resultCode, ...others);
    const { allowed, resolve } = pending;
    pending = undefined;
    resolve(finishAndroidFilePick(android, allowed, resultCode, ...others));
  };
  android.onActivityResult = listener;
}

async function finishAndroidFilePick(
  android: AndroidServices,
  allowed: readonly string[],
  resultCode: number,
  intent?: ActivityIntent | null,
): Promise<PickedFile> {
  const address = intent?.data;
  // A result that is OK but has no address counts as backing out too.
  if (resultCode !== resultOk || !address) throw pickCancelledError();

  let name = (await textOf(() => android.queryContent(address, '_display_name'))) || fileNameOfPath(address);
  let extension = fileExtensionOf(name);
  // With no extension in the name, the content's type decides: "XLS" becomes "xls", and the file
  // is called import.xls.
  if (!extension) {
    extension = (await textOf(() => android.extensionOfContent(address))).toLowerCase();
    if (extension) name = `import.${extension}`;
  }
  if (!isAllowedExtension(allowed, extension)) throw extensionMismatchError(allowed);

  // A file address is used in place, other content is copied, and the path in storage is the last
  // resort. An empty text from one step leads to the next.
  const path = filePathOf(address) || (await copied(android, address, extension)) || (await realPathOf(android, address));
  if (!path) throw new Error('文件读取失败，请在文件管理器中选择该文件后重试');
  return pickedFile(path, name);
}

/** Other apps answer for their content as they like, or not at all. */
async function textOf(ask: () => Promise<string | null>): Promise<string> {
  try {
    return (await ask()) ?? '';
  } catch {
    return '';
  }
}

/**
 * A stray percent sign makes decodeURIComponent throw; such a text is used as it stands.
 */
const decoded = (text: string): string => {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
};

const filePathOf = (address: string): string => decoded(/^file:\/\/([^?#]*)/i.exec(address)?.[1] ?? '');

const copied = (android: AndroidServices, address: string, extension: string): Promise<string> =>
  textOf(async () => {
    const name = `import_${Date.now()}${extension && `.${extension}`}`;
    const copy = await android.copyContent(address, 'quenta-imports', name);
    // A copy without content counts as none, so that the storage path is still tried.
    return copy.size > 0 ? copy.path : '';
  });

/** Where the phone's own storage holds a document that can't be copied. */
function realPathOf(android: AndroidServices, address: string): Promise<string> {
  const document = /^content:\/\/com\.android\.externalstorage\.documents\/(?:tree\/[^/]+\/)?document\/([^/?#]+)/.exec(address);
  if (!document) return textOf(() => android.queryContent(address, '_data'));
  // Only the first colon ends the volume. "12AB:a:b.xls" gives "/storage/12AB/a:b.xls", and
  // "primary:Download/a.xls" lies below externalStorage.
  const [volume, ...path] = decoded(document[1]!).split(':');
  return Promise.resolve(`${volume === 'primary' ? android.externalStorage : `/storage/${volume}`}/${path.join(':')}`);
}
