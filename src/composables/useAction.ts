import { ref } from 'vue';
import { ask, toast, type Question } from '@/platform/notices';
import { hasPermission } from '@/utils/permissions';
import type { ResponseEnvelope } from '@/utils/request';

export interface ActionOptions<Args extends unknown[], Result> {
  /** Tested again when the user acts: lists may have changed since the button was drawn. */
  permission?: string;
  /** "暂无权限", or the text that names the right. */
  noPermission?: string;
  /** Asked first, where it gives one; refused, nothing is sent. */
  question?: (...args: NoInfer<Args>) => Question | undefined;
  call: (...args: Args) => Promise<ResponseEnvelope<Result>>;
  /** Told on success, with the success icon; absent: nothing is told. */
  done?: string;
  /** The server's own message comes before `done`. */
  doneByServer?: boolean;
  doneIcon?: 'success' | 'none';
  /** Told when the server refuses without a message. */
  refused?: string;
  /** Told when no good reply came. */
  failed?: string;
  /** What the server wrote into such a reply comes before `failed`. */
  failedByServer?: boolean;
  /** Runs after a success, before the action is free again. */
  after?: (reply: ResponseEnvelope<Result>, ...args: Args) => unknown;
}

/**
 * Something that the user sends: right → question → call → toast → what follows. A second tap
 * is ignored; after a refusal the caller's dialog and input are as they were.
 */
export function useAction<Args extends unknown[], Result = unknown>(options: ActionOptions<Args, Result>) {
  const busy = ref(false);
  const { refused = '操作失败', failed = '请求失败' } = options;

  async function run(...args: Args): Promise<boolean> {
    if (busy.value) return false;
    if (options.permission && !hasPermission(options.permission)) {
      toast(options.noPermission ?? '暂无权限');
      return false;
    }
    busy.value = true;
    try {
      const question = options.question?.(...args);
      if (question && !(await ask(question))) return false;
      let reply: ResponseEnvelope<Result>;
      try {
        reply = await options.call(...args);
      } catch (error) {
        toast((options.failedByServer && (error as { message?: string }).message) || failed);
        return false;
      }
      if (!reply.success) {
        toast(reply.message || refused);
        return false;
      }
      const text = (options.doneByServer && reply.message) || options.done;
      if (text) toast(text, { icon: options.doneIcon ?? 'success' });
      await options.after?.(reply, ...args);
      return true;
    } finally {
      busy.value = false;
    }
  }

  return { busy, run };
}
