import type { ObjectDirective } from 'vue';
import { replaceByCopied } from '@/platform/lines';
import { comeBack } from '@/platform/look-away';

/**
 * For a field whose text is replaced rather than changed, like a count, an amount, or one that nobody can read: it is
 * selected when the focus comes, also by the "next" key of the phone's keyboard, so that typing replaces it. The first
 * tap of a visit, and the first one after typing or a look into another app, selects it, too. Others set the caret.
 */
export const vReplaced: ObjectDirective<HTMLInputElement, boolean | undefined> = {
  mounted(field, { value: isReplaced = true }) {
    if (!isReplaced) return;
    /** The text that a tap has selected already. */
    let known: string | undefined;
    /** Half a password: who can't read what they typed goes on with it. */
    let half: string | undefined;
    const begin = () => (known = half = undefined);
    /** A mouse may have marked a part of it. */
    const isMarked = () => field.selectionStart !== field.selectionEnd;
    function choose(): void {
      if (![known, half].includes(field.value) && !field.readOnly && !isMarked()) field.select();
      known = field.value;
    }
    /** The focus comes with a tap, which selects by its click: Safari drops what was selected sooner. */
    let isPressed = false;
    field.addEventListener('focus', () => {
      begin();
      if (!isPressed && !field.readOnly) field.select();
      isPressed = false;
    });
    // Enter ends a visit, too: the phone's keyboard goes, and the focus stays.
    field.addEventListener('change', begin);
    field.addEventListener(comeBack, () => (known = undefined));
    field.addEventListener('beforeinput', (event) => field.type === 'password' && replaceByCopied(event));
    field.addEventListener('input', () => {
      known = undefined;
      if (field.type === 'password') half = field.value;
    });
    field.addEventListener('mousedown', ({ button }) => {
      // The menu of the right button copies and replaces what is selected.
      if (button !== 0) return;
      isPressed = !field.matches(':focus');
      // Under a finger a selection would stay, and a mouse could drag it.
      if (!isPressed) field.setSelectionRange(0, 0);
      // Leaving another field may have moved this one away from under the finger: then no click comes.
      const release = ({ target }: MouseEvent) => target !== field && field.matches(':focus') && !isMarked() && choose();
      window.addEventListener('mouseup', release, { once: true, capture: true });
    });
    field.addEventListener('click', choose);
  },
};
