/**
 * Addresses of pages: "/pages/product/form?id=5". The browser shows them behind "#", so that
 * any plain file server can serve the app.
 */
export type Query = Record<string, string>;

/** The address of a page with its parameters encoded; absent ones are left out. */
export function pageAddress(path: string, query: Record<string, string | number | null | undefined> = {}): string {
  const pairs = Object.entries(query)
    .filter(([, value]) => value !== null && value !== undefined)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`);
  return pairs.length > 0 ? `${path}?${pairs.join('&')}` : path;
}

/** Takes an address apart. Values are decoded once; one with a broken encoding stays as it is. */
export function parseAddress(address: string): { path: string; query: Query } {
  const [path = '', ...rest] = address.split('?');
  const query: Query = {};
  for (const pair of rest.join('?').split('&')) {
    if (!pair) continue;
    const [name = '', ...value] = pair.split('=');
    query[decode(name)] = decode(value.join('='));
  }
  return { path: path.startsWith('/') ? path : `/${path}`, query };
}

/** With its host, for use outside the app. */
export const wholeAddress = (address: string): string => new URL(address, location.href).href;

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
