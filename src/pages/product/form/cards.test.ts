/*
 * Checks which rows of the product form a user gets to see, by comparing their labels as one
 * string for each card. A form is built from a stored record, the section's cards are narrowed by
 * `shownCards`, and their rows by `isRowShown`. The tables of all sections are thus tested
 * together with the permission rules, without drawing a component.
 */
import { beforeEach, expect, test } from 'vitest';
import { isRowShown, valueOf } from '@/components/form/rows';
import { clearAllStorage, setAllPermissionList, setPermissionList } from '@/utils/session';
import { shownCards } from './cards';
import { toProductForm, type ProductForm } from './record';
import { productFormSections, type SectionKey } from './sections';

// The permission lists are set per test; one left over from an earlier test would change which
// rows show.
beforeEach(() => clearAllStorage());

/**
 * Starts from a stored product, so rows that need an `id` show; a case passes `id: ''` to get a
 * new one.
 */
const formOf = (change: Partial<ProductForm>): ProductForm => ({ ...toProductForm({ id: 7 }), ...change });

/** The labels in view by card; a row that can't be changed stands in brackets. */
const view = (section: SectionKey, form: ProductForm) =>
  Object.fromEntries(
    shownCards(section, form).map(({ key, rows }) => [
      key,
      rows
        .filter((row) => isRowShown(row, form))
        .map((row) => (valueOf(row.disabled ?? false, form) ? `(${valueOf(row.label, form)})` : valueOf(row.label, form)))
        .join(' '),
    ]),
  );

// Each case gives section, card, changes to the form and the labels expected, in the order of the
// table. With `limitType: '1'` the quota labels speak of pieces, and with an empty `id` the
// remaining quota is gone.
test.each<[SectionKey, string, Partial<ProductForm>, string]>([
  ['quota', 'quotas', {}, '限额类型 总额度 剩余额度 日限额 最大结算金额'],
  ['quota', 'quotas', { limitType: '1', dayLimitMoney: '5' }, '限额类型 总件数额度 剩余件数 日件数限额 今日已报 今日剩余 最大结算金额'],
  ['quota', 'quotas', { id: '' }, '限额类型 总额度 日限额 最大结算金额'],
  ['refund', 'refundWay', { refundCalWay: '9' }, '返款计算方式 默认固定金额'],
  ['refund', 'refundWay', { refundCalWay: '6' }, '返款计算方式 默认折扣 客服返现'],
  ['upper', 'upperSync', {}, '自动同步上口令 继承上级购买链接'],
  [
    'upper',
    'upperSync',
    { upperReportUrl: 'x' },
    '跟上级额度 跟随上级自定义字段 关闭自动推单 关闭自动申请返款 不跟随上级产品更新 自动同步上口令 继承上级购买链接',
  ],
  [
    'report',
    'collected',
    { hasShuahuo: true, receiveMode: '2', refundCalWay: '3' },
    '(收集完成图) (订单图非必填) 支持收集多单 (收集件数) 收集评价图 收集逛逛图 收集发货地址 (收集物流单号) 收集快递公司 物流单同步给上级 收集运费 已返款可填物流/运费 支持修改金额 报单时填折扣 已返款支持传完成图 刷货产品 展示地址数',
  ],
  ['display', 'audience', { visibleRange: '3' }, '可见范围 黑名单用户 黑名单用户类型 微信号黑名单'],
])('%s, %s with %o: %s', (section, card, change, labels) => {
  expect(view(section, formOf(change))[card]).toBe(labels);
});

// Two columns are declared, but only `discount` is granted. So the goods row, which hangs on
// `barcode`, is hidden, while the default discount stays in view.
test('few rights: what is left of the form', () => {
  setAllPermissionList(['productcolumn:barcode', 'productcolumn:discount']);
  setPermissionList(['productcolumn:discount']);
  const form = formOf({ upperReportUrl: 'x' });
  // Sections are compared as a list, so their order counts too. `upper` is missing although
  // `upperReportUrl` is filled, and `roleDiscounts: ''` is a card that shows without a visible
  // row.
  expect(productFormSections().map(({ key }) => [key, view(key, form)])).toEqual([
    ['basic', { basics: '产品名 描述', buying: '购买链接 商品样图' }],
    ['quota', { quotas: '总额度 剩余额度' }],
    ['refund', { refundWay: '默认折扣', roleDiscounts: '', prices: '税率', refundRules: '返款规则' }],
    [
      'report',
      { collected: '收集完成图 支持收集多单 收集件数 已返款可填物流/运费', limits: '开始报单 结束报单 付款天数限制 隐藏字段' },
    ],
    ['display', { states: '显示额度 活动页显示 预售 已完结', audience: '可见范围' }],
    ['other', { pageTexts: '下单方案 弹窗提示', notes: '管理员备注' }],
  ]);
});
