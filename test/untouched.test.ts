/** Whoever opens a record and saves it as it is has changed nothing: what is stored stays, also in shapes that only years of use leave behind. */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { pageAddress } from '@/platform/address';
import { apiGet } from '@/utils/request';
import { sampleOrders } from '../demo/orders/samples';
import type { StoredList } from '../demo/records';
import { freshPhone, requests, signIn, startAt, tellServer } from './app';

type Fields = Record<string, unknown>;

/**
 * The name must match exactly, so a card whose name merely contains the wanted one is not taken
 * for it.
 */
const card = (name: string) => page.getByRole('article', { name, exact: true });
/**
 * Names arrive as unknown because they are fields of a record, hence the String. With a regular
 * expression for the button, exact has no effect and the pattern alone decides.
 */
const edit = (name: unknown, button: string | RegExp = '编辑') => card(String(name)).getByRole('button', { name: button, exact: true }).click();
/**
 * The text typed into the search may differ from the name of the card, as for the back-office
 * user, who is searched by username and picked by realname. A button left out reaches edit as
 * undefined and so becomes its default.
 */
async function findAndEdit(name: unknown, text = name, button?: string | RegExp): Promise<void> {
  await page.getByRole('searchbox').first().fill(String(text));
  await page.getByRole('button', { name: '查询' }).first().click();
  await edit(name, button);
}
/**
 * With a change this prepares the record before the form opens; without one it only asks for the
 * present state. The test relies on both: one call with the shape, then one before and one after
 * saving.
 */
const readRecord = (list: StoredList, id?: string, change?: Fields) => tellServer<Fields>('record', { list, id, change });

/**
 * One form and the record it is tried on. The test applies shape to the record, goes to address,
 * calls open if there is one, saves, and expects exactly one request to path. The record and what
 * beside tells must then mean the same as before.
 */
interface Editor {
  readonly list: StoredList;
  /** The first one unless it is given. */
  readonly id?: string;
  /** What has become of the record before it is opened. */
  readonly shape: Fields;
  /** Parcels hold goods of the library. */
  readonly library?: boolean;
  /**
   * A function gets the record as the server returned it, for addresses that need an id or groupId
   * known only then.
   */
  readonly address: string | ((record: Fields) => string);
  /** Opens the form, where the address doesn't. */
  readonly open?: (record: Fields) => Promise<unknown>;
  /** Where the form is saved. */
  readonly path: string;
  /** Tells what is kept beside the record; gets its id under this name. */
  readonly beside?: readonly [path: string, name: string];
}

const pictures = '/demo/pictures/a.svg,/demo/pictures/b.svg';
/**
 * Double spaces, an empty line, a full-width comma and quotes: a form that tidies or escapes any
 * of these would store something else.
 */
const lines = '两 个  空格\n\n第二行，"引号"';
/**
 * Adds a space in front and a space and line break behind, so a form that trims is noticed as
 * well. Entries that use lines instead don't try this.
 */
const text = ` ${lines} \n`;

/**
 * The fields of a parcel's row at rest, spread first so that each row names only what differs.
 * Null and empty text compare as equal later, but the zeros must come back as zeros.
 */
const item = { barcode: '', goodsName: '', productId: null, productName: '', schemeGoodsId: null, componentGoodsId: null, isProblem: 0, shortageCount: 0, remark: '', remarkText: '' };
/** So many sets of one scheme, of whose first component some are missing. */
function sets(schemeQty: number, missing: number, notes: Fields = {}) {
  // For sets(12, 2) the first component has 12 - 2 = 10 pieces and is marked as adjusted by hand,
  // while the second has 12 * 2 = 24 and is not.
  const parts = [
    { componentGoodsId: '5001', componentBarcode: '6901234000009', componentGoodsName: '电脑', requiredQty: 1, actualQty: schemeQty - missing, manualAdjusted: Number(missing > 0) },
    { componentGoodsId: '5002', componentBarcode: '6901234000177', componentGoodsName: '牙刷', requiredQty: 2, actualQty: schemeQty * 2, manualAdjusted: 0 },
  ];
  // Rows and snapshot both come from parts, so their counts agree. The snapshot counts only
  // complete sets: 10 for sets(12, 2). The notes are spread before barcode, goodsName, the ids and
  // count, and so can't replace these.
  return {
    items: parts.map(({ componentGoodsId, componentBarcode: barcode, componentGoodsName: goodsName, actualQty: count }) => ({ ...item, ...notes, barcode, goodsName, componentGoodsId, schemeGoodsId: '5221', count })),
    snapshot: { goodsId: '5221', schemeBarcode: 'FA260100', schemeGoodsName: '组合装', schemeQty: schemeQty - missing, items: parts },
  };
}
/**
 * Both belong to scheme 5221 and have the same components, with 6 and 12 pieces in few, 10 and 24
 * in many. In one parcel they make rows alike in barcode but not in remarkText, and two snapshots
 * of one scheme; a form that merged them would change what is stored.
 */
