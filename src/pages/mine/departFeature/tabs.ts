/** The settings as tables: seven tabs, their cards and rows in the order in which they show. */
import { startOfToday, type FeatureForm } from '@/api/depart-feature';
import type { FormCard } from '@/components/form/cards';
import type { FormRow, RowBase } from '@/components/form/rows';
import type { OptionSource } from '@/composables/useOptions';
import type { ImageEntry } from '@/utils/files/image-list';
import ColourField from './ColourField.vue';
import CustomerLinks from './CustomerLinks.vue';
import NotifyBinding from './NotifyBinding.vue';
import RefundDescField from './RefundDescField.vue';
import RefundRulesField from './RefundRulesField.vue';

/**
 * SettingsForm first omits these two keys from FeatureForm and then adds them with this type.
 * Without the omission both types would be intersected, and a plain list of entries might no
 * longer fit.
 */
type Samples = Record<'orderImgSample' | 'overImgSample', ImageEntry[]>;
/** With the sample pictures as the user changes them. */
export type SettingsForm = Omit<FeatureForm, keyof Samples> & Samples;

/**
 * A tab is plain data: the key identifies it, the label is the name of the radio button by which
 * it is chosen, and the cards hold the rows that work on a SettingsForm.
 */
export interface FeatureTab {
  /**
   * The union is closed, so a new tab in featureTabs doesn't compile until its key is added here.
   */
  readonly key: 'basic' | 'refund' | 'report' | 'user' | 'rule' | 'auto' | 'image';
  readonly label: string;
  readonly cards: readonly FormCard<SettingsForm>[];
}

type Row = FormRow<SettingsForm>;
/**
 * The switch helpers below take this type, so a switch for a field that the form lacks is a
 * compile error.
 */
type Key = keyof SettingsForm;

/**
 * Builds a permission code, for example 'feature:maxReportInterval'. It takes any string, because
 * the code need not match the row's key: reportLinkType goes by 'switchReportLinkType', and
 * autoRecordOrderDay shares the code of hasAutoRecordOrder. A misspelt name is therefore not
 * caught by the compiler.
 */
const feature = (name: string): string => `feature:${name}`;
/** Whoever may see the upstream's report platform decides what goes there by itself. */
const upstream = 'productcolumn:upperReportPlatform';
/**
 * Two switches of the automation card share this code, hasExtendUpperRecordLost and
 * autoUpdateProductInfoFollowUpper, so one grant covers both.
 */
const followUpper = feature('autoUpdateProductInfoFollowUpper');

/**
 * Makes a switch row whose values are 0 for off and 1 for on. `more` is spread last, so what it
 * holds wins over the defaults; it brings a hint, a permission or a `changed` callback.
 * reportLinkType goes between 1 and 2 instead, and is therefore written out in full below.
 */
const flag = (key: Key, label: string, more: Partial<RowBase<SettingsForm>> = {}): Row => ({ key, label, kind: 'switch', values: [0, 1], ...more });
/**
 * For a switch whose permission code is built from its own key: hasStopJuniorPush asks for
 * 'feature:hasStopJuniorPush'. Renaming the key also changes the code asked for. Switches with a
 * shared or different code call flag and pass the permission themselves.
 */
const gatedFlag = (key: Key, label: string): Row => flag(key, label, { permission: feature(key) });

/**
 * Only the list of roles comes from the caller; the rest is fixed, though each call builds new
 * objects. In the notification card, the map at the end gives every row the same `shown`,
 * replacing one that a row might have, so the whole card hangs on wechatBindModule. The two
 * `changed` callbacks in the automation card use `||=`: an empty start becomes the start of today,
 * while '2026-01-05 00:00:00' stays as it is.
 */
