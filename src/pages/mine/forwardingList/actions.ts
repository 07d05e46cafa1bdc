/** What can be done with addresses, for those who may change them. */
import {
  deleteForwardingAddress,
  deleteForwardingAddresses,
  showForwardingAddresses,
  type ForwardingAddress,
} from '@/api/forwarding-address';
import { askedChange } from '@/components/batch/actions';
import type { BatchGroup } from '@/components/batch/SelectionBar.vue';
import type { ListTool } from '@/components/ListPage.vue';
import type { RecordAction } from '@/components/record/actions';
import { useAction } from '@/composables/useAction';
import { toast } from '@/platform/notices';
import { isFlagOn } from '@/utils/format';
import { requirePermission } from '@/utils/permissions';
import type { AddressList } from './context';

/**
 * Named by each tool, card button and batch change here, and asked again in openForm.
 */
export const manageAddresses = 'ordercolumn:forwardingAddressInfo';
/** Orders go there: it stays as it is. */
export const isBound = ({ hasBoundOrders }: ForwardingAddress): boolean => isFlagOn(hasBoundOrders);

/**
 * Opens the form empty, or with the given address. A bound address is turned down before the
 * dialog loads. The list is fetched again only when the dialog answers with something truthy, so
 * closing it without a result leaves the rows alone.
 */
async function openForm({ dialogs, refresh }: AddressList, address?: ForwardingAddress): Promise<void> {
  if (!requirePermission(manageAddresses)) return;
  if (address && isBound(address)) return toast('已绑定订单，不允许编辑');
  if (await dialogs.open(() => import('./AddressDialog.vue'), { address })) void refresh();
}

export const tools: readonly ListTool<AddressList>[] = [
  { label: '新增', permission: manageAddresses, kind: 'primary', run: (page) => openForm(page) },
  { label: '刷新', permission: manageAddresses, run: ({ reload }) => reload() },
];

/**
 * One action serves all cards; the address comes in as an argument of each run.
 */
const remove = useAction({
  permission: manageAddresses,
  // The button of a bound address is marked faint by the same test but still listed, so a press
  // has to be answered with the reason.
  check: (_, address) => (isBound(address) ? '已绑定订单，不允许删除' : undefined),
  subject: (_, { bossName }) => bossName,
  // With the name 张三 the text asks about 「张三」的地址; without a name that part drops out, and a
  // missing address text leaves the second line empty.
  question: (_, { bossName, fullAddressText }) => ({ title: '确认删除', content: `确定删除${bossName ? `「${bossName}」的` : ''}地址？\n${fullAddressText ?? ''}`, danger: true }),
  call: (_: AddressList, { id }: ForwardingAddress) => deleteForwardingAddress(id),
  done: '已删除',
  refused: '删除失败',
  // A deleted address must leave the selection too, or a later batch would still count it and send
  // its id.
  after: (_, { selection }, { id }) => selection.drop(id),
  refresh: ({ settle }, { id }) => settle(id),
});

export const cardActions: readonly RecordAction<AddressList, ForwardingAddress>[] = [
  { label: '编辑', permission: manageAddresses, faint: isBound, run: openForm },
  { label: '删除', permission: manageAddresses, danger: true, faint: isBound, run: remove.run },
];

/**
 * Makes the batch change for one of the two values. The number goes to the server as it is and
 * also picks the wording: 1 reads 客户可见, 0 is falsy and reads 客户不可见.
 */
const show = (visible: 0 | 1) =>
  askedChange<AddressList>({
    permission: manageAddresses,
    question: (ids) => ({ title: '批量设置', content: `确定将选中的 ${ids.length} 个地址设为${visible ? '客户可见' : '客户不可见'}？` }),
    call: (ids) => showForwardingAddresses(ids, visible),
    done: '设置成功',
    doneByServer: false,
    refused: '设置失败',
  });

/**
 * Deletes the selected addresses with one call that takes their ids, after a question that names
 * how many there are.
 */
const removeSelected = askedChange<AddressList>({
  permission: manageAddresses,
  // One bound address turns down the whole batch: with three selected and one of them bound, none
  // is deleted.
  check: ({ selection }) => (selection.loaded.value.some(isBound) ? '选中地址包含已绑定订单地址，不允许删除' : undefined),
  question: (ids) => ({ title: '确认删除', content: `确定删除选中的 ${ids.length} 个地址？`, danger: true }),
  call: deleteForwardingAddresses,
  done: '删除成功',
  doneByServer: false,
  refused: '删除失败',
});

export const batchGroups: readonly BatchGroup<AddressList>[] = [
  {
    title: '客户可见',
    entries: [
      { label: '设为客户可见', run: show(1) },
      { label: '设为客户不可见', run: show(0) },
    ],
  },
  { title: '删除', danger: true, entries: [{ label: '批量删除', run: removeSelected }] },
];
