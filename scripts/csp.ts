import type { Plugin } from 'vite';

/**
 * Writes the content security policy into the built page: scripts, styles and fonts of the
 * app itself, calls to its own server, pictures from wherever the server stores them.
 * The development server injects its styles and its client, so it goes without.
 */
export function contentSecurityPolicy(env: Record<string, string | undefined>): Plugin {
  const server = env.VITE_ENVIRONMENT === 'dev' ? env.VITE_DEVELOPMENT_ORIGIN : env.VITE_PRODUCTION_ORIGIN;
  const policy = [
    "default-src 'none'",
    "script-src 'self' 'wasm-unsafe-eval'",
    "style-src 'self'",
    "font-src 'self'",
    "img-src 'self' https: data: blob:",
    "media-src 'self' blob:",
    `connect-src 'self' https: blob: ${server ?? ''}`.trim(),
    "worker-src 'self'",
    "manifest-src 'self'",
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ');
  return {
    name: 'content-security-policy',
    apply: 'build',
    transformIndexHtml: () => [
      { tag: 'meta', attrs: { 'http-equiv': 'Content-Security-Policy', content: policy }, injectTo: 'head-prepend' },
    ],
  };
}
