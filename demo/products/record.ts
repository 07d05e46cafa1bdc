/** A product as it travels: with the figures of its orders, its channel and the texts of its codes. */
import type { Product } from '../../src/api/product.ts';
import { buildRoleDiscountColumns } from '../../src/api/product-rules.ts';
import { companies } from '../companies.ts';
import { groupBy } from '../list.ts';
import { sumOf } from '../orders/list.ts';
import { cents, isLost } from '../orders/order.ts';
import { orders, type Order } from '../orders/orders.ts';
import type { StoredProduct } from './products.ts';
import { roles } from '../customers/roles.ts';
import { moment, type DataSet } from '../store.ts';
import { upperConfigs } from '../upper-configs.ts';
import { codedTexts } from './fields.ts';

/** Lost orders count in none of them, as in the sums of the order list. */
function figuresOf({ limitType, totalLimitMoney, archivedOrders }: StoredProduct, all: readonly Order[]) {
  const ordered = all.filter((order) => !isLost(order));
  // Times are compared as text: one that begins with today's date and goes on is greater than the
  // bare date, so orders from the first second of the day count too.
  const today = ordered.filter((order) => order.gmtCreate >= moment().slice(0, 10));
  // The archive's num serves for orders and pieces alike: with a num of 30 and two listed orders
  // of 2 and 3 pieces, orderTotalNum is 32 and orderTotalCount 35.
  const orderTotalCount = archivedOrders.num + sumOf(ordered, 'mcount');
  const orderActualMoney = cents(archivedOrders.money + sumOf(ordered, 'price'));
  // Orders of status 10 drop out of the two refund sums only; they still count in the numbers,
  // pieces and money.
  const unpaid = ordered.filter((order) => order.orderStatus !== 10);
  // leftLimitMoney is counted in pieces when limitType is 1, else in money. A limit of 100 with
  // 110 pieces ordered gives 0, not -10; a null limit stays null.
  return {
    todayTotalNum: today.length,
    todayTotalCount: sumOf(today, 'mcount'),
    todayOrderMoney: sumOf(today, 'price'),
    orderTotalNum: archivedOrders.num + ordered.length,
    orderTotalCount,
    orderActualMoney,
    orderRefundMoney: sumOf(unpaid, 'refundMoney'),
    orderInRefundMoney: sumOf(unpaid, 'inRefundMoney'),
    leftLimitMoney:
      totalLimitMoney === null ? null : Math.max(0, cents(totalLimitMoney - (limitType === 1 ? orderTotalCount : orderActualMoney))),
  };
}

/**
 * Without a matching channel the result is undefined, and spreading that in toRecords adds no
 * columns.
 */
function channelOf(data: DataSet, { upperConfigId }: StoredProduct) {
  const channel = upperConfigs(data).find((one) => one.id === String(upperConfigId ?? ''));
  return (
    channel && {
      upperReportAccount: channel.reportAccount,
      upperReportPassword: channel.reportPassword,
      upperName: channel.upperName,
      upperReportPlatform: channel.platformName,
      upperHome: channel.upperHome,
    }
  );
}

/** The roles' discounts in the columns that belong to them. */
const roleColumns = (data: DataSet, { roleDiscounts }: StoredProduct) =>
  Object.fromEntries(
    buildRoleDiscountColumns(roles(data))
      .filter(({ roleId }) => roleDiscounts[roleId] !== undefined)
      .map(({ code, roleId }) => [code, roleDiscounts[roleId]]),
  );

/** Kept for the server itself, or told by calls of their own. */
const apart = new Set(['archivedOrders', 'roleDiscounts', 'roleProfits', 'planHtml', 'reportPopupsTip']);

export function toRecords(data: DataSet, products: readonly StoredProduct[]): Product[] {
  // Grouped once, so that each product looks up its orders instead of filtering the whole list.
  // The keys are text, hence String(product.id) below.
  const ordered = groupBy(orders(data), (order) => order.productId);
  return products.map((product) => {
    // A shallow copy: the stored product keeps the fields left out here, but nested arrays and
    // objects are still those of the store.
    const fields = Object.fromEntries(Object.entries(product).filter(([name]) => !apart.has(name))) as typeof product;
    const companyIds = product.companies.map((share) => String(share.companyId));
    // Later spreads win, so a computed figure or text replaces a stored field of the same name.
    return {
      ...fields,
      ...figuresOf(product, ordered.get(String(product.id)) ?? []),
      ...channelOf(data, product),
      ...roleColumns(data, product),
      ...codedTexts(data, product),
      companyIds: companyIds.join(','),
      companyIds_dictText: companyIds.map((id) => companies[id]).join(','),
    };
  });
}
