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

/** Of a file's name; lower-cased, without dot; empty when there is none. */
export function fileExtensionOf(name: string): string {
  return /\.([a-z0-9]+)$/i.exec(name)?.[1]?.toLowerCase() ?? '';
}

export function fileNameOfPath(path: string): string {
  // Only in an address these signs end the path.
  const isAddress = /^[a-z][a-z\d+.-]*:/i.test(path);
  const name = (isAddress ? path.replace(/[?#].*$/, '') : path).replace(/^.*\//, '');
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