const [few, many] = [sets(6, 0, { remarkText: '少' }), sets(12, 2)];
const problemOfAll = { isProblem: 1, remark: '外箱破损', shortageCount: 3, shortageEvidence: pictures };
const towel = { ...item, barcode: '6900000000017', goodsName: '毛巾' };

/**
 * The keys become the names of the tests. An entry without an id works on whichever record the
 * server gives first, so its address and open must take names and ids from the record.
 */
const editors: Record<string, Editor> = {
  order: {
    list: 'orders',
    shape: {
      note: text, financialTag: 99, refundPayWay: 88, labelIds: '2,99', belongAssistantId: '1', forwardingAddressId: '999', imgPath: pictures, trafficOrderNo: 'Sf1000000000001 SF1000000000002，yt3',
      taoGiftMoney: 0, approveBeforeMoney: null, maxSettlePrice: 1234.56789, requestAmount: null,
    },
    address: ({ id }) => `/pages/order/form?id=${String(id)}`,
    path: '/quenta/qntOrder/edit',
  },
  'order with specifications': {
    list: 'orders',
    id: sampleOrders.wrongAmount,
    shape: { productName: '改过名的产品', requestAmount: 0, hasOrderImgAudit: 'Y', extendField1: '', extendField2: '  钻石', refundAdjustReason: '0', customerInfoId: '999', shippingAddressId: '999' },
    address: ({ id }) => `/pages/order/form?id=${String(id)}`,
    path: '/quenta/qntOrder/edit',
    beside: ['/quenta/qntOrder/queryOrderSku', 'orderId'],
  },
  product: {
    list: 'products',
    shape: {
      note: text, description: text, planHtml: `<p style="color: red">${text}</p>`, buySampleImg: pictures, discount: 0.91234567, maxOrderPrice: 0, minOrderPrice: null, dayLimitMoney: 0,
      whiteUserList: '1,2,999999', roleDiscounts: { 1: 0, 2: 0.915 }, refundRules: [{ limitPrice: '0', dayNumber: '3' }, { limitPrice: '500.55', dayNumber: '0' }], endTime: '2020-01-01 00:00:00',
    },
    address: ({ id }) => `/pages/product/form?id=${String(id)}`,
    path: '/quenta/qntProduct/edit',
  },
  'product of a channel, counted by pieces': {
    list: 'products',
    id: '10485',
    shape: {
      upperConfigId: '1', upperReportUrl: 'https://up1.channel.example/quenta/link/h5/order/upload/91001?x= 1', upperProductId: 91_001, hasCloseAutoPush: true, notFollowUpperUpdate: true,
      limitType: 1, totalLimitMoney: 0, dayLimitMoney: 7, refundCalWay: 9, inRefundCalWay: 2, discount: 0, inDiscount: 12.3456789, reportAddressCount: 100, reportHiddenFields: 'price,mcount',
      companies: [{ companyId: '301', commissionPercent: 33.33, commissionPayType: 1 }, { companyId: '302', commissionPercent: 66.67, commissionPayType: 2 }], visibleRange: 3, blackRoleList: '1,99', blackWechatList: 'a b',
    },
    address: '/pages/product/form?id=10485',
    path: '/quenta/qntProduct/edit',
    beside: ['/quenta/qntProductSku/getSkuInfo', 'productId'],
  },
  'discounts of a product': {
    list: 'products',
    shape: { discount: 0.9123, roleDiscounts: { 1: 0, 2: 0.915_678 } },
    address: '/pages/tabbar/product',
    // The pattern fits the discount 0.9123 set above however many further digits the button shows.
    // A shape with another discount needs another pattern.
    open: ({ name }) => findAndEdit(name, name, /^0.91/),
    path: '/quenta/qntProduct/saveDiscountSetting',
    beside: ['/quenta/userProductLimitConfig/list', 'productId'],
  },
  'quotas of a product': {
    list: 'products',
    shape: { totalLimitMoney: 1_234_567.89 },
    address: '/pages/tabbar/product',
    // The button gives the amount in units of ten thousand: 1,234,567.89 is 123.456789, which fits
    // whether the one decimal is rounded to 123.5w or cut to 123.4w.
    open: ({ name }) => findAndEdit(name, name, /^123\.\dw$/),
    path: '/quenta/userProductLimitConfig/batchSaveLimit',
    beside: ['/quenta/userProductLimitConfig/list', 'productId'],
  },
  'hidden fields of a product': {
    list: 'products',
    shape: { reportHiddenFields: 'mcount,price' },
    address: '/pages/tabbar/product',
    open: ({ name }) => findAndEdit(name, name, '基础字段'),
    path: '/quenta/qntProduct/updateReportHiddenFields',
  },
  'custom fields of a product': {
    list: 'products',
    shape: {},
    address: '/pages/tabbar/product',
    // The shape is empty, so the record is tried as it stands; what this form edits is compared
    // through beside.
    open: ({ name }) => findAndEdit(name, name, '扩展字段'),
    path: '/quenta/qntShelfDefineField/batchEditProductFields',
    beside: ['/quenta/qntShelfDefineField/queryByProductId', 'productId'],
  },
  goods: {
    list: 'goods',
    id: '5001',
    shape: { detail: text, img: pictures, unitPrice: 0 },
    address: '/pages/goodsLibrary/edit?id=5001',
    path: '/quenta/qntGoodsLibrary/edit',
  },
  scheme: {
    list: 'goods',
    id: '5221',
    shape: {
      detail: text,
      schemeItems: [
        { componentGoodsId: 5001, componentGoodsName: '改过名的电脑', componentBarcode: '6901234000009', requiredQty: 3, unitPrice: 0 },
        { componentGoodsId: 5002, componentGoodsName: '牙刷', componentBarcode: '6901234000177', requiredQty: 12, unitPrice: null },
      ],
    },
    address: '/pages/goodsLibrary/edit?id=5221',
    path: '/quenta/qntGoodsLibrary/edit',
  },
  customer: {
    list: 'customers',
    id: '2',
    shape: { remark: text, taxPayerType: 99, channelSource: 99, kefuSystemUserId: '1', introducerId: '1', wechatPayCode: pictures, phone: '0' },
    address: '/pages/mine/userForm?id=2',
    path: '/quenta/qntUser/edit',
  },
  'parcel of goods': {
    list: 'parcels',
    library: true,
    shape: {
      ...problemOfAll,
      items: [
        ...few.items,
        ...many.items,
        { ...towel, count: 2 },
        { ...towel, count: 3, isProblem: 1, remark: '破损', shortageCount: 1, shortageEvidence: pictures },
        { ...item, barcode: '6900000000024', goodsName: '拖鞋', count: 0, remarkText: '下次到货', remarkImage: pictures },
      ],
      schemeSnapshots: [few.snapshot, many.snapshot],
    },
    // The groupId comes from the record too, since the page is opened for a parcel within its
    // group.
    address: ({ id, groupId }) => pageAddress('/pages/warehouse/inboundDetail', { groupId: String(groupId), source: 'modify', recordId: String(id) }),
    path: '/quenta/warehouse/barcode/batchScan',
  },
  'parcel of products': {
    list: 'parcels',
    shape: {
      ...problemOfAll,
      items: [
        { ...item, productId: '10482', productName: '电脑', barcode: '6901234000009', count: 2 },
        { ...item, productId: '10482', productName: '电脑', barcode: '6901234000009', count: 3, remarkText: text },
        { ...item, productId: '10483', productName: '牙刷', barcode: '6901234000177', count: 0, remarkText: '下次到货', remarkImage: pictures },
        { ...towel, count: 1 },
      ],
    },
    address: ({ groupId }) => pageAddress('/pages/warehouse/detail', { id: String(groupId), name: '文件' }),
    // On this page the cards bear the barcode and the button has another name than the default of
    // edit.
    open: ({ barcode }) => edit(barcode, '修改'),
    path: '/quenta/warehouse/barcode/batchScan',
  },
  'received order': {
    list: 'forwardingOrders',
    shape: {
      remark: text, settlePayWay: '9', forwardingAddress: '旧仓库', trafficOrderNo: 'Sf1000000000001 SF1000000000002', signImg: pictures, settleNote: '0',
      mcount: 0, receivePrice: 12.34567, outPrice: 20, shippingFee: 0.5, deductAmount: 0, outOtherCost: 0, expectedSettleAmount: 0.5, outTotalAmount: 0, profitAmount: -0.5,
    },
    address: '/pages/shouhuo/orderList',
    open: ({ orderNo }) => edit(orderNo),
    path: '/quenta/shouhuoOrder/edit',
  },
  'forwarding product': {
    list: 'forwardingProducts',
    shape: { note: text, detail: text, img: pictures, totalCount: 0, dayCount: null, receivePrice: 12.34567, reportEndTime: null },
    address: '/pages/shouhuo/productList',
    // Takes the first button on the page without looking at the record, so the first product shown
    // must be the one that the server gives when no id is asked for. Otherwise the check of the
    // sent id fails.
    open: () => page.getByRole('button', { name: '编辑档案' }).first().click(),
    path: '/quenta/shouhuoProduct/edit',
  },
  'forwarding address': {
    list: 'forwardingAddresses',
    id: '4',
    shape: { province: '旧省', city: '', district: '旧区', detailAddress: '1 号  库' },
    address: '/pages/mine/forwardingList',
    open: ({ bossName }) => edit(bossName),
    path: '/quenta/qntForwardingAddress/edit',
  },
  project: {
    list: 'projects',
    shape: { decription: lines, platSource: 99 },
    address: '/pages/mine/projectList',
    open: ({ name }) => edit(name),
    path: '/quenta/qntProject/edit',
  },
  channel: {
    list: 'upperConfigs',
    shape: { sortOrder: 0, upperHome: '' },
    address: '/pages/mine/upperConfigList',
    open: ({ upperName }) => edit(upperName),
    path: '/quenta/qntUpperConfig/edit',
  },
  department: {
    list: 'departments',
    id: '1760000000000000100',
    shape: { memo: lines, domain: 'a.example;b.example', departOrder: 0, expireTime: null },
    address: '/pages/mine/departList',
    open: ({ departName }) => findAndEdit(departName),
    path: '/sys/sysDepart/edit',
  },
  'department settings': {
    list: 'departFeature',
    shape: {
      quentaDesc: text, refundRules: [{ limitPrice: '0', dayNumber: '3' }, { limitPrice: '500.55', dayNumber: '0' }], userInitRoleId: '99', maxReportInterval: '0', aiAuditTotalQuota: 0,
      // What the form starts with, the other way round.
      hasMultipleImg: 1, hasShowDiscount: 1, hasRouteKeepAlive: 1, userInitState: 1, hasRegisterAlipayInfo: 0, hasUpdateAlipayInfo: 1, hasRegisterTalent: 1, hasAllowUpdateTrafficNo: 0,
      hasFaxCalProfit: 1, hasExtendUpperBuyLink: 1, miniOrderTaskQueryDays: 0, autoPushOrder: true, pushOrderMinTime: '2020-01-01 00:00:00', autoRefundOrder: false, hasReceiveFailTip: true,
      hasStopJuniorPush: true, hasAllowSupportCopyPlan: true, hasInheritUpdateInDiscount: true, hasSupportDeleteOrder: true, hasAutoRecordOrder: true, autoRecordOrderDay: '0',
      hasExtendUpperRecordLost: true, autoUpdateProductInfoFollowUpper: true,
    },
    address: '/pages/mine/departFeature',
    path: '/quenta/qntDepartFeature/edit',
  },
  employee: {
    list: 'accounts',
    id: '1760000000000000220',
    shape: { realname: '韩  磊', status: 2, roleIds: ['1760000000000003006', '99'] },
    address: '/pages/mine/employeeList',
    // The realname comes from the shape, so the search is typed with its two spaces.
    open: ({ realname }) => findAndEdit(realname),
    path: '/quenta/qntEmployee/edit',
  },
  'back-office user': {
    list: 'accounts',
    id: '1760000000000000202',
    shape: { realname: '陈  思远', accountType: 99, profile: { workNo: '0', phone: '13920146258', userIdentity: 1, activitiSync: '1', selecteddeparts: '1760000000000000100' } },
    address: '/pages/mine/sysUserList',
    open: ({ realname, username }) => findAndEdit(realname, username),
    path: '/sys/user/edit',
  },
  'bank card': {
    list: 'bankCards',
    id: '60010',
    shape: { bankName: '旧 银行', bankBranchName: '', bankLinkNo: '0', phone: '' },
    address: '/pages/mine/userList',
    // Picks the first user with exactly one card, so that the dialog offers a single button for
    // editing. That card must be the one with the id above, or the request would carry another id.
    // Looking inside the dialog keeps buttons of the page behind it out.
    async open() {
      await page.getByRole('button', { name: '银行卡 1 张' }).first().click();
      await page.getByRole('dialog').getByRole('button', { name: '编辑', exact: true }).click();
    },
    path: '/quenta/qntUserBankInfo/edit',
  },
};

