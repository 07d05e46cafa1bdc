/** Who is signed in, and what they may do as the server last told. */
import { ref } from 'vue';
import { clearStorage, onStoredElsewhere, readStorage } from '@/platform/storage';
import { dropHandovers } from './handover';
import { getStorageValue, removeStorageValue, setStorageValue, storageKeyPrefix } from './storage';

// The prefix stands in the names too, so that stored keys hold it twice. Existing installations rely on it.
const tokenKey = 'quenta_admin_token';
const userInfoKey = 'quenta_admin_userInfo';
const grantedKey = 'quenta_admin_permissionList';
const declaredKey = 'quenta_admin_allPermissionList';
const tenantKey = 'quenta_admin_tenant-id';
const pendingResetKey = 'pending_password_reset';

/** The signed-in user, as the login result tells. */
export interface SessionUserInfo {
  id?: string | number;
  username?: string;
  realname?: string;
  orgCode?: string;
  userCode?: string;
  /** 1 may always reset employees' passwords; 5 and 6 carry their user code in customer links. */
  accountType?: number | string;
  roleName?: string;
  gmtCreate?: string;
  createTime?: string;
  /** End of the account's validity. */
  expireTime?: string;
}

export function getToken(): string {
  return (getStorageValue(tokenKey) as string | null) ?? '';
}

export function setToken(token: string): void {
  setStorageValue(tokenKey, token);
  permissionsChanged();
}

/** Calls back when another window of the app has signed in or out. */
export const onSessionChangedElsewhere = (callback: () => void): (() => void) =>
  onStoredElsewhere((key) => (key === storageKeyPrefix + tokenKey || key === null) && callback());

export function getUserInfo(): SessionUserInfo | null {
  const info = getStorageValue(userInfoKey);
  return info !== null && typeof info === 'object' ? info : null;
}

export const displayNameOf = (user: SessionUserInfo | null): string => user?.realname || user?.username || '管理员';

export function setUserInfo(info: SessionUserInfo): void {
  setStorageValue(userInfoKey, info);
}

export function getTenantId(): string {
  return (getStorageValue(tenantKey) as string | null) || '0';
}

/** The two headers that name the session to the server; calls outside the request client send them as well. */
export function sessionHeaders(): Record<string, string> {
  return { 'X-Access-Token': getToken(), 'tenant-id': readStorage(tenantKey) || '0' };
}

/**
 * Ends the session. The user information and every other stored value stay. Until another one
 * begins, checks go by the former lists: what is still on the screen must not show what its user
 * may not see.
 */
export function clearSession(): void {
  removeStorageValue(tokenKey);
  removeStorageValue(grantedKey);
  removeStorageValue(declaredKey);
}

/** Wipes everything that the app keeps on the phone, and what pages have left for each other. */
export const clearAllStorage = (): void => clearStorageBut(() => false);

/** The same but for what `keep` names. */
export function clearStorageBut(keep: (key: string) => boolean): void {
  clearStorage(keep);
  dropHandovers();
  permissionsChanged();
}

export const markPasswordResetPending = (): void => setStorageValue(pendingResetKey, '1');
export const isPasswordResetPending = (): boolean => getStorageValue(pendingResetKey) === '1';
export const clearPasswordResetPending = (): void => removeStorageValue(pendingResetKey);

export type PermissionCode = string;

/** What the server sends where codes are listed: codes, or menu entries that hold some. */
type PermissionEntry =
  | PermissionCode
  | null
  | undefined
  | {
      action?: string;
      perms?: string;
      path?: string;
      meta?: { permissionList?: PermissionEntry[] };
      children?: PermissionEntry[];
    };

export function flattenPermissions(entries: unknown): PermissionCode[] {
  const codes = new Set<PermissionCode>();
  function walk(list: unknown): void {
    if (!Array.isArray(list)) return;
    for (const entry of list as PermissionEntry[]) {
      if (typeof entry === 'string') codes.add(entry);
      else if (entry) {
        for (const code of [entry.action, entry.perms, entry.path]) if (code) codes.add(code);
        walk(entry.meta?.permissionList);
        walk(entry.children);
      }
    }
  }
  walk(entries);
  codes.delete('');
  return [...codes];
}

/** Grows whenever a permission list changes; checks read it, so that screens follow. */
export const permissionVersion = ref(0);

interface CodeList {
  readonly list: PermissionCode[];
  readonly set: ReadonlySet<PermissionCode>;
}
/** The stored lists, read once: checks run hundreds of times a screen. */
const cache = new Map<string, CodeList>();

function codesOf(key: string): CodeList {
  let codes = cache.get(key);
  if (!codes) {
    const stored = getStorageValue(key);
    const list = Array.isArray(stored) ? (stored as PermissionCode[]) : [];
    codes = { list, set: new Set(list) };
    cache.set(key, codes);
  }
  return codes;
}

function storeCodes(key: string, entries: unknown): void {
  setStorageValue(key, flattenPermissions(entries));
  permissionsChanged();
}

function permissionsChanged(): void {
  resetPermissionCache();
  permissionVersion.value++;
}

const resetPermissionCache = (): void => cache.clear();

/** What this user may do. */
export const setPermissionList = (entries: unknown): void => storeCodes(grantedKey, entries);
export const getPermissionList = (): PermissionCode[] => codesOf(grantedKey).list;
export const getPermissionSet = (): ReadonlySet<PermissionCode> => codesOf(grantedKey).set;

/** Every code that the back office knows. */
export const setAllPermissionList = (entries: unknown): void => storeCodes(declaredKey, entries);
export const getAllPermissionList = (): PermissionCode[] => codesOf(declaredKey).list;
export const getAllPermissionSet = (): ReadonlySet<PermissionCode> => codesOf(declaredKey).set;
