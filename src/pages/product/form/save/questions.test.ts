/*
 * Runs table tests over the rules a product draft passes before it is saved: which order syncs are
 * offered, and which fault is named first before the questions and before sending. Each row states
 * only its difference from one valid, unchanged product, and `draftOf` builds the rest. The first
 * two tables build their drafts while the file loads, before `beforeEach` has run; the last one
 * builds them inside the test.
 */
import { beforeEach, expect, test } from 'vitest';
import { clearAllStorage } from '@/utils/session';
import { toProductForm, type ProductForm } from '../record';
import { faultBeforeQuestions, faultBeforeSending } from './checks';
import type { ProductDraft } from './draft';
import { offeredOrderSyncs } from './order-sync';

beforeEach(() => clearAllStorage());

const role = (discount: string | number | null) => [{ roleId: '2', roleName: '代理', discount }];

/**
 * With no arguments the draft equals its own `before`, so whatever a check reports comes from the
 * row. `more` is spread last, which lets a row replace the role lists or remove `before`.
 */
function draftOf(change: Partial<ProductForm>, more: Partial<ProductDraft> = {}): ProductDraft {
  const load = () => toProductForm({ id: 7, name: '米', projectId: '1', discount: 0.9, bossRecyclePrice: 0 });
  const before = { form: load(), roleDiscounts: role(0.9), roleProfits: role(null) };
  return { ...before, form: { ...load(), ...change }, companiesLoaded: true, before, ...more };
}

// Values are compared as numbers: the text '0.9' against the stored 0.9 offers nothing, '0.8'
// does. Without `before` there is nothing to compare with, so even a changed discount offers
// nothing.
test.each<[ProductDraft, string[]]>([
  [draftOf({ name: '面' }), []],
  [draftOf({ discount: '0.8' }), ['同步修改订单折扣']],
  [draftOf({}, { roleDiscounts: role('0.9') }), []],
  [draftOf({}, { roleDiscounts: role('0.8') }), ['同步修改订单折扣']],
  [draftOf({}, { roleProfits: role('0.02') }), ['同步修改上级返款折扣']],
  [
    draftOf({ profitDiscount: '0.02', parentRefundStatus: '1', bossRecyclePrice: '5' }),
    ['同步修改上级返款折扣', '同步修改上级返款状态', '同步修改老板回收价'],
  ],
  [draftOf({ discount: '0.8' }, { before: undefined }), []],
])('asks whether existing orders follow: %#', (draft, labels) => {
  // The order of the labels counts too, as `toEqual` compares the arrays place by place.
  expect(offeredOrderSyncs(draft).map(({ label }) => label)).toEqual(labels);
});

const sku = (skuName: string, limitCount = '') => ({ skuName, limitCount });
const share = (companyId: string, commissionPercent: string) => ({ companyId, commissionPercent, commissionPayType: 1 as const });

// Rows with two faults fix the order: a blank name is named before a missing project, and that
// before a bad price. A minimum of 500 with an empty maximum passes, since an empty bound is no
// limit.
test.each<[ProductDraft, string | undefined, string?]>([
  [draftOf({ name: '  ', projectId: '' }), 'basic', '请输入产品名'],
  [draftOf({ projectId: '', salePrice: '六' }), 'basic', '请选择项目'],
  [draftOf({ salePrice: '六' }), 'refund', '商品售价格式错误'],
  [draftOf({ refundCalWay: '2', discount: '1,5' }), 'refund', '默认到手价格式错误'],
  [draftOf({ refundCalWay: '2' }, { roleDiscounts: role('0,9') }), 'refund', '代理到手价格式错误'],
  [draftOf({ refundRules: [{ limitPrice: '百', dayNumber: '' }] }), 'refund', '返款规则格式错误'],
  [draftOf({ minOrderPrice: '500', maxOrderPrice: '100' }), 'report', '金额范围的最小值不能大于最大值'],
  [draftOf({ minOrderPrice: '500', maxOrderPrice: '' }), undefined],
  [draftOf({}), undefined],
])('first check %#', (draft, section, text) => {
  expect(faultBeforeQuestions(draft)).toEqual(section && { section, text });
});

// An empty name is reported before a duplicate, and a duplicate company before its missing
// percentage. The sum must be exactly 100: three times 33.333 gives 99.999 and is refused, while 6
// × 14.29 + 14.26 = 85.74 + 14.26 passes.
test.each<[Partial<ProductForm>, 'loading' | 'failed' | 'done', string | undefined, string?]>([
  [{}, 'loading', 'quota', '规格加载中，请稍后再保存'],
  [{}, 'failed', 'quota', '规格加载失败，请重新打开产品后再保存'],
  [{ hasOwnSku: true, skuList: [sku('红'), sku(' 红 '), sku(' ')] }, 'done', 'quota', '第3个规格必须填写名称'],
  [{ hasOwnSku: true, skuList: [sku('红'), sku(' 红 ')] }, 'done', 'quota', '规格名称不能重复'],
  [{ hasOwnSku: true, skuList: [sku('红', '五')] }, 'done', 'quota', '第1个规格件数额度格式错误'],
  [{ hasOwnSku: false, skuList: [sku('')] }, 'done', undefined],
  [{ companies: [share('1', '60'), share('1', '')] }, 'done', 'basic', '不能重复选择同一个公司'],
  [{ companies: [share('1', '60'), share('', '40')] }, 'done', 'basic', '第2个公司必须选择'],
  [{ companies: [share('1', '60'), share('2', ' ')] }, 'done', 'basic', '第2个公司必须填写佣金占比'],
  [{ companies: [share('1', '六十')] }, 'done', 'basic', '第1个公司佣金占比格式错误'],
  [{ companies: [share('1', '101')] }, 'done', 'basic', '第1个公司佣金占比须在0-100之间'],
  [{ companies: [share('1', '60'), share('2', '30')] }, 'done', 'basic', '佣金占比合计须为100%，当前90%'],
  [{ companies: ['1', '2', '3'].map((id) => share(id, '33.333')) }, 'done', 'basic', '佣金占比合计须为100%，当前99.999%'],
  [{ companies: [...['1', '2', '3', '4', '5', '6'].map((id) => share(id, '14.29')), share('7', '14.26')] }, 'done', undefined],
])('last check %#', (change, skuLoad, section, text) => {
  expect(faultBeforeSending(draftOf(change), skuLoad)).toEqual(section && { section, text });
});
