/** Fields that follow others. */
import type { ProductForm } from './record';

/** Goods that are received by the piece: some report settings are fixed for them. */
export const isPieceReceiveMode = (form: ProductForm): boolean => Number(form.receiveMode) === 2;
export const isDiscountRefundWay = (form: ProductForm): boolean => form.refundCalWay === '1';

export const needsTrafficNo = (form: ProductForm): boolean =>
  form.hasCollectFreightFee || form.hasShuahuo || form.hasRefundFillTraffic;

export function collectNeededTrafficNo(form: ProductForm): void {
  if (needsTrafficNo(form)) form.hasCollectTrafficNo = true;
}

export const mayCollectExpressCompany = (form: ProductForm): boolean => form.hasCollectTrafficNo || form.hasShuahuo;

/** After a switch of what customers report was moved. */
export function followReportSwitches(form: ProductForm): void {
  collectNeededTrafficNo(form);
  if (!mayCollectExpressCompany(form)) form.hasCollectExpressCompany = false;
  if (form.hasShuahuo && !(Number(form.reportAddressCount) >= 1)) form.reportAddressCount = '1';
}

/** The upstream is taken to pay the way that the business pays, until its own way is chosen. */
export function followRefundWay(form: ProductForm): void {
  form.inRefundCalWay = form.refundCalWay;
  if (!isDiscountRefundWay(form)) form.hasCollectMcount = false;
}
