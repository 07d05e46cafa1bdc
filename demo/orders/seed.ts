/** The orders that a data set begins with: 3,500 of the last 400 days, and those with a story of their own. */
import { staff } from '../accounts/accounts.ts';
import { couriers } from '../dictionaries.ts';
import { picture } from '../pictures.ts';
import { customFieldsOf } from '../products/custom-fields.ts';
import { firstProducts, type StoredProduct } from '../products/products.ts';
import { moment, newId, type DataSet } from '../store.ts';
import { activeCustomers, type Customer } from '../customers/customers.ts';
import { reckon, type Order } from './order.ts';
import { sampleOrders, type SampleOrder } from './samples.ts';
import { shippingAddressesOf } from './shipping.ts';

/** Products that sell at present; the first sell best. */
const sellingProducts = 40;

/** The same sequence each time, so that demo and tests always see the same orders. */
function dice(): () => number {
  // The modulus is prime and the seed lies between 0 and it, so the state never becomes 0, where
  // the sequence would stay stuck.
  let state = 20_260_101;
  // The largest product is about 1.04e14, well below 2^53, so the remainder is exact. The result
  // lies strictly between 0 and 1, which keeps below() under its limit.
  return () => (state = (state * 48_271) % 2_147_483_647) / 2_147_483_647;
}

/** How far orders have come after so many days. */
const progress: readonly (readonly [fromAge: number, statuses: readonly number[]])[] = [
  [21, [10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 21, 3]],
  [12, [9, 10, 10, 24, 6, 10, 13, 3, 10]],
  [6, [6, 9, 6, 24, 21, 4, 9, 6]],
  [3, [4, 4, 6, 2, 6, 4, 3]],
  [0, [1, 2, 4, 1, 4]],
];

/**
 * Statuses in which a refund has been asked for. 13 and 21 belong here too, although order() does
 * not count them as passed.
 */
const refundStages = new Set([6, 9, 10, 13, 21, 24]);
/** What the upstream makes of an order that has come as far as this here. */
const upperStates: Readonly<Record<number, number>> = { 10: 3, 24: 2, 9: 2, 6: 2, 13: 2 };

/**
 * Drawn with below(3), so the list and that limit have to change together: a shorter list would
 * put undefined into an order.
 */
const refusals = ['完成图看不清订单号，请重新上传', '订单金额与截图不符', '未到收货时间，请签收后再申请'];
const customerNotes = ['请尽快返款，谢谢', '两件一起发的', '换了收货地址', '发票抬头用公司名'];
const adminNotes = ['已电话核对', '老客户，优先打款', '截图重复，注意核对'];
/**
 * Chosen by mcount % 2 instead of a draw: two pieces take the first text, one or three take the
 * second.
 */
const aiDoubts = ['图中订单号与系统不一致', '实付金额识别不清，请人工核对'];

/**
 * Makes the orders day by day from the oldest to today, adds the stories, and returns them all
 * with the newest first. Products, customers and staff must be in the data set beforehand, since
 * each order points to some of them.
 */
