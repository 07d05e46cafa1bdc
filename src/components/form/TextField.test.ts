/*
 * Enters text by keys, by an input method and by inserted lines, and compares what the box shows
 * with what the model holds. The two may differ while the field is in use, so the tests look at
 * both before and after it is left. Composition and text with line breaks go through the browser's
 * debugging protocol, which acts below the level of single keys.
 */
import { h, ref } from 'vue';
import { expect, test } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { openPhone, tinyPage } from '../../../test/phone';
import TextField from './TextField.vue';

test('waybill numbers stay as they are typed until they are left; pasted lines stand apart, and can be taken back', async () => {
  const numbers = ref<unknown>('SF1000000001');
  const model = () => ({ modelValue: numbers.value as string, 'onUpdate:modelValue': (text: unknown) => (numbers.value = text) });
  openPhone([tinyPage('/form', () => () => h(TextField, { label: '物流单号', kind: 'waybills', ...model() }))]);
  const box = page.getByRole('textbox');
  await box.click();
  // The caret stands behind "SF", so that a redraw which moves it to the end would show in the
  // result.
  (box.element() as HTMLInputElement).setSelectionRange(2, 2);
  await userEvent.keyboard('va');
  // A Chinese keyboard composes the letters, also in the middle.
  for (const text of ['j', 'jd']) await cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  await cdp().send('Input.insertText', { text: 'jd' });
  // The "x" proves that the caret stayed behind the composed "jd"; End then moves it to where the
  // lines are to be pasted.
  await userEvent.keyboard('x{End}');
  await expect.element(box).toHaveValue('SFvajdx1000000001');
  // "\r\n" makes one comma, the final break makes none, and a comma is put between the old number
  // and the first new one.
  await cdp().send('Input.insertText', { text: 'yt1000000002\r\nyt1000000003\n' });
  await expect.element(box).toHaveValue('SFvajdx1000000001,yt1000000002,yt1000000003');
  // One undo takes back the whole paste and leaves the typed letters.
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(box).toHaveValue('SFvajdx1000000001');
  await userEvent.tab();
  // Capitals come on leaving, in the box and in the model alike.
  await expect.element(box).toHaveValue('SFVAJDX1000000001');
  expect(numbers.value).toBe('SFVAJDX1000000001');
});

test('who leaves waybill numbers behind a comma finds it again; it is not stored', async () => {
  const numbers = ref<unknown>('');
  const model = () => ({ modelValue: numbers.value as string, 'onUpdate:modelValue': (text: unknown) => (numbers.value = text) });
  openPhone([tinyPage('/form', () => () => h(TextField, { label: '物流单号', kind: 'waybills', ...model() }))]);
  await page.getByRole('textbox').fill('sf1234567890123,');
  await userEvent.tab();
  await expect.element(page.getByRole('textbox')).toHaveValue('SF1234567890123,');
  expect(numbers.value).toBe('SF1234567890123');
});

test('a field for one number takes the first of pasted lines, not their heading', async () => {
  const number = ref<unknown>('');
  openPhone([tinyPage('/form', () => () => h(TextField, { label: '新单号', kind: 'code', 'onUpdate:modelValue': (text: unknown) => (number.value = text) }))]);
  await page.getByRole('textbox').click();
  // The first line holds a carrier's name and no number, so the second is taken; the third is
  // dropped.
  await cdp().send('Input.insertText', { text: '顺丰速运\r\nSF8800000000001\r\nSF8800000000002\n' });
  expect(number.value).toBe('SF8800000000001');
});
