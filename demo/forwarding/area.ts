/** Goods that customers send in to be sent on: addresses, products, orders. */
import { newArea } from '../area.ts';
import { forwardingAddressArea } from './addresses.ts';
import { forwardingOrderArea } from './order-list.ts';
import { forwardingProductArea } from './product-list.ts';

export const forwardingArea = newArea();
for (const part of [forwardingAddressArea, forwardingOrderArea, forwardingProductArea]) forwardingArea.route('/', part);
