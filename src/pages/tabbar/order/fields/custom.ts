/** The custom fields that the selected orders' product asks its customers for. */
import { shallowReactive } from 'vue';
import { listShelfDefineFields, type ShelfDefineField } from '@/api/product';
import { recordsOf } from '@/utils/records';
import { inBackground } from '@/utils/request';
import type { OrderTab } from '../context';
import { isReportField, toCamelFieldName } from './names';

/** Those of the latest opening of the menu. */
const fieldsOfTab = shallowReactive(new Map<OrderTab, readonly ShelfDefineField[]>());

export const customFields = (tab: OrderTab): readonly ShelfDefineField[] => fieldsOfTab.get(tab) ?? [];

/** Orders of several products get those of the first. */
export async function loadCustomFields(tab: OrderTab): Promise<void> {
  const opening: readonly ShelfDefineField[] = [];
  fieldsOfTab.set(tab, opening);
  const productId = tab.selection.loaded.value.find((order) => order.productId)?.productId;
  if (!productId) return;
  const reply = await inBackground(() => listShelfDefineFields(productId)).catch(() => undefined);
  // The menu may have been opened again for other orders.
  if (!reply?.success || fieldsOfTab.get(tab) !== opening) return;
  const fields = recordsOf(reply.result).map((field) => ({ ...field, fieldName: toCamelFieldName(field.fieldName ?? '') }));
  fieldsOfTab.set(tab, fields.filter(({ fieldName }) => isReportField(fieldName)));
}
