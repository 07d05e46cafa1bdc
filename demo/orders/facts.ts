/** What orders share with their products, customers and payees: looked up once for a whole list. */
import { customers, type Customer } from '../customers/customers.ts';
import { deletedProducts, products, type StoredProduct } from '../products/products.ts';
import { projects } from '../projects.ts';
import type { DataSet } from '../store.ts';
import { upperConfigs } from '../upper-configs.ts';
import { paidCard, payeeOf, type BankCard } from './cards.ts';
import type { Order } from './order.ts';
import { shippingAddressesOf, shippingAddressText } from './shipping.ts';

export interface Facts {
  /** Also of a product that was deleted. */
  product: (order: Order) => StoredProduct;
  customer: (order: Order) => Customer;
  card: (order: Order) => BankCard | undefined;
  /** The account with the upstream that its product comes from. */
  channel: (order: Order) => ReturnType<typeof upperConfigs>[number] | undefined;
  project: (order: Order) => ReturnType<typeof projects>[number] | undefined;
}

export function factsOf(data: DataSet): Facts {
  const productById = new Map([...deletedProducts(data), ...products(data)].map((product) => [String(product.id), product]));
  const customerById = new Map(customers(data).map((customer) => [customer.id, customer]));
  const channelById = new Map(upperConfigs(data).map((channel) => [channel.id, channel]));
  const projectById = new Map(projects(data).map((project) => [project.id, project]));
  const product = (order: Order) => productById.get(order.productId)!;
  return {
    product,
    channel: (order) => channelById.get(String(product(order).upperConfigId)),
    project: (order) => projectById.get(String(product(order).projectId)),
    customer: (order) => customerById.get(order.userId)!,
    card: (order) => paidCard(payeeOf(data, order.userId)),
  };
}

/** What an upstream holds against the data that it got: 1 the amount, 2 the discount, 3 the refund. */
export function upperMismatch(order: Order, { inDiscount }: StoredProduct): number | null {
  if (order.upperOrderStatus === null) return null;
  if (platMatch(order) === 2) return 1;
  if (order.inDiscount !== Number(inDiscount)) return 2;
  return order.refundAdjustAmount === 0 ? null : 3;
}

/** 0 waybills missing, 1 some, 2 all; null where none are asked for. */
export function waybillsCollected({ trafficOrderNo, combinedTrafficStatus, mcount }: Order): number | null {
  if (combinedTrafficStatus === null) return null;
  if (!trafficOrderNo) return 0;
  // Three pieces never fit into one parcel.
  return mcount > 2 && !trafficOrderNo.includes(',') ? 1 : 2;
}

/** 0 the platform knows no such payment, 1 the amounts agree, 2 they differ. */
export const platMatch = ({ price, platPrice }: Order): number => (platPrice === 0 ? 0 : price === platPrice ? 1 : 2);

/** As somebody has marked it, else as the amounts say. */
export const markedMatch = (order: Order): number => order.platMatchStatus ?? platMatch(order);

/** From where the customer sends the goods, for products that ask for it. */
export const shippingAddress = (order: Order, { customer }: Facts): string => {
  const address = shippingAddressesOf(customer(order)).find(({ id }) => id === order.shippingAddressId);
  return address ? shippingAddressText(address) : '';
};
