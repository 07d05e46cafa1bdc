import type { ObjectDirective } from 'vue';
import { currentToast, toast } from '@/platform/notices';

type Field = HTMLInputElement | HTMLTextAreaElement;

/**
 * What is edited rests while it is saved: whatever was typed, chosen or added meanwhile would be gone behind the success.
 * It looks as before and keeps the focus, so a short save is not seen, and after a refusal the user goes on where they
 * were. For the part of a form that is edited:
 *
 *   <div v-rest="() => saving">…</div>
 */
export const vRest: ObjectDirective<HTMLElement, () => boolean | undefined> = {
  mounted(element, { value: isSaving }) {
    let before: { field: EventTarget | null; text: string } | undefined;
    const remember = ({ target }: Event): void => void (before = { field: target, text: (target as Field).value });

    function hold(event: Event): boolean {
      if (!isSaving()) return false;
      event.preventDefault();
      event.stopPropagation();
      return true;
    }

    const listeners: { [Type in keyof HTMLElementEventMap]?: (event: HTMLElementEventMap[Type]) => void } = {
      // Also the focus stays away, and with it the keyboard and the list of a select.
      mousedown: hold,
      // A tap that does nothing would pass for a broken button. What is being told, like the success, says enough.
      click: (event) => void (hold(event) && !currentToast.value && toast('正在处理，请稍候')),
      keydown: (event) => ['Tab', 'Escape'].includes(event.key) || hold(event),
      beforeinput(event) {
        remember(event);
        hold(event);
      },
      // A slow keyboard writes into a field that the tap on the button has left, and tells only the button before.
      focusout: remember,
      // A Chinese keyboard can't be kept from writing: it is taken back.
      input(event) {
        if (hold(event) && before?.field === event.target) (event.target as Field).value = before.text;
      },
    };
    for (const [type, listener] of Object.entries(listeners)) element.addEventListener(type, listener as EventListener, true);
  },
};
