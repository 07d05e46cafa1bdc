/*
 * Drives the order routes as a signed-in user and checks what a change leaves on the order, on its
 * refund and on its parcels. Test orders are found by the numbers in `sampleOrders` and read again
 * after a write, so the assertions see the server's state and not a reply. Refusals are tested
 * beside successes, often with a comparison of the whole order to show that nothing moved. Many
 * tests are chains in which a step starts from what the one before left, so their order matters.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import type { CustomerUser } from '@/api/customer-user';
import { listOrders, type Order } from '@/api/order';
import { loadCustomer, saveCustomerUser, toUserForm } from '@/pages/mine/userForm/record';
import { apiGet, apiPost, apiPut, type PageResult, type ResponseEnvelope } from '@/utils/request';
import { freshPhone, signIn, tellServer } from '../../test/app';
import { sampleOrders, type SampleOrder } from './samples';

const root = '/quenta/qntOrder';

// Tests start as the owner. One that needs another role signs in again itself and has to switch
// back before it compares orders.
beforeEach(async () => {
  freshPhone();
  await signIn('owner');
});

/**
 * Looks the order up by number on each call, so calling it again gives the present state. It finds
 * nothing once the order's number has been changed or the order has been deleted.
 */
const sample = async (name: SampleOrder): Promise<Order> =>
  ((await listOrders({ orderNos: sampleOrders[name], pageSize: 1 })).result as PageResult<Order>).records[0]!;
/**
 * Changes one column of several orders. `ids` and `fieldValue` are `unknown` so that tests can
 * send what the server should refuse.
 */
const write = (ids: unknown, fieldName: string, fieldValue: unknown) => apiPost(`${root}/batchUpdateField`, { ids, fieldName, fieldValue });

// The routes differ in how they want the ids: as text or as an array, under `orderIds`,
// `orderIdList` or `ids`. A row pins down the form for its route and the effect on the order.
test('each change reaches its orders, in its own form only', async () => {
  const { id } = await sample('refundAsked');
  const text = String(id);
  const list = [id];
  // `wrongIds` holds the same id in a form or under a name that the route must refuse. `after`
  // lists just the fields that should show the change.
  const calls: [path: string, ids: object, wrongIds: object, values: object, after: object][] = [
    [`${root}/batchUpdateDiscount`, { orderIds: text }, { orderIds: list }, { discount: '0.5' }, { discount: 0.5 }],
    [`${root}/batchUpdateInDiscount`, { orderIds: text }, { orderIds: list }, { discount: '0.4' }, { inDiscount: 0.4 }],
    [`${root}/batchUpdateHasReportUpper`, { orderIds: text }, { orderIds: list }, { hasReportUpper: 'N' }, { hasReportUpper_dictText: '未报上级' }],
    [`${root}/batchUpdateHasRefundUpper`, { orderIds: text }, { orderIds: list }, { hasRefundUpper: 'N' }, { hasRefundUpper: 'N' }],
    ['/quenta/qntRefundOrder/batchUpdateParentRefundStatus', { orderIds: text }, { orderIds: list }, { parentRefundStatus: '2' }, { parentRefundStatus_dictText: '部分返款' }],
    [`${root}/batchUpdateAssistantId`, { orderIdList: list }, { orderIdList: text }, { belongAssistantId: '1760000000000000201' }, { belongAssistantId_dictText: '周岚' }],
    [`${root}/updateBelongGroupOwner`, { orderIdList: list }, { orderIds: text }, { belongGroupOwnerId: '4' }, { belongGroupId: '4' }],
    [`${root}/batchUpdateUserId`, { ids: list }, { ids: text }, { userId: '9' }, { userId: '9' }],
    [`${root}/batchSetLabels`, { ids: list }, { ids: text }, { labelIds: ['2', '1'] }, { labelNames: '大客户,加急' }],
    [`${root}/batchUpdateAfterSaleDeduction`, { ids: list }, { ids: text }, { afterSaleDeduction: '3', afterSaleDeductionReason: '' }, { afterSaleDeduction: 3 }],
    [`${root}/batchUpdateForwardingAddress`, { orderIds: list }, { orderIds: text }, { forwardingAddressId: '2' }, { forwardingAddressId: '2' }],
    [`${root}/adjustCompany`, { orderIds: list }, { orderIds: text }, { targetCompanyId: '302' }, { companyName: '杭州岚石贸易有限公司' }],
    [`${root}/batchFixCompany`, { orderIds: list }, { orderIds: text }, { targetCompanyId: '303' }, { companyId: '303' }],
    [`${root}/batchAudiCommonStatus`, { orderIds: text }, { orderIds: list }, { columnName: 'has_order_img_audit', status: 'N', title: '订单图审核' }, { hasOrderImgAudit: 'N' }],
    ['/order/updateOrderProduct', { ids: list }, { ids: text }, { productId: '10482', hasUpdateDiscount: false, updateOrderCompanyToProductCompany: false }, { productId: '10482' }],
  ];
  // All rows work on the same order, one after another, so earlier changes are still there when a
  // later row is checked.
  for (const [path, ids, wrongIds, values, after] of calls) {
    // The wrong form goes first with the very same values, so the refusal can only be due to the
    // ids. The path is passed as the message to tell which row failed.
    expect(await apiPost(path, { ...wrongIds, ...values }), path).toMatchObject({ success: false });
    expect(await apiPost(path, { ...ids, ...values }), path).toMatchObject({ success: true });
    expect(await sample('refundAsked'), path).toMatchObject(after);
  }
});

