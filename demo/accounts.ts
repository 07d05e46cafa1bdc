/** Who may sign in, and who has. */
import { randomBytes } from 'node:crypto';
import type { LoginResult } from '../src/utils/login.ts';
import type { SessionUserInfo } from '../src/utils/session.ts';
import { ok, refuse } from './area.ts';
import { permissionsOf, type Role } from './permissions.ts';
import { moment, seeded, type DataSet } from './store.ts';

/**
 * Sessions hold the account object itself, not a copy, so a change to a field such as `frozen` or
 * `password` is seen by open sessions at once. Replace a field on the object rather than the
 * object in the list, or the two drift apart.
 */
export interface Account {
  id: string;
  username: string;
  /** Set for employees, who sign in under the main account of their department. */
  mainAccount?: string;
  password: string;
  realname: string;
  role: Role;
  roleName: string;
  userCode: string;
  accountType: number;
  createTime: string;
  /**
   * Compared as text in `enter`, so it has to keep the format that `moment` returns.
   */
  expireTime: string;
  frozen: boolean;
  /**
   * Worked out from `role` when the account is built; changing the role later leaves this set as
   * it was.
   */
  permissions: ReadonlySet<string>;
}

export const department = { id: '1760000000000000100', orgCode: 'A01A02', departName: '维阔华东运营部' };

const commonPassword = 'Velquo-2026';

/** Who works for the main account besides; each signs in as "owner" and the own name. */
const employees: [username: string, realname: string, role: Role, roleName: string][] = [
  ['zhaoym', '赵一鸣', 'packer', '仓库员'],
  ['sunrx', '孙若曦', 'clerk', '录单员'],
  ['qianhao', '钱浩', 'packer', '仓库员'],
  ['wuxt', '吴晓彤', 'clerk', '客服'],
  ['zhengkai', '郑凯', 'packer', '仓库员'],
  ['fengly', '冯丽雅', 'clerk', '客服'],
  ['chuyz', '褚远舟', 'clerk', '录单员'],
  ['weiqing', '卫青岚', 'clerk', '财务'],
  ['jiangbw', '蒋博文', 'packer', '仓库员'],
  ['shenjy', '沈佳怡', 'clerk', '客服'],
  ['hanlei', '韩磊', 'packer', '仓库员'],
  ['yangsq', '杨舒淇', 'clerk', '录单员'],
];

export const accounts = seeded((): Account[] => {
  // Derives what the rows don't spell out: number 1 gives an id ending in "01", the user code
  // VQ1001 and a creation offset of -400 + 37 = -363. `more` is spread last, so whatever a row
  // names wins over these defaults.
  const account = (
    id: number,
    username: string,
    realname: string,
    role: Role,
    roleName: string,
    more: Partial<Account> = {},
  ): Account => ({
    id: `17600000000000002${String(id).padStart(2, '0')}`,
    username,
    password: commonPassword,
    realname,
    role,
    roleName,
    userCode: `VQ${1000 + id}`,
    accountType: 2,
    createTime: moment(-400 + id * 37, '09:30:00'),
    expireTime: moment(420, '23:59:59'),
    frozen: false,
    permissions: permissionsOf(role),
    ...more,
  });
  // Numbers must stay unique, because the id and the user code come from them. The named accounts
  // take 1 to 5 and the twelve employees 20 to 31, which leaves a gap for further named ones.
  return [
    account(1, 'owner', '周岚', 'owner', '主管理员', { accountType: 1 }),
    account(2, 'clerk', '陈思远', 'clerk', '录单员'),
    account(3, 'packer', '刘佳宁', 'packer', '仓库员', { mainAccount: 'owner' }),
    account(4, 'weak', '王梓涵', 'clerk', '录单员', { password: '123456' }),
    account(5, 'expiring', '何俊杰', 'owner', '渠道总', { accountType: 6, expireTime: moment(5, '23:59:59') }),
    ...employees.map(([username, realname, role, roleName], index) =>
      account(20 + index, username, realname, role, roleName, {
        mainAccount: 'owner',
        createTime: moment(-330 + index * 25, '10:05:00'),
      }),
    ),
  ];
});

