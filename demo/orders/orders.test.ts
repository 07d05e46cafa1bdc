/*
 * Checks that the order list, its sums, its filters, the counters on the home page and the log
 * agree with each other, all through the API as the owner. Expected values are mostly worked out
 * from the orders that the list returns, so a test compares two answers of the server rather than
 * fixed numbers. The last test changes one order and follows it through each of these places,
 * reading the old values first.
 */
import { beforeEach, expect, test } from 'vitest';
import { listOrders, sumOrders, type Order } from '@/api/order';
import { apiPost, type PageResult } from '@/utils/request';
import { freshPhone, signIn } from '../../test/app';
import { sampleOrders } from './samples';

const root = '/quenta/qntOrder';

beforeEach(async () => {
  freshPhone();
  await signIn('owner');
});

/**
 * Paging stands after the query here, so a query cannot change it. The default size is meant to
 * hold all matches, because sums and counts are taken from one page.
 */
const find = async (query: object, pageSize = 5000): Promise<Order[]> =>
  ((await listOrders({ ...query, pageNo: 1, pageSize })).result as PageResult<Order>).records;
const sample = async (name: keyof typeof sampleOrders): Promise<Order> => (await find({ orderNos: sampleOrders[name] }))[0]!;
/**
 * Rounds once after adding, like the server's own sums. Number turns a missing field into NaN,
 * which makes the comparison fail.
 */
const cents = (orders: readonly Order[], field: string) => Math.round(orders.reduce((sum, order) => sum + Number(order[field]), 0) * 100) / 100;

test('the sums are those of the orders listed, without the lost ones', async () => {
  const query = { gmtCreate_begin: '2000-01-01 00:00:00', orderStatuses: '3,4,6' };
  const orders = await find(query);
  const counted = orders.filter((order) => order.orderStatus !== 3);
  // Makes sure that lost orders are in the list; without them the sums would prove nothing about
  // leaving them out.
  expect(counted.length).toBeLessThan(orders.length);
  // hasShelf with both values drops no order, so the sums must stay equal. It is not a filter that
  // the report route takes, so this also shows that sumOrders can handle other filters.
  for (const asked of [query, { ...query, hasShelf: '1,0' }]) {
    expect((await sumOrders(asked)).result).toMatchObject({
      orderTotalNum: counted.length,
      orderActualMoney: cents(counted, 'price'),
      orderRefundMoney: cents(counted, 'refundMoney'),
      upperRefundMoney: cents(counted, 'inRefundMoney'),
      profit: cents(counted, 'profit'),
    });
  }
  // Asked directly, the report route refuses the same filter.
  expect((await apiPost(`${root}/staticMoneyFromReport`, { hasShelf: '1' })).success).toBe(false);
});

/** Every filter with a value that some orders have and others haven't. */
const filters: Record<string, unknown> = {
  projectIds: '1',
  upperOrderStatus: '0',
  upperOrderStatuses: '1,2',
  upperOrderStatusNull: true,
  upperOrderStatusNotNull: true,
  upperChannelStatuses: '1',
  failProcessStatus: '1',
  hasReportUpper: 'N',
  userIds: '7,8',
  roleIds: '2',
  upperConfigIds: '2',
  account: '138',
  registerWechatNickName: '小熊',
  note: '打款',
  userLikeKey: '王伟',
  agentNote: '专场',
  thirdPartyUid: 'ts100',
  sourceProductName: '空调',
  productCode: 'VP26001',
  barcode: '690123400017',
  upperProductIds: '88001',
  platformName: '云采',
  trafficOrderNo: 'SF1390285500303',
  shippingAddressInfo: '苏州',
  hasOrderImg: 0,
  hasFinalPayImg: 1,
  hasCommentImg: 1,
  hasGuangGuangImg: 1,
  hasCompleteImage: 0,
  projectPlatSourceList: '2',
  invoiceStatuses: '2',
  payChannel: '2',
  hasShelf: '0',
  hasSettlement: '1',
  bossSettlementStatus: '0',
  hasSupportInvoice: '1',
  financialTag: '2',
  platOrderStatusDesc: '已发货',
  settleStatus: '1',
  exceptionStatus: '99',
  platMatchStatuses: '2',
  orderSourceList: '2',
  parentRefundStatus: '0',
  hasOrderImgAudit: 'N',
  hasCompleteImgAudit: 'N',
  hasToLedger: '0',
  hasRefundUpper: 'N',
  hasAfterSaleDeduction: '1',
  hasRefundAdjust: '1',
  hasUploadGuangGuangImg: 'Y',
  hasShuahuo: '1',
  trafficOrderNoCollectStatus: '1',
  combinedTrafficStatuses: '5',
  refundPayWay: '2',
  refundCalWay: '3',
  receiveMoneyType: '2',
  hasChangedCompany: '1',
  disMatchUpperDataType: '1',
  discountApproveStatus: '0',
  receiveMode: '2',
  orderImgAiAuditStatus: '2',
  completeImgAiAuditStatus: '3',
  forwardingAddressId: '1',
  companyIds: '301',
  beforeCompanyId: '302',
  belongChannelBossId: '1760000000000000205',
  belongAssistantId: '1760000000000000202',
  belongEmployeeIds: '1760000000000000220,1760000000000000221',
  belongGroupId: '4',
  invoiceId: '401',
  expressCompanyName: '顺丰速运',
  customerInfoIds: '3',
  labelId: '2',
  ...Object.fromEntries(
    ['companyChangeTime', 'financialAuditTime', 'payTime', 'receiptTime', 'refundSubmitTime', 'refundAuditTime', 'estimatePaymentTime', 'platPaymentTime', 'settleTime', 'confirmRefundTime', 'upperConfirmRefundTime', 'inRefundTime'].flatMap(
      (name) => [`${name}_begin`, `${name}_end`].map((key) => [key, `${new Date(Date.now() - 40 * 86_400_000).toISOString().slice(0, 10)} 00:00:00`]),
    ),
  ),
};

