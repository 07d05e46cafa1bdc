import { ref, type Ref } from 'vue';
import { codePause, gun, longestCodePause } from '@/platform/scanner-gun';

interface KeyboardWedge {
  /** What has come of a code: the value of the input that the gun types into. */
  readonly text: Ref<string>;
  /** Takes the whole text after each key. */
  feed(value: string, time?: number): void;
  /** The Enter key: the code is complete. False when there was none. */
  submit(time?: number): boolean;
  reset(): void;
}

/** Turns the keystrokes of a scanner gun back into whole codes, each with the time of its last key. */
export function createKeyboardWedge(onCode: (code: string, time: number) => void): KeyboardWedge {
  const text = ref('');
  let timer: ReturnType<typeof setTimeout> | undefined;

  function reset(): void {
    clearTimeout(timer);
    text.value = '';
  }

  function end(byEnter: boolean, time: number): boolean {
    const code = text.value.replace(/[\r\n\t]/g, '').trim();
    reset();
    if (!code) return false;
    Object.assign(gun, { endsWithEnter: byEnter, lastKey: time });
    onCode(code, time);
    return true;
  }

  return {
    text,
    feed(value, time = performance.now()) {
      clearTimeout(timer);
      text.value = value;
      if (value) timer = setTimeout(() => end(false, time), codePause());
    },
    submit(time = performance.now()) {
      if (end(true, time)) return true;
      // It may have come after the pause that has ended its code, and has opened another page.
      const isLate = time - gun.lastKey < longestCodePause;
      if (isLate) gun.endsWithEnter = true;
      return isLate;
    },
    reset,
  };
}
