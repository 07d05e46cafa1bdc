/** Finding deleted products, taking them back, and deleting them for good. */
import { idList, needs, newArea, ok, refuse, text } from '../area.ts';
import { idsArray, idsText, oneOf, takes } from '../forms.ts';
import { pageOf, type Rules } from '../list.ts';
import { purgeOrders } from '../orders/orders.ts';
import type { DataSet } from '../store.ts';
import { writeDown } from './log.ts';
import { deletedProducts, noProduct, products, type StoredProduct } from './products.ts';
import { toRecords } from './record.ts';

const rules: Rules<StoredProduct> = { name: ({ name }, value) => name.toLowerCase().includes(value.toLowerCase()) };

/**
 * A purged product stays in the list of deleted ones with its mark. Listing, restoring and purging
 * all go through here, so none of them meets it again.
 */
const inBin = (data: DataSet): StoredProduct[] => deletedProducts(data).filter(({ purged }) => !purged);

/**
 * All or nothing: one id that is unknown or already purged makes the result undefined, and the
 * callers then change nothing. The set drops repeated ids first, so 5, 5, 7 needs two products,
 * not three.
 */
function findDeleted(data: DataSet, ids: unknown): StoredProduct[] | undefined {
  const wanted = new Set(idList(ids));
  const found = inBin(data).filter(({ id }) => wanted.has(String(id)));
  return found.length === wanted.size ? found : undefined;
}

const root = '/quenta/qntProduct';
const right = needs('/recyclebin/product');

export const recycledProducts = newArea()
  .get(`${root}/listDel`, right, (c) => {
    const { data } = c.var;
    const { sortWay, ...query } = c.var.params;
    // The wording is only compared, not interpreted; the order itself is fixed in the call of
    // pageOf.
    if (text(sortWay) !== 'a.delete_time desc') return refuse(`不支持的排序方式：${text(sortWay)}`);
    // The page is cut before toRecords runs, so figures are worked out only for the products
    // shown.
    const page = pageOf(inBin(data), { ...query, column: 'deleteTime', order: 'desc' }, rules);
    return ok({ ...page, records: toRecords(data, page.records) });
  })
  .post(`${root}/recover`, right, (c) => {
    if (!idsArray.fits(c.var.body)) return refuse(`请求体应为${idsArray.name}`);
    const { data } = c.var;
    const found = findDeleted(data, c.var.body);
    if (!found) return noProduct();
    const bin = deletedProducts(data);
    // Emptied and refilled in place, because the list that deletedProducts hands out has to lose
    // the products; a filtered copy would leave them in the bin.
    bin.splice(0, Infinity, ...bin.filter((product) => !found.includes(product)));
    for (const product of found) {
      delete product.deleteTime;
      writeDown(c.var, product, 'RESTORE', '回收站');
    }
    products(data).unshift(...found);
    return ok(null, `已恢复 ${found.length} 个产品`);
  })
  .delete(`${root}/removeBatch`, needs('order:removeOrder'), takes({ ids: idsText, deleteOrders: oneOf('1', '0') }), (c) => {
    const { data, params } = c.var;
    const found = findDeleted(data, params.ids);
    if (!found) return noProduct();
    for (const product of found) product.purged = true;
    // Orders hold the product's id as text, hence String(id). With '0' the orders stay, though
    // their product can no longer be restored.
    if (params.deleteOrders === '1') purgeOrders(data, (order) => found.some(({ id }) => String(id) === order.productId));
    return ok(null, `已彻底删除 ${found.length} 个产品`);
  });
