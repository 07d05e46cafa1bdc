import { resolve } from 'node:path';
import { build, preview } from 'vite';

/**
 * Builds the app as for production, but with the stand-in's settings, and serves it together
 * with the stand-in. The build lies apart from "dist/", so that nobody publishes it.
 */
export async function serveBuiltApp(): Promise<{ origin: string; folder: string; close: () => Promise<void> }> {
  const options = { mode: 'development', logLevel: 'warn', build: { outDir: 'node_modules/.demo-build' } } as const;
  await build(options);
  const server = await preview(options);
  return {
    origin: new URL(server.resolvedUrls!.local[0]!).origin,
    folder: resolve(options.build.outDir),
    close: () => server.close(),
  };
}
