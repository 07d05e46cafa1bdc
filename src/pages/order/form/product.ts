/**
 * What an order has from its product, and what was filled in for it. Another product has its own, and the former one put
 * back brings everything back. Whether the new terms hold for a stored order its user says.
 */
import { reactive, ref, type Ref } from 'vue';
import type { Order } from '@/api/order';
import { refundUnit } from '@/api/order-refund';
import { findProductById, listShelfDefineFields, type Product, type ShelfDefineField } from '@/api/product';
import { useLatest } from '@/composables/useLatest';
import { followSource } from '@/utils/follow-source';
import { isFlagOn } from '@/utils/format';
import { asText, recordsOf } from '@/utils/records';
import { inBackground } from '@/utils/request';

type Fields = Partial<Order>;

const factsOf = (product: Product): Fields => ({
  productCode: product.productCode,
  projectId_dictText: product.projectId_dictText,
  productNote: product.note,
  productNote2: product.adminNote2,
  hasCollectFreightFee: product.hasCollectFreightFee ?? 0,
});

/** By which refunds are reckoned. The discount depends on the customer, too. */
const termsOf = (product: Product): Fields => ({
  refundCalWay: asText(product.refundCalWay) || '1',
  refundCalWay_dictText: product.refundCalWay_dictText,
  customerServiceCashback: product.customerServiceCashback,
  salePrice: product.salePrice,
  couponRebateRate: product.couponRebateRate,
  taxRate: product.taxRate,
  hasFaxCalProfit: isFlagOn(product.hasFaxCalProfit),
  inRefundCalWay: asText(product.inRefundCalWay) || '1',
  inRefundCalWay_dictText: product.inRefundCalWay_dictText,
  inDiscount: product.inDiscount,
  managerInDiscount: product.managerInDiscount,
});

const customFields = [1, 2, 3, 4, 5].flatMap((place) => [`extendField${place}`, `completeExtendField${place}`]);

export function useOrderProduct(draft: { form: Order }, stored: Ref<Order>) {
  const follow = (field: string, from: unknown, to: unknown, start: unknown): void => followSource(draft.form, field, from, to, start);
  /** What the product calls its report fields, by the order's field. */
  const captions = reactive<Record<string, string>>({});
  const state = ref<'done' | 'loading' | 'failed'>('done');
  const latest = useLatest();
  /** Whose values stand in the form, and by whose terms its refund is reckoned. */
  let shown: Product = { id: '' };
  let terms = shown;

  const isNew = (): boolean => draft.form.id === '';
  const isStoredProduct = (): boolean => asText(draft.form.productId) === asText(stored.value.productId);

  const captionsOf = (fields: readonly ShelfDefineField[]) => Object.fromEntries(fields.map(({ fieldName, fieldLabel }) => [fieldName, fieldLabel ?? '']));

  function followTerms(): void {
    const { form } = draft;
    const next = isNew() || isFlagOn(form.hasUpdateDiscount) ? shown : { id: stored.value.productId! };
    const unit = refundUnit(form.refundCalWay as string);
    const { discount } = form;
    for (const [field, value] of Object.entries(termsOf(next))) follow(field, terms.id, next.id, value);
    // Of a new order somebody has typed it: it stays as long as it means the same.
    const isMeant = isNew() && refundUnit(form.refundCalWay as string) === unit;
    follow('discount', terms.id, next.id, isMeant ? discount : '');
    terms = next;
  }

  /** Another product than the one whose values stand in the form. */
  function change(product: Product, names: Record<string, string>): void {
    const { form } = draft;
    const [from, to] = [shown.id, product.id];
    const isTyped = typeof form.maxSettlePrice === 'string' && form.maxSettlePrice !== '';
    for (const [field, value] of Object.entries(factsOf(product))) follow(field, from, to, value);
    follow('maxSettlePrice', from, to, isTyped ? form.maxSettlePrice : product.maxSettlePrice);
    follow('freightFee', from, to, Number(form.hasCollectFreightFee) === 1 ? form.freightFee : '');
    for (const field of customFields) {
      follow(field, from, to, asText(names[field]) === asText(captions[field]) ? form[field] : '');
      captions[field] = asText(names[field]);
    }
    shown = product;
    form.hasUpdateDiscount = Number(!isNew() && !isStoredProduct());
    followTerms();
  }

  async function load(): Promise<void> {
    const isLatest = latest.begin();
    const { productId } = draft.form;
    if (!productId) return;
    const isAnother = asText(productId) !== asText(shown.id);
    if (isAnother) state.value = 'loading';
    const [fields, found] = await inBackground(() =>
      Promise.all([listShelfDefineFields(productId).catch(() => undefined), findProductById(productId).catch(() => undefined)]),
    );
    if (!isLatest()) return;
    const names = fields?.success ? captionsOf(recordsOf(fields.result)) : undefined;
    const product = found?.success ? found.result : undefined;
    state.value = !isAnother || (names && product) ? 'done' : 'failed';
    if (!isAnother) {
      Object.assign(captions, names);
      if (product) draft.form.hasCollectFreightFee = product.hasCollectFreightFee ?? 0;
    } else if (names && product) change(product, names);
  }

  return {
    captions,
    followTerms,
    /** Than the stored order has: its user says whether the new terms hold for it. */
    isAnother: (): boolean => !isNew() && !isStoredProduct(),
    isKnown: (): boolean => state.value === 'done',

    /** For an order as it was loaded: what doesn't come leaves it as it is. */
    open(): Promise<void> {
      shown = terms = { id: draft.form.productId ?? '' };
      return load();
    },
    /** For the product that was chosen. */
    load,
    /** Nothing is saved before it has said what belongs to it. */
    faultOf(): string | undefined {
      if (state.value === 'done') return undefined;
      if (state.value === 'failed') void load();
      return '产品信息加载中，请稍后再保存';
    },
  };
}
