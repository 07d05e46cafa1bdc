/** What customers have sent in: on its way, signed for, sent back or paid for. */
import type { ForwardingOrder } from '../../src/api/forwarding.ts';
import { roundDouble } from '../../src/utils/decimal.ts';
import { customers } from '../customers/customers.ts';
import { picture } from '../pictures.ts';
import { moment, newId, seeded } from '../store.ts';
import { forwardingAddresses } from './addresses.ts';
import { forwardingProducts } from './products.ts';

/**
 * The fields below are present on each stored order, so the filters and reckon read them without
 * checking.
 */
export interface StoredOrder extends ForwardingOrder {
  id: string;
  orderNo: string;
  productId: string;
  userId: string;
  mcount: number;
  receivePrice: number;
  outPrice: number;
  shippingFee: number;
  outOtherCost: number;
  deductAmount: number;
  /**
   * 1 on its way, 2 signed for, 3 sent back; from 4 on the order counts as settled.
   */
  orderStatus: number;
  isProblem: number;
  /**
   * Begins with the day, which the product list compares with today's for the daily quota.
   */
  reportTime: string;
  /** These follow from those above. */
  expectedSettleAmount: number;
  outTotalAmount: number;
  profitAmount: number;
}

/** After a change of what the amounts follow from. */
export function reckon(order: StoredOrder): StoredOrder {
  // Works on the order itself and returns the same object. Whoever changes one of these six fields
  // has to call it again.
  const { receivePrice, outPrice, mcount, shippingFee, deductAmount, outOtherCost } = order;
  // Never below zero: 10 × 2 + 8 − 50 would be −22 and gives 0.
  order.expectedSettleAmount = Math.max(0, roundDouble(receivePrice * mcount + shippingFee - deductAmount));
  order.outTotalAmount = roundDouble(outPrice * mcount);
  // Needs the two amounts above to be new already. With 93 received and 97 paid out for 2 pieces,
  // shipping 8, deduction 10 and other cost 2, they are 184 and 194, and the profit is 194 − 184 −
  // 2 = 8.
  order.profitAmount = roundDouble(order.outTotalAmount - order.expectedSettleAmount - outOtherCost);
  return order;
}

/** How far orders have come after so many days. */
const statusAfter = (age: number, index: number): number => (age < 3 ? 1 : age < 8 ? [1, 2, 2][index % 3]! : [2, 5, 5, 3, 5, 4, 5][index % 7]!);

/**
 * Built on the products, customers and addresses, whose lists must be long enough for the indexes
 * taken below: 30, 60 and 6.
 */
export const forwardingOrders = seeded((data): StoredOrder[] => {
  const goods = forwardingProducts(data);
  const people = customers(data);
  const addresses = forwardingAddresses(data);
  const courier = ['SF', 'JDX0', 'YT', 'ZTO'];
  // Six orders a day, newest first, so 360 reach back over ages 0 to 59.
  return Array.from({ length: 360 }, (_, index) => {
    // 7 and 30 share no factor, so the steps pass through all of the first 30 products before
    // repeating.
    const product = goods[(index * 7) % 30]!;
    const age = Math.floor(index / 6);
    const clock = `${String(9 + (index % 9)).padStart(2, '0')}:${String((index * 13) % 60).padStart(2, '0')}:00`;
    const orderStatus = statusAfter(age, index);
    const isProblem = Number(index % 11 === 7);
    // Days after the report, but not later than today: an order of age 4 would be settled tomorrow
    // by at(5), and gets today instead.
    const at = (days: number) => moment(Math.min(-age + days, 0), clock);
    // The three amounts are set to 0 in the literal and filled in here.
    return reckon({
      id: newId(),
      orderNo: `SH${moment(-age).slice(2, 10).replaceAll('-', '')}${String(index).padStart(4, '0')}`,
      productId: product.id,
      userId: people[(index * 5) % 60]!.id,
      activityName: product.goodsName,
      goodsName: product.goodsName,
      barcode: product.barcode,
      goodsType: product.goodsType,
      mcount: 1 + (index % 4),
      receivePrice: product.receivePrice,
      outPrice: product.outPrice,
      shippingFee: index % 3 === 0 ? 8 : 0,
      outOtherCost: index % 5 === 0 ? 2 : 0,
      deductAmount: isProblem ? 10 : 0,
      trafficOrderNo: `${courier[index % 4]}${String(3_920_000_000 + index * 48_611)}`,
      forwardingAddress: addresses[index % 6]!.fullAddressText,
      orderStatus,
      isProblem,
      problemReason: isProblem ? '外箱破损' : '',
      shippingImg: picture('parcel', `发货 ${index}`),
      signImg: orderStatus === 1 ? '' : [0, 1, 2].slice(0, 1 + (index % 3)).map((place) => picture('parcel', `签收 ${index}-${place}`)).join(),
      problemImg: isProblem ? picture('parcel', `破损 ${index}`) : '',
      reportTime: at(0),
      signTime: orderStatus === 1 ? '' : at(2),
      returnTime: orderStatus === 3 ? at(3) : '',
      settleTime: orderStatus >= 4 ? at(5) : '',
      settlePayWay: orderStatus >= 4 ? String(1 + (index % 3)) : '',
      settleNote: '',
      remark: '',
      updateTime: at(5),
      expectedSettleAmount: 0,
      outTotalAmount: 0,
      profitAmount: 0,
    });
  });
});