test('a new amount changes refund and profit; what is no column or no value changes nothing', async () => {
  const before = await sample('refundAsked');
  // The amount is sent as text and must come back as the number 1000.
  expect(await write([before.id], 'price', '1000')).toMatchObject({ success: true });
  const after = await sample('refundAsked');
  expect(after.price).toBe(1000);
  expect(after.refundMoney).not.toBe(before.refundMoney);
  // Profit is what comes in less what is paid out, compared to two decimals because the amounts
  // are floating-point numbers.
  expect(Number(after.profit)).toBeCloseTo(Number(after.inRefundMoney) - Number(after.refundMoney), 2);
  // Three kinds of refusal: values that do not fit their column, a name with something appended to
  // it, and `id`, which exists but may not be written.
  for (const [name, value] of [['price', '12元'], ['price=0;--', '1'], ['id', '1'], ['financial_tag', '99'], ['pay_time', '昨天']] as const) {
    expect(await write([before.id], name, value), name).toMatchObject({ success: false });
  }
  // Compares the whole order, so a refused write that had changed some other field would show up
  // as well.
  expect(await sample('refundAsked')).toEqual(after);
});

test('a new order takes the discount of its customer; a refund that was typed stands until its terms change', async () => {
  const [productId, userId] = [10490, 9];
  const setting = { productId, refundCalWay: 1, hasUpdateDiscount: 0, roleDiscounts: [] };
  // The product gives 0.9 in general and customer 9 gets 0.5, so the result tells which of the two
  // was used.
  await apiPost('/quenta/qntProduct/saveDiscountSetting', { ...setting, discount: '0.9', userDiscounts: [{ userId, discount: 0.5 }] });
  // The refund of 0 sent along does not count: the order is expected with the customer's 0.5 and a
  // refund of 50 on a price of 100.
  expect(await apiPost(`${root}/add`, { orderNo: '9001', price: 100, productId, userId, refundMoney: 0 })).toMatchObject({ success: true });
  const added = async () => ((await listOrders({ orderNos: '9001', pageSize: 1 })).result as PageResult<Order>).records[0]!;
  // Sends the whole order as it now stands with the change laid over it, as a form would, then
  // returns it freshly read. Unchanged fields therefore go along in each edit.
  const edit = async (change: object) => (await apiPut(`${root}/edit`, { ...(await added()), ...change }), added());
  expect(await added()).toMatchObject({ discount: 0.5, refundMoney: 50 });
  expect(await edit({ refundMoney: '40' })).toMatchObject({ refundMoney: 40, publicRefundMoney: 40 });
  const marked = { maxSettlePrice: 500, platMatchStatus: 2 };
  // Neither the note nor the marks are terms of the refund, so the typed 40 must outlast this
  // edit.
  expect(await edit({ note: '已核对', ...marked })).toMatchObject({ refundMoney: 40, ...marked });
  // The price is such a term. The 40 sent back unchanged gives way to half of 200.
  expect(await edit({ price: 200 })).toMatchObject({ refundMoney: 100 });
  // Half of 300 would be 150, but a refund typed together with the new price stands, even though
  // it equals the former one.
  expect(await edit({ price: 300, refundMoney: '100' })).toMatchObject({ refundMoney: 100 });
  // An adjustment is paid whatever the refund comes from, once.
  expect(await edit({ refundAdjustAmount: -6 })).toMatchObject({ refundMoney: 94, publicRefundMoney: 94 });
  // The new adjustment replaces the old one: 100 + 2 gives 102. Adding it to the 94 already
  // adjusted would give 96.
  expect(await edit({ refundAdjustAmount: 2 })).toMatchObject({ refundMoney: 102 });
  // The refund is reckoned afresh as 50 and the adjustment of 2 is added again, which makes 52.
  expect(await edit({ price: 100 })).toMatchObject({ refundMoney: 52, publicRefundMoney: 52 });
});

