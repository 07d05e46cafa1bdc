/** Finding customers, and what the back office changes about them in a list. */
import type { CustomerUser } from '../../src/api/customer-user.ts';
import { isWeakPassword } from '../accounts/account.ts';
import { idList, needs, newArea, ok, refuse, text } from '../area.ts';
import { hasDictValue } from '../dictionaries.ts';
import { queueExport } from '../exports.ts';
import { flag, id, idsArray, idsText, oneOf, string, takes } from '../forms.ts';
import { pageOf, selectFrom, type Rules } from '../list.ts';
import { payeeOf } from '../orders/cards.ts';
import type { Order } from '../orders/order.ts';
import { deletedOrders, orders } from '../orders/orders.ts';
import { moment, type DataSet } from '../store.ts';
import { activeCustomers, customers, withCustomerTexts, type Customer } from './customers.ts';
import { followRole } from './form.ts';
import { roles } from './roles.ts';

/**
 * Serves the back office's customer list, its export, its recycle bin and the batch changes made
 * from it. Reads pass through listedCustomers, which adds what cards and orders tell, then through
 * the shared rules, and the rows that remain get their texts from withCustomerTexts. Writes look
 * the customers up by id first and change the stored objects in place, so a request that names an
 * unknown id is refused before anything is written. Deletion only stamps deleteTime:
 * deletedCustomers picks by that stamp, and recovery empties it again.
 */
interface ListedCustomer extends Customer {
  bankCount: number;
  bankCardAddStatus: 0 | 1;
  lastOrderTime: string;
}

/** With what follows from their cards and orders. */
function listedCustomers(data: DataSet, from = activeCustomers(data), ordered: readonly Order[] = orders(data)): ListedCustomer[] {
  const lastOrders = new Map<string, string>();
  // Times are compared as text, which works because the date comes first in a fixed-width form.
  // The orders may come in any sequence, and a customer's first order beats the empty string.
  for (const { userId, gmtCreate } of ordered) if (gmtCreate > (lastOrders.get(userId) ?? '')) lastOrders.set(userId, gmtCreate);
  return from.map((customer) => {
    const bankCount = payeeOf(data, customer.id).cards.length;
    // The computed values stand after the spread so that they win over fields of the same name. A
    // customer without orders gets an empty lastOrderTime.
    return { ...customer, bankCount, bankCardAddStatus: bankCount > 0 ? 1 : 0, lastOrderTime: lastOrders.get(customer.id) ?? '' };
  });
}

/**
 * Ignores case. An empty part is contained in every text, so it filters nothing out.
 */
const contains = (whole: unknown, part: string): boolean => text(whole).toLowerCase().includes(part.toLowerCase());

/**
 * Inside the callback, text is one of the four names and hides the imported function, which
 * contains still uses.
 */
const anyOf = ({ account, realname, wechatName, wechatNickName }: Customer, value: string): boolean =>
  [account, realname, wechatName, wechatNickName].some((text) => contains(text, value));

/**
 * Takes the field first and returns the rule, so the table below can name a field for each filter.
 */
const partOf =
  (field: keyof CustomerUser) =>
  (customer: Customer, value: string): boolean =>
    contains(customer[field], value);

/**
 * The same table serves the list, the export and the recycle bin, so a filter means the same in
 * all three. For account, "a1,a2" finds exactly those two accounts, in the same case, while "*a1*"
 * loses its stars and finds every account containing a1.
 */
const rules: Rules<ListedCustomer> = {
  key: anyOf,
  keyword: anyOf,
  /** Several accounts, or a part of one. */
  account: ({ account }, value) => (value.includes(',') ? value.split(',').includes(account) : contains(account, value.replaceAll('*', ''))),
  remark: partOf('remark'),
  wechatName: partOf('wechatName'),
  wechatNickName: partOf('wechatNickName'),
  alipayName: partOf('alipayName'),
  alipayAccount: partOf('alipayAccount'),
};

