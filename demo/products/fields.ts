/** The product's fields as people know them: for the texts beside coded values and for the change log. */
import type { Product, ProductCompanyShare, RefundRule } from '../../src/api/product.ts';
import { isFlagOn } from '../../src/utils/format.ts';
import { text } from '../area.ts';
import { companies } from '../companies.ts';
import { roles } from '../customers/roles.ts';
import { dictText } from '../dictionaries.ts';
import type { DataSet } from '../store.ts';
import { notPinned, type RoleValues } from './products.ts';

/**
 * Gets the data set as well, because dictionary texts and roles are looked up in it.
 */
type Reader = (value: unknown, data: DataSet) => string;

/**
 * The code is fixed when the table below is built, but the text is looked up at each reading, in
 * the data set of whoever asks.
 */
const dict =
  (code: string): Reader =>
  (value, data) =>
    dictText(data, code, value);
/**
 * The product form sends some flags as truth values, some as numbers and some as Y or N. isFlagOn
 * evens that out, so one reader serves them all.
 */
const flag: Reader = (value) => (isFlagOn(value) ? '是' : '否');

/** What each role has, as "代理 0.9、同行 0.88". */
const byRole: Reader = (value, data) =>
  roles(data)
    .filter((role) => (value as RoleValues)[role.id] !== undefined)
    .map((role) => `${role.roleName} ${(value as RoleValues)[role.id]}`)
    .join('、');

/**
 * Expects the whole list of shares. A share of 60 with pay type 2 reads as the company's name,
 * then 60%（线下）; a pay type other than 2 reads as 线上.
 */
const shares: Reader = (value) =>
  (value as ProductCompanyShare[])
    .map(({ companyId, commissionPercent, commissionPayType }) => {
      // The keys of companies are texts, while a share may hold its id as a number.
      return `${companies[String(companyId)]} ${commissionPercent}%（${commissionPayType === 2 ? '线下' : '线上'}）`;
    })
    .join('、');

/**
 * An empty limit or day count reads as 0: a limitPrice of 100 with no dayNumber gives 满 100 元 0
 * 天后返款.
 */
const rules: Reader = (value) =>
  (value as RefundRule[]).map(({ limitPrice, dayNumber }) => `满 ${limitPrice || 0} 元 ${dayNumber || 0} 天后返款`).join('、');

/**
 * Having a reader does two things: readField uses it in place of the plain text, and codedTexts
 * makes a _dictText for the field, unless its value is an object.
 */
interface Field {
  /**
   * The name that people see for the field, where the key is the name in the product.
   */
  label: string;
  /** Makes a text of a coded value. */
  read?: Reader;
}

/**
 * The keys must match the product's field names exactly, because codedTexts looks each one up in
 * the product. A field with neither dictionary nor flag nor list needs just a label. Readers of
 * lists and role values cast without checking, so they must stay on fields that hold that shape.
 * For null codedTexts makes no text either, since typeof null is 'object'; a hasOver of 0 does get
 * one, hasOver_dictText with 否.
 */