// The same change of type is made by two routes, and both must treat the open orders alike. `move`
// receives the customer as loaded and the new role's id.
test.each<[string, (user: CustomerUser, roleId: string) => Promise<unknown>]>([
  ['in the list', ({ id }, roleId) => apiPost('/quenta/qntUser/updateUserType', { ids: String(id), roleId, hasUpdateOrder: 1 })],
  ['in his form', (user, roleId) => saveCustomerUser({ ...toUserForm(user), roleId }, user, { hasUpdateOrder: 1, hasTransferBelongEmployeeOrders: 0 })],
])('a customer who gets another type %s takes his open orders along, each by what he gets there now', async (_, move) => {
  const userId = 9;
  // Saves a product's terms: `role` serves as the general discount and as that of role 2, `own` as
  // the discounts of single customers.
  const discounts = (productId: number, way: number, role: string, own: object[]) =>
    apiPost('/quenta/qntProduct/saveDiscountSetting', {
      productId, refundCalWay: way, discount: role, hasUpdateDiscount: 0, roleDiscounts: [{ roleId: '2', roleName: '代理', discount: role }], userDiscounts: own,
    }); // prettier-ignore
  await discounts(10489, 1, '0.8', [{ userId, discount: 0.5 }]);
  await discounts(10490, 1, '0.8', []);
  // The orders get the numbers 910489 and 910490, both at a price of 100 and before the customer
  // changes type.
  for (const productId of [10489, 10490]) await apiPost(`${root}/add`, { orderNo: `9${productId}`, price: 100, productId, userId });
  // The order there was reckoned in another way.
  await discounts(10490, 2, '90', []);
  // The role changes only after product 10490 has new terms, so the move has to pick up the way of
  // reckoning along with the discount.
  expect(await move((await loadCustomer(String(userId))).result!, '2')).toMatchObject({ success: true });
  const orderOf = async (productId: number) => ((await listOrders({ orderNos: `9${productId}`, pageSize: 1 })).result as PageResult<Order>).records[0];
  // The customer's own 0.5 goes before the 0.8 of his new role, so the refund is 50.
  expect(await orderOf(10489)).toMatchObject({ refundCalWay: 1, discount: 0.5, refundMoney: 50 });
  // He has no discount of his own here, so the role's 90 applies, under way 2. The order made
  // under way 1 must take over both; 100 with 90 gives a refund of 10.
  expect(await orderOf(10490)).toMatchObject({ refundCalWay: 2, discount: 90, refundMoney: 10 });
});

