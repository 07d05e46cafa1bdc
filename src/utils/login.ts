/** What surrounds a sign-in: the remembered account, and the way from a good reply into the app. */
import { relaunch } from '@/platform/pages';
import { refreshAllDicts, resetDictCache } from './dict';
import { dropHandovers } from './handover';
import { applyTabBarVisibility, getFirstVisibleTabPath } from './permissions';
import { fetchUserPermissions, storeUserPermissions } from './permission-refresh';
import type { ResponseEnvelope } from './request';
import { clearSession, clearStorageBut, setToken, setUserInfo, type SessionUserInfo } from './session';
import { getStorageValue, setStorageValue } from './storage';
import { isUnsentKey } from './unsent';

export interface LoginResult {
  token?: string;
  userInfo?: SessionUserInfo;
  /** The session may not be used before the password is changed. */
  mustResetPassword?: boolean;
}

export type LoginMode = 'account' | 'employee';

/** The last successful sign-in. Never holds a password. */
interface LastLoginProfile {
  mode: LoginMode;
  username: string;
  mainAccount: string;
  account: string;
}

const profileKey = 'last_login_profile';

const normalizeLoginMode = (mode: unknown): LoginMode => (mode === 'employee' ? 'employee' : 'account');

function profileOf(stored: Partial<Record<keyof LastLoginProfile, unknown>>): LastLoginProfile {
  const text = (value: unknown) => (value === null || value === undefined ? '' : String(value));
  return {
    mode: normalizeLoginMode(stored.mode),
    username: text(stored.username),
    mainAccount: text(stored.mainAccount),
    account: text(stored.account),
  };
}

export function saveLastLoginProfile(profile: Partial<LastLoginProfile> | null | undefined): void {
  if (profile) setStorageValue(profileKey, { ...profileOf(profile), updatedAt: Date.now() });
}

export function readLastLoginProfile(): LastLoginProfile | null {
  const stored = getStorageValue(profileKey);
  return stored !== null && typeof stored === 'object' && !Array.isArray(stored) ? profileOf(stored) : null;
}

/** Signs out on this phone: everything of the account goes but its last login profile and what it has not yet sent. */
export function forgetAccount(): void {
  const profile = readLastLoginProfile();
  clearStorageBut(isUnsentKey);
  resetDictCache();
  saveLastLoginProfile(profile);
}

/** Takes over the session of a login reply and enters the app; false when the reply holds none. */
export async function completeLogin(reply: ResponseEnvelope<LoginResult>): Promise<boolean> {
  const { token, userInfo } = reply.result ?? {};
  if (!token) return false;
  // The former session may have been another account's, and need not have ended by signing out.
  clearSession();
  resetDictCache();
  dropHandovers();
  setToken(token);
  if (userInfo) setUserInfo(userInfo);
  await loadPermissionsAndEnter(token);
  return true;
}

/** Loads the permission lists and opens the first tab that they allow. Missing lists don't stop the sign-in. */
async function loadPermissionsAndEnter(token: string): Promise<void> {
  const reply = await fetchUserPermissions(token).catch(() => undefined);
  if (reply) storeUserPermissions(reply);
  void refreshAllDicts();
  applyTabBarVisibility();
  relaunch(getFirstVisibleTabPath());
}
