/*
 * Grows the catalogue to a requested size through one POST route, adding deep copies of the
 * products it held at the start, in turn.
 */
import { newArea, ok } from '../area.ts';
import { addProduct, products } from './products.ts';

/** A longer catalogue, for measurements: POST "/jeecg-boot/demo/products" {count}. */
export const catalogueControl = newArea().post('/demo/products', (c) => {
  const { data, params } = c.var;
  const first = [...products(data)];
  // A count at or below the present size, or one that is not a number, adds nothing.
  for (let index = 0; products(data).length < Number(params.count); index++) {
    addProduct(data, structuredClone(first[index % first.length]!));
  }
  return ok(products(data).length);
});
