/** Files that the app holds for the user: chosen, taken or downloaded ones. Each has a local path that pictures can show. */
const files = new Map<string, File>();

export function keepFile(file: File): string {
  const path = URL.createObjectURL(file);
  files.set(path, file);
  return path;
}

/** The file behind a local path. */
export function keptFile(path: string): File {
  const file = files.get(path);
  if (!file) throw new Error('no such local file');
  return file;
}

export function dropFile(path: string): void {
  if (files.delete(path)) URL.revokeObjectURL(path);
}
