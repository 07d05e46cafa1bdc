/*
 * Checks the body that `productBody` makes of a draft, compared as JSON so that undefined fields
 * are really absent. `create` gives the draft of a new product and `edit` that of a stored one,
 * with the loaded form kept in `before`. The tables go through stored forms, typed input, hidden
 * and emptied fields, and the companies under different rights. The last test covers the defaults
 * that a department sets for new products.
 */
import { beforeEach, expect, test } from 'vitest';
import type { Product } from '@/api/product';
import { clearAllStorage, setAllPermissionList, setPermissionList } from '@/utils/session';
import { applyProductDefaultsJson, createProductFormDefaults, toProductForm, type ProductForm } from '../record';
import { productBody } from './body';
import type { ProductDraft } from './draft';

// Rights set by `hold` in one test would otherwise still apply in the next.
beforeEach(() => clearAllStorage());

/** Holds the named rights out of those that the form asks for. */
function hold(...granted: string[]): void {
  // A right that is listed here and not granted is refused. Tests that never call `hold` have
  // neither list, and there `hasPermission` lets the SKUs through.
  setAllPermissionList(['productcolumn:skuList', 'product:companyManage', 'product:singleCompany', 'product:refundCalByServiceFee']);
  setPermissionList(granted);
}

/** As JSON, where what is undefined stays away. */
const sent = (draft: ProductDraft): Record<string, unknown> => JSON.parse(JSON.stringify(productBody(draft)));
/**
 * Without `before` and `start`, `productBody` takes the form itself for what was opened, so hidden
 * fields go out as given in `change`.
 */
const create = (change: Partial<ProductForm> = {}): ProductDraft => ({
  form: { ...createProductFormDefaults(), ...change },
  companiesLoaded: true,
});
function edit(product: Partial<Product>, change: Partial<ProductForm> = {}): ProductDraft {
  // Goes through the same conversion as a loaded product, so that a test of an untouched product
  // covers reading and writing together.
  const form = toProductForm({ id: 7, name: '米', ...product });
  // The change goes into a copy. `before` keeps the loaded values, to which hidden fields return
  // and with which the single company is compared.
  return { form: { ...form, ...change }, companiesLoaded: true, before: { form } };
}

/** A product with every field set, each in the form in which it is saved. */
const stored = {
  projectId: '1760000000000000205',
  name: ' 米 ',
  productCode: 'VP-1',
  description: '拍下后报单',
  goodsId: '1760000000000000301',
  barcode: '690',
  goodsName: '米 10kg',
  buyUrl: 'https://mall.example/1',
  hasReportLinkSelect: true,
  buySampleImg: 'temp/1.png',
  totalTaoGiftMoney: 12.5,
  receiveMode: 1,
  limitType: 1,
  totalLimitMoney: 5000,
  leftLimitMoney: 4321,
  dayLimitMoney: 0,
  maxSettlePrice: 80,
  refundCalWay: '1',
  discount: 0.123456789012345,
  peerDiscount: 0.9,
  agentDiscount: 0.91,
  terminalDiscount: 0.92,
  customerServiceCashback: 3,
  taxRate: 6,
  incomeTaxRate: 1.5,
  hasFaxCalProfit: true,
  bossRecyclePrice: 0,
  salePrice: 69.9,
  couponRebateRate: 20,
  refundRules: [{ id: '5', limitPrice: 100, dayNumber: 7 }],
  upperConfigId: '3',
  upperReportUrl: 'https://up.example/quenta/link/h5/order/upload/8',
  inRefundCalWay: '9',
  inDiscount: 5,
  managerInDiscount: 5.5,
  profitDiscount: 0.02,
  parentRefundStatus: 2,
  hasValidUpperLimit: 1,
  hasFollowUpperExtendField: 0,
  hasCloseAutoPush: true,
  hasCloseAutoRefund: false,
  notFollowUpperUpdate: true,
  hasAutoSyncUpperLink: false,
  hasExtendUpperBuyLink: 1,
  hasCollectCompleteImg: 0,
  hasOptionalOrderImg: 1,
  hasCollectMultiOrder: 0,
  hasCollectMcount: 1,
  hasCollectCommentImg: 'Y',
  hasCollectGuanguangImg: 0,
  hasCollectShippingAddress: 1,
  hasCollectTrafficNo: 1,
  hasCollectExpressCompany: 1,
  syncTrafficNoToUpper: 0,
  hasCollectFreightFee: 0,
  hasRefundFillTraffic: 0,
  hasSupportUpdatePrice: 1,
  hasPremiseDiscount: 'N',
  hasRefundedUploadOverImg: 0,
  hasShuahuo: 0,
  reportAddressCount: 3,
  startTime: '2026-01-01 08:30:00',
  endTime: '2026-02-01 12:00:00',
  minOrderPrice: 50,
  maxOrderPrice: 90,
  maxReportInterval: 30,
  reportHiddenFields: 'price,orderNo',
  hasShelf: 1,
  hasShowQuota: 'N',
  hasActShow: 'Y',
  hasPresale: 'N',
  autoSyncToJunior: 1,
  hasSettlement: 0,
  hasSettlementNeedImg: 1,
  hasOver: 'Y',
  visibleRange: 2,
  whiteUserList: '1,2',
  whiteRoleList: '3',
  blackUserList: '4',
  blackRoleList: '5',
  blackWechatList: 'wx_1\nwx_2',
  planHtml: '<b>先拍</b>',
  reportPopupsTip: '<p>慢</p>',
  note: '月底核对',
  adminNote2: '二',
};
/**
 * The four keys are sent with each save, as '0' unless the caller names them in `syncs`. `sent`
 * names none.
 */
