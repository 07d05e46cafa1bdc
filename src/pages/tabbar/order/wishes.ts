/** What other pages ask the order tab to show: by its address, or by what they left behind. */
import { takeHandover, type HomeOrderTaskFilter } from '@/utils/handover';
import type { OrderTab } from './context';
import { applyProductSource, type OrderFilterValues } from './filter/fields';

/**
 * Keyed by the receive mode as a string, the form in which takeAddress returns it. A mode outside
 * 1 to 3 has no title, so a lookup gives undefined.
 */
export const receiveModeTitles: Readonly<Record<string, string>> = {
  1: '官网直寄订单',
  2: '方案转寄订单',
  3: '散货转寄订单',
};

/** Parameters that are filters of their own name. */
const plainFields = [
  'upperOrderStatus',
  'upperOrderStatuses',
  'upperChannelStatus',
  'failProcessStatus',
  'hasReportUpper',
  'trafficOrderNo',
];

type Wish = Readonly<Record<string, unknown>>;

/**
 * The result holds each of its keys even when the wish lacks them, with '' for those, so assigning
 * it also blanks what was not asked for.
 */
function wishedFilters(wish: Wish): Partial<OrderFilterValues> {
  // Null and undefined become '' instead of the words "null" or "undefined"; numbers become
  // strings.
  const text = (key: string): string => String(wish[key] ?? '');
  // Both true and 'true' give 'true'. Anything else, '1' included, gives ''.
  const flag = (key: string): string => (text(key) === 'true' ? 'true' : '');
  // The date filters keep the day alone: '2027-01-05 23:59:59' is cut to '2027-01-05'.
  return {
    ...Object.fromEntries(plainFields.map((key) => [key, text(key)])),
    upperOrderStatusNull: flag('upperOrderStatusNull'),
    upperOrderStatusNotNull: flag('upperOrderStatusNotNull'),
    gmtCreate_begin: text('gmtCreate_begin').slice(0, 10),
    gmtCreate_end: text('gmtCreate_end').slice(0, 10),
  };
}

/**
 * The reset has to come first, or it would wipe the filters assigned here. Without a status
 * argument the status line is blanked too.
 */
function show(tab: OrderTab, filters: Partial<OrderFilterValues>, status = ''): void {
  tab.resetAllFilters();
  Object.assign(tab.filter.values, filters);
  tab.line.status = status;
}

/**
 * One of these being present, even as an empty string, is enough to replace the current filters. A
 * product name or a mode alone is not.
 */
const addressFields = ['productId', 'orderStatuses', 'upperOrderStatusNull', 'upperOrderStatusNotNull', 'gmtCreate_begin', 'gmtCreate_end', 'upperChannelStatuses', ...plainFields];

/** Applies the address of the page; gives its receive mode. */
export function takeAddress(tab: OrderTab, query: Readonly<Record<string, string>>): string {
  const { productId = '', productName = '', orderStatuses = '', upperChannelStatus, upperChannelStatuses = '', mode = '' } = query;
  if (addressFields.some((field) => query[field] !== undefined)) {
    // An empty upperChannelStatus also falls back to the plural parameter, because of ||.
    const filters = wishedFilters({ ...query, upperChannelStatus: upperChannelStatus || upperChannelStatuses });
    // A product name that comes without an id is dropped, since it would label a filter that is
    // not set.
    show(tab, { ...filters, productIds: productId, productName: productId && productName }, orderStatuses);
  }
  // Set after show, so that its reset cannot undo the mode. A mode alone leaves the other filters
  // as they are.
  if (mode) tab.filter.values.receiveMode = mode;
  return mode;
}

/** Applies what other pages left; of several the last one counts. */
export function takeHandovers(tab: OrderTab): boolean {
  // All three are taken before one is chosen, so those that lose are not left waiting for the next
  // call.
  const home = takeHandover('homeOrderTaskFilter') as (HomeOrderTaskFilter & { upperChannelStatuses?: string }) | undefined;
  const product = takeHandover('productOrderFilter');
  const waybill = takeHandover('warehouseOrderFilter');
  // The preference is fixed: waybill number, product, home. A handover without its number or id
  // falls through to the next.
  if (waybill?.trafficOrderNo) show(tab, { trafficOrderNo: waybill.trafficOrderNo });
  else if (product?.productId) show(tab, { productIds: product.productId, productName: product.productName });
  else if (home) {
    const upperChannelStatus = home.upperChannelStatuses ?? home.upperChannelStatus;
    show(tab, { ...wishedFilters({ ...home, upperChannelStatus }), productSource: home.productSource ?? '' }, home.orderStatuses);
    // Works on the tab's own values, so it must follow show, which puts the product source there.
    if (home.productSource) applyProductSource(tab.filter.values);
  } else return false;
  return true;
}
