/*
 * Runs the sign-in page in two modes: an account with a slider puzzle, or an employee with a
 * picture captcha. submitLogin checks the form and calls login, whose reply leads to
 * completeLogin, to the forced password reset or to handleLoginFailure. A refused or failed
 * request uses up the captcha, so a new one is fetched for the current mode. loginSubmitting
 * blocks a second submit and a change of mode until the first has ended.
 */
import { onMounted, reactive, ref, shallowRef, watch, type Component } from 'vue';
import { toast } from '@/platform/notices';
import { onLoad } from '@/platform/pages';
import {
  completeLogin,
  readLastLoginProfile,
  saveLastLoginProfile,
  type LoginMode,
  type LoginResult,
} from '@/utils/login';
import { hasAcceptedPrivacy, setPrivacyAccepted } from '@/utils/privacy';
import { apiPost } from '@/utils/request';
import {
  clearPasswordResetPending,
  clearSession,
  getToken,
  isPasswordResetPending,
  markPasswordResetPending,
  setToken,
} from '@/utils/session';
import { loginFault, sentForm, type LoginForm, type LoginPlace } from './form';
import { useCaptchaImage } from './useCaptchaImage';

interface Screen {
  focusLoginField: (place: LoginPlace) => void;
  /** Asks for a new puzzle when the slider is on the screen. */
  refreshSlider: () => void;
}

/** State and rules of the sign-in page. Whatever fails, the form stays as it was typed. */
export function useLogin({ focusLoginField, refreshSlider }: Screen) {
  const form = reactive<LoginForm>({ username: '', mainAccount: '', account: '', password: '', captcha: '' });
  const loginMode = ref<LoginMode>('account');
  const loginSubmitting = ref(false);
  const privacyAccepted = ref(hasAcceptedPrivacy());
  /** Of the solved puzzle; empty while one must be solved. */
  const sliderToken = ref('');
  const { captchaImage, captchaKey, captchaLoading, loadCaptchaImage } = useCaptchaImage();
  // What was typed belongs to the former picture, and would leave no room for the new one's characters.
  watch(captchaKey, () => (form.captcha = ''));
  /** Few users ever see the dialog, so its code comes when it is needed. */
  const resetDialog = shallowRef<Component>();
  const resetDialogVisible = ref(false);
  // Set in onLoad and read in onMounted, so onLoad has to run first.
  let expiredEntry = false;

  onLoad((query) => {
    expiredEntry = query.expired === '1';
    const profile = readLastLoginProfile();
    if (profile) {
      // login saves the mode and names without the password, so the user still has to type that.
      const { mode, ...names } = profile;
      loginMode.value = mode;
      Object.assign(form, names);
    }
    // A reset that was left open comes back only while its token is still there; without one the
    // mark is dropped and the normal sign-in follows.
    if (query.reset !== '1' && !isPasswordResetPending()) return;
    if (getToken()) void openResetDialog();
    else clearPasswordResetPending();
  });

  onMounted(() => {
    if (loginMode.value === 'employee') void loadCaptchaImage();
    if (expiredEntry) focusLoginField('password');
  });

  function switchLoginMode(mode: LoginMode): void {
    // A switch during a request would make handleLoginFailure renew the captcha of the wrong mode.
    if (mode === loginMode.value || loginSubmitting.value) return;
    loginMode.value = mode;
    Object.assign(form, { password: '', captcha: '' });
    sliderToken.value = '';
    // The slider brings its first puzzle itself.
    if (mode === 'employee') void loadCaptchaImage();
    focusLoginField(mode === 'employee' ? 'mainAccount' : 'username');
  }

  function togglePrivacyConsent(): void {
    privacyAccepted.value = !privacyAccepted.value;
    setPrivacyAccepted(privacyAccepted.value);
  }

  async function submitLogin(): Promise<void> {
    if (loginSubmitting.value) return;
    const fault = loginFault(loginMode.value, form, {
      privacyAccepted: privacyAccepted.value,
      sliderToken: sliderToken.value,
    });
    if (fault) {
      toast(fault.text);
      focusLoginField(fault.place);
      return;
    }
    loginSubmitting.value = true;
    try {
      await login();
    } catch (error) {
      // The message in the reply's data goes before the error's own; with neither, the default
      // text is shown.
      const { data, message } = error as { data?: { message?: unknown }; message?: unknown };
      handleLoginFailure(data?.message ?? message);
    } finally {
      loginSubmitting.value = false;
    }
  }

  async function login(): Promise<void> {
    const { username, mainAccount, account, password, captcha } = sentForm(form);
    // Read before the await, so the profile is saved under the mode that was sent.
    const mode = loginMode.value;
    const names = mode === 'employee' ? { mainAccount, account } : { username };
    const reply = await (mode === 'employee'
      ? apiPost<LoginResult>('/quenta/qntEmployee/login', { ...names, password, captcha, checkKey: captchaKey.value })
      : apiPost<LoginResult>('/sys/login', { ...names, password, sliderToken: sliderToken.value }));
    // An unsuccessful reply gives an empty object here, so token is undefined and the reply's
    // message is shown as a failure.
    const { token, mustResetPassword } = (reply.success && reply.result) || {};
    if (!token) return handleLoginFailure(reply.message);

    saveLastLoginProfile({ mode, ...names });
    if (mustResetPassword) {
      // Token and mark are stored before the dialog opens, because onLoad looks for both when it
      // has to bring the dialog back.
      setToken(token);
      markPasswordResetPending();
      await openResetDialog();
    } else {
      await completeLogin(reply);
    }
  }

  function handleLoginFailure(message: unknown): void {
    renewCaptcha();
    if (loginMode.value === 'employee') focusLoginField('captcha');
    toast(String(message ?? '').trim() || '登录失败，请重试', { duration: 2500 });
  }

  /** Each captcha serves one attempt. */
  function renewCaptcha(): void {
    sliderToken.value = '';
    if (loginMode.value === 'employee') void loadCaptchaImage();
    else refreshSlider();
  }

  async function openResetDialog(): Promise<void> {
    try {
      // The component is kept after the first import, so later openings don't load it again. A
      // failed import ends the reset, since the user couldn't finish it without the dialog.
      resetDialog.value ??= (await import('./ForceResetPasswordPopup.vue')).default;
      resetDialogVisible.value = true;
    } catch {
      endPasswordReset('网络请求失败');
    }
  }

  /** Changed or given up: the session of the reset is over, and the user signs in again. */
  function endPasswordReset(text?: string): void {
    clearPasswordResetPending();
    // Drops the token that login stored for the reset, so it can't serve as a normal session.
    clearSession();
    resetDialogVisible.value = false;
    form.password = '';
    renewCaptcha();
    if (text) toast(text, { duration: 2500 });
  }

  return {
    form,
    loginMode,
    loginSubmitting,
    privacyAccepted,
    sliderToken,
    captchaImage,
    captchaLoading,
    loadCaptchaImage,
    resetDialog,
    resetDialogVisible,
    switchLoginMode,
    togglePrivacyConsent,
    submitLogin,
    endPasswordReset,
  };
}
