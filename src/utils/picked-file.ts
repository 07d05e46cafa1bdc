/** One file that the user picked, and how its name is read. */

export interface PickedFile {
  readonly path: string;
  readonly name: string;
  readonly tempFilePaths: readonly [path: string];
  readonly tempFiles: readonly [{ readonly path: string; readonly name: string; /** 0 when unknown. */ readonly size: number }];
}

export function pickedFile(path: string, name = '', size = 0): PickedFile {
  const file = { path, name: name || fileNameOfPath(path), size };
  return { path, name: file.name, tempFilePaths: [path], tempFiles: [file] };
}

/** Lower-cased, without dot; empty when there is none. */
export function fileExtensionOf(path: string): string {
  return /\.([a-z0-9]+)(?:[?#].*)?$/i.exec(path)?.[1]?.toLowerCase() ?? '';
}

export function fileNameOfPath(path: string): string {
  const name = path.replace(/[?#].*$/, '').replace(/^.*\//, '');
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}

/** No list allows everything. */
export const isAllowedExtension = (allowed: readonly string[], extension: string): boolean =>
  allowed.length === 0 || allowed.includes(extension);

/** The caller shows nothing for it. */
export const pickCancelledError = (): Error & { cancel: true } =>
  Object.assign(new Error('已取消选择文件'), { cancel: true as const });

export const extensionMismatchError = (allowed: readonly string[]): Error =>
  new Error(`请选择 ${allowed.map((extension) => `.${extension}`).join(' / ')} 文件`);
