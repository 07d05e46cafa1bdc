import { ask, type Question } from '@/platform/notices';
import { onBackPress } from '@/platform/pages';
import { useLeave } from './useLeave';

/** Before typed input is thrown away; `content` says by what. */
export const askToGiveUp = (content: string): Question => ({ title: '放弃填写的内容？', content, confirmText: '放弃', cancelText: '继续填写' });

/**
 * What was typed into a form is not thrown away by a slip of the back gesture: the user is asked first.
 *
 *   const onInput = useUnsavedInput(() => saving);
 *   <div @input="onInput">…</div>
 */
export function useUnsavedInput(isSaving: () => boolean): () => void {
  const leave = useLeave();
  let typed = false;

  onBackPress(() => {
    if (!typed || isSaving()) return false;
    void ask(askToGiveUp('离开后，已填写的内容不会保存。')).then((yes) => yes && leave());
    return true;
  });

  return () => void (typed = true);
}
