import { applyTabBarVisibility } from './permissions';
import { requestClient, type RequestOptions, type ResponseEnvelope } from './request';
import { getAllPermissionList, getPermissionList, getToken, setAllPermissionList, setPermissionList } from './session';

export interface UserPermissions {
  /** Granted entries. */
  auth?: unknown[] | null;
  /** Declared entries. */
  allAuth?: unknown[] | null;
  menu?: unknown[] | null;
}

export function fetchUserPermissions(
  token: string,
  options?: Partial<RequestOptions>,
): Promise<ResponseEnvelope<UserPermissions>> {
  return requestClient.request<UserPermissions>({
    url: '/sys/permission/getUserPermissionByToken',
    method: 'GET',
    data: { token },
    ...options,
  });
}

/** Takes over the lists of a good reply; any other leaves the stored ones as they are. */
export function storeUserPermissions(reply: ResponseEnvelope<UserPermissions>): boolean {
  if (!reply.success || !reply.result) return false;
  const { auth, allAuth, menu } = reply.result;
  const joined = (...lists: (unknown[] | null | undefined)[]) => lists.flatMap((list) => list ?? []);
  setPermissionList(joined(auth, menu));
  setAllPermissionList(joined(allAuth, menu));
  return true;
}

const forcedRefreshPause = 10_000;
let running: Promise<boolean> | undefined;
let lastSuccess = 0;

/** Asks the server for the lists again; true when they came. One refresh at a time, shared by all callers. */
export function refreshPermissions({ force = false, silent = false } = {}): Promise<boolean> {
  const token = getToken();
  if (!token) return Promise.resolve(false);
  if (running) return running;
  if (force && Date.now() - lastSuccess < forcedRefreshPause) return Promise.resolve(false);
  running = refresh(token, silent).finally(() => (running = undefined));
  return running;
}

/** For pages that may be opened before the lists have ever come. */
export async function loadMissingPermissions(): Promise<void> {
  if (getPermissionList().length === 0 || getAllPermissionList().length === 0) await refreshPermissions();
}

async function refresh(token: string, silent: boolean): Promise<boolean> {
  try {
    const reply = await fetchUserPermissions(token, silent ? { loading: false, silentError: true } : undefined);
    // A reply that comes after sign-out or a change of account is not this session's.
    if (token !== getToken() || !storeUserPermissions(reply)) return false;
    lastSuccess = Date.now();
    applyTabBarVisibility();
    return true;
  } catch {
    return false;
  }
}
