/** Report fields of the products' own, or those that a product takes over from its upstream. */
import type { ShelfDefineField } from '../../src/api/product.ts';
import { needs, newArea, ok, refuse } from '../area.ts';
import { id, idsArray, listOf, oneOf, string, takes, yn } from '../forms.ts';
import { findProduct, findProducts, products, type StoredProduct } from '../products.ts';
import { seeded } from '../store.ts';
import { writeDown } from './log.ts';

const samples: readonly ShelfDefineField[] = [
  { fieldLabel: '店铺名', fieldType: 'text', required: 'Y', optionValue: '', location: 1 },
  { fieldLabel: '付款方式', fieldType: 'select', required: 'Y', optionValue: '支付宝,微信,银行卡', location: 1 },
  { fieldLabel: '会员等级', fieldType: 'select', required: 'N', optionValue: '普通,黄金,钻石', location: 1 },
  { fieldLabel: '签收人', fieldType: 'text', required: 'N', optionValue: '', location: 2 },
];

/** By product id. */
const customFields = seeded(
  (data) =>
    new Map<number, readonly ShelfDefineField[]>(
      products(data).map(({ id }) => [id, id % 4 === 2 ? samples.slice(0, 1 + (id % 3)) : []]),
    ),
);

/** While a product follows its upstream, the upstream's fields hold, under the upstream product's id. */
const follows = (product: StoredProduct): boolean => Boolean(product.upperProductId) && product.hasFollowUpperExtendField === 1;

const most = 5;

export const productCustomFields = newArea()
  .get('/quenta/qntShelfDefineField/queryByProductId', takes({ productId: id }), (c) => {
    const product = findProduct(c.var.data, c.var.params.productId);
    if (!product) return refuse('产品不存在或已删除');
    const [owner, fields] = follows(product)
      ? [product.upperProductId!, samples.slice(1)]
      : [product.id, customFields(c.var.data).get(product.id) ?? []];
    return ok(fields.map((field) => ({ ...field, productId: owner })));
  })
  .post(
    '/quenta/qntShelfDefineField/batchEditProductFields',
    needs('product:batchEditExtendField', 'product:editExtendField'),
    takes({
      productIds: idsArray,
      fields: listOf({
        fieldLabel: string,
        fieldType: oneOf('text', 'select'),
        required: yn,
        optionValue: string,
        location: oneOf(1, 2),
      }),
    }),
    (c) => {
      const { params, data } = c.var;
      const found = findProducts(data, params.productIds);
      if (!found) return refuse('产品不存在或已删除');
      const follower = found.find(follows);
      if (follower) return refuse(`产品“${follower.name}”跟随上级自定义字段，不能修改`);
      const fields = (params.fields as ShelfDefineField[]).map(({ fieldLabel, fieldType, required, optionValue, location }) => {
        return { fieldLabel, fieldType, required, optionValue, location };
      });
      if ([1, 2].some((place) => fields.filter((field) => field.location === place).length > most)) return refuse(`每一步最多${most}个字段`);
      const names = (list: readonly ShelfDefineField[] = []) => list.map((field) => field.fieldLabel).join('、') || null;
      for (const product of found) {
        writeDown(c.var, product, 'UPDATE', '自定义字段', {
          fields: { field_label: '自定义字段', before: names(customFields(data).get(product.id)), after: names(fields) },
        });
        customFields(data).set(product.id, fields);
      }
      return ok(null, '修改成功');
    },
  );
