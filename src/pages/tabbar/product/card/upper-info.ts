/** What a product has from its upstream channel, as the dialog edits it. */
import type { Product } from '@/api/product';
import {
  joinPlatformAndName,
  platformNameOf,
  productPlatformName,
  productUpperName,
  upperNameOf,
  type UpperConfig,
} from '@/api/upper-config';
import { parentRefundStatuses, refundWays, refundWayWord } from '@/api/product-rules';
import type { FormRow } from '@/components/form/rows';
import { isFlagOn } from '@/utils/format';
import { numberOrNone } from '@/utils/numbers';
import { hasScopedPermission } from '@/utils/permissions';

/**
 * Only null and undefined count as absent: a discount of 0 becomes '0' and stays visible, where a
 * plain truth test would blank it.
 */
const text = (value: unknown, absent = ''): string => (value === null || value === undefined ? absent : String(value));

/**
 * Flattens a product into texts and truth values that the form can edit without touching the
 * product itself; `upperInfoBody` turns them back for saving. The password is reduced to whether
 * there is one, so the form never carries it. A missing calculation way starts as '1' and a
 * missing refund status as '0', and these defaults are sent on saving even if the user changes
 * nothing.
 */
export const toUpperInfo = (product: Product) => ({
  id: product.id,
  upperConfigId: text(product.upperConfigId),
  upperReportUrl: text(product.upperReportUrl),
  upperQuota: text(product.upperQuota),
  upperReportAccount: text(product.upperReportAccount),
  hasPassword: Boolean(product.upperReportPassword),
  upperReportName: productUpperName(product),
  upperPlatformName: productPlatformName(product),
  upperProductName: text(product.upperProductName),
  upperHome: text(product.upperHome),
  inRefundCalWay: text(product.inRefundCalWay, '1'),
  inDiscount: text(product.inDiscount),
  managerInDiscount: text(product.managerInDiscount),
  profitDiscount: text(product.profitDiscount),
  parentRefundStatus: text(product.parentRefundStatus, '0'),
  hasValidUpperLimit: isFlagOn(product.hasValidUpperLimit),
  hasFollowUpperExtendField: isFlagOn(product.hasFollowUpperExtendField),
  hasCloseAutoPush: isFlagOn(product.hasCloseAutoPush),
  hasCloseAutoRefund: isFlagOn(product.hasCloseAutoRefund),
  hasAutoSyncUpperLink: isFlagOn(product.hasAutoSyncUpperLink),
  hasExtendUpperBuyLink: isFlagOn(product.hasExtendUpperBuyLink),
});

/**
 * Taken from `toUpperInfo`, so a field added there is known to the rows at once; its row and its
 * place in `upperInfoBody` must still be added by hand.
 */
type UpperInfo = ReturnType<typeof toUpperInfo>;

/**
 * Changes the given form in place when another upstream account is chosen. Account and password
 * mark are overwritten even when the config has none, or those of the former choice would linger.
 * Only the home keeps its old value if the config names none. Discounts and the report link stay
 * as they were. `Object.assign` does not check the keys against the form, so a misspelt one would
 * compile.
 */
export function takeConfig(form: UpperInfo, config: UpperConfig): void {
  Object.assign(form, {
    upperConfigId: String(config.id),
    upperReportAccount: text(config.reportAccount),
    hasPassword: Boolean(config.reportPassword),
    upperReportName: upperNameOf(config),
    upperPlatformName: platformNameOf(config),
    upperHome: config.home || config.upperHome || form.upperHome,
  });
}

/**
 * Gives '' while no config is chosen. The home stands in when the platform has no name.
 */
export const configLabelOf = (form: UpperInfo): string =>
  form.upperConfigId && joinPlatformAndName(form.upperPlatformName || form.upperHome, form.upperReportName);

const column = (name: string): string => `productcolumn:${name}`;
/**
 * A function, so the right is looked up when a row asks for it and not once when the module loads.
 */
const isFixed = (): boolean => !hasScopedPermission('updateUpper', 'product');
/**
 * The plain comparison with '' works because `text` has already turned null and undefined into ''.
 */
const hasAccount = ({ upperConfigId }: UpperInfo): boolean => upperConfigId !== '';
/**
 * Reads the form, not the saved product, so the switches that depend on a link follow what is
 * typed before anything is saved.
 */
const isLinked = ({ upperReportUrl }: UpperInfo): boolean => upperReportUrl !== '';

/**
 * Of the rows of kind 'value', only `upperConfigId` is sent by `upperInfoBody`, and it changes
 * through `takeConfig`. Quota, account, password mark and product name are there to be read. The
 * functions among the row settings get the current form, which lets labels and visibility follow
 * other fields.
 */