/**
 * Headings and cells are both drawn from these pairs, so a column is added or moved here alone and
 * stays aligned.
 */
const exported: readonly (readonly [title: string, field: keyof CustomerUser])[] = [
  ['ID', 'id'],
  ['账号', 'account'],
  ['微信号', 'wechatName'],
  ['微信昵称', 'wechatNickName'],
  ['用户类型', 'roleId_dictText'],
  ['状态', 'state_dictText'],
  ['所属员工', 'employeeName'],
  ['最近订单', 'lastOrderTime'],
  ['注册时间', 'gmtCreate'],
  ['备注', 'remark'],
];

/** All that the ids name, or nothing when one of them names none. */
function findCustomers(data: DataSet, ids: unknown): Customer[] {
  // A set, so that an id given twice counts once in the comparison of sizes below.
  const wanted = new Set(idList(ids));
  const found = activeCustomers(data).filter((customer) => wanted.has(customer.id));
  // With ids 1, 2 and 9, where 9 is unknown, two are found but three wanted, so the result is
  // empty. Callers take an empty result as a refusal and never change half a batch.
  return found.length === wanted.size ? found : [];
}
const deletedCustomers = (data: DataSet): Customer[] => customers(data).filter(({ deleteTime }) => deleteTime);
/**
 * A function and not a constant, because the body of a response can be consumed only once.
 */
const gone = () => refuse('用户不存在或已删除');

/** What a batch may write, by the names of the server's columns. */
const columns: Record<string, readonly [field: keyof Customer, dictionary: string]> = {
  tax_payer_type: ['taxPayerType', 'tax_payer_type'],
  channel_source: ['channelSource', 'channel_source'],
  has_support_invoice: ['hasSupportInvoice', 'has_support_invoice'],
  belong_channel_boss_id: ['belongChannelBossId', 'all_channel_boss'],
  belong_employee_id: ['belongEmployeeId', 'qnt_employee,realname,sys_user_id,sys_org_code=_sys_org_code_ and del_flag = 0'],
  introducer_id: ['introducerId', 'all_channel_boss'],
};

const root = '/quenta/qntUser';
const right = needs('user:ddl');

function remove(data: DataSet, ids: unknown): Response {
  const found = findCustomers(data, ids);
  if (found.length === 0) return gone();
  // The record stays in the store, which is what lets the recycle bin show and restore it.
  for (const customer of found) customer.deleteTime = moment();
  return ok(null, '删除成功');
}

