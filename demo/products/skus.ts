/** Specifications of products: their own, or those of the upstream product. */
import { newArea, ok } from '../area.ts';
import { id, takes } from '../forms.ts';
import { findProduct, noProduct, firstProducts } from '../products.ts';
import { seeded } from '../store.ts';

interface Sku {
  id: number;
  skuName: string;
  /** 0 = no limit. */
  limitCount: number;
  leftLimitCount: number;
  sortOrder: number;
}

const specifications = [['白色', '黑色', '银色'], ['单件', '两件装'], ['S', 'M', 'L', 'XL', 'XXL']];

const rowsOf = (productId: number): Sku[] =>
  specifications[productId % 3]!.map((skuName, sortOrder) => {
    const limitCount = sortOrder === 0 ? 0 : 50 * sortOrder;
    return { id: productId * 10 + sortOrder, skuName, limitCount, leftLimitCount: Math.round(limitCount * 0.6), sortOrder };
  });

/** By product id. */
const ownSkus = seeded(
  (data) => new Map(firstProducts(data).map((product) => [product.id, product.id % 4 === 1 ? rowsOf(product.id) : []])),
);

export const productSkus = newArea().get('/quenta/qntProductSku/getSkuInfo', takes({ productId: id }), (c) => {
  const product = findProduct(c.var.data, c.var.params.productId);
  if (!product) return noProduct();
  const ownSkuList = ownSkus(c.var.data).get(product.id) ?? [];
  const upperSkuList = Number(product.upperProductId) % 2 ? rowsOf(Number(product.upperProductId)) : [];
  const hasUpperSku = upperSkuList.length > 0;
  const isInheritedSku = hasUpperSku && ownSkuList.length === 0;
  return ok({
    ownSkuList,
    upperSkuList,
    skuList: isInheritedSku ? upperSkuList : ownSkuList,
    hasUpperSku,
    isInheritedSku,
    hasOwnSku: !isInheritedSku,
  });
});
