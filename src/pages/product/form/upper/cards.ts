/*
 * Describes the upstream section of the product form as data: three cards for the account and
 * link, the refund terms and the switches that tie the product to its upstream. Labels, texts,
 * notes and conditions that depend on the form or the user are functions, so they follow the
 * current values whenever they are called. Permissions sit on single rows as well as on whole
 * cards. The small helpers at the top keep rows that share a condition in step.
 */
import { parentRefundStatuses, refundWays, refundWayWord } from '@/api/product-rules';
import { column, type FormCard, type ProductRow } from '../card';
import type { FormKey, ProductForm } from '../record';
import { canUpdateUpper, upperAccountLabel } from './channel';

/**
 * A function rather than a constant, since this module may load before the user's rights are
 * known.
 */
const isFixed = (): boolean => !canUpdateUpper();
/**
 * Both are needed: a chosen upstream without a report account shows neither account nor password.
 */
const hasAccount = (form: ProductForm): boolean => form.upperConfigId !== '' && form.upperReportAccount !== '';
const hasLink = (form: ProductForm): boolean => form.upperReportUrl !== '';
/**
 * The save uses this word in its question about the upstream number, so the question and the row
 * labels name the same thing.
 */
export const upperWordOf = ({ inRefundCalWay }: ProductForm): string => refundWayWord(inRefundCalWay);

/** Needs a report link, and the right to change it. */
const linkSwitch = (key: FormKey, label: string, hint: string): ProductRow => ({
  key,
  label,
  hint,
  kind: 'switch',
  shown: hasLink,
  disabled: isFixed,
});

/**
 * Rows without `disabled` stay open to a user who may not change the upstream; those with
 * `isFixed` can then only be read.
 */
export const upperCards: readonly FormCard[] = [
  {
    key: 'channel',
    title: '报单上级',
    rows: [
      { key: 'upperConfigId', label: '报单上级', kind: 'value', text: upperAccountLabel, permission: column('upperReportName') },
      { key: 'upperReportAccount', label: '报单账号', kind: 'value', permission: column('upperReportAccount'), shown: hasAccount },
      {
        key: 'upperReportPassword',
        label: '报单密码',
        kind: 'value',
        // The dots are the same for each password, so not even its length shows; without a
        // password the row stays empty.
        text: ({ upperReportPassword }) => (upperReportPassword ? '••••••' : ''),
        permission: column('upperReportPassword'),
        shown: hasAccount,
      },
      {
        key: 'upperReportUrl',
        label: '上级报单链接',
        kind: 'multiline',
        placeholder: '粘贴上级报单链接',
        permission: column('upperProductName'),
        disabled: isFixed,
      },
      {
        key: 'upperProductName',
        label: '上级产品名',
        kind: 'value',
        permission: column('upperReportName'),
        // The name is shown as a plain value, so with nothing known the row is left out rather
        // than shown blank.
        shown: ({ upperProductName }) => upperProductName !== '',
      },
      { key: 'upperQuota', label: '上级额度', kind: 'value', permission: column('upperQuota'), shown: ({ id }) => id !== '' },
    ],
  },
  {
    key: 'upperRefund',
    title: '上级返款',
    permission: column('inDiscount'),
    rows: [
      { key: 'inRefundCalWay', label: '上级返款计算', kind: 'choice', options: refundWays, permission: column('inRefundCalWay_dictText') },
      { key: 'inDiscount', label: (form) => `上级给我${upperWordOf(form)}`, kind: 'decimal', placeholder: '0' },
      {
        key: 'managerInDiscount',
        // Follows the calculation chosen above, like the row before it, so both labels change
        // together when `inRefundCalWay` does.
        label: (form) => `上级给我(真实)${upperWordOf(form)}`,
        kind: 'decimal',
        placeholder: '0',
        permission: column('managerInDiscount'),
      },
      { key: 'profitDiscount', label: '固定赚点', kind: 'decimal', placeholder: '如 0.02', permission: column('profitDiscount') },
      {
        key: 'parentRefundStatus',
        label: '上级返款状态',
        kind: 'choice',
        options: parentRefundStatuses,
        permission: column('parentRefundStatus_dictText'),
      },
    ],
  },
  {
    key: 'upperSync',
    title: '与上级同步',
    // Speaks of some switches only, because the last two rows of this card do not use `linkSwitch`
    // and so are never disabled by this right.
    note: () => (isFixed() ? '没有修改上级的权限，部分开关不可改' : ''),
    permission: column('upperReportName'),
    rows: [
      linkSwitch('hasValidUpperLimit', '跟上级额度', '报单时同时检测上级额度，不足则不能报单（同 marnex 系统才生效）'),
      {
        ...linkSwitch('hasFollowUpperExtendField', '跟随上级自定义字段', '报单时跟随上级系统的自定义字段（同 marnex 系统才生效）'),
        permission: column('hasFollowUpperExtendField_dictText'),
      },
      linkSwitch('hasCloseAutoPush', '关闭自动推单', '即便个性化设置打开了自动推单，该产品也不自动推单'),
      linkSwitch('hasCloseAutoRefund', '关闭自动申请返款', '即便个性化设置打开了自动向上级申请返款，该产品也不自动申请'),
      linkSwitch('notFollowUpperUpdate', '不跟随上级产品更新', '即便部门设置开启了自动跟随上级产品更新，该产品也不跟随'),
      {
        key: 'hasAutoSyncUpperLink',
        label: '自动同步上口令',
        hint: '自动同步上级的购买链接，会覆盖该产品手动添加的链接',
        kind: 'switch',
        permission: column('hasAutoSyncUpperLink'),
      },
      {
        key: 'hasExtendUpperBuyLink',
        label: '继承上级购买链接',
        hint: '个性化设置可统一设置，此处单独设置该产品',
        kind: 'switch',
        permission: 'product:multiBuyLink',
      },
    ],
  },
];
