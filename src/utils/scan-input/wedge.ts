export interface KeyboardWedge {
  /** Takes the whole value of the input after each change, also when it was emptied. */
  feed(value: string): void;
  /** The Enter key: the code is complete. */
  submit(value: string): void;
  reset(): void;
}

/** A scan head without Enter is done when it pauses this long. */
const gap = 120;
const dupWindow = 300;

/** Turns the keystrokes of a scanner gun back into whole codes. */
export function createKeyboardWedge(onCode: (code: string) => void): KeyboardWedge {
  let buffer = '';
  let seenLength = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let last = { code: '', time: 0 };

  function flush(): void {
    clearTimeout(timer);
    const code = buffer.replaceAll(/[\r\n\t]/g, '').trim();
    buffer = '';
    if (!code || (code === last.code && Date.now() - last.time < dupWindow)) return;
    last = { code, time: Date.now() };
    onCode(code);
  }

  function feed(value: string): void {
    clearTimeout(timer);
    // A shorter value is a new one: the input was emptied in between.
    if (value.length < seenLength) buffer = value;
    else buffer += value.slice(seenLength);
    seenLength = value.length;
    if (buffer) timer = setTimeout(flush, gap);
  }

  return {
    feed,
    submit(value) {
      feed(value);
      flush();
    },
    reset: () => feed(''),
  };
}
