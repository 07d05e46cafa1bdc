/** The custom fields that the selected orders' product asks its customers for. */
import { shallowReactive } from 'vue';
import { listOrders } from '@/api/order';
import { listShelfDefineFields, type ShelfDefineField } from '@/api/product';
import type { Id } from '@/api/values';
import { recordsOf } from '@/utils/records';
import { inBackground, succeeded } from '@/utils/request';
import type { OrderTab } from '../context';
import { isReportField, toCamelFieldName } from './names';

/** Those of the orders that are selected while the menu is open. */
const fieldsOfTab = shallowReactive(new Map<OrderTab, readonly ShelfDefineField[]>());

export const customFields = (tab: OrderTab): readonly ShelfDefineField[] => fieldsOfTab.get(tab) ?? [];

/** The product of all selected orders, where they have one and the same: each product keeps something else in a field. */
async function productOf({ selection }: OrderTab): Promise<Id | undefined> {
  const [ids, loaded] = [selection.ids.value, selection.loaded.value];
  const productId = loaded[0]?.productId;
  if (!productId || loaded.some((order) => String(order.productId) !== String(productId))) return undefined;
  // The server knows those that have not loaded, and those that somebody has given another product since.
  const query = { ids: ids.join(','), productIds: String(productId), pageNo: 1, pageSize: 1 };
  const result = succeeded(await inBackground(() => listOrders(query)));
  return !Array.isArray(result) && Number(result?.total) === ids.length ? productId : undefined;
}

async function fieldsOfSelected(tab: OrderTab): Promise<ShelfDefineField[]> {
  const productId = await productOf(tab);
  const reply = productId && (await inBackground(() => listShelfDefineFields(productId)));
  const fields = reply ? recordsOf(succeeded(reply)) : [];
  return fields.map((field) => ({ ...field, fieldName: toCamelFieldName(field.fieldName ?? '') })).filter(({ fieldName }) => isReportField(fieldName));
}

export async function loadCustomFields(tab: OrderTab): Promise<void> {
  const none: readonly ShelfDefineField[] = [];
  fieldsOfTab.set(tab, none);
  const fields = await fieldsOfSelected(tab).catch(() => none);
  // Others may have been selected meanwhile.
  if (fieldsOfTab.get(tab) === none) fieldsOfTab.set(tab, fields);
}
