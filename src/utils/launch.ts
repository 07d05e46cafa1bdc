import { writeLog } from '@/platform/log';
import { relaunch, topRoute } from '@/platform/pages';
import { apiBaseUrl } from '@/settings';
import { autoCheckAppUpdate } from './app-update';
import { checkScanFormats } from './app-scanner/formats';
import { refreshPermissions } from './permission-refresh';
import { applyTabBarVisibility, getFirstVisibleTabPath } from './permissions';
import { hasAcceptedPrivacy } from './privacy';
import { getToken, isPasswordResetPending } from './session';

/** What may wait until the first screen stands, with its delay. */
const laterChecks: [milliseconds: number, check: () => unknown][] = [
  [800, checkScanFormats],
  [1500, autoCheckAppUpdate],
];

/**
 * Runs once when the app starts: background checks, and whether the user may stay on the opened
 * page. Returns the way to call off the checks that have not begun.
 */
export function routeOnLaunch(): () => void {
  writeLog('log', __here__, `[环境] 接口地址 = ${apiBaseUrl}`);
  const timers = laterChecks.map(([delay, check]) => setTimeout(check, delay));
  if (isPasswordResetPending()) openLogin('?reset=1');
  else if (getToken() && hasAcceptedPrivacy()) enter();
  else openLogin();
  return () => timers.forEach((timer) => clearTimeout(timer));
}

const isAtLogin = (): boolean => topRoute() === 'pages/login/login';

function openLogin(query = ''): void {
  if (!isAtLogin()) relaunch(`/pages/login/login${query}`);
}

function enter(): void {
  applyTabBarVisibility();
  // Its address was kept from before the sign-in.
  if (isAtLogin()) relaunch(getFirstVisibleTabPath());
  void refreshPermissions({ silent: true });
}