test('each filter keeps some orders and drops others', async () => {
  // One record per page is enough, since just the total is used.
  const { total } = (await listOrders({ pageSize: 1 })).result as PageResult<Order>;
  expect(total).toBeGreaterThan(3000);
  const totals = await Promise.all(
    Object.entries(filters).map(async ([name, value]) => {
      // A refused filter gives a null result, which ends as an undefined total and is reported
      // below.
      const reply = (await listOrders({ [name]: value, pageSize: 1 })).result as PageResult<Order> | null;
      return [name, reply?.total] as const;
    }),
  );
  // Keeps the filters that found nothing, were refused or dropped no order. Comparing with an
  // empty list makes a failure print their names.
  expect(totals.filter(([, found]) => !found || found === total)).toEqual([]);
  // The search for nothing that the server knows must not find everything.
  expect(await listOrders({ hasShelve: '1' })).toMatchObject({ success: false, message: expect.stringContaining('hasShelve') as string });
});

test('the counters on the home page count what the list shows behind them', async () => {
  const counts = (await apiPost<Record<string, number>>(`${root}/statOrderProcessTask`)).result!;
  // 89 days back and today make 90 days, the span that the counters are expected to cover.
  const first = new Date(Date.now() - 89 * 86_400_000);
  // Built from local date parts, because toISOString would give the UTC day, which can differ
  // around midnight. Months count from 0, hence the 1, and padding keeps two digits, as in 03.
  const day = [first.getFullYear(), first.getMonth() + 1, first.getDate()].map((part) => String(part).padStart(2, '0')).join('-');
  // For each counter, the filters that lead to the same orders in the list.
  const behind: Record<string, object> = {
    unAuditOrderNum: { orderStatuses: '6' },
    unPayOrderNum: { orderStatuses: '9' },
    brickUnReportOrderNum: { upperOrderStatusNotNull: true, upperOrderStatus: '0' },
    brickUpdateFailOrderNum: { upperOrderStatusNotNull: true, failProcessStatus: '1' },
    selfUnReportOrderNum: { upperOrderStatusNull: true, upperChannelStatuses: '1' },
    unPushOrderNum: { upperOrderStatusNull: true, hasReportUpper: 'N' },
  };
  for (const [name, query] of Object.entries(behind)) {
    // Two zeros would be equal as well, so each counter must first have something to count.
    expect(counts[name], name).toBeGreaterThan(0);
    expect((await find({ ...query, gmtCreate_begin: `${day} 00:00:00` })).length, name).toBe(counts[name]);
  }
});

test('a changed status shows in the list, the sums, the log and on the home page', async () => {
  const order = await sample('refundAsked');
  const waiting = async () => (await apiPost<{ unAuditOrderNum: number }>(`${root}/statOrderProcessTask`)).result!.unAuditOrderNum;
  // Read before the change, because the checks below expect exactly one order less than this.
  const [before, sums] = [await waiting(), (await sumOrders({ orderStatuses: '6' })).result!];
  // The count sent along follows the ids, so the request agrees with itself even for an empty
  // list.
  const change = (idList: unknown[]) =>
    apiPost('/order/condition/updateOrderStatus', { queryParams: { idList }, totalRecordCount: idList.length, orderStatus: 21, refundRefuseReason: '金额不符' });
  // An empty list of ids must be refused, not taken as a search for all orders.
  expect(await change([])).toMatchObject({ success: false });
  expect(await change([order.id])).toMatchObject({ success: true });

  // The reason was sent as refundRefuseReason and is read back as auditFailReason.
  expect(await sample('refundAsked')).toMatchObject({ orderStatus_dictText: '审核不通过', auditFailReason: '金额不符' });
  expect(await waiting()).toBe(before - 1);
  // The order has left status 6, so the sums for that status lose it too.
  expect((await sumOrders({ orderStatuses: '6' })).result).toMatchObject({ orderTotalNum: Number(sums.orderTotalNum) - 1 });
  const log = await apiPost<PageResult<{ changedFields: string }>>('/quenta/workbench/orderAuditLogs', {
    orderId: order.id,
    orderNo: order.orderNo,
    pageNo: 1,
    pageSize: 20,
  });
  // The newest entry stands first. Its changes arrive as JSON text and must be parsed before they
  // can be compared; 6 and 21 show as their texts.
  expect(JSON.parse(log.result!.records[0]!.changedFields)).toMatchObject({ orderStatus: { before_text: '返款待审核', after_text: '审核不通过' } });
});
