/** One customer, as the form reads and writes it. */
import { accounts } from '../accounts/accounts.ts';
import { needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { isRefundSettled } from '../orders/order.ts';
import { orders } from '../orders/orders.ts';
import { updateDiscounts } from '../products/discounts.ts';
import { signed } from '../signed.ts';
import { moment, newId, type DataSet } from '../store.ts';
import { activeCustomers, customers, withCustomerTexts, type Customer } from './customers.ts';
import { roles } from './roles.ts';

/**
 * What a request may write. Anything else it sends, such as `id`, `talentCode`, `deleteTime` or
 * `password`, is ignored by `write`.
 */
const fields = [
  'account', 'roleId', 'userType', 'taxPayerType', 'autoAdjustCompany', 'channelSource', 'hasSupportInvoice', 'state', 'wechatName',
  'wechatNickName', 'phone', 'alipayName', 'alipayAccount', 'wechatPayCode', 'aliPayCode', 'kefuSystemUserId', 'belongEmployeeId',
  'belongChannelBossId', 'introducerId', 'hasGroupOwner', 'hasTalent', 'remark',
] as const; // prettier-ignore

function problemOf(data: DataSet, params: Params, ownId = ''): string | undefined {
  const account = text(params.account);
  if (!account) return '账号不能为空';
  // Deleted customers count too, so their accounts stay taken. An edit passes its own id to leave
  // itself out.
  if (customers(data).some((one) => one.account === account && one.id !== ownId)) return '账号已存在';
  // An empty role passes; only one that is given has to exist.
  if (params.roleId && !roles(data).some(({ id }) => id === text(params.roleId))) return '用户类型不存在';
  return undefined;
}

/** Another role brings other discounts; those of refunds that are approved or paid stay. */
export function followRole(asker: Asker, moved: readonly Customer[]): void {
  const owners = new Set(moved.map(({ id }) => id));
  // Settled refunds are left out before any discount is touched.
  const open = orders(asker.data).filter((order) => owners.has(order.userId) && !isRefundSettled(order));
  updateDiscounts(asker, open, '修改用户类型');
}

function write(customer: Customer, params: Params): void {
  // Fields that were not sent keep their values, while those sent empty are cleared.
  const values = Object.fromEntries(fields.filter((name) => name in params).map((name) => [name, params[name]]));
  // Switches may come as text, and "0" would count as true without `Number`. Those that were not
  // sent are skipped, or they would turn to 0.
  for (const name of ['state', 'hasGroupOwner', 'hasTalent', 'hasSupportInvoice'] as const) if (name in values) values[name] = Number(values[name]) ? 1 : 0;
  // Unlike the other fields, these two are written even when missing: without them the role
  // becomes empty and the type null, so an edit has to send both.
  Object.assign(customer, values, { roleId: text(params.roleId), userType: Number(params.userType) || null });
  // Given once and kept, even if `hasTalent` is turned off later. Customer "12" would get "T12";
  // longer ids give their last six characters.
  if (customer.hasTalent && !customer.talentCode) customer.talentCode = `T${customer.id.slice(-6)}`;
}

export const customerForm = newArea()
  .get('/quenta/qntUser/queryById', needs('user:ddl'), (c) => {
    const customer = activeCustomers(c.var.data).find((one) => one.id === text(c.var.params.id));
    return customer ? ok(withCustomerTexts(c.var.data, customer)) : refuse('用户不存在');
  })
  .post('/quenta/qntUser/add', needs('qntuser:add'), signed, (c) => {
    const { data, params } = c.var;
    const problem = params.password ? problemOf(data, params) : '密码不能为空';
    if (problem) return refuse(problem);
    // The id has to be there before `write`, which may cut the talent code from it. The cast
    // covers fields that stay undefined when the request leaves them out.
    const customer = { id: newId(), realname: '', gmtCreate: moment(), deleteTime: '' } as Customer;
    write(customer, params);
    customers(data).unshift(customer);
    return ok(null, '添加成功');
  })
  .put('/quenta/qntUser/edit', needs('user:ddl'), signed, (c) => {
    const { data, params } = c.var;
    const customer = activeCustomers(data).find((one) => one.id === text(params.id));
    const problem = customer ? problemOf(data, params, customer.id) : '用户不存在';
    if (!customer || problem) return refuse(problem!);
    // Read before `write` replaces it; the orders to hand over are recognised by it.
    const before = customer.belongEmployeeId;
    write(customer, params);
    // Comes after `write`, so the customer already has the new role when the discounts are
    // updated. Only the number 1 counts, not the text "1".
    if (params.hasUpdateOrder === 1) followRole(c.var, [customer]);
    const employee = accounts(data).find(({ id }) => id === text(customer.belongEmployeeId));
    // With no employee, or an unknown one, the orders stay where they are.
    if (params.hasTransferBelongEmployeeOrders === 1 && employee) {
      for (const order of orders(data)) {
        // Orders that had already gone to a third employee are not moved.
        if (order.userId === customer.id && order.belongEmployeeId === before) order.belongEmployeeId = employee.id;
      }
    }
    return ok(null, '编辑成功');
  });