export const featureTabs = (roles: OptionSource): readonly FeatureTab[] => [
  {
    key: 'basic',
    label: '基础信息',
    cards: [
      {
        key: 'basic',
        title: '基础信息',
        note: '报单页说明文案与打款备注前缀',
        rows: [
          { key: 'quentaDesc', label: '报单说明', kind: 'multiline', placeholder: '报单说明' },
          { key: 'quentaBackgroundColor', label: '报单背景色', kind: 'own', component: ColourField },
          { key: 'payExcelNotePrefix', label: '打款备注前缀', placeholder: '备注前缀' },
        ],
      },
      {
        key: 'links',
        title: '地址信息',
        rows: [
          // Only shows: the links follow from the department's domain.
          { key: 'sysOrgCode', label: '', below: true, kind: 'own', component: CustomerLinks },
        ],
      },
    ],
  },
  {
    key: 'refund',
    label: '返款规则',
    cards: [
      {
        key: 'refund',
        title: '返款规则',
        note: '按订单金额设置返款天数，最多 5 条',
        rows: [
          { key: 'refundRules', label: '', below: true, kind: 'own', component: RefundRulesField },
          { key: 'refundRuleWhite', label: '返款白名单', placeholder: '微信名逗号分隔' },
        ],
      },
    ],
  },
  {
    key: 'report',
    label: '报单设置',
    cards: [
      {
        key: 'report',
        title: '报单设置',
        note: '报单页能力开关与小程序报单链接',
        rows: [
          { key: 'maxReportInterval', label: '付款天数限制', kind: 'whole', placeholder: '天数', permission: feature('maxReportInterval') },
          flag('hasMultipleImg', '支持上传多图'),
          flag('hasShowDiscount', '报单页显示折扣'),
          gatedFlag('hasStopJuniorPush', '暂停下级推单'),
          gatedFlag('hasAllowSupportCopyPlan', '允许继承方案链接'),
          gatedFlag('hasInheritUpdateInDiscount', '继承成本折扣'),
          { key: 'miniOrderTaskQueryDays', label: '小程序待办范围', kind: 'whole', placeholder: '天数，0表示全部', permission: feature('miniOrderTaskQueryDays') },
          gatedFlag('hasSupportDeleteOrder', '客户可删除订单'),
          flag('hasRouteKeepAlive', '路由缓存'),
          {
            key: 'reportLinkType',
            label: '生成小程序链接',
            hint: '勾选后在产品管理那里可以复制小程序报单链接',
            kind: 'switch',
            values: [1, 2],
            permission: feature('switchReportLinkType'),
          },
        ],
      },
      {
        key: 'notify',
        title: '通知设置',
        note: '公众号报单通知与推单失败提醒',
        rows: [
          { key: 'wechatBindModule', label: '', below: true, kind: 'own', component: NotifyBinding },
          flag('hasReceiveOrderNotify', '接收报单通知'),
          flag('hasReceiveFailTip', '推单失败通知', { permission: upstream }),
        ].map((row) => ({ ...row, shown: (form: SettingsForm) => form.wechatBindModule }) as Row),
      },
    ],
  },
  {
    key: 'user',
    label: '用户设置',
    cards: [
      {
        key: 'user',
        title: '用户设置',
        note: '新用户注册后的默认状态',
        rows: [
          flag('userInitState', '注册默认启用', { permission: 'departcolumn:userInitState' }),
          { key: 'userInitRoleId', label: '注册默认角色', kind: 'select', options: roles, blank: '无', placeholder: '选择角色' },
          flag('hasRegisterAlipayInfo', '注册填写支付宝'),
          flag('hasUpdateAlipayInfo', '允许修改支付宝', { hint: '开启后客户可在代理端个人中心修改支付宝姓名与收款账号' }),
          flag('hasAllowUpdateTrafficNo', '代理端允许修改物流单号', { hint: '关闭后代理端只能首次填写/补充物流单号，不能修改订单已有的物流单号' }),
          flag('hasRegisterTalent', '注册后即团长', {
            hint: '开启后客户在本部门注册成功即成为团长，自动生成团长编码与专属域名',
            permission: feature('hasRegisterTalent'),
          }),
        ],
      },
    ],
  },
  {
    key: 'rule',
    label: '业务规则',
    cards: [
      {
        key: 'rule',
        title: '业务规则',
        note: '返款计算口径与上级购买链接',
        rows: [gatedFlag('hasFaxCalProfit', '扣税后计算返款'), gatedFlag('hasExtendUpperBuyLink', '继承上级购买链接')],
      },
    ],
  },
  {
    key: 'auto',
    label: '自动化设置',
    cards: [
      {
        key: 'auto',
        title: '自动化设置',
        note: '自动跟单、自动推单与自动申请返款',
        rows: [
          gatedFlag('hasAutoRecordOrder', '自动跟单'),
          {
            key: 'autoRecordOrderDay',
            label: '跟单天数',
            kind: 'whole',
            placeholder: '天数',
            permission: feature('hasAutoRecordOrder'),
            // The switch holds 0 or 1, so the value is turned into a boolean: at 0 the row for the
            // days is hidden. It carries the permission of that switch, so nobody is granted the
            // one without the other.
            shown: (form) => Boolean(form.hasAutoRecordOrder),
          },
          flag('hasExtendUpperRecordLost', '自动跟上级单', { permission: followUpper }),
          flag('autoPushOrder', '自动推单', { permission: upstream, changed: (form) => void (form.pushOrderMinTime ||= startOfToday()) }),
          { key: 'pushOrderMinTime', label: '推单开始时间', kind: 'dateTime', kept: true, permission: upstream, shown: (form) => Boolean(form.autoPushOrder) },
          flag('autoRefundOrder', '自动申请返款', { permission: upstream, changed: (form) => void (form.refundOrderMinTime ||= startOfToday()) }),
          { key: 'refundOrderMinTime', label: '返款申请开始', kind: 'dateTime', kept: true, permission: upstream, shown: (form) => Boolean(form.autoRefundOrder) },
          flag('autoUpdateProductInfoFollowUpper', '自动跟随上级产品', { permission: followUpper }),
        ],
      },
    ],
  },
  {
    key: 'image',
    label: '图片与说明',
    cards: [
      {
        key: 'samples',
        title: '图片样例',
        note: '报单页展示的订单图与完成图样例',
        rows: [
          { key: 'orderImgSample', label: '订单图样例', kind: 'pictures', max: 1, now: true, addText: '上传', storedText: '上传成功' },
          { key: 'overImgSample', label: '完成图样例', kind: 'pictures', max: 1, now: true, addText: '上传', storedText: '上传成功' },
        ],
      },
      {
        key: 'refundDesc',
        title: '返款说明',
        note: '支持 HTML，用于代理端返款说明展示',
        rows: [{ key: 'refundDesc', label: '', below: true, kind: 'own', component: RefundDescField }],
      },
    ],
  },
];
