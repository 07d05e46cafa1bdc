/** What roles and single customers have of their own for a product: discounts, fixed profits, quotas. */
import type { RoleDiscountEntry } from '../../src/api/product.ts';
import { needs, newArea, ok, refuse } from '../area.ts';
import { id, idsArray, listOf, maybe, number, string, takes } from '../forms.ts';
import { findProduct, findProducts, type RoleValues } from '../products.ts';
import { roles } from '../roles.ts';
import type { DataSet } from '../store.ts';
import { change } from './log.ts';

const gone = (): Response => refuse('产品不存在或已删除');

/** One entry for each role, with its value if it has one. */
const entriesOf = (data: DataSet, values: RoleValues = {}): RoleDiscountEntry[] =>
  roles(data).map((role) => ({ roleId: role.id, roleName: role.roleName, discount: values[role.id] ?? null }));

const config = '/quenta/qntProductRoleRefundConfig';

export const productDiscounts = newArea()
  .post(`${config}/queryRoleDiscounts`, (c) =>
    ok(entriesOf(c.var.data, findProduct(c.var.data, c.var.params.productId)?.roleDiscounts)),
  )
  .post(`${config}/queryRoleProfits`, (c) =>
    ok(entriesOf(c.var.data, findProduct(c.var.data, c.var.params.productId)?.roleProfits)),
  )
  .post(
    '/quenta/qntProductRoleProfitConfig/batchEditProductProfits',
    needs('product:batchEditProfit'),
    takes({
      productIds: idsArray,
      roleProfits: listOf({ roleId: id, roleName: string, discount: number }),
      defaultProfit: maybe(number),
    }),
    (c) => {
      const { productIds, roleProfits, defaultProfit } = c.var.params;
      const found = findProducts(c.var.data, productIds);
      if (!found) return gone();
      const typed = Object.fromEntries((roleProfits as RoleDiscountEntry[]).map((entry) => [entry.roleId, entry.discount]));
      for (const product of found) {
        // What was not typed stays.
        change(
          c.var,
          [product],
          {
            roleProfits: { ...product.roleProfits, ...typed },
            ...(defaultProfit !== undefined && { profitDiscount: defaultProfit as number }),
          },
          '修改固定赚点',
        );
      }
      return ok(null, '修改成功');
    },
  );
