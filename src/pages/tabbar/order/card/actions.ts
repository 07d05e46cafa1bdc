/** What a tap on a part of an order card does. */
import type { Component } from 'vue';
import type { Order } from '@/api/order';
import { guardRefundedOrderEdit, type OrderImageKind } from '@/api/order-rules';
import { orderChangeLog } from '@/components/order/change-log';
import type { DialogProps } from '@/composables/useDialogs';
import { pageAddress } from '@/platform/address';
import { navigateTo } from '@/platform/pages';
import { previewImages } from '@/platform/preview';
import { settings } from '@/settings';
import { staticFileUrl } from '@/utils/files/static-file';
import { handOver } from '@/utils/handover';
import { requirePermission } from '@/utils/permissions';
import type { OrderTab } from '../context';
import { quickEdits, type CardChange, type QuickEdit } from './quick-edits';
import QuickEditDialog from './QuickEditDialog.vue';
import { statusEdits, type StatusEdit } from './status-edits';

/** A dialog that tells what it changed: the card shows that at once, and then what else follows from it on the server. */
async function change<Dialog extends Component>(
  tab: OrderTab,
  { id }: Order,
  load: () => Promise<{ default: Dialog }>,
  props: DialogProps<Dialog>,
): Promise<void> {
  const changed = await tab.dialogs.open(load, props);
  if (!changed) return;
  // Without a reply to the change the server tells what stands.
  if (typeof changed === 'object') tab.list.patch(id, changed as CardChange);
  await tab.refreshOrderRow(id);
}

export function openQuickEdit(tab: OrderTab, order: Order, field: keyof typeof quickEdits): void {
  const edit: QuickEdit = quickEdits[field];
  if (edit.guarded && !guardRefundedOrderEdit(order)) return;
  // Opened all day long: it comes with the cards.
  void change(tab, order, async () => ({ default: QuickEditDialog }), { order, edit });
}

export function openStatus(tab: OrderTab, order: Order, name: keyof typeof statusEdits): void {
  const edit: StatusEdit = statusEdits[name];
  void change(tab, order, () => import('./StatusDialog.vue'), { order, edit, options: edit.options(tab.options) });
}

export function openImages(tab: OrderTab, order: Order, kind: OrderImageKind): void {
  if (guardRefundedOrderEdit(order)) void change(tab, order, () => import('./ImagesDialog.vue'), { order, kind });
}

export const openTimes = (tab: OrderTab, order: Order) => tab.dialogs.open(() => import('./TimesDialog.vue'), { order });

export const openText = (tab: OrderTab, title: string, text: string) =>
  tab.dialogs.open(() => import('@/components/TextDialog.vue'), { title, text });

export const openChangeLog = (tab: OrderTab, order: Order) =>
  tab.dialogs.open(() => import('@/components/ChangeLogDialog.vue'), orderChangeLog(order));

export function openOrderForm(tab: OrderTab, order: Order): void {
  if (!requirePermission(['order:edit', '编辑'])) return;
  tab.orderInForm = String(order.id);
  handOver('orderFormPrefill', JSON.parse(JSON.stringify(order)) as Order);
  navigateTo(pageAddress('/pages/order/form', { id: order.id }));
}

/** WeChat keeps an avatar in several sizes, named by the last part of its address; "0" is the full one. */
export function previewAvatar(address: string): void {
  const { wechatAvatarHost: host } = settings;
  const name = address.lastIndexOf('/') + 1;
  const isSized = Boolean(host) && address.includes(host) && name > 1;
  void previewImages([isSized ? `${address.slice(0, name)}0` : staticFileUrl(address)]);
}
