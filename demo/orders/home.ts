/** What the home page says of the orders. */
import { newArea, ok, text, type Params } from '../area.ts';
import { groupBy } from '../list.ts';
import { moment, type DataSet } from '../store.ts';
import { sumOf } from './list.ts';
import { isLost, type Order } from './order.ts';
import { orders } from './orders.ts';

/**
 * Sums up orders for the home page: totals for today, this month and this year, counters of open
 * work, and charts over a chosen span. Totals and charts leave lost orders out, while the counters
 * look at all orders of the last 90 days. Each sales figure comes from the same four numbers,
 * reckoned for whatever list of orders is handed in.
 */
function figuresOf(list: readonly Order[]) {
  return { price: sumOf(list, 'price'), num: list.length, profit: sumOf(list, 'profit'), refund: sumOf(list, 'refundMoney') };
}

/** Days that the counters of open work look back. */
const taskQueryDays = 90;

/** "20260131235959" as the records write it. */
const timeOf = (digits: string): string => digits.replace(/(....)(..)(..)(..)(..)(..)/, '$1-$2-$3 $4:$5:$6');

function salesCharts(all: readonly Order[], params: Params) {
  const [from, to] = [timeOf(text(params.startTime)), timeOf(text(params.endTime))];
  // Both ends are included; the times compare as text because they share one form.
  const list = all.filter(({ gmtCreate }) => gmtCreate >= from && gmtCreate <= to);

  // Days without orders show as well, but none before the first order of all.
  const days = new Map<string, Order[]>();
  // Orders are kept newest first, so the last one is the oldest. If the span starts on January 1
  // and the oldest order is from January 10, the chart starts on January 10. Without orders, the
  // end of the span stands in.
  const first = Math.max(Date.parse(from), Date.parse(`${(all.at(-1)?.gmtCreate ?? to).slice(0, 10)} 00:00:00`));
  // Steps by one day in milliseconds; moment takes the distance from now in days, so a day in the
  // past gives a negative number. A Map keeps its order of insertion, so putting the days in
  // beforehand also puts the chart in order.
  for (let day = first; day <= Date.parse(to); day += 86_400_000) days.set(moment((day - Date.now()) / 86_400_000).slice(0, 10), []);
  const trend = [...groupBy(list, (order) => order.gmtCreate.slice(0, 10), days)].map(
    ([x, list]) => [x, figuresOf(list)] as const,
  );
  const products = [...groupBy(list, (order) => order.productName)].map(
    ([name, list]) => [name, figuresOf(list)] as const,
  );
  const trendOf = (figure: 'price' | 'num' | 'profit') => trend.map(([x, figures]) => ({ x, y: figures[figure] }));
  // The sort works on the fresh array from map, so the three rankings don't disturb each other.
  const rankBy = (figure: 'price' | 'num' | 'profit') =>
    products.map(([name, figures]) => ({ name, total: figures[figure] })).sort((a, b) => b.total - a.total);
  return {
    priceTrend: trendOf('price'),
    numTrend: trendOf('num'),
    profitTrend: trendOf('profit'),
    productOrderPriceRank: rankBy('price'),
    productOrderNumRank: rankBy('num'),
    productOrderProfitRank: rankBy('profit'),
  };
}

/** Lost orders count in no sum. */
const sold = (data: DataSet): Order[] => orders(data).filter((order) => !isLost(order));

export const homeFigures = newArea()
  .post('/quenta/qntOrder/queryChartsStat', (c) => {
    const all = sold(c.var.data);
    // A shortened time works as a start, since a longer text sorts after its own beginning:
    // "2026-01-31 08:00:00" is greater than "2026-01".
    const since = (start: string) => figuresOf(all.filter((order) => order.gmtCreate >= start));
    // The first 10 characters give the day, 7 the month and 4 the year.
    const [day, month, year] = [since(moment().slice(0, 10)), since(moment().slice(0, 7)), since(moment().slice(0, 4))];
    return ok({
      todayOrderPrice: day.price,
      todayOrderNum: day.num,
      todayProfit: day.profit,
      todayRefundPrice: day.refund,
      monthOrderPrice: month.price,
      monthOrderNum: month.num,
      monthProfit: month.profit,
      monthRefundPrice: month.refund,
      totalPrice: year.price,
      totalOrderNum: year.num,
      totalProfit: year.profit,
      totalRefundPrice: year.refund,
    });
  })
  .post('/quenta/qntOrder/statOrderProcessTask', (c) => {
    // Today counts as one of the days: 1 - 90 goes back 89 days, to midnight.
    const first = moment(1 - taskQueryDays, '00:00:00');
    const list = orders(c.var.data).filter((order) => order.gmtCreate >= first);
    const count = (test: (order: Order) => boolean) => list.filter(test).length;
    // null and 0 differ here: null marks an order with no upper status at all, as a new one gets
    // when its product has no upperProductId, while 0 is counted as not yet reported.
    const isOwn = (order: Order) => order.upperOrderStatus === null;
    return ok({
      todayOrderNum: count((order) => order.gmtCreate >= moment().slice(0, 10)),
      unAuditOrderNum: count((order) => order.orderStatus === 6),
      unPayOrderNum: count((order) => order.orderStatus === 9),
      brickUnReportOrderNum: count((order) => order.upperOrderStatus === 0),
      brickUpdateFailOrderNum: count((order) => !isOwn(order) && order.failProcessStatus === 1),
      selfUnReportOrderNum: count((order) => isOwn(order) && order.upperChannelStatus === 1),
      unPushOrderNum: count((order) => isOwn(order) && order.hasReportUpper === 'N'),
      miniOrderTaskQueryDays: taskQueryDays,
    });
  })
  .post('/quenta/qntOrder/queryCharts', (c) => ok(salesCharts(sold(c.var.data), c.var.params)));
