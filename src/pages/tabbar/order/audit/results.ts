/** How what the AI has read in a picture reads on the screen. */
import type { AiImageParseResult, AuditedImages } from '@/api/ai-audit';
import { isMissing, parseDateTime } from '@/utils/format';
import { numberOrNone } from '@/utils/numbers';
import { asText } from '@/utils/records';
import type { Tone } from '@/utils/tone';

type State = { readonly label: string; readonly tone: Tone };

/**
 * The keys are texts, but a number finds its state too, since JavaScript turns 1 into '1' on
 * access.
 */
export const parseStates: Readonly<Record<string, State>> = {
  0: { label: '解析中', tone: 'plain' },
  1: { label: '解析成功', tone: 'green' },
  2: { label: '解析失败', tone: 'red' },
};

/**
 * The order is one for reading, not that of the values: index 2 holds value 4. Look a status up by
 * its value, never by its position.
 */
export const auditStatuses: readonly (State & { readonly value: number })[] = [
  { value: 0, label: '未审核', tone: 'plain' },
  { value: 1, label: 'AI审核通过', tone: 'green' },
  { value: 4, label: '人工审核通过', tone: 'green' },
  { value: 2, label: '需人工核验', tone: 'amber' },
  { value: 3, label: 'AI识别失败', tone: 'red' },
];

/**
 * Holds the codes of the conditions and of the shopping gold rules together, because auditRule may
 * name both in one list.
 */
const ruleLabels: Readonly<Record<string, string>> = {
  ORDER_NO: '订单号',
  AMOUNT: '金额',
  RECEIVED_CONFIRMED: '已收货',
  QUANTITY: '件数',
  SG_ALL: '购物金全报',
  SG_PRINCIPAL: '购物金只报本金',
  SG_DENY: '购物金按0计',
};

/**
 * 'ORDER_NO, AMOUNT,' becomes ['ORDER_NO', 'AMOUNT']: blanks are trimmed and empty parts dropped.
 * A missing or empty rule gives an empty list, on which ruleText and correctionBody rely.
 */
const rulesOf = ({ auditRule }: AiImageParseResult): string[] =>
  (auditRule ?? '')
    .split(',')
    .map((code) => code.trim())
    .filter(Boolean);

/**
 * A code without a label is shown as it is, so 'ORDER_NO,X1' reads 订单号、X1. Without rules the
 * joined text is empty and the dash takes its place.
 */
export const ruleText = (result: AiImageParseResult): string =>
  rulesOf(result)
    .map((code) => ruleLabels[code] ?? code)
    .join('、') || '—';

/** Newest first; those without a readable time come last. */
export function newestFirst(results: readonly AiImageParseResult[]): AiImageParseResult[] {
  // NaN has to become 0 here, since a comparison that yields NaN would leave the sorting without a
  // dependable order.
  const timeOf = ({ createTime }: AiImageParseResult): number => parseDateTime(createTime) || 0;
  // Sorts a copy, because sort works in place and the caller's list is readonly. Results of the
  // same time keep the order they came in.
  return [...results].sort((one, other) => timeOf(other) - timeOf(one));
}

/**
 * Zero, blank and unreadable amounts become undefined, which detailRows treats like a value that
 * is missing. Others pass unchanged, so '12.50' keeps its written form.
 */
const gold = (value: unknown): unknown => (Number(value) ? value : undefined);
/**
 * Tells three cases apart: 1 or '1' is 是, another value such as 0 is 否, and a missing one stays
 * undefined instead of passing for a no.
 */
const confirmed = (value: unknown): string | undefined => (isMissing(value) ? undefined : Number(value) === 1 ? '是' : '否');

