/** Which specifications of its product an order holds, and how many pieces of each. The order's piece count is their sum. */
import { computed, ref, shallowRef } from 'vue';
import { orderApi, type Order } from '@/api/order';
import type { ProductSku } from '@/api/product';
import { useLatest } from '@/composables/useLatest';
import { ask, toast } from '@/platform/notices';
import { isFlagOn, isMissing } from '@/utils/format';
import { hasPermission } from '@/utils/permissions';
import { asText } from '@/utils/records';
import { apiGet, apiPost, type ResponseEnvelope } from '@/utils/request';
import { column } from './record';

/** As orders hold it; some servers write the fields otherwise. */
interface OrderSku {
  skuId?: string | number | null;
  sku_id?: string | number | null;
  skuName?: string;
  count?: string | number | null;
  skuCount?: string | number | null;
  sku_count?: string | number | null;
}

interface SkuInfo {
  skuList?: ProductSku[] | null;
  isInheritedSku?: unknown;
}

interface SkuQuotaCheck {
  valid?: boolean;
  message?: string;
  needConfirm?: boolean;
  orderSkuList?: OrderSku[];
}

/** By specification id; a count stays as it was typed until its field is left. */
type ChosenSkus = Readonly<Record<string, string>>;

const right = column('skuText');

export function skuRowsOf(order: Partial<Order> | undefined): OrderSku[] {
  const rows = [order?.orderSkuList, order?.orderSkus].find((list) => Array.isArray(list) && list.length > 0);
  return (rows as OrderSku[] | undefined)?.filter(Boolean) ?? [];
}

/** At least one piece, whatever was typed. */
export const pieceCount = (typed: unknown): number => Math.max(1, Math.trunc(Number(typed)) || 1);

/** An order's rows on the product's specifications: by id, then by name; others have gone. */
export function chosenFrom(rows: readonly OrderSku[], skus: readonly ProductSku[]): ChosenSkus {
  const chosen: Record<string, string> = {};
  for (const row of rows) {
    const id = asText(row.skuId ?? row.sku_id);
    const sku = id && (skus.find((one) => asText(one.id) === id) ?? skus.find(({ skuName }) => row.skuName && skuName === row.skuName));
    if (sku) chosen[asText(sku.id)] = String(pieceCount(row.count ?? row.skuCount ?? row.sku_count));
  }
  return chosen;
}

export function skuQuotaText({ limitCount, leftLimitCount }: ProductSku): string {
  return Number(limitCount) > 0 ? `剩 ${Math.max(Number(leftLimitCount) || 0, 0)} 件` : '不限';
}

