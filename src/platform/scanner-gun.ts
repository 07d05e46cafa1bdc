/**
 * A scanner gun types like a keyboard, wherever the focus is, and ends its codes with Enter. Nobody
 * else types outside of fields: what arrives there is a code. It presses no button, whatever the
 * gun's speed, and goes to the page on top, if that one takes codes.
 */
import { isTyping } from './focus';
import { topPage, type Page } from './pages';

export interface CodeTaker {
  /** `time` is that of the key, however late the page gets to it. */
  type(character: string, time: number): void;
  /** The code is complete. False when there was none. */
  enter(time: number): boolean;
  /** Parts of the code went elsewhere: the rest is worth nothing. */
  cut(): void;
}

const takers = new Map<Page, CodeTaker>();
const field: CodeTaker = { type() {}, enter: () => false, cut() {} };

/** Whoever puts codes together notes here how the last one ended: guns that send Enter may stutter before it. */
export const gun = { endsWithEnter: false };
/** A pause this long ends a code. */
export const codePause = (): number => (gun.endsWithEnter ? 500 : 120);
/** For the key that would press a button: even the slowest gun types on sooner. */
const longestPause = 1000;
/** Some guns send two keys at the end of a line. */
const lineEnd = 120;

interface TypedCode {
  /** Who got its first character; nobody while a page opens. */
  readonly taker?: CodeTaker;
  lastKey: number;
  isCut?: boolean;
  hasEnded?: boolean;
}
let code: TypedCode = { taker: field, lastKey: -Infinity, hasEnded: true };

function goesOn({ key, timeStamp }: KeyboardEvent): boolean {
  const pause = timeStamp - code.lastKey;
  if (code.hasEnded) return key === 'Enter' && pause < lineEnd;
  return pause < (key === 'Enter' && code.taker !== field ? longestPause : codePause());
}

function onKeydown(event: KeyboardEvent): void {
  const { key, timeStamp: time } = event;
  const isOfCode = goesOn(event);
  const isEnter = key === 'Enter';
  // The space bar presses buttons, but codes may hold blanks.
  const isCharacter = key.length === 1 && (key !== ' ' || isOfCode);
  if (event.ctrlKey || event.altKey || event.metaKey || !(isCharacter || isEnter)) return;

  const taker = isTyping() ? field : takers.get(topPage.value!);
  if (isCharacter && !isOfCode) code = { taker, lastKey: time };
  else if (isOfCode && !code.hasEnded && taker !== code.taker) cutCode(taker);
  if (isOfCode) code.lastKey = time;

  if (isEnter) {
    // Text may also have come in one piece, without keys.
    const hasText = taker?.enter(time);
    if (hasText && !isOfCode) code = { taker, lastKey: time };
    code.hasEnded = true;
    if (taker !== field && (hasText || isOfCode)) event.preventDefault();
  } else if (taker !== field && (taker || key === ' ')) {
    event.preventDefault();
    if (!code.isCut) taker?.type(key, time);
  }
}

function cutCode(other?: CodeTaker): void {
  if (code.isCut) return;
  code.isCut = true;
  code.taker?.cut();
  other?.cut();
}

/** Returns the way to stop. */
export function followScannerGun(): () => void {
  document.addEventListener('keydown', onKeydown, true);
  return () => document.removeEventListener('keydown', onKeydown, true);
}

/** Gives the codes that are typed while the page is on top, covered or not. Returns the way to stop. */
export function takeCodes(page: Page, taker: CodeTaker): () => void {
  takers.set(page, taker);
  // What was typed while the page opened is lost.
  if (!code.taker && performance.now() - code.lastKey < longestPause) cutCode(taker);
  return () => takers.delete(page);
}