const noSyncs = {
  hasUpdateDiscount: '0',
  hasUpdateInDiscount: '0',
  hasUpdateParentRefundStatus: '0',
  hasUpdateBossRecyclePrice: '0',
};

test('a product that nobody touched goes back as it came, whatever its user may see', () => {
  // Nothing is granted, so the SKU fields have to be missing from the body, and the exact
  // comparison below would show them.
  hold();
  // The shares add up to 53.3 and there are two companies beside a `singleCompanyId`. They still
  // go back unchanged, since nobody touched them.
  const companies = [
    { companyId: '301', commissionPercent: 33.3, commissionPayType: 2 },
    { companyId: '302', commissionPercent: 20, commissionPayType: 1 },
  ];
  // A role without a discount keeps its null; it must not turn into 0 or an empty string.
  const roleDiscounts = [{ roleId: '2', roleName: '代理', discount: null }];
  // `singleCompanyId`, `upperQuota` and `orderTotalNum` are read with the product but not expected
  // in the body.
  const draft = { ...edit({ ...stored, companies, singleCompanyId: '301', upperQuota: 5, orderTotalNum: 9 }), roleDiscounts };
  expect(sent(draft)).toEqual({ ...stored, id: '7', companies, roleDiscounts, ...noSyncs });
});

// Each field has one form in which it is saved, whatever form it came in: `hasShelf` 'Y' becomes
// 1, while `hasOver` 1 becomes 'Y'. The long amount stays a string, because as a number it would
// be rounded to 12345678901234568.
test.each<[string, Partial<Product>, object]>([
  // Older records and other systems write the same in other forms.
  ['flags', { hasShelf: 'Y', hasOver: 1, hasFaxCalProfit: '1', hasShuahuo: '0' }, { hasShelf: 1, hasOver: 'Y', hasFaxCalProfit: true, hasShuahuo: 0 }],
  ['codes', { refundCalWay: 3, limitType: '1', visibleRange: '3' }, { refundCalWay: '3', limitType: 1, visibleRange: 3 }],
  ['amounts', { discount: '0.90', totalLimitMoney: '12345678901234567.89' }, { discount: 0.9, totalLimitMoney: '12345678901234567.89' }],
  ['nothing', {}, { refundCalWay: '1', visibleRange: 1, syncTrafficNoToUpper: 1, reportAddressCount: 1, goodsId: null, upperConfigId: null, barcode: '', hasShelf: 0 }],
  ['a list', { reportHiddenFields: ['price', 'mcount'] }, { reportHiddenFields: 'price,mcount' }],
  ['freight without waybill', { hasCollectFreightFee: 1, hasCollectTrafficNo: 0 }, { hasCollectTrafficNo: 1 }],
  ['pieces by the parcel', { receiveMode: '2', hasCollectCompleteImg: 1 }, { receiveMode: 2, limitType: 1, hasOptionalOrderImg: 1, hasCollectCompleteImg: 0, hasCollectTrafficNo: 1 }],
  ['a count for another refund way', { refundCalWay: '2', hasCollectMcount: 1 }, { hasCollectMcount: 0 }],
  ['a courier without waybill', { hasCollectExpressCompany: 1 }, { hasCollectExpressCompany: 0 }],
])('stored %s', (_, product, expected) => {
  // Nothing is changed after loading, so the result comes from the conversion and the rules of
  // `productBody` alone.
  expect(sent(edit(product))).toMatchObject(expected);
});

// Counts are brought into their range: '250.7' becomes 100 and an empty one 1. A refund rule with
// both fields empty is dropped, while one that is half filled stays. SKU names are trimmed, an
// empty `limitCount` becomes 0, and the rows are dropped when `hasOwnSku` is off.
test.each<[Partial<ProductForm>, object]>([
  [{ reportAddressCount: '250.7' }, { reportAddressCount: 100 }],
  [{ reportAddressCount: '' }, { reportAddressCount: 1 }],
  [{ bossRecyclePrice: '' }, { bossRecyclePrice: 0 }],
  [{ refundRules: [{ limitPrice: '', dayNumber: '' }, { limitPrice: '99', dayNumber: '' }] }, { refundRules: [{ limitPrice: '99', dayNumber: '' }] }],
  [{ skuList: [{ skuName: ' 红 ', limitCount: '' }] }, { hasOwnSku: 1, skuList: [{ skuName: '红', limitCount: 0, sortOrder: 0 }] }],
  [{ hasOwnSku: false, skuList: [{ skuName: '红', limitCount: 5 }] }, { hasOwnSku: 0, skuList: [] }],
])('typed %o', (change, expected) => {
  expect(sent(create(change))).toMatchObject(expected);
});

