/** Adding and changing products as the product form does: the whole product in one request. */
import type { ProductCompanyShare, ProductSku, RefundRule, RoleDiscountEntry } from '../../src/api/product.ts';
import { needs, newArea, noRight, ok, refuse, text, type DemoEnv, type Params } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { hasDictValue } from '../dictionaries.ts';
import { flag, id, listOf, maybe, number, numeric, oneOf, string, takes, time, truth, yn, type Form } from '../forms.ts';
import { goods } from '../goods/goods.ts';
import { change as changeOrders } from '../orders/log.ts';
import type { DataSet } from '../store.ts';
import { upperConfigs } from '../upper-configs.ts';
import { errorOf as companiesError } from './companies.ts';
import { followWay, openOrders, updateDiscounts } from './discounts.ts';
import { addBuyLinks } from './entries.ts';
import { change, writeDown } from './log.ts';
import { addProduct, findProduct, noProduct, type RoleValues, type StoredProduct } from './products.ts';
import { hideable } from './setters.ts';
import { mostSkus, setOwnSkus } from './skus.ts';

/**
 * Lets null through as an explicit "none"; errorOf then skips looking up the goods or the upstream
 * configuration.
 */
const orNull = (form: Form): Form => ({ name: `${form.name}，或 null`, fits: (value) => value === null || form.fits(value) });
/** A number, or a text where a number would lose digits. */
const amount = maybe({
  name: '数字（15 位以上用文本）',
  // The point and the sign don't count as digits: 5 fits, the text '5' does not, and the text
  // '12345678901234.56' does with its 16 digits.
  fits: (value) => number.fits(value) || (numeric.fits(value) && String(value).replace(/\D/g, '').length > 15),
});
/** As typed, or as it was sent before. */
const typed: Form = { name: '数字、数字文本或空', fits: (value) => ['', null, undefined].includes(value as never) || !Number.isNaN(Number(value)) };
/**
 * Unlike a plain check for the empty text, this also turns down text made of spaces alone.
 */
const filled: Form = { name: '非空文本', fits: (value) => typeof value === 'string' && value.trim() !== '' };
/**
 * Spreading the text gives nine one-character texts, so the way arrives as '6', not 6; valuesOf
 * makes the number.
 */
const refundWay = oneOf(...'123456789');
const roleValues = maybe(listOf({ roleId: id, roleName: string, discount: typed }));

/**
 * Gives many fields the same check. Names may be spread over several lines, as any white space
 * parts them; trim keeps an empty name from appearing at either end.
 */
const forms = <Name extends string>(form: Form, names: string): Record<Name, Form> =>
  Object.fromEntries(names.trim().split(/\s+/).map((name) => [name, form])) as Record<Name, Form>;

/** What is kept with the product as it comes. A field that stays away was emptied. */
const fields: Record<string, Form> = {
  name: filled,
  projectId: maybe(id),
  goodsId: orNull(id),
  ...forms(string, 'barcode goodsName upperReportUrl'),
  ...forms(
    maybe(filled),
    `productCode description buyUrl buySampleImg whiteUserList whiteRoleList blackUserList blackRoleList blackWechatList
    planHtml reportPopupsTip note adminNote2 reportHiddenFields`,
  ),
  ...forms(
    amount,
    `totalTaoGiftMoney totalLimitMoney dayLimitMoney maxSettlePrice discount customerServiceCashback taxRate incomeTaxRate
    salePrice couponRebateRate inDiscount managerInDiscount profitDiscount maxReportInterval minOrderPrice maxOrderPrice`,
  ),
  bossRecyclePrice: number,
  limitType: oneOf(0, 1),
  receiveMode: maybe(oneOf(1, 2)),
  refundCalWay: refundWay,
  inRefundCalWay: refundWay,
  parentRefundStatus: oneOf(0, 1, 2),
  visibleRange: oneOf(1, 2, 3),
  reportAddressCount: { name: '1 到 100 的整数', fits: (value) => Number.isInteger(value) && Number(value) >= 1 && Number(value) <= 100 },
  startTime: maybe(time),
  endTime: maybe(time),
  refundRules: listOf({ limitPrice: typed, dayNumber: typed }),
  upperConfigId: orNull(id),
  ...forms(
    truth,
    'hasReportLinkSelect hasFaxCalProfit hasCloseAutoPush hasCloseAutoRefund notFollowUpperUpdate hasAutoSyncUpperLink',
  ),
  ...forms(
    flag,
    `hasValidUpperLimit hasFollowUpperExtendField hasExtendUpperBuyLink hasCollectCompleteImg hasOptionalOrderImg
    hasCollectMultiOrder hasCollectMcount hasCollectGuanguangImg hasCollectShippingAddress hasCollectTrafficNo
    hasCollectExpressCompany syncTrafficNoToUpper hasCollectFreightFee hasRefundFillTraffic hasSupportUpdatePrice
    hasRefundedUploadOverImg hasShuahuo hasShelf autoSyncToJunior hasSettlement hasSettlementNeedImg`,
  ),
  ...forms(yn, 'hasShowQuota hasActShow hasPresale hasCollectCommentImg hasPremiseDiscount hasOver'),
};

