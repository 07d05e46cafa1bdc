/** How a customer reads on a card. Every column has a right of its own. */
import type { CustomerUser } from '@/api/customer-user';
import type { RoleOption } from '@/components/customer/options';
import { formatDateTime, formatText, isMissing } from '@/utils/format';
import type { Tone } from '@/utils/tone';
import { canSee } from './rights';

/**
 * Takes the first name that the viewer may see and that is filled in: nickname, then WeChat name,
 * then account. A hidden column counts like an empty one, so without the right to the nickname the
 * WeChat name takes its place, and "-" is left when nothing qualifies.
 */
export function displayName({ wechatNickName, wechatName, account }: CustomerUser): string {
  return (
    (canSee('wechatNickName') && wechatNickName) || (canSee('wechatName') && wechatName) || (canSee('account') && account) || '-'
  );
}

/**
 * Last resort for the type, asked only when neither the record's texts nor the role list gave a
 * label.
 */
const userTypes: Readonly<Record<string, string>> = { 1: '散客', 2: '代理', 3: '同行' };

/**
 * The record's own texts win over the role list, so a role that is not among `roles` still gets
 * its name.
 */
function typeName({ roleId, roleId_dictText, userType, userType_dictText }: CustomerUser, roles: readonly RoleOption[]): string {
  // Option values are text, so a numeric id has to be turned into text before the comparison; 2
  // would not equal "2".
  const role = roles.find(({ value }) => value === String(roleId ?? ''));
  return roleId_dictText || userType_dictText || role?.label || userTypes[String(userType)] || '-';
}

interface CustomerTag {
  readonly text: string;
  readonly tone: Tone;
}

/** A bare "是" or "否" would say nothing without its column. */
const named = (text: string | undefined, name: string): string => (text === '是' || text === '否' ? `${name} ${text}` : text || name);

/**
 * Pairs each text with the column whose right decides over it. The column is dropped at the end,
 * and a tag without a tone turns out plain.
 */
export function tagsOf(customer: CustomerUser, roles: readonly RoleOption[]): CustomerTag[] {
  const { hasSupportInvoice, hasSupportInvoice_dictText } = customer;
  // The text "0" is truthy, so `Boolean` alone would paint it green; number 0, text "0" and a
  // display text "0" all count as no.
  const invoices = Boolean(hasSupportInvoice) && String(hasSupportInvoice) !== '0' && hasSupportInvoice_dictText !== '0';
  const tags: readonly (readonly [column: string, text: string, tone?: Tone])[] = [
    ['roleId_dictText', typeName(customer, roles), 'brand'],
    ['taxPayerType_dictText', customer.taxPayerType_dictText || '纳税'],
    ['channelSource_dictText', customer.channelSource_dictText || '渠道'],
    ['hasSupportInvoice_dictText', named(hasSupportInvoice_dictText, '开票'), invoices ? 'green' : 'plain'],
    ['hasGroupOwner_dictText', named(customer.hasGroupOwner_dictText, '群主')],
    ['hasTalent_dictText', named(customer.hasTalent_dictText, '团长')],
  ];
  return tags.filter(([column]) => canSee(column)).map(([, text, tone = 'plain']) => ({ text, tone }));
}

interface CustomerFact {
  readonly label: string;
  readonly value: string;
  readonly width?: 'double' | 'line';
  /** A binding that can be undone. */
  readonly bound?: 'official' | 'mini';
  /** Opens the bank cards. */
  readonly cards?: boolean;
}

const bankText = ({ bankCount, bankCardAddStatus_dictText }: CustomerUser): string =>
  isMissing(bankCount) ? formatText(bankCardAddStatus_dictText) : `${bankCount} 张`;

/**
 * An empty or absent id spreads nothing, so `bound` is missing and the row offers no binding to
 * undo.
 */
const binding = (label: string, bound: 'official' | 'mini', id: string | undefined): CustomerFact => ({
  label,
  value: id ? '已绑定' : '未绑定',
  ...(id && { bound }),
});

export function factsOf(customer: CustomerUser): CustomerFact[] {
  // Gives false for a column without its right. `more` is spread last so that a row can replace
  // the plain value, as the dates and the remark do.
  const text = (column: keyof CustomerUser, label: string, more: Partial<CustomerFact> = {}) =>
    canSee(column) && { label, value: formatText(customer[column]), ...more };
  const facts: readonly (CustomerFact | false)[] = [
    text('wechatName', '微信'),
    binding('公众号', 'official', customer.openId),
    binding('小程序', 'mini', customer.miniOpenid),
    text('gmtCreate', '注册', { value: formatDateTime(customer.gmtCreate || customer.createTime, 10) }),
    text('lastOrderTime', '最近订单', { value: formatDateTime(customer.lastOrderTime, 10) }),
    text('employeeName', '员工'),
    text('belongChannelBossId_dictText', '渠道总'),
    text('introducerId_dictText', '介绍人'),
    text('kefuSystemUserId_dictText', '助手'),
    canSee('bankCardNumber') && { label: '银行卡', value: bankText(customer), cards: true },
    text('alipayName', '支付宝'),
    text('talentCode', '团长编码'),
    text('alipayAccount', '支付宝账号', { width: 'double' }),
    text('autoAdjustCompany_dictText', '调公司'),
    text('remark', '备注', { value: formatText(customer.remark || customer.note), width: 'line' }),
  ];
  // Takes out the false entries that hidden columns left behind; the order of the others stays.
  return facts.filter((fact) => fact !== false);
}
