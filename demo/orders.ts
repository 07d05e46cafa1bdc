/** Orders of the last year, and the figures that follow from them. */
import { newArea, ok, text, type Params } from './area.ts';
import { firstProducts } from './products.ts';
import { moment, newId, seeded, type DataSet } from './store.ts';

export interface Order {
  id: string;
  orderNo: string;
  gmtCreate: string;
  productId: string;
  productName: string;
  price: number;
  refundMoney: number;
  profit: number;
  /** 1 reported, 2 followed up, 4 submitted, 6 refund to be audited, 9 to be paid, 10 refunded, 21 refused. */
  orderStatus: number;
  /** Absent: the shop's own goods; else the state at the upstream, 0 = not reported yet. */
  upperOrderStatus: number | null;
  /** 1: a push to the upstream has failed. */
  failProcessStatus: number;
  /** 1: an own order that its channel does not know yet. */
  upperChannelStatus: number;
  hasReportUpper: 'Y' | 'N';
  /** In the unit of the product's refund way. */
  discount?: number | null;
  /** Why the refund was refused. */
  auditFailReason?: string;
  /** Who pays the refund, where products have several companies. */
  companyName?: string;
}

/** Products that sell at present; the first sell best. */
const sellingProducts = 40;

/** The same sequence each time, so that demo and tests always see the same orders. */
function dice(): () => number {
  // The product stays below about 1.04e14, well inside the exact integers of a double. The modulus
  // is prime and the state starts above 0, so it never becomes 0 and the results lie strictly
  // between 0 and 1.
  let state = 20_260_101;
  return () => (state = (state * 48_271) % 2_147_483_647) / 2_147_483_647;
}

export const orders = seeded((data): Order[] => {
  const goods = firstProducts(data);
  // Every draw moves the sequence on. Adding, removing or reordering a call of random or below,
  // also one behind a condition, changes the orders made after it.
  const random = dice();
  const below = (limit: number) => Math.floor(random() * limit);
  const minutesToday = new Date().getHours() * 60 + new Date().getMinutes();
  const list: Order[] = [];
  for (let age = 400; age >= 0; age--) {
    // Days more than 45 back get 2 to 4 orders, later ones 9 to 18.
    const count = age > 45 ? 2 + below(3) : 9 + below(10);
    const lastMinute = age === 0 ? minutesToday : 23 * 60;
    for (let number = 1; number <= count; number++) {
      // Spreads the orders evenly and leaves the end free. With 600 minutes gone today and 9
      // orders they fall on minutes 60, 120 and so on to 540, so today's orders do not run ahead
      // of the clock.
      const minute = Math.floor((lastMinute * number) / (count + 1));
      const two = (value: number) => String(value).padStart(2, '0');
      const gmtCreate = moment(-age, `${two(Math.floor(minute / 60))}:${two(minute % 60)}:${two(below(60))}`);
      // The smallest of three draws favours the front of the list: the first product comes up in
      // about 7% of orders instead of 2.5%. The index can reach 39, so firstProducts has to give
      // at least 40 products.
      const product = goods[Math.min(below(sellingProducts), below(sellingProducts), below(sellingProducts))]!;
      // One to three pieces at 96 to 100 percent of the sale price. The percentage is not divided
      // out before rounding, so the result is in cents: 50 × 2 × 98 = 9800, which becomes 98.00.
      const price = Math.round(product.salePrice * (1 + below(3)) * (96 + random() * 4)) / 100;
      const fromUpstream = random() < 0.6;
      const recent = age < 5;
      // Status follows age: past 20 days an order is refunded or refused, four to one; under 5
      // days it is still early in its course; between them it is in audit, payment or refunded. A
      // price of 98 gives a refund of round(98 × 93) / 100 = 91.14, and a profit of 3 to 8
      // percent.
      list.push({
        id: newId(),
        orderNo: gmtCreate.slice(0, 10).replaceAll('-', '') + String(number).padStart(5, '0'),
        gmtCreate,
        productId: String(product.id),
        productName: product.name,
        price,
        refundMoney: Math.round(price * 93) / 100,
        profit: Math.round(price * (3 + below(6))) / 100,
        orderStatus: age > 20 ? [10, 10, 10, 10, 21][below(5)]! : recent ? [1, 2, 4, 4, 6][below(5)]! : [6, 9, 10, 10, 10][below(5)]!,
        upperOrderStatus: fromUpstream ? (recent && random() < 0.3 ? 0 : 1) : null,
        failProcessStatus: fromUpstream && recent && random() < 0.1 ? 1 : 0,
        upperChannelStatus: recent && random() < 0.4 ? 1 : 2,
        hasReportUpper: recent && random() < 0.5 ? 'N' : 'Y',
      });
    }
  }
  // Built from the oldest day on, then turned round. salesCharts relies on this when it takes the
  // last entry as the earliest.
  return list.reverse();
});

