/*
 * Checks timers, and the delayed leaving of a page, on a page that can be covered and closed.
 * `openPage` sets the timer up within the page's setup, which ties it to that page's life, and
 * only then stops the clock. From there the tests move time and pages by turns.
 */
import { expect, test, vi } from 'vitest';
import { openPhone, settled, tinyPage } from '../../test/phone';
import { navigateBack, navigateTo, topPage } from '@/platform/pages';
import { useLeave } from './useLeave';
import { useTimer } from './useTimer';

/** A page over "/home" that sets the timer under test; from then on the clock stands. */
async function openPage<Timer>(setUp: () => Timer): Promise<Timer> {
  let timer: Timer;
  const page = tinyPage('/page', () => void (timer = setUp()));
  openPhone([tinyPage('/home'), page, tinyPage('/other')]);
  await settled();
  navigateTo('/page');
  await settled();
  vi.useFakeTimers();
  return timer!;
}

async function drawn(): Promise<void> {
  await vi.advanceTimersByTimeAsync(1);
}

// The counts are the runs after 2.5 s, after 2 s under another page, on return and 1 s later. A
// waiting timer comes due at 3 s but starts no new round while covered, so the return adds one
// run, not two: 2, 2, 3, 4.
test.each([
  ['waits while its page is covered, then runs what is due once', {}, [2, 2, 3, 4]],
  ['goes on under other pages if asked to', { whileHidden: true }, [2, 4, 4, 5]],
])('a repeating timer %s, and ends with its page', async (_, options, counts) => {
  const action = vi.fn();
  const seen: number[] = [];
  const see = () => seen.push(action.mock.calls.length);
  (await openPage(() => useTimer(options))).every(1000, action);
  vi.advanceTimersByTime(2500);
  see();
  navigateTo('/other');
  await drawn();
  vi.advanceTimersByTime(2000);
  see();
  navigateBack();
  see();
  vi.advanceTimersByTime(1000);
  see();
  expect(seen).toEqual(counts);
  navigateBack();
  await drawn();
  vi.advanceTimersByTime(5000);
  expect(action).toHaveBeenCalledTimes(counts.at(-1)!);
});

test('a new start replaces the one before', async () => {
  const timer = await openPage(() => useTimer());
  const [first, second] = [vi.fn(), vi.fn()];
  timer.after(1000, first);
  timer.after(1000, second);
  vi.advanceTimersByTime(3000);
  expect([first.mock.calls.length, second.mock.calls.length]).toEqual([0, 1]);
});

// In the last case the user is on "/home" and opens "/other" before the 800 ms are over; a second
// step back would end on "/home".
test.each<[string, () => unknown, string]>([
  ['goes back', () => undefined, '/home'],
  ['leaves the user on the page opened meanwhile', () => navigateTo('/other'), '/other'],
  ['goes back once when the user has gone already', () => (navigateBack(), navigateTo('/other')), '/other'],
])('after a save it %s', async (_, meanwhile, expected) => {
  const leave = await openPage(() => useLeave('/home'));
  leave(800);
  meanwhile();
  await vi.advanceTimersByTimeAsync(1000);
  expect(topPage.value?.route.path).toBe(expected);
});
