import { fileURLToPath } from 'node:url';
import vue from '@vitejs/plugin-vue';
import { defineConfig, loadEnv } from 'vite';
import { contentSecurityPolicy } from './scripts/csp.ts';
import { standInBackEnd } from './demo/plugin.ts';
import { logLocation } from './scripts/log-location.ts';

export default defineConfig(({ mode }) => ({
  plugins: [logLocation(), vue(), contentSecurityPolicy(loadEnv(mode, process.cwd())), standInBackEnd()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  build: { target: 'es2022', assetsInlineLimit: 0 },
  // Known beforehand, so that no page waits for a late discovery and a reload.
  optimizeDeps: {
    include: ['vue', 'vant', 'vant/es/*/style', '@noble/hashes/legacy.js', '@noble/hashes/utils.js', 'zxing-wasm/reader'],
  },
}));
