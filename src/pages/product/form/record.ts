/**
 * The product as the form edits it. Each field says with what a new product starts, how it is read from a stored
 * product, a department's defaults or a template, and how the server takes it. In the form itself flags are truth
 * values, and what is typed or chosen is a text.
 */
import type { Product, ProductCompanyShare, ProductSku, RefundRule } from '@/api/product';
import { productPlatformName, productUpperName } from '@/api/upper-config';
import { toCompanyRow, type CompanyRow } from '@/components/product/company-shares';
import { toImageList, type ImageEntry } from '@/utils/files/image-list';
import { isFlagOn } from '@/utils/format';
import { exactNumber } from '@/utils/numbers';
import { hasScopedPermission } from '@/utils/permissions';
import { asText, listFrom } from '@/utils/records';
import { normalizeSkuRows } from './quota/skus';

/**
 * `read` does not fall back to `start` by itself. `totalLimitMoney` starts at '100000' but is read
 * with plain `asText`, so a stored product without a total doesn't get that figure. Where a
 * missing value needs a fallback, `read` has to supply it, as `code` does.
 */
interface Field<Value> {
  readonly start: Value;
  /** Also of a missing value. */
  readonly read: (value: unknown) => Value;
  /** Undefined stays away, which empties the stored field. Without it nothing is sent, or `productBody` knows what. */
  readonly send?: (value: Value) => unknown;
}

/**
 * Ties the three parts to one `Value`, from which the form's types are derived. A start of `[]`
 * says nothing about its items, so lists name the type themselves.
 */
const field = <Value>(start: Value, read: Field<Value>['read'], send?: Field<Value>['send']): Field<Value> => ({
  start,
  read,
  send,
});

type SendText = (value: string) => unknown;
/**
 * JSON leaves out a key whose value is undefined, so an empty text is not in the request at all.
 */
const orNothing: SendText = (value) => value || undefined;
/**
 * Null does survive in JSON, so the server gets the key and sees that the field was emptied.
 */
const orNull: SendText = (value) => value || null;
const asItIs: SendText = (value) => value;

const text = (send = orNothing) => field('', asText, send);
/**
 * Stays the typed text while it is edited and becomes a number only on sending, so a half-typed
 * amount isn't changed under the user's hands.
 */
const amount = (start = '') => field(start, asText, exactNumber);
/**
 * An empty value is read as the start, so a choice has something selected. The text '0' is not
 * empty and stays '0', even where the start is '1'.
 */
const code = (start: string, send: SendText = exactNumber) => field(start, (value) => asText(value) || start, send);
/**
 * This flag and the next two are alike in the form and are read alike; they differ in what is
 * sent: 1 or 0, 'Y' or 'N', true or false. Taking the wrong one shows only in the request.
 */
const flag = (start: boolean) => field(start, isFlagOn, (on) => (on ? 1 : 0));
const yn = (start: boolean) => field(start, isFlagOn, (on) => (on ? 'Y' : 'N'));
const truth = (start: boolean) => field(start, isFlagOn, (on) => on);
/** Shown, or of use to the form. */
const known = () => field('', asText);

/**
 * An empty text counts as 0 and letters as NaN, so both fail and the address count becomes 1. On
 * sending, '2.7' becomes 2 and '250' becomes 100.
 */
const isAtLeastOne = (count: unknown): boolean => Number(count) >= 1;
/**
 * One filled side is enough to keep a rule; only rules with both sides blank are dropped on
 * sending.
 */
const isFilled = ({ limitPrice, dayNumber }: RefundRule): boolean =>
  [limitPrice, dayNumber].some((value) => asText(value).trim() !== '');

/**
 * The single list of the form's fields: a line here gives a field its type, its start, its reading
 * and its sending, and makes its name known to defaults and templates. Fields without `send` are
 * skipped by `sentFields`, so a new one that must be saved needs it or a place in `productBody`.
 */
