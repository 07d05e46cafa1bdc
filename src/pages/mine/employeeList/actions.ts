import type { ListTool } from '@/components/ListPage.vue';
import type { RecordAction } from '@/components/record/actions';
import { useAction } from '@/composables/useAction';
import { toast } from '@/platform/notices';
import type { EmployeeList } from './context';
import { canResetEmployeePassword, deleteEmployee, refusal, restoreEmployee, saveEmployee, type Employee } from './employees';

async function openEmployee({ dialogs, list, roles }: EmployeeList, employee?: Employee): Promise<void> {
  const refused = refusal();
  if (refused) return toast(refused);
  if (await dialogs.open(() => import('./EmployeeDialog.vue'), { employee, roles })) void list.reload();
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

const isNormal = ({ status }: Employee): boolean => Number(status) === 1;

/** The server's own words come first. */
const told = { check: refusal, doneByServer: true, doneIcon: 'none' } as const;

const statusActions = [
  { verb: '冻结', from: true, status: 2, content: '冻结后该员工将无法登录，可随时解冻。' },
  { verb: '解冻', from: false, status: 1, content: '解冻后该员工可以重新登录。' },
].map(({ verb, from, status, content }): RecordAction<EmployeeList, Employee> => {
  const { run } = useAction<[EmployeeList, Employee]>({
    ...told,
    question: () => ({ title: `确认${verb}该员工？`, content }),
    call: (_, { id, realname, roleIds }) => saveEmployee({ id, realname, status, roleIds }),
    done: `${verb}成功`,
    refused: `${verb}失败`,
    failed: `${verb}失败`,
    after(_, { list }, { id }) {
      // The next change starts from the card, also when the list does not come again.
      list.patch(id, { status });
      void list.reload();
    },
  });
  return { label: verb, shown: (employee, { deleted }) => !deleted.value && isNormal(employee) === from, run };
});

const remove = useAction<[EmployeeList, Employee]>({
  ...told,
  question: () => ({
    title: '确认删除该员工？',
    content: '删除后可在「已删除」列表中恢复；删除期间该员工无法登录。',
    confirmText: '确认删除',
    danger: true,
  }),
  call: (_, { id }) => deleteEmployee(id),
  done: '已删除',
  refused: '删除失败',
  failed: '删除失败',
  after: (_, { list }) => void list.reload(),
});

const restore = useAction<[EmployeeList, Employee]>({
  ...told,
  call: (_, { id }) => restoreEmployee(id),
  done: '恢复成功',
  refused: '恢复失败',
  failed: '恢复失败',
  after: (_, { list }) => void list.reload(),
});

export const cardActions: readonly RecordAction<EmployeeList, Employee>[] = [
  { label: '恢复', shown: (_, { deleted }) => deleted.value, run: restore.run },
  { label: '编辑', shown: (_, { deleted }) => !deleted.value, run: openEmployee },
  { label: '重置密码', shown: (_, { deleted }) => !deleted.value && canResetEmployeePassword(), run: openReset },
  ...statusActions,
  { label: '删除', danger: true, shown: (_, { deleted }) => !deleted.value, run: remove.run },
];
