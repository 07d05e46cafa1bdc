import { apiBaseUrl } from '@/settings';

/**
 * The address of a stored picture or file. Records hold the path that the upload gave back; some hold an address
 * within the server, or a whole one.
 */
export function staticFileUrl(path: string | null | undefined): string {
  const stored = (path ?? '').trim();
  if (!stored || /^((https?:)?\/\/|data:|blob:)/i.test(stored)) return stored;
  const within = stored.replace(/^\/+/, '');
  if (within.startsWith('jeecg-boot/')) return apiBaseUrl + within.slice('jeecg-boot'.length);
  return `${apiBaseUrl}/${within.startsWith('sys/') ? '' : 'sys/common/static/'}${within}`;
}
