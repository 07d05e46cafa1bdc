/**
 * One record as it is stored, for tests and developers: POST "/jeecg-boot/demo/record" {list, id, change}. An order's
 * number serves for its id. What `change` names is first written into it unchecked, as years of use may have left it.
 */
import { accounts } from './accounts/accounts.ts';
import { newArea, ok, refuse, text } from './area.ts';
import { customers } from './customers/customers.ts';
import { departFeature, departments } from './departments/departments.ts';
import { storedAddresses as forwardingAddresses } from './forwarding/addresses.ts';
import { forwardingOrders } from './forwarding/orders.ts';
import { forwardingProducts } from './forwarding/products.ts';
import { goods } from './goods/goods.ts';
import { payees } from './orders/cards.ts';
import { orders } from './orders/orders.ts';
import { products } from './products/products.ts';
import { projects } from './projects.ts';
import type { DataSet } from './store.ts';
import { upperConfigs } from './upper-configs.ts';
import { parcels } from './warehouse/parcels.ts';

type Stored = object & { readonly id?: unknown; readonly orderNo?: unknown };

const lists = {
  accounts,
  bankCards: (data: DataSet) => [...payees(data).values()].flatMap(({ cards }) => cards),
  customers,
  /** Has but one. */
  departFeature: (data: DataSet) => [departFeature(data)],
  departments,
  forwardingAddresses,
  forwardingOrders,
  forwardingProducts,
  goods,
  orders,
  parcels,
  products,
  projects,
  upperConfigs,
} satisfies Record<string, (data: DataSet) => readonly Stored[]>;

export type StoredList = keyof typeof lists;

export const recordControl = newArea().post('/demo/record', (c) => {
  const { list, id, change } = c.var.params;
  const all: readonly Stored[] = lists[list as StoredList](c.var.data);
  const record = id === undefined ? all[0] : all.find((one) => [one.id, one.orderNo].some((name) => text(name) === text(id)));
  return record ? ok(Object.assign(record, change)) : refuse(`${text(list)}: ${text(id)}`);
});
