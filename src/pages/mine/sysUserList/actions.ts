/** What can be done with the accounts of the back office. */
import type { Id } from '@/api/values';
import { askedChange, forSelected, withQuery } from '@/components/batch/actions';
import type { BatchGroup } from '@/components/batch/SelectionBar.vue';
import type { ListTool } from '@/components/ListPage.vue';
import type { RecordAction } from '@/components/record/actions';
import { useAction } from '@/composables/useAction';
import type { SavedRecord } from '@/composables/useDialogs';
import type { Question } from '@/platform/notices';
import { exportSheet } from '@/utils/files/download';
import { deleteSysUser, deleteSysUsers, nameOf, setSysUsersStatus, sysUserApi, type SysUser } from './calls';
import type { SysUserList } from './context';

/**
 * Without `user` the form creates an account; with one it edits, and only if requireKnown lets the
 * id pass. A falsy result of the dialog leaves the list as it is. On 'lost' the id goes to doubt
 * and nothing is patched or refreshed from here; a new account has no id to name, so doubt gets an
 * empty array.
 */
async function openForm({ dialogs, list, options, doubt, requireKnown, refresh }: SysUserList, user?: SysUser): Promise<void> {
  if (user && !requireKnown(user.id)) return;
  const saved = (await dialogs.open(() => import('./SysUserDialog.vue'), { user, options })) as SavedRecord<SysUser>;
  if (!saved) return;
  if (saved === 'lost') return doubt(user ? [user.id] : []);
  // An edit writes the whole record: the next one must not undo this one while the new list is on its way.
  if (user) list.patch(user.id, saved);
  void refresh();
}

/**
 * The sheet is asked for with the query that withQuery hands in; neither the loaded rows nor the
 * selection play a part.
 */
const exportSysUsers = withQuery<SysUserList, object>((query) =>
  exportSheet({ title: '导出用户', content: '将导出符合条件的后台用户数据（Excel）' }, { path: `${sysUserApi}/exportXls`, name: '后台用户.xls', query }),
);

export const tools: readonly ListTool<SysUserList>[] = [
  { label: '添加用户', kind: 'primary', run: (page) => openForm(page) },
  { label: '导出', run: exportSysUsers },
  {
    label: '导入',
    // The list is loaded again only if the dialog resolves to something truthy; one that ends with
    // nothing costs no request.
    run: async ({ dialogs, refresh }) => {
      if (await dialogs.open(() => import('./SysUserImportDialog.vue'), {})) void refresh();
    },
  },
  {
    label: '回收站',
    run: async ({ dialogs, refresh }) => {
      if (await dialogs.open(() => import('./RecycleBinDialog.vue'), {})) void refresh();
    },
  },
  { label: '批量操作', shown: ({ selection }) => !selection.active.value, run: ({ selection }) => selection.start() },
];

type Status = 1 | 2;
/**
 * Keyed by the status that is to be set, not by the one the account has: verbs[2] is the word for
 * turning a normal account into a frozen one.
 */
const verbs = { 1: '解冻', 2: '冻结' };

/**
 * One shape for a single account and for a batch. The caller words the question, as one names the
 * account and the other counts.
 */
interface StatusChange {
  readonly ids: readonly Id[];
  readonly status: Status;
  readonly question: Question;
  /** Of a single one. */
  readonly subject?: string;
}

/**
 * Both the toggle of a card and the two batch entries run through this, so the check for the admin
 * and the patching of the list hold for either way.
 */
const setStatus = useAction({
  check({ list }, { ids }) {
    // Ids become text on both sides of the comparison, so 7 and '7' are the same account.
    const texts = new Set(ids.map(String));
    // The ids carry no names, so these are taken from the rows of the list. One admin among the
    // ids stops the whole change, not just his part of it.
    const hasAdmin = list.rows.value.some(({ id, username }) => username === 'admin' && texts.has(String(id)));
    return hasAdmin ? '管理员账号不允许此操作' : undefined;
  },
  subject: (_, { subject }) => subject,
  question: (_, { question }) => question,
  call: (_: SysUserList, { ids, status }: StatusChange) => setSysUsersStatus(ids, status),
  done: '操作成功',
  doneByServer: true,
  lost: ({ doubt }, { ids }) => doubt(ids),
  // Rows are patched before settle gets the ids. The old status_dictText is emptied because it
  // would still name the former status.
  after(_, { list, selection, settle }, { ids, status }) {
    // As with an edit: an account frozen just now must not thaw with the next one.
    for (const id of ids) list.patch(id, { status, status_dictText: '' });
    selection.end();
    settle(...ids);
  },
});

/**
 * Compared as text, since the status may be a number or a string: 1 and '1' give 2, while 2, '2'
 * and a missing status give 1.
 */
const nextStatus = ({ status }: SysUser): Status => (String(status) === '1' ? 2 : 1);

function toggleSysUserFrozen(page: SysUserList, user: SysUser): Promise<boolean> {
  const status = nextStatus(user);
  const question = { title: '确认操作', content: `确定${verbs[status]}账号「${user.username}」？` };
  return setStatus.run(page, { ids: [user.id], status, question, subject: nameOf(user) });
}

/**
 * Only the id goes to the server. Afterwards settle gets the same id; unlike a change of status,
 * nothing is patched in the list here.
 */
const remove = useAction({
  subject: (_, user) => nameOf(user),
  question: (_, { username }) => ({ title: '确认删除', content: `确定删除账号「${username}」？（删除后进入回收站，可还原）`, danger: true }),
  call: (_: SysUserList, { id }: SysUser) => deleteSysUser(id),
  done: '删除成功',
  doneByServer: true,
  refused: '删除失败',
  refresh: ({ settle }, { id }) => settle(id),
});

export const cardActions: readonly RecordAction<SysUserList, SysUser>[] = [
  { label: '编辑', run: openForm },
  { label: '重置密码', run: ({ dialogs }, { username = '' }) => dialogs.open(() => import('./PasswordResetDialog.vue'), { username }) },
  { label: (user) => verbs[nextStatus(user)], run: toggleSysUserFrozen },
  { label: '删除', danger: true, run: remove.run },
];

/**
 * The status is fixed when batchGroups is built, the ids come in when the entry is run. There is
 * no subject, as the question counts instead: three ids make it ask about 3 个账号.
 */
const freezeSysUsers = (status: Status) =>
  forSelected<SysUserList>(undefined, (page, ids) =>
    setStatus.run(page, { ids, status, question: { title: '批量操作', content: `确定${verbs[status]}选中的 ${ids.length} 个账号？` } }),
  );

export const batchGroups: readonly BatchGroup<SysUserList>[] = [
  {
    title: '账号状态',
    entries: [
      { label: '批量冻结', run: freezeSysUsers(2) },
      { label: '批量解冻', run: freezeSysUsers(1) },
    ],
  },
  {
    title: '删除',
    danger: true,
    entries: [
      {
        label: '批量删除',
        run: askedChange<SysUserList>({
          question: (ids) => ({ title: '批量删除', content: `确定删除选中的 ${ids.length} 个账号？（删除后进入回收站，可还原）`, danger: true }),
          call: deleteSysUsers,
          done: '删除成功',
          refused: '删除失败',
        }),
      },
    ],
  },
];
