/*
 * Describes the cards for refunds, taxes and prices as data, with wording that follows the chosen
 * `refundCalWay`. That way gives the word in the label of the default value and in the note of the
 * card by roles, and the hint in the placeholder. The card by roles has no rows here; a component
 * registered under its key draws it, and another one stands in for the row of refund rules.
 */
import { refundWayHintInForm, refundWays, refundWayWord } from '@/api/product-rules';
import { isNumberOrEmpty } from '@/utils/numbers';
import { column, columnShown, configuredText, type FormCard } from '../card';
import type { ProductForm } from '../record';
import { mostRefundRules } from './refund-rules';

/**
 * The label and the note both take the word from here, so they name the value alike.
 */
export const refundWordOf = ({ refundCalWay }: ProductForm): string => refundWayWord(refundCalWay);
/** For each value in the product's own way, the roles' too. */
export const refundHintOf = ({ refundCalWay }: ProductForm): string => refundWayHintInForm(refundCalWay);

/**
 * The cashback belongs to way '6'. A text such as 'abc' keeps its row in view after a change to
 * another way, since it could not be corrected in a hidden one. The number shown for the refund
 * rules counts blank ones too, though `sentFields` drops those.
 */
export const refundCards: readonly FormCard[] = [
  {
    key: 'refundWay',
    title: '返款计算',
    rows: [
      {
        key: 'refundCalWay',
        label: '返款计算方式',
        kind: 'choice',
        options: refundWays,
        permission: column('refundCalWay_dictText'),
      },
      {
        key: 'discount',
        // A fixed text would keep the word of the former way once another is chosen.
        label: (form) => `默认${refundWordOf(form)}`,
        hint: '未单独设置的用户类型用此值',
        kind: 'decimal',
        placeholder: refundHintOf,
        permission: column('discount'),
      },
      {
        key: 'customerServiceCashback',
        label: '客服返现',
        kind: 'decimal',
        placeholder: '0',
        permission: column('customerServiceCashback'),
        // What can't be saved stays in view.
        shown: (form) => form.refundCalWay === '6' || !isNumberOrEmpty(form.customerServiceCashback),
      },
    ],
  },
  { key: 'roleDiscounts', title: '按用户类型', note: (form) => `留空则使用默认${refundWordOf(form)}`, rows: [] },
  {
    key: 'prices',
    title: '税费与价格',
    rows: [
      { key: 'taxRate', label: '税率', hint: '仅做记录', kind: 'decimal', unit: '%', placeholder: '0', shown: columnShown('taxRate_dictText') },
      { key: 'incomeTaxRate', label: '收款税率', kind: 'decimal', unit: '%', placeholder: '0', permission: column('incomeTaxRate') },
      { key: 'hasFaxCalProfit', label: '含税计算返款', kind: 'switch', permission: column('hasFaxCalProfit_dictText') },
      {
        key: 'bossRecyclePrice',
        label: '老板回收价',
        hint: '用于调节利润，不影响上级/客户返款',
        kind: 'decimal',
        placeholder: '0',
        permission: column('bossRecyclePrice'),
      },
      { key: 'salePrice', label: '商品售价', kind: 'decimal', placeholder: '0', permission: column('salePrice') },
      { key: 'couponRebateRate', label: '返券比例', kind: 'decimal', unit: '%', placeholder: '0', permission: column('couponRebateRate') },
    ],
  },
  {
    key: 'refundRules',
    title: '返款规则',
    note: `按订单金额设置延迟返款天数，最多 ${mostRefundRules} 条`,
    rows: [{ key: 'refundRules', label: '返款规则', kind: 'value', text: ({ refundRules }) => configuredText(refundRules.length, '条') }],
  },
];