/** What is more than a value of the product. A list that stays away is left as it is. */
const others: Record<string, Form> = {
  // These follow from the total and from the roles' values.
  ...forms(amount, 'leftLimitMoney peerDiscount agentDiscount terminalDiscount'),
  roleDiscounts: roleValues,
  roleProfits: roleValues,
  companies: maybe(listOf({ companyId: id, commissionPercent: typed, commissionPayType: oneOf(1, 2) })),
  hasOwnSku: maybe(flag),
  skuList: maybe(listOf({ id: maybe(id), skuName: filled, limitCount: number, sortOrder: number })),
  ...forms(oneOf('1', '0'), 'hasUpdateDiscount hasUpdateInDiscount hasUpdateParentRefundStatus hasUpdateBossRecyclePrice'),
};

/**
 * Also the list of known parameters: errorOf refuses a name that is not in here, so a new field of
 * the form has to be added above first.
 */
const form = { ...fields, ...others };

/** Each right guards what it shows: the values of whoever lacks it come back as they were. */
const linkFields = ['upperConfigId', 'upperReportUrl', 'hasValidUpperLimit', 'hasCloseAutoPush', 'hasCloseAutoRefund', 'notFollowUpperUpdate'];

/**
 * Makes values comparable across encodings: true and 1 both read as 1, so a flag that merely
 * changed its encoding is no change.
 */
const meaning = (value: unknown): string => (typeof value === 'boolean' ? String(Number(value)) : text(value));

/**
 * A role whose discount was emptied gets no key at all, rather than 0: '12.5' for role 2 and an
 * empty text for role 3 give { 2: 12.5 }.
 */
const valuesFrom = (entries: unknown): RoleValues =>
  Object.fromEntries(
    (entries as RoleDiscountEntry[])
      .filter(({ discount }) => text(discount) !== '')
      .map(({ roleId, discount }) => [String(roleId), Number(discount)]),
  );

/**
 * Keeps three properties in a set order and makes the percentage a number. The comparison in
 * maySave depends on this, as it compares JSON texts: '60' and 60 come out equal.
 */
const sharesFrom = (shares: unknown): ProductCompanyShare[] =>
  (shares as ProductCompanyShare[]).map(({ companyId, commissionPercent, commissionPayType }) => ({
    companyId,
    commissionPercent: Number(commissionPercent),
    commissionPayType,
  }));

/** The product's own values out of a request. */
function valuesOf(params: Params): Partial<StoredProduct> {
  const { refundCalWay, inRefundCalWay, goodsId, roleDiscounts, roleProfits, companies } = params;
  // First each name in fields, with null for what stayed away; then the values that need another
  // type replace theirs. Lists that stayed away add no key, so an edit leaves the stored ones
  // alone.
  return {
    ...Object.fromEntries(Object.keys(fields).map((name) => [name, params[name] ?? null])),
    refundCalWay: Number(refundCalWay),
    inRefundCalWay: Number(inRefundCalWay),
    goodsId: goodsId === null ? null : Number(goodsId),
    ...(roleDiscounts !== undefined && { roleDiscounts: valuesFrom(roleDiscounts) }),
    ...(roleProfits !== undefined && { roleProfits: valuesFrom(roleProfits) }),
    ...(companies !== undefined && { companies: sharesFrom(companies) }),
  };
}

/**
 * Checks what the forms cannot: references to other data and rules across a list. Gives the first
 * error found, or undefined. It relies on the forms having been checked already, since it casts
 * lists without looking.
 */
function errorOf(data: DataSet, params: Params): string | undefined {
  // The id is let through for the edit route. Object.hasOwn keeps inherited names such as toString
  // from passing as known.
  const unknown = Object.keys(params).find((name) => name !== 'id' && !Object.hasOwn(form, name));
  if (unknown) return `不支持的参数：${unknown}`;
  const { projectId, goodsId, upperConfigId, companies, reportHiddenFields } = params;
  if (projectId !== undefined && !hasDictValue(data, 'qnt_project', projectId)) return '项目不存在';
  if (goodsId !== null && !goods(data).some((item) => item.id === Number(goodsId))) return '商品不存在';
  if (upperConfigId !== null && !upperConfigs(data).some((config) => config.id === text(upperConfigId))) return '上级配置不存在';
  // Splitting an empty text gives one empty name, which is passed over here.
  if (text(reportHiddenFields).split(',').some((name) => name && !hideable.has(name))) return '隐藏字段有误';
  if ((params.refundRules as RefundRule[]).length > 5) return '最多5条返款规则';
  const skus = (params.skuList ?? []) as ProductSku[];
  if (skus.length > mostSkus) return `规格最多只能配置${mostSkus}个`;
  // A set keeps each name once, so two SKUs named 红 make a set of 1 against a list of 2.
  if (new Set(skus.map((sku) => sku.skuName)).size < skus.length) return '规格名称不能重复';
  // An empty list is allowed and clears the companies. The shares are checked in the form in which
  // they will be stored.
  return companies === undefined || (companies as []).length === 0 ? undefined : companiesError(sharesFrom(companies));
}

