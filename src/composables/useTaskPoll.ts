import { onScopeDispose, readonly, ref, shallowRef } from 'vue';
import { inBackground, type ResponseEnvelope } from '@/utils/request';
import { useLatest } from './useLatest';
import { useTimer } from './useTimer';

export interface TaskPollOptions<Task> {
  /** False ends the following. A good reply may lack its task. */
  readonly isRunning: (task: Task | undefined) => boolean;
  /** Milliseconds from a reply to the next request. */
  readonly interval?: number;
  /** So many failed requests in a row are borne; without a number all are. */
  readonly failures?: number;
  /** Most requests for one task. */
  readonly limit?: number;
  /** Goes on while another page covers this one, or the app is in the background. */
  readonly whileHidden?: boolean;
  /** Once for each task that ended, also when its start already told so. */
  readonly onEnd?: (task: Task | undefined) => void;
  /** No more is asked, though the task may go on. The message is the server's own, or empty. */
  readonly onLost?: (reason: 'refused' | 'unreachable' | 'limit', message: string) => void;
}

/**
 * Follows a task that the server works on: one request at a time, until it ends, `stop` is called
 * or the component that follows it has gone. A reply about a task followed before is dropped.
 *
 *   const match = useTaskPoll<MatchTask>({ isRunning: (task) => task?.status === 0, onEnd: reload });
 *   match.follow(() => apiGet('/…/result', { taskId }), started.result);
 */
export function useTaskPoll<Task>(options: TaskPollOptions<Task>) {
  const { interval = 2000, failures = Infinity, limit = Infinity } = options;
  /** As last told. */
  const task = shallowRef<Task>();
  const running = ref(false);
  const latest = useLatest();
  const timer = useTimer({ whileHidden: options.whileHidden });
  let fetch: () => Promise<ResponseEnvelope<Task>>;
  let gone = false;
  let asked = 0;
  let failed = 0;

  /** The first state, where the start gave one, counts like a reply; without it the task is asked for at once. */
  function follow(askForTask: typeof fetch, first?: Task): void {
    stop();
    // The task may have been started by somebody who has left since.
    if (gone) return;
    fetch = askForTask;
    running.value = true;
    asked = failed = 0;
    if (first === undefined) void ask();
    else take(first);
  }

  function stop(): void {
    latest.cancel();
    timer.stop();
    running.value = false;
  }

  async function ask(): Promise<void> {
    const isLatest = latest.begin();
    asked++;
    const reply = await inBackground(fetch).catch(() => undefined);
    // Through the timer: a hidden page gets it when it shows, and its user sees what comes of it.
    if (isLatest()) timer.after(0, () => judge(reply));
  }

  function judge(reply: ResponseEnvelope<Task> | undefined): void {
    if (reply?.success) {
      failed = 0;
      take(reply.result ?? undefined);
    } else if (++failed > failures) lose(reply ? 'refused' : 'unreachable', reply?.message);
    else wait();
  }

  function take(told: Task | undefined): void {
    task.value = told;
    if (options.isRunning(told)) return wait();
    stop();
    options.onEnd?.(told);
  }

  function wait(): void {
    if (asked < limit) timer.after(interval, ask);
    else lose('limit');
  }

  function lose(reason: 'refused' | 'unreachable' | 'limit', message = ''): void {
    stop();
    options.onLost?.(reason, message);
  }

  onScopeDispose(() => {
    gone = true;
    stop();
  });

  return { task, running: readonly(running), follow, stop };
}
