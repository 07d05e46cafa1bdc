import { nativeShell } from './shell';

/** Addresses come from the server: only those of the web are opened, never scripts or other apps. */
export const isWebAddress = (address: string): boolean => /^https?:\/\//i.test(address);

/** Opens an address in the system's browser or store. */
export function openOutside(address: string): void {
  if (!isWebAddress(address)) return;
  const shell = nativeShell();
  if (shell?.openOutside) shell.openOutside(address);
  else window.open(address, '_blank', 'noopener');
}
