import { ref } from 'vue';
import { getOrderById, orderApi, type Order } from '@/api/order';
import { formError } from '@/components/form/rows';
import { useAction } from '@/composables/useAction';
import { useLeave } from '@/composables/useLeave';
import { toast } from '@/platform/notices';
import { onShow } from '@/platform/pages';
import { handOver } from '@/utils/handover';
import { hasPermission } from '@/utils/permissions';
import { asText } from '@/utils/records';
import { apiPost, apiPut } from '@/utils/request';
import type { OrderPage } from './context';
import { storeOrderImages } from './images';
import { orderChanges } from './record';
import type { OrderFormTab } from './tabs';

/** Says why nothing is saved. */
class Refusal extends Error {}

export function useOrderSave({ id, draft, stored, skus, tab }: OrderPage, tabs: readonly OrderFormTab[]) {
  const saving = ref(false);
  const leave = useLeave('/pages/tabbar/order');
  let saved = false;
  // The page had been covered when it was to go.
  onShow(() => saved && leave());

  const send = useAction({
    call: (body: object) => (id ? apiPut(`${orderApi}/edit`, body) : apiPost(`${orderApi}/add`, body)),
    done: '保存成功',
    refused: '保存失败',
    after() {
      saved = true;
      if (id) handOver('updatedOrderId', id);
      leave(1000);
    },
  });

  /** Amounts that are none, on whatever tab they stand. What a new order needs the server knows. */
  function showWrongAmount(): boolean {
    for (const { key, cards, permission } of tabs) {
      if (!hasPermission(permission)) continue;
      const rows = cards.flatMap((card) => [...card.rows, ...(card.groups ?? []).flatMap((group) => group.rows)]);
      const error = formError(rows.map((row) => ({ ...row, required: false })), draft.form);
      if (!error) continue;
      tab.value = key;
      toast(error);
      return true;
    }
    return false;
  }

  /** The order as others may have changed it meanwhile. */
  async function currentOrder(): Promise<Order> {
    // A failed call has told why.
    const reply = await getOrderById(id).catch(() => Promise.reject(new Refusal()));
    if (!reply.success || !reply.result) throw new Refusal(reply.message || '保存失败');
    return reply.result;
  }

  async function requestBody(): Promise<Record<string, unknown>> {
    const current = id ? await currentOrder() : undefined;
    const changes = orderChanges(draft.form, id ? stored.value : {});
    if (id && asText(changes.orderStatus) === '10' && !hasPermission('order:confirmRefund') && Number(current!.orderStatus) !== 10) {
      throw new Refusal('没有权限将订单改为已返款');
    }
    const images = await storeOrderImages(draft.images, stored.value).catch(() => Promise.reject(new Refusal('图片上传失败')));
    const body: Record<string, unknown> = { ...(id && stored.value), ...current, ...changes, ...images, hasUpdateDiscount: 0 };
    body.labelIds ??= '';
    if (body.productId) body.productIds = asText(body.productId);
    if (id) body.id = id;
    else delete body.id;
    return body;
  }

  async function trySave(): Promise<void> {
    if (!asText(draft.form.orderNo).trim()) {
      tab.value = 'basic';
      return toast('请输入订单号');
    }
    if (showWrongAmount()) return;
    const body = await requestBody();
    if (await skus.verifyOrderSkus(body)) await send.run(body);
  }

  async function saveOrderForm(): Promise<void> {
    if (saving.value) return;
    saving.value = true;
    try {
      await trySave();
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      if (error.message) toast(error.message);
    } finally {
      // A saved order stays busy until its page has gone: a second tap would report it again.
      saving.value = saved;
    }
  }

  return { saving, saveOrderForm };
}
