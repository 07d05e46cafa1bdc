/*
 * Supplies the buttons of the employee list, those above it and those on the cards, with what they
 * run. Adding, editing and the password reset ask refusal() themselves and hand over to a dialog
 * that is loaded when it opens. Freezing, unfreezing, deleting and restoring are built by
 * employeeChange, which asks refusal() for them and lets one run at a time through the busy flags
 * in `changes`. What a change did reaches the list through the page's own patch, settle, doubt and
 * refresh.
 */
import type { ListTool } from '@/components/ListPage.vue';
import type { RecordAction } from '@/components/record/actions';
import { useAction, type ActionOptions } from '@/composables/useAction';
import type { SavedRecord } from '@/composables/useDialogs';
import { toast } from '@/platform/notices';
import { currentRecord } from '@/utils/current-record';
import type { EmployeeList } from './context';
import { canResetEmployeePassword, deleteEmployee, getEmployee, refusal, restoreEmployee, saveEmployee, type Employee } from './employees';

/**
 * Adds when no employee is given, else edits that one. The dialog answers in three ways: nothing,
 * and the list stays as it is; 'lost', and the id goes to doubt, or an empty array for a new
 * employee, whose id is not known here; or the saved record, which is patched into the card before
 * the list is fetched again.
 */
async function openEmployee({ dialogs, list, roles, doubt, requireKnown, refresh }: EmployeeList, employee?: Employee): Promise<void> {
  const refused = refusal();
  if (refused) return toast(refused);
  if (employee && !requireKnown(employee.id)) return;
  const saved = (await dialogs.open(() => import('./EmployeeDialog.vue'), { employee, roles })) as SavedRecord<Employee>;
  if (!saved) return;
  if (saved === 'lost') return doubt(employee ? [employee.id] : []);
  // Freezing writes the roles that the card holds: those of now, also while the new list is on its way.
  if (employee) list.patch(employee.id, saved);
  // A new employee has no card to patch, so this is what brings the row in.
  void refresh();
}

function openReset({ dialogs }: EmployeeList, employee: Employee): void {
  const refused = refusal();
  if (refused) toast(refused);
  else void dialogs.open(() => import('./ResetDialog.vue'), { employee });
}

export const tools: readonly ListTool<EmployeeList>[] = [
  { label: '+ 新增员工', kind: 'primary', shown: ({ deleted }) => !deleted.value, run: (page) => openEmployee(page) },
  { label: '已删除', shown: ({ deleted }) => !deleted.value, run: ({ switchList }) => switchList() },
  { label: '返回员工列表', shown: ({ deleted }) => deleted.value, run: ({ switchList }) => switchList() },
];

const nameOf = ({ realname, account }: Employee): string => realname || account || '-';

type Change = Omit<ActionOptions<[EmployeeList, Employee], unknown>, 'doneByServer' | 'doneIcon'>;

/**
 * One busy flag for each call of employeeChange, pushed while the module loads. The check reads
 * the array when a button is pressed, so it also sees the flags of changes that were built later.
 */
const changes: ReturnType<typeof useAction>['busy'][] = [];

/** What a card's button does at once. One at a time, whichever card it is on; the server's own words come first. */
function employeeChange({ check, ...options }: Change) {
  const { busy, run } = useAction<[EmployeeList, Employee]>({
    subject: (_, employee) => nameOf(employee),
    // `??` moves on only from undefined or null: the missing permission is told first, then a
    // running change gives '' and the action's own check is not asked. Without the look at
    // `changes`, a second card could start a change while the first still waits.
    check: (page, employee) => refusal() ?? (changes.some(({ value }) => value) ? '' : check?.(page, employee)),
    doneByServer: true,
    doneIcon: 'none',
    ...options,
  });
  changes.push(busy);
  return run;
}

/**
 * The status may be a number or its text, so 1 and '1' both count. A missing one becomes NaN and
 * counts as not normal.
 */
const isNormal = ({ status }: Employee): boolean => Number(status) === 1;

/**
 * `from` is what isNormal must say for the button to show, `status` is what gets written. A card
 * with status 1 offers 冻结 and writes 2; one with status 2 offers 解冻 and writes 1. The two never
 * show together.
 */
const statusActions = [
  { verb: '冻结', from: true, status: 2, content: '冻结后该员工将无法登录，可随时解冻。' },
  { verb: '解冻', from: false, status: 1, content: '解冻后该员工可以重新登录。' },
].map(({ verb, from, status, content }): RecordAction<EmployeeList, Employee> => {
  const run = employeeChange({
    check: ({ requireKnown }, { id }) => (requireKnown(id) ? undefined : ''),
    question: (_, employee) => ({ title: `确认${verb}员工「${nameOf(employee)}」？`, content }),
    async call(_, employee) {
      // The save carries name and roles besides the status, so they are read again here: the
      // card's own could be old and would overwrite a newer edit.
      const { id, realname, roleIds } = await currentRecord(() => getEmployee(employee));
      return saveEmployee({ id, realname, status, roleIds });
    },
    done: `${verb}成功`,
    refused: `${verb}失败`,
    failed: `${verb}失败`,
    lost: ({ doubt }, { id }) => doubt([id]),
    after(_, { list, settle }, { id }) {
      // The next change starts from the card, also when the list does not come again.
      list.patch(id, { status });
      settle(id);
    },
  });
  return { label: verb, shown: (employee, { deleted }) => !deleted.value && isNormal(employee) === from, run };
});

const remove = employeeChange({
  question: (_, employee) => ({
    title: `确认删除员工「${nameOf(employee)}」？`,
    content: '删除后可在「已删除」列表中恢复；删除期间该员工无法登录。',
    confirmText: '确认删除',
    danger: true,
  }),
  call: (_, { id }) => deleteEmployee(id),
  done: '已删除',
  refused: '删除失败',
  failed: '删除失败',
  refresh: ({ settle }, { id }) => settle(id),
});

const restore = employeeChange({
  call: (_, { id }) => restoreEmployee(id),
  done: '恢复成功',
  refused: '恢复失败',
  failed: '恢复失败',
  refresh: ({ settle }, { id }) => settle(id),
});

/**
 * The deleted list offers 恢复 alone, since the other entries ask for `!deleted.value`. The reset
 * also needs its own permission or the main account.
 */
export const cardActions: readonly RecordAction<EmployeeList, Employee>[] = [
  { label: '恢复', shown: (_, { deleted }) => deleted.value, run: restore },
  { label: '编辑', shown: (_, { deleted }) => !deleted.value, run: openEmployee },
  { label: '重置密码', shown: (_, { deleted }) => !deleted.value && canResetEmployeePassword(), run: openReset },
  ...statusActions,
  { label: '删除', danger: true, shown: (_, { deleted }) => !deleted.value, run: remove },
];
