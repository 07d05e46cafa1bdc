/** Who is paid by a payout sheet, how payments are merged, and which cards they go to. */
import type { OrderQuery } from '@/api/order';
import { numberIfExact, type Id } from '@/api/values';
import type { FormRow } from '@/components/form/rows';
import { hasPermission } from '@/utils/permissions';
import type { OrderTarget } from '../context';

export interface Merge {
  /** One payment a customer, not one an order. */
  merged: 0 | 1;
  /** 0: whatever was bought; 1: for each product; 2: for each company. */
  way: 0 | 1 | 2;
}

const companyRight = 'ordercolumn:companyName';

export const startMerge = (): Merge => (hasPermission(companyRight) ? { merged: 1, way: 2 } : { merged: 0, way: 0 });

export const mergeRows = <Form extends Merge>(changed?: () => void): readonly FormRow<Form>[] => [
  {
    key: 'merged',
    label: '是否按用户合并',
    kind: 'choice',
    options: [
      { label: '是', value: 1 },
      { label: '否', value: 0 },
    ],
  },
  {
    key: 'way',
    label: '合并方式',
    kind: 'choice',
    options: () => [
      { label: '仅按用户', value: 0 },
      { label: '用户-产品', value: 1 },
      ...(hasPermission(companyRight) ? [{ label: '用户-公司', value: 2 }] : []),
    ],
    shown: ({ merged }) => merged === 1,
    changed,
  },
];

const flag = (set: boolean): 0 | 1 => (set ? 1 : 0);

export const mergeFlags = ({ merged, way }: Merge) => ({
  hasUserMerge: merged,
  hasProductGroup: flag(way === 1),
  hasCompanyGroup: flag(way === 2),
});

/** One file a company is made only where payments are merged by company. */
export const splitsByCompany = ({ merged, way }: Merge): boolean => merged === 1 && way === 2;

/** What narrows a bank payout enough. */
const narrowing = [
  'productIds',
  'userIds',
  'orderStatuses',
  'account',
  'registerWechatNickName',
  'estimatePaymentTime_begin',
  'confirmRefundTime_begin',
  'gmtCreate_begin',
  'gmtCreate_end',
  'upperConfirmRefundTime_begin',
  'upperConfirmRefundTime_end',
  'parentRefundStatus',
  'upperOrderStatus',
  'orderNos',
];

/** The whole result is no choice of its own: it may be everything. */
export const isPayoutNarrowed = ({ ids, whole }: OrderTarget, query: OrderQuery): boolean =>
  (ids.length > 0 && !whole) || narrowing.some((name) => String(query[name] ?? '') !== '');

/** The filters that the list of payees knows; it wants them all, though the ids alone say who is paid. */
const conditionNames = [
  'productIds',
  'customerInfoIds',
  'orderNos',
  'userIds',
  'roleIds',
  'hasSupportInvoice',
  'hasReportUpper',
  'hasOrderNoLikeSearch',
  'invoiceStatuses',
  'note',
  'orderImgAiAuditStatus',
  'completeImgAiAuditStatus',
  'shippingAddressInfo',
  'forwardingAddressId',
  'financialTag',
  'orderStatuses',
  'gmtCreate_begin',
  'gmtCreate_end',
  'confirmRefundTime_begin',
  'confirmRefundTime_end',
  'upperConfirmRefundTime_begin',
  'upperConfirmRefundTime_end',
  'inRefundTime_begin',
  'inRefundTime_end',
  'account',
  'registerWechatNickName',
];

export const payoutCondition = ({ ids }: OrderTarget, way: Merge['way']): object => ({
  ...Object.fromEntries(conditionNames.map((name) => [name, ''])),
  exportType: '3',
  idList: ids.map(numberIfExact),
  groupWay: String(way),
});

/** A payment with the cards that its customer has; it goes back as it came, with the chosen card. */
export interface UserBankSelection {
  readonly id: Id;
  readonly label?: string;
  readonly templateType?: string | number | null;
  /** Why the server pays it by that kind of card. */
  readonly selectReason?: string;
  readonly payChannelText?: string;
  readonly refundMoney?: string | number | null;
  readonly options?: readonly { readonly value: Id; readonly text: string }[] | null;
  currentBankId?: Id | null;
}

export const hasOfferedCard = ({ options, currentBankId }: UserBankSelection): boolean =>
  !options?.length || options.some(({ value }) => String(value) === String(currentBankId));

/** The card that the server keeps for the customer, else the first one. */
export const withCard = (payee: UserBankSelection): UserBankSelection => ({
  ...payee,
  currentBankId: payee.currentBankId || String(payee.options?.[0]?.value ?? ''),
});

/** What the user goes by, beside the card that he chooses. */
export const partsOfPayee = ({ id, label, refundMoney, options }: UserBankSelection): readonly unknown[] => [id, label, Number(refundMoney), options];

/** Nobody is paid to a card that the user has not seen. */
export function payeeError(payees: readonly UserBankSelection[]): string | undefined {
  if (payees.length === 0) return '没有需要打款的客户';
  const other = payees.find((payee) => !hasOfferedCard(payee));
  return other && `请为「${other.label || '-'}」选择收款卡`;
}

export const payerTemplates: Readonly<Record<string, string>> = { 1: '不限额', 2: '500小额' };

/** One place for each kind of card from 0 to 6, of which two can be chosen. */
export const payerCards = (unlimited: Id, small: Id): string[] => ['0', String(unlimited || 0), String(small || 0), '0', '0', '0', '0'];
