/*
 * Writes into a search box and a form in a real browser the way phone keyboards and scanners do,
 * then checks what the fields hold. The texts arrive through the browser's debugging protocol or
 * as key presses, while the event time stamps come from a variable that each test moves by hand.
 * In the form tests the clock is stopped as well, and both have to be moved by the same amount, or
 * timers and time stamps would disagree about how long a pause was.
 */
import { h, reactive, ref } from 'vue';
import { expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { passTime, stopClock } from '../../../test/hold';
import { openPhone, tinyPage } from '../../../test/phone';
import { scanHeads } from '../../../test/scanner-gun';
import SearchBox from '@/components/SearchBox.vue';
import FormRows from './FormRows.vue';
import type { FormRow } from './rows';

const rows: readonly FormRow<Record<'empty' | 'number' | 'numbers' | 'count', string>>[] = [
  { key: 'empty', label: '新单号', kind: 'code' },
  { key: 'number', label: '订单号', kind: 'code' },
  { key: 'numbers', label: '物流单号', kind: 'codes' },
  { key: 'count', label: '件数', kind: 'count' },
];

/**
 * The returned object is the one the form edits, so a test can read the result from it. The count
 * starts at 3, and 13 is expected after typing 1 and 3, so typing there replaces the old number.
 */
function openForm() {
  const form = reactive({ empty: '', number: '', numbers: '', count: '3' });
  openPhone([tinyPage('/form', () => () => h(FormRows, { modelValue: form, rows: rows as readonly FormRow<object>[] }))]);
  return form;
}
const field = (name: string) => page.getByRole('textbox', { name });

/** That of the events, which a test lets pass itself. */
let time: number;
/**
 * From here on every event reports `time`, which stands still until a test adds to it. It starts
 * at `performance.now()` because real time stamps count on the same scale.
 */
function holdTime(): void {
  time = performance.now();
  vi.spyOn(Event.prototype, 'timeStamp', 'get').mockImplementation(() => time);
}

/** A Chinese keyboard has written "text" so far. */
const compose = async (text: string) => void (await cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length }));
/**
 * Inserts the whole text in one go and without key presses, as a keyboard's proposal or a paste
 * from its clipboard does.
 */
const write = async (text: string) => void (await cdp().send('Input.insertText', { text }));

// In the last row the inserted number replaces the composed "SF66", so it must stand there once
// and not as "SF66SF66000003001".
test.each<[string, string, (() => Promise<unknown>)[]]>([
  ['a phrase', '上海浦东新区世纪大道100号', [() => write('上海'), () => write('浦东新区世纪大道100号')]],
  ['a copied number behind a name', '耐克 CW2288-111', [() => write('耐克 '), () => write('CW2288-111')]],
  ['a copied number behind a comma', 'SF66000003001,YT66000003002', [() => write('SF66000003001,'), () => write('YT66000003002')]],
  ['a phrase behind the name of a product', 'iPhone15ProMax256GB黑色国行', [() => write('iPhone15ProMax'), () => write('256GB黑色国行')]],
  ['a copied number with a comma before it', 'SF66000003001,YT66000003002', [() => write('SF66000003001'), () => write(',YT66000003002')]],
  ['copied digits behind the letters of a number', 'SF66000003001', [() => write('SF'), () => write('66000003001')]],
  ['the rest of a number, as the keyboard proposes it', 'SF66000003001', [() => compose('SF66'), () => write('SF66000003001')]],
])('what a keyboard writes at once stands beside the rest: %s', async (_, expected, steps) => {
  const searched = ref('');
  openPhone([tinyPage('/list', () => () => h(SearchBox, { placeholder: '搜索', modelValue: searched.value, 'onUpdate:modelValue': (text: string) => (searched.value = text) }))]);
  const box = page.getByRole('searchbox');
  await box.click();
  holdTime();
  for (const step of steps) {
    // Two seconds before each step, so that no write counts as the quick continuation of the one
    // before. Enter then follows with the time stamp of the last step.
    time += 2000;
    await step();
  }
  await userEvent.keyboard('{Enter}');
  await expect.element(box).toHaveValue(expected);
});

// The separator depends on the field: "SF6677" and "8FA26010" get a comma between them in the
// field for several numbers, while a comma or space that was typed already is kept and not
// doubled.
test.each([
  ['物流单号', 'YT1234567890,', 'SF66000003001', 'YT1234567890,SF66000003001,7'],
  ['订单号', '耐克 ', 'CW2288-111', '耐克 CW2288-111,7'],
  ['订单号', '耐克 ', 'CW22881', '耐克 CW22881,7'],
  ['物流单号', 'SF6677', '8FA26010', 'SF6677,8FA26010,7'],
  ['物流单号', 'EA123456789CN', '773000000000001', 'EA123456789CN,773000000000001,7'],
])('what is typed right behind a copied number stays apart from it, and so does what stood before: %s, %s%s', async (name, before, copied, expected) => {
  openForm();
  stopClock();
  holdTime();
  await field(name).click();
  for (const text of [before, copied, ',', '7']) {
    await write(text);
    // Sooner than the end of a code, and later.
    const pause = text === copied ? 300 : 2000;
    // Time stamps and timers move together: 300 ms after the copied number, 2000 ms after
    // everything else.
    time += pause;
    await passTime(pause);
  }
  await expect.element(field(name)).toHaveValue(expected);
});

const otherHeads: typeof scanHeads = [
  [
    'two letters at once, after a while the others',
    async (code) => {
      // Of "7FA26010", "7F" comes at once, and "A26010" follows 200 ms later letter by letter.
      await write(code.slice(0, 2));
      time += 200;
      await passTime(200);
      for (const letter of code.slice(2)) await write(letter);
    },
  ],
  ['a composed text', (code) => compose(code).then(() => write(code))],
  [
    'composed letters',
    async (code) => {
      // Each call replaces the composition with a longer beginning of the code, and the last write
      // settles it, so the code is not repeated.
      for (let length = 1; length <= code.length; length++) await compose(code.slice(0, length));
      await write(code);
    },
  ],
];

test.each([...scanHeads, ...otherHeads])('a scanned code takes the place of a half-typed one, its own among several, and none in a count: %s', async (_, scan) => {
  const form = openForm();
  stopClock();
  holdTime();
  for (const [name, keys] of [
    ['新单号', ''],
    ['订单号', 'SF6677'],
    ['物流单号', 'SF6677'],
    // The phone's keyboard is put away, the focus stays.
    ['件数', ['1', '3', '{Enter}']],
  ] as const) {
    await field(name).click();
    // A string gives its characters one by one. The count needs an array, since "{Enter}" has to
    // stay a single key.
    for (const key of keys) {
      time += 150;
      await userEvent.keyboard(key);
    }
    time += 2000;
    // Two labels in a quick row.
    for (const code of ['7FA26010', '8FA26010']) {
      await scan(code);
      // Long enough for the first label to be finished: the second replaces it in a field for one
      // code and is added behind it in the field for several.
      time += 650;
      await passTime(650);
    }
  }
  // Leaves the last field first, because the form is compared once and without waiting.
  await userEvent.tab();
  expect(form).toEqual({ empty: '8FA26010', number: '8FA26010', numbers: 'SF6677,7FA26010,8FA26010', count: '13' });
});
