/** An order as it travels: with its product, customer, payee and channel, and the texts of its codes. */
import type { Order as OrderRecord } from '../../src/api/order.ts';
import { isFlagOn } from '../../src/utils/format.ts';
import { idList } from '../area.ts';
import { companies } from '../companies.ts';
import { dictReader } from '../dictionaries.ts';
import { forwardingAddresses } from '../forwarding/addresses.ts';
import { picture } from '../pictures.ts';
import type { DataSet } from '../store.ts';
import { alipayOf } from './cards.ts';
import { endCustomers, orderLabels } from './choices.ts';
import { factsOf, markedMatch, shippingAddress, upperMismatch, waybillsCollected } from './facts.ts';
import { isInFinance, type Order } from './order.ts';
import { orderSkusOf } from './skus.ts';

/** The fields whose codes have texts, by dictionary. */
const codes: Readonly<Record<string, string>> = {
  orderStatus: 'query_order_status',
  upperOrderStatus: 'all_order_status',
  upperChannelStatus: 'upper_channel_status',
  bossSettlementStatus: 'boss_settlement_status',
  parentRefundStatus: 'parent_refund_status',
  hasReportUpper: 'channel_status',
  hasRefundUpper: 'is_open',
  hasOrderImgAudit: 'is_open',
  hasCompleteImgAudit: 'is_open',
  financialTag: 'financial_tag',
  payChannel: 'pay_channel',
  refundPayWay: 'refund_pay_way',
  inRefundPayWay: 'refund_pay_way',
  refundCalWay: 'all_refund_cal_way',
  inRefundCalWay: 'all_refund_cal_way',
  settleStatus: 'settle_status',
  exceptionStatus: 'exception_status',
  platMatchStatus: 'all_plat_match_status',
  orderSource: 'all_order_source',
  hasNeedInvoice: 'invoice_status',
  hasSupportInvoice: 'has_support_invoice',
  combinedTrafficStatus: 'combined_traffic_status',
  reportFailReasonType: 'order_push_fail_reason_type',
  projectId: 'qnt_project',
  projectPlatSource: 'project_plat_source',
  userType: 'all_qnt_user_type',
  belongChannelBossId: 'all_channel_boss',
  belongAssistantId: 'sys_user,realname,id,org_code=_sys_org_code_',
  belongEmployeeId: 'qnt_employee,realname,sys_user_id,sys_org_code=_sys_org_code_ and del_flag = 0',
  invoiceId: 'velquo_user_invoice,invoice_file_name,id,sys_org_code=_sys_org_code_',
};
/**
 * Listed once here, because every order of every call runs through it.
 */
const coded = Object.entries(codes);
/**
 * These get a plain yes or no instead of a dictionary text.
 */
const flags = ['hasToLedger', 'hasSettlement', 'hasShuahuo'];

/** For the server itself. */
const kept = new Set(['upperFinalStatus', 'inSettlement', 'reckonedRefund', 'countedAdjustment']);

/**
 * Gives one new record per order, in the order given, and leaves the orders themselves unchanged.
 * What is the same for the whole list is prepared before the loop, so a long list doesn't prepare
 * it again for each order.
 */
