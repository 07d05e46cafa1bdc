/** The two ways to sign in as data: their fields, and what must be there before anything is sent. */
import type { LoginMode } from '@/utils/login';
import { longestPassword } from '@/utils/password';

export interface LoginForm {
  username: string;
  mainAccount: string;
  account: string;
  password: string;
  captcha: string;
}

interface LoginField {
  readonly name: keyof LoginForm;
  readonly label: string;
  readonly mark: string;
  readonly placeholder: string;
  /** Told when it is empty. */
  readonly missing: string;
  /** Further attributes of the input: what keyboards and password managers go by. */
  readonly input: Readonly<Record<string, string | number>>;
}

const nameInput = { maxlength: 64, autocapitalize: 'off', autocorrect: 'off', spellcheck: 'false' };

const password: LoginField = {
  name: 'password',
  label: '密码',
  mark: 'PW',
  placeholder: '输入密码',
  missing: '请输入密码',
  input: { type: 'password', maxlength: longestPassword, autocomplete: 'current-password' },
};

/** In the order in which they show and are checked. */
export const loginFields: Readonly<Record<LoginMode, readonly LoginField[]>> = {
  account: [
    {
      name: 'username',
      label: '用户名',
      mark: 'ID',
      placeholder: '输入用户名',
      missing: '请输入用户名',
      input: { ...nameInput, autocomplete: 'username' },
    },
    password,
  ],
  employee: [
    {
      name: 'mainAccount',
      label: '主账号',
      mark: 'MA',
      placeholder: '输入主账号',
      missing: '请输入主账号',
      input: { ...nameInput, autocomplete: 'off' },
    },
    {
      name: 'account',
      label: '员工账号',
      mark: 'EM',
      placeholder: '输入员工账号',
      missing: '请输入员工账号',
      input: { ...nameInput, autocomplete: 'username' },
    },
    password,
    {
      name: 'captcha',
      label: '验证码',
      mark: 'PIN',
      placeholder: '输入验证码',
      missing: '请输入验证码',
      input: { ...nameInput, maxlength: 4, autocapitalize: 'characters', autocomplete: 'off' },
    },
  ],
};

/** What is sent of the form: blanks belong to a password and to nothing else. */
export function sentForm(form: LoginForm): LoginForm {
  return {
    username: form.username.trim(),
    mainAccount: form.mainAccount.trim(),
    account: form.account.trim(),
    password: form.password,
    captcha: form.captcha.trim(),
  };
}

/** What takes the focus: a field, or one of the two other things to be done. */
export type LoginPlace = keyof LoginForm | 'consent' | 'slider';

/** The first thing that keeps the form from being sent, and where to mend it. */
export function loginFault(
  mode: LoginMode,
  form: LoginForm,
  { privacyAccepted, sliderToken }: { privacyAccepted: boolean; sliderToken: string },
): { text: string; place: LoginPlace } | undefined {
  if (!privacyAccepted) return { text: '请先同意隐私保护指引', place: 'consent' };
  const sent = sentForm(form);
  const empty = loginFields[mode].find((field) => !sent[field.name]);
  if (empty) return { text: empty.missing, place: empty.name };
  return mode === 'account' && !sliderToken ? { text: '请先完成滑块验证', place: 'slider' } : undefined;
}