test('an order that gets another product is reckoned by what its customer has there; without any discount nothing is paid back', async () => {
  const { id, userId, price } = await sample('reportable');
  const setting = { productId: 10490, refundCalWay: 1, hasUpdateDiscount: 0, roleDiscounts: [], userDiscounts: [{ userId: Number(userId), discount: 0.5 }] };
  // Saves the product's terms first and then assigns the product with `hasUpdateDiscount` on. The
  // second call assigns the product that the order already has and must still reckon anew.
  const move = async (change: object) => {
    await apiPost('/quenta/qntProduct/saveDiscountSetting', { ...setting, ...change });
    await apiPost('/order/updateOrderProduct', { ids: [id], productId: '10490', hasUpdateDiscount: true, updateOrderCompanyToProductCompany: false });
    return sample('reportable');
  };
  // Both discounts are set, and the customer's 0.5 wins over the general 0.9.
  expect(await move({ discount: '0.9' })).toMatchObject({ discount: 0.5, refundMoney: Number(price) / 2 });
  // `change` is laid over the constant `setting`, so the 0.9 of the previous call is not sent
  // again. With no discount of either kind the order holds null, not 0, and the refund is 0.
  expect(await move({ userDiscounts: [] })).toMatchObject({ discount: null, refundMoney: 0 });
});

test('specifications are those of the product, whoever has the order, and hold all its pieces; custom values stay where the next product asks the same', async () => {
  const { id, mcount } = await sample('reportable');
  const user = { userId: '9' };
  const product = (productId: string) => ({ productId, hasUpdateDiscount: false, updateOrderCompanyToProductCompany: false });
  const count = (fieldValue: string) => ({ fieldName: 'mcount', fieldValue });
  // The custom values that the order should keep for as long as its product asks for the same
  // fields.
  const own = { extendField1: '微信', extendField2: '黄金', completeExtendField1: '旗舰店' };
  // A chain on one order. The count of 7 outlasts the move to a product without specifications,
  // the custom values fall away at 10486, and 10483 puts the 2 pieces then left under M.
  const steps: [path: string, change: object, after: object][] = [
    [`${root}/batchUpdateUserId`, user, { skuText: `M×${mcount}`, ...own }],
    [`${root}/batchUpdateField`, count('7'), { skuText: 'M×7' }],
    ['/order/updateOrderProduct', product('10489'), { skuText: '', mcount: 7, ...own }],
    ['/order/updateOrderProduct', product('10486'), { skuText: '', mcount: 7, extendField1: '', extendField2: '', completeExtendField1: '' }],
    [`${root}/batchUpdateField`, count('2'), { skuText: '', mcount: 2 }],
    ['/order/updateOrderProduct', product('10483'), { skuText: 'M×2' }],
  ];
  // The change is used as the message, since several steps share a path and the path alone would
  // not tell which one failed.
  for (const [path, change, after] of steps) {
    expect(await apiPost(path, { ids: [id], ...change }), path).toMatchObject({ success: true });
    expect(await sample('reportable'), JSON.stringify(change)).toMatchObject(after);
  }

  // Of several nobody can tell which has grown.
  const skus = { mcount: 3, orderSkuList: [{ skuId: '1', skuName: 'S', count: 1 }, { skuId: '2', skuName: 'M', count: 2 }] };
  // Two specifications of 1 and 2 pieces add up to the count of 3, so the server accepts them.
  await apiPut(`${root}/edit`, { ...(await sample('reportable')), ...skus });
  // A fourth piece could belong to S or to M, so the count is refused here, and likewise by the
  // edit below.
  expect(await write([id], 'mcount', '4')).toMatchObject({ success: false });
  expect(await apiPut(`${root}/edit`, { ...(await sample('reportable')), mcount: 4 })).toMatchObject({ success: false });
  // 3 is what the specifications already add up to, so writing it again is allowed and leaves them
  // as they are.
  expect(await write([id], 'mcount', '3')).toMatchObject({ success: true });
  expect(await sample('reportable')).toMatchObject({ mcount: 3, skuText: 'S×1，M×2' });
});

