/**
 * What one page leaves for another that is shown later: a filter for the order tab, a word
 * that a list has changed. Read once; kept in memory only, so that a restart forgets it.
 */

/** Fields of the order query, as the home dashboard's counters set them. Times are "YYYY-MM-DD HH:mm:ss". */
export interface HomeOrderTaskFilter {
  gmtCreate_begin?: string;
  gmtCreate_end?: string;
  orderStatuses?: string;
  productSource?: 'brick' | 'self';
  upperOrderStatus?: string;
  upperOrderStatusNull?: true;
  failProcessStatus?: string;
  upperChannelStatus?: string;
  hasReportUpper?: 'Y' | 'N';
}

interface Handovers {
  /** For the order tab, which reads the three filters in this order; the last one present wins. */
  homeOrderTaskFilter: HomeOrderTaskFilter;
  productOrderFilter: { productId: string; productName: string };
  warehouseOrderFilter: { trafficOrderNo: string };
  /** For the order form: the record of the card that opened it. */
  orderFormPrefill: { id: string | number; [field: string]: unknown };
  /** For the order tab: the order that the form has just saved. */
  updatedOrderId: string;
  /** For the product tab: the id of the product that the form has just saved; empty for a new one. */
  needRefreshProductList: string;
  /** For the goods library; without an id the item is new. */
  savedGoods: { id: string; barcode: string };
  /** For the record list of a warehouse file: parcels have been written meanwhile. */
  warehouseListNeedsRefresh: true;
}

let left: Partial<Handovers> = {};

export function handOver<Key extends keyof Handovers>(key: Key, value: Handovers[Key]): void {
  left[key] = value;
}

/** Gives a value once. */
export function takeHandover<Key extends keyof Handovers>(key: Key): Handovers[Key] | undefined {
  const value = left[key];
  delete left[key];
  return value;
}

export function dropHandovers(): void {
  left = {};
}
