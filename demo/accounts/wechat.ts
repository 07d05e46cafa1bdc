/** Accounts that a WeChat user may enter without a password. Every login code stands for the same user. */
import { newArea, ok, refuse, text } from '../area.ts';
import { department } from '../departments/departments.ts';
import { moment, seeded } from '../store.ts';
import { accounts } from './accounts.ts';
import { enter } from './sessions.ts';

/**
 * The index counts the accounts left by the filter, in their stored order, so the third one starts
 * without a login time. Each entry holds the stored account object, so later changes to it show
 * here.
 */
const bindings = seeded((data) =>
  accounts(data)
    .filter((account) => ['owner', 'clerk', 'expiring'].includes(account.username))
    .map((account, index) => ({ account, lastLoginTime: index === 2 ? undefined : moment(-index, '08:42:10') })),
);

/** Open to everybody: the login code stands in for a session. */
export const wechatAccounts = newArea()
  .use('/sys/wxMini/auth/*', async (c, next) => (text(c.var.params.code) ? next() : refuse('微信登录凭证无效')))
  .post('/sys/wxMini/auth/accounts', (c) =>
    ok(
      bindings(c.var.data).map(({ account, lastLoginTime }) => ({
        sysUserId: account.id,
        realname: account.realname,
        account: account.username,
        departName: department.departName,
        lastLoginTime,
      })),
    ),
  )
  .post('/sys/wxMini/auth/switch', (c) => {
    // Only accounts in the bindings can be entered; any other id is refused, even if the account
    // exists.
    const bound = bindings(c.var.data).find(({ account }) => account.id === text(c.var.params.sysUserId));
    if (!bound) return refuse('该账号未绑定当前微信');
    bound.lastLoginTime = moment();
    // The binding replaces the password and nothing else: `enter` still refuses a deleted, frozen
    // or expired account.
    return enter(c.var.data, bound.account);
  })
  .post('/sys/wxMini/auth/unbind', (c) => {
    const list = bindings(c.var.data);
    const index = list.findIndex(({ account }) => account.id === text(c.var.params.sysUserId));
    if (index < 0) return refuse('该账号未绑定当前微信');
    // Changes the kept array itself, so the binding stays gone for later calls. The account and
    // its open sessions remain.
    list.splice(index, 1);
    return ok(null, '解绑成功');
  });