test('what a condition hides is saved as it was', () => {
  // Way '1' hides the cashback, range '1' the white list, and `hasShuahuo` being off the address
  // count, so none of these values may reach the server as typed.
  const hidden: Partial<ProductForm> = { refundCalWay: '1', customerServiceCashback: '5', visibleRange: '1', whiteUserList: '1,2', reportAddressCount: '9', hasCloseAutoPush: true };
  // The hidden fields return to the stored '7' and 3.
  expect(sent(edit({ visibleRange: 2, whiteUserList: '7', reportAddressCount: 3 }, hidden))).toMatchObject({ whiteUserList: '7', reportAddressCount: 3, hasCloseAutoPush: false });
  // `start` has to be given: without it the typed form would count as the opened one and its
  // hidden values would be sent. `leftLimitMoney` goes out as typed, because a field that only
  // stored products show does not count as hidden.
  const body = sent({ ...create({ ...hidden, totalLimitMoney: '800', leftLimitMoney: '800' }), start: createProductFormDefaults() });
  expect(body).toMatchObject({ leftLimitMoney: 800, reportAddressCount: 1, hasCloseAutoPush: false });
  // Both fields were empty at the start, so they are left out. Filtering the names makes a failure
  // show which one was sent.
  expect(['customerServiceCashback', 'whiteUserList'].filter((key) => key in body)).toEqual([]);
});

test('an emptied field stays away', () => {
  const emptied = { discount: '', startTime: '', projectId: '', reportHiddenFields: [] };
  // `stored` has a value in each of the four fields, so their absence comes from the emptying.
  const body = sent(edit(stored, emptied));
  expect(Object.keys(emptied).filter((key) => key in body)).toEqual([]);
});

/**
 * Two shares and two pay types, so that keeping the list can't be confused with replacing it by a
 * single company.
 */
const companies = [{ companyId: '1', commissionPercent: 60, commissionPayType: 1 as const }, { companyId: '2', commissionPercent: 40, commissionPayType: 2 as const }];
/**
 * What choosing a single company amounts to: the whole commission, with pay type 1.
 */
const whole = (companyId: string) => [{ companyId, commissionPercent: 100, commissionPayType: 1 }];
/**
 * '1' is what was loaded, and the parameter is what the user chose. The default leaves the choice
 * untouched.
 */
const withCompanies = (singleCompanyId = '1') => edit({ companies, singleCompanyId: '1' }, { singleCompanyId });

// Whoever manages companies sends the list itself, even where `singleCompanyId` differs. With only
// the right to a single company, the 60 and 40 are replaced just when the choice changes. An empty
// list takes the companies away, whereas undefined means that the key is not sent and the server
// keeps what it has.
test.each<[string, string[], ProductDraft, unknown]>([
  ['managed', ['product:companyManage', 'product:singleCompany'], withCompanies('2'), companies],
  ['untouched', ['product:singleCompany'], withCompanies(), companies],
  ['another one', ['product:singleCompany'], withCompanies('2'), whole('2')],
  ['taken away', ['product:singleCompany'], withCompanies(''), []],
  ['not seen', [], withCompanies(), companies],
  ['not loaded', ['product:companyManage'], { ...withCompanies(), companiesLoaded: false }, undefined],
  ['of a new product', ['product:singleCompany'], create({ singleCompanyId: '2' }), whole('2')],
])('companies, %s', (_, rights, draft, expected) => {
  // The drafts were built when the table was read. The rights matter when the body is made, so
  // they are set just before.
  hold(...rights);
  expect(sent(draft).companies).toEqual(expected);
});

test('a department decides how new products start', () => {
  hold('product:refundCalByServiceFee');
  const form = createProductFormDefaults();
  // The values come in mixed forms, and null must leave the default alone. `toString` is inherited
  // by ordinary objects, so a plain `in` test would take it for a field of the form.
  const json = JSON.stringify({ hasShelf: 0, hasShuahuo: 'Y', reportHiddenFields: ['price'], refundRules: null, toString: 1, unknown: 1 });
  // Entries that are no fields are passed over and do not make the whole text fail.
  expect(applyProductDefaultsJson(form, json)).toBe(true);
  // The JSON names no refund way, so '4' is not taken from it.
  expect(form).toEqual({
    ...createProductFormDefaults(),
    refundCalWay: '4',
    inRefundCalWay: '4',
    hasShelf: false,
    hasShuahuo: true,
    reportHiddenFields: ['price'],
  });
  // The key has no quotes, so this is not JSON. The form has to stay as it was: had the 1 been
  // applied, `hasShelf` would now be true.
  expect(applyProductDefaultsJson(form, '{hasShelf: 1}')).toBe(false);
  expect(form.hasShelf).toBe(false);
});
