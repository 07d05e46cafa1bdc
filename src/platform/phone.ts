import { createApp } from 'vue';
import { followVisibility } from './app-state';
import { connectHistory } from './history';
import { writeLog } from './log';
import { followLooksAway } from './look-away';
import { followScannerGun } from './scanner-gun';
import { guardTaps } from './taps';
import PhoneScreen from './view/PhoneScreen.vue';

/** Shows the page stack in an element of the document. Returns the way to end it. */
export function mountPhone(container: Element): () => void {
  const stops = [connectHistory(), followVisibility(), followLooksAway(), followScannerGun(), guardTaps()];
  const app = createApp(PhoneScreen);
  app.config.errorHandler = (error) => writeLog('error', __here__, '[页面]', error);
  app.mount(container);
  return () => {
    for (const stop of stops) stop();
    app.unmount();
  };
}
