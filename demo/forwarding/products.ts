/** Goods that customers send in to be sent on: what is taken, at which price and up to which quota. */
import type { ForwardingProduct } from '../../src/api/forwarding.ts';
import { picture } from '../pictures.ts';
import { catalogue } from '../products/catalogue.ts';
import { moment, newId, seeded } from '../store.ts';

/** Counts and sums follow from the orders. */
export interface StoredForwardingProduct extends ForwardingProduct {
  id: string;
  goodsName: string;
  barcode: string;
  /**
   * 1 for single goods, 2 for a set.
   */
  goodsType: number;
  receivePrice: number;
  outPrice: number;
  /**
   * Pieces that may be taken altogether; null sets no limit.
   */
  totalCount: number | null;
  /**
   * The same for one day.
   */
  dayCount: number | null;
  createTime: string;
}

/**
 * The demo orders draw on the first 30 of these, so the slice must not fall below that.
 */
export const forwardingProducts = seeded((): StoredForwardingProduct[] =>
  catalogue.slice(0, 42).map(({ name, price, barcode }, index) => {
    // Items 1, 5, 9 and so on are sets. Their barcode gets an F, which keeps it apart from that of
    // the single goods.
    const isScheme = index % 4 === 1;
    return {
      id: newId(),
      goodsType: isScheme ? 2 : 1,
      code: `S${(index * 7919 + 10_007).toString(36).toUpperCase()}`,
      goodsName: isScheme ? `${name} 三件套` : name,
      barcode: `${barcode}${isScheme ? 'F' : ''}`,
      detail: isScheme ? `${name} ×2\n赠品 ×1` : '',
      note: index % 5 === 0 ? '外箱须完好' : '',
      img: index % 3 === 0 ? picture('goods', name) : '',
      receivePrice: Math.round(price * 0.93),
      outPrice: Math.round(price * 0.97),
      hasCollectFreightFee: Number(index % 3 === 1),
      totalCount: index % 7 === 6 ? null : 200 + 50 * (index % 9),
      dayCount: index % 4 === 0 ? 30 : null,
      hasShelf: Number(index % 6 !== 5),
      reportStartTime: moment(-60, '00:00:00'),
      reportEndTime: index % 5 === 4 ? moment(20, '23:59:59') : null,
      createTime: moment(-index * 2, '10:12:00'),
    };
  }),
);

/** A new one is single goods, and gets its code here. */
export const newProduct = (fields: Partial<StoredForwardingProduct>): StoredForwardingProduct => {
  // Taken once, because the code is made from the same id. Its last eight characters must be
  // digits: 00000036 is 10 in base 36 and gives S10.
  const newest = newId();
  // Stands only where fields has no such key; a null in fields replaces it.
  const start = { goodsType: 1, receivePrice: 0, outPrice: 0, totalCount: null, dayCount: null, hasShelf: 1, hasCollectFreightFee: 0 };
  // Id, code and creation time come after the fields, so a caller can't set them.
  return { ...start, ...fields, id: newest, code: `S${Number(newest.slice(-8)).toString(36).toUpperCase()}`, createTime: moment() } as StoredForwardingProduct;
};
