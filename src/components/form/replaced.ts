import type { ObjectDirective } from 'vue';

/**
 * For a field whose text is replaced rather than changed, like a count, an amount, or one that nobody can read: the
 * first tap of each visit selects it, so that typing replaces it. A later one sets the caret.
 */
export const vReplaced: ObjectDirective<HTMLInputElement, boolean | undefined> = {
  mounted(field, { value: isReplaced = true }) {
    if (!isReplaced) return;
    let untouched = false;
    const begin = () => (untouched = true);
    field.addEventListener('focus', begin);
    // Enter ends a visit, too: the phone's keyboard goes, and the focus stays.
    field.addEventListener('change', begin);
    field.addEventListener('input', () => (untouched = false));
    field.addEventListener('click', () => {
      // A mouse may have marked a part of it.
      if (untouched && !field.readOnly && field.selectionStart === field.selectionEnd) field.select();
      untouched = false;
    });
  },
};
