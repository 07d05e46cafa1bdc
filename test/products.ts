/** The product tab with its newest products, an own one and one from an upstream. */
import { page } from 'vitest/browser';
import { setStorageValue } from '@/utils/storage';
import { freshPhone, requests, signIn, startAt } from './app';

export const productTab = '/pages/tabbar/product';

const product = (id: number, name: string) => ({ id, name, card: page.getByRole('article', { name, exact: true }) });
export const own = product(10_482, '联想小新 Pro 16 2026 款');
export const fromUpstream = product(10_483, '飞利浦电动牙刷 HX6859 礼盒装');

export async function openProducts(as = 'owner'): Promise<void> {
  freshPhone();
  await signIn(as);
  setStorageValue('productListSortWay', 'a.gmt_create desc');
  startAt(productTab);
}

/** The bodies that came to an endpoint, of products unless its whole path is given. */
export async function sent(path: string): Promise<unknown[]> {
  const calls = await requests(path.startsWith('/') ? path : `/quenta/qntProduct/${path}`);
  return calls.map(({ body }) => body);
}
