/** What of the selected customers is changed in a small form. */
import { customerUserApi } from '@/api/customer-user';
import { forSelected, openForm, type BatchForm } from '@/components/batch/actions';
import type { BatchEntry } from '@/components/batch/SelectionBar.vue';
import { personControl, type CustomerOptions, type PersonField } from '@/components/customer/options';
import type { OptionSource } from '@/composables/useOptions';
import { hasPermission } from '@/utils/permissions';
import { apiPost } from '@/utils/request';
import type { CustomerList } from './context';
import { columnRight, manageCustomers } from './rights';

/**
 * Spread into both kinds of form below, so that they ask for the same right and report in the same
 * words.
 */
const texts = { permission: manageCustomers, done: '修改成功', doneByServer: false, refused: '修改失败', failed: '请求失败' } as const;

interface TypeChange {
  roleId: string;
  hasUpdateOrder: boolean;
}

/**
 * The roles come from the page's options, which is why the form is a function of them and not a
 * constant.
 */
const typeForm = ({ roles }: CustomerOptions): BatchForm<TypeChange> => ({
  ...texts,
  title: '批量修改用户类型',
  rows: [
    { key: 'roleId', label: '用户类型', kind: 'select', options: roles, required: '请选择用户类型' },
    { key: 'hasUpdateOrder', label: '同步修改历史订单', kind: 'switch' },
  ],
  // A function, so each call gives a new object and no choice is carried over from an earlier
  // form.
  start: () => ({ roleId: '', hasUpdateOrder: false }),
  // Ids go as one string and the switch as a number: ids 7 and 8 with the switch on give ids "7,8"
  // and hasUpdateOrder 1.
  send: (ids, { roleId, hasUpdateOrder }) => apiPost(`${customerUserApi}/updateUserType`, { ids: ids.join(','), roleId, hasUpdateOrder: Number(hasUpdateOrder) }),
});

export const typeEntry: BatchEntry<CustomerList> = {
  label: '修改用户类型',
  run: forSelected(manageCustomers, (page, ids) => openForm(page, ids, typeForm(page.options))),
};

/**
 * One entry that sets one column. `name` goes to the server while `column` decides on the right to
 * see it, and the two needn't resemble each other: belong_employee_id goes with employeeName.
 */
interface BatchField {
  readonly label: string;
  /** Column of the server's table: nothing but these is ever written that way. */
  readonly name: string;
  /** The column that has to be visible. */
  readonly column: string;
  /**
   * A function, because the options belong to a page and don't exist yet when the entries are set
   * up.
   */
  readonly control: (options: CustomerOptions) => { readonly kind: 'select' | 'search'; readonly options: OptionSource };
}

/**
 * Whatever the field, the answer is kept under the one key `value`; the control adds what kind of
 * input it is and its options.
 */
const fieldForm = ({ label, name, control }: BatchField, options: CustomerOptions): BatchForm<{ value: string }> => ({
  ...texts,
  title: `批量修改${label}`,
  rows: [{ key: 'value', label, ...control(options), check: ({ value }) => (value ? undefined : '请输入或选择值') }],
  // The check above answers this empty start with its message, while "0" passes, being a string
  // that isn't empty.
  start: () => ({ value: '' }),
  // Here the ids go as an array, not joined as for the type.
  send: (ids, { value }) => apiPost(`${customerUserApi}/batchUpdateField`, { ids, fieldName: name, fieldValue: value }),
});

/**
 * Two rights are involved: the entry names that of the column, and forSelected gets the one to
 * manage customers.
 */
const entryOf = (field: BatchField): BatchEntry<CustomerList> => ({
  label: `修改${field.label}`,
  permissions: [columnRight(field.column)],
  run: forSelected(manageCustomers, (page, ids) => openForm(page, ids, fieldForm(field, page.options))),
});

/**
 * `as const` keeps the kind as the literal 'select'; widened to string it would no longer fit
 * BatchField.
 */
const among = (name: 'taxPayerTypes' | 'channelSources' | 'invoicing') => (options: CustomerOptions) => ({ kind: 'select', options: options[name] }) as const;
const person = (field: PersonField) => (options: CustomerOptions) => personControl(options, field);
/** As in the customer's own form: accounts of type 6 choose among people of theirs. */
const channelBoss = (options: CustomerOptions) =>
  personControl(hasPermission('user:belongChannelBossId') ? options : { ...options, channelBosses: options.channelBossesOfType6 }, 'belongChannelBossId');

/**
 * The controls run when a form is opened, so channelBoss asks for its right then. It replaces the
 * list of bosses in a copy, which leaves the page's options untouched for the filter and the other
 * forms.
 */
export const fieldEntries = {
  profile: [
    { label: '纳税类型', name: 'tax_payer_type', column: 'taxPayerType_dictText', control: among('taxPayerTypes') },
    { label: '渠道来源', name: 'channel_source', column: 'channelSource_dictText', control: among('channelSources') },
    { label: '是否开票', name: 'has_support_invoice', column: 'hasSupportInvoice_dictText', control: among('invoicing') },
  ].map(entryOf),
  relation: [
    { label: '渠道总', name: 'belong_channel_boss_id', column: 'belongChannelBossId_dictText', control: channelBoss },
    { label: '员工', name: 'belong_employee_id', column: 'employeeName', control: person('belongEmployeeId') },
    { label: '介绍人', name: 'introducer_id', column: 'introducerId_dictText', control: person('introducerId') },
  ].map(entryOf),
};
