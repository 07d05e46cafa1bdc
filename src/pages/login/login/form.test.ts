/*
 * Checks which gap loginFault reports first, without a page. Each row lays its gaps over a form
 * that is otherwise complete, and rows with two gaps fix the order: consent, the fields of the
 * mode from the top, then the slider.
 */
import { expect, test } from 'vitest';
import { loginFault, type LoginForm } from './form';

/**
 * The password is a single blank on purpose: it counts as filled in, while a blank name doesn't.
 */
const complete: LoginForm = { username: 'owner', mainAccount: 'owner', account: 'packer', password: ' ', captcha: 'A2B4' };
const ready = { privacyAccepted: true, sliderToken: 'solved' };

test.for([
  // mode, what is missing, told, what takes the focus
  ['account', {}, undefined, undefined],
  ['account', { username: '', privacyAccepted: false }, '请先同意隐私保护指引', 'consent'],
  ['account', { username: '  ', password: '' }, '请输入用户名', 'username'],
  ['account', { password: '', sliderToken: '' }, '请输入密码', 'password'],
  ['account', { sliderToken: '' }, '请先完成滑块验证', 'slider'],
  ['employee', { username: '', sliderToken: '' }, undefined, undefined],
  ['employee', { mainAccount: ' ', account: '' }, '请输入主账号', 'mainAccount'],
  ['employee', { account: ' ', password: '' }, '请输入员工账号', 'account'],
  ['employee', { password: '', captcha: '' }, '请输入密码', 'password'],
  ['employee', { captcha: '   ' }, '请输入验证码', 'captcha'],
] as const)('%s login with %o: %s', ([mode, missing, text, place]) => {
  // One object serves as both the form and the consent and slider state.
  const state = { ...complete, ...ready, ...missing };
  expect(loginFault(mode, state, state)).toEqual(text && { text, place });
});
