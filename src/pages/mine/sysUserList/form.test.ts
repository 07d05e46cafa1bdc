/*
 * Checks with which message the form of a back-office user refuses its input, without showing the
 * form. Each case changes a few values of an otherwise complete record, and formError tells the
 * first objection among the rows. The cases therefore fix the order of the rows as well as the
 * rules of single fields.
 */
import { expect, test } from 'vitest';
import { formError } from '@/components/form/rows';
import { sysUserForm, sysUserFormGroups } from './form';
import { createSysUserOptions } from './options';

/**
 * Flattened, because the order of the checks runs across the cards. The empty reason says that
 * roles and departments are known.
 */
const rows = sysUserFormGroups(createSysUserOptions(), () => '').flatMap((group) => group.rows);
/**
 * Passes as it stands, so an error can only stem from the change.
 */
const complete = { username: 'linxf', password: 'Abc-123', confirmpassword: 'Abc-123', realname: '林晓峰', workNo: 'G1', phone: '13800010001' };
/**
 * The change is spread last and wins. sysUserForm() adds the empty id of a new user, without which
 * the password rows wouldn't be shown.
 */
const errorWith = (change: object) => formError(rows, { ...sysUserForm(), ...complete, ...change });

const wrongPhone = '请输入正确格式的手机号';
const wrongEmail = '请输入正确的邮箱';
const wrongLandline = '请输入正确的座机号码';

// Blanks around a phone number are forgiven, blanks within it are not. A password of two spaces
// counts as filled in.
test.each([
  [{}, undefined],
  // Of several faults the first is told.
  [{ username: ' ', password: '', phone: '' }, '请输入用户账号'],
  [{ password: '', realname: '' }, '请输入登录密码'],
  [{ confirmpassword: 'abc-123', realname: '' }, '两次输入的密码不一致'],
  [{ confirmpassword: '' }, '两次输入的密码不一致'],
  [{ password: '  ', confirmpassword: '  ' }, undefined],
  [{ realname: ' ', workNo: '' }, '请输入用户姓名'],
  [{ workNo: '', phone: '' }, '请输入工号'],
  [{ phone: ' ', email: 'x' }, '请输入手机号'],
  [{ phone: ' 19900010001 ' }, undefined],
  [{ phone: '12800010001' }, wrongPhone],
  [{ phone: '1380001000' }, wrongPhone],
  [{ phone: '138 0001 0001' }, wrongPhone],
  [{ phone: '8613800010001' }, wrongPhone],
  [{ email: 'a.b+c-d@vel-quo.example.cn' }, undefined],
  [{ email: ' ' }, wrongEmail],
  [{ email: 'a@b' }, wrongEmail],
  [{ email: 'a@b@c.cn' }, wrongEmail],
  [{ email: 'a b@c.cn', telephone: '1' }, wrongEmail],
  [{ telephone: '010-12345678' }, undefined],
  [{ telephone: '0571-1234567' }, undefined],
  [{ telephone: '010-02345678' }, wrongLandline],
  [{ telephone: '10-12345678' }, wrongLandline],
  [{ telephone: '010-123456' }, wrongLandline],
  [{ telephone: '010-123456789' }, wrongLandline],
  [{ telephone: '01012345678' }, wrongLandline],
  // Nobody is asked for the password of an account that has one.
  [{ id: '7', password: '', confirmpassword: '' }, undefined],
])('%j → %s', (change, error) => expect(errorWith(change)).toBe(error));
