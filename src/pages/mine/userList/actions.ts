/** What can be done with customers: above the list, on a card, for the selected ones. */
import { customerUserApi, type CustomerUser } from '@/api/customer-user';
import type { Id } from '@/api/values';
import { askedChange, withWholeResult, type AskedChange } from '@/components/batch/actions';
import type { BatchGroup } from '@/components/batch/SelectionBar.vue';
import type { ListTool } from '@/components/ListPage.vue';
import type { RecordAction } from '@/components/record/actions';
import { useAction, type ActionOptions } from '@/composables/useAction';
import { useQueuedExport } from '@/composables/useQueuedExport';
import { navigateTo } from '@/platform/pages';
import { parsePasted } from '@/utils/pasted';
import { apiDelete, apiGet, apiPost, inBackground } from '@/utils/request';
import { bankCards } from './bank-cards';
import { fieldEntries, typeEntry } from './batch-forms';
import type { CustomerList } from './context';
import { displayName } from './facts';
import { columnRight, manageCustomers } from './rights';

const mostAccounts = 2000;

/**
 * The dialog opens with the numbers last searched for. Its result is used only if there is one, so
 * a dialog that ends with nothing leaves the filter and the list as they are.
 */
async function searchAccounts(page: CustomerList): Promise<void> {
  const found = await page.dialogs.open(() => import('@/components/NumbersDialog.vue'), {
    title: '批量账号查询',
    noun: '账号',
    hint: `支持从 Excel 直接粘贴，多个账号可用换行、中英文逗号或加号分隔，最多 ${mostAccounts} 个。`,
    placeholder: '将多个账号复制粘贴到这里',
    submitText: '查询',
    numbers: page.line.keyword,
    // The pattern splits at a plus, at the Chinese and the English comma and at either character
    // of a line break. The count handed back is that of the parsed list, not of what was typed.
    parse(text) {
      const { list } = parsePasted(text, /[+，,\r\n]/);
      return { count: list.length, list };
    },
    limit: { most: mostAccounts, refusal: `最大只支持${mostAccounts}个账号` },
  });
  // The filter is written inside the callback, so that page.search decides when the new accounts
  // take effect.
  if (found) void page.search(() => (page.filter.values.account = found.numbers));
}

const exportCustomers = useQueuedExport({
  permission: 'qntuser:export',
  // Page number and size stand after the spread and so win over those in the query: a query with
  // pageNo 3 still goes out with pageNo 1.
  call: (query: object) => apiGet(`${customerUserApi}/exportXls`, { ...query, pageNo: 1, pageSize: 20 }),
  doneByServer: true,
  failed: '请求失败',
  delay: 0,
});

export const tools: readonly ListTool<CustomerList>[] = [
  { label: '新增', permission: 'qntuser:add', kind: 'primary', run: () => navigateTo('/pages/mine/userForm') },
  { label: '多账号', permission: columnRight('account'), run: searchAccounts },
  { label: '导出', permission: 'qntuser:export', busy: () => exportCustomers.busy.value, busyText: '导出中...', run: withWholeResult(exportCustomers.run) },
];

const stateWord = (state: 0 | 1): string => (state ? '启用' : '禁用');
/**
 * Each id is encoded by itself and joined afterwards, so the commas between them stay literal. Ids
 * 7 and 8 with state 0 give "?userIds=7,8&state=0"; no body is passed.
 */
const setState = (ids: readonly Id[], state: 0 | 1) => apiPost(`${customerUserApi}/updateUserState?userIds=${ids.map(encodeURIComponent).join(',')}&state=${state}`);
/**
 * Number() makes "1" and 1 count alike. Whatever else stands there, a missing state included,
 * counts as disabled and turns into 1.
 */
const otherState = ({ state }: CustomerUser): 0 | 1 => (Number(state) === 1 ? 0 : 1);

type CardChange = Pick<ActionOptions<[CustomerList, CustomerUser], unknown>, 'question' | 'call' | 'done' | 'refused'> & {
  readonly after: (page: CustomerList, customer: CustomerUser) => unknown;
};
/**
 * Takes `after` out of the change and passes the rest on to useAction, with the subject, the
 * permission and the handling of a lost customer that the changes on a card share. Only `run` is
 * handed out, ready to stand as an action.
 */
const cardChange = ({ after, ...change }: CardChange) =>
  useAction<[CustomerList, CustomerUser]>({
    ...change,
    subject: (_, customer) => displayName(customer),
    permission: manageCustomers,
    lost: (page, { id }) => page.settle(id),
    // The first argument is dropped, and so is what `after` returns: useAction can't wait for work
    // started there.
    after: (_, page, customer) => void after(page, customer),
  }).run;

export const toggleState = cardChange({
  question: (_, customer) => ({ title: '确认操作', content: `确定${stateWord(otherState(customer))}用户「${displayName(customer)}」？` }),
  call: (_, customer) => setState([customer.id], otherState(customer)),
  done: '操作成功',
  refused: '操作失败',
  // The new state is worked out before the patch. Should the patch write into this very record,
  // otherState would afterwards give the old state back.
  after({ list }, customer) {
    const state = otherState(customer);
    // Number and wording are separate fields of the row; patching one alone would leave them
    // contradicting each other.
    list.patch(customer.id, { state, state_dictText: stateWord(state) });
  },
});

