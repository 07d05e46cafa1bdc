/** Settings in which others have a say. Each keeps what was chosen itself, and is that again when the others give way. */
import type { ProductForm } from './record';

/** Goods that are received by the piece: some report settings are fixed for them. */
export const isPieceReceiveMode = (form: ProductForm): boolean => Number(form.receiveMode) === 2;

export const isDiscountRefundWay = (form: ProductForm): boolean => form.refundCalWay === '1';
export const collectsCount = (form: ProductForm): boolean => form.hasCollectMcount && isDiscountRefundWay(form);

export const needsTrafficNo = (form: ProductForm): boolean =>
  form.hasCollectFreightFee || form.hasShuahuo || form.hasRefundFillTraffic;
export const collectsTrafficNo = (form: ProductForm): boolean => form.hasCollectTrafficNo || needsTrafficNo(form);

/** Once customers report addresses, there is one to show. */
export function showAddress(form: ProductForm): void {
  if (form.hasShuahuo && !(Number(form.reportAddressCount) >= 1)) form.reportAddressCount = '1';
}
