/** Finding orders, their ids and their sums. */
import type { Order as OrderRecord } from '../../src/api/order.ts';
import type { Account } from '../accounts/account.ts';
import { newArea, noRight, ok, refuse, type Params } from '../area.ts';
import { pageOf } from '../list.ts';
import { moment } from '../store.ts';
import { filtersIn, selectOrders, unknownFilter } from './filters.ts';
import { cents, isLost, type Order } from './order.ts';
import { mayOpenBin, selectDeletedOrders } from './recycled.ts';
import { toRecords } from './record.ts';

type Money = 'price' | 'refundMoney' | 'publicRefundMoney' | 'inRefundMoney' | 'profit';

/**
 * Rounding comes once, after adding, so float noise such as 0.1 + 0.2 ends as 0.3. An empty list
 * gives 0.
 */
export const sumOf = (orders: readonly Order[], field: Money | 'mcount'): number => cents(orders.reduce((total, order) => total + order[field], 0));

/** Days that the sums go back when nothing is asked for. */
const defaultRange = 365;

/** Lost orders count in none of them. */
function statisticsOf(found: readonly Order[], isFiltered: boolean) {
  // With no filter asked, the offset is 1 - 365 = -364 days, so today itself is the last of the
  // 365 days. A filtered search gets no lower bound here.
  const first = isFiltered ? '' : moment(1 - defaultRange, '00:00:00');
  const counted = found.filter((order) => !isLost(order) && order.gmtCreate >= first);
  // Times are compared as text, which works because they run from year down to second. The first
  // ten characters are the bare day, which sorts before every time on that day.
  const today = counted.filter((order) => order.gmtCreate >= moment().slice(0, 10));
  const total = sumOf(counted, 'price');
  return {
    orderTotalNum: counted.length,
    totalCount: sumOf(counted, 'mcount'),
    todayTotalMoney: sumOf(today, 'price'),
    orderAvgMoney: counted.length > 0 ? cents(total / counted.length) : 0,
    orderActualMoney: total,
    orderRefundMoney: sumOf(counted, 'refundMoney'),
    publicOrderRefundMoney: sumOf(counted, 'publicRefundMoney'),
    upperRefundMoney: sumOf(counted, 'inRefundMoney'),
    profit: sumOf(counted, 'profit'),
    todayProfit: sumOf(today, 'profit'),
    orderStatDefaultRangeApplied: !isFiltered,
    orderStatDefaultRangeDays: defaultRange,
  };
}

/** What the business earns by an order, and what that follows from. */
const earnings = ['inDiscount', 'managerInDiscount', 'upperDiscount', 'inRefundMoney', 'upperRefundMoney', 'profit'];

/** Earnings stay with the server for whoever may not see their columns. */
function seenBy({ permissions }: Account): (order: OrderRecord) => OrderRecord {
  // The permission for a column is its field name behind a prefix, as in ordercolumn:profit.
  const hidden = earnings.filter((name) => !permissions.has(`ordercolumn:${name}`));
  // Whoever may see all of them gets the record as it is; others get a copy without the hidden
  // keys, so the record passed in is not altered.
  return hidden.length === 0 ? (order) => order : (order) => Object.fromEntries(Object.entries(order).filter(([name]) => !hidden.includes(name))) as OrderRecord;
}

/** The report is made by these only. */
const reportFilters = new Set(['gmtCreate_begin', 'gmtCreate_end', 'orderStatuses', 'userIds']);

const root = '/quenta/qntOrder';

export const orderList = newArea()
  .post(`${root}/list`, (c) => {
    const { data, params, user } = c.var;
    const found = selectOrders(data, params);
    if ('unknown' in found) return unknownFilter(found);
    // Only the two paging values go on, because params holds the filters as well.
    const page = pageOf(found, pagingOf(params));
    // Paging comes first, so records are built for one page and not for all orders found.
    return ok({ ...page, records: toRecords(data, page.records).map(seenBy(user)) });
  })
  .post(`${root}/:sums{staticMoney(FromReport)?}`, (c) => {
    const { data, params } = c.var;
    const filters = filtersIn(params);
    const foreign = filters.find((name) => !reportFilters.has(name));
    // The report route is refused at the first filter outside its set, while plain staticMoney
    // goes on with any filter that selectOrders knows.
    if (foreign && c.req.param('sums') !== 'staticMoney') return refuse(`报表不支持按 ${foreign} 统计`);
    const found = selectOrders(data, params);
    return 'unknown' in found ? unknownFilter(found) : ok(statisticsOf(found, filters.length > 0));
  })
  .post('/order/condition/queryOrderIds', (c) => {
    const { data, user } = c.var;
    const { hasDelete, ...query } = c.var.params;
    // hasDelete was split off above because it chooses where to search and is no filter. The right
    // is checked before deleted orders are looked up.
    if (hasDelete === 1 && !user.permissions.has(mayOpenBin)) return noRight();
    const found = hasDelete === 1 ? selectDeletedOrders(data, query) : selectOrders(data, query);
    return 'unknown' in found ? unknownFilter(found) : ok(found.map((order) => order.id));
  });

/**
 * Declared below its use, which works because the handlers run on a request, after the module has
 * loaded.
 */
const pagingOf = ({ pageNo, pageSize }: Params): Params => ({ pageNo, pageSize });
