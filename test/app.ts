/**
 * Opens the whole app against the stand-in back end, as a user of the given demo account:
 *
 *   await openApp('/pages/mine/projectList', { as: 'owner' });
 *   await page.getByRole('button', { name: '新增' }).click();
 *   expect(await requests('/quenta/qntProject/add')).toMatchObject([{ body: { … } }]);
 *
 * Each call starts with fresh data, empty storage and an empty page stack. Machines that run
 * tests are busy: where a pause decides (typing, double taps), stop the clock with fake timers,
 * and for what happens while a reply is on its way, hold it back as `hold.ts` tells.
 */
import { afterEach, expect } from 'vitest';
import { routes } from '@/pages';
import { cancelQuestions, currentToast } from '@/platform/notices';
import { configurePages } from '@/platform/pages';
import { resetDictCache } from '@/utils/dict';
import { setPrivacyAccepted } from '@/utils/privacy';
import { storeUserPermissions, type UserPermissions } from '@/utils/permission-refresh';
import { apiGet, type ResponseEnvelope } from '@/utils/request';
import { clearAllStorage, setToken, setUserInfo } from '@/utils/session';
import type { LoginResult } from '@/utils/login';
import { tabBarItems } from '@/utils/tabs';
import { startApp } from '@/start';
import { beforePress } from './presses';
import type { Fault, SeenRequest } from '../demo/control';

let stopApp: (() => void) | undefined;
const { setTimeout } = window;

afterEach(async () => {
  stopApp?.();
  stopApp = undefined;
  // What the app goes on to ask for after a late reply would count for the next test.
  await settled();
  document.body.replaceChildren();
  currentToast.value = undefined;
  cancelQuestions();
});

const control = '/jeecg-boot/demo';

/** Calls whose reply has not come whole. */
const underWay = new Set<Promise<unknown>>();
const { fetch: send } = window;
window.fetch = (...call) => {
  const reply = send(...call);
  const whole = reply.then((response) => response.clone().arrayBuffer());
  underWay.add(whole);
  const end = () => underWay.delete(whole);
  whole.then(end, end);
  return reply;
};

/** The page has opened, and what the app has asked for has come, with what it has asked for thereupon; but for what is held back. */
async function settled(): Promise<void> {
  do {
    await Promise.allSettled(underWay);
    await new Promise((resolve) => setTimeout(resolve));
  } while (underWay.size > 0 || document.querySelector('.phone-loading'));
}
// What happens when a press comes sooner is tested with `hold.ts`; otherwise the machine would decide.
beforePress(['click', 'dblClick', 'fill', 'clear', 'selectOptions'], async (pressed) => {
  await settled();
  // What has come up may ask for something, too.
  if (pressed.elements().length > 0) return;
  await expect.poll(() => pressed.elements().length).not.toBe(0);
  await settled();
});

/** A control call of the stand-in back end; `demo/control.ts` lists them. */
export async function tellServer<Result>(path: string, body: unknown): Promise<Result> {
  const reply = await fetch(`${control}/${path}`, { method: 'POST', body: JSON.stringify(body) });
  return ((await reply.json()) as ResponseEnvelope<Result>).result as Result;
}

let profile = '';

/** Empties the phone and gives it a data set of its own on the server. */
export function freshPhone(): void {
  stopApp?.();
  configurePages({ routes, tabs: tabBarItems });
  clearAllStorage();
  // What lives on from an earlier test learns of it as from another window.
  window.dispatchEvent(new StorageEvent('storage'));
  resetDictCache();
  if (profile) void send(`${control}/data/${profile}`, { method: 'DELETE' });
  profile = String(Math.random());
  document.cookie = `velquo_demo=${profile}; path=/`;
}

/** Signs in without the sign-in page. */
export async function signIn(account: string): Promise<void> {
  const login = await tellServer<LoginResult>('session', { account });
  setToken(login.token!);
  setUserInfo(login.userInfo!);
  setPrivacyAccepted(true);
  storeUserPermissions(await apiGet<UserPermissions>('/sys/permission/getUserPermissionByToken'));
}

export async function openApp(address: string, { as }: { as?: string } = {}): Promise<void> {
  freshPhone();
  if (as) await signIn(as);
  startAt(address);
}

/** Starts the app with what the phone holds. */
export function startAt(address: string): void {
  stopApp?.();
  history.replaceState(null, '', `#${address}`);
  const container = document.createElement('div');
  container.id = 'app';
  document.body.replaceChildren(container);
  stopApp = startApp(container);
}

/** What the server got under a path since the app was opened, with all that the app has sent by now. */
export async function requests(path: string): Promise<SeenRequest[]> {
  await settled();
  const reply = await fetch(`${control}/requests`);
  const { result } = (await reply.json()) as ResponseEnvelope<SeenRequest[]>;
  return result!.filter((request) => request.path.startsWith(path));
}

/** Makes the next matching request slow or faulty. */
export async function nextRequest(fault: Fault): Promise<void> {
  await settled();
  return tellServer('next', fault);
}
