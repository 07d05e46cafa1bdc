import { withSystemScreen } from './app-state';
import { nativeShell } from './shell';

/** Files that the app holds for the user: chosen, taken or drawn ones. Each has a local path that pictures can show. */
const files = new Map<string, File>();

export function keepFile(file: File): string {
  const path = URL.createObjectURL(file);
  files.set(path, file);
  return path;
}

/** The file behind a local path: one of ours, or one that a native part of the shell named. */
export async function keptFile(path: string): Promise<File> {
  const file = files.get(path);
  if (file) return file;
  const content = await nativeShell()?.readFile?.(path);
  if (!content) throw new Error('no such local file');
  return new File([content], path.slice(path.lastIndexOf('/') + 1), { type: content.type });
}

export function dropFile(path: string): void {
  if (files.delete(path)) URL.revokeObjectURL(path);
  else nativeShell()?.removeFile?.(path).catch(() => undefined);
}

/** Hands a document to the phone under its own name. A browser keeps it with the downloads and offers to open it. */
export function openFile(file: File): Promise<void> {
  return withSystemScreen(async () => {
    const shell = nativeShell();
    await (shell?.openDocument ? shell.openDocument(file) : saveFile(file));
  });
}

/** Keeps a file with the phone's downloads. */
export async function saveFile(file: File): Promise<void> {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = file.name;
  link.click();
  // Some browsers read it only after the user has agreed.
  setTimeout(() => URL.revokeObjectURL(link.href), 120_000);
}