test('no two orders have one number, neither by an edit nor out of the recycle bin', async () => {
  const [own, other] = [await sample('own'), await sample('reportable')];
  const { orderNo } = own;
  // The number can be taken by an edit or by writing the column, and both must refuse it while the
  // other order holds it.
  expect(await apiPut(`${root}/edit`, { ...other, orderNo })).toMatchObject({ success: false });
  expect(await write([other.id], 'order_no', orderNo)).toMatchObject({ success: false });
  await apiPost(`${root}/deleteBatchByBody`, { ids: [own.id], deleteReason: '重复' });
  // The deleted order no longer holds its number, so the same edit that failed above now goes
  // through.
  expect(await apiPut(`${root}/edit`, { ...other, orderNo })).toMatchObject({ success: true });
  // Coming back would make two orders with one number, so recovery is refused and the message
  // names the number.
  expect(await apiPost(`${root}/recover`, [own.id])).toMatchObject({ success: false, message: `订单号 ${orderNo} 已存在` });
  // `other` was read before any change, so sending it back restores its former number and frees
  // the disputed one for the recovery that follows.
  await apiPut(`${root}/edit`, other);
  expect(await apiPost(`${root}/recover`, [own.id])).toMatchObject({ success: true });
});

test('a refunded order is not submitted, refused or paid again, and those under the restriction leave it as it is', async () => {
  const refunded = await sample('refunded');
  const orderIds = String(refunded.id);
  // The status comes both as text and as a number, with the further fields that some of the
  // changes carry. None of them may move a refunded order.
  for (const body of [{ status: '2' }, { status: '4' }, { status: 24, actionDate: '2026-01-01 10:00:00' }, { status: '3', lostOrderReason: 'x', hasResetPrice: '1' }]) {
    expect(await apiPost(`${root}/batchUpdateOrderStatus`, { orderIds, ...body }), String(body.status)).toMatchObject({ success: false });
  }
  expect(await apiPost(`${root}/batchApplyRefund`, { orderIds })).toMatchObject({ success: false });
  await signIn('clerk');
  // Checks the message and not just the failure, so a refusal for some other reason would not
  // pass.
  expect(await apiPost(`${root}/batchUpdateDiscount`, { orderIds, discount: '0.1' })).toMatchObject({ message: '已返款订单禁止修改' });
  // The order was first read by the owner, so the owner reads it again, and the comparison covers
  // one user's view throughout.
  await signIn('owner');
  expect(await sample('refunded')).toEqual(refunded);
});

