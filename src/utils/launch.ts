import { writeLog } from '@/platform/log';
import { relaunch, topRoute } from '@/platform/pages';
import { apiBaseUrl } from '@/settings';
import { refreshPermissions } from './permission-refresh';
import { hasAcceptedPrivacy } from './privacy';
import { getToken, isPasswordResetPending } from './session';

/** Runs once when the app starts: background checks, and whether the user may stay on the opened page. */
export function routeOnLaunch(): void {
  writeLog('log', __here__, `[环境] 接口地址 = ${apiBaseUrl}`);
  if (isPasswordResetPending()) openLogin('?reset=1');
  else if (getToken() && hasAcceptedPrivacy()) void refreshPermissions({ silent: true });
  else openLogin();
}

function openLogin(query = ''): void {
  if (topRoute() !== 'pages/login/login') relaunch(`/pages/login/login${query}`);
}
