/** What of the selected customers is changed in a small form. */
import { customerUserApi } from '@/api/customer-user';
import { forSelected, openForm, type BatchForm } from '@/components/batch/actions';
import type { BatchEntry } from '@/components/batch/SelectionBar.vue';
import type { CustomerOptions } from '@/components/customer/options';
import { apiPost } from '@/utils/request';
import type { CustomerList } from './context';
import { columnRight, manageCustomers } from './rights';

const texts = { permission: manageCustomers, done: '修改成功', doneByServer: false, refused: '修改失败', failed: '请求失败' } as const;

interface TypeChange {
  roleId: string;
  hasUpdateOrder: boolean;
}

const typeForm = ({ roles }: CustomerOptions): BatchForm<TypeChange> => ({
  ...texts,
  title: '批量修改用户类型',
  rows: [
    { key: 'roleId', label: '用户类型', kind: 'select', options: roles, required: '请选择用户类型' },
    { key: 'hasUpdateOrder', label: '同步修改历史订单', kind: 'switch' },
  ],
  start: () => ({ roleId: '', hasUpdateOrder: false }),
  send: (ids, { roleId, hasUpdateOrder }) => apiPost(`${customerUserApi}/updateUserType`, { ids: ids.join(','), roleId, hasUpdateOrder: Number(hasUpdateOrder) }),
});

export const typeEntry: BatchEntry<CustomerList> = {
  label: '修改用户类型',
  run: forSelected(manageCustomers, (page, ids) => openForm(page, ids, typeForm(page.options))),
};

interface BatchField {
  readonly menu: string;
  readonly label: string;
  /** Column of the server's table: nothing but these is ever written that way. */
  readonly name: string;
  /** The column that has to be visible. */
  readonly column: string;
  /** Chosen from these; else typed. */
  readonly options?: 'taxPayerTypes' | 'channelSources' | 'invoicing';
}

function fieldForm({ label, name, options }: BatchField, sources: CustomerOptions): BatchForm<{ value: string }> {
  const source = options && sources[options];
  const row = { key: 'value', label, check: ({ value }: { value: string }) => (value ? undefined : '请输入或选择值') } as const;
  return {
    ...texts,
    title: `批量修改${label}`,
    rows: [source ? { ...row, kind: 'select', options: source } : { ...row, placeholder: `请输入${label}` }],
    start: () => ({ value: '' }),
    send: (ids, { value }) => apiPost(`${customerUserApi}/batchUpdateField`, { ids, fieldName: name, fieldValue: value }),
  };
}

const entryOf = (field: BatchField): BatchEntry<CustomerList> => ({
  label: field.menu,
  permissions: [columnRight(field.column)],
  run: forSelected(manageCustomers, (page, ids) => openForm(page, ids, fieldForm(field, page.options))),
});

export const fieldEntries = {
  profile: [
    { menu: '修改纳税类型', label: '纳税类型', name: 'tax_payer_type', column: 'taxPayerType_dictText', options: 'taxPayerTypes' },
    { menu: '修改渠道来源', label: '渠道来源', name: 'channel_source', column: 'channelSource_dictText', options: 'channelSources' },
    { menu: '修改是否开票', label: '是否开票', name: 'has_support_invoice', column: 'hasSupportInvoice_dictText', options: 'invoicing' },
  ].map((field) => entryOf(field as BatchField)),
  relation: [
    { menu: '修改渠道总', label: '渠道总ID', name: 'belong_channel_boss_id', column: 'belongChannelBossId_dictText' },
    { menu: '修改员工', label: '员工ID', name: 'belong_employee_id', column: 'employeeName' },
    { menu: '修改介绍人', label: '介绍人ID', name: 'introducer_id', column: 'introducerId_dictText' },
  ].map(entryOf),
};
