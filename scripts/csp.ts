import type { Plugin } from 'vite';

/**
 * Writes the content security policy into the built page: scripts and styles of the app itself,
 * calls to its own server and to where that stores files, pictures from there.
 * Only workers run WebAssembly. This policy doesn't hold for their files and need not allow it,
 * in words that older browsers don't know.
 * The development server injects its styles and its client, so it goes without.
 */
export function contentSecurityPolicy(env: Record<string, string | undefined>): Plugin {
  const server =
    env.VITE_ENVIRONMENT?.toLowerCase() === 'dev' ? env.VITE_DEVELOPMENT_ORIGIN : env.VITE_PRODUCTION_ORIGIN;
  const stored = `'self' https: blob: ${server ?? ''}`.trim();
  const policy = [
    "default-src 'none'",
    "script-src 'self'",
    "style-src 'self'",
    // The component library carries its few icons inside its styles.
    "font-src 'self' data:",
    `img-src ${stored} data:`,
    "media-src 'self' blob:",
    `connect-src ${stored}`,
    "worker-src 'self'",
    // Safari 15 takes it for workers.
    "child-src 'self'",
    "frame-src 'none'",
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
