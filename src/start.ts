import { restartApp } from '@/platform/app-state';
import { openPagesOfAddress } from '@/platform/history';
import { configurePages } from '@/platform/pages';
import { mountPhone } from '@/platform/phone';
import { routes } from '@/pages';
import { routeOnLaunch } from '@/utils/launch';
import { installPrivacyGuard } from '@/utils/privacy';
import { getToken, onSessionChangedElsewhere } from '@/utils/session';
import { tabBarItems } from '@/utils/tabs';
import { hasUnsent, onSendAgain } from '@/utils/unsent';

/** Parcels that were scanned before a crash or a sign-out, whatever page is open now. */
function sendScanned(): void {
  if (!getToken()) return;
  const ignore = () => undefined;
  if (hasUnsent('collection')) import('@/pages/warehouse/collectScan/queue').then(({ collectQueue }) => collectQueue().resume(), ignore);
  if (hasUnsent('inbound')) import('@/composables/inboundQueue').then(({ inboundQueue }) => inboundQueue().sync(), ignore);
}

/** Starts the app in an element of the page. Returns the way to end it. */
export function startApp(container: Element): () => void {
  installPrivacyGuard();
  configurePages({ routes, tabs: tabBarItems });
  openPagesOfAddress();
  // What this window shows and remembers belongs to the former account.
  const stops = [routeOnLaunch(), mountPhone(container), onSessionChangedElsewhere(restartApp), onSendAgain(sendScanned)];
  return () => stops.forEach((stop) => stop());
}
