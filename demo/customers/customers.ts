/** Customers: the people who report orders. */
import type { CustomerUser } from '../../src/api/customer-user.ts';
import { accounts, staff } from '../accounts/accounts.ts';
import { withTexts } from '../dictionaries.ts';
import { picture } from '../pictures.ts';
import { moment, seeded, type DataSet } from '../store.ts';
import { roles } from './roles.ts';

export interface Customer extends CustomerUser {
  id: string;
  account: string;
  realname: string;
  wechatName: string;
  wechatNickName: string;
  roleId: string;
  userType: number | null;
  hasGroupOwner: 0 | 1;
  /** Sends invoices, and gets the tax on top of refunds. */
  hasSupportInvoice: 0 | 1;
  state: 0 | 1;
  gmtCreate: string;
  /** When it was deleted; empty for those in use. Orders, bills and bank cards still name it. */
  deleteTime: string;
}

/** Fields of coded values, each with the dictionary that has their texts. */
const codes = {
  roleId: 'qnt_role',
  userType: 'all_qnt_user_type',
  taxPayerType: 'tax_payer_type',
  autoAdjustCompany: 'yes_no',
  channelSource: 'channel_source',
  hasSupportInvoice: 'has_support_invoice',
  hasGroupOwner: 'yes_no',
  hasTalent: 'yes_no',
  state: 'user_state',
  bankCardAddStatus: 'bank_card_add_status',
  kefuSystemUserId: 'sys_user,realname,id,org_code=_sys_org_code_',
  belongChannelBossId: 'all_channel_boss',
  introducerId: 'all_channel_boss',
} satisfies Partial<Record<keyof Customer, string>>;

const families = [...'王李张刘陈杨黄赵周吴徐孙马朱胡郭何林高罗'];
const given = ['伟', '芳', '秀英', '敏', '静', '磊', '洋', '艳', '勇', '桂兰', '子涵'];
const nicknames = ['早点下班', '阿喵', '向日葵', '海边的风', '老街坊', '今天也要开心', '一只小熊', '云朵', '不吃香菜'];

const inUse = 320;
/** Lie in the recycle bin from the start. */
const deleted = 6;

/** All that there ever were; lists show `activeCustomers`. */
export const customers = seeded((data): Customer[] => {
  const colleagues = staff(data);
  const assistants = colleagues.filter((account) => !account.mainAccount);
  const employees = colleagues.filter((account) => account.mainAccount);
  const bosses = colleagues.filter((account) => account.accountType === 6);
  return Array.from({ length: inUse + deleted }, (_, index) => {
    const role = roles(data)[(index * 7) % roles(data).length]!;
    const realname = families[index % families.length]! + given[index % given.length]!;
    return {
      id: String(index + 1),
      account: `1${38 + (index % 4)}${String(10_000_000 + index * 48_611).slice(0, 8)}`,
      // Some have never filled in anything but their number.
      realname: index % 9 === 8 ? '' : realname,
      wechatName: `wx_${(index * 7919 + 4099).toString(36)}`,
      wechatNickName: index % 9 === 8 ? '' : `${nicknames[index % nicknames.length]}${index > 40 ? index : ''}`,
      roleId: role.id,
      userType: Number(role.userType) || null,
      hasGroupOwner: index % 12 === 3 ? 1 : 0,
      hasSupportInvoice: index % 8 === 5 ? 1 : 0,
      state: index % 25 === 24 ? 0 : 1,
      gmtCreate: moment(-1 - index * 2, '11:05:00'),
      deleteTime: index < inUse ? '' : moment(-4 - (index - inUse) * 6, '15:12:40'),
      taxPayerType: index % 8 === 5 ? 1 + (index % 2) : 3,
      autoAdjustCompany: 0,
      channelSource: 1 + (index % 4),
      hasTalent: index % 15 === 3 ? 1 : 0,
      talentCode: index % 15 === 3 ? `T${1000 + index}` : '',
      openId: index % 3 ? `wx-official-${index + 1}` : '',
      miniOpenid: index % 4 ? `wx-mini-${index + 1}` : '',
      // Comes from the chat account.
      avatarUrl: index % 3 ? picture('person', String((index + 1) * 7919)) : '',
      phone: '',
      alipayName: index % 9 === 8 ? '' : realname,
      alipayAccount: index % 9 === 8 ? '' : `pay${index + 1}@velquo.example`,
      wechatPayCode: '',
      aliPayCode: '',
      kefuSystemUserId: index % 5 === 4 ? '' : assistants[index % assistants.length]!.id,
      belongEmployeeId: index % 6 === 5 ? '' : employees[index % employees.length]!.id,
      belongChannelBossId: index % 7 === 2 ? bosses[index % bosses.length]!.id : '',
      introducerId: index % 11 === 6 ? bosses[index % bosses.length]!.id : '',
      remark: index % 10 === 7 ? '月底统一结算' : '',
    };
  });
});

export const activeCustomers = (data: DataSet): Customer[] => customers(data).filter(({ deleteTime }) => !deleteTime);

/** Who may be given new orders and parcels: neither deleted nor disabled. What they have already stays theirs. */
export const openCustomers = (data: DataSet): Customer[] => activeCustomers(data).filter(({ state }) => state === 1);
export const closedCustomer = '用户不存在或已禁用';

/** As the lists send it: the people and the codes with their texts. */
export function withCustomerTexts(data: DataSet, customer: Customer): Customer {
  const employee = accounts(data).find(({ id }) => id === customer.belongEmployeeId);
  return { ...withTexts(data, customer, codes), employeeName: employee?.realname ?? '' };
}
