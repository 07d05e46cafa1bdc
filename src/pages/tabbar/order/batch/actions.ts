/** How entries of the batch menu begin: right, then what is selected at the tap, and nothing that is selected later. */
import type { Component } from 'vue';
import { orderApi, type Order } from '@/api/order';
import type { Id } from '@/api/values';
import { forSelected, showOutcome } from '@/components/batch/actions';
import type { BatchEntry } from '@/components/batch/SelectionBar.vue';
import type { DialogProps } from '@/composables/useDialogs';
import type { NamedPermission } from '@/utils/permissions';
import { apiPost } from '@/utils/request';
import type { OrderTab, OrderTarget } from '../context';
import { resolveOrders } from './resolve';

/** Names the right as the refusals of the batch menu do. */
export const batchRight = (code: string) => [code, '该批量操作'] as const;

/** An entry behind one right, which its action tests again. */
export const batchEntry = (label: string, code: string, run: (right: NamedPermission) => BatchEntry<OrderTab>['run']): BatchEntry<OrderTab> => ({
  label,
  permissions: [code],
  run: run(batchRight(code)),
});

export const forOrders = (permission: NamedPermission | undefined, act: (tab: OrderTab, target: OrderTarget) => unknown) =>
  forSelected(permission, (tab: OrderTab) => act(tab, tab.requireTarget()!));

/** Opens a dialog that changes many orders; when it is done the list is new and nothing is selected. */
export async function openForOrders<Dialog extends Component>(
  tab: OrderTab,
  load: () => Promise<{ default: Dialog }>,
  props: DialogProps<Dialog>,
): Promise<void> {
  showOutcome(tab, await tab.dialogs.open(load, props));
}

/** Looks at every order before one is touched. An empty text: they can't be looked at, and the user knows. */
export async function checkOrders(target: OrderTarget, check: (orders: readonly Order[]) => string | undefined): Promise<string | undefined> {
  const orders = await resolveOrders(target);
  return orders ? check(orders) : '';
}

/** The finance's confirmation travels as a number, the other statuses as texts. */
export const setOrderStatus = (ids: readonly Id[], status: '2' | '3' | '4' | 24, more: object = {}) =>
  apiPost(`${orderApi}/batchUpdateOrderStatus`, { orderIds: ids.join(','), status, ...more });