export function seedOrders(data: DataSet): Order[] {
  const goods = firstProducts(data);
  const people = activeCustomers(data);
  const colleagues = staff(data);
  // Accounts without a main account serve as assistants, those with one as employees. order()
  // picks among the first two assistants, so there must be at least two.
  const assistants = colleagues.filter((account) => !account.mainAccount);
  const employees = colleagues.filter((account) => account.mainAccount);
  // One account of type 6 has to exist, because a fifth of the orders read its id.
  const boss = colleagues.find((account) => account.accountType === 6)!;
  const groupOwners = people.filter((customer) => customer.hasGroupOwner);
  // Worked out once per product, as order() needs the fields thousands of times. The key is the
  // product object itself, so order() must be given products out of goods.
  const fields = new Map(goods.map((product) => [product, customFieldsOf(data, product)]));

  // All orders share this one sequence. One draw more or less anywhere shifts every draw after it,
  // and with it all later orders.
  const random = dice();
  const below = (limit: number) => Math.floor(random() * limit);
  // The index is the age in days: days[0] is today, days[400] the oldest day in use.
  const days = Array.from({ length: 402 }, (_, age) => moment(-age).slice(0, 10));
  // Today's orders are spread only up to the present minute. The clock moves their times but takes
  // no draw, so nothing else about them depends on it.
  const minutesToday = new Date().getHours() * 60 + new Date().getMinutes();
  const two = (value: number) => String(value).padStart(2, '0');

  /** An order as its age, product and customer make it. */
  function order(age: number, minute: number, orderNo: string, product: StoredProduct, customer: Customer, orderStatus: number): Order {
    // Minute counts from midnight: 754 gives 12:34. The seconds are drawn.
    const clock = `${two(Math.floor(minute / 60))}:${two(minute % 60)}:${two(below(60))}`;
    const gmtCreate = `${days[age]} ${clock}`;
    /** So many days later, but never after yesterday. */
    const later = (count: number) => `${days[Math.max(age - count, Math.min(age, 1))]} ${clock}`;
    // A step that has not happened has an empty time. For an order 8 days old, a count of 3 gives
    // 5 days ago, while 9 would pass today and is held at yesterday. Today's orders keep today's
    // date.
    const when = (happened: unknown, count: number) => (happened ? later(count) : '');

    // Each call uses up a draw, but one behind && or || runs only if the left side leaves the
    // matter open. Swapping the operands therefore changes the sequence.
    const chance = (share: number) => random() < share;
    const asked = refundStages.has(orderStatus);
    const paid = orderStatus === 10;
    // Paid implies passed, and passed implies asked. The times and flags below rely on this, so
    // that no order is paid without having been asked for and passed.
    const passed = paid || orderStatus === 9 || orderStatus === 24;
    const recent = age < 5;
    const brick = Boolean(product.upperProductId);
    // Only orders under 5 days old that have not asked for a refund can be unreported, and of
    // those about half are.
    const reported = asked || !recent || chance(0.5);
    // One to three pieces. Its parity also serves below to choose between two values without
    // another draw.
    const mcount = 1 + below(3);
    // The factor is a percentage from 96 to 100, and rounding before the division leaves whole
    // cents. A sale price of 199 with 2 pieces at 98 gives 39004, so 390.04.
    const price = Math.round(product.salePrice * mcount * (96 + random() * 4)) / 100;
    // A few customers mistype the amount, and the upstream finds out.
    const mistyped = brick && !reported && chance(0.2);
    // The amount entered is 10 more than the platform saw, and the failure reason below quotes
    // both.
    const platPrice = mistyped ? price - 10 : price;
    const shot = (title = product.name) => picture('order', `${title}|${orderNo}|${price}`);
    // Half of the audited orders get 1, and 2, 0 and 3 get a sixth each. Without an audit the
    // status is 0 and no draw is taken.
    const aiStatus = (audited: boolean) => (audited ? [1, 1, 1, 2, 0, 3][below(6)]! : 0);
    const aiReason = (status: number) => (status === 2 ? aiDoubts[mcount % 2]! : status === 3 ? '图片无法识别' : '');
    // Kept in a variable because the status and its reason must come from the same draw.
    const orderAi = aiStatus(age > 1 && chance(0.6));
    const completeAi = aiStatus(asked && chance(0.4));
    const wantsParcel = Boolean(product.hasCollectTrafficNo);
    // No parcel before the order is 2 days old. A second one needs more than one piece, but its
    // draw is taken in either case.
    const parcels = wantsParcel && age > 1 && chance(0.9) ? 1 + Number(chance(0.2) && mcount > 1) : 0;
    const companyId = String(product.companies[0]?.companyId ?? '');
    // A product without a company cannot have moved, as there would be nothing to have moved from.
    const moved = companyId !== '' && chance(0.04);
    // Undefined when the product has no discount for this role; the product's own discount then
    // applies. A role discount of 0 still counts.
    const role = product.roleDiscounts[customer.roleId];
    // With the options "A,B", two pieces take A, one or three take B. Fields without options get a
    // fixed shop name.
    const custom: Record<string, string | undefined> = Object.fromEntries(
      fields.get(product)!.map(({ fieldName, optionValue }) => [fieldName, optionValue ? optionValue.split(',')[mcount % 2]! : '旗舰店']),
    );

    // The fields are evaluated from top to bottom, and many of them draw. Moving one that calls
    // chance() or below() gives other values to those that follow.
    return reckon({
      id: newId(),
      orderNo,
      gmtCreate,
      productId: String(product.id),
      productName: product.name,
      userId: customer.id,
      mcount,
      orderStatus,
      inSettlement: false,

      price,
      platPrice,
      requestAmount: null,
      taoGiftMoney: null,
      discount: role ?? Number(product.discount),
      refundCalWay: Number(product.refundCalWay),
      inDiscount: Number(product.inDiscount ?? product.discount) + (brick ? 0 : ownMargin(product)),
      inRefundCalWay: Number(product.inRefundCalWay),
      taxRate: Number(product.taxRate ?? 0),
      hasFaxCalProfit: product.hasFaxCalProfit === true,
      customerServiceCashback: Number(product.customerServiceCashback ?? 0),
      salePrice: product.salePrice,
      couponRebateRate: (product.couponRebateRate as number | null) ?? null,
      bossRecyclePrice: 0,
      afterSaleDeduction: orderStatus === 13 ? 5 : 0,
      afterSaleDeductionReason: orderStatus === 13 ? '包装破损' : '',
      freightFee: product.hasCollectFreightFee ? 8 : 0,
      refundAdjustAmount: chance(0.02) ? -2 : 0,
      refundAdjustReason: '',
      refundFixTaxRate: customer.hasSupportInvoice ? 3 : 0,
      refundMoney: 0,
      publicRefundMoney: 0,
      inRefundMoney: 0,
      profit: 0,

      upperOrderStatus: brick ? (reported ? (upperStates[orderStatus] ?? 1) : 0) : null,
      // Some upstreams have paid already.
      upperFinalStatus: brick && reported ? (orderStatus < 4 ? 4 : orderStatus === 9 ? 10 : orderStatus) : null,
      upperChannelStatus: !reported ? 1 : paid ? 4 : asked ? 3 : 2,
      failProcessStatus: Number(mistyped),
      reportFailReason: mistyped ? `订单金额 ${price} 与平台实付 ${platPrice} 不符` : '',
      reportFailReasonType: mistyped ? 117 : null,
      hasReportUpper: reported ? 'Y' : 'N',
      hasRefundUpper: asked ? 'Y' : 'N',
      parentRefundStatus: paid ? 1 : 0,
      bossSettlementStatus: paid && age > 60 ? 1 : 0,
      hasOrderImgAudit: asked ? 'Y' : 'N',
      hasCompleteImgAudit: passed ? 'Y' : 'N',
      hasToLedger: paid && age > 30 ? 1 : 0,
      financialTag: paid ? 1 + Number(chance(0.05)) : null,
      payChannel: 1 + Number(chance(0.3)),
      refundPayWay: paid ? 1 + Number(chance(0.3)) : null,
      platOrderStatusDesc: orderStatus === 3 ? '交易关闭' : asked ? '交易成功' : age > 1 ? '已发货' : '待发货',
      settleStatus: paid ? 2 : passed ? 1 : 0,
      exceptionStatus: chance(0.02) ? 99 : 0,
      orderSource: [1, 1, 1, 1, 2, 3, 4][below(7)]!,
      hasNeedInvoice: customer.hasSupportInvoice ? 1 + Number(paid) : 0,
      invoiceId: customer.hasSupportInvoice && paid ? ['401', '402'][mcount % 2]! : '',
      discountApproveStatus: Number(passed),
      orderImgAiAuditStatus: orderAi,
      orderImgAiAuditFailReason: aiReason(orderAi),
      completeImgAiAuditStatus: completeAi,
      completeImgAiAuditFailReason: aiReason(completeAi),

      companyId,
      sourceCompanyId: moved ? (companyId === '301' ? '302' : '301') : '',
      belongAssistantId: assistants[below(2)]!.id,
      belongEmployeeId: employees[below(employees.length)]!.id,
      belongChannelBossId: chance(0.2) ? boss.id : '',
      belongGroupId: chance(0.3) ? groupOwners[below(groupOwners.length)]!.id : '',
      customerInfoId: chance(0.25) ? String(1 + below(12)) : '',
      forwardingAddressId: product.receiveMode === 2 ? String(1 + below(3)) : '',
      shippingAddressId: product.hasCollectShippingAddress ? shippingAddressesOf(customer)[0]!.id : '',
      labelIds: chance(0.08) ? String(1 + below(4)) : '',

      payTime: gmtCreate,
      followTime: when(orderStatus !== 1, 0),
      reportUpperTime: when(reported, 0),
      receiptTime: when(asked, 3).slice(0, 10) && `${when(asked, 3).slice(0, 10)} 00:00:00`,
      refundSubmitTime: when(asked, 4),
      refundAuditTime: when(passed || orderStatus === 21, 6),
      estimatePaymentTime: when(passed, 9),
      financialAuditTime: when(paid || orderStatus === 24, 8),
      confirmRefundTime: when(paid, 9),
      refundUpperTime: when(asked, 5),
      inRefundTime: when(paid, 8),
      inRefundPayWay: paid ? 1 : null,
      inRefundNote: '',
      upperConfirmRefundTime: when(brick && paid, 8),
      companyChangeTime: when(moved, 2),
      platPaymentTime: gmtCreate,
      settleTime: when(passed, 7),

      imgPath: product.hasOptionalOrderImg && chance(0.3) ? '' : [shot(), ...(chance(0.1) ? [shot(`${product.name} 详情`)] : [])].join(),
      orderCompleteImg: asked && product.hasCollectCompleteImg ? shot() : '',
      finalPayImg: asked && product.hasPresale === 'Y' ? shot() : '',
      commentImg: asked && product.hasCollectCommentImg === 'Y' ? shot() : '',
      guangGuangImg: asked && chance(0.05) ? shot() : '',

      trafficOrderNo: parcels ? Array.from({ length: parcels }, (_, index) => `SF${orderNo.slice(-12)}${index || ''}`).join() : '',
      combinedTrafficStatus: wantsParcel ? (parcels === 0 ? 0 : asked ? (list.length % 23 === 11 ? 5 : 3) : parcels > 1 && age > 2 ? 2 : 1) : null,
      expressCompanyName: parcels ? couriers[product.id % couriers.length]! : '',

      note: chance(0.05) ? adminNotes[below(3)]! : '',
      customerNote: chance(0.1) ? customerNotes[below(4)]! : '',
      agentNote: customer.userType === 2 && chance(0.2) ? '双十一专场' : '',
      agentSecondNote: customer.userType === 2 && chance(0.1) ? '92 折' : '',
      thirdPartyUid: chance(0.1) ? `ts${10_000 + Number(customer.id)}` : '',
      sourceProductName: product.name,
      auditFailReason: orderStatus === 21 ? refusals[below(3)]! : '',
      lostOrderReason: orderStatus === 3 ? '客户取消购买' : '',
      refundNote: '',
      receiverInfo: '',
      receiverPhone: '',
      extendField1: custom.extendField1 ?? '',
      extendField2: custom.extendField2 ?? '',
      extendField3: custom.extendField3 ?? '',
      extendField4: custom.extendField4 ?? '',
      extendField5: custom.extendField5 ?? '',
      completeExtendField1: custom.completeExtendField1 ?? '',
    });
  }

  // order() reads the length of this list to give some parcels status 5, at positions 11, 34, 57
  // and so on, so it must exist before the first call.
  const list: Order[] = [];
  // Oldest first, because order numbers grow with the length of the list and so rise with the
  // date.
  for (let age = 400; age >= 0; age--) {
    // 355 older days with 5 to 9 orders and 46 recent ones with 18 to 29 come to about 3,500.
    const count = age > 45 ? 5 + below(5) : 18 + below(12);
    // Takes the first row whose age is reached: 14 days skips 21 and stops at 12. The rows must
    // therefore descend and end with 0. Repeated statuses in a row act as weights.
    const statuses = progress.find(([fromAge]) => age >= fromAge)![1];
    for (let number = 1; number <= count; number++) {
      // Spreads the orders evenly over the first 23 hours. Of 5 orders the first falls at minute
      // 230, the last at 1150, and dividing by count + 1 keeps the end itself free.
      const minute = Math.floor(((age === 0 ? minutesToday : 23 * 60) * number) / (count + 1));
      // The smallest of three draws favours low indexes: the first product comes up in about 7% of
      // orders, the fortieth once in 64,000. Goods must hold at least 40 products.
      const product = goods[Math.min(below(sellingProducts), below(sellingProducts), below(sellingProducts))]!;
      // Prime steps keep the numbers apart.
      const orderNo = String(2_610_400_000_000_000 + list.length * 3_137_911);
      // Customer and status are drawn before order() begins with its own draws.
      list.push(order(age, minute, orderNo, product, people[below(people.length)]!, statuses[below(statuses.length)]!));
    }
  }

  // Those with a story follow the others, so that a new one changes no other order.
  for (const [index, name] of (Object.keys(samples) as SampleOrder[]).entries()) {
    // Age, product and status shape the generated order; whatever remains in own replaces single
    // fields of it.
    const { age, product, status, ...own } = samples[name];
    // The position in samples gives the customer and the minute, from 10:00 on. reckon() runs a
    // second time because own may change the price or the pieces that the amounts rest on.
    list.push(reckon(Object.assign(order(age, 600 + index, sampleOrders[name], goods[product]!, people[index]!, status), own)));
  }
  // Times have a fixed width with the year in front, so comparing them as text compares them by
  // date.
  return list.sort((a, b) => (a.gmtCreate < b.gmtCreate ? 1 : a.gmtCreate > b.gmtCreate ? -1 : 0));
}

