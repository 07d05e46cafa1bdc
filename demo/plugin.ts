import { getRequestListener } from '@hono/node-server';
import type { Plugin, PreviewServer, ViteDevServer } from 'vite';
import { accountHints } from './accounts/accounts.ts';
import { app } from './app.ts';
import { setSigningSecret } from './signed.ts';

const root = '/jeecg-boot';

/** Answers in place of the real server, in `vite` and `vite preview`; a build never contains it. */
export function standInBackEnd(): Plugin {
  return { name: 'stand-in-back-end', configureServer: attach, configurePreviewServer: attach };
}

function attach(server: ViteDevServer | PreviewServer): void {
  setSigningSecret(String(server.config.env.VITE_SIGNING_SECRET ?? ''));
  const listener = getRequestListener(app.fetch, { overrideGlobalObjects: false });
  server.middlewares.use(root, (request, response) => void listener(request, response));

  // Thousands of ids may travel in one address.
  if (server.httpServer) Object.assign(server.httpServer, { maxHeaderSize: 1 << 20 });

  const printUrls = server.printUrls.bind(server);
  server.printUrls = () => {
    printUrls();
    server.config.logger.info(`\n  演示后台 ${root}，演示账号：\n${accountHints.map((hint) => `    ${hint}`).join('\n')}\n`);
  };
}