/** The recycle bin. */
export const deletedOrders = seeded((): (Order & { deleteTime: string })[] => []);

/**
 * The test runs twice on each order, once for the bin and once for what stays, so it must give the
 * same answer both times or an order could be lost or doubled.
 */
export function deleteOrders(data: DataSet, test: (order: Order) => boolean): void {
  const all = orders(data);
  const deleteTime = moment();
  // The bin gets copies with the time of deletion, the latest deletion in front. This has to come
  // before the list is cut down.
  deletedOrders(data).unshift(...all.filter(test).map((order) => ({ ...order, deleteTime })));
  // The array is emptied and refilled in place, because orders(data) hands out this same array.
  // The filter is evaluated before splice removes anything.
  all.splice(0, all.length, ...all.filter((order) => !test(order)));
}

function figuresOf(list: readonly Order[]) {
  // Rounded to cents once at the end, as adding decimals leaves traces such as
  // 0.30000000000000004.
  const sum = (field: 'price' | 'profit' | 'refundMoney') =>
    Math.round(list.reduce((total, order) => total + order[field], 0) * 100) / 100;
  return { price: sum('price'), num: list.length, profit: sum('profit'), refund: sum('refundMoney') };
}

/**
 * A map that is passed in is filled and returned itself, not copied.
 */
export function groupBy<Item>(list: readonly Item[], keyOf: (item: Item) => string, groups = new Map<string, Item[]>()) {
  for (const item of list) {
    const key = keyOf(item);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
}

/** Days that the counters of open work look back. */
const taskQueryDays = 90;

/** "20260131235959" as the records write it. */
const timeOf = (digits: string): string => digits.replace(/(....)(..)(..)(..)(..)(..)/, '$1-$2-$3 $4:$5:$6');

function salesCharts(all: readonly Order[], params: Params) {
  // Both limits take the form of gmtCreate, whose fixed width lets plain text comparison follow
  // time. Both ends are included.
  const [from, to] = [timeOf(text(params.startTime)), timeOf(text(params.endTime))];
  const list = all.filter(({ gmtCreate }) => gmtCreate >= from && gmtCreate <= to);

  // A long time reads by months, from the first one with orders. Days without orders show as well.
  const byMonth = Date.parse(to) - Date.parse(from) > 92 * 86_400_000;
  // Cuts '2026-01-31 10:00:00' to '2026-01' or '2026-01-31', which is both the key of the group
  // and the label on the chart.
  const periodOf = (time: string) => time.slice(0, byMonth ? 7 : 10);
  // Filled with empty periods before grouping, oldest first. A Map keeps the order of insertion,
  // so the trend runs forward in time although the list runs backward.
  const periods = new Map<string, Order[]>();
  const first = Date.parse(byMonth ? (list.at(-1)?.gmtCreate ?? to) : from);
  for (let day = first; day <= Date.parse(to); day += 86_400_000) {
    // moment takes an offset in days from now, so the day is turned into one. By months the same
    // key is set again for each day, which neither moves it nor loses orders, as groupBy runs
    // later.
    periods.set(periodOf(moment((day - Date.now()) / 86_400_000)), []);
  }
  const trend = [...groupBy(list, (order) => periodOf(order.gmtCreate), periods)].map(
    ([x, list]) => [x, figuresOf(list)] as const,
  );
  const products = [...groupBy(list, (order) => order.productName)].map(
    ([name, list]) => [name, figuresOf(list)] as const,
  );
  const trendOf = (figure: 'price' | 'num' | 'profit') => trend.map(([x, figures]) => ({ x, y: figures[figure] }));
  // Sorts a new array for each figure, so the three rankings do not disturb one another.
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

export const orderArea = newArea()
  .post('/quenta/qntOrder/queryChartsStat', (c) => {
    // A shortened time works as the start: '2026-01-31 10:00:00' >= '2026-01' holds, because a
    // longer text comes after its own beginning. The totals in the answer therefore cover the
    // current year.
    const since = (start: string) => figuresOf(orders(c.var.data).filter((order) => order.gmtCreate >= start));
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
    // Today counts as one of the 90 days, so the first lies 89 days back, from midnight.
    const first = moment(1 - taskQueryDays, '00:00:00');
    const list = orders(c.var.data).filter((order) => order.gmtCreate >= first);
    const count = (test: (order: Order) => boolean) => list.filter(test).length;
    // Null marks the shop's own goods. The counter that compares with 0 needs no such test, since
    // null === 0 is false.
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
  .post('/quenta/qntOrder/queryCharts', (c) => ok(salesCharts(orders(c.var.data), c.var.params)));
