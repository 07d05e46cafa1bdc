/** What is done with products beyond setting a value: links, copies, place on top, orders, the recycle bin. */
import { randomBytes } from 'node:crypto';
import { idList, needs, newArea, ok, refuse, text } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { companies } from '../companies.ts';
import { id, idsArray, idsText, oneOf, takes } from '../forms.ts';
import { change as changeOrders } from '../orders/log.ts';
import { deleteOrders, orders } from '../orders/orders.ts';
import { moment } from '../store.ts';
import { change, writeDown } from './log.ts';
import { addProduct, deletedProducts, findProduct, findProducts, noProduct, notPinned, products } from './products.ts';
import { toRecords } from './record.ts';
import { ownSkus, setOwnSkus } from './skus.ts';

const root = '/quenta/qntProduct';
/** More orders are not deleted along with products. */
const mostDeletedOrders = 3000;

/** Moves products, and their orders if wanted, to the recycle bin. */
function deleteProducts(asker: Asker, ids: unknown, withOrders: boolean): Response {
  // Both refusals come before the first write, so a refused request leaves products, orders and
  // log as they were.
  const { data } = asker;
  const found = findProducts(data, ids);
  if (!found) return noProduct();
  // The number of orders is taken from the records that `toRecords` builds, not from the stored
  // product. Exactly 3000 in total still passes.
  const orderCount = toRecords(data, found).reduce((total, record) => total + Number(record.orderTotalNum), 0);
  if (orderCount > mostDeletedOrders) return refuse('关联订单过多，请先删除订单');
  for (const product of found) writeDown(asker, product, 'DELETE', withOrders ? '删除产品及订单' : '删除产品');
  // The set compares objects by identity, so `findProducts` has to hand out the very objects that
  // are in the list, not copies.
  const doomed = new Set(found);
  const kept = products(data).filter((product) => !doomed.has(product));
  // Empties and refills the same array instead of replacing it, so code that already holds the
  // list sees the products gone.
  products(data).splice(0, Infinity, ...kept);
  // The newest deletions go to the front. The product objects themselves get the `deleteTime` and
  // move over; they are not copied.
  deletedProducts(data).unshift(...found.map((product) => Object.assign(product, { deleteTime: moment() })));
  // Orders hold the product id as text while products hold a number, hence the conversion; without
  // it no order would match.
  if (withOrders) deleteOrders(data, (order) => found.some((product) => String(product.id) === order.productId));
  return ok(null, '删除成功');
}