/** The channels that take the shop's own orders pay a little more than customers get. */
const ownMargin = ({ refundCalWay }: StoredProduct): number => {
  // Turned into a number because the comparisons below are strict. A way of 1 takes an inDiscount
  // of 0.5 to 0.47, while 4 would take it to 0.53.
  const way = Number(refundCalWay);
  return [1, 6].includes(way) ? -0.03 : way === 2 ? -3 : way === 4 ? 0.03 : 3;
};

/**
 * Product is a position in goods, not an id, and age is in days.
 */
type Sample = Partial<Order> & { age: number; product: number; status: number };

/**
 * Has to be spread after waiting, whose empty failure fields would otherwise win.
 */
const failed = (type: number, reason: string): Partial<Order> => ({
  failProcessStatus: 1,
  reportFailReasonType: type,
  reportFailReason: reason,
});
/** Of an upstream product, not reported yet. */
const waiting: Omit<Sample, 'age'> = {
  price: 199,
  platPrice: 199,
  failProcessStatus: 0,
  reportFailReason: '',
  reportFailReasonType: null,
  product: 1,
  status: 4,
  upperOrderStatus: 0,
  upperFinalStatus: null,
  upperChannelStatus: 1,
  hasReportUpper: 'N',
  reportUpperTime: '',
};
/**
 * Leaves reportUpperTime as order() fills it, which it does for each order of 5 days or more.
 * Inside order() the same name means a local flag.
 */
