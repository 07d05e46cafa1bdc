/*
 * Drives `useTaskPoll` on a tiny page, with replies given by hand and a clock that the tests move.
 * `ask` leaves each request in `waiting`; `reply` settles the oldest one and lets two seconds
 * pass, so `waiting` shows whether a request is out. The poll belongs to the page from
 * `openTaskPage`, which lets a test cover or close it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { openPhone, settled, tinyPage } from '../../test/phone';
import { navigateBack, navigateTo } from '@/platform/pages';
import type { ResponseEnvelope } from '@/utils/request';
import { useTaskPoll, type TaskPollOptions } from './useTaskPoll';

type Reply = ResponseEnvelope<string>;

let poll: ReturnType<typeof useTaskPoll<string>>;
/** The requests that wait for their reply. */
let waiting: { answer: (reply: Reply) => void; fail: () => void }[];
const ask = vi.fn(() => new Promise<Reply>((answer, fail) => waiting.push({ answer, fail })));
const running = { success: true, result: 'running' };

beforeEach(() => {
  waiting = [];
  ask.mockClear();
});

async function openTaskPage(options: Partial<TaskPollOptions<string>> = {}): Promise<void> {
  const task = tinyPage('/task', () => {
    poll = useTaskPoll({ isRunning: (task) => task === 'running', ...options });
  });
  openPhone([tinyPage('/home'), task, tinyPage('/other')]);
  await settled();
  navigateTo('/task');
  await settled();
  vi.useFakeTimers();
}

const reply = async (outcome: Reply | 'lost') => {
  const { answer, fail } = waiting.shift()!;
  if (outcome === 'lost') fail();
  else answer(outcome);
  // Two seconds are the default interval: the reply is judged, and if the task goes on, the next
  // request is out when this returns.
  await vi.advanceTimersByTimeAsync(2000);
};

test('one request at a time, through single failures, up to the end, which is told once', async () => {
  const onEnd = vi.fn();
  await openTaskPage({ onEnd, failures: 1 });
  poll.follow(ask);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(ask).toHaveBeenCalledTimes(1);
  // With `failures: 1` a second failure in a row would end it; the good reply between the two sets
  // the count back to 0.
  for (const outcome of [running, 'lost', running, { success: false }] as const) await reply(outcome);
  expect(poll.task.value).toBe('running');
  await reply({ success: true, result: 'done' });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(ask).toHaveBeenCalledTimes(5);
  expect(onEnd.mock.calls).toEqual([['done']]);
  expect(poll.running.value).toBe(false);
});

test('too many failures, or requests, end the following and say why', async () => {
  const onLost = vi.fn();
  await openTaskPage({ failures: 1, limit: 3, onLost });
  poll.follow(ask);
  await reply('lost');
  await reply({ success: false, message: '任务不存在' });
  poll.follow(ask, 'running');
  await vi.advanceTimersByTimeAsync(2000);
  // The state given at the start costs no request, so three are sent here; after the third reply
  // `asked` is 3 and no longer below the limit.
  for (let count = 0; count < 3; count++) await reply(running);
  expect(onLost.mock.calls).toEqual([['refused', '任务不存在'], ['limit', '']]);
  expect(waiting).toEqual([]);
});

test('a newer task takes over; late replies about the older one change nothing', async () => {
  await openTaskPage();
  poll.follow(ask);
  poll.follow(ask);
  // Answers the request of the first `follow`, as the oldest is taken first.
  await reply({ success: true, result: 'done' });
  expect([poll.running.value, poll.task.value]).toEqual([true, undefined]);
  await reply(running);
  expect(poll.task.value).toBe('running');
});

test('a covered page asks nothing and is told the end when it shows; one that has gone hears no more', async () => {
  const onEnd = vi.fn();
  await openTaskPage({ onEnd });
  poll.follow(ask);
  await reply(running);
  navigateTo('/other');
  await vi.advanceTimersByTimeAsync(0);
  await reply({ success: true, result: 'done' });
  expect(onEnd).not.toHaveBeenCalled();
  // The judging of the reply was kept as due by the timer and runs within this call, so no time
  // has to pass before the check.
  navigateBack();
  expect(onEnd).toHaveBeenCalledOnce();

  poll.follow(ask, 'running');
  navigateTo('/other');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(waiting).toEqual([]);
  navigateBack();
  expect(waiting).toHaveLength(1);
  navigateBack();
  await vi.advanceTimersByTimeAsync(0);
  await reply({ success: true, result: 'done' });
  // The page's scope has ended, so `follow` returns before it asks.
  poll.follow(ask);
  expect([waiting.length, onEnd.mock.calls.length]).toEqual([0, 1]);
});
