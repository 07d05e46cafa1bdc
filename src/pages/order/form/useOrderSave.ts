import { ref } from 'vue';
import { getOrderById, listOrders, orderApi, type Order } from '@/api/order';
import { formError } from '@/components/form/rows';
import { useAction } from '@/composables/useAction';
import { useBackWhileSaving } from '@/composables/useBackWhileSaving';
import { useLeave } from '@/composables/useLeave';
import { ask, toast } from '@/platform/notices';
import { onShow } from '@/platform/pages';
import { handOver } from '@/utils/handover';
import { hasPermission } from '@/utils/permissions';
import { asText, recordsOf } from '@/utils/records';
import { apiPost, apiPut, type ResponseEnvelope } from '@/utils/request';
import type { OrderPage } from './context';
import { storeOrderImages } from './images';
import { changedOrder } from './record';
import type { OrderFormTab } from './tabs';

/** Says why nothing is saved. */
class Refusal extends Error {}

export function useOrderSave({ id, draft, stored, changes: changesOf, skus, tab }: OrderPage, tabs: readonly OrderFormTab[]) {
  const saving = ref(false);
  const leave = useLeave('/pages/tabbar/order');
  let saved = false;
  // The page had been covered when it was to go.
  onShow(() => saved && leave());
  const duringUpload = useBackWhileSaving(() => saving.value && !saved);

  /** The number of an order that was added without a reply: it may be there, and a second one would be paid, too. */
  let maybeAdded = '';

  async function addOrder(body: Record<string, unknown>): Promise<ResponseEnvelope> {
    try {
      return await apiPost(`${orderApi}/add`, body);
    } catch (error) {
      maybeAdded = asText(body.orderNo).trim();
      throw error;
    }
  }

  async function mayAdd(): Promise<boolean> {
    if (!maybeAdded) return true;
    const reply = await listOrders({ orderNos: maybeAdded, pageNo: 1, pageSize: 1 }).catch(() => Promise.reject(new Refusal()));
    if (!reply.success) throw new Refusal(reply.message || '保存失败');
    if (recordsOf(reply.result).length === 0) return true;
    const content = `上次保存没有收到结果，订单 ${maybeAdded} 已在列表中。再次保存会重复报单。`;
    return ask({ title: '订单可能已经保存', content, confirmText: '仍要保存', danger: true });
  }

  const send = useAction({
    call: (body: Record<string, unknown>) => (id ? apiPut(`${orderApi}/edit`, body) : addOrder(body)),
    done: '保存成功',
    refused: '保存失败',
    after() {
      saved = true;
      leave(1000);
    },
    refresh: () => id && handOver('updatedOrderId', id),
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
    return { ...stored.value, orderSkuList: undefined, ...reply.result };
  }

  function requestBody(current: Order | undefined, images: Partial<Order>): Record<string, unknown> {
    const changes = changesOf();
    if (current && asText(changes.orderStatus) === '10' && !hasPermission('order:confirmRefund') && Number(current.orderStatus) !== 10) {
      throw new Refusal('没有权限将订单改为已返款');
    }
    const body: Record<string, unknown> = { ...(current ? changedOrder(current, changes) : changes), ...images, hasUpdateDiscount: 0 };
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
    const images = await duringUpload(storeOrderImages(draft.images, stored.value)).catch(() => Promise.reject(new Refusal('图片上传失败')));
    const current = id ? await currentOrder() : undefined;
    const body = requestBody(current, images);
    if (!(await mayAdd()) || !(await skus.verifyOrderSkus(body, current))) return;
    const { orderSkuList, skuQuotaForceConfirm } = body;
    // While the user thought about the question the order may have been paid.
    if (id && skuQuotaForceConfirm) Object.assign(body, requestBody(await currentOrder(), images), { orderSkuList, skuQuotaForceConfirm });
    await send.run(body);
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
