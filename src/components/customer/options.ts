/** What the list, the batch dialogs and the form of customers offer, each asked for when it is first needed. */
import { listRoles, type CustomerRole } from '@/api/customer-role';
import { useOptions, type OptionSource } from '@/composables/useOptions';
import { employeeDictCode, loadDictOptions, sysUserDictCode, type SelectOption } from '@/utils/dict';
import { recordsOf } from '@/utils/records';
import { succeeded } from '@/utils/request';
import { getUserInfo } from '@/utils/session';

export interface RoleOption extends SelectOption {
  /** Kept beside the role in a customer's record. */
  readonly userType: CustomerRole['userType'];
}

export function createCustomerOptions() {
  const dictionary = (code: string): OptionSource => useOptions(() => loadDictOptions(code, { cached: true }));
  return {
    roles: useOptions<RoleOption>(async () =>
      recordsOf(succeeded(await listRoles({ pageSize: 500 }))).map(({ id, roleName, name, userType }) => ({
        label: roleName || name || String(id ?? ''),
        value: String(id ?? ''),
        userType,
      })),
    ),
    taxPayerTypes: dictionary('tax_payer_type'),
    bankCardStatuses: dictionary('bank_card_add_status'),
    channelSources: dictionary('channel_source'),
    invoicing: dictionary('has_support_invoice'),
    states: dictionary('user_state'),
    /** Nobody assists themselves. */
    assistants: useOptions(async () => {
      const own = String(getUserInfo()?.id ?? '');
      return (await loadDictOptions(sysUserDictCode)).filter(({ value }) => value !== own);
    }),
    employees: dictionary(employeeDictCode),
    /** Introducers are chosen from the same people. */
    channelBosses: dictionary('all_channel_boss'),
    channelBossesOfType6: dictionary('all_employee_6'),
  };
}

export type CustomerOptions = ReturnType<typeof createCustomerOptions>;

export type PersonField = 'kefuSystemUserId' | 'belongEmployeeId' | 'belongChannelBossId' | 'introducerId';

/** The part of a form row that chooses to whom a customer belongs, wherever that is asked for. */
export function personControl({ assistants, employees, channelBosses }: CustomerOptions, field: PersonField) {
  const [options, people, searchHint] = {
    kefuSystemUserId: [assistants, '用户', '搜索姓名/账号'],
    belongEmployeeId: [employees, '员工', '搜索姓名'],
    belongChannelBossId: [channelBosses, '渠道总', '搜索姓名/账号'],
    introducerId: [channelBosses, '介绍人', '搜索姓名/账号'],
  }[field] as [OptionSource, string, string];
  return { kind: 'search', options, searchHint, emptyText: `暂无${people}` } as const;
}
