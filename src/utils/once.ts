import { inBackground } from './request';

/** Something that is asked for once, without covering the screen: everybody waits for the same reply, and after a failure the next one asks again. */
export function once<Result>(load: () => Promise<Result>): () => Promise<Result> {
  let reply: Promise<Result> | undefined;
  return () =>
    (reply ??= inBackground(load).catch((error: unknown) => {
      reply = undefined;
      throw error;
    }));
}