const fields = {
  projectId: text(),
  name: text(asItIs),
  productCode: text(),
  description: text(),
  goodsId: text(orNull),
  barcode: text(asItIs),
  goodsName: text(asItIs),
  buyUrl: text(),
  hasReportLinkSelect: truth(false),
  buySampleImg: field<ImageEntry[]>(
    [],
    (stored) => toImageList(asText(stored)),
    (images) => images.map(({ url }) => url).join(',') || undefined,
  ),
  totalTaoGiftMoney: amount(),
  singleCompanyId: known(),
  companies: field<CompanyRow[]>([], (rows) => (listFrom<ProductCompanyShare>(rows) ?? []).map(toCompanyRow)),
  receiveMode: text((mode) => (mode ? (Number(mode) === 2 ? 2 : 1) : undefined)),

  limitType: code('0'),
  totalLimitMoney: amount('100000'),
  leftLimitMoney: amount('100000'),
  dayLimitMoney: amount(),
  maxSettlePrice: amount(),
  todayOrderMoney: known(),
  todayTotalCount: known(),
  orderTotalCount: known(),
  orderActualMoney: known(),
  hasOwnSku: field(true, isFlagOn),
  skuList: field<ProductSku[]>([], (rows) => normalizeSkuRows(rows) ?? []),

  refundCalWay: code('1', asItIs),
  discount: amount(),
  peerDiscount: amount(),
  agentDiscount: amount(),
  terminalDiscount: amount(),
  customerServiceCashback: amount(),
  taxRate: amount(),
  incomeTaxRate: amount(),
  hasFaxCalProfit: truth(false),
  bossRecyclePrice: field(
    '0',
    (price) => (Number(price) === 0 ? '' : asText(price)),
    (price) => exactNumber(price) ?? 0,
  ),
  salePrice: amount(),
  couponRebateRate: amount(),
  refundRules: field<RefundRule[]>(
    [],
    (rules) => (listFrom<RefundRule>(rules) ?? []).map((rule) => ({ ...rule })),
    (rules) => rules.filter(isFilled),
  ),

  upperConfigId: text(orNull),
  upperReportUrl: text(asItIs),
  upperReportAccount: known(),
  upperReportPassword: known(),
  upperReportName: known(),
  upperPlatformName: known(),
  upperProductName: known(),
  upperProductId: known(),
  upperHome: known(),
  upperQuota: known(),
  inRefundCalWay: code('1', asItIs),
  inDiscount: amount(),
  managerInDiscount: amount(),
  profitDiscount: amount(),
  parentRefundStatus: code('0'),
  hasValidUpperLimit: flag(true),
  hasFollowUpperExtendField: flag(true),
  hasCloseAutoPush: truth(false),
  hasCloseAutoRefund: truth(false),
  notFollowUpperUpdate: truth(false),
  hasAutoSyncUpperLink: truth(false),
  hasExtendUpperBuyLink: flag(true),

  hasCollectCompleteImg: flag(true),
  hasOptionalOrderImg: flag(false),
  hasCollectMultiOrder: flag(false),
  hasCollectMcount: flag(false),
  hasCollectCommentImg: yn(false),
  hasCollectGuanguangImg: flag(false),
  hasCollectShippingAddress: flag(false),
  hasCollectTrafficNo: flag(false),
  hasCollectExpressCompany: flag(false),
  // The server syncs unless it is told not to.
  syncTrafficNoToUpper: { ...flag(true), read: (value: unknown) => asText(value) === '' || isFlagOn(value) },
  hasCollectFreightFee: flag(false),
  hasRefundFillTraffic: flag(false),
  hasSupportUpdatePrice: flag(false),
  hasPremiseDiscount: yn(false),
  hasRefundedUploadOverImg: flag(false),
  hasShuahuo: flag(false),
  reportAddressCount: field(
    '1',
    (count) => (isAtLeastOne(count) ? asText(count) : '1'),
    (count) => (isAtLeastOne(count) ? Math.min(100, Math.trunc(Number(count))) : 1),
  ),
  startTime: text(),
  endTime: text(),
  minOrderPrice: amount(),
  maxOrderPrice: amount(),
  maxReportInterval: amount(),
  reportHiddenFields: field<string[]>(
    [],
    (names) => (Array.isArray(names) ? names.map(String) : asText(names).split(',')).filter((name) => name.trim()),
    (names) => names.join(',') || undefined,
  ),

  hasShelf: flag(true),
  hasShowQuota: yn(true),
  hasActShow: yn(true),
  hasPresale: yn(false),
  autoSyncToJunior: flag(false),
  hasSettlement: flag(false),
  hasSettlementNeedImg: flag(false),
  hasOver: yn(false),
  visibleRange: code('1'),
  whiteUserList: text(),
  whiteRoleList: text(),
  blackUserList: text(),
  blackRoleList: text(),
  blackWechatList: text(),

  planHtml: text(),
  reportPopupsTip: text(),
  note: text(),
  adminNote2: text(),
};

