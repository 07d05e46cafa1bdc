/** Customers: the people who report orders. */
import type { CustomerUser } from '../src/api/customer-user.ts';
import { newArea, ok } from './area.ts';
import { withTexts } from './dictionaries.ts';
import { pageOf, type Rules } from './list.ts';
import { roles } from './roles.ts';
import { moment, seeded } from './store.ts';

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
}

/**
 * Spreading the text gives one family name per character, twenty in all. With eleven given names,
 * a full name comes back only after 220 customers.
 */
const families = [...'王李张刘陈杨黄赵周吴徐孙马朱胡郭何林高罗'];
const given = ['伟', '芳', '秀英', '敏', '静', '磊', '洋', '艳', '勇', '桂兰', '子涵'];
const nicknames = ['早点下班', '阿喵', '向日葵', '海边的风', '老街坊', '今天也要开心', '一只小熊', '云朵', '不吃香菜'];

/**
 * Everything but the dates follows from the index, so each data set gets the same 320 customers.
 * The largest index adds up to 25,506,909 in the account, still eight digits, which keeps all
 * accounts at eleven.
 */
export const customers = seeded((data): Customer[] =>
  Array.from({ length: 320 }, (_, index) => {
    // The roles come from the same data set, so that roleId names a role that exists there.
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
    };
  }),
);

/**
 * Finds the value anywhere in one of the four texts, whether in capitals or not.
 */
const anyOf = ({ account, realname, wechatName, wechatNickName }: Customer, value: string): boolean =>
  [account, realname, wechatName, wechatNickName].some((text) => text.toLowerCase().includes(value.toLowerCase()));

/**
 * The list can be searched under either parameter name, with the same meaning.
 */
const rules: Rules<Customer> = { key: anyOf, keyword: anyOf };

export const customerArea = newArea().get('/quenta/qntUser/list', (c) => {
  const page = pageOf(customers(c.var.data), c.var.params, rules);
  // The page is cut first, so texts are added to its records only and not to all customers.
  const records = page.records.map((customer) => withTexts(c.var.data, customer, { roleId: 'qnt_role', userType: 'all_qnt_user_type' }));
  return ok({ ...page, records });
});
