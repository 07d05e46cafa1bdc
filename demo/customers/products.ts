/** Products that single customers see besides what everybody sees. */
import { idList, needs, newArea, ok, refuse, text } from '../area.ts';
import { withTexts } from '../dictionaries.ts';
import { id, idsArray, takes } from '../forms.ts';
import { pageOf } from '../list.ts';
import { findProduct, findProducts, noProduct, products } from '../products/products.ts';
import { newId, seeded } from '../store.ts';
import { activeCustomers } from './customers.ts';

/**
 * Keeps rows that each tie one customer to one product, and lets the back office list, add and
 * delete them. The rows are seeded once for each data set and then changed in place, so the
 * handlers rely on visible(data) giving the same array each time. Product names and states are
 * looked up when listing and not stored in the row.
 */
interface VisibleProduct {
  id: string;
  userId: string;
  productId: string;
}

/**
 * Every sixth customer gets one to four products. The second index counts only those chosen: the
 * third has index 2 and gets slice(2, 5), three products.
 */
const visible = seeded((data): VisibleProduct[] =>
  activeCustomers(data)
    .filter((_, index) => index % 6 === 0)
    .flatMap(({ id: userId }, index) => products(data).slice(index % 9, (index % 9) + 1 + (index % 4)).map((product) => ({ id: newId(), userId, productId: String(product.id) }))),
);

const root = '/quenta/qntUserProduct';
const right = needs('user:configAvailableProduct');

export const customerProducts = newArea()
  .get(`${root}/list`, right, takes({ userId: id }), (c) => {
    const { data, params } = c.var;
    const page = pageOf(visible(data), params);
    const records = page.records.map((row) => {
      // The empty object keeps a row listed, without a name, when its product is not found.
      const { name, hasShelf, hasActShow } = findProduct(data, row.productId) ?? {};
      return { ...row, productName: name, ...withTexts(data, { hasShelf, hasActShow }, { hasShelf: 'shelf_status', hasActShow: 'is_open' }) };
    });
    return ok({ ...page, records });
  })
  .post(`${root}/add`, right, takes({ userId: id, productIds: idsArray }), (c) => {
    const { data, params } = c.var;
    const userId = text(params.userId);
    if (!activeCustomers(data).some((customer) => customer.id === userId)) return refuse('用户不存在或已删除');
    if (!findProducts(data, params.productIds)) return noProduct();
    // Products the customer already has are left out silently; only when nothing new remains is
    // the request refused.
    const known = new Set(visible(data).filter((row) => row.userId === userId).map(({ productId }) => productId));
    const added = idList(params.productIds).filter((productId) => !known.has(productId));
    if (added.length === 0) return refuse('该产品已对用户可见');
    visible(data).push(...added.map((productId) => ({ id: newId(), userId, productId })));
    return ok(null, '添加成功');
  })
  .delete(`${root}/delete`, right, takes({ id }), (c) => {
    const rows = visible(c.var.data);
    const place = rows.findIndex((row) => row.id === text(c.var.params.id));
    if (place < 0) return refuse('记录不存在');
    rows.splice(place, 1);
    return ok(null, '删除成功');
  });
