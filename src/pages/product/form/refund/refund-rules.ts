/** Orders above an amount are refunded some days later. */
import { isNumberOrEmpty } from '@/utils/numbers';
import { asText } from '@/utils/records';
import type { ProductForm } from '../record';

export const mostRefundRules = 5;

/** The text tells why there is no further rule. */
export function addRefundRule({ refundRules }: Pick<ProductForm, 'refundRules'>): string | undefined {
  if (refundRules.length >= mostRefundRules) return `最多${mostRefundRules}条返款规则`;
  refundRules.push({ limitPrice: '', dayNumber: '' });
  return undefined;
}

export const refundRulesError = ({ refundRules }: Pick<ProductForm, 'refundRules'>): string | undefined =>
  refundRules.every((rule) => [rule.limitPrice, rule.dayNumber].every((value) => isNumberOrEmpty(asText(value))))
    ? undefined
    : '返款规则格式错误';
