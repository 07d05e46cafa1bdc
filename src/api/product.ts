/** Products on the server. Records travel with the server's field names; only the fields that the app reads are named. */
import { apiGet, apiPost, type PageQuery, type PageResult, type ResponseEnvelope } from '@/utils/request';

export const productApi = '/quenta/qntProduct';

/** Ids are compared as texts and travel as they came. */
export type Id = string | number;
/** 1/0, "Y"/"N" or true/false, depending on the field. */
type Flag = string | number | boolean | null;
type Figure = string | number | null;

export interface Product {
  id: Id;
  name?: string;
  productName?: string;
  projectId?: Id | null;
  projectId_dictText?: string;
  projectName?: string;
  productCode?: string;
  description?: string;
  barcode?: string | null;
  goodsId?: Id | null;
  goodsName?: string | null;
  buyUrl?: string;
  buySampleImg?: string;
  hasShelf?: Flag;
  hasShelf_dictText?: string;
  hasOver?: Flag;
  topOrder?: Figure;
  gmtCreate?: string;
  gmtModified?: string;
  miniReportLink?: string;
  /** Milliseconds, or a date-time text. */
  miniReportLinkExpireTime?: string | number;

  /** 1: quotas count pieces; else money. */
  limitType?: Figure;
  totalLimitMoney?: Figure;
  leftLimitMoney?: Figure;
  dayLimitMoney?: Figure;
  maxSettlePrice?: Figure;
  todayTotalNum?: Figure;
  todayOrderMoney?: Figure;
  orderTotalNum?: Figure;
  orderActualMoney?: Figure;
  orderRefundMoney?: Figure;
  orderInRefundMoney?: Figure;

  refundCalWay?: Figure;
  refundCalWay_dictText?: string;
  discount?: Figure;
  customerServiceCashback?: Figure;
  taxRate?: Figure;
  salePrice?: Figure;

  upperConfigId?: Id | null;
  upperReportUrl?: string;
  upperReportAccount?: string;
  upperReportPassword?: string;
  upperProductId?: Id | null;
  upperProductName?: string;
  upperOrgCode?: string;
  upperHome?: string;
  upperQuota?: Figure;
  inRefundCalWay?: Figure;
  inDiscount?: Figure;
  managerInDiscount?: Figure;
  profitDiscount?: Figure;
  parentRefundStatus?: Figure;
  hasValidUpperLimit?: Flag;
  hasFollowUpperExtendField?: Flag;
  hasCloseAutoPush?: Flag;
  hasCloseAutoRefund?: Flag;
  hasAutoSyncUpperLink?: Flag;
  hasExtendUpperBuyLink?: Flag;
  syncTrafficNoToUpper?: Flag;

  hasPresale?: Flag;
  hasActShow?: Flag;
  hasShowQuota?: Flag;
  hasCollectTrafficNo?: Flag;
  hasCollectFreightFee?: Flag;
  hasCollectCompleteImg?: Flag;
  hasCollectCommentImg?: Flag;
  reportHiddenFields?: string | string[] | null;

  startTime?: string;
  endTime?: string;
  minOrderPrice?: Figure;
  maxOrderPrice?: Figure;
  note?: string;
  adminNote2?: string;
  companyIds_dictText?: string;

  /** Extended discount columns, display twins and what else the server sends. */
  [field: string]: unknown;
}

/** A role of customer users. */
export interface CustomerRole {
  id?: Id | null;
  roleName?: string;
  name?: string;
  /** 1 retail, 2 agent, 3 peer; others and none occur. */
  userType?: Figure;
  createTime?: string;
}

/** A value of one role for one product: a discount in the unit of the refund way, or a fixed profit. */
export interface RoleDiscountEntry {
  roleId?: Id | null;
  roleName?: string;
  discount?: Figure;
}

/** What one customer has of his own for a product. */
export interface UserProductLimit {
  id?: Id;
  userId: Id;
  account?: string;
  wechatName?: string;
  discount?: Figure;
  limitAmount?: Figure;
}

export interface ProductCompanyShare {
  companyId: Id;
  commissionPercent: number;
  /** 1 online, 2 offline. */
  commissionPayType: 1 | 2;
}

/** A report field of the product's own, asked with the order picture (location 1) or the completion picture (2). */
export interface ShelfDefineField {
  fieldLabel?: string;
  fieldType?: string;
  required?: string;
  optionValue?: string;
  location?: number;
  productId?: Id;
}

/** An account with an upstream channel. */
export interface UpperConfig {
  id: Id;
  reportAccount?: string;
  reportPassword?: string;
  home?: string;
  upperHome?: string;
  [field: string]: unknown;
}

type PageReply<Item> = Promise<ResponseEnvelope<PageResult<Item> | Item[]>>;

export const listProducts = (query: PageQuery): PageReply<Product> =>
  apiGet(`${productApi}/list`, query);

export const findProductById = (id: Id, more: object = {}): Promise<ResponseEnvelope<Product>> =>
  apiGet(`${productApi}/findById`, { id, ...more });

export const queryProductRoleDiscounts = (productId: Id | '' = ''): Promise<ResponseEnvelope<RoleDiscountEntry[]>> =>
  apiPost(`/quenta/qntProductRoleRefundConfig/queryRoleDiscounts?productId=${encodeURIComponent(productId)}`);

export const listUserProductLimits = (productId: Id): PageReply<UserProductLimit> =>
  apiGet('/quenta/userProductLimitConfig/list', { productId, pageNo: 1, pageSize: 999 });

export const listRoles = (query: PageQuery = {}): PageReply<CustomerRole> =>
  apiGet('/quenta/qntRole/list', { pageNo: 1, pageSize: 20, ...query });

export const listUpperConfigs = (query: PageQuery = {}): PageReply<UpperConfig> =>
  apiGet('/quenta/qntUpperConfig/list', { pageNo: 1, pageSize: 200, ...query });

/** The account's platform and name as one label. */
export function upperConfigLabel(config: UpperConfig): string {
  return joinPlatformAndName(platformNameOf(config), upperNameOf(config));
}

export const platformNameOf = (config: UpperConfig): string =>
  firstText(config, ['platformName', 'platName', 'platSource_dictText', 'platSource', 'platform']);

export const upperNameOf = (config: UpperConfig): string =>
  firstText(config, ['upperName', 'name', 'reportName', 'upperReportName', 'configName']);

export const joinPlatformAndName = (platform: string, name: string): string =>
  [platform, name].filter(Boolean).join('-');

/** The first of a record's fields that holds something. */
export function firstText(record: Record<string, unknown>, fields: readonly string[]): string {
  const field = fields.find((field) => record[field] !== null && record[field] !== undefined && record[field] !== '');
  return field ? String(record[field]) : '';
}

