/** Specifications of products: their own, or those of the upstream product. */
import type { ProductSku } from '../../src/api/product.ts';
import { newArea, ok } from '../area.ts';
import { id, takes } from '../forms.ts';
import { newId, seeded, type DataSet } from '../store.ts';
import { findProduct, noProduct, firstProducts, type StoredProduct } from './products.ts';

export const mostSkus = 10;

interface Sku {
  id: string;
  skuName: string;
  /** 0 = no limit. */
  limitCount: number;
  /**
   * A 0 here means used up only when limitCount isn't 0 itself.
   */
  leftLimitCount: number;
  sortOrder: number;
}

const specifications = [['白色', '黑色', '银色'], ['单件', '两件装'], ['S', 'M', 'L', 'XL', 'XXL']];

/**
 * Works from the id alone, so an upstream product's rows can be made anew at each call without
 * being stored. Product 7 has 7 % 3 = 1 and gets two rows: 70 without a limit, and 71 with a limit
 * of 50, of which 30 are left.
 */
const rowsOf = (productId: number): Sku[] =>
  specifications[productId % 3]!.map((skuName, sortOrder) => {
    const limitCount = sortOrder === 0 ? 0 : 50 * sortOrder;
    return { id: String(productId * 10 + sortOrder), skuName, limitCount, leftLimitCount: Math.round(limitCount * 0.6), sortOrder };
  });

/** By product id. */
const skus = seeded(
  (data) => new Map<number, Sku[]>(firstProducts(data).map((product) => [product.id, product.id % 4 === 1 ? rowsOf(product.id) : []])),
);

/**
 * Products that were added after the seeding have no entry until setOwnSkus writes one.
 */
export const ownSkus = (data: DataSet, { id }: StoredProduct): Sku[] => skus(data).get(id) ?? [];

/** What was reported of a specification stays reported when its limit changes. */
export function setOwnSkus(data: DataSet, product: StoredProduct, rows: readonly ProductSku[]): void {
  const before = new Map(ownSkus(data, product).map((sku) => [sku.id, sku]));
  const now = rows.map(({ id, skuName, limitCount }, sortOrder): Sku => {
    // Only ids of this product's present rows are kept; any other row gets a new id and starts
    // with nothing used.
    const known = before.get(String(id));
    // With a limit of 100 and 60 left, 40 are used. A new limit of 50 leaves 10, and one of 30
    // leaves 0 rather than -10.
    const used = known ? known.limitCount - known.leftLimitCount : 0;
    const limit = Number(limitCount);
    return { id: known?.id ?? newId(), skuName, limitCount: limit, leftLimitCount: Math.max(0, limit - used), sortOrder };
  });
  // Replaces the whole list: a specification that rows doesn't name is gone, and the order of rows
  // becomes sortOrder.
  skus(data).set(product.id, now);
}

/** Those that customers choose from: the product's own, else its upstream's. */
export function skusInForce(data: DataSet, product: StoredProduct) {
  const own = ownSkus(data, product);
  // Only an odd upstream id has specifications. Without an id the remainder is 0 or NaN, and the
  // list stays empty.
  const upper = Number(product.upperProductId) % 2 ? rowsOf(Number(product.upperProductId)) : [];
  const inherited = upper.length > 0 && own.length === 0;
  return { own, upper, inherited, list: inherited ? upper : own };
}

export const productSkus = newArea().get('/quenta/qntProductSku/getSkuInfo', takes({ productId: id }), (c) => {
  const product = findProduct(c.var.data, c.var.params.productId);
  if (!product) return noProduct();
  const { own, upper, inherited, list } = skusInForce(c.var.data, product);
  return ok({
    ownSkuList: own,
    upperSkuList: upper,
    skuList: list,
    hasUpperSku: upper.length > 0,
    isInheritedSku: inherited,
    hasOwnSku: !inherited,
  });
});
