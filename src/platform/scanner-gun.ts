/**
 * A scanner gun types like a keyboard, wherever the focus is, and ends its codes with Enter. Nobody
 * else types outside of fields: what arrives there is a code. It presses no button, whatever the
 * gun's speed, and goes to the page on top, if that one takes codes. On such a page Enter presses no button
 * at all: many scan heads put their codes as a text into the field that has the focus, and only the Enter
 * comes as a key. Fields for codes bear `data-code`, with "several" where they may hold more than one, apart by ",".
 */
import { isTyping } from './focus';
import { topPage, type Page } from './pages';

export interface CodeTaker {
  /** `time` is that of the key, however late the page gets to it. */
  type(character: string, time: number): void;
  /** The code is complete. False when there was none. */
  enter(time: number): boolean;
  /** There was an Enter without a code, which may have been a text that had nowhere to go. */
  enterAlone(): void;
  /** Parts of the code went elsewhere: the rest is worth nothing. */
  cut(): void;
}

const takers = new Map<Page, CodeTaker>();

/** Whoever puts codes together notes here how the last one ended, and when its last key came. */
export const gun = { endsWithEnter: true, lastKey: -Infinity };
/** With Enter to come, a gun or a busy phone may stutter before it. */
export const longestCodePause = 500;
/** A pause this long ends a code. */
export const codePause = (): number => (gun.endsWithEnter ? longestCodePause : 120);
/** For the key that would press a button: even the slowest gun types on sooner. */
export const longestPause = 1000;
/** Some guns send two keys at the end of a line. */
const lineEnd = 120;
/** Nobody types so many characters at this pace. */
const [shortestCode, gunPace] = [8, 60];
/** Nobody types on and pulls the trigger sooner. The first key of a code may come that long before the others. */
const [reach, firstPause] = [100, 250];

/** What one hand has typed into a field, or a gun. */
export interface Run {
  readonly text: string;
  /** In how many pieces it came. Letters that come at once tell no pace. */
  readonly pieces: number;
  readonly first: number;
  readonly last: number;
  readonly field?: EventTarget | null;
  /** Proposed, pasted or filled in. */
  readonly isByHand?: boolean;
}
const isGunPace = ({ pieces, first, last }: Run): boolean => last - first <= (pieces - 1) * gunPace;

/** Whether it is long enough for a code. */
export const isLongRun = ({ text }: Run): boolean => text.length >= shortestCode;

/** Goes on with the run, unless the gun follows on a hand there. */
function typeOn(run: Run | undefined, text: string, time: number): Run {
  const pause = run ? time - run.last : Infinity;
  const isOn = run?.text.length === 1 ? pause < firstPause : pause < reach || (pause < longestPause && isGunPace(run!));
  return isOn ? { ...run!, text: run!.text + text, pieces: run!.pieces + 1, last: time } : { text, pieces: 1, first: time, last: time };
}

interface TypedCode {
  /** Who got its first character; nobody while a page opens. */
  readonly taker?: CodeTaker;
  readonly inField?: boolean;
  lastKey: number;
  isCut?: boolean;
  hasEnded?: boolean;
}
let code: TypedCode = { inField: true, lastKey: -Infinity, hasEnded: true };
/** What has come last into a field. */
let run: Run | undefined;
let fieldKey: KeyboardEvent | undefined;
/** What an input method has written of its text, which it sends anew with every letter. */
let composed = '';
let fieldPause: ReturnType<typeof setTimeout> | undefined;

/** For a field's own `input` event. */
export const currentRun = (): Run => run!;

/** Whether a key belongs to the code that is being typed. */
function goesOn(isEnter: boolean, time: number): boolean {
  const pause = time - code.lastKey;
  if (code.hasEnded) return isEnter && pause < lineEnd;
  return !code.inField && pause < (isEnter ? longestPause : codePause());
}

function onKeydown(event: KeyboardEvent): void {
  const { key, timeStamp: time } = event;
  fieldKey = event;
  const isEnter = key === 'Enter';
  const isOfCode = goesOn(isEnter, time);
  // The space bar presses buttons, but codes may hold blanks.
  const isCharacter = key.length === 1 && (key !== ' ' || isOfCode);
  if (event.ctrlKey || event.altKey || event.metaKey || !(isCharacter || isEnter)) return;

  // A field that takes the focus in the middle of a code does not get the rest.
  if (isTyping() && (!isOfCode || code.inField)) {
    code = { inField: true, lastKey: time, hasEnded: isEnter };
    if (isEnter) endRun();
    return;
  }

  const taker = takers.get(topPage.value!);
  if (isOfCode) {
    code.lastKey = time;
    if (!code.hasEnded && taker !== code.taker) cutCode(taker);
  } else if (isCharacter) code = { taker, lastKey: time };

  if (isEnter) {
    if (isOfCode || taker) event.preventDefault();
    code.hasEnded = true;
    const isTaken = taker?.enter(time);
    if (isOfCode) return;
    // The code may also have come as a text, without keys.
    if (isTaken) code = { taker, lastKey: time, hasEnded: true };
    else taker?.enterAlone();
  } else if (taker || key === ' ') {
    event.preventDefault();
    if (!code.isCut) taker?.type(key, time);
  }
}

