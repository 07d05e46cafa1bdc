/** Newer than the oldest browsers that we support, and missing where the app comes without https. */
interface Locks {
  request<Result>(name: string, options: { signal: AbortSignal }, run: () => Promise<Result>): Promise<Result>;
}

/** A browser may have put the window to sleep whose turn it is. */
const patience = 20_000;

/** Runs what the windows of the app may only do one after the other. */
export async function inTurn<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  const { locks } = navigator as { locks?: Locks };
  if (!locks) return run();
  const waiting = new AbortController();
  let isOn = false;
  const timer = setTimeout(() => waiting.abort(), patience);
  try {
    return await locks.request(name, { signal: waiting.signal }, () => {
      isOn = true;
      clearTimeout(timer);
      return run();
    });
  } catch (error) {
    if (isOn) throw error;
    return run();
  }
}
