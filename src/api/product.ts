/** Products on the server. Records travel with the server's field names; only the fields that the app reads are named. */
import { apiGet, apiPost, type ListReply, type PageQuery, type ResponseEnvelope } from '@/utils/request';
import type { Figure, Flag, Id } from './values';

export const productApi = '/quenta/qntProduct';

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

/** A specification: a colour, a size. */
export interface ProductSku {
  id?: Id;
  skuName: string;
  /** Pieces; 0 or nothing: no limit. */
  limitCount: Figure;
  leftLimitCount?: Figure;
  sortOrder?: Figure;
}

/** Where customers buy it (type 1), or get a coupon for it (2). */
export interface ProductBuyLink {
  id?: Id;
  linkType?: number;
  linkName?: string;
  buyLink?: string;
}

/** Orders above an amount are refunded some days later. */
export interface RefundRule {
  limitPrice: Figure;
  dayNumber: Figure;
}

/** A report field of the product's own, asked with the order picture (location 1) or the completion picture (2). */
export interface ShelfDefineField {
  /** The order's column that holds it: extendField1 to 5, or completeExtendField1 to 5. */
  fieldName?: string;
  fieldLabel?: string;
  fieldType?: string;
  required?: string;
  optionValue?: string;
  location?: number;
  productId?: Id;
}

export const listProducts = (query: PageQuery): Promise<ListReply<Product>> =>
  apiGet(`${productApi}/list`, query);

/** One entry for each barcode: `productId`, `barcode` and `goodsName`, else `name`. */
export const listProductsGroupedByBarcode = (
  query: PageQuery & { keyword: string },
): Promise<ListReply<{ productId?: Id; barcode?: string; goodsName?: string; name?: string }>> =>
  apiGet(`${productApi}/groupByBarcode`, query);

export const findProductById = (id: Id, more: object = {}): Promise<ResponseEnvelope<Product>> =>
  apiGet(`${productApi}/findById`, { id, ...more });

export const queryProductRoleDiscounts = (productId: Id | '' = ''): Promise<ResponseEnvelope<RoleDiscountEntry[]>> =>
  apiPost(`/quenta/qntProductRoleRefundConfig/queryRoleDiscounts?productId=${encodeURIComponent(productId)}`);

export const queryProductRoleProfits = (productId: Id | '' = ''): Promise<ResponseEnvelope<RoleDiscountEntry[]>> =>
  apiPost(`/quenta/qntProductRoleRefundConfig/queryRoleProfits?productId=${encodeURIComponent(productId)}`);

export const listProductBuyLinks = (productId: Id): Promise<ListReply<ProductBuyLink>> =>
  apiGet('/quenta/qntProductBuyLink/list', { productId, pageNo: 1, pageSize: 999 });

export const listUserProductLimits = (productId: Id): Promise<ListReply<UserProductLimit>> =>
  apiGet('/quenta/userProductLimitConfig/list', { productId, pageNo: 1, pageSize: 999 });

export const nameOf = (product: Product): string => product.name || product.productName || '';

/** Pinned products have a place of their own; all others share the last one. */
export function isPinnedProduct({ topOrder }: Pick<Product, 'topOrder'>): boolean {
  return topOrder !== null && topOrder !== undefined && topOrder !== '' && Number(topOrder) < 1_000_000;
}

export const listShelfDefineFields = (productId: Id): Promise<ListReply<ShelfDefineField>> =>
  apiGet('/quenta/qntShelfDefineField/queryByProductId', { productId });
