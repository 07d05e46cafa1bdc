/** The back office's users: `accounts` without the employees, who belong to a main account. */
import { idList, needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import { departments } from '../departments/departments.ts';
import { withTexts } from '../dictionaries.ts';
import { download } from '../exports.ts';
import { id, idsText, oneOf, string, takes, type Form } from '../forms.ts';
import { pageOf, selectFrom, type Rules } from '../list.ts';
import { readSheet, recordsIn } from '../sheets.ts';
import type { DataSet } from '../store.ts';
import { newAccount, roleNamesOf, type Account } from './account.ts';
import { accounts, refreshRights } from './accounts.ts';
import { systemRoles } from './permissions.ts';
import { endSessions, setPassword } from './sessions.ts';

/**
 * Gives a new array of the stored objects. Changing an account takes effect, but adding or
 * removing one must go through `accounts(data)`.
 */
const backOffice = (data: DataSet): Account[] => accounts(data).filter(({ mainAccount }) => !mainAccount);
const inUse = (data: DataSet): Account[] => backOffice(data).filter(({ deleted }) => !deleted);
const inBin = (data: DataSet): Account[] => backOffice(data).filter(({ deleted }) => deleted);

/** An account may belong to several departments; the first is the one that it works in. */
function departIdsOf(data: DataSet, { orgCode, profile }: Account): string[] {
  // A stored empty choice still counts as a choice. Only an account whose profile lacks the field
  // falls back to the department of its orgCode.
  if (profile.selecteddeparts !== undefined) return idList(profile.selecteddeparts);
  return departments(data).flatMap((one) => (one.orgCode === orgCode ? [one.id] : []));
}

/**
 * Turns accounts into the rows that the list, the recycle bin and the export show. The profile is
 * spread first, so the account's own fields win over profile fields of the same name. The password
 * is not among them.
 */
function toRecords(data: DataSet, list: readonly Account[]) {
  // Each department is entered twice, under its id and under its orgCode, so `namesOf` can resolve
  // either. What it does not know stands for itself.
  const names = new Map(departments(data).flatMap(({ id, orgCode, departName }) => [[id, departName], [orgCode, departName]]));
  const namesOf = (ids: unknown): string => idList(ids).map((one) => names.get(one) ?? one).join(',');
  return list.map((account) => {
    const { id, username, realname, accountType, status, orgCode, createTime } = account;
    // Taken out of the row, which carries the departments as names in orgCodeTxt instead.
    const { selecteddeparts: _, ...profile } = account.profile;
    return {
      ...profile,
      id,
      username,
      realname,
      accountType,
      status,
      orgCode,
      createTime,
      status_dictText: status === 1 ? '正常' : '冻结',
      departIds_dictText: namesOf(profile.departIds),
      orgCodeTxt: namesOf(departIdsOf(data, account)),
      roleNames: roleNamesOf(account),
    };
  });
}

/**
 * The index signature lets rules and export read fields by name, including profile fields that the
 * type does not know.
 */
type SysUserRecord = ReturnType<typeof toRecords>[number] & Record<string, unknown>;

/**
 * Makes a rule that matches any part of the field: '38' finds the phone number 1380000.
 */
const holds = (field: string) => (user: SysUserRecord, value: string) => text(user[field]).includes(value);
const rules: Rules<SysUserRecord> = Object.fromEntries(['realname', 'phone', 'domain', 'cosCdnBaseUrl'].map((field) => [field, holds(field)]));
const withCodes = (data: DataSet, users: readonly SysUserRecord[]) =>
  users.map((user) => withTexts(data, user, { sex: 'sex', accountType: 'sys_account_type' }));

/** The columns whose values nobody shares, also those in the recycle bin. */
const uniqueColumns: Record<string, (account: Account) => unknown> = {
  username: ({ username }) => username,
  work_no: ({ profile }) => profile.workNo,
  phone: ({ profile }) => profile.phone,
  email: ({ profile }) => profile.email,
};

/**
 * An empty value is never taken, so many accounts may go without a phone or an email. `ownId`
 * leaves out the account being edited, which would otherwise clash with itself. The column must be
 * a key of `uniqueColumns`; callers check that first or pass fixed names.
 */
const isTaken = (data: DataSet, column: string, value: string, ownId: string): boolean =>
  value !== '' && backOffice(data).some((account) => account.id !== ownId && text(uniqueColumns[column]!(account)) === value);

/**
 * Without `ownId` every stored account counts, which is what adding and importing need. One
 * message covers all four columns, so it does not say which value clashed.
 */
function problemOf(data: DataSet, { username, work_no, phone, email }: Record<string, string>, ownId = ''): string | undefined {
  if (!username) return '用户账号不能为空';
  const values = Object.entries({ username, work_no, phone, email });
  return values.some(([column, value]) => isTaken(data, column, text(value), ownId)) ? '账号、工号、手机号或邮箱已存在' : undefined;
}

/**
 * Translates the form's names into the column names of `uniqueColumns`: workNo becomes work_no.
 */
const columnsIn = ({ username, workNo, phone, email }: Params) => ({
  username: text(username),
  work_no: text(workNo),
  phone: text(phone),
  email: text(email),
});

const numberOrNull: Form = { name: '数字或 null', fits: (value) => value === null || typeof value === 'number' };
/**
 * Shared by adding and editing, which each put one more field beside it: the password or the id.
 */
const form = {
  username: string,
  realname: string,
  workNo: string,
  phone: string,
  sex: numberOrNull,
  accountType: numberOrNull,
  userIdentity: oneOf(1, 2),
  departIds: string,
  selectedroles: string,
  selecteddeparts: string,
  activitiSync: oneOf('0', '1'),
};
/**
 * Only these parameters reach the profile. `fieldsOf` stores an empty text for each one missing,
 * so an edit without a birthday clears the old one; a new form field has to be named here to be
 * kept.
 */
const profileFields = ['workNo', 'sex', 'birthday', 'phone', 'email', 'telephone', 'userIdentity', 'departIds', 'activitiSync', 'domain', 'cosCdnBaseUrl', 'avatar', 'selecteddeparts'];

/** What the form says about an account. */
function fieldsOf(data: DataSet, params: Params) {
  // The first id decides the orgCode. With 'd2,d1' the account works in d2; if no department has
  // that id, the orgCode is empty.
  const departIds = idList(params.selecteddeparts);
  // Role ids that are not among the system roles are dropped without a message.
  const known = new Set(systemRoles().map((role) => role.id));
  return {
    realname: text(params.realname),
    accountType: params.accountType as number | null,
    roleIds: idList(params.selectedroles).filter((one) => known.has(one)),
    orgCode: departments(data).find((one) => one.id === departIds[0])?.orgCode ?? '',
    profile: Object.fromEntries(profileFields.map((name) => [name, params[name] ?? ''])),
  };
}

/** Why none of them may be frozen or deleted by this user. */
function protectedAmong(list: readonly Account[], user: Account): string | undefined {
  // One protected account stops the whole batch. Callers ask before they change anything, so a
  // refusal leaves all of them as they were.
  if (list.some(({ username }) => username === 'admin')) return '管理员账号不允许此操作';
  return list.includes(user) ? '不能操作当前登录的账号' : undefined;
}

/**
 * Every route of this area asks for this one right.
 */
const right = needs('/isystem/user');
const root = '/sys/user';

export const sysUserArea = newArea()
  .get(`${root}/list`, right, (c) => {
    const { data, params } = c.var;
    const page = pageOf<SysUserRecord>(toRecords(data, inUse(data)), params, rules);
    // The dictionary texts are added after paging, so only the records of the page are looked up.
    return ok({ ...page, records: withCodes(data, page.records) });
  })
  .get('/sys/role/queryall', right, () => ok(systemRoles().map(({ id, roleName, roleCode }) => ({ id, roleName, roleCode }))))
  .get(`${root}/queryUserRole`, right, (c) => {
    const roleIds = accounts(c.var.data).find((one) => one.id === text(c.var.params.userid))?.roleIds ?? [];
    // No roles, like an unknown user, gives a refusal and not an empty list; the departments below
    // do the same.
    return roleIds.length > 0 ? ok(roleIds) : refuse('该用户还没有角色');
  })
  .get(`${root}/userDepartList`, right, (c) => {
    const account = accounts(c.var.data).find((one) => one.id === text(c.var.params.userId));
    const ids = account ? departIdsOf(c.var.data, account) : [];
    // The result follows the order of the departments, not the order in which the user's were
    // chosen.
    const list = departments(c.var.data).filter((one) => ids.includes(one.id));
    return list.length > 0 ? ok(list.map(({ id, departName }) => ({ key: id, value: id, title: departName }))) : refuse('该用户还没有部门');
  })
  .get('/sys/duplicate/check', right, (c) => {
    const { tableName, fieldName, fieldVal, dataId } = c.var.params;
    const column = text(fieldName);
    // `Object.hasOwn` also turns away inherited names such as 'toString', which a plain lookup
    // would find.
    if (tableName !== 'sys_user' || !Object.hasOwn(uniqueColumns, column)) return refuse('不支持校验该字段');
    // A refusal means that the value is taken. An edit form sends its record's id as dataId, so
    // that its own unchanged value counts as free.
    return isTaken(c.var.data, column, text(fieldVal), text(dataId)) ? refuse('该值已存在') : ok(null, '该值可用');
  })
  .post(`${root}/add`, right, takes({ ...form, password: string }), (c) => {
    const { data, params } = c.var;
    // The password is checked first; the login name and duplicates only once there is one.
    const problem = params.password ? problemOf(data, columnsIn(params)) : '登录密码不能为空';
    if (problem) return refuse(problem);
    accounts(data).push(newAccount(data, { ...fieldsOf(data, params), username: text(params.username), password: String(params.password) }));
    return ok(null, '添加成功');
  })
  .put(`${root}/edit`, right, takes({ ...form, id }), (c) => {
    const { data, params } = c.var;
    const account = inUse(data).find((one) => one.id === text(params.id));
    if (!account) return refuse('用户不存在或已删除');
    // The stored username replaces whatever was sent, and `fieldsOf` does not return one, so an
    // edit cannot rename an account.
    const problem = problemOf(data, columnsIn({ ...params, username: account.username }), account.id);
    if (problem) return refuse(problem);
    // The whole record is written, its status too.
    Object.assign(account, fieldsOf(data, params), { status: Number(params.status) === 2 ? 2 : 1 });
    // The edit may have given the account other roles.
    refreshRights(data);
    return ok(null, '修改成功');
  })
  .put(`${root}/frozenBatch`, right, takes({ ids: idsText, status: oneOf('1', '2') }), (c) => {
    const { data, params, user } = c.var;
    const ids = idList(params.ids);
    // Ids that are unknown or in the recycle bin are passed over. If none is left, the reply is
    // still a success, unlike a deletion.
    const chosen = inUse(data).filter((one) => ids.includes(one.id));
    const problem = protectedAmong(chosen, user);
    if (problem) return refuse(problem);
    for (const account of chosen) {
      account.status = params.status === '2' ? 2 : 1;
      // `isOpen` already turns a frozen account away, but without this its old tokens would work
      // again if it were unfrozen before they expired.
      if (account.status === 2) endSessions(data, account);
    }
    return ok(null, '操作成功');
  })
  .on('DELETE', [`${root}/delete`, `${root}/deleteBatch`], right, (c) => {
    const { data, params, user } = c.var;
    // One handler serves both paths: the batch reads `ids`, the single deletion `id`. `idList`
    // makes a list of either.
    const ids = idList(c.req.path.endsWith('Batch') ? params.ids : params.id);
    const chosen = inUse(data).filter((one) => ids.includes(one.id));
    const problem = chosen.length > 0 ? protectedAmong(chosen, user) : '用户不存在或已删除';
    if (problem) return refuse(problem);
    for (const account of chosen) {
      // The account only moves to the recycle bin. Its sessions end here, so restoring it does not
      // bring them back.
      account.deleted = true;
      endSessions(data, account);
    }
    return ok(null, '删除用户成功');
  })
  .get(`${root}/recycleBin`, right, (c) => ok(withCodes(c.var.data, toRecords(c.var.data, inBin(c.var.data)))))
  .put(`${root}/putRecycleBin`, right, takes({ userIds: idsText }), (c) => {
    const ids = idList(c.var.params.userIds);
    // Needs no check for duplicates, because `isTaken` kept the names and numbers of deleted
    // accounts reserved.
    for (const account of inBin(c.var.data)) if (ids.includes(account.id)) account.deleted = false;
    return ok(null, '还原成功');
  })
  .delete(`${root}/deleteRecycleBin`, right, takes({ userIds: idsText }), (c) => {
    const ids = idList(c.var.params.userIds);
    const all = accounts(c.var.data);
    // `inBin` returned an array of its own, so removing from `all` during the loop skips nobody.
    // From here on the username is free again.
    for (const account of inBin(c.var.data)) if (ids.includes(account.id)) all.splice(all.indexOf(account), 1);
    return ok(null, '删除成功');
  })
  .put(`${root}/changePassword`, right, takes({ username: string, password: string }), (c) => {
    const { data, params } = c.var;
    const account = inUse(data).find(({ username }) => username === params.username);
    if (!account) return refuse('用户不存在');
    if (!params.password) return refuse('新密码不能为空');
    // Any password but an empty one is accepted. A weak one makes the user choose another after
    // signing in.
    setPassword(data, account, String(params.password));
    return ok(null, '密码修改成功');
  })
  .get(`${root}/exportXls`, right, (c) => {
    const { data, params } = c.var;
    // Filters by the same rules as the list, but takes every page.
    const users = withCodes(data, selectFrom<SysUserRecord>(toRecords(data, inUse(data)), params, rules));
    // The cells must follow the order of the headings below: the values of `sheetColumns` line up
    // with its keys, then come department and roles.
    const rows = users.map((user) => [...Object.values(sheetColumns).map((field) => text(user[field])), user.orgCodeTxt, user.roleNames]);
    return download('用户列表.xls', [[...Object.keys(sheetColumns), '部门', '角色'], ...rows]);
  })
  .post(`${root}/importExcel`, right, async (c) => {
    const { data, params } = c.var;
    // Anything but an uploaded file, such as a plain text field, counts as unreadable.
    const sheet = params.file instanceof File ? await readSheet(params.file) : undefined;
    if (!sheet) return refuse('无法读取文件，请检查格式');
    const rows = recordsIn(sheet, sheetColumns);
    const all = accounts(data);
    // Marks where the new accounts begin, so that a bad row can undo those before it. Nothing is
    // awaited from here on, so no other request can add an account in between.
    const before = all.length;
    for (const [index, row] of rows.entries()) {
      // Earlier rows are already in the list, so two rows with the same phone number clash as
      // well.
      const problem = problemOf(data, columnsIn(row));
      if (problem) {
        // Cuts off every account added so far: the import takes all rows or none. The message
        // counts from 1 and includes the heading, so index 3 is reported as row 5.
        all.length = before;
        return refuse(`第 ${index + 2} 行：${problem}`);
      }
      // What remains of the row, such as workNo, phone and email, becomes the profile.
      const { username = '', realname = '', ...profile } = row;
      // Whoever signs in with it has to choose another one.
      all.push(newAccount(data, { username, realname, roleIds: [], password: '123456', profile }));
    }
    return ok(null, `成功导入 ${rows.length} 个用户`);
  });

/**
 * Headings and fields for both export and import, so an exported file's headings fit the import.
 * It stands below the routes because only their handlers read it, once the module has loaded;
 * reading it earlier would throw.
 */
const sheetColumns = { 用户账号: 'username', 用户姓名: 'realname', 工号: 'workNo', 手机号码: 'phone', 邮箱: 'email' } as const;