/** What has been added to a field, and whether a hand did it, not a scan head. */
function readWriting({ data, inputType }: InputEvent): { text: string; isByHand: boolean; isComposed?: boolean } {
  const [before, written] = [composed, data ?? ''];
  const isComposed = inputType === 'insertCompositionText';
  composed = isComposed ? written : '';
  if (!isComposed) return { text: written, isByHand: Boolean(inputType) && inputType !== 'insertText' };
  // A keyboard that changes a word, or proposes the rest of one.
  if (!written.startsWith(before)) return { text: written, isByHand: true, isComposed };
  const text = written.slice(before.length);
  return { text, isByHand: before !== '' && text.length > 1, isComposed };
}

/** Scan heads also put their codes into fields without keys, at once or letter by letter. */
function onInput(event: Event): void {
  const { data, timeStamp, target: field } = event as InputEvent;
  // A busy phone may get to several keys at once, not all of which it names; a text that came without one has a time of its own.
  const time = fieldKey && [data, 'Unidentified'].includes(fieldKey.key) ? fieldKey.timeStamp : timeStamp;
  fieldKey = undefined;
  const { text, isByHand, isComposed } = readWriting(event as InputEvent);
  const isWhole = !isByHand && text.length >= shortestCode;
  const mayGoOn = !isWhole && run?.field === field && run.isByHand === isByHand;
  // What is only confirmed, however late, is no run of its own.
  const isConfirmed = isComposed && !isByHand && !text;
  if (!isConfirmed || !run) run = { ...typeOn(mayGoOn ? run : undefined, text, time), field, isByHand };
  clearTimeout(fieldPause);
  // One that was written at once is set apart before a hand writes something behind it.
  fieldPause = setTimeout(clearAround, isWhole && !isComposed ? reach : codePause());
}

function beginComposing({ data, target }: CompositionEvent): void {
  const { selectionStart, selectionEnd } = target as HTMLInputElement;
  // A selected text is replaced, a word at the caret is continued.
  composed = selectionStart === selectionEnd ? data : '';
}

/** The code is whole: the gun's Enter has come, or the field is left. */
function endRun(): void {
  clearTimeout(fieldPause);
  clearAround();
  run = undefined;
}

/** The gun types behind what stood there. */
function setApart(text: string, code: string): string {
  const start = text.lastIndexOf(code);
  const pieces = [text.slice(0, start), code, text.slice(start + code.length)].join().split(/[,，]/);
  return [...new Set(pieces.map((piece) => piece.trim()).filter(Boolean))].join();
}

/** Whether a code stands behind the beginning of another one, which can't go on like that, or behind a whole one. */
function isBehindAnother(value: string, code: string): boolean {
  if (!/\d/.test(code) || !value.endsWith(code)) return false;
  const before = value.slice(0, -code.length);
  const isBehindWhole = /\d[a-z\d]{7,}$/i.test(before) && /^[a-z\d]+$/i.test(code);
  return isBehindWhole || /^(\d[a-z\d]|[a-z]{2})$/i.test(before.slice(-1) + code[0]);
}

/**
 * In a field for codes the gun's takes the place of what stood there, or its own among several: two numbers in one would
 * be a parcel that nobody has.
 */
function clearAround(): void {
  if (!run || run.isByHand || !isLongRun(run) || !isGunPace(run)) return;
  const { text, field, first, last } = run;
  if (!(field instanceof HTMLInputElement && field.dataset.code !== undefined && field.value.includes(text))) return;
  // What comes next is another code, however soon.
  run = undefined;
  // Phone keyboards write at once, too: a word, or what they have copied behind a name or as a part of a number.
  if (first === last && !isBehindAnother(field.value, text)) return;
  const kept = field.dataset.code === 'several' ? setApart(field.value, text) : text;
  if (kept === field.value) return;
  field.value = kept;
  for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }));
}

function cutCode(taker?: CodeTaker): void {
  if (code.isCut) return;
  code.isCut = true;
  code.taker?.cut();
  taker?.cut();
}

/** Returns the way to stop. */
export function followScannerGun(): () => void {
  document.addEventListener('keydown', onKeydown, true);
  document.addEventListener('input', onInput, true);
  document.addEventListener('change', endRun, true);
  document.addEventListener('compositionstart', beginComposing, true);
  return () => {
    document.removeEventListener('keydown', onKeydown, true);
    document.removeEventListener('input', onInput, true);
    document.removeEventListener('change', endRun, true);
    document.removeEventListener('compositionstart', beginComposing, true);
  };
}

/** Gives the codes that are typed while the page is on top, covered or not. Returns the way to stop. */
export function takeCodes(page: Page, taker: CodeTaker): () => void {
  takers.set(page, taker);
  // What was typed while the page opened is lost.
  if (!code.taker && !code.inField && performance.now() - code.lastKey < longestPause) cutCode(taker);
  return () => takers.delete(page);
}
