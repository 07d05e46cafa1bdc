/** How entries of the batch menu begin: right, then what is selected at the tap, and nothing that is selected later. */
import type { Component } from 'vue';
import { forSelected } from '@/components/batch/actions';
import type { DialogProps } from '@/composables/useDialogs';
import type { OrderTab, OrderTarget } from '../context';

/** Names the right as the refusals of the batch menu do. */
export const batchRight = (code: string) => [code, '该批量操作'] as const;

export const forOrders = (permission: string | undefined, act: (tab: OrderTab, target: OrderTarget) => unknown) =>
  forSelected(permission ? batchRight(permission) : undefined, (tab: OrderTab) => act(tab, tab.target()));

/** Opens a dialog that changes many orders; when it is done the list is new and nothing is selected. */
export async function openForOrders<Dialog extends Component>(
  tab: OrderTab,
  load: () => Promise<{ default: Dialog }>,
  props: DialogProps<Dialog>,
): Promise<void> {
  if (await tab.dialogs.open(load, props)) void tab.search();
}
