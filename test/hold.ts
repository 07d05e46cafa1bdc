/**
 * For what happens while the app waits for the server. The reply stays away until the test lets
 * it go, however fast or slow the machine is:
 *
 *   const reply = holdReply('/quenta/qntOrder/list');
 *   await button('查询').click();
 *   await reply.arrived;
 *   …                       // the server has answered, and the app doesn't know it yet
 *   await reply.release();  // the app has taken the reply in, and what it draws stands
 *
 * `holdRequest` is the same with a call that has not reached the server yet. It meets the next call
 * to the path, or to one below it. To let a refusal, a wrong body or no reply at all come late,
 * order it with `nextRequest` beside the hold.
 *
 * From the moment the app sends the call until its release the app's clock stands still: no toast
 * goes, no pause ends, no overlay comes up and no request runs out of time, while the test's polls
 * and clicks go on. `passTime(300)` lets time pass, e.g. for a search that waits for the end of
 * typing, or for a guard that has to hold something back longer than a pause. A timer that ran
 * before the hold was made goes by the real clock.
 *
 * Where a pause itself is tested, `stopClock` and `passTime` do the same without a call.
 */
import { afterEach, expect, vi } from 'vitest';

interface Held {
  /** The app has sent the call and, unless the call itself is held, the server has answered it. */
  readonly arrived: Promise<void>;
  release(): Promise<void>;
}

interface Hold {
  readonly path: string;
  /** Sends the call when its time has come. */
  readonly answer: (send: () => Promise<Response>) => Promise<Response>;
  readonly release: () => void;
}

/** Those that wait for their call. */
const expected = new Set<Hold>();
/** Calls that wait, and whoever else has stopped the clock. */
const holding = new Set<Pick<Hold, 'release'>>();

const { setTimeout, setInterval, clearInterval } = window;
const nextTurn = () => new Promise((resolve) => setTimeout(resolve));

/** The browser's, or that of `stubServer`. */
let { fetch } = window;

const holdingFetch: typeof fetch = (input, init) => {
  const { pathname } = new URL(input instanceof Request ? input.url : input, location.href);
  const hold = [...expected].find(({ path }) => `${pathname}/`.startsWith(`/jeecg-boot${path}/`));
  const send = () => fetch(input, init);
  return hold ? hold.answer(send) : send();
};

let clock: number | undefined;

/** The app's clock, in place of the real one: it stands still while a call waits. */
function startClock(): void {
  if (clock || vi.isFakeTimers()) return;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'], shouldClearNativeTimers: true });
  // Otherwise each look of a poll would turn the clock on.
  vi.spyOn(vi, 'isFakeTimers').mockReturnValue(false);
  const step = 10;
  clock = setInterval(() => vi.advanceTimersByTime(holding.size > 0 ? 0 : step), step);
}

/** From now on only `passTime` lets time pass in the app, until the returned function is called. */
export function stopClock(): () => void {
  startClock();
  const stop = { release: () => void holding.delete(stop) };
  holding.add(stop);
  return stop.release;
}

/** So many milliseconds at once, for the app. */
export async function passTime(milliseconds: number): Promise<void> {
  startClock();
  await vi.advanceTimersByTimeAsync(milliseconds);
}

afterEach(() => {
  clearInterval(clock);
  clock = undefined;
  for (const hold of [...expected, ...holding]) hold.release();
  const missed = [...expected].map(({ path }) => path);
  expected.clear();
  if (window.fetch === holdingFetch) window.fetch = fetch;
  expect(missed, 'held calls that never came').toEqual([]);
});

function gate() {
  let open!: () => void;
  const opened = new Promise<void>((resolve) => (open = resolve));
  return { opened, open };
}

function hold(path: string, beforeServer: boolean): Held {
  const arrival = gate();
  const leave = gate();
  const end = gate();
  const made: Hold = {
    path,
    async answer(send) {
      expected.delete(made);
      holding.add(made);
      const sent = beforeServer ? undefined : send();
      await sent?.catch(() => undefined);
      arrival.open();
      await leave.opened;
      try {
        return tellingWhenRead(await (sent ?? send()), end.open);
      } catch (error) {
        end.open();
        throw error;
      }
    },
    release() {
      holding.delete(made);
      leave.open();
    },
  };
  expected.add(made);
  if (window.fetch !== holdingFetch) ({ fetch } = window);
  window.fetch = holdingFetch;
  startClock();
  return {
    arrived: arrival.opened,
    async release() {
      await arrival.opened;
      made.release();
      await end.opened;
      await nextTurn();
      // What the app does in a turn of its own.
      await passTime(0);
    },
  };
}

function tellingWhenRead(reply: Response, tell: () => void): Response {
  const { text, blob } = reply;
  return Object.assign(reply, {
    text: () => text.call(reply).finally(tell),
    blob: () => blob.call(reply).finally(tell),
  });
}

export const holdReply = (path: string): Held => hold(path, false);
export const holdRequest = (path: string): Held => hold(path, true);
