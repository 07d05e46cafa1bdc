/*
 * Checks how the count field tells a typed count from a code that a scanner or an input method
 * puts into it. Each test starts from a stored 3 in a focused field, feeds text by keys, by direct
 * insertion or by composition, and then compares the shown text with the stored value. Timing is
 * part of the input: pauses between keys and the time stamps of events are set on purpose. A
 * refused code has to leave the count that was there before, and typing must work again
 * afterwards.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { h, ref } from 'vue';
import { stopClock } from '../../../test/hold';
import { openPhone, tinyPage } from '../../../test/phone';
import { keyboard } from '../../../test/scanner-gun';
import CountField from './CountField.vue';

type Count = string | number | null | undefined;
/**
 * Stands for the parent's model. It starts as the number 3, while typed counts arrive as text, so
 * `toBe(3)` also proves that the original value is back and not a '3' that was typed.
 */
const stored = ref<Count>();
const field = page.getByRole('textbox', { name: '件数' });

/**
 * Inserts the whole text in one go, without a key press for each character.
 */
const write = (text: string) => cdp().send('Input.insertText', { text });
/**
 * Sets the text that an input method is still composing, with the caret at its end; nothing is
 * confirmed yet.
 */
const compose = (text: string) => cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });

beforeEach(async () => {
  stored.value = 3;
  const props = { label: '件数', min: 0, max: 500_000, 'onUpdate:modelValue': (count: Count) => void (stored.value = count) };
  openPhone([tinyPage('/count', () => () => h(CountField, { ...props, modelValue: stored.value }))]);
  await field.click();
});

// Full-width digits become plain ones, and reading stops at the first character that fits no whole
// number, so 1.5 gives 1. Results are held between 0 and 500000, but an empty field stays empty
// and does not become 0.
test.each([
  ['１２', '12'],
  ['12abc', '12'],
  ['两件', '0'],
  ['120 件（含赠品）', '120'],
  ['1.5', '1'],
  ['-4', '0'],
  ['600000', '500000'],
  ['', ''],
])('typed "%s", the field shows what is stored: "%s"', async (typed, count) => {
  await field.fill(typed);
  await userEvent.tab();
  await expect.element(field).toHaveValue(count);
  expect(stored.value).toBe(count);
});

// Here the text comes as a run of keys closed by Enter. Digits within it, such as the 120, must
// not be taken for a count.
test.each(['FA260100', 'FA26010', 'ZJS12345', '6 901234 001198', '共 120 件（含赠品）', '2026年1月5日发货'])('%s is refused, whatever number could be read from it', async (code) => {
  await userEvent.keyboard(`${code}{Enter}`);
  await expect.element(field).toHaveValue('3');
  expect(stored.value).toBe(3);
});

test.each(['3901234001198', '6901234001198'])('%s is refused when an input method composes it in place of the selected count', async (code) => {
  stopClock();
  // With the time held still, all composition steps carry the same stamp, as if the code had come
  // at once. Moving it on by 2000 later makes the next key count as typing.
  let time = performance.now();
  vi.spyOn(Event.prototype, 'timeStamp', 'get').mockImplementation(() => time);
  for (let length = 1; length <= code.length; length++) await compose(code.slice(0, length));
  await write(code);
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveValue('3');
  expect(stored.value).toBe(3);
  // It is selected again.
  time += 2000;
  // The result '7' and not '37' shows that the restored count is selected, so that typing replaces
  // it.
  await userEvent.keyboard('7');
  await userEvent.tab();
  expect(stored.value).toBe('7');
});

test("a scanner gun's code is refused, however slowly it comes", async () => {
  const type = keyboard();
  for (const end of ['{Enter}', '{Tab}']) {
    await type(`6901234001198${end}`, 90);
    await expect.element(field).toHaveValue('3');
    expect(stored.value).toBe(3);
    await field.click();
  }
  // Puts the caret behind the 3, so that the first digits of the code extend the count to 369
  // before it can be recognised.
  await userEvent.keyboard('{End}');
  await type('69', 20);
  await expect.poll(() => stored.value).toBe('369');
  await type('0', 600);
  await type('1234001', 20);
  // The count is back before the code has ended; its last digits and the Enter that follow must
  // not get in either.
  await expect.poll(() => stored.value).toBe(3);
  await type('198{Enter}', 20);
  await expect.element(field).toHaveValue('3');
  expect(stored.value).toBe(3);
  // Stepping goes on from the restored 3, not from anything the code had left.
  await page.getByRole('button', { name: '增加件数' }).click();
  await expect.element(field).toHaveValue('4');
});

