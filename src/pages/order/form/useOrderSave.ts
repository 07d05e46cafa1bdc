import { nextTick } from 'vue';
import { getOrderById, listOrders, orderApi, type Order } from '@/api/order';
import { cardRows } from '@/components/form/cards';
import { formError, type FormRow } from '@/components/form/rows';
import { usePageSave } from '@/composables/usePageSave';
import { currentRecord } from '@/utils/current-record';
import { handOver } from '@/utils/handover';
import { hasPermission } from '@/utils/permissions';
import { asText, recordsOf } from '@/utils/records';
import { apiPost, apiPut, NotSent, succeeded } from '@/utils/request';
import type { OrderPage } from './context';
import { hasOpenTerms } from './figures';
import { storeOrderImages } from './images';
import { changedOrder } from './record';
import type { OrderFormTab } from './tabs';

const rowsOf = ({ cards }: OrderFormTab): FormRow<Order>[] => cards.flatMap(cardRows);

export function useOrderSave({ id, draft, shown, stored, changes: changesOf, sent, product, skus, tab }: OrderPage, tabs: readonly OrderFormTab[]) {
  /** The first fault, on whatever tab it stands: amounts that are none. What else a new order needs the server knows. */
  function faultOf(): string | undefined {
    if (!asText(draft.form.orderNo).trim()) {
      tab.value = 'basic';
      return '请输入订单号';
    }
    for (const each of tabs) {
      if (!hasPermission(each.permission)) continue;
      const error = formError(rowsOf(each).map((row) => ({ ...row, required: false })), draft.form);
      if (!error) continue;
      tab.value = each.key;
      return error;
    }
    return product.faultOf();
  }

  /** The order as others may have changed it meanwhile. */
  async function currentOrder(): Promise<Order> {
    return { ...stored.value, orderSkuList: undefined, ...(await currentRecord(() => getOrderById(id))) };
  }

  /** The refund that follows from changes that were sent may stand now, without a reply. */
  let hasSentRefund = false;

  function requestBody(current: Order | undefined, images: Partial<Order>): Record<string, unknown> {
    const changes = changesOf(tabs.flatMap(rowsOf), images, current);
    if (current && asText(changes.orderStatus) === '10' && !hasPermission('order:confirmRefund') && Number(current.orderStatus) !== 10) {
      throw new NotSent('没有权限将订单改为已返款');
    }
    const body: Record<string, unknown> = {
      ...(current ? changedOrder(current, changes, hasSentRefund ? stored.value : current) : { ...changes, refundMoney: shown.value.refundMoney ?? 0 }),
      // The server knows what the new product gives this customer.
      hasUpdateDiscount: Number(Boolean(id) && hasOpenTerms(draft.form)),
    };
    body.labelIds ??= '';
    if (body.productId) body.productIds = asText(body.productId);
    if (id) {
      body.id = id;
      hasSentRefund ||= body.refundMoney !== current!.refundMoney;
      for (const field of Object.keys(changes)) sent.add(field);
    } else delete body.id;
    return body;
  }

  async function checkedBody(): Promise<Record<string, unknown>> {
    const images = await duringUpload(storeOrderImages(draft.images, stored.value, sent)).catch(() => Promise.reject(new NotSent('图片上传失败')));
    const current = id ? await currentOrder() : undefined;
    const body = requestBody(current, images);
    if (!(await skus.verifyOrderSkus(body, current))) {
      tab.value = 'basic';
      await nextTick();
      skus.stops.value++;
      throw new NotSent();
    }
    const { orderSkuList, skuQuotaForceConfirm } = body;
    // While the user thought about the question the order may have been paid.
    if (id && skuQuotaForceConfirm) Object.assign(body, requestBody(await currentOrder(), images), { orderSkuList, skuQuotaForceConfirm });
    return body;
  }

  let sentNo = '';
  /** The number of an order that was added without a reply: it may be there, and a second one would be paid, too. */
  let maybeAdded = '';

  async function findAdded(): Promise<string | undefined> {
    const found = id ? [] : recordsOf(succeeded(await listOrders({ orderNos: maybeAdded, pageNo: 1, pageSize: 1 })));
    return found.length > 0 ? `订单 ${maybeAdded} ` : undefined;
  }

  const { saving, save, duringUpload } = usePageSave({
    otherwise: '/pages/tabbar/order',
    check: faultOf,
    added: findAdded,
    async call() {
      const body = await checkedBody();
      sentNo = asText(body.orderNo).trim();
      return id ? apiPut(`${orderApi}/edit`, body) : apiPost(`${orderApi}/add`, body);
    },
    done: '保存成功',
    refused: '保存失败',
    lost: () => (maybeAdded = sentNo),
    refresh: () => id && handOver('updatedOrderId', id),
  });

  return { saving, save };
}
