/** The bound accounts, the one chosen at sign-in, and what can be done with each. */
import { computed, ref } from 'vue';
import { ask, showOverlay, toast } from '@/platform/notices';
import { navigateBack, onLoad, usePage } from '@/platform/pages';
import { completeLogin } from '@/utils/login';
import { getUserInfo } from '@/utils/session';
import {
  enterBoundAccount,
  hasWechatLogin,
  listBoundAccounts,
  unbindAccount,
  type WechatBoundAccount,
} from './wechat';

/**
 * The id may come as a number or a string, while the route and the session are compared as
 * strings. Use this for every comparison, or 7 and "7" count as two accounts.
 */
export const idOf = (account: WechatBoundAccount): string => String(account.sysUserId);

/**
 * The page hands its route parameters to onLoad, which sets the mode and the first choice and then
 * loads the list. From there choose, enterSelected and unbind act on the list; each returns at
 * once while busy is set, so no two of them send requests together. Errors end in a toast, and the
 * state is released in a finally block.
 */
export function useBoundAccounts() {
  const page = usePage();
  const wechatUnsupported = !hasWechatLogin();
  const currentUserId = String(getUserInfo()?.id ?? '');

  /** "login" picks the account of a sign-in, "switch" leaves the current one for another. */
  const switchMode = ref<'login' | 'switch'>('switch');
  const defaultAccountId = ref('');
  const selectedAccountId = ref('');
  const boundAccounts = ref<WechatBoundAccount[]>([]);
  // True from the start, so that the page doesn't pass for an empty list before the first load.
  // Without a WeChat login nothing is loaded, so it must start as false.
  const accountsLoading = ref(!wechatUnsupported);
  const accountsFailed = ref(false);
  const accountSwitching = ref(false);
  // The id of the account being unbound; empty when none is.
  const unbindingAccountId = ref('');
  const busy = computed(() => accountSwitching.value || unbindingAccountId.value !== '');

  onLoad(({ mode, defaultId = '' }) => {
    switchMode.value = mode === 'login' ? 'login' : 'switch';
    defaultAccountId.value = defaultId;
    // Without a default in the route, the account that is signed in counts as chosen.
    selectedAccountId.value = defaultId || currentUserId;
    page.title = mode === 'login' ? '选择登录账号' : '切换账号';
    if (!wechatUnsupported) void load();
  });

  // Never rejects, so callers may leave it unawaited. A lost reply, a refusal and a result that is
  // no array all count as failed, and the accounts listed before stay in place.
  async function load(): Promise<void> {
    accountsLoading.value = true;
    const reply = await listBoundAccounts().catch(() => undefined);
    const accounts = reply?.success ? reply.result : undefined;
    accountsFailed.value = !Array.isArray(accounts);
    if (Array.isArray(accounts)) {
      boundAccounts.value = accounts;
      alignSelection();
    }
    accountsLoading.value = false;
  }

  /** At sign-in one of the listed accounts is always chosen. */
  function alignSelection(): void {
    // With the ids 1 and 2 and the default "gone", both default and choice become 1. Once 1 is
    // unbound, both become 2.
    const ids = boundAccounts.value.map(idOf);
    if (switchMode.value !== 'login' || !ids[0]) return;
    if (!ids.includes(defaultAccountId.value)) defaultAccountId.value = ids[0];
    // Comes after the default was put right, since the choice falls back to it.
    if (!ids.includes(selectedAccountId.value)) selectedAccountId.value = defaultAccountId.value;
  }

  function choose(account: WechatBoundAccount): void {
    if (busy.value) return;
    // At sign-in a tap only marks the account, and enterSelected does the rest. When switching, a
    // tap enters at once, and a tap on the current account merely goes back.
    if (switchMode.value === 'login') selectedAccountId.value = idOf(account);
    else if (idOf(account) === currentUserId) navigateBack();
    else void enter(idOf(account));
  }

  function enterSelected(): void {
    const selected = boundAccounts.value.find((account) => idOf(account) === selectedAccountId.value);
    if (busy.value) return;
    if (selected) void enter(idOf(selected));
    else toast('请选择登录账号');
  }

  // Doesn't check busy itself: its callers must do so first.
  async function enter(id: string): Promise<void> {
    accountSwitching.value = true;
    const hideOverlay = showOverlay('登录中');
    try {
      const reply = await enterBoundAccount(id);
      // A success without a token can't sign anyone in, so it is handled as a refusal. Throwing
      // leads it to the same message as a failed request.
      if (!reply.success || !reply.result?.token) throw new Error(reply.message || '登录失败');
      // Awaited, so that the overlay stays until the login is complete and its errors are told
      // here too.
      await completeLogin(reply);
    } catch (error) {
      tell(error, '登录失败，请重试');
    } finally {
      accountSwitching.value = false;
      hideOverlay();
    }
  }

  async function unbind(account: WechatBoundAccount): Promise<void> {
    if (busy.value) return;
    const id = idOf(account);
    const name = account.realname || account.account || '该账号';
    const content = `确认解除当前微信与「${name}」的免密登录绑定？解绑后下次不能再用该微信直接进入此账号。`;
    // Nothing is marked as being unbound until the question is answered with yes.
    if (!(await ask({ title: '解绑账号', content, confirmText: '解绑', danger: true }))) return;
    unbindingAccountId.value = id;
    const hideOverlay = showOverlay('解绑中');
    try {
      const reply = await unbindAccount(id);
      if (!reply.success) throw new Error(reply.message || '解绑失败');
      toast('解绑成功', { icon: 'success' });
      // The account is taken out at once, without waiting for the reload, and the choice is
      // aligned to what remains. Should the reload below fail, this shorter list stays.
      boundAccounts.value = boundAccounts.value.filter((other) => idOf(other) !== id);
      alignSelection();
      void load();
    } catch (error) {
      tell(error, '解绑失败，请重试');
    } finally {
      unbindingAccountId.value = '';
      hideOverlay();
    }
  }

  return {
    wechatUnsupported,
    currentUserId,
    switchMode,
    defaultAccountId,
    selectedAccountId,
    boundAccounts,
    accountsLoading,
    accountsFailed,
    load,
    accountSwitching,
    unbindingAccountId,
    choose,
    enterSelected,
    unbind,
  };
}

/**
 * Accepts whatever was thrown, even undefined; an empty message gives way to the fallback.
 */
function tell(error: unknown, fallback: string): void {
  toast((error as { message?: string } | undefined)?.message || fallback);
}
