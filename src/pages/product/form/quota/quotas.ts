/** A product's quotas: in money, or in pieces where `limitType` is 1. */
import { roundDecimal } from '@/utils/decimal';
import { followSource } from '@/utils/follow-source';
import { asText } from '@/utils/records';
import type { ProductForm } from '../record';

export const countsPieces = (form: ProductForm): boolean => Number(form.limitType) === 1;

const numberOf = (text: string): number => Number(text) || 0;

const usedQuota = (form: ProductForm): number => numberOf(countsPieces(form) ? form.orderTotalCount : form.orderActualMoney);

const sumText = (sum: number): string => String(Math.max(0, roundDecimal(sum)));

const leftOf = (form: ProductForm): string => sumText(numberOf(form.totalLimitMoney) - usedQuota(form));

/** After the total was typed. */
export function recalcLeftQuota(form: ProductForm): void {
  form.leftLimitMoney = leftOf(form);
}

/** After another type was chosen: the total stays, and what is left of it follows from both. */
export function followLimitType(form: ProductForm, typeBefore: unknown): void {
  const { limitType, totalLimitMoney: total } = form;
  if (total !== '') followSource(form, 'leftLimitMoney', `${asText(typeBefore)} ${total}`, `${limitType} ${total}`, leftOf(form));
}

/** After the rest was typed. */
export function recalcTotalQuota(form: ProductForm): void {
  form.totalLimitMoney = sumText(numberOf(form.leftLimitMoney) + usedQuota(form));
}

/** What was reported since `before` is no longer left, though the form still counted it in. */
export function countReported(form: ProductForm, before: ProductForm): void {
  const reported = usedQuota(form) - usedQuota({ ...before, limitType: form.limitType });
  if (reported !== 0) form.leftLimitMoney = sumText(numberOf(form.leftLimitMoney) - reported);
}

export const usedToday = (form: ProductForm): string => (countsPieces(form) ? form.todayTotalCount : form.todayOrderMoney) || '0';

/** Below zero where more was reported today than the day's limit now allows. */
export const todayLeftQuota = (form: ProductForm): string =>
  form.dayLimitMoney === '' ? '-' : String(roundDecimal(numberOf(form.dayLimitMoney) - numberOf(usedToday(form))));
