/** Who may sign in, and who has. */
import { randomBytes } from 'node:crypto';
import type { LoginResult } from '../../src/utils/login.ts';
import type { SessionUserInfo } from '../../src/utils/session.ts';
import { ok, refuse } from '../area.ts';
import { moment, newId, seeded, type DataSet } from '../store.ts';
import { colleagues, profileOf } from './colleagues.ts';
import { rightsOf, roleIdOf, systemRoles, type RoleCode } from './permissions.ts';

export interface Account {
  id: string;
  username: string;
  /** Set for employees, who sign in under the main account of their department. */
  mainAccount?: string;
  password: string;
  realname: string;
  roleIds: readonly string[];
  /** Of the department that the account works in. */
  orgCode: string;
  userCode: string;
  accountType: number | null;
  createTime: string;
  expireTime: string;
  /** 1 normal, 2 frozen. */
  status: 1 | 2;
  /** Lies in a recycle bin: nobody signs in with it, but what it did keeps its name. */
  deleted: boolean;
  /** What it may do, as of this call; see `refreshRights`. */
  permissions: ReadonlySet<string>;
  /** Further fields as the back office keeps them: workNo, phone, avatar … */
  profile: Readonly<Record<string, unknown>>;
}

export const department = { id: '1760000000000000100', orgCode: 'A01A02', departName: '维阔华东运营部' };

const commonPassword = 'Velquo-2026';

/** Who works for the main account besides; each signs in as "owner" and the own name. */
const employees: [username: string, realname: string, role: RoleCode][] = [
  ['zhaoym', '赵一鸣', 'packer'],
  ['sunrx', '孙若曦', 'recorder'],
  ['qianhao', '钱浩', 'packer'],
  ['wuxt', '吴晓彤', 'service'],
  ['zhengkai', '郑凯', 'packer'],
  ['fengly', '冯丽雅', 'service'],
  ['chuyz', '褚远舟', 'recorder'],
  ['weiqing', '卫青岚', 'finance'],
  ['jiangbw', '蒋博文', 'packer'],
  ['shenjy', '沈佳怡', 'service'],
  ['hanlei', '韩磊', 'packer'],
  ['yangsq', '杨舒淇', 'recorder'],
];

type NewAccount = Pick<Account, 'username' | 'realname' | 'roleIds'> & Partial<Account>;

/** In the department of the demo accounts unless another is named. It can sign in once it stands in `accounts`. */
export function newAccount(data: DataSet, fields: NewAccount): Account {
  const id = fields.id ?? newId();
  const { roleIds, orgCode = department.orgCode } = fields;
  return {
    id,
    password: commonPassword,
    orgCode,
    userCode: `VQ${id.slice(-4)}`,
    accountType: 2,
    createTime: moment(),
    expireTime: moment(420, '23:59:59'),
    status: 1,
    deleted: false,
    permissions: rightsOf(data, { roleIds, orgCode }),
    profile: {},
    ...fields,
  };
}

/** The back office's users and the employees, also the deleted ones. Seeds and lists mostly want `staff`. */
export const accounts = seeded((data): Account[] => {
  const account = (id: number, username: string, realname: string, role: RoleCode, more: Partial<Account> = {}): Account =>
    newAccount(data, {
      id: `17600000000000002${String(id).padStart(2, '0')}`,
      username,
      realname,
      roleIds: [roleIdOf(role)],
      userCode: `VQ${1000 + id}`,
      createTime: moment(-400 + id * 37, '09:30:00'),
      ...more,
    });
  return [
    account(1, 'owner', '周岚', 'admin', { accountType: 1, profile: profileOf('owner', 1) }),
    account(2, 'clerk', '陈思远', 'recorder', { profile: profileOf('clerk', 2, { sex: 1 }) }),
    account(3, 'packer', '刘佳宁', 'packer', { mainAccount: 'owner' }),
    account(4, 'weak', '王梓涵', 'recorder', { password: '123456', profile: profileOf('weak', 4) }),
    account(5, 'expiring', '何俊杰', 'channel_boss', {
      accountType: 6,
      expireTime: moment(5, '23:59:59'),
      profile: profileOf('expiring', 5, { sex: 1 }),
    }),
    ...employees.map(([username, realname, role], index) =>
      account(20 + index, username, realname, role, { mainAccount: 'owner', createTime: moment(-330 + index * 25, '10:05:00') }),
    ),
    ...colleagues(data).map(({ username, realname, orgCode, role, more }, index) => account(40 + index, username, realname, role, { orgCode, ...more })),
  ];
});

/** Who works in the department of the demo accounts. */
export const staff = (data: DataSet): Account[] =>
  accounts(data).filter((account) => !account.deleted && account.orgCode === department.orgCode);

/** After a change of roles or of a department's rights: the server obeys at once, the app knows after its next sign-in. */
export function refreshRights(data: DataSet): void {
  for (const account of accounts(data)) account.permissions = rightsOf(data, account);
}

export const roleNamesOf = ({ roleIds }: Pick<Account, 'roleIds'>): string =>
  systemRoles().filter((role) => roleIds.includes(role.id)).map((role) => role.roleName).join(',');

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

export const isWeakPassword = (password: string): boolean =>
  password.length < 6 || commonPasswords.has(password.toLowerCase());

interface Session {
  account: Account;
  expires: number;
}

const sessionLife = 12 * 3_600_000;
const sessions = seeded(() => new Map<string, Session>());

/** Opens a session for whoever has proved to be the account's user. */
export function enter(data: DataSet, account: Account): Response {
  if (account.deleted) return refuse('该账号已被删除，请联系管理员');
  if (account.status === 2) return refuse('该账号已被冻结，请联系管理员');
  if (account.expireTime < moment()) return refuse('该账号已过期，请联系管理员');
  return ok(signIn(data, account), '登录成功');
}

export function signIn(data: DataSet, account: Account): LoginResult {
  const token = randomBytes(24).toString('base64url');
  sessions(data).set(token, { account, expires: Date.now() + sessionLife });
  return { token, userInfo: userInfoOf(account), mustResetPassword: isWeakPassword(account.password) };
}

const isOpen = ({ deleted, status }: Account): boolean => !deleted && status === 1;

/** Whoever the token names; each use keeps the session alive. */
export function sessionUser(data: DataSet, token: string | undefined): Account | undefined {
  const session = token ? sessions(data).get(token) : undefined;
  if (!session || session.expires < Date.now() || !isOpen(session.account)) return undefined;
  session.expires = Date.now() + sessionLife;
  return session.account;
}

export function signOut(data: DataSet, token: string | undefined): void {
  sessions(data).delete(token ?? '');
}

/** A new password ends every session that the old one opened. */
export function setPassword(data: DataSet, account: Account, password: string): void {
  account.password = password;
  endSessions(data, account);
}

export function endSessions(data: DataSet, account: Account): void {
  for (const [token, session] of sessions(data)) if (session.account === account) sessions(data).delete(token);
}

function userInfoOf(account: Account): SessionUserInfo {
  const { id, username, realname, userCode, accountType, createTime, expireTime, orgCode } = account;
  const roleName = roleNamesOf(account);
  return { id, username, realname, userCode, accountType: accountType ?? undefined, roleName, createTime, expireTime, orgCode };
}
