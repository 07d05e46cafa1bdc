/** Sub-accounts of a main account: `accounts` with `mainAccount`. */
import { idList, needs, newArea, noRight, ok, refuse, text, type Params } from '../area.ts';
import { id, oneOf, string, takes } from '../forms.ts';
import { pageOf } from '../list.ts';
import type { DataSet } from '../store.ts';
import { newAccount, roleNamesOf, type Account } from './account.ts';
import { accounts, refreshRights } from './accounts.ts';
import { systemRoles } from './permissions.ts';
import { endSessions, setPassword } from './sessions.ts';

/**
 * Main account and employees arrive at the same name: "owner" yields its own username, and
 * "packer" its `mainAccount`, again "owner". An employee with the right to this page therefore
 * manages the same people as the main account.
 */
const mainAccountOf = ({ mainAccount, username }: Account): string => mainAccount ?? username;

/**
 * The routes look people up through this list, so an id from another main account is answered as
 * not existing. The main account is never in it, having no `mainAccount` itself.
 */
function employeesOf(data: DataSet, user: Account, deleted = false): Account[] {
  return accounts(data).filter((one) => one.mainAccount === mainAccountOf(user) && one.deleted === deleted);
}

/**
 * `username` leaves as `account`, the name under which adding and editing read it back.
 */
const toRecord = (account: Account) => {
  const { id, realname, username, status, roleIds, createTime } = account;
  return { id, realname, account: username, status, roleIds: roleIds.join(','), roleNames: roleNamesOf(account), createTime };
};

/**
 * Leaves out the roles `admin` and `channel_boss`, which are marked as not for employees.
 */
const offered = systemRoles().filter((role) => role.forEmployees);
/** Nobody gives an employee more than the department's own roles; another one that he holds stays. */
const rolesIn = (value: unknown, held: readonly string[] = []): string[] =>
  idList(value).filter((one) => held.includes(one) || offered.some((role) => role.id === one));

/**
 * Deleted employees count as well, so restoring one can't produce two with the same name. Names
 * need to be unique only under one main account; `ownId` lets an edit keep its own.
 */
const isTaken = (data: DataSet, user: Account, account: string, ownId = ''): boolean =>
  accounts(data).some((one) => one.mainAccount === mainAccountOf(user) && one.username === account && one.id !== ownId);

/**
 * Returns the message to show, or undefined when the password will do. A number is turned down
 * even if its digits would fit.
 */
const passwordProblem = (password: unknown): string | undefined =>
  typeof password === 'string' && /^\S{6,20}$/.test(password) ? undefined : '密码长度需为 6-20 位，且不能包含空格';

const right = needs('/quenta/employeeManage');
const root = '/quenta/qntEmployee';
const gone = (): Response => refuse('员工不存在');

function change(data: DataSet, employee: Account, { realname, account, status, roleIds }: Params): void {
  employee.realname = text(realname);
  if (account !== undefined) employee.username = text(account);
  employee.status = status as 1 | 2;
  // The roles held so far are passed in before they are overwritten: one that isn't on offer
  // survives if the request still names it, and can't be added anew.
  employee.roleIds = rolesIn(roleIds, employee.roleIds);
  // Freezing takes effect at once instead of waiting for the next sign-in.
  if (employee.status === 2) endSessions(data, employee);
  // `permissions` is a stored result, so without this the new roles would change nothing until
  // some later refresh.
  refreshRights(data);
}

export const employeeArea = newArea()
  .get(`${root}/list`, right, (c) => ok(pageOf(employeesOf(c.var.data, c.var.user).map(toRecord), c.var.params)))
  .get(`${root}/deletedList`, right, (c) => ok(pageOf(employeesOf(c.var.data, c.var.user, true).map(toRecord), c.var.params)))
  .get(`${root}/queryRoles`, right, () => ok(offered.map(({ id, roleName }) => ({ id, roleName }))))
  .post(`${root}/add`, right, takes({ realname: string, account: string, status: oneOf(1, 2), roleIds: string }), (c) => {
    const { data, params, user } = c.var;
    // The password is judged first; the name is looked up only if the password passes, and one
    // message at most goes back.
    const problem = passwordProblem(params.password) ?? (isTaken(data, user, text(params.account)) ? '员工账号已存在' : undefined);
    if (problem) return refuse(problem);
    // The department comes from the signed-in user, not from the request, and `newAccount` works
    // out the rights from it and the roles. That is why no refresh follows.
    const employee = newAccount(data, {
      username: text(params.account),
      realname: text(params.realname),
      password: String(params.password),
      mainAccount: mainAccountOf(user),
      orgCode: user.orgCode,
      roleIds: rolesIn(params.roleIds),
    });
    employee.status = params.status as 1 | 2;
    accounts(data).push(employee);
    return ok(null, '添加成功');
  })
  .post(`${root}/edit`, right, takes({ id, realname: string, status: oneOf(1, 2), roleIds: string }), (c) => {
    const { data, params, user } = c.var;
    const employee = employeesOf(data, user).find((one) => one.id === text(params.id));
    if (!employee) return gone();
    // A request without `account` keeps the old name, so there is nothing to check then.
    if (params.account !== undefined && isTaken(data, user, text(params.account), employee.id)) return refuse('员工账号已存在');
    change(data, employee, params);
    return ok(null, '保存成功');
  })
  .delete(`${root}/delete`, right, (c) => {
    const { data, params, user } = c.var;
    const employee = employeesOf(data, user).find((one) => one.id === text(params.id));
    if (!employee) return gone();
    if (employee === user) return refuse('不能删除当前登录的账号');
    // Only a mark: the record stays in `accounts`, moves to the deleted list and keeps its name
    // taken.
    employee.deleted = true;
    endSessions(data, employee);
    return ok(null, '已删除');
  })
  .put(`${root}/restore`, right, takes({ id }), (c) => {
    const employee = employeesOf(c.var.data, c.var.user, true).find((one) => one.id === text(c.var.params.id));
    if (!employee) return gone();
    // Status, roles and password are as they were, so someone frozen before the deletion comes
    // back frozen. Rights are current, since `refreshRights` goes over deleted accounts too.
    employee.deleted = false;
    return ok(null, '恢复成功');
  })
  .post(`${root}/resetPassword`, right, takes({ id, password: string }), (c) => {
    const { data, params, user } = c.var;
    // The page's right alone is not enough here: anyone but an account of type 1 needs this second
    // right too.
    if (user.accountType !== 1 && !user.permissions.has('employee:resetPassword')) return noRight();
    const employee = employeesOf(data, user).find((one) => one.id === text(params.id));
    // A missing employee counts as a problem as well, which is what makes `employee!` hold after
    // the return below.
    const problem = employee ? passwordProblem(params.password) : '员工不存在';
    if (problem) return refuse(problem);
    setPassword(data, employee!, String(params.password));
    return ok(null, '密码重置成功');
  });
