import { playwright } from '@vitest/browser-playwright';
import { configDefaults, defineConfig, mergeConfig } from 'vitest/config';
import { findChromium } from './scripts/browser.mjs';
import appConfig from './vite.config.ts';

export default defineConfig((env) =>
  mergeConfig(appConfig({ ...env, mode: 'development' }), {
    mode: 'development',
    test: {
      exclude: configDefaults.exclude,
      setupFiles: ['test/setup.ts'],
      restoreMocks: true,
      silent: 'passed-only',
      browser: {
        enabled: true,
        headless: true,
        screenshotFailures: false,
        viewport: { width: 390, height: 844 },
        provider: playwright({
          launchOptions: {
            executablePath: findChromium(),
            args: ['--disable-background-networking', '--disable-component-update', '--disable-sync'],
          },
          contextOptions: { locale: 'zh-CN', hasTouch: true, permissions: ['clipboard-read', 'clipboard-write'] },
        }),
        instances: [{ browser: 'chromium' }],
      },
    },
  }),
);
