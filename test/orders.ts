/** The order tab with orders of one status, newest first. */
import { expect } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { listOrders, type Order } from '@/api/order';
import { coverPages } from '@/platform/pages';
import { handOver, type HomeOrderTaskFilter } from '@/utils/handover';
import { recordsOf } from '@/utils/records';
import { sampleOrders, type SampleOrder } from '../demo/orders/samples';
import { freshPhone, requests, signIn, startAt } from './app';

export const orderTab = '/pages/tabbar/order';
export const selectionBar = page.getByRole('region', { name: '已选项' });
export const orderCard = ({ orderNo }: Order): Locator => page.getByRole('article', { name: orderNo, exact: true });

/** Opens the tab and gives the first orders on it. */
export async function openOrders({ as = 'owner', ...filter }: HomeOrderTaskFilter & { as?: string } = {}): Promise<Order[]> {
  freshPhone();
  await signIn(as);
  const orders = recordsOf((await listOrders({ ...filter, pageNo: 1, pageSize: 20 })).result);
  handOver('homeOrderTaskFilter', filter);
  startAt(orderTab);
  return orders;
}

/** Opens the tab and finds orders that have a story of their own. */
export async function openSamples(names: readonly SampleOrder[], as = 'owner'): Promise<Order[]> {
  await openOrders({ as });
  const numbers = names.map((name) => sampleOrders[name]);
  const found = recordsOf((await listOrders({ orderNos: numbers.join(), pageNo: 1, pageSize: 20 })).result);
  await page.getByRole('searchbox').fill(numbers.join());
  await page.getByRole('button', { name: '查询' }).click();
  await expect.poll(() => page.getByRole('article').elements().length).toBe(names.length);
  return numbers.map((number) => found.find(({ orderNo }) => orderNo === number)!);
}

export async function tick(orders: readonly Order[]): Promise<void> {
  for (const order of orders) await orderCard(order).getByRole('checkbox').click();
  await expect.element(selectionBar).toHaveTextContent(`已选 ${orders.length} 项`);
}

/** Opens an entry of the batch menu; gives the dialog or question that it shows. */
export async function chooseEntry(entry: string): Promise<void> {
  await selectionBar.getByRole('button', { name: '批量操作' }).click();
  await page.getByRole('dialog', { name: '批量操作' }).getByRole('button', { name: entry, exact: true }).click();
}

/** Opens an entry of the export menu; gives its dialog. */
export async function chooseExport(entry: string): Promise<Locator> {
  await page.getByRole('button', { name: '导出 ▾' }).click();
  await page.getByRole('dialog', { name: '导出' }).getByRole('button', { name: entry, exact: true }).click();
  return page.getByRole('dialog');
}

/** The user leaves and comes back to other orders, whatever is open. Nothing is selected then. */
export async function returnToOthers(filter: HomeOrderTaskFilter): Promise<void> {
  handOver('homeOrderTaskFilter', filter);
  coverPages()();
  await expect.element(selectionBar).not.toBeInTheDocument();
}

/** The bodies that came to an endpoint, of orders unless its whole path is given. */
export async function sentOrders(path: string): Promise<unknown[]> {
  return (await requests(path.startsWith('/') ? path : `/quenta/qntOrder/${path}`)).map(({ body }) => body);
}
