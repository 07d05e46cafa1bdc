/** A product as it travels: with the figures of its orders, its channel and the texts of its codes. */
import type { Product } from '../../src/api/product.ts';
import { buildRoleDiscountColumns } from '../../src/api/product-rules.ts';
import { companies } from '../dictionaries.ts';
import { groupBy } from '../list.ts';
import { orders, type Order } from '../orders/orders.ts';
import type { StoredProduct } from './products.ts';
import { roles } from '../customers/roles.ts';
import { moment, type DataSet } from '../store.ts';
import { upperConfigs } from '../upper-configs.ts';
import { codedTexts } from './fields.ts';

const cents = (value: number): number => Math.round(value * 100) / 100;

function figuresOf({ limitType, totalLimitMoney, archivedOrders }: StoredProduct, ordered: readonly Order[]) {
  const sum = (list: readonly Order[], field: 'price' | 'refundMoney' | 'profit') =>
    list.reduce((total, order) => total + order[field], 0);
  const today = ordered.filter((order) => order.gmtCreate >= moment().slice(0, 10));
  const orderTotalNum = archivedOrders.num + ordered.length;
  const orderActualMoney = cents(archivedOrders.money + sum(ordered, 'price'));
  const unpaid = ordered.filter((order) => order.orderStatus !== 10);
  return {
    todayTotalNum: today.length,
    todayTotalCount: today.length,
    todayOrderMoney: cents(sum(today, 'price')),
    orderTotalNum,
    orderTotalCount: orderTotalNum,
    orderActualMoney,
    orderRefundMoney: cents(sum(unpaid, 'refundMoney')),
    orderInRefundMoney: cents(sum(unpaid, 'refundMoney') + sum(unpaid, 'profit')),
    leftLimitMoney:
      totalLimitMoney === null ? null : Math.max(0, cents(totalLimitMoney - (limitType === 1 ? orderTotalNum : orderActualMoney))),
  };
}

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
  const ordered = groupBy(orders(data), (order) => order.productId);
  return products.map((product) => {
    const fields = Object.fromEntries(Object.entries(product).filter(([name]) => !apart.has(name))) as typeof product;
    const companyIds = product.companies.map((share) => String(share.companyId));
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