test.each([
  ['at once', 250],
  ['a while later', 2000],
])('a typed count outlives the code that is scanned %s, and says so', async (_, pause) => {
  const type = keyboard();
  await field.fill('');
  await type('12', 150);
  // Only the first letter of the code has the varying pause; the rest follows at 20.
  await type('S', pause);
  await type('F66000003001', 20);
  await expect.element(field).toHaveValue('12');
  expect(stored.value).toBe('12');
  const refusal = page.getByText('扫到的是条码，「件数」一栏没有改');
  await expect.element(refusal).toBeVisible();
  // The message goes away by itself, and leaving the field must not bring it back.
  await expect.element(refusal).not.toBeInTheDocument();
  await userEvent.tab();
  await expect.element(refusal).not.toBeInTheDocument();
  expect(stored.value).toBe('12');
});

test('typing replaces a count behind which a code was refused', async () => {
  await userEvent.keyboard('2');
  await expect.poll(() => stored.value).toBe('2');
  await write('6901234001198');
  await expect.element(page.getByText('扫到的是条码，「件数」一栏没有改')).toBeVisible();
  // Later events now seem to come two seconds after the code, so the 9 is typing. It replaces the
  // 2 and does not make 29.
  vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(performance.now() + 2000);
  await userEvent.keyboard('9');
  await userEvent.tab();
  expect(stored.value).toBe('9');
});

test('a typed count outlives a short code that is scanned later', async () => {
  const type = keyboard();
  await type('12', 150);
  await expect.poll(() => stored.value).toBe('12');
  // With its Enter the code is FA26010, too short to be told by its length alone.
  await type('F', 1500);
  await type('A26010{Enter}', 20);
  await expect.element(field).toHaveValue('12');
  expect(stored.value).toBe('12');
});

test.each<[string, (() => unknown)[]]>([
  ['two codes in a row', [() => write('6901234001198'), () => write('6901234001198')]],
  ['a code with a letter behind it', [() => write('6901234001198'), () => write(';')]],
  ['a composed code', [() => compose('6901234001198'), () => write('6901234001198')]],
  ['a code that is composed and confirmed late', [() => compose('6901234001198'), () => vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(performance.now() + 1100), () => write('6901234001198')]],
])('a typed count outlives %s', async (_, writes) => {
  await userEvent.keyboard('58');
  await expect.poll(() => stored.value).toBe('58');
  // The writes run strictly one after another, as a composition has to be open before its text is
  // confirmed.
  for (const writeCode of writes) await writeCode();
  await userEvent.tab();
  await expect.element(field).toHaveValue('58');
  expect(stored.value).toBe('58');
});

test.each([
  ['keys', (key: string) => key],
  ['keys of an input method', () => 'Unidentified'],
])('a typed count outlives the next code also when a busy phone gets to all %s at once', async (_, named) => {
  await field.fill('');
  const input = field.element() as HTMLInputElement;
  // An own property hides the getter of the prototype, so each event can carry the time at which
  // it is said to have happened.
  const at = <Sent extends Event>(event: Sent, time: number) => Object.defineProperty(event, 'timeStamp', { value: time });
  const start = performance.now();
  for (const [index, key] of [...'72SF66000003001'].entries()) {
    // The 7 and the 2 are stamped 0 and 200, the S 810 and each further key 5 later. The input
    // events below come 1 apart, so only the key presses still show where typing ended and the
    // code began.
    input.dispatchEvent(at(new KeyboardEvent('keydown', { key: named(key), bubbles: true }), start + (index < 2 ? index * 200 : 800 + index * 5)));
    // Dispatched events do not edit the field, so the character is added by hand before its input
    // event.
    input.value += key;
    input.dispatchEvent(at(new InputEvent('input', { data: key, bubbles: true }), start + 1200 + index));
  }
  await expect.element(page.getByText('扫到的是条码，「件数」一栏没有改')).toBeVisible();
  await expect.poll(() => stored.value).toBe('72');
});