/** The rights that an edit needs beyond the one to edit. */
function maySave({ user, params }: DemoEnv['Variables'], product: StoredProduct | undefined): boolean {
  // Any one of the given rights is enough.
  const held = (...rights: string[]) => rights.some((right) => user.permissions.has(right));
  const differs = (name: string) => meaning(params[name]) !== meaning(product?.[name]);
  // Companies that stayed away count as unchanged. For a new product the comparison is with an
  // empty list, so any share needs a right. The order of the shares counts too.
  const sameCompanies = JSON.stringify(sharesFrom(params.companies ?? product?.companies ?? [])) === JSON.stringify(sharesFrom(product?.companies ?? []));
  // The link fields are compared only in an edit. For SKUs, sending the list is enough to need the
  // right, even if nothing in it differs.
  return (
    (!product || held('product:updateUpper') || !linkFields.some(differs)) &&
    (sameCompanies || held('product:companyManage', 'product:singleCompany')) &&
    (params.skuList === undefined || held('productcolumn:skuList'))
  );
}

/** The upstream product behind a report link. */
function upperProductOf(url: unknown): Partial<StoredProduct> {
  // The digits after the upload path are the upstream product's id; a link of another form, or
  // none, gives null.
  const upperProductId = /\/link\/h5\/order\/upload\/(\d+)/.exec(text(url))?.[1];
  // Name and quota belong to the former upstream product, so they are reset along with the id. The
  // next refresh reads the null quota as 60 000 and makes it 54 000.
  return { upperProductId: upperProductId ? Number(upperProductId) : null, upperProductName: '', upperQuota: null };
}

/** Gives the product's open orders its new values, as far as wanted. */
function updateOrders(asker: Asker, product: StoredProduct, params: Params): void {
  // Read from the product, not the request, so the edit must have been stored before this is
  // called.
  const { inDiscount, inRefundCalWay, parentRefundStatus, bossRecyclePrice } = product;
  // Number would turn an empty text into 0, which is a value; null keeps it empty.
  const numberOf = (value: unknown) => (text(value) === '' ? null : Number(value));
  const values = {
    ...(params.hasUpdateInDiscount === '1' && { inDiscount: numberOf(inDiscount), inRefundCalWay: Number(inRefundCalWay) }),
    ...(params.hasUpdateParentRefundStatus === '1' && { parentRefundStatus: Number(parentRefundStatus) }),
    ...(params.hasUpdateBossRecyclePrice === '1' && { bossRecyclePrice: Number(bossRecyclePrice) }),
  };
  changeOrders(asker, openOrders(asker.data, product), values, '编辑产品');
  // The orders are looked up again, after the other values have been given to them.
  if (params.hasUpdateDiscount === '1') updateDiscounts(asker, openOrders(asker.data, product), '编辑产品');
}

/**
 * Both routes work in the same order: errors first, then the rights that depend on the content,
 * and storing last, so a refusal leaves nothing half saved.
 */
export const productForm = newArea()
  .post('/quenta/qntProduct/add', needs('product:insert'), takes(form), (c) => {
    const { params, data } = c.var;
    const error = errorOf(data, params);
    if (error) return refuse(error);
    if (!maySave(c.var, undefined)) return noRight();
    const product = addProduct(data, {
      ...valuesOf(params),
      name: text(params.name),
      ...upperProductOf(params.upperReportUrl),
    });
    // SKUs and buy links are kept under the product's id, so the product has to be added before
    // them.
    if (params.hasOwnSku === 1) setOwnSkus(data, product, params.skuList as ProductSku[]);
    addBuyLinks(data, product);
    writeDown(c.var, product, 'CREATE', '新增产品');
    return ok(null, '添加成功');
  })
  .put('/quenta/qntProduct/edit', needs('product:edit'), takes({ id, ...form }), (c) => {
    const { params, data } = c.var;
    const product = findProduct(data, params.id);
    if (!product) return noProduct();
    const error = errorOf(data, params);
    if (error) return refuse(error);
    if (!maySave(c.var, product)) return noRight();
    // The upstream product is worked out anew only when the link has changed. Otherwise an
    // ordinary save would wipe a quota that had been refreshed, say, to 54 000.
    const values = {
      ...valuesOf(params),
      ...(text(params.upperReportUrl) !== text(product.upperReportUrl) && upperProductOf(params.upperReportUrl)),
    };
    // Must be read before change stores the new way, because followWay needs both to see whether
    // the way is another one.
    const wayBefore = product.refundCalWay;
    change(c.var, [product], values, '编辑产品');
    followWay(data, product, wayBefore);
    // Three cases: a flag that stayed away leaves the SKUs alone, 1 stores the sent list, and 0
    // empties it.
    if (params.hasOwnSku !== undefined) setOwnSkus(data, product, params.hasOwnSku === 1 ? (params.skuList as ProductSku[]) : []);
    // Comes last because it hands on the product's new values to the open orders.
    updateOrders(c.var, product, params);
    return ok(null, '保存成功');
  });
