/*
 * Feeds both rule lists through passwordFault and checks the one message that each set of entries
 * yields, or undefined when it passes. As the first broken rule wins, rows that break several also
 * fix the order of the rules.
 */
import { expect, test } from 'vitest';
import { forcedResetRules, passwordChangeRules, passwordFault } from './password';

const length = '密码长度需为 6-20 位';
const classes = '密码至少包含大写字母、小写字母、数字、特殊字符中的两种';
const repeats = '密码不能包含 3 个及以上重复字符';

// Ab345678901234567890 has 20 characters and just passes. aaa111 equals the old password too, but
// repetition is judged earlier. A blank or é counts as a special character.
test.for([
  // old, new, repeated, message
  ['', '', '', '请输入原密码'],
  ['old', '', '', '请输入新密码'],
  ['old', 'Ab1', 'Ab1', length],
  ['old', 'Ab34567890123456789012', '', length],
  ['old', 'Ab345678901234567890', 'Ab345678901234567890', undefined],
  ['old', 'Ab3456', 'Ab3456', undefined],
  ['old', 'abcdef', 'abcdef', classes],
  ['old', 'abcde ', 'abcde ', undefined],
  ['old', 'abcdeé', 'abcdeé', undefined],
  ['old', 'ab1112', 'ab1112', repeats],
  ['old', 'aa1aa1', 'aa1aa1', undefined],
  ['Ab3456', 'Ab3456', 'other', '新密码不能与原密码相同'],
  ['aaa111', 'aaa111', 'aaa111', repeats],
  ['old', 'Ab3456', 'Ab345', '两次输入的密码不一致'],
] as const)('forced reset of "%s" to "%s", then "%s": %s', ([old, fresh, repeated, message]) => {
  expect(passwordFault({ old, new: fresh, repeated }, forcedResetRules)).toBe(message);
});

// 111111 passes here, though the forced reset would refuse it for its single character class.
test.for([
  ['', '123456', '123456', '请输入旧密码'],
  ['old', '', '', '请输入新密码'],
  ['old', '12345', '12345', '新密码至少 6 位'],
  ['123456', '123456', '', '新密码不能与旧密码相同'],
  ['old', '123456', '', '请确认新密码'],
  ['old', '123456', '1234567', '两次输入密码不一致'],
  ['old', '111111', '111111', undefined],
] as const)('change of "%s" to "%s", then "%s": %s', ([old, fresh, repeated, message]) => {
  expect(passwordFault({ old, new: fresh, repeated }, passwordChangeRules)).toBe(message);
});
