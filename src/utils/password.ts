/** What a new password must be like before it is sent. Whether it is too common is the server's decision. */

/** As many characters as the box of the sign-in page takes: a longer one could never be entered there. */
export const longestPassword = 64;

export interface PasswordEntries {
  old: string;
  new: string;
  /** The new one again. */
  repeated: string;
}

interface PasswordRule {
  readonly broken: (entries: PasswordEntries) => boolean;
  readonly message: string;
}

const characterClasses = [/[A-Z]/, /[a-z]/, /[0-9]/, /[^A-Za-z0-9]/];
const classesIn = (password: string): number => characterClasses.filter((some) => some.test(password)).length;

/** For an account whose weak password must be replaced. */
export const forcedResetRules: readonly PasswordRule[] = [
  { broken: (entry) => !entry.old, message: '请输入原密码' },
  { broken: (entry) => !entry.new, message: '请输入新密码' },
  { broken: (entry) => entry.new.length < 6 || entry.new.length > 20, message: '密码长度需为 6-20 位' },
  {
    broken: (entry) => classesIn(entry.new) < 2,
    message: '密码至少包含大写字母、小写字母、数字、特殊字符中的两种',
  },
  { broken: (entry) => /(.)\1\1/u.test(entry.new), message: '密码不能包含 3 个及以上重复字符' },
  { broken: (entry) => entry.new === entry.old, message: '新密码不能与原密码相同' },
  { broken: (entry) => entry.new !== entry.repeated, message: '两次输入的密码不一致' },
];

/** For a signed-in user who chooses another password; no upper length, no character classes. */
export const passwordChangeRules: readonly PasswordRule[] = [
  { broken: (entry) => !entry.old, message: '请输入旧密码' },
  { broken: (entry) => !entry.new, message: '请输入新密码' },
  { broken: (entry) => entry.new.length < 6, message: '新密码至少 6 位' },
  { broken: (entry) => entry.new === entry.old, message: '新密码不能与旧密码相同' },
  { broken: (entry) => !entry.repeated, message: '请确认新密码' },
  { broken: (entry) => entry.new !== entry.repeated, message: '两次输入密码不一致' },
];

/** The message of the first broken rule. */
export function passwordFault(entries: PasswordEntries, rules: readonly PasswordRule[]): string | undefined {
  return rules.find((rule) => rule.broken(entries))?.message;
}