export const productFields: Record<string, Field> = {
  name: { label: '产品名' },
  projectId: { label: '项目', read: dict('qnt_project') },
  productCode: { label: '产品编码' },
  description: { label: '描述' },
  barcode: { label: '商品条码' },
  goodsName: { label: '商品名称' },
  buySampleImg: { label: '商品样图' },
  hasReportLinkSelect: { label: '报单可选购买链接', read: flag },
  totalTaoGiftMoney: { label: '总淘礼金' },
  hasShelf: { label: '上架状态', read: dict('shelf_status') },
  hasOver: { label: '已完结', read: flag },
  topOrder: { label: '置顶', read: (value) => (Number(value) < notPinned ? '是' : '否') },
  limitType: { label: '额度类型', read: dict('limit_type') },
  totalLimitMoney: { label: '总额度' },
  dayLimitMoney: { label: '日限额' },
  maxSettlePrice: { label: '最大结算金额' },
  hasShowQuota: { label: '显示额度', read: flag },
  refundCalWay: { label: '返款方式', read: dict('all_refund_cal_way') },
  discount: { label: '默认折扣' },
  roleDiscounts: { label: '角色折扣', read: byRole },
  roleProfits: { label: '角色固定赚点', read: byRole },
  customerServiceCashback: { label: '客服返现' },
  taxRate: { label: '税率' },
  incomeTaxRate: { label: '收款税率' },
  hasFaxCalProfit: { label: '含税计算返款', read: flag },
  bossRecyclePrice: { label: '老板回收价' },
  salePrice: { label: '商品售价' },
  couponRebateRate: { label: '返券比例' },
  refundRules: { label: '返款规则', read: rules },
  companies: { label: '公司', read: shares },
  reportHiddenFields: { label: '隐藏字段' },
  parentRefundStatus: { label: '上级返款状态', read: dict('parent_refund_status') },
  upperConfigId: { label: '报单上级' },
  upperReportUrl: { label: '上级报单链接' },
  upperShelfStatus: { label: '上级上架状态', read: dict('shelf_status') },
  inRefundCalWay: { label: '上级返款计算', read: dict('all_refund_cal_way') },
  inDiscount: { label: '上级给我' },
  managerInDiscount: { label: '上级给我(真实)' },
  profitDiscount: { label: '固定赚点' },
  hasValidUpperLimit: { label: '跟上级额度', read: flag },
  hasFollowUpperExtendField: { label: '跟随上级自定义字段', read: flag },
  hasCloseAutoPush: { label: '关闭自动推单', read: flag },
  hasCloseAutoRefund: { label: '关闭自动申请返款', read: flag },
  notFollowUpperUpdate: { label: '不跟随上级产品更新', read: flag },
  hasAutoSyncUpperLink: { label: '自动同步上口令', read: flag },
  hasExtendUpperBuyLink: { label: '继承上级购买链接', read: flag },
  syncTrafficNoToUpper: { label: '物流单同步给上级', read: flag },
  autoSyncToJunior: { label: '自动同步给下级', read: flag },
  hasCollectCompleteImg: { label: '收集完成图', read: flag },
  hasCollectMcount: { label: '收集件数', read: flag },
  hasCollectCommentImg: { label: '收集评价图', read: flag },
  hasCollectShippingAddress: { label: '收集发货地址', read: flag },
  hasCollectTrafficNo: { label: '收集物流单号', read: flag },
  hasCollectExpressCompany: { label: '收集快递公司', read: flag },
  hasCollectFreightFee: { label: '收集运费', read: flag },
  hasRefundFillTraffic: { label: '已返款可填物流/运费', read: flag },
  hasOptionalOrderImg: { label: '订单图非必填', read: flag },
  hasCollectMultiOrder: { label: '支持收集多单', read: flag },
  hasCollectGuanguangImg: { label: '收集逛逛图', read: flag },
  hasSupportUpdatePrice: { label: '支持修改金额', read: flag },
  hasPremiseDiscount: { label: '报单时填折扣', read: flag },
  hasRefundedUploadOverImg: { label: '已返款支持传完成图', read: flag },
  reportAddressCount: { label: '展示地址数' },
  hasShuahuo: { label: '刷货产品', read: flag },
  hasActShow: { label: '活动页显示', read: flag },
  hasPresale: { label: '预售', read: flag },
  hasSettlement: { label: '已结算', read: flag },
  hasSettlementNeedImg: { label: '需收图结算', read: flag },
  startTime: { label: '开始报单' },
  endTime: { label: '结束报单' },
  minOrderPrice: { label: '最小金额' },
  maxOrderPrice: { label: '最大金额' },
  maxReportInterval: { label: '付款天数限制' },
  visibleRange: { label: '可见范围', read: dict('visible_range') },
  whiteUserList: { label: '白名单用户' },
  blackUserList: { label: '黑名单用户' },
  whiteRoleList: { label: '白名单角色' },
  blackRoleList: { label: '黑名单角色' },
  blackWechatList: { label: '微信号黑名单' },
  planHtml: { label: '下单方案' },
  reportPopupsTip: { label: '弹窗提示' },
  note: { label: '管理员备注' },
  adminNote2: { label: '管理员备注2' },
};

/**
 * Null, undefined and the empty text are answered here, so readers needn't expect them; 0 and
 * false do reach the reader and come out as 否 for a flag. A name that the table lacks, or one
 * without a reader, falls back to the plain text. An empty result of a reader stands, because ??
 * replaces only null and undefined: role values of {} read as nothing rather than as an object.
 */
export const readField = (data: DataSet, name: string, value: unknown): string =>
  value === null || value === undefined || value === '' ? '' : (productFields[name]?.read?.(value, data) ?? text(value));

/** "hasShelf_dictText" and the like. */
export const codedTexts = (data: DataSet, product: Product): Record<string, string> =>
  Object.fromEntries(
    Object.entries(productFields)
      .filter(([name, { read }]) => read && product[name] !== undefined && typeof product[name] !== 'object')
      .map(([name]) => [`${name}_dictText`, readField(data, name, product[name])]),
  );