export const upperInfoRows: readonly FormRow<UpperInfo>[] = [
  { key: 'upperQuota', label: '上级额度', kind: 'value', permission: column('upperQuota') },
  { key: 'inRefundCalWay', label: '上级返款计算', kind: 'select', options: refundWays, permission: column('inRefundCalWay_dictText') },
  {
    key: 'inDiscount',
    // The wording depends on the calculation way chosen in the row above, so it has to be worked
    // out from the form each time.
    label: ({ inRefundCalWay }) => `上级${refundWayWord(inRefundCalWay)}`,
    kind: 'decimal',
    placeholder: '上级给我折扣',
    permission: column('inDiscount'),
  },
  {
    key: 'managerInDiscount',
    label: ({ inRefundCalWay }) => `上级真实${refundWayWord(inRefundCalWay)}`,
    kind: 'decimal',
    placeholder: '上级给我真实折扣',
    permission: column('managerInDiscount'),
  },
  { key: 'profitDiscount', label: '固定赚点', kind: 'decimal', placeholder: '如 0.02', permission: column('profitDiscount') },
  {
    key: 'parentRefundStatus',
    label: '上级返款状态',
    kind: 'select',
    options: parentRefundStatuses,
    permission: column('parentRefundStatus_dictText'),
  },
  // The dialog draws it.
  { key: 'upperConfigId', label: '报单上级', kind: 'value', permission: column('upperReportName') },
  {
    key: 'upperReportAccount',
    label: '报单账号',
    kind: 'value',
    permission: column('upperReportName'),
    // An account left on a product without a chosen config stays hidden, as it would belong to
    // nothing the dialog shows.
    shown: (form) => hasAccount(form) && form.upperReportAccount !== '',
  },
  {
    key: 'hasPassword',
    label: '报单密码',
    kind: 'value',
    // The same six dots for each password: the form knows only that one exists, and its length is
    // not given away.
    text: () => '••••••',
    permission: column('upperProductName'),
    shown: (form) => hasAccount(form) && form.hasPassword,
  },
  {
    key: 'upperReportUrl',
    label: '上级报单链接',
    kind: 'multiline',
    placeholder: 'URL',
    disabled: isFixed,
    permission: column('upperProductName'),
  },
  {
    key: 'upperProductName',
    label: '上级产品名',
    kind: 'value',
    permission: column('upperReportName'),
    shown: ({ upperProductName }) => upperProductName !== '',
  },
  { key: 'hasValidUpperLimit', label: '跟上级额度', kind: 'switch', disabled: isFixed, shown: isLinked },
  {
    key: 'hasFollowUpperExtendField',
    label: '跟随上级自定义字段',
    kind: 'switch',
    disabled: isFixed,
    permission: column('hasFollowUpperExtendField_dictText'),
    shown: isLinked,
  },
  { key: 'hasCloseAutoPush', label: '关闭自动推单', kind: 'switch', disabled: isFixed, shown: isLinked },
  { key: 'hasCloseAutoRefund', label: '关闭自动申请返款', kind: 'switch', disabled: isFixed, shown: isLinked },
  { key: 'hasAutoSyncUpperLink', label: '自动同步上口令', kind: 'switch', permission: column('hasAutoSyncUpperLink') },
  { key: 'hasExtendUpperBuyLink', label: '继承上级购买链接', kind: 'switch', permission: 'product:multiBuyLink' },
];

/**
 * For the three flags that go out as 1 or 0. `hasCloseAutoPush`, `hasCloseAutoRefund` and
 * `hasAutoSyncUpperLink` are sent as truth values, so don't even them out.
 */
const flag = (on: boolean): 1 | 0 => (on ? 1 : 0);

/** What the server gets, whatever rows were in view: flags as numbers or truth values, each field in its own form. */
export const upperInfoBody = (form: UpperInfo) => ({
  id: form.id,
  upperConfigId: form.upperConfigId || undefined,
  upperReportUrl: form.upperReportUrl,
  inRefundCalWay: numberOrNone(form.inRefundCalWay),
  inDiscount: numberOrNone(form.inDiscount),
  managerInDiscount: numberOrNone(form.managerInDiscount),
  profitDiscount: numberOrNone(form.profitDiscount),
  parentRefundStatus: numberOrNone(form.parentRefundStatus),
  hasValidUpperLimit: flag(form.hasValidUpperLimit),
  hasFollowUpperExtendField: flag(form.hasFollowUpperExtendField),
  hasCloseAutoPush: form.hasCloseAutoPush,
  hasCloseAutoRefund: form.hasCloseAutoRefund,
  hasAutoSyncUpperLink: form.hasAutoSyncUpperLink,
  hasExtendUpperBuyLink: flag(form.hasExtendUpperBuyLink),
});
