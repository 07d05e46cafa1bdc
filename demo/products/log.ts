/** What happened to products. */
import type { Product } from '../../src/api/product.ts';
import { newArea, ok } from '../area.ts';
import { logEntry, newChangeLog, type Asker, type LogEntry } from '../change-log.ts';
import { id, number, takes } from '../forms.ts';
import { pageOf } from '../list.ts';
import { moment } from '../store.ts';
import { productFields, readField } from './fields.ts';
import { findProduct, noProduct, type StoredProduct } from './products.ts';

/** What happened to a product before anybody looked; some have a long history. */
function pastOf(product: StoredProduct): LogEntry[] {
  // The stored time has a space between date and time; the T makes it the ISO form that Date.parse
  // is certain to read.
  const start = Date.parse(product.gmtCreate.replace(' ', 'T'));
  // The id alone decides the length, so a product has the same number of entries each time: id
  // 10,482 leaves 6 by 9 and 2 by 4, which gives two changes.
  const count = product.id % 9 === 5 ? 43 : product.id % 4;
  const changes = Array.from({ length: count }, (_, index) => {
    // Quota changes come at every third index, and 3 steps of 5,000 equal the 15,000 added below,
    // so they join up: index 0 ends at 35,000 and index 3 starts from there.
    const quota = 20_000 + index * 5000;
    // Spreads the changes evenly between creation and now, oldest first. With three changes they
    // are 3/4, 1/2 and 1/4 of the product's age old, so none falls on the creation itself or in
    // the future.
    const age = (Date.now() - start) * (1 - (index + 1) / (count + 1));
    return logEntry(
      'UPDATE',
      index % 3 ? '批量上下架' : '额度设置',
      index % 3
        ? { hasShelf: { field_label: '上架状态', before: index % 2 ? '已上架' : '已下架', after: index % 2 ? '已下架' : '已上架' } }
        : { totalLimitMoney: { field_label: '总额度', before: index ? quota : null, after: quota + 15_000 } },
      { time: moment(-age / 86_400_000), by: index % 2 ? '陈思远' : '周岚' },
    );
  });
  // The changes were made oldest first; reversing them puts the newest on top and leaves the
  // creation as the last entry.
  return [...changes.reverse(), logEntry('CREATE', '新增产品', {}, { time: product.gmtCreate })];
}

const log = newChangeLog<StoredProduct>({
  // A field without a label is shown under its own name.
  labelOf: (field) => productFields[field]?.label ?? field,
  read: readField,
  pastOf: (_, product) => pastOf(product),
  changed: (product) => (product.gmtModified = moment()),
});
export const { writeDown } = log;
/** Values as they come in requests. */
export const change = (asker: Asker, products: readonly StoredProduct[], values: Partial<Product>, where: string): void =>
  log.change(asker, products, values as Partial<StoredProduct>, where);

export const productLog = newArea().post(
  '/quenta/qntProduct/auditLogs',
  takes({ productId: id, pageNo: number, pageSize: number }),
  (c) => {
    // Looks only among the products on the list, so the history of a deleted one can't be asked
    // for here.
    const product = findProduct(c.var.data, c.var.params.productId);
    return product ? ok(pageOf(log.logOf(c.var.data, product), c.var.params)) : noProduct();
  },
);