describe('upstream', () => {
  interface PushReply {
    message: string;
    failResultView: { orderNo: string; failReasonType: number | null; message: string }[];
    productFailResultView: { productId: string; orderCount: number }[];
    failReasons: string[];
  }
  // Reads all the orders first and reports them in a single call, so one reply tells of successes
  // and failures together.
  const push = async (...names: SampleOrder[]) => {
    const orders = await Promise.all(names.map(sample));
    return (await apiPost<PushReply>(`${root}/pushOrder2Parent`, { idList: orders.map(({ id }) => id), pushType: 1 })).result!;
  };

  test('takes an order, or says by order and product why not; once mended it is taken', async () => {
    const reply = await push('reportable', 'wrongPayTime', 'wrongAmount', 'missingField', 'wrongNumber', 'missingImage', 'own', 'lost');
    // Eight orders are sent and exactly these five may fail by order number. As a map, the
    // comparison does not depend on the sequence of the reply.
    expect(new Map(reply.failResultView.map((failure) => [failure.orderNo, failure.failReasonType]))).toEqual(
      new Map([
        [sampleOrders.wrongPayTime, 116],
        [sampleOrders.wrongAmount, 117],
        [sampleOrders.missingField, 118],
        [sampleOrders.wrongNumber, 119],
        [sampleOrders.missingImage, 120],
      ]),
    );
    expect(reply.productFailResultView).toMatchObject([{ productId: '10482', orderCount: 1 }]);
    expect(reply.failReasons).toHaveLength(2);
    expect(await sample('reportable')).toMatchObject({ upperOrderStatus: 1, hasReportUpper: 'Y' });

    // Filling in the missing column clears the failure mark by itself, and the next report is then
    // accepted.
    const { id } = await sample('missingField');
    await write([id], 'extend_field2', '支付宝');
    expect(await sample('missingField')).toMatchObject({ failProcessStatus: 0 });
    expect((await push('missingField')).failResultView).toEqual([]);
  });

  test('its copy is read, synced, deleted and reported again', async () => {
    const { id } = await sample('upperRefused');
    // A function, since the copy is asked for both before and after it is deleted.
    const copy = async () => apiGet<PageResult<Record<string, unknown>>>(`${root}/getUpperOrder`, { id });
    expect((await copy()).result!.records).toMatchObject([{ orderNo: sampleOrders.upperRefused, finalOrderStatus: 21, canDeleteUpperOrder: true }]);
    await apiPost(`${root}/deleteUpperOrder?id=${id}`);
    // The copy is gone and the order is back at 0, which is what lets it be reported a second time
    // below.
    expect(await copy()).toMatchObject({ success: false });
    expect(await sample('upperRefused')).toMatchObject({ upperOrderStatus: 0 });
    expect((await push('upperRefused')).failResultView).toEqual([]);
    const waiting = await sample('notSynced');
    // The order already has an upstream code but no status yet; syncing has to fetch the status
    // without a new report.
    expect(waiting).toMatchObject({ upperOrderStatus: null, upperOrgCode: expect.any(String) as string });
    await apiPost(`${root}/syncUpperOrderInfo?id=${waiting.id}`);
    expect(await sample('notSynced')).toMatchObject({ upperOrderStatus: 1 });
  });
});

