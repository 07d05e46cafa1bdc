import { ask, toast } from '@/platform/notices';
import { serverAnswers } from '@/utils/request';

/**
 * Tells why a user's password was not changed. After a lost reply the new one may count already: whoever doesn't know
 * tries again, or signs in, with the old one and is refused.
 */
export function usePasswordFailure(otherwise: string, duration?: number): (text: string | undefined) => void {
  let lost = false;
  return (text = '') => {
    lost ||= !serverAnswers.value;
    if (!lost) return toast(text || otherwise, { duration });
    const title = serverAnswers.value ? text || otherwise : '没有收到修改结果';
    void ask({ title, content: '新密码可能已经生效。如果旧密码不能用了，请用新密码登录。', confirmText: '知道了', noCancel: true });
  };
}
