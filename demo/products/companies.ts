/** Which companies share a product's commission. */
import type { ProductCompanyShare } from '../../src/api/product.ts';
import { needs, newArea, ok, refuse } from '../area.ts';
import { companies } from '../companies.ts';
import { id, idsText, listOf, number, oneOf, takes } from '../forms.ts';
import { change } from './log.ts';
import { findProduct, findProducts, noProduct } from './products.ts';

/**
 * Gives the message for the first rule broken, or undefined when the shares may be stored.
 */
export function errorOf(shares: readonly ProductCompanyShare[]): string | undefined {
  // As text, so that 3 and "3" count as the same company.
  const ids = shares.map((share) => String(share.companyId));
  if (ids.some((id) => !companies[id])) return '公司不存在';
  if (new Set(ids).size < ids.length) return '不能重复选择同一个公司';
  const total = shares.reduce((sum, share) => sum + share.commissionPercent, 0);
  // Fractions may not add up exactly in floating point, hence the small tolerance. An empty list
  // totals 0 and is refused here.
  return Math.abs(total - 100) < 1e-6 ? undefined : `公司佣金占比总和必须为100%，当前为${total}%`;
}

export const productCompanies = newArea()
  .get('/quenta/qntProductCompany/list', takes({ productId: id }), (c) => {
    const product = findProduct(c.var.data, c.var.params.productId);
    if (!product) return noProduct();
    // Ids are made from the product id and the place: the second share of product 10482 gets
    // 104821. They stay distinct between products for up to ten shares each.
    const records = product.companies.map((share, index) => ({ id: product.id * 10 + index, productId: product.id, ...share }));
    return ok({ records, total: records.length });
  })
  .post(
    '/quenta/qntProduct/batchSetCompanies',
    needs('product:companyManage', 'product:singleCompany'),
    takes({
      productIds: idsText,
      companies: listOf({ companyId: id, commissionPercent: number, commissionPayType: oneOf(1, 2) }),
    }),
    (c) => {
      const shares = c.var.params.companies as ProductCompanyShare[];
      const error = errorOf(shares);
      if (error) return refuse(error);
      const products = findProducts(c.var.data, c.var.params.productIds);
      if (!products) return noProduct();
      // Each product gets its own deep copy, so editing one product's shares later leaves the
      // others alone.
      for (const product of products) change(c.var, [product], { companies: structuredClone(shares) }, '批量设置公司');
      return ok(null, '批量设置成功');
    },
  );
