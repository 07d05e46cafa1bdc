import { ask } from '@/platform/notices';
import { onBackPress } from '@/platform/pages';
import { useLeave } from './useLeave';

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
    const question = { title: '放弃填写的内容？', content: '离开后，已填写的内容不会保存。', confirmText: '放弃', cancelText: '继续填写' };
    void ask(question).then((yes) => yes && leave());
    return true;
  });

  return () => void (typed = true);
}
