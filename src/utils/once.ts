import { inBackground } from './request';

/**
 * Something that is asked for once, without covering the screen: everybody waits for the same reply, and after a failure
 * the next one asks again. So does the first after `version` has changed.
 */
export function once<Result>(load: () => Promise<Result>, version: () => unknown = () => undefined): () => Promise<Result> {
  let reply: Promise<Result> | undefined;
  let replyVersion: unknown;

  function ask(): Promise<Result> {
    const asked = inBackground(load);
    asked.catch(() => reply === asked && (reply = undefined));
    return asked;
  }

  return () => {
    if (version() !== replyVersion) reply = undefined;
    replyVersion = version();
    return (reply ??= ask());
  };
}