describe('waybills', () => {
  const traffic = '/quenta/qntOrderTrafficNo';
  interface Waybill {
    id: string;
    trafficOrderNo: string;
    trafficStatus: string;
    signedChildCount: number;
    manualSigned: number;
    relatedOrderCount: number;
  }
  // Returns the order's parcels in the sequence of the list, on which the tests rely when they
  // take the first and the second.
  const waybills = async (name: SampleOrder) => {
    const { id } = await sample(name);
    return (await apiPost<PageResult<Waybill>>(`${traffic}/list`, { orderId: id, pageNo: 1, pageSize: 100 })).result!.records;
  };
  // Hands back the whole reply, so a test can expect a refusal too.
  const set = ({ id }: Waybill, trafficStatus: string): Promise<ResponseEnvelope> => apiPost(`${traffic}/updateStatus`, { id, trafficStatus });

  test('say with their states how far an order has come; what was really scanned is not undone', async () => {
    const [first, second] = await waybills('partialKit');
    // 9 is signed for and 2 is not. The first parcel cannot go back to 2, and once the second is
    // set to 9 the order counts as wholly signed.
    expect([first!.trafficStatus, second!.trafficStatus]).toEqual(['9', '2']);
    expect(await set(first!, '2')).toMatchObject({ success: false });
    await set(second!, '9');
    expect(await sample('partialKit')).toMatchObject({ combinedTrafficStatus_dictText: '全部签收' });
    // Signed by hand with nothing scanned, so unlike the parcel above it may be set back, and the
    // order then drops to 1.
    const [byHand] = await waybills('signedByHand');
    expect(byHand).toMatchObject({ manualSigned: 1, signedChildCount: 0 });
    await set(byHand!, '2');
    expect(await sample('signedByHand')).toMatchObject({ combinedTrafficStatus: 1 });
    const order = await sample('signedByHand');
    // One of the two orders has no waybill to sign. It is skipped and counted in the message, and
    // the other is signed all the same.
    expect(await apiPost(`${traffic}/batchManualSignOrders`, [order.id, (await sample('noWaybill')).id])).toMatchObject({ message: '已签收 1 个订单，跳过 1 个' });
    expect(await sample('signedByHand')).toMatchObject({ combinedTrafficStatus: 3 });
  });

  test('what has really come stays signed for, whoever says otherwise; an order that gets its number has it, too', async () => {
    const { id } = await sample('fullKit');
    const other = await sample('noWaybill');
    const before = await waybills('fullKit');
    const number = before[0]!.trafficOrderNo;
    // One parcel that has really come is enough to refuse the write for both orders, and the
    // message names its number.
    expect(await write([id, other.id], 'traffic_status', '2')).toMatchObject({ success: false, message: expect.stringContaining(number) as string });
    expect(await write([id], 'traffic_status', '9')).toMatchObject({ success: true });
    // Signing what was already signed is accepted but changes nothing; in particular it leaves no
    // mark of a signature by hand.
    expect(await waybills('fullKit')).toEqual(before);

    // Run in sequence on the samples. The combined state is 1 when nothing has come, 2 when a part
    // has and 3 when all has; an unknown number such as SF77 counts as not come. Taking a number
    // away and giving it back must restore the parcel's own state, so 3 or 5 returns at once.
    const steps: [name: SampleOrder, numbers: string, status: number | null][] = [
      ['fullKit', 'SF77', 1],
      ['fullKit', `SF77,${number}`, 2],
      ['fullKit', number, 3],
      ['noWaybill', number, 3],
      // Nobody has seen these goods, but somebody has vouched for them.
      ['signedByHand', 'SF78', 1],
      ['signedByHand', 'SF1390285500306', 3],
      ['problemParcel', 'SF79', 1],
      ['problemParcel', 'SF1390285500305', 5],
      // Its product asks for none.
      ['missingField', 'SF80', 1],
      ['missingField', '', null],
    ];
    for (const [name, numbers, combinedTrafficStatus] of steps) {
      await write([(await sample(name)).id], 'traffic_order_no', numbers);
      expect(await sample(name), `${name} ${numbers}`).toMatchObject({ combinedTrafficStatus });
    }
    // The parcel went out of the order and came back, and the signature by hand is still there,
    // with no scan added.
    expect(await waybills('signedByHand')).toMatchObject([{ manualSigned: 1, signedChildCount: 0 }]);
    // An order created with the number must take over the parcel's state just like one that gets
    // it by a later write.
    await apiPost(`${root}/add`, { orderNo: '9002', price: 100, productId: 10490, userId: 9, trafficOrderNo: number });
    expect((await listOrders({ orderNos: '9002' })).result).toMatchObject({ records: [{ combinedTrafficStatus: 3 }] });
  });

  test('a shared parcel tells of both orders; what has come makes up the sets', async () => {
    interface Detail {
      warehouseItems: { count: number }[];
      relatedOrders: { orderNo: string; expectedGroups: number; actualGroups: number; schemeItems: { itemType: string }[] }[];
    }
    // Asks for the order's first parcel. The order's id goes along because a parcel may belong to
    // several orders.
    const detail = async (name: SampleOrder) => {
      const [{ trafficOrderNo }] = (await waybills(name)) as [Waybill];
      return (await apiPost<Detail>(`${traffic}/trafficDetail`, { trafficOrderNo, orderId: (await sample(name)).id })).result!;
    };
    // The rule has to be set before the details are asked for, as the figures below are expected
    // under it.
    await tellServer('department', { warehouseMatchRule: 2 });
    const { relatedOrders } = await detail('fullKit');
    expect(relatedOrders).toHaveLength(2);
    // The one parcel serves both orders: the first expects two sets, the second one, and the goods
    // that have come cover them all.
    expect(relatedOrders).toMatchObject([{ expectedGroups: 2, actualGroups: 2 }, { expectedGroups: 1, actualGroups: 1 }]);
    // With part of the goods still on the way, one of the two expected sets is complete.
    expect((await detail('partialKit')).relatedOrders).toMatchObject([{ expectedGroups: 2, actualGroups: 1 }]);
  });
});