export function toRecords(data: DataSet, orders: readonly Order[]): OrderRecord[] {
  const facts = factsOf(data);
  const textOf = dictReader(data);
  // A label id without an entry here is shown as the id itself in `labelNames`.
  const labels = new Map(orderLabels(data).map((label) => [label.id, label.labelName]));
  // Undefined when nothing has this id; the callers below turn that into an empty text.
  const named = <Item extends { id: string }>(list: readonly Item[], id: string) => list.find((item) => item.id === id);

  return orders.map((order) => {
    // Product and customer are read below without a check, so there must be one for every order
    // that comes in here.
    const product = facts.product(order);
    const customer = facts.customer(order);
    // There may be no card: each of its fields then becomes an empty text, so the record keeps the
    // same keys.
    const card = facts.card(order);
    const alipay = alipayOf(customer);
    // May be missing as well, and is read only for orders whose `upperOrderStatus` is not null.
    const channel = facts.channel(order);
    const endCustomer = named(endCustomers(data), order.customerInfoId);
    // The lookup takes an order and goes by its `userId`, so it gets a copy in which the group's
    // owner stands in the customer's place. An empty `belongGroupId` skips the lookup and leaves
    // `belongGroupOwner` empty.
    const groupOwner = order.belongGroupId && facts.customer({ ...order, userId: order.belongGroupId });

    // Whatever is named here replaces the order's own field of that name, because it is written
    // later. So `platPrice` 0 travels as null, and `platMatchStatus` is what `markedMatch` says,
    // not what the order stores. `maxSettlePrice` goes the other way: the order's own value wins,
    // even 0, and the product's fills in only for null or undefined. The block on
    // `upperOrderStatus` adds its keys only when that is not null, as spreading false adds
    // nothing; with status 0 the keys are there, but `upperOrderNo` is empty.
    const joined: Record<string, unknown> = {
      createTime: order.gmtCreate,
      financeLocked: isInFinance(order),
      // Without a payment they say nothing.
      platPrice: order.platPrice || null,
      actualPayMoney: order.price,
      itemNum: order.mcount,
      skuText: orderSkusOf(data, order, product)
        .map(({ skuName, count }) => `${skuName}×${count}`)
        .join('，'),

      productId_dictText: order.productName,
      goodsName: product.goodsName,
      projectId: product.projectId,
      projectName: facts.project(order)?.name ?? '',
      projectPlatSource: facts.project(order)?.platSource,
      productCode: product.productCode,
      barcode: product.barcode,
      productNote: product.note,
      productNote2: product.adminNote2,
      maxSettlePrice: order.maxSettlePrice ?? product.maxSettlePrice,
      receiveMode: product.receiveMode ?? 1,
      hasShuahuo: product.hasShuahuo,
      hasSettlement: product.hasSettlement,
      hasPresale: product.hasPresale,
      hasCollectCommentImg: product.hasCollectCommentImg,
      hasCollectTrafficNo: product.hasCollectTrafficNo,
      hasCollectFreightFee: product.hasCollectFreightFee,

      userId_dictText: customer.account,
      account: customer.account,
      registerAccount: customer.account,
      registerWechatNickName: customer.wechatNickName,
      userAlias: customer.realname,
      avatarUrl: customer.wechatNickName && picture('goods', customer.wechatNickName),
      userType: customer.userType,
      hasSupportInvoice: customer.hasSupportInvoice,
      customerRealName: endCustomer?.customerName ?? '',
      customerWechatNumber: endCustomer?.wechatNumber ?? '',
      belongGroupOwner: groupOwner ? groupOwner.account : '',
      labelNames: idList(order.labelIds)
        .map((id) => labels.get(id) ?? id)
        .join(),

      bankCardNumber: card?.bankCardNumber ?? '',
      realName: card?.realName ?? '',
      idCardNo: card?.idCardNo ?? '',
      phone: card?.phone ?? '',
      bankName: card?.bankName ?? '',
      bankBranchName: card?.bankBranchName ?? '',
      bankLinkNo: card?.bankLinkNo ?? '',
      registerAlipayName: alipay.name,
      registerAlipayAccount: alipay.account,

      companyName: companies[order.companyId] ?? '',
      sourceCompanyName: companies[order.sourceCompanyId] ?? '',
      platMatchStatus: markedMatch(order),
      disMatchUpperDataType: upperMismatch(order, product),
      trafficOrderNoCollectStatus: waybillsCollected(order),
      shippingAddressInfo: shippingAddress(order, facts),
      forwardingAddressInfo: named(forwardingAddresses(data), order.forwardingAddressId)?.fullAddressText ?? '',
      hasRefundAdjust: Number(order.refundAdjustAmount !== 0),

      invoiceFileName: textOf(codes.invoiceId!, order.invoiceId),
      managerInDiscount: product.managerInDiscount,
      ...(order.upperOrderStatus !== null && {
        platformName: channel?.platformName,
        parentPutOrderName: channel?.reportAccount,
        upperOrderNo: order.upperOrderStatus === 0 ? '' : order.orderNo,
        upperAmount: order.platPrice,
        upperDiscount: product.inDiscount,
        upperRefundMoney: order.inRefundMoney,
      }),
      upperProductId: product.upperProductId,
      upperOrgCode: product.upperOrgCode,
    };
    // The texts must describe the value that travels, so the joined one goes first. The test is
    // `in` and not `??`: a joined null or undefined counts, and the order's own value doesn't show
    // through. For example, `hasShuahuo_dictText` follows the product, while
    // `hasToLedger_dictText` follows the order, since nothing joined has that name. The fields in
    // `kept` are dropped from the order's own entries below; any new field that is for the server
    // alone has to be added there, or it will travel.
    const valueOf = (name: string) => (name in joined ? joined[name] : order[name as keyof Order]);
    // Joined at once: objects of so many fields are slow to grow.
    return Object.fromEntries([
      ...Object.entries(order).filter(([name]) => !kept.has(name)),
      ...Object.entries(joined),
      ...coded.map(([name, code]) => [`${name}_dictText`, textOf(code, valueOf(name))]),
      ...flags.map((name) => [`${name}_dictText`, isFlagOn(valueOf(name)) ? '是' : '否']),
    ]) as OrderRecord;
  });
}
