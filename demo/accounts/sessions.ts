/** Who has signed in. */
import { randomBytes } from 'node:crypto';
import type { LoginResult } from '../../src/utils/login.ts';
import type { SessionUserInfo } from '../../src/utils/session.ts';
import { ok, refuse } from '../area.ts';
import { moment, seeded, type DataSet } from '../store.ts';
import { isWeakPassword, roleNamesOf, type Account } from './account.ts';

/**
 * Holds the account object itself, not a copy or an id, so a freeze or deletion made elsewhere
 * shows at the next lookup. `expires` is in milliseconds, like Date.now().
 */
interface Session {
  account: Account;
  expires: number;
}

/**
 * Twelve hours in milliseconds: 43,200,000.
 */
const sessionLife = 12 * 3_600_000;
const sessions = seeded(() => new Map<string, Session>());

/** Opens a session for whoever has proved to be the account's user. */
export function enter(data: DataSet, account: Account): Response {
  if (account.deleted) return refuse('该账号已被删除，请联系管理员');
  if (account.status === 2) return refuse('该账号已被冻结，请联系管理员');
  if (account.expireTime < moment()) return refuse('该账号已过期，请联系管理员');
  return ok(signIn(data, account), '登录成功');
}

/**
 * Opens the session without any of the checks in `enter`, so a caller that comes here directly
 * must have settled them itself. The 24 random bytes give a token of 32 characters.
 */
export function signIn(data: DataSet, account: Account): LoginResult {
  const token = randomBytes(24).toString('base64url');
  sessions(data).set(token, { account, expires: Date.now() + sessionLife });
  return { token, userInfo: userInfoOf(account), mustResetPassword: isWeakPassword(account.password) };
}

/**
 * Asked again at each use of a token, because the status may change after the sign-in.
 */
const isOpen = ({ deleted, status }: Account): boolean => !deleted && status === 1;

/** Whoever the token names; each use keeps the session alive. */
export function sessionUser(data: DataSet, token: string | undefined): Account | undefined {
  const session = token ? sessions(data).get(token) : undefined;
  if (!session || session.expires < Date.now() || !isOpen(session.account)) return undefined;
  // The twelve hours start afresh: a session used at 10:00 runs until 22:00, and one more use at
  // 21:00 moves that to 09:00 the next day.
  session.expires = Date.now() + sessionLife;
  return session.account;
}

export function signOut(data: DataSet, token: string | undefined): void {
  // Deleting a token that the map lacks does nothing, so signing out twice does no harm.
  sessions(data).delete(token ?? '');
}

/** A new password ends every session that the old one opened. */
export function setPassword(data: DataSet, account: Account, password: string): void {
  // The session that asked for the change ends as well, so its user has to sign in again.
  account.password = password;
  endSessions(data, account);
}

export function endSessions(data: DataSet, account: Account): void {
  // A Map may lose entries while it is being walked. Accounts are compared as objects, so the
  // caller must pass the stored one.
  for (const [token, session] of sessions(data)) if (session.account === account) sessions(data).delete(token);
}

/**
 * Names each field that leaves the server, which keeps the password and the profile out of the
 * login reply.
 */
function userInfoOf(account: Account): SessionUserInfo {
  const { id, username, realname, userCode, accountType, createTime, expireTime, orgCode } = account;
  const roleName = roleNamesOf(account);
  return { id, username, realname, userCode, accountType: accountType ?? undefined, roleName, createTime, expireTime, orgCode };
}
