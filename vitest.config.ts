/*
 * Runs the tests in a headless Chromium driven by Playwright, on top of the app's own Vite
 * settings. Those are a function of the environment, so they are called first and the test
 * settings merged into the result. Pages get the size, touch and language of a Chinese phone, with
 * camera and clipboard already permitted.
 */
import { playwright } from '@vitest/browser-playwright';
import { configDefaults, defineConfig, mergeConfig } from 'vitest/config';
import { findChromium } from './scripts/browser.mjs';
import { recordedLabel } from './test/recorded-label.ts';
import appConfig from './vite.config.ts';

/**
 * The mode is given twice: appConfig loads its environment by it, and Vitest would otherwise use
 * 'test'.
 */
export default defineConfig((env) =>
  mergeConfig(appConfig({ ...env, mode: 'development' }), {
    mode: 'development',
    test: {
      exclude: configDefaults.exclude,
      setupFiles: ['test/setup.ts'],
      restoreMocks: true,
      // Machines that run tests are busy.
      testTimeout: 60_000,
      expect: { poll: { timeout: 15_000 } },
      silent: 'passed-only',
      browser: {
        enabled: true,
        headless: true,
        screenshotFailures: false,
        viewport: { width: 390, height: 844 },
        provider: playwright({
          launchOptions: {
            executablePath: findChromium(),
            args: [
              '--disable-background-networking',
              '--disable-component-update',
              '--disable-sync',
              ...recordedLabel('SF1234567890123'),
            ],
          },
          contextOptions: {
            locale: 'zh-CN',
            hasTouch: true,
            reducedMotion: 'reduce',
            permissions: ['camera', 'clipboard-read', 'clipboard-write'],
          },
        }),
        instances: [{ browser: 'chromium' }],
      },
    },
  }),
);
