/** What can be done with departments: above the list, on a card, for the selected ones. */
import { deleteDepart, deleteDeparts, departApi, type SysDepart } from '@/api/departments';
import { askedChange, withQuery } from '@/components/batch/actions';
import type { ListTool } from '@/components/ListPage.vue';
import type { RecordAction } from '@/components/record/actions';
import { useAction } from '@/composables/useAction';
import type { SavedRecord } from '@/composables/useDialogs';
import { showOverlay } from '@/platform/notices';
import { exportSheet } from '@/utils/files/download';
import { apiPost, type ResponseEnvelope } from '@/utils/request';
import type { DepartList } from './context';

/**
 * Turns taps on the department list into dialogs, a download and server calls, each working on the
 * DepartList page object it is handed. Adding and importing reload the list only when their dialog
 * gives back something truthy. Editing and renewing share one path, which puts the saved fields on
 * the card first and then reloads. The calculation and the deletions hand their question, call and
 * texts to shared helpers.
 */
async function add({ dialogs, refresh }: DepartList): Promise<void> {
  if (await dialogs.open(() => import('./DepartDialog.vue'), {})) void refresh();
}

/** A card shows at once what was saved: the next dialog starts from it, though the list may not have come anew. */
async function change(
  { dialogs, list, doubt, requireKnown, refresh }: DepartList,
  { id }: SysDepart,
  open: () => Promise<unknown>,
): Promise<void> {
  // Both checks come before open(), so a refusal leaves no dialog behind and no import started.
  if (dialogs.isSaving() || !requireKnown(id)) return;
  // Three outcomes are told apart here: a falsy one leaves the list alone, 'lost' puts the id in
  // doubt, and a record is patched in. The test for 'lost' has to precede the patch, or that
  // string would be passed to it as a record.
  const saved = (await open()) as SavedRecord<SysDepart>;
  if (!saved) return;
  if (saved === 'lost') return doubt([id]);
  list.patch(id, saved);
  void refresh();
}

const exportDeparts = withQuery<DepartList, object>((query) =>
  exportSheet({ title: '导出部门', content: '将导出符合条件的部门数据（Excel）' }, { path: `${departApi}/exportXls`, name: '部门.xls', query }),
);

/** The server walks through all its records meanwhile. */
async function calculate(): Promise<ResponseEnvelope<string>> {
  const hide = showOverlay('处理中...');
  const options = { loading: false, timeout: 300_000 };
  // Because hide hangs on finally, the overlay goes away after a rejection too, and the rejection
  // still reaches the caller.
  const reply = await apiPost<string>('/quenta/qntDepartFeature/updateDataCalTypeAndCalculate', {}, options).finally(hide);
  // On success the text is in result, so it is copied over message; a refused reply keeps the
  // message it came with.
  return reply.success ? { ...reply, message: reply.result } : reply;
}

const runDepartCalculation = useAction<[DepartList], string>({
  question: () => ({ title: '确认操作', content: '此操作将遍历所有data_cal_type为1的记录，将其改为2并执行计算。是否继续？' }),
  call: calculate,
  done: '操作成功',
  doneByServer: true,
  failed: '操作失败，请重试',
  after: (_, { refresh }) => void refresh(),
});

export const tools: readonly ListTool<DepartList>[] = [
  { label: '添加部门', kind: 'primary', run: add },
  { label: '导出', run: exportDeparts },
  {
    label: '导入',
    async run({ dialogs, refresh }) {
      if (await dialogs.open(() => import('./DepartImportDialog.vue'), {})) void refresh();
    },
  },
  { label: '批量删除', shown: ({ selection }) => !selection.active.value, run: ({ selection }) => selection.start() },
  { label: '批量更新计算类型', run: runDepartCalculation.run },
];

const remove = useAction({
  subject: (_, { departName }) => departName,
  // The default covers an absent name, so that the question shows 「」 and not the word undefined.
  question: (_, { departName = '' }) => ({ title: '确认删除', content: `确定删除部门「${departName}」以及子节点数据吗？`, danger: true }),
  call: (_: DepartList, { id }: SysDepart) => deleteDepart(id),
  done: '删除成功',
  refused: '删除失败',
  refresh: ({ settle }, { id }) => settle(id),
});

export const cardActions: readonly RecordAction<DepartList, SysDepart>[] = [
  {
    label: '编辑',
    // The dialog is passed as a function, so change() can run its checks before anything is
    // loaded.
    run: (page, depart) => change(page, depart, () => page.dialogs.open(() => import('./DepartDialog.vue'), { depart })),
  },
  {
    label: '续费',
    run: (page, depart) => change(page, depart, () => page.dialogs.open(() => import('./RenewalDialog.vue'), { depart })),
  },
  { label: '密钥管理', run: ({ dialogs }, depart) => dialogs.open(() => import('./keys/KeysDialog.vue'), { depart }) },
  // Beside a top-up that is under way the old quota would ask for another.
  { label: 'AI额度充值', run: ({ dialogs }, depart) => !dialogs.isSaving() && dialogs.open(() => import('./QuotaDialog.vue'), { depart }) },
  { label: '删除', danger: true, run: remove.run },
];

export const deleteSelectedDeparts = askedChange<DepartList>({
  question: ({ length }) => ({ title: '批量删除', content: `确定删除选中的 ${length} 个部门（含子节点数据）？`, danger: true }),
  call: deleteDeparts,
  done: '删除成功',
  doneByServer: false,
  refused: '删除失败',
});
