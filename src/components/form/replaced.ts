import type { ObjectDirective } from 'vue';

/**
 * For a field whose text is replaced rather than changed, like one that nobody can read: the first tap of each visit
 * selects it, so that typing replaces it. A later one sets the caret.
 */
export const vReplaced: ObjectDirective<HTMLInputElement, boolean> = {
  mounted(field, { value: isReplaced }) {
    if (!isReplaced) return;
    let untouched = false;
    field.addEventListener('focus', () => (untouched = true));
    field.addEventListener('input', () => (untouched = false));
    field.addEventListener('click', () => {
      if (untouched) field.select();
      untouched = false;
    });
  },
};
