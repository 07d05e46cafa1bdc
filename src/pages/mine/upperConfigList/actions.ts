/** What can be done with upstream channels. */
import { deleteUpperConfig, deleteUpperConfigs, upperConfigApi, type UpperConfig } from '@/api/upper-config';
import type { Id } from '@/api/values';
import { askedChange, askToClear, formForSelected, forRow, openForm, withTarget, type BatchForm } from '@/components/batch/actions';
import type { BatchGroup } from '@/components/batch/SelectionBar.vue';
import type { ListTool } from '@/components/ListPage.vue';
import type { RecordAction } from '@/components/record/actions';
import type { ListTarget } from '@/components/useListPage';
import { useAction } from '@/composables/useAction';
import type { SavedRecord } from '@/composables/useDialogs';
import { useQueuedExport } from '@/composables/useQueuedExport';
import { requirePermission } from '@/utils/permissions';
import { apiGet, apiPost } from '@/utils/request';
import type { UpperConfigList } from './context';

const edit = 'upperConfig:edit';
const quickBind = 'upperConfig:quickBind';

async function openConfig({ dialogs, list, refresh }: UpperConfigList, config?: UpperConfig): Promise<void> {
  if (!requirePermission(edit)) return;
  const saved = (await dialogs.open(() => import('./UpperConfigDialog.vue'), { config })) as SavedRecord<UpperConfig>;
  if (!saved) return;
  // An edit writes the whole record, password included: the next one must not undo this one while the new list is on its way.
  if (config && saved !== 'lost') list.patch(config.id, saved);
  void refresh();
}

async function openQuickBind({ dialogs, refresh }: UpperConfigList): Promise<void> {
  if (!requirePermission(quickBind) || dialogs.isSaving()) return;
  if (await dialogs.open(() => import('./quick-bind/QuickBindDialog.vue'), {})) void refresh();
}

/** Of one channel, or of all. */
function openProducts({ dialogs, inheritTarget }: UpperConfigList, config?: UpperConfig): void {
  if (config || requirePermission(quickBind)) void dialogs.open(() => import('./products/UpperProductsDialog.vue'), { upperConfigId: config?.id, inheritTarget });
}

const exportConfigs = useQueuedExport({
  call: ({ ids, query }: ListTarget<UpperConfig, object>) =>
    apiGet(`${upperConfigApi}/exportXls`, query ?? { selections: ids.join(',') }),
});

export const tools: readonly ListTool<UpperConfigList>[] = [
  { label: '新增', permission: edit, kind: 'primary', run: (page) => openConfig(page) },
  { label: '快速绑定', permission: quickBind, run: openQuickBind },
  { label: '搜索渠道产品', permission: quickBind, run: (page) => openProducts(page) },
  { label: '导出', run: withTarget(exportConfigs.run) },
];

type SortForm = BatchForm<{ sortOrder: string }>;
/** Nothing typed takes the place in the order away. */
export const sortOrderOf = (typed: string): number | null => (typed.trim() ? Number(typed) : null);
const sortForm = (title: string, start: string, send: SortForm['send'], counted?: SortForm['counted']): SortForm => ({
  title,
  counted,
  permission: edit,
  note: '有值优先按升序，留空表示不设置排序',
  rows: [{ key: 'sortOrder', label: '排序', kind: 'whole', placeholder: '留空清空排序' }],
  start: () => ({ sortOrder: start }),
  send,
  done: '保存成功',
  refused: '保存失败',
  failed: '保存失败',
  submitText: '保存',
});

function sort(page: UpperConfigList, { id, upperName, sortOrder }: UpperConfig): void {
  const send = ([one]: readonly Id[], values: { sortOrder: string }) => apiPost(`${upperConfigApi}/updateSort`, { id: one, sortOrder: sortOrderOf(values.sortOrder) });
  if (requirePermission(edit)) void openForm(forRow(page, id), [id], sortForm('修改排序', String(sortOrder ?? ''), send, () => upperName || '-'));
}

const remove = useAction({
  subject: (_, { upperName }) => upperName,
  permission: edit,
  question: (_: UpperConfigList, { upperName }: UpperConfig) => ({ title: '确认删除', content: `确定删除 ${upperName || '该配置'} 吗？`, danger: true }),
  call: (_: UpperConfigList, { id }: UpperConfig) => deleteUpperConfig(id),
  done: '已删除',
  refused: '删除失败',
  failed: '删除失败',
  after: (_, { selection }, { id }) => selection.drop(id),
  refresh: ({ settle }, { id }) => settle(id),
});

export const cardActions: readonly RecordAction<UpperConfigList, UpperConfig>[] = [
  { label: '编辑', permission: edit, run: openConfig },
  { label: '排序', permission: edit, run: sort },
  { label: '继承产品', shown: ({ hasMarnex }) => Boolean(hasMarnex), run: openProducts },
  { label: '删除', permission: edit, danger: true, run: remove.run },
];

export const batchGroups: readonly BatchGroup<UpperConfigList>[] = [
  {
    title: '排序',
    entries: [
      {
        label: '批量排序',
        permissions: [edit],
        run: formForSelected({
          ...sortForm('批量设置排序', '', (ids, { sortOrder }) => apiPost(`${upperConfigApi}/batchUpdateSort`, { ids, sortOrder: sortOrderOf(sortOrder) })),
          question: ({ sortOrder }, count) => (sortOrder.trim() ? undefined : askToClear('排序', `未填写排序，提交后将清空所选 ${count} 条配置的排序`)),
        }),
      },
    ],
  },
  {
    title: '删除',
    danger: true,
    entries: [
      {
        label: '批量删除',
        permissions: [edit],
        run: askedChange({
          permission: edit,
          question: (ids) => ({ title: '批量删除', content: `确定删除选中的 ${ids.length} 条配置吗？`, danger: true }),
          call: deleteUpperConfigs,
          done: '已删除',
          doneByServer: false,
          refused: '删除失败',
        }),
      },
    ],
  },
];