/**
 * The keys are also what the server gets as bindType, so renaming one changes the request. `gone`
 * holds the fields of a row that are blank once the binding is dissolved.
 */
const bindings = {
  official: { name: '公众号', gone: { openId: '', wechatNickName: '' } },
  mini: { name: '小程序', gone: { miniOpenid: '' } },
} as const;

const unbindOf = (type: keyof typeof bindings) =>
  cardChange({
    question: (_, customer) => ({
      title: '确认解绑',
      content: [
        `确定解绑用户「${displayName(customer)}」的${bindings[type].name}微信？`,
        '1. 解绑后客户将无法自动登录微信H5/小程序',
        '2. 如需再次绑定，让客户到报单的“我的”页面重新绑定',
      ].join('\n'),
    }),
    call: (_, { id }) => apiPost(`${customerUserApi}/unbindWechat?userId=${encodeURIComponent(id)}&bindType=${type}`, {}),
    done: '解绑成功',
    refused: '解绑失败',
    // Blanks the fields of this one binding: after unbinding "mini", openId and wechatNickName
    // stay in the row.
    after: ({ list }, { id }) => list.patch(id, bindings[type].gone),
  });
export const unbind = { official: unbindOf('official'), mini: unbindOf('mini') };

/**
 * Goes to useAction directly, because it ends in `refresh`, which a CardChange has no place for.
 */
const remove = useAction({
  subject: (_, customer) => displayName(customer),
  permission: manageCustomers,
  // With ||, an empty account gives way to the display name as well, not just a missing one.
  question: (_, customer) => ({ title: '确认删除', content: `确定删除用户 ${customer.account || displayName(customer)}？`, danger: true }),
  call: (_: CustomerList, { id }: CustomerUser) => apiDelete(`${customerUserApi}/delete`, { id }),
  done: '删除成功',
  refused: '删除失败',
  // The id leaves the selection first, as a batch change would otherwise still send a customer who
  // is gone.
  refresh({ selection, settle }, { id }) {
    selection.drop(id);
    settle(id);
  },
});

/**
 * After a change of the cards just this customer's row is fetched again, in the background, so the
 * dialog isn't held up by it.
 */
export const openBankCards = ({ dialogs, list }: CustomerList, customer: CustomerUser): Promise<unknown> =>
  dialogs.open(() => import('@/components/EntriesDialog.vue'), {
    subtitle: displayName(customer),
    owner: { userId: customer.id },
    kind: bankCards,
    // The card tells how many there are.
    changed: () => void inBackground(() => list.refreshRow(customer.id, { id: customer.id })),
  });

export const cardActions: readonly RecordAction<CustomerList, CustomerUser>[] = [
  { label: '银行卡', permission: columnRight('bankCardNumber'), run: openBankCards },
  {
    label: '可见产品',
    permission: 'user:configAvailableProduct',
    run: ({ dialogs }, customer) => dialogs.open(() => import('./VisibleProductsDialog.vue'), { userId: customer.id, subtitle: displayName(customer) }),
  },
  { label: '重置密码', run: ({ dialogs }, customer) => dialogs.open(() => import('./PasswordDialog.vue'), { userId: customer.id, subtitle: displayName(customer) }) },
  { label: '删除', danger: true, run: remove.run },
];

/**
 * The type of `change` leaves out permission and doneByServer, so they are set here for the batch
 * changes built on this.
 */
const batchChange = (change: Pick<AskedChange<CustomerList>, 'question' | 'call' | 'done' | 'refused'>) =>
  askedChange<CustomerList>({ permission: manageCustomers, doneByServer: false, ...change });

/**
 * The target is fixed, unlike in toggleState: of three selected customers, one of them already
 * enabled, setStates(1) sends state 1 for all three.
 */
const setStates = (state: 0 | 1) =>
  batchChange({
    question: (ids) => ({ title: '确认操作', content: `确定${stateWord(state)}选中的 ${ids.length} 个用户？` }),
    call: (ids) => setState(ids, state),
    done: '操作成功',
    refused: '操作失败',
  });

const removeSelected = batchChange({
  question: (ids) => ({ title: '确认删除', content: `确定删除选中的 ${ids.length} 个用户？`, danger: true }),
  // One request for the whole selection: ids 7 and 8 go as "7,8".
  call: (ids) => apiDelete(`${customerUserApi}/deleteBatch`, { ids: ids.join(',') }),
  done: '删除成功',
  refused: '删除失败',
});

export const batchGroups: readonly BatchGroup<CustomerList>[] = [
  { title: '类型与资料', entries: [typeEntry, ...fieldEntries.profile] },
  { title: '归属关系', entries: fieldEntries.relation },
  {
    title: '账号状态',
    entries: [
      { label: '批量启用', run: setStates(1) },
      { label: '批量禁用', run: setStates(0) },
    ],
  },
  { title: '危险操作', danger: true, entries: [{ label: '批量删除', run: removeSelected }] },
];
