import { createApp } from 'vue';
import PhoneScreen from '@/platform/view/PhoneScreen.vue';
import { followVisibility } from '@/platform/app-state';
import { connectHistory, openedAddress } from '@/platform/history';
import { writeLog } from '@/platform/log';
import { configurePages, openFirstPage } from '@/platform/pages';
import { routes } from '@/pages';
import { routeOnLaunch } from '@/utils/launch';
import { installPrivacyGuard } from '@/utils/privacy';
import { tabBarItems } from '@/utils/tabs';

/** Starts the app in an element of the page. Returns the way to end it. */
export function startApp(container: Element): () => void {
  installPrivacyGuard();
  configurePages({ routes, tabs: tabBarItems });
  openFirstPage(openedAddress());
  const stops = [routeOnLaunch(), connectHistory(), followVisibility()];

  const app = createApp(PhoneScreen);
  app.config.errorHandler = (error) => writeLog('error', __here__, '[页面]', error);
  app.mount(container);
  return () => {
    for (const stop of stops) stop();
    app.unmount();
  };
}
