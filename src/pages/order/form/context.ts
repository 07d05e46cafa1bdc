/** What the parts of the order form share: the order that is edited, and what comes with its product and its customer. */
import { computed, inject, reactive, ref, shallowRef, type InjectionKey } from 'vue';
import { getOrderById, type Order } from '@/api/order';
import type { FormRow } from '@/components/form/rows';
import { orderEdit } from '@/components/order/joined';
import { createOrderOptions } from '@/components/order/options';
import { useLatest } from '@/composables/useLatest';
import { useLoad } from '@/composables/useLoad';
import { useOptions, type OptionSource } from '@/composables/useOptions';
import { toast } from '@/platform/notices';
import { toImageList, type ImageEntry } from '@/utils/files/image-list';
import { takeHandover } from '@/utils/handover';
import { loadMissingPermissions } from '@/utils/permission-refresh';
import { asText, recordsOf } from '@/utils/records';
import { apiPost, succeeded, type ListResult, type ResponseEnvelope } from '@/utils/request';
import { orderChoices } from './choices';
import { changedRefund } from './figures';
import { imageFields, type ImageField } from './images';
import { useOrderProduct } from './product';
import { newOrder, orderChanges, toOrderForm, withoutHidden } from './record';
import { listShippingAddresses, shippingAddressText } from './shipping-address';
import { skuRowsOf, useOrderSkus } from './skus';
import type { OrderTabKey } from './tabs';

interface OrderLabel {
  id: string | number;
  labelName: string;
  /** 1: the order carries it. */
  hasRel?: number;
}

type Images = Record<ImageField, ImageEntry[]>;
const imagesOf = (order: Partial<Order>): Images =>
  Object.fromEntries(imageFields.map((field) => [field, toImageList(order[field])])) as Images;

const sorted = (ids: unknown): string => asText(ids).split(',').sort().join();

/** `id` is empty for a new order. */
export function createOrderPage(id: string) {
  const draft = reactive({ form: newOrder(), images: imagesOf({}) });
  /** As it was loaded. */
  const stored = shallowRef<Order>({ id });
  /** As the form showed it then; what differs from it is what the user changed. */
  let opened: Partial<Order> = {};
  /** Changes of a stored order that have been sent. Without a reply they may stand now: their former values are changes, too. */
  const sent = new Set<string>();
  let layOver = orderEdit({ id });

  const left = takeHandover('orderFormPrefill') as Order | undefined;
  /** The card that opened the form. The server's record comes before it. */
  const prefill = String(left?.id) === id ? left : undefined;

  async function fetchOrder(): Promise<ResponseEnvelope<Order>> {
    await loadMissingPermissions();
    if (id === '') return { success: true, result: newOrder() };
    const reply = await getOrderById(id).catch(() => undefined);
    if (reply?.success && reply.result) return { success: true, result: reply.result };
    toast(reply?.message || '加载失败');
    return { success: false };
  }

  const order = useLoad(fetchOrder, (record) => {
    if (id === '') return;
    const merged = { ...prefill, ...record! };
    if (skuRowsOf(merged).length === 0) merged.orderSkuList = skuRowsOf(prefill);
    stored.value = merged;
    opened = toOrderForm(merged);
    layOver = orderEdit(merged);
    draft.form = { ...opened } as Order;
    draft.images = imagesOf(merged);
    void labels.load();
    void waitFor(product.open(), skus.open(merged));
  });

  const skus = useOrderSkus(draft);

  const product = useOrderProduct(draft, stored);

  /** What belongs to a product comes all at once, and until then nothing stands below its place that would have to move. */
  const waits = ref(false);
  const latest = useLatest();

  async function waitFor(...parts: readonly Promise<void>[]): Promise<void> {
    const isLatest = latest.begin();
    waits.value = true;
    await Promise.all(parts);
    if (isLatest()) waits.value = false;
  }

  const addresses = new Map<string, OptionSource>();
  const none = useOptions(async () => []);

  /** Each customer has his own. */
  function shippingAddresses({ userId }: Order): OptionSource {
    const user = asText(userId).trim();
    if (!user) return none;
    const known =
      addresses.get(user) ??
      useOptions(async () =>
        recordsOf(succeeded(await listShippingAddresses(user))).map((address) => ({
          value: String(address.id),
          label: shippingAddressText(address) || String(address.id),
        })),
      );
    addresses.set(user, known);
    return known;
  }

  const labels = useOptions(async () => {
    const found = recordsOf(succeeded(await apiPost<ListResult<OrderLabel>>('/quenta/qntOrderLabel/listOrderLabel', { orderId: id })));
    // A label that has been deleted since stays where it was.
    const gone = asText(opened.labelIds).split(',').filter((label) => label && !found.some(({ id }) => String(id) === label));
    const carried = [...found.filter(({ hasRel }) => Number(hasRel) === 1).map((label) => String(label.id)), ...gone].join(',');
    // Where the record tells others, or none, these are saved along.
    if (sorted(opened.labelIds) === sorted(carried)) opened.labelIds = carried;
    draft.form.labelIds = carried;
    return found.map((label) => ({ value: String(label.id), label: label.labelName }));
  });

  /** With the refund as it stands on the screen, and as it will be stored. Typed amounts are texts. */
  const shown = computed<Order>(() => ({ ...draft.form, ...changedRefund(draft.form, opened, (field) => typeof draft.form[field] === 'string') }));

  /** `rows` are all those of the form; `current` is a stored order as it stands by now. */
  function changes(rows: readonly FormRow<Order>[], images: Partial<Order>, current?: Order) {
    const changed = { ...orderChanges(withoutHidden(draft.form, opened, rows), opened, sent), ...images };
    return current ? layOver(changed, current) : changed;
  }

  const options = createOrderOptions();
  return {
    id,
    draft,
    shown,
    stored,
    changes,
    sent,
    order,
    product,
    skus,
    labels,
    options,
    choices: orderChoices(options, stored),
    shippingAddresses,
    tab: ref<OrderTabKey>('basic'),
    waits,
    productPicked: () => waitFor(product.load(), skus.load()),
  };
}

export type OrderPage = ReturnType<typeof createOrderPage>;
export const orderPageKey: InjectionKey<OrderPage> = Symbol('order form');
export const useOrderPage = (): OrderPage => inject(orderPageKey)!;