type Fields = typeof fields;
export type FormKey = keyof Fields;
/**
 * `start` has the same type as what `read` returns, so it can stand for the type of the field.
 */
type FieldValues = { [Key in keyof Fields]: Fields[Key]['start'] };

export interface ProductForm extends FieldValues {
  /** Empty for a new product. */
  readonly id: string;
  /**
   * Not in the table, as is `id`: `sentFields` doesn't send it, and a template that names it
   * doesn't change it.
   */
  projectName: string;
}

/**
 * `Object.entries` forgets the key type and the fields hold different values, hence the cast to
 * `unknown`. Start, reading, defaults and sending all walk this list.
 */
const all = Object.entries(fields) as [keyof Fields, Field<unknown>][];
/**
 * The cast hides the values from the compiler: `valueOf` itself has to give each key a value of
 * the right type.
 */
const formOf = (valueOf: (key: keyof Fields, field: Field<unknown>) => unknown) =>
  Object.fromEntries(all.map(([key, field]) => [key, valueOf(key, field)])) as unknown as FieldValues;

export function createProductFormDefaults(): ProductForm {
  // One permission decides the way for the product and for its upstream side, and replaces the '1'
  // that the table gives to both.
  const refundWay = hasScopedPermission('refundCalByServiceFee', 'product') ? '4' : '1';
  // The lists in the table exist once per module. A form that took them over would share them with
  // the next new form, and `addRefundRule`, which pushes in place, would fill both.
  const form = formOf((_, { start }) => (Array.isArray(start) ? [] : start));
  return { ...form, refundCalWay: refundWay, inRefundCalWay: refundWay, id: '', projectName: '' };
}

/** A stored product. */
export function toProductForm(product: Product): ProductForm {
  // The order matters: the table has already read the upstream and platform names from the
  // product, and the derived ones after the spread replace them.
  return {
    ...formOf((key, { read }) => read(product[key])),
    id: String(product.id),
    projectName: product.projectId_dictText || product.projectName || '',
    upperReportName: productUpperName(product),
    upperPlatformName: productPlatformName(product),
  };
}

/**
 * Lays the fields that a JSON text names over the form: a department's defaults, a template. Names that the form
 * doesn't know are left alone. False: the text can't be read, and nothing changed.
 */
export function applyProductDefaultsJson(form: ProductForm, json: string): boolean {
  let settings: Record<string, unknown>;
  try {
    // `JSON.parse` also accepts 'null' or '5'. `Object` wraps these, so `Object.keys` doesn't
    // fail; no field is named, the form stays as it is and the result is true.
    settings = Object(JSON.parse(json)) as Record<string, unknown>;
  } catch {
    return false;
  }
  // A field that isn't named keeps its value, while one named with an empty value is read like any
  // other: {"limitType":""} sets '0'.
  const named = new Set(Object.keys(settings));
  // All values are read before the first is assigned, so the form isn't left half changed if a
  // read throws.
  Object.assign(form, Object.fromEntries(all.filter(([key]) => named.has(key)).map(([key, { read }]) => [key, read(settings[key])])));
  return true;
}

/** The fields as the server takes them one by one; `productBody` adds how they depend on each other. */
export const sentFields = (form: ProductForm): Record<string, unknown> =>
  Object.fromEntries(all.filter(([, { send }]) => send).map(([key, { send }]) => [key, send!(form[key])]));