export function useOrderSkus(draft: { form: Order }) {
  const state = ref<'none' | 'loading' | 'failed' | 'ready'>('none');
  /** Whose specifications these are. */
  let product = '';
  const list = shallowRef<ProductSku[]>([]);
  const inherited = ref(false);
  const chosen = ref<ChosenSkus>({});
  /** The order as it was loaded, and what it held then, until the user chooses. */
  let untouched: { order: Order; product: string; chosen?: ChosenSkus } | undefined;
  /** What was chosen of other products, by their ids, and the piece count that they had of their own. */
  const left = new Map<string, { chosen?: ChosenSkus; count?: Order['mcount'] }>();
  /** The piece count that came from specifications last. One that was typed since is another. */
  let counted: Order['mcount'];
  /** The order's own piece count: specifications of a product that was only tried count for that one alone. */
  let ownCount: Order['mcount'];
  /** Ticked again, a specification comes back with the count that it had. */
  const unticked = new Map<string, string>();
  const latest = useLatest();
  /** Goes up when they have stopped a save: then they come into view. */
  const stops = ref(0);

  const hasChosen = (): boolean => Object.keys(chosen.value).length > 0;

  function countPieces(): void {
    if (hasChosen()) draft.form.mcount = counted = Object.values(chosen.value).reduce((sum, count) => sum + pieceCount(count), 0);
  }

  /** A typed count is that of the only specification. How several share one nobody knows: it stays their sum. */
  function takeCount(): void {
    const [id, ...others] = Object.keys(chosen.value);
    if (others.length > 0) countPieces();
    else if (id) chosen.value = { [id]: String(pieceCount(draft.form.mcount)) };
  }

  function leaveProduct(): void {
    const { mcount } = draft.form;
    const known = left.get(product);
    const isOwn = product === untouched?.product;
    const isReady = state.value === 'ready';
    if (mcount !== counted || (isOwn && isReady)) ownCount = mcount;
    // Until its specifications have come, the form holds the count of the product before it.
    if (isReady) left.set(product, { chosen: chosen.value, count: mcount !== counted || hasChosen() ? mcount : known?.count });
    else if (isOwn && !known) left.set(product, { count: mcount });
    if (untouched) untouched.chosen = undefined;
  }

  /** Whoever only changes the product sells as many pieces, unless specifications count them. The former one put back brings back its own count. */
  function enterProduct(former: Order['mcount']): void {
    const { form } = draft;
    const count = former === undefined && !hasChosen() ? ownCount : former;
    if (count !== undefined && (hasChosen() || form.mcount === counted)) form.mcount = count;
    // The order's own count stays until somebody chooses.
    if (isMissing(form.mcount)) countPieces();
    if (typeof form.mcount === 'string') {
      // From here on it is theirs, and no typed one.
      takeCount();
      countPieces();
    }
    if (hasChosen()) counted = form.mcount;
  }

  function fail(message?: string): void {
    state.value = 'failed';
    toast(message || '规格加载失败');
  }

  /** Undefined when it failed, or when another product has been chosen meanwhile. */
  async function loadList(isLatest: () => boolean): Promise<ProductSku[] | undefined> {
    state.value = 'loading';
    const { productId } = draft.form;
    const reply = await apiGet<SkuInfo>('/quenta/qntProductSku/getSkuInfo', { productId }, { loading: false }).catch(() => undefined);
    if (!isLatest()) return undefined;
    if (!reply?.success || !reply.result) {
      fail(reply?.message);
      return undefined;
    }
    inherited.value = isFlagOn(reply.result.isInheritedSku);
    return reply.result.skuList ?? [];
  }

  /** Undefined when they did not come. */
  async function rowsOfOrder(order: Order): Promise<OrderSku[] | undefined> {
    const known = skuRowsOf(order);
    if (known.length > 0) return known;
    const reply = await apiGet<OrderSku[]>(`${orderApi}/queryOrderSku`, { orderId: order.id }, { loading: false }).catch(() => undefined);
    return reply?.success ? (reply.result ?? []) : undefined;
  }

  /** Those of the product in the form, and what the order holds of them. */
  async function load(): Promise<void> {
    const { productId } = draft.form;
    // Chosen once more, it keeps what was ticked.
    if (state.value === 'ready' && asText(productId) === product) return;
    leaveProduct();
    product = asText(productId);
    const isLatest = latest.begin();
    list.value = [];
    chosen.value = {};
    state.value = 'none';
    if (!hasPermission(right) || !productId) return;
    const { mcount } = draft.form;
    const known = left.get(product);
    const own = known?.chosen || untouched?.product !== product ? undefined : untouched;
    const [skus, rows] = await Promise.all([loadList(isLatest), own ? rowsOfOrder(own.order) : []]);
    if (!isLatest()) return;
    if (skus && rows) {
      list.value = skus;
      chosen.value = known?.chosen ?? chosenFrom(rows, skus);
      if (own) own.chosen = chosen.value;
      state.value = 'ready';
    }
    // Without its rows the order would seem to hold none, and whoever ticked them again would lose their counts.
    else if (skus) fail();
    // Also where they have not come, or the count of the former product's would be saved. One that was typed meanwhile stays.
    enterProduct(draft.form.mcount === mcount ? known?.count : undefined);
  }

  const rowsToSend = (): OrderSku[] =>
    list.value.flatMap((sku) => {
      const count = chosen.value[asText(sku.id)];
      return count === undefined ? [] : [{ skuId: sku.id, skuName: sku.skuName, count: pieceCount(count) }];
    });

  /** Somebody else has chosen others since the order was loaded, and the user here none: theirs stay. */
  const areOvertaken = (current: Order | undefined): boolean =>
    current !== undefined &&
    untouched?.chosen === chosen.value &&
    ['productId', 'skuText'].some((field) => asText(current[field]) !== asText(untouched!.order[field]));

  const stop = (text: string): boolean => {
    toast(text);
    return false;
  };

  return {
    list,
    inherited,
    chosen,
    stops,
    loading: computed(() => state.value === 'loading'),
    shown: computed(() => hasPermission(right) && ['loading', 'ready'].includes(state.value)),
    load,
    open(order: Order): Promise<void> {
      untouched = { order, product: asText(draft.form.productId) };
      return load();
    },
    toggle(id: string): void {
      const { [id]: own, ...others } = chosen.value;
      if (own !== undefined) unticked.set(id, own);
      chosen.value = own === undefined ? { ...others, [id]: unticked.get(id) ?? '1' } : others;
      // One that was typed before is that of the first one ticked.
      if (typeof draft.form.mcount === 'string') takeCount();
      else countPieces();
    },
    setCount(id: string, typed: string): void {
      chosen.value = { ...chosen.value, [id]: typed };
      countPieces();
    },
    takeCount,
    areSeveral: (): boolean => Object.keys(chosen.value).length > 1,

    /** Adds the specifications to the request of a save and lets the server test their quotas. False: nothing may be saved. */
    async verifyOrderSkus(request: Record<string, unknown>, current?: Order): Promise<boolean> {
      if (!hasPermission(right)) {
        for (const field of ['orderSkuList', 'orderSkus', 'skuQuotaForceConfirm']) delete request[field];
        return true;
      }
      if (state.value === 'loading') return stop('规格加载中，请稍后再保存');
      if (areOvertaken(current)) {
        Object.assign(request, { orderSkuList: (await rowsOfOrder(current!)) ?? null, skuQuotaForceConfirm: false });
        return true;
      }
      const rows = rowsToSend();
      // Without the product's list the server keeps what the order has.
      Object.assign(request, { orderSkuList: state.value === 'ready' ? rows : null, skuQuotaForceConfirm: false });
      if (state.value !== 'ready' || list.value.length === 0) return true;
      if (rows.length === 0) return stop('请选择规格');

      const reply: ResponseEnvelope<SkuQuotaCheck> | undefined = await apiPost<SkuQuotaCheck>(`${orderApi}/checkSkuQuota`, request).catch(() => undefined);
      if (!reply?.success) return stop(reply?.message || '规格校验失败');
      const { valid, message, needConfirm, orderSkuList } = reply.result ?? {};
      if (Array.isArray(orderSkuList)) request.orderSkuList = orderSkuList;
      if (valid === false) return stop(message || '规格校验失败');
      if (!needConfirm) return true;
      const content = message || '上级SKU额度不足，保存后可能推不上去，是否继续？';
      request.skuQuotaForceConfirm = await ask({ title: '规格额度不足', content });
      return request.skuQuotaForceConfirm === true;
    },
  };
}
