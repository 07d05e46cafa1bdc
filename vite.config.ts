import { fileURLToPath } from 'node:url';
import vue from '@vitejs/plugin-vue';
import type { Plugin } from 'postcss';
import { defineConfig, loadEnv } from 'vite';
import { contentSecurityPolicy } from './scripts/csp.ts';
import { standInBackEnd } from './demo/plugin.ts';
import { logLocation } from './scripts/log-location.ts';

/** Safari 15 knows "overflow-wrap: anywhere" under this name. */
const breakWords: Plugin = {
  postcssPlugin: 'break-words',
  Declaration: {
    'overflow-wrap': (declaration) => {
      if (declaration.value === 'anywhere') declaration.cloneBefore({ prop: 'word-break', value: 'break-word' });
    },
  },
};

export default defineConfig(({ mode }) => ({
  plugins: [logLocation(), vue(), contentSecurityPolicy(loadEnv(mode, process.cwd())), standInBackEnd()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  css: { postcss: { plugins: [breakWords] } },
  // The oldest supported browsers; README, tsconfig.json and scripts/baseline.ts know them, too.
  build: { target: ['chrome85', 'safari15'], assetsInlineLimit: 0 },
  // Known beforehand, so that no page waits for a late discovery and a reload.
  optimizeDeps: {
    include: ['vue', 'vant', 'vant/es/*/style', '@noble/hashes/legacy.js', '@noble/hashes/utils.js', 'zxing-wasm/reader'],
  },
}));
