/** Toast, questions and the loading overlay: one of each for the whole app, above every page. */
import { computed, reactive, shallowReactive, shallowRef } from 'vue';

interface Toast {
  readonly id: number;
  readonly text: string;
  readonly icon: 'none' | 'success';
  readonly hold?: boolean;
}

let lastToastId = 0;
let toastTimer: ReturnType<typeof setTimeout> | undefined;
export const currentToast = shallowRef<Toast>();

interface ToastOptions {
  readonly icon?: 'none' | 'success';
  readonly duration?: number;
  /** Not replaced before its time is over: it tells why the app is about to leave the page. */
  readonly hold?: boolean;
}

/** Shows a short text; a newer one replaces it. It outlives dialogs, overlays and pages. */
export function toast(text: string, options: ToastOptions = {}): void {
  if (currentToast.value?.hold) return;
  clearTimeout(toastTimer);
  const { icon = 'none', duration = 1500, hold } = options;
  currentToast.value = { id: ++lastToastId, text, icon, hold };
  toastTimer = setTimeout(() => (currentToast.value = undefined), duration);
}

export interface Question {
  readonly title?: string;
  /** Line breaks are kept. */
  readonly content?: string;
  readonly confirmText?: string;
  readonly cancelText?: string;
  /** A notice that can only be confirmed. */
  readonly noCancel?: boolean;
  /** Red: confirming destroys something. */
  readonly danger?: boolean;
}

interface AskedQuestion extends Question {
  readonly id: number;
  readonly answer: (yes?: boolean) => void;
}

let lastQuestionId = 0;
/** Questions wait for each other; the first is on the screen. */
const questions = shallowReactive<AskedQuestion[]>([]);
export const currentQuestion = computed<AskedQuestion | undefined>(() => questions[0]);

/** True when the user confirms; nothing when they leave without an answer, as by the phone's back key. */
export function ask(question: Question): Promise<boolean | undefined> {
  return new Promise((resolve) => {
    const asked: AskedQuestion = {
      ...question,
      id: ++lastQuestionId,
      answer(yes) {
        const index = questions.indexOf(asked);
        if (index < 0) return;
        questions.splice(index, 1);
        resolve(yes);
      },
    };
    questions.push(asked);
  });
}

/** Leaves what is being asked as the user's back does. */
export function cancelQuestions(): void {
  while (questions[0]) questions[0].answer();
}

interface Overlay {
  readonly title: string;
  readonly blocks: boolean;
  readonly holds: boolean;
}

const overlays = reactive(new Map<symbol, Overlay>());
/** Title of the overlay on the screen: that of its newest holder. */
export const overlayTitle = computed(() => [...overlays.values()].at(-1)?.title);
export const overlayBlocks = computed(() => [...overlays.values()].some(({ blocks }) => blocks));
/** The user's back waits, too. */
export const overlayHolds = computed(() => [...overlays.values()].some(({ holds }) => holds));

/**
 * Covers the screen and takes every tap, unless told not to, until the returned function is called; each holder has its own.
 * The user's back waits with the taps. One that `mayLeave` lets it leave the page, where the outcome doesn't get lost with it.
 */
export function showOverlay(title = '加载中...', { blocks = true, mayLeave = false } = {}): () => void {
  const holder = Symbol(title);
  overlays.set(holder, { title, blocks, holds: blocks && !mayLeave });
  return () => overlays.delete(holder);
}