export const productActions = newArea()
  .get(`${root}/miniReportLink`, (c) => {
    const product = findProduct(c.var.data, c.var.params.productId);
    if (!product) return noProduct();
    // Each request draws a new link and overwrites the one before. Eight random bytes make 16
    // hexadecimal digits.
    product.miniReportLink = `weixin://dl/business/?t=${randomBytes(8).toString('hex')}`;
    product.miniReportLinkExpireTime = moment(30);
    const { miniReportLink, miniReportLinkExpireTime } = product;
    return ok({ miniReportLink, miniReportLinkExpireTime });
  })
  .post(`${root}/setTop`, needs('product:setTop'), takes({ id, hasTop: oneOf('1', '0') }), (c) => {
    const product = findProduct(c.var.data, c.var.params.id);
    if (!product) return noProduct();
    const pin = c.var.params.hasTop === '1';
    // One below the smallest value puts the product ahead of those pinned earlier: if the smallest
    // is 5, it gets 4. The values may go below zero. Unpinning sets the common `notPinned` value,
    // not the place the product had before.
    const first = Math.min(...products(c.var.data).map((one) => one.topOrder));
    change(c.var, [product], { topOrder: pin ? first - 1 : notPinned }, pin ? '置顶' : '取消置顶');
    return ok(null, pin ? '置顶成功' : '已取消置顶');
  })
  .post(`${root}/copy`, needs('product:insert'), takes({ id }), (c) => {
    const { data } = c.var;
    const product = findProduct(data, c.var.params.id);
    if (!product) return noProduct();
    // A deep clone, so that later edits to nested values such as the companies do not reach the
    // original. The fields after the spread win over the cloned ones; the link is cleared because
    // it belongs to the original.
    const copy = addProduct(data, {
      ...structuredClone(product),
      name: `${product.name}-复制`,
      totalLimitMoney: 100_000,
      miniReportLink: undefined,
      miniReportLinkExpireTime: undefined,
    });
    // SKUs are kept apart from the product object, so the clone does not bring them along.
    setOwnSkus(data, copy, ownSkus(data, product));
    writeDown(c.var, copy, 'COPY', `复制自 ${product.id}`);
    return ok(null, '复制成功');
  })
  .post(`${root}/syncUpperProductOrderStatusByCheck`, needs('product:syncUpperOrderStatus'), takes({ productId: id }), (c) => {
    const product = findProduct(c.var.data, c.var.params.productId);
    if (!product) return noProduct();
    if (!product.upperProductId) return refuse('该产品没有上级产品');
    // The filter makes an array of its own, so its length still gives the number of changed orders
    // after their status is no longer 0.
    const waiting = orders(c.var.data).filter((order) => order.productId === String(product.id) && order.upperOrderStatus === 0);
    changeOrders(c.var, waiting, { upperOrderStatus: 1 }, '同步上级状态');
    return ok(null, `同步完成，更新 ${waiting.length} 条订单`);
  })
  .post(`${root}/splitRefundCompany`, needs('product:splitCompanyRefund'), (c) => {
    // The ids are the whole body here, not a named parameter, so the check is made by hand instead
    // of through `takes`.
    if (!idsArray.fits(c.var.body)) return refuse(`请求体应为${idsArray.name}`);
    const found = findProducts(c.var.data, c.var.body);
    if (!found) return noProduct();
    // Looks at the whole selection before the first order changes, so one product without
    // companies stops everything. It also guarantees that `companies[0]` exists below.
    const bare = found.find((product) => product.companies.length === 0);
    if (bare) return refuse(`产品“${bare.name}”没有配置公司`);
    let count = 0;
    for (const product of found) {
      // The payouts are shared out by the companies' percentages.
      const payouts = orders(c.var.data).filter((order) => order.productId === String(product.id) && order.orderStatus === 9);
      payouts.forEach((order, index) => {
        // Places each payout in the middle of its equal slice of 0 to 100: four payouts stand at
        // 12.5, 37.5, 62.5 and 87.5.
        let left = ((index + 0.5) / payouts.length) * 100;
        // Subtracts percentages until the point is used up. With shares of 60 and 40, the points
        // 12.5 and 37.5 fall to the first company; 62.5 leaves 2.5 after the first and goes to the
        // second, as does 87.5. If the percentages add up to less than the point, the first
        // company takes the order.
        const share = product.companies.find((company) => (left -= company.commissionPercent) <= 0) ?? product.companies[0]!;
        changeOrders(c.var, [order], { companyId: String(share.companyId) }, '拆分返款公司');
      });
      count += payouts.length;
    }
    return ok(null, `已分配 ${count} 条待打款订单`);
  })
  .delete(`${root}/delete`, needs('product:delete'), takes({ id, deleteOrders: oneOf('1', '0') }), (c) =>
    deleteProducts(c.var, c.var.params.id, c.var.params.deleteOrders === '1'),
  )
  .delete(`${root}/deleteBatch`, needs('product:delete'), takes({ ids: idsText, deleteOrders: oneOf('1', '0') }), (c) =>
    deleteProducts(c.var, c.var.params.ids, c.var.params.deleteOrders === '1'),
  )
  .post(
    '/quenta/velquoProductInvoice/distribute',
    needs('product:configInvoice'),
    takes({ productIdList: idsText, userIdList: idsText, invoiceTitleId: id, invoiceType: oneOf('1', '2') }),
    (c) => {
      const { productIdList, userIdList, invoiceTitleId, invoiceType } = c.var.params;
      const found = findProducts(c.var.data, productIdList);
      if (!found) return noProduct();
      const company = companies[text(invoiceTitleId)];
      if (!company) return refuse('发票抬头不存在');
      // The summary is the same for the whole selection, so it is built once and then logged for
      // each product.
      const after = `${company}，${invoiceType === '1' ? '普票' : '专票'}，${idList(userIdList).length} 个用户`;
      for (const product of found) {
        writeDown(c.var, product, 'UPDATE', '发票配置', { invoice: { field_label: '开票', before: null, after } });
      }
      return ok(null, '发票配置成功');
    },
  );
