/** What is done with records themselves: their number, their file, their end and return. */
import { isMatched, isSettleLocked, pathOf, relatedOrderNumbers, settleLockedText } from '@/api/record-relations';
import { deleteBarcodes, exportBarcodes, type WarehouseRecord } from '@/api/warehouse';
import type { Id } from '@/api/values';
import { forRow, forSelected, showOutcome, showsRemoval, withQuery, withTarget } from '@/components/batch/actions';
import type { ListTool } from '@/components/ListPage.vue';
import type { ListTarget } from '@/components/useListPage';
import { useAction } from '@/composables/useAction';
import { useQueuedExport } from '@/composables/useQueuedExport';
import { pageAddress } from '@/platform/address';
import { ask, toast } from '@/platform/notices';
import { navigateTo } from '@/platform/pages';
import { copyText } from '@/utils/copy';
import { handOver } from '@/utils/handover';
import { requirePermission, switchToTab } from '@/utils/permissions';
import type { BatchAction } from '../batch';
import type { CardAction } from '../card/actions';
import type { BarcodeList } from '../context';

/**
 * Code first, then the name of the action: buttons take only the code through index 0, while
 * requirePermission gets the whole pair.
 */
const moveRight = ['warehouseBarcode:create', '修改文件'] as const;
const deleteRight = ['warehouseBarcode:delete', '删除'] as const;

export const modifyOne: CardAction = {
  label: '修改',
  faint: isSettleLocked,
  // The lock is tested first, so a locked record that also lacks a groupId shows the lock text.
  // The page is opened only when both tests are passed, since its address needs the groupId.
  run(_, record) {
    const { id, groupId, fileName } = record;
    if (isSettleLocked(record)) toast(settleLockedText);
    else if (!groupId) toast('物流单缺少所属文件，无法修改');
    else navigateTo(pageAddress('/pages/warehouse/inboundDetail', { groupId, groupName: fileName ?? '', source: 'modify', recordId: id }));
  },
};

export const showOrders: CardAction = {
  label: '查看订单',
  permission: 'warehouseBarcode:batchMatch',
  shown: isMatched,
  // While records are being selected, this button ticks the card instead of leading away from the
  // list and the selection.
  async run(page, record) {
    if (page.selecting.value) return page.toggle(record);
    const content = '是否跳转到订单列表，并按当前物流单号自动查询？';
    if (!(await ask({ title: '跳转订单', content, confirmText: '跳转' }))) return;
    // The number is handed over before the switch, because switchToTab is given nothing but the
    // path. With || an empty trafficOrderNo also falls back to the barcode.
    handOver('warehouseOrderFilter', { trafficOrderNo: record.trafficOrderNo || record.barcode || '' });
    switchToTab('/pages/tabbar/order');
  },
};

export const renumberOne: CardAction = {
  label: '改单号',
  // A matched record has no such button. An unmatched but locked one keeps it, and run answers
  // with the reason.
  shown: (record) => !isMatched(record),
  async run({ dialogs, settle }, record) {
    if (isSettleLocked(record)) return toast('已结算锁定的物流单不能改单号');
    // A dialog that gives back nothing truthy leaves the list as it is; otherwise only this
    // record's id is settled.
    if (await dialogs.open(() => import('./NumberDialog.vue'), { record })) settle(record.id);
  },
};

export const copyNumber: CardAction = { label: '复制', run: (_, { barcode }) => copyText(barcode ?? '', '已复制', 'none') };

/** A single one is named. */
function textOf({ list }: BarcodeList, ids: readonly Id[]): string {
  // Ids are compared as strings, so 7 finds a row with '7'. Two ids, or a single one whose row is
  // not loaded, give no record, and the text falls back to the count.
  const record = ids.length === 1 && list.rows.value.find(({ id }) => String(id) === String(ids[0]));
  return record ? `物流单 ${record.barcode}` : `选中的 ${ids.length} 条物流单`;
}