export const customerList = newArea()
  .get(`${root}/list`, (c) => {
    const { data, params } = c.var;
    // Cards and orders are added before paging, so that the rules work on complete rows; the texts
    // are added to the chosen page only.
    const page = pageOf(listedCustomers(data), params, rules);
    return ok({ ...page, records: page.records.map((customer) => withCustomerTexts(data, customer)) });
  })
  .get(`${root}/exportXls`, needs('qntuser:export'), (c) => {
    const { data, params } = c.var;
    // Unlike the list, this takes all matching customers and not one page of them.
    const found = selectFrom(listedCustomers(data), params, rules).map((customer): CustomerUser => withCustomerTexts(data, customer));
    return queueExport(data, '用户导出', [exported.map(([title]) => title), ...found.map((customer) => exported.map(([, field]) => text(customer[field])))]);
  })
  .post(`${root}/updateUserState`, right, takes({ userIds: idsText, state: oneOf('0', '1') }), (c) => {
    const found = findCustomers(c.var.data, c.var.params.userIds);
    if (found.length === 0) return gone();
    for (const customer of found) customer.state = c.var.params.state === '1' ? 1 : 0;
    return ok(null, '操作成功');
  })
  .post(`${root}/updateUserType`, right, takes({ ids: idsText, roleId: id, hasUpdateOrder: flag }), (c) => {
    const { ids, roleId, hasUpdateOrder } = c.var.params;
    const found = findCustomers(c.var.data, ids);
    if (found.length === 0) return gone();
    // Checked before the loop, so an unknown role leaves every customer as they were.
    if (!hasDictValue(c.var.data, 'qnt_role', roleId)) return refuse('用户类型不存在');
    const role = roles(c.var.data).find((one) => one.id === text(roleId));
    // A role without a type gives Number(undefined), which is NaN, and so ends as null.
    for (const customer of found) Object.assign(customer, { roleId: text(roleId), userType: Number(role?.userType) || null });
    // Runs after the loop, so the customers handed over already carry the new role.
    if (hasUpdateOrder === 1) followRole(c.var, found);
    return ok(null, '修改成功');
  })
  .post(`${root}/batchUpdateField`, right, takes({ ids: idsArray, fieldName: oneOf(...Object.keys(columns)), fieldValue: string }), (c) => {
    const { data, params } = c.var;
    const found = findCustomers(data, params.ids);
    if (found.length === 0) return gone();
    // The "!" rests on the check of fieldName above, which lists exactly the keys of columns.
    const [field, dictionary] = columns[String(params.fieldName)]!;
    const value = text(params.fieldValue);
    if (!hasDictValue(data, dictionary, value)) return refuse(`“${value}”不存在，请核对后重试`);
    // The new value takes the type of the one it replaces: "2" is stored as 2 where a number
    // stood, otherwise as text.
    for (const customer of found) Object.assign(customer, { [field]: typeof customer[field] === 'number' ? Number(value) : value });
    return ok(null, '修改成功');
  })
  .post(`${root}/resetPassword`, right, takes({ id, password: string }), (c) => {
    if (findCustomers(c.var.data, c.var.params.id).length === 0) return gone();
    return isWeakPassword(String(c.var.params.password)) ? refuse('密码过于简单，请更换') : ok(null, '重置成功');
  })
  .post(`${root}/unbindWechat`, right, takes({ userId: id, bindType: oneOf('official', 'mini') }), (c) => {
    // For an unknown id the list is empty, and customer is undefined.
    const [customer] = findCustomers(c.var.data, c.var.params.userId);
    if (!customer) return gone();
    // The nickname came with the binding.
    Object.assign(customer, c.var.params.bindType === 'mini' ? { miniOpenid: '' } : { openId: '', wechatNickName: '' });
    return ok(null, '解绑成功');
  })
  .get(`${root}/listHasDel`, needs('/recyclebin/user'), (c) => {
    const { data, params } = c.var;
    // Deleted orders count here too, so lastOrderTime can come from an order that is itself
    // deleted.
    const found = listedCustomers(data, deletedCustomers(data), [...orders(data), ...deletedOrders(data)]);
    // Column and order follow the spread and so override whatever sorting the request asks for.
    const page = pageOf(found, { ...params, column: 'gmtCreate', order: 'desc' }, rules);
    return ok({ ...page, records: page.records.map((customer) => withCustomerTexts(data, customer)) });
  })
  .post(`${root}/recover`, right, (c) => {
    // The body is itself the list of ids, without field names, so it is checked here directly
    // instead of by takes.
    if (!idsArray.fits(c.var.body)) return refuse(`请求体应为${idsArray.name}`);
    const wanted = new Set(idList(c.var.body));
    const found = deletedCustomers(c.var.data).filter((customer) => wanted.has(customer.id));
    if (found.length < wanted.size) return gone();
    // An empty string is falsy, so deletedCustomers no longer picks the customer.
    for (const customer of found) customer.deleteTime = '';
    return ok(null, `已恢复 ${found.length} 个用户`);
  })
  .delete(`${root}/delete`, right, takes({ id }), (c) => remove(c.var.data, c.var.params.id))
  .delete(`${root}/deleteBatch`, right, takes({ ids: idsText }), (c) => remove(c.var.data, c.var.params.ids));
