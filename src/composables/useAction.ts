import { ref } from 'vue';
import { ask, toast, type Question } from '@/platform/notices';
import { requirePermission, type NamedPermission } from '@/utils/permissions';
import { NotSent, serverAnswers, type ResponseEnvelope } from '@/utils/request';

export interface ActionOptions<Args extends unknown[], Result> {
  permission?: NamedPermission;
  /** What keeps it from being sent, as the user is told; an empty text says nothing more. It may have to ask the server. */
  check?: (...args: NoInfer<Args>) => string | undefined | Promise<string | undefined>;
  /**
   * For an addition: names what the server has by now of one that got no reply. A second one is sent
   * only if the user wants both.
   */
  added?: (...args: NoInfer<Args>) => Promise<string | undefined>;
  /** Asked first, where it gives one; refused, nothing is sent. */
  question?: (...args: NoInfer<Args>) => Question | undefined;
  /** The record that it is about, one of many: named before each outcome, when the user may have gone on to the next one. */
  subject?: (...args: NoInfer<Args>) => string | undefined;
  /** Throws `NotSent` where it finds, while it prepares the call, that nothing can be sent. */
  call: (...args: Args) => Promise<ResponseEnvelope<Result>>;
  /** Told on success, with the success icon; absent: nothing is told. */
  done?: string;
  /** The server's own message comes before `done`. */
  doneByServer?: boolean;
  doneIcon?: 'success' | 'none';
  /** Milliseconds. */
  doneDuration?: number;
  /** Told when the server refuses without a message. */
  refused?: string;
  /** Told when no good reply came; an empty text adds nothing to what the request client has told. */
  failed?: string;
  /** What the server wrote into such a reply comes before `failed`. */
  failedByServer?: boolean;
  /** Tells why nothing was done, in place of a toast. */
  tellFailure?: (text: string) => void;
  /** No good reply came: it may have been done all the same. */
  lost?: (...args: Args) => unknown;
  /** Runs after a success, before the action is free again. */
  after?: (reply: ResponseEnvelope<Result>, ...args: Args) => unknown;
  /** Shows what stands: after a success, and after a call that got no good reply. */
  refresh?: (...args: Args) => unknown;
}

/** Without a reply it may have been done all the same: whoever only reads of a failure does it again. */
const withDoubt = (text: string): string => (text.includes('核对') ? text : `${text.replace(/，请(稍后)?重试$/, '')}，请核对后再试`);

/**
 * Something that the user sends: right → check → question → call → toast → what follows. `busy`
 * says that the server is at work, not that the user still thinks about the question. A second tap is
 * ignored; after a refusal the caller's dialog and input are as they were.
 *
 *   const remove = useAction({
 *     subject: ({ name }) => name,
 *     question: ({ name }) => ({ title: '确认删除', content: `确定删除项目「${name}」吗？`, danger: true }),
 *     call: ({ id }: Project) => deleteProject(id),
 *     done: '已删除',
 *     refresh: ({ id }) => page.settle(id),
 *   });
 */
export function useAction<Args extends unknown[], Result = unknown>(options: ActionOptions<Args, Result>) {
  const busy = ref(false);
  const lost = ref(false);
  let running = false;
  const { refused = '操作失败', failed, tellFailure = toast } = options;

  async function mayAddAgain(added: NonNullable<typeof options.added>, args: Args): Promise<boolean | undefined> {
    busy.value = true;
    let name: string | undefined;
    try {
      name = await added(...args);
    } catch {
      tellFailure(failed || '请求失败');
      return false;
    }
    busy.value = false;
    const content = `上次保存没有收到结果，${name}已在列表中。再次保存会重复添加。`;
    return !name || ask({ title: '可能已经保存', content, confirmText: '仍要保存', danger: true });
  }

  async function run(...args: Args): Promise<boolean> {
    if (running || !requirePermission(options.permission)) return false;
    running = true;
    const subject = options.subject?.(...args);
    const named = (text: string): string => (subject ? `${subject}：${text}` : text);
    try {
      let error = options.check?.(...args);
      if (error instanceof Promise) {
        busy.value = true;
        error = await error;
        busy.value = false;
      }
      if (error) toast(error);
      if (error !== undefined) return false;
      if (lost.value && options.added && !(await mayAddAgain(options.added, args))) return false;
      const question = options.question?.(...args);
      if (question && !(await ask(question))) return false;
      busy.value = true;
      let reply: ResponseEnvelope<Result>;
      try {
        reply = await options.call(...args);
      } catch (error) {
        if (error instanceof NotSent) {
          if (error.message) tellFailure(named(error.message));
          return false;
        }
        const text = (options.failedByServer && (error as { message?: string }).message) || (failed ?? '请求失败');
        if (text) tellFailure(named(serverAnswers.value ? text : withDoubt(text)));
        lost.value = true;
        options.lost?.(...args);
        options.refresh?.(...args);
        return false;
      }
      if (!reply.success) {
        tellFailure(named(reply.message || refused));
        return false;
      }
      lost.value = false;
      const text = (options.doneByServer && reply.message) || options.done;
      if (text) toast(named(text), { icon: options.doneIcon ?? 'success', duration: options.doneDuration });
      await options.after?.(reply, ...args);
      options.refresh?.(...args);
      return true;
    } finally {
      running = false;
      busy.value = false;
    }
  }

  return {
    busy,
    /** No good reply has come since the last success: the server may have done it unseen. */
    lost,
    run,
  };
}