/**
 * Shared by the card and the toolbar below: one record comes as a list of one id, so question,
 * call and messages are the same for both.
 */
const deletion = useAction<[BarcodeList, readonly Id[]]>({
  permission: deleteRight,
  question: (page, ids) => ({
    title: '确认删除',
    content: `确认删除${textOf(page, ids)}？\n对应入库明细会一并删除，已匹配的到货记录会被清除并重算订单签收状态。\n删除后可在「已删除」里恢复。`,
    danger: true,
  }),
  call: (_, ids) => deleteBarcodes(ids),
  done: '删除成功',
  refused: '删除失败',
  failed: '删除失败',
  ...showsRemoval,
});

export const deleteOne: CardAction = {
  label: '删除',
  permission: deleteRight[0],
  danger: true,
  faint: isSettleLocked,
  run(page, record) {
    // The lock is tested here and not in the shared deletion, so deleteSelected does not pass
    // through this test.
    if (isSettleLocked(record)) toast('该物流单已生成结算单，不能删除');
    else void deletion.run(forRow(page, record.id), [record.id]);
  },
};

export const deleteSelected: BatchAction = {
  label: '删除',
  permission: deleteRight[0],
  danger: true,
  counted: true,
  run: forSelected(deleteRight, deletion.run),
};

async function openMove(page: BarcodeList, ids: readonly Id[], place: string): Promise<void> {
  // The right is asked for before the dialog is loaded. Whatever the dialog gives back goes on to
  // showOutcome.
  if (!requirePermission(moveRight)) return;
  showOutcome(page, await page.dialogs.open(() => import('./MoveDialog.vue'), { ids, place }));
}

export const moveOne = (page: BarcodeList, record: WarehouseRecord): Promise<void> => openMove(forRow(page, record.id), [record.id], pathOf(record));

/**
 * No right is given to forSelected, because openMove asks for it itself, as it does for moveOne.
 */
export const moveSelected: BatchAction = {
  label: '改文件',
  permission: moveRight[0],
  run: forSelected(undefined, (page: BarcodeList, ids) => openMove(page, ids, `已选 ${ids.length} 条`)),
};

const listExport = useQueuedExport({
  permission: 'warehouseBarcode:export',
  // A query wins over ids: the ids are sent only when the target has no query.
  call: ({ ids, query }: ListTarget<WarehouseRecord, object>) => exportBarcodes(query ?? { ids }),
});

export const exportTool: ListTool<BarcodeList> = {
  label: '导出',
  permission: 'warehouseBarcode:export',
  // A function, so that the state is read at each call; the bare value would stay what it was when
  // the module was loaded.
  busy: () => listExport.busy.value,
  busyText: '导出中…',
  run: withTarget(listExport.run),
};

export const deletedTool: ListTool<BarcodeList> = {
  label: '已删除',
  permission: deleteRight[0],
  run({ dialogs, refresh }) {
    // The dialog gets the list's refresh as `changed`, so the list can be brought up to date
    // without waiting for what the dialog gives back.
    if (requirePermission(deleteRight)) void dialogs.open(() => import('./DeletedDialog.vue'), { changed: refresh });
  },
};

export const statisticsTool: ListTool<BarcodeList> = {
  label: '统计',
  permission: 'warehouseBarcode:statistics',
  run: withQuery((query: object, { dialogs }: BarcodeList) => {
    if (requirePermission(['warehouseBarcode:statistics', '统计'])) void dialogs.open(() => import('./StatisticsDialog.vue'), { query });
  }),
};

export const openOrderNumbers = ({ dialogs }: BarcodeList, record: WarehouseRecord): Promise<unknown> =>
  dialogs.open(() => import('@/components/warehouse/OrderNumbersDialog.vue'), {
    title: '订单号',
    numbers: relatedOrderNumbers(record),
    waybill: record.barcode,
  });
