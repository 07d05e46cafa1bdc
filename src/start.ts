import { restartApp } from '@/platform/app-state';
import { openPagesOfAddress } from '@/platform/history';
import { configurePages } from '@/platform/pages';
import { mountPhone } from '@/platform/phone';
import { routes } from '@/pages';
import { routeOnLaunch } from '@/utils/launch';
import { installPrivacyGuard } from '@/utils/privacy';
import { onSessionChangedElsewhere } from '@/utils/session';
import { tabBarItems } from '@/utils/tabs';

/** Starts the app in an element of the page. Returns the way to end it. */
export function startApp(container: Element): () => void {
  installPrivacyGuard();
  configurePages({ routes, tabs: tabBarItems });
  openPagesOfAddress();
  // What this window shows and remembers belongs to the former account.
  const stops = [routeOnLaunch(), mountPhone(container), onSessionChangedElsewhere(restartApp)];
  return () => stops.forEach((stop) => stop());
}