/** For the line that the development server prints. */
export const accountHints = [
  `owner / ${commonPassword}        周岚，全部权限`,
  `clerk / ${commonPassword}        陈思远，只看产品与订单`,
  `expiring / ${commonPassword}     何俊杰，账号即将到期`,
  'weak / 123456              王梓涵，登录后须重置密码',
  `owner + packer / ${commonPassword}  刘佳宁，员工登录`,
];

/** Passwords that the server finds too common, whatever their characters. */
const commonPasswords = new Set(['123456', '12345678', '123456789', 'password', 'qwerty123', 'admin123', 'abc123', 'a123456']);

/**
 * The list is in small letters, hence the conversion: "Password" is as weak as "password". Five
 * characters or fewer are weak whatever they are. The result travels to the app as
 * `mustResetPassword`.
 */
export const isWeakPassword = (password: string): boolean =>
  password.length < 6 || commonPasswords.has(password.toLowerCase());

interface Session {
  account: Account;
  expires: number;
}

/**
 * Twelve hours in milliseconds, 43,200,000, the unit of `Date.now()`.
 */
const sessionLife = 12 * 3_600_000;
const sessions = seeded(() => new Map<string, Session>());

/** Opens a session for whoever has proved to be the account's user. */
export function enter(data: DataSet, account: Account): Response {
  // Frozen comes before expired, so an account that is both gets the message about freezing.
  if (account.frozen) return refuse('该账号已被冻结，请联系管理员');
  if (account.expireTime < moment()) return refuse('该账号已过期，请联系管理员');
  return ok(signIn(data, account), '登录成功');
}

/**
 * Checks neither freezing nor expiry; `enter` does that before it calls here, so a caller that
 * comes directly has to settle both first.
 */
export function signIn(data: DataSet, account: Account): LoginResult {
  // 24 bytes give exactly 32 base64url characters without padding.
  const token = randomBytes(24).toString('base64url');
  sessions(data).set(token, { account, expires: Date.now() + sessionLife });
  return { token, userInfo: userInfoOf(account), mustResetPassword: isWeakPassword(account.password) };
}

/** Whoever the token names; each use keeps the session alive. */
export function sessionUser(data: DataSet, token: string | undefined): Account | undefined {
  const session = token ? sessions(data).get(token) : undefined;
  // A frozen account loses its running sessions here, at their next use, without anyone clearing
  // the map. A session is still good in the very millisecond it expires.
  if (!session || session.expires < Date.now() || session.account.frozen) return undefined;
  // Counts from this use, not from the sign-in: signed in at 09:00 and used at 15:00, the session
  // lasts until 03:00.
  session.expires = Date.now() + sessionLife;
  return session.account;
}

export function signOut(data: DataSet, token: string | undefined): void {
  // Deleting a token that the map lacks does nothing, so signing out twice does no harm.
  sessions(data).delete(token ?? '');
}

/** A new password ends every session that the old one opened. */
export function setPassword(data: DataSet, account: Account, password: string): void {
  account.password = password;
  // Accounts are matched by identity, and the session that asked for the change ends with the
  // others. A Map allows entries to be deleted while it is walked.
  for (const [token, session] of sessions(data)) if (session.account === account) sessions(data).delete(token);
}

function userInfoOf(account: Account): SessionUserInfo {
  // Fields are picked by name so that the password and the permissions stay out of the answer; a
  // new field of `Account` reaches the app only when it is added here.
  const { id, username, realname, userCode, accountType, roleName, createTime, expireTime } = account;
  return { id, username, realname, userCode, accountType, roleName, createTime, expireTime, orgCode: department.orgCode };
}