const reported: Partial<Order> = { upperOrderStatus: 1, hasReportUpper: 'Y' };

/**
 * New stories belong at the end, since the position decides customer, minute and draws:
 * missingField, the fourth, is placed at 10:03. The shared waybill number of fullKit and
 * sharedParcel is what puts both into one parcel, so the two must change together.
 */
const samples: Record<SampleOrder, Sample> = {
  reportable: { ...waiting, age: 1 },
  wrongPayTime: { ...waiting, age: 2, payTime: '2020-01-01 08:00:00', ...failed(116, '付款时间早于活动开始时间') },
  wrongAmount: { ...waiting, age: 1, price: 219, platPrice: 199, ...failed(117, '订单金额 219 与平台实付 199 不符') },
  missingField: { ...waiting, age: 1, product: 4, extendField2: '', ...failed(118, '扩展字段[付款方式]缺失') },
  wrongNumber: { ...waiting, age: 2, ...failed(119, '订单号应为 16 位数字') },
  missingImage: { ...waiting, age: 2, imgPath: '', ...failed(120, '缺少订单图') },
  own: { age: 1, product: 0, status: 4, upperOrderStatus: null },
  notSynced: { age: 3, product: 1, status: 4, upperOrderStatus: null, upperFinalStatus: 4 },
  upperRefused: { age: 6, product: 1, status: 4, ...reported, upperFinalStatus: 21 },
  upperDeleted: { age: 6, product: 1, status: 4, ...reported, upperFinalStatus: 77 },

  lost: { age: 8, product: 2, status: 3 },
  refundAsked: { age: 8, product: 2, status: 6 },
  refundPassed: { age: 9, product: 2, status: 9 },
  refunded: { age: 20, product: 2, status: 10 },
  financeApproved: { age: 12, product: 2, status: 24 },
  inSettlement: { age: 9, product: 2, status: 6, inSettlement: true },

  partialKit: { age: 5, product: 4, status: 4, mcount: 2, trafficOrderNo: 'SF1390285500302,SF13902855003021', combinedTrafficStatus: 2 },
  fullKit: { age: 7, product: 4, status: 6, mcount: 1, trafficOrderNo: 'SF1390285500303', combinedTrafficStatus: 3 },
  sharedParcel: { age: 7, product: 4, status: 6, mcount: 2, trafficOrderNo: 'SF1390285500303', combinedTrafficStatus: 3 },
  problemParcel: { age: 7, product: 4, status: 4, mcount: 1, trafficOrderNo: 'SF1390285500305', combinedTrafficStatus: 5 },
  signedByHand: { age: 7, product: 8, status: 4, mcount: 3, trafficOrderNo: 'SF1390285500306', combinedTrafficStatus: 3 },
  noWaybill: { age: 3, product: 1, status: 4, trafficOrderNo: '', combinedTrafficStatus: 0 },

  longHistory: { age: 30, product: 3, status: 10 },
  aiReview: {
    age: 6,
    product: 2,
    status: 6,
    mcount: 2,
    orderImgAiAuditStatus: 2,
    orderImgAiAuditFailReason: '实付金额识别不清，请人工核对',
    completeImgAiAuditStatus: 1,
    completeImgAiAuditFailReason: '',
  },
};