/** Every save gives these anew. */
const renewed = new Set(['id', 'gmtModified', 'updateTime', 'lastScanTime']);
/**
 * Neither 0 nor false is empty, so a form that turns a 0 into null is caught.
 */
const isEmpty = (value: unknown): boolean => value === null || value === '';

/** What a record says: nothing is nothing, however it is written, but 0 is a figure. */
function meaningOf(value: unknown): unknown {
  // Order and length of a list count, and empty entries in it stay, as only fields of objects are
  // left out.
  if (Array.isArray(value)) return value.map(meaningOf);
  // The check for null is needed because its typeof is 'object' too, and Object.entries would
  // throw on it.
  if (typeof value !== 'object' || value === null) return value;
  // For example, { id: 7, note: '', img: null, discount: 0 } becomes { discount: 0 }. The filter
  // sees a field before its own content is reduced, so an empty list or object remains.
  const fields = Object.entries(value).filter(([name, field]) => !renewed.has(name) && !isEmpty(field));
  // The same applies at every depth: rows that are saved under new ids still compare as equal.
  return Object.fromEntries(fields.map(([name, field]) => [name, meaningOf(field)]));
}

// The order matters: the shape is stored first, the state is noted next, and only then does the
// form open, so any difference at the end arose from opening and saving.
test.each(Object.entries(editors))('%s', async (_, { list, id, shape, library, address, open, path, beside }) => {
  freshPhone();
  await signIn('owner');
  // Set before the record is read and the page starts, so that both already meet the department's
  // rule.
  if (library) await tellServer('department', { warehouseMatchRule: 2 });
  const record = await readRecord(list, id, shape);
  // Asks by the id of the record found at first, not by that of the entry, which may be missing.
  // Without a beside the second place is undefined both times and compares as equal.
  const stored = async () => [meaningOf(await readRecord(list, record.id as string | undefined)), beside && meaningOf((await apiGet(beside[0], { [beside[1]]: record.id })).result)];
  const before = await stored();
  startAt(typeof address === 'string' ? address : address(record));
  await open?.(record);
  await page.getByRole('button', { name: /^(保存|确定)$/ }).click();
  // Waits for the message of success; reading earlier could find the old state simply because the
  // save was still under way.
  await expect.element(page.getByText(/成功/)).toBeVisible();
  const sent = (await requests(path)).map(({ body }) => JSON.stringify(body));
  // Without this a form that sent nothing would pass, as nothing would have changed. The id is
  // looked for anywhere in the body, since forms may nest it or name it differently; a record
  // without an id leaves only the number of requests to check.
  expect(sent).toEqual([expect.stringContaining(String(record.id ?? ''))]);
  expect(await stored()).toEqual(before);
});
