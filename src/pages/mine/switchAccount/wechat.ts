/** The accounts that a WeChat user may enter without a password. */
import { nativeShell } from '@/platform/shell';
import type { LoginResult } from '@/utils/login';
import { apiPost } from '@/utils/request';

export interface WechatBoundAccount {
  sysUserId: string | number;
  realname?: string;
  /** Login name. */
  account?: string;
  departName?: string;
  /** Absent when the binding was never used. */
  lastLoginTime?: string;
}

export const hasWechatLogin = (): boolean => Boolean(nativeShell()?.wechatLoginCode);

async function getWechatLoginCode(): Promise<string> {
  const code = await nativeShell()!.wechatLoginCode!().catch((error: unknown) => {
    throw error ?? new Error('微信登录失败');
  });
  if (!code) throw new Error('未获取到微信登录凭证');
  return code;
}

/** A code serves once, so each call takes a fresh one. */
async function post<Result>(path: string, data: object = {}) {
  const code = await getWechatLoginCode();
  return apiPost<Result>(`/sys/wxMini/auth/${path}`, { code, ...data }, { loading: false });
}

export const listBoundAccounts = () => post<WechatBoundAccount[]>('accounts');
export const enterBoundAccount = (sysUserId: string) => post<LoginResult>('switch', { sysUserId });
export const unbindAccount = (sysUserId: string) => post('unbind', { sysUserId });
