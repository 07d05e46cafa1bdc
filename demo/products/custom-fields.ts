/** Report fields of the products' own, or those that a product takes over from its upstream. */
import type { ShelfDefineField } from '../../src/api/product.ts';
import { needs, newArea, ok, refuse } from '../area.ts';
import { id, idsArray, listOf, oneOf, string, takes, yn } from '../forms.ts';
import { seeded, type DataSet } from '../store.ts';
import { writeDown } from './log.ts';
import { findProduct, findProducts, noProduct, firstProducts, type StoredProduct } from './products.ts';

/**
 * The order matters: a product's own samples are taken from the front, while inherited ones leave
 * out the first.
 */
const samples: readonly ShelfDefineField[] = [
  { fieldLabel: '店铺名', fieldType: 'text', required: 'Y', optionValue: '', location: 1 },
  { fieldLabel: '付款方式', fieldType: 'select', required: 'Y', optionValue: '支付宝,微信,银行卡', location: 1 },
  { fieldLabel: '会员等级', fieldType: 'select', required: 'N', optionValue: '普通,黄金,钻石', location: 1 },
  { fieldLabel: '签收人', fieldType: 'text', required: 'N', optionValue: '', location: 2 },
];

/**
 * Needs both an upstream product and the flag at exactly 1.
 */
const follows = (product: StoredProduct): boolean => Boolean(product.upperProductId) && product.hasFollowUpperExtendField === 1;

/** By product id. */
const customFields = seeded(
  (data) =>
    new Map<number, readonly ShelfDefineField[]>(
      firstProducts(data).map((product) => [product.id, product.id % 4 === 2 && !follows(product) ? samples.slice(0, 1 + (product.id % 3)) : []]),
    ),
);

/**
 * Counted for each place separately, so a product may have five fields at place 1 and five more at
 * place 2.
 */
const most = 5;

/** Where the orders of the product keep the values, by the place of the question. */
const orderFields: Readonly<Record<number, string>> = { 1: 'extendField', 2: 'completeExtendField' };

export function customFieldsOf(data: DataSet, product: StoredProduct) {
  // Without fields of its own a product takes over its upstream's, which keep the upstream product's id.
  const own = customFields(data).get(product.id) ?? [];
  // A list emptied by editing counts as having none, so a product that follows its upstream goes
  // back to inheriting.
  const inherits = own.length === 0 && follows(product);
  const counts: Record<number, number> = { 1: 0, 2: 0 };
  // Names are numbered within each place, from 1: the places 1, 1, 2 give extendField1,
  // extendField2 and completeExtendField1. They are worked out anew on each call from the order of
  // the list, so reordering fields changes which stored value belongs to which question.
  return (inherits ? samples.slice(1) : own).map((field) => ({
    ...field,
    fieldName: `${orderFields[field.location!]}${++counts[field.location!]!}`,
    productId: inherits ? product.upperProductId : product.id,
  }));
}

/** What was filled in for one product says nothing where the next one asks for something else. */
export function valuesToClear(data: DataSet, from: StoredProduct, to: StoredProduct): Record<string, ''> {
  // Maps field name to label for both products, because the same name may stand for different
  // questions.
  const [before, after] = [from, to].map((product) => new Map(customFieldsOf(data, product).map(({ fieldName, fieldLabel }) => [fieldName, fieldLabel])));
  // Keeps names whose label differs or that one side lacks. If extendField1 asks for "店铺名" before
  // and "付款方式" after, it is cleared; with equal labels the value stays. A name found on both sides
  // appears twice here, which the object built from the list evens out.
  const names = [...before!.keys(), ...after!.keys()].filter((name) => before!.get(name) !== after!.get(name));
  return Object.fromEntries(names.map((name) => [name, '']));
}

export const productCustomFields = newArea()
  .get('/quenta/qntShelfDefineField/queryByProductId', takes({ productId: id }), (c) => {
    const product = findProduct(c.var.data, c.var.params.productId);
    return product ? ok(customFieldsOf(c.var.data, product)) : noProduct();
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
      if (!found) return noProduct();
      // Picks out the five stored properties, so a `fieldName` or `productId` sent along is not
      // kept; `customFieldsOf` works those out itself.
      const fields = (params.fields as ShelfDefineField[]).map(({ fieldLabel, fieldType, required, optionValue, location }) => {
        return { fieldLabel, fieldType, required, optionValue, location };
      });
      // Five at one place pass, a sixth refuses the whole request before a product is touched.
      if ([1, 2].some((place) => fields.filter((field) => field.location === place).length > most)) return refuse(`每一步最多${most}个字段`);
      // A product without an entry counts as an empty list, and an empty list is logged as null
      // rather than as empty text.
      const names = (list: readonly ShelfDefineField[] = []) => list.map((field) => field.fieldLabel).join('、') || null;
      for (const product of found) {
        // Logged before the new list is set, since `before` is read from the map that the next
        // step overwrites.
        writeDown(c.var, product, 'UPDATE', '自定义字段', {
          fields: { field_label: '自定义字段', before: names(customFields(data).get(product.id)), after: names(fields) },
        });
        customFields(data).set(product.id, fields);
      }
      return ok(null, '修改成功');
    },
  );
