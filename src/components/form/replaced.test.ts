/*
 * Checks when typing replaces the text of a field and when it adds to it, whether the focus comes
 * by finger, mouse or script. The forms start at "49", so a result such as "13" shows a
 * replacement, while a longer text shows that the old one was kept. The rules under test are those
 * of `vReplaced`, which reacts to the order of press, focus, release and click; the tests
 * therefore produce real input events.
 */
import { h, reactive, ref } from 'vue';
import { expect, test } from 'vitest';
import { cdp, page, userEvent, type Locator } from 'vitest/browser';
import { tap } from '../../../test/finger';
import { openPhone, tinyPage } from '../../../test/phone';
import FormRows from './FormRows.vue';
import type { FormRow } from './rows';
import TextField from './TextField.vue';

/**
 * The last row is the counterexample: a phone number is corrected rather than replaced, so taps
 * must not select it.
 */
const rows: readonly FormRow<Record<'price' | 'days' | 'pieces' | 'phone', string>>[] = [
  { key: 'price', label: '金额', kind: 'decimal' },
  { key: 'days', label: '天数', kind: 'whole' },
  { key: 'pieces', label: '件数', kind: 'count' },
  { key: 'phone', label: '电话', kind: 'digits' },
];

test.each<[string, (field: Locator) => Promise<unknown>]>([
  ['finger', (field) => tap(field, 1, { pause: 1 })],
  ['mouse', (field) => field.click()],
])('typing replaces a count or an amount after the first tap of a visit or after typing, and adds to it after the next: %s', async (_, press) => {
  const form = reactive({ price: '49', days: '49', pieces: '49', phone: '49' });
  openPhone([tinyPage('/form', () => () => h(FormRows, { modelValue: form, rows: rows as readonly FormRow<object>[] }))]);
  // For a count: 49 is selected and becomes 13, the tap after typing selects again and gives 5. Of
  // the next two taps the second sets the caret, so "1" makes 15 or 51, depending on where it
  // lands. Enter ends the visit, and the following tap selects once more.
  for (const name of ['金额', '天数', '件数', '电话']) {
    const field = page.getByRole('textbox', { name });
    await press(field);
    await userEvent.keyboard('13');
    await press(field);
    await userEvent.keyboard('5');
    if (name !== '电话') await expect.element(field).toHaveValue('5');
    await press(field);
    await press(field);
    await userEvent.keyboard('1{Enter}');
    if (name !== '电话') expect(['15', '51']).toContain((field.element() as HTMLInputElement).value);
    await press(field);
    await userEvent.keyboard('2');
    if (name === '电话') continue;
    // A dialog begins with its count selected.
    (field.element() as HTMLElement).blur();
    // The tap that follows collapses this selection, so the field has to select its text anew on
    // the click.
    (field.element() as HTMLInputElement).select();
    await press(field);
    await userEvent.keyboard('2');
  }
  await userEvent.tab();
  // The phone number loses nothing: two digits at the start, then 2, 1, 1 and 1 more make seven.
  // Their order depends on where the taps put the caret, so it is left open.
  expect(form).toEqual({ price: '2', days: '2', pieces: '2', phone: expect.stringMatching(/^\d{7}$/) });
});

test('the "next" key of a phone leads to a count or an amount that typing replaces', async () => {
  const form = reactive({ price: '49', days: '49', pieces: '49', phone: '49' });
  openPhone([tinyPage('/form', () => () => h(FormRows, { modelValue: form, rows: rows as readonly FormRow<object>[] }))]);
  // `element()` below doesn't wait for the page, so the first field has to be there already.
  await expect.element(page.getByRole('textbox', { name: '金额' })).toBeVisible();
  for (const name of ['金额', '天数', '件数']) {
    // A focus without a press before it is what the field sees when the "next" key is used; it
    // selects at once instead of waiting for a click.
    (page.getByRole('textbox', { name }).element() as HTMLInputElement).focus();
    await userEvent.keyboard('13');
  }
  await userEvent.tab();
  expect(form).toMatchObject({ price: '13', days: '13', pieces: '13' });
});

test('typing replaces a count that moves away from under the finger when another field is left', async () => {
  const form = reactive({ pieces: '49' });
  const isLeft = ref(false);
  const pieces = () => h(FormRows, { modelValue: form, rows: (rows as readonly FormRow<object>[]).slice(2, 3) });
  // Leaving the first field inserts 200 pixels above the count between press and release. The
  // release then meets another element and no click follows, so the selection has to come from the
  // `mouseup` listener on the window.
  openPhone([tinyPage('/form', () => () => [h(TextField, { label: '单号', onLeft: () => (isLeft.value = true) }), isLeft.value && h('p', { style: 'height: 200px' }), pieces()])]);
  await page.getByRole('textbox', { name: '单号' }).fill('SF1');
  await tap(page.getByRole('textbox', { name: '件数' }));
  await expect.poll(() => isLeft.value).toBe(true);
  await userEvent.keyboard('5');
  await userEvent.tab();
  expect(form.pieces).toBe('5');
});

test('the menu of the right button is for what is selected', async () => {
  const form = reactive({ price: '49' });
  openPhone([tinyPage('/form', () => () => h(FormRows, { modelValue: form, rows: (rows as readonly FormRow<object>[]).slice(0, 1) }))]);
  const field = page.getByRole('textbox');
  await field.click();
  // The right button must leave the selection of the first click alone; were it collapsed, "13"
  // would be added to 49.
  await field.click({ button: 'right' });
  await userEvent.keyboard('13');
  await expect.element(field).toHaveValue('13');
});

test.each<[string, (copied: string) => Promise<unknown>]>([
  ['the clipboard', async (copied) => {
    await navigator.clipboard.writeText(copied);
    await userEvent.keyboard('{Control>}v{/Control}');
  }],
  ["a phone's keyboard", (text) => cdp().send('Input.insertText', { text })],
])('a password that comes from %s replaces the half of one', async (_, paste) => {
  openPhone([tinyPage('/form', () => () => h(TextField, { label: '密码', kind: 'password' }))]);
  const field = page.getByLabelText('密码');
  await field.click();
  await userEvent.keyboard('Vel');
  // This tap selects nothing, because "Vel" is remembered as a half-typed password. What replaces
  // it is the handling of the inserted text itself; otherwise both texts would end up in the
  // field.
  await field.click();
  await paste('Velquo-2026');
  await expect.element(field).toHaveValue('Velquo-2026');
});
