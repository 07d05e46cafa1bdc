/** An account of the back office: what is kept of it, and what a new one starts with. */
import { department } from '../departments/departments.ts';
import { moment, newId, type DataSet } from '../store.ts';
import { rightsOf, systemRoles } from './permissions.ts';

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

export const demoPassword = 'Velquo-2026';

type NewAccount = Pick<Account, 'username' | 'realname' | 'roleIds'> & Partial<Account>;

/** In the department of the demo accounts unless another is named. It can sign in once it stands in `accounts`. */
export function newAccount(data: DataSet, fields: NewAccount): Account {
  const id = fields.id ?? newId();
  const { roleIds, orgCode = department.orgCode } = fields;
  return {
    id,
    password: demoPassword,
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

export const roleNamesOf = ({ roleIds }: Pick<Account, 'roleIds'>): string =>
  systemRoles().filter((role) => roleIds.includes(role.id)).map((role) => role.roleName).join(',');

/** Passwords that the server finds too common, whatever their characters. */
const commonPasswords = new Set(['123456', '12345678', '123456789', 'password', 'qwerty123', 'admin123', 'abc123', 'a123456']);

export const isWeakPassword = (password: string): boolean =>
  password.length < 6 || commonPasswords.has(password.toLowerCase());
