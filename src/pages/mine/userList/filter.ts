/** By what customers are found, and how the drawer lays it out. */
import { personControl, type CustomerOptions, type PersonField } from '@/components/customer/options';
import type { FilterLayout } from '@/components/filter/FilterDrawer.vue';
import type { FilterField } from '@/components/filter/useFilter';
import { flagOptions } from '@/components/form/yes-no';
import { columnRight } from './rights';

/**
 * The codes are text, like the other option values here, and the list is fixed instead of coming
 * from `options`.
 */
const states = [
  { label: '启用', value: '1' },
  { label: '禁用', value: '0' },
];

/**
 * Each permission is built by `columnRight`, the same text that `canSee` checks for the cards. The
 * key that is filtered by and the column that carries the right often differ: `roleId` goes with
 * `userType_dictText`, and `bankCardAddStatus` with `bankCardNumber`.
 */
export function filterFields(options: CustomerOptions): readonly FilterField[] {
  // Fits only fields whose key is also the name of their column, since the right is derived from
  // the key.
  const text = (key: string, label: string, placeholder = label): FilterField => ({ key, label, placeholder, permission: columnRight(key) });
  // The filter works on an id while the card shows a name, so the column is passed separately:
  // `belongEmployeeId` depends on the right to `employeeName`. The permission comes after the
  // spread, so nothing in the control can replace it.
  const person = (key: PersonField, label: string, column: string): FilterField => ({ key, label, ...personControl(options, key), permission: columnRight(column) });
  return [
    { ...text('account', '账号', '账号关键词'), trimmed: true },
    { key: 'roleId', label: '用户类型', kind: 'select', options: options.roles, permission: columnRight('userType_dictText') },
    { key: 'taxPayerType', label: '纳税类型', kind: 'select', options: options.taxPayerTypes, permission: columnRight('taxPayerType_dictText') },
    { key: 'bankCardAddStatus', label: '银行卡', kind: 'select', options: options.bankCardStatuses, permission: columnRight('bankCardNumber') },
    { key: 'lastOrderTime_begin', end: 'lastOrderTime_end', label: '最近订单', kind: 'dateRange', daysOnly: true, permission: columnRight('lastOrderTime') },
    person('kefuSystemUserId', '客服助手', 'kefuSystemUserId_dictText'),
    person('belongEmployeeId', '所属员工', 'employeeName'),
    person('belongChannelBossId', '渠道总', 'belongChannelBossId_dictText'),
    person('introducerId', '介绍人', 'introducerId_dictText'),
    { key: 'hasGroupOwner', label: '群主', kind: 'choice', options: flagOptions, permission: columnRight('hasGroupOwner_dictText') },
    { key: 'hasTalent', label: '团长', kind: 'choice', options: flagOptions, permission: columnRight('hasTalent_dictText') },
    { key: 'channelSource', label: '渠道来源', kind: 'select', options: options.channelSources, permission: columnRight('channelSource_dictText') },
    { key: 'hasSupportInvoice', label: '是否开票', kind: 'select', options: options.invoicing, permission: columnRight('hasSupportInvoice_dictText') },
    text('remark', '备注', '备注关键词'),
    text('wechatName', '微信号'),
    text('wechatNickName', '微信昵称'),
    text('alipayName', '支付宝姓名'),
    text('alipayAccount', '支付宝账号'),
    { key: 'state', label: '状态', kind: 'choice', options: states, permission: columnRight('state_dictText') },
  ];
}

/**
 * Each tab holds a single card; `label` names the tab and `title` heads the card.
 */
const tab = (key: string, label: string, title: string, description: string, fields: readonly string[]) => ({
  key,
  label,
  cards: [{ title, description, fields }],
});

/**
 * Refers to the fields of `filterFields` by key, and every key stands in exactly one tab. A
 * renamed or added field has to be changed in both places. The date range is listed once, under
 * its first key `lastOrderTime_begin`; its end key needs no entry.
 */
export const filterLayout: FilterLayout = {
  title: '筛选用户',
  subtitle: '按基础、关系、状态与资料分区域设置',
  tabs: [
    tab('basic', '基础', '基础信息', '按账号、类型、银行卡与最近订单过滤', ['account', 'roleId', 'taxPayerType', 'bankCardAddStatus', 'lastOrderTime_begin']),
    tab('relation', '关系', '关系归属', '按客服助手、所属员工、渠道总与介绍人过滤', ['kefuSystemUserId', 'belongEmployeeId', 'belongChannelBossId', 'introducerId']),
    tab('state', '状态', '状态属性', '群主、团长、渠道来源、开票与账号状态', ['hasGroupOwner', 'hasTalent', 'channelSource', 'hasSupportInvoice', 'state']),
    tab('profile', '资料', '资料信息', '按备注、微信与支付宝资料过滤', ['remark', 'wechatName', 'wechatNickName', 'alipayName', 'alipayAccount']),
  ],
};
