/** Captchas, logins, passwords, rights: what answers before and around a session. */
import { newArea, ok, refuse, text } from '../area.ts';
import { department } from '../departments/departments.ts';
import { signed } from '../signed.ts';
import { seeded, type DataSet } from '../store.ts';
import { isWeakPassword, type Account } from './account.ts';
import { accounts } from './accounts.ts';
import { characterImage, checkSlider, sliderPuzzle, useCharacters, useSliderToken } from './captcha.ts';
import { permissionLists } from './permissions.ts';
import { enter, setPassword, signOut } from './sessions.ts';

const mostWrongPasswords = 5;
/**
 * Ten minutes in milliseconds. The refusal below names the same time in its text, so change both
 * together.
 */
const lockTime = 10 * 60_000;

/** Wrong passwords in a row, by login name, also for names that nobody has. */
const failures = seeded(() => new Map<string, { count: number; last: number }>());

/**
 * Both logins end here once their captcha is used up. `name` is the key for counting failures and
 * need not be the account's username.
 */
function login(data: DataSet, name: string, account: Account | undefined, password: unknown): Response {
  const failed = failures(data).get(name);
  // The time runs from the last wrong password. Three failures up to 10:00 and a fourth at 10:09
  // count as 4 until 10:19; after that the count starts at 0 again.
  const recent = failed && Date.now() - failed.last < lockTime ? failed.count : 0;
  // Returns before anything is written, so tries during the lock do not prolong it.
  if (recent >= mostWrongPasswords) return refuse('密码错误次数过多，账号已锁定，请 10 分钟后再试');
  // An unknown name gets the same answer as a wrong password and is counted too, so the reply does
  // not tell which names exist.
  if (!account || account.password !== password) {
    failures(data).set(name, { count: recent + 1, last: Date.now() });
    return refuse('用户名或密码错误');
  }
  // The right password clears the count even if `enter` then refuses the account as frozen or
  // expired.
  failures(data).delete(name);
  return enter(data, account);
}

/** Open to everybody. */
export const entrance = newArea()
  .get('/sys/captcha/slider', (c) => ok(sliderPuzzle(c.var.data)))
  .post('/sys/captcha/slider/check', (c) => {
    const { token, x } = c.var.params;
    return checkSlider(c.var.data, text(token), Number(x)) ? ok(null, '验证通过') : refuse('验证失败，请重试');
  })
  .get('/sys/randomImage/:key', signed, (c) => ok(characterImage(c.var.data, c.req.param('key'))))
  .post('/sys/login', (c) => {
    const { username, password, sliderToken } = c.var.params;
    // The token is used up before the password is looked at, so each try costs a new puzzle.
    if (!useSliderToken(c.var.data, text(sliderToken))) return refuse('滑块验证已失效，请重新验证');
    const name = text(username);
    // Employees are left out: they sign in below, with their main account's name beside their own.
    const account = accounts(c.var.data).find((one) => !one.mainAccount && one.username === name);
    return login(c.var.data, name, account, password);
  })
  .post('/quenta/qntEmployee/login', (c) => {
    const { mainAccount, account, password, captcha, checkKey } = c.var.params;
    // As with the slider, the characters are spent first, whatever becomes of the password.
    if (!useCharacters(c.var.data, text(checkKey), text(captcha))) return refuse('验证码错误或已过期');
    const [main, name] = [text(mainAccount), text(account)];
    const employee = accounts(c.var.data).find((one) => one.mainAccount === main && one.username === name);
    // The joined key, such as 'owner/packer', keeps an employee's failures apart from those of a
    // main account called 'packer'.
    return login(c.var.data, `${main}/${name}`, employee, password);
  })
  .post('/sys/logout', (c) => {
    // Needs no valid session, since this area is mounted before the session check; an expired
    // token gets the same reply.
    signOut(c.var.data, c.req.header('X-Access-Token'));
    return ok(null, '退出登录成功');
  });

/** The one call that a session with a weak password may make. */
export const forcedReset = newArea().post('/sys/user/forceResetPassword', (c) => {
  const { oldPassword, newPassword } = c.var.params;
  const problem = passwordProblem(String(newPassword ?? ''));
  if (oldPassword !== c.var.user.password) return refuse('原密码错误');
  if (newPassword === oldPassword) return refuse('新密码不能与原密码相同');
  // Worked out above but reported last, so a wrong old password is named before any fault of the
  // new one.
  if (problem) return refuse(problem);
  // Ends the current session too, so the client must sign in again with the new password.
  setPassword(c.var.data, c.var.user, String(newPassword));
  return ok(null, '密码修改成功');
});

/**
 * Returns the first rule that the password breaks, or undefined if it keeps them all.
 */
function passwordProblem(password: string): string | undefined {
  if (password.length < 6 || password.length > 20) return '密码长度需为 6-20 位';
  // The fourth pattern takes whatever is no ASCII letter or digit, so spaces and Chinese
  // characters count as special. 'abc123' has two classes and passes, 'abcdefgh' has one.
  const classes = [/[A-Z]/, /[a-z]/, /[0-9]/, /[^A-Za-z0-9]/].filter((pattern) => pattern.test(password));
  if (classes.length < 2) return '密码至少包含大写字母、小写字母、数字、特殊字符中的两种';
  // Only three in a row count: 'aaa111' fails, 'aabbaa1' passes. The s flag lets the dot match
  // line breaks too.
  if (/(.)\1\1/s.test(password)) return '密码不能包含 3 个及以上重复字符';
  if (isWeakPassword(password)) return '该密码过于常见，请更换';
  return undefined;
}

/** The signed-in user's own affairs. */
export const ownAccount = newArea()
  .get('/sys/permission/getUserPermissionByToken', (c) => ok(permissionLists(c.var.user.permissions)))
  .put('/sys/user/updatePassword', (c) => {
    const { username, oldpassword, password, confirmpassword } = c.var.params;
    if (username !== c.var.user.username) return refuse('只能修改自己的密码');
    if (oldpassword !== c.var.user.password) return refuse('旧密码错误');
    if (typeof password !== 'string' || password.length < 6) return refuse('新密码至少 6 位');
    if (password === oldpassword) return refuse('新密码不能与旧密码相同');
    if (password !== confirmpassword) return refuse('两次输入密码不一致');
    setPassword(c.var.data, c.var.user, password);
    return ok(null, '密码修改成功');
  })
  .get('/quenta/qntEmployee/currentInfo', (c) => {
    const { id, username, mainAccount, realname } = c.var.user;
    // A main account gets a successful reply with null, not a refusal.
    return ok(mainAccount ? { id, account: username, mainAccount, realname, sysOrgCode: department.orgCode } : null);
  });

