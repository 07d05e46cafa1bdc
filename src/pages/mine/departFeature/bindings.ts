import type { Id } from '@/api/values';

/** A WeChat account that hears of reports through the official account. */
export interface WxMpBind {
  id: Id;
  headimgurl?: string;
  nickname?: string;
  sysUserId?: Id;
  sysUserRealname?: string;
  sysUserUsername?: string;
  /** 1: the back-office account is gone. */
  sysUserDelFlag?: number;
}

export function bindingAccountText({ sysUserId, sysUserRealname: name, sysUserUsername: account, sysUserDelFlag }: WxMpBind): string {
  const text = name && account && name !== account ? `${name}（${account}）` : name || account || String(sysUserId || '-');
  return sysUserDelFlag === 1 ? `${text}（账号已删除）` : text;
}