/** What stands in the picture. */
export function detailRows(result: AiImageParseResult, images: AuditedImages): { label: string; value: string }[] {
  const details: [label: string, value: unknown][] = [
    ['订单号', result.orderNo],
    ['订单金额', result.amount],
    ['实付金额', result.actualAmount],
    ['购物金（汇总）', gold(result.shoppingGold)],
    ['购物金本金', gold(result.shoppingGoldPrincipal)],
    ['最终核对购物金', result.shoppingGoldCheck ?? '—'],
    ...(images === 'complete'
      ? ([
          ['是否显示签收', confirmed(result.receivedConfirmed)],
          ['签收字样', result.receivedConfirmText],
          ['收货/签收日期', result.receiptTime],
        ] as [string, unknown][])
      : ([['付款时间', result.payTime]] as [string, unknown][])),
    ['收货人', result.receiverName],
    ['收货电话', result.receiverPhone],
    ['收货地址', result.receiverAddress],
    ['物流公司', result.logisticsCompany],
    ['物流单号', result.trackingNumber],
    ['平台名称', result.platformName],
    ['店铺名称', result.storeName],
    ['商品名称', result.productName],
    ['商品规格', result.productSpecs],
    ['商品数量', result.quantity],
    ['备注', result.remark],
  ];
  // Missing values are named 无 rather than left out, so the rows for one kind of picture stay the
  // same from result to result.
  return details.map(([label, value]) => ({ label, value: isMissing(value) ? '无' : String(value) }));
}

/** What a person corrects, as typed. */
export interface Correction {
  /**
   * This and the other fields are texts even where numbers are meant; correctionError tests them
   * and correctionBody converts them.
   */
  orderNo: string;
  amount: string;
  shoppingGold: string;
  shoppingGoldPrincipal: string;
  quantity: string;
}

/**
 * The amount starts with what was paid and falls back to the ordered amount only on null or
 * undefined, so a paid 0 isn't replaced.
 */
export const startCorrection = (result: AiImageParseResult): Correction => ({
  orderNo: asText(result.orderNo),
  amount: asText(result.actualAmount ?? result.amount),
  shoppingGold: asText(result.shoppingGold),
  shoppingGoldPrincipal: asText(result.shoppingGoldPrincipal),
  quantity: asText(result.quantity),
});

/**
 * Blank is tested first because Number('') is 0, which would make an empty quantity fail the test
 * for more than 0.
 */
const isBlankOr = (text: string, test: (value: number) => boolean): boolean => text.trim() === '' || test(Number(text));

/**
 * Gives the first error only, in the order below, or undefined if the form may be sent. Text such
 * as '12a' becomes NaN, which isFinite refuses.
 */
export function correctionError(form: Correction): string | undefined {
  if (!isBlankOr(form.amount, Number.isFinite)) return '金额请填写数字';
  if (!isBlankOr(form.shoppingGold, Number.isFinite)) return '购物金请填写数字';
  if (!isBlankOr(form.shoppingGoldPrincipal, Number.isFinite)) return '购物金本金请填写数字';
  // '2' and a blank pass; '0' and '1.5' don't.
  return isBlankOr(form.quantity, (count) => Number.isInteger(count) && count > 0) ? undefined : '商品件数请填写大于 0 的整数';
}

/** What was ordered and what was paid count as one value. */
export function correctionBody(result: AiImageParseResult, form: Correction): object {
  // Null instead of undefined, because JSON drops undefined keys and the server wouldn't learn
  // that the field was emptied.
  const amount = numberOrNone(form.amount) ?? null;
  // The rules of the result go back with the correction, as a list of codes; without any, null is
  // sent and not an empty list.
  const rules = rulesOf(result);
  return {
    id: result.id,
    orderNo: form.orderNo,
    amount,
    actualAmount: amount,
    shoppingGold: numberOrNone(form.shoppingGold) ?? null,
    shoppingGoldPrincipal: numberOrNone(form.shoppingGoldPrincipal) ?? null,
    quantity: numberOrNone(form.quantity) ?? null,
    auditConditions: rules.length > 0 ? rules : null,
  };
}
