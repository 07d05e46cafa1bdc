/*
 * Draws rows of a form table and checks what their controls write into the form, how dates and
 * late options behave, and how little is drawn anew after a typed letter. `fill` puts a fresh copy
 * of `start` into the page and returns the same reactive object that the controls write to, so a
 * test acts on the page and then reads the form. The last test needs no page: it gives rows and a
 * plain form straight to `formError`.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { h, reactive } from 'vue';
import { openPhone, tinyPage } from '../../../test/phone';
import { stubServer } from '../../../test/stub-server';
import { currentToast } from '@/platform/notices';
import ProjectPicker from '@/components/choice/ProjectPicker.vue';
import { useOptions } from '@/composables/useOptions';
import FormRows from './FormRows.vue';
import { formError, type FormRow } from './rows';

/**
 * `kinds` holds a list and `labels` a joined text, as a choice of several has to write back the
 * shape it found. `price` is widened to number and null because stored records may hold these.
 */
const start = {
  price: '12.50' as string | number | null,
  count: '1',
  state: '2',
  kinds: ['a'] as readonly string[],
  labels: 'b',
  company: '',
  begin: '2026-01-10',
  end: '2026-01-20',
  paid: '2026-01-05 08:30:00',
  expires: '',
  on: false,
  note: '',
  projectId: '3',
  projectName: '京东自营',
};
type Form = typeof start;

// Requests that a picker makes get an empty list. The `void` matters: Vitest would take a function
// returned from here for a cleanup and run it after the test.
beforeEach(() => void stubServer(() => ({ body: { success: true, result: [] } })));

const letters = [
  { label: '甲', value: 'a' },
  { label: '乙', value: 'b' },
];

/** Opens the rows as a page; gives what the form holds. */
function fill(rows: readonly FormRow<Form>[]): Form {
  // The copy is shallow, so `kinds` is the very list in `start`; a control that pushed into it
  // would change the expected value as well.
  const form = reactive({ ...start });
  openPhone([tinyPage('/form', () => () => h(FormRows<Form>, { modelValue: form, rows }))]);
  return form;
}
const textbox = (name: string) => page.getByRole('textbox', { name, exact: true });

// A case names a row, an action and the fields that may differ afterwards. For the date, `time`
// cuts "2026-01-05 08:30:00" at position 11 and gives "08:30:00", which is put behind the new day.
test.each<[kind: string, row: FormRow<Form>, act: () => Promise<unknown>, change: Partial<Form>]>([
  ['a number stays the text that was typed', { key: 'price', label: '金额', kind: 'decimal' }, () => textbox('金额').fill('7.10'), { price: '7.10' }],
  [
    'a count is stepped and keeps to its bounds',
    { key: 'count', label: '件数', kind: 'count', min: 1, max: 5 },
    async () => {
      // The step makes 2, the typed 9 is beyond the maximum, and leaving the field brings it down
      // to 5, still as text.
      await page.getByRole('button', { name: '增加件数' }).click();
      await textbox('件数').fill('9');
      await userEvent.tab();
    },
    { count: '5' },
  ],
  ['an option', { key: 'state', label: '状态', kind: 'select', options: letters }, () => page.getByRole('combobox').selectOptions('乙'), { state: 'b' }],
  [
    'an option that empties the field',
    { key: 'state', label: '状态', kind: 'choice', options: letters, blank: '全部' },
    () => page.getByText('全部').click(),
    { state: '' },
  ],
  [
    'several in a list',
    { key: 'kinds', label: '种类', kind: 'choice', options: letters, multiple: true },
    () => page.getByText('乙').click(),
    { kinds: ['a', 'b'] },
  ],
  [
    'several in a text',
    { key: 'labels', label: '标签', kind: 'choice', options: letters, multiple: true },
    () => page.getByText('甲').click(),
    { labels: 'b,a' },
  ],
  [
    'a day keeps the time that the table gives it',
    { key: 'paid', label: '付款时间', kind: 'date', time: ({ paid }) => paid.slice(11) || '00:00:00' },
    () => page.getByLabelText('付款时间', { exact: true }).fill('2026-02-01'),
    { paid: '2026-02-01 08:30:00' },
  ],
  [
    'a day and a time',
    { key: 'expires', label: '过期', kind: 'dateTime' },
    async () => {
      await page.getByLabelText('过期 日期', { exact: true }).fill('2026-02-01');
      // The value is complete once the time joins the day; the seconds are filled in as "00".
      await page.getByLabelText('过期 时间', { exact: true }).fill('09:15');
    },
    { expires: '2026-02-01 09:15:00' },
  ],
  [
    "a picker of the form's own, with the name beside the id",
    { key: 'projectId', label: '项目', kind: 'own', component: ProjectPicker, props: { multiple: true }, models: { projectName: 'projectName' } },
    async () => {
      // The button reads the name from `projectName`, the second model; clearing has to empty it
      // together with the id, or a name without a project would remain.
      await page.getByRole('button', { name: '项目 京东自营' }).click();
      await page.getByRole('button', { name: '清空' }).click();
    },
    { projectId: '', projectName: '' },
  ],
])('%s', async (_, row, act, change) => {
  const form = fill([row]);
  await act();
  // Compares the whole form, so a control that also wrote to another field would fail. Polling
  // allows for values written after the action has returned.
  await expect.poll(() => ({ ...form })).toEqual({ ...start, ...change });
});

test('days bound each other, however they are entered', async () => {
  const form = fill([{ key: 'begin', end: 'end', label: '日期', kind: 'dateRange' }]);
  const begin = page.getByLabelText('开始日期', { exact: true });
  await begin.fill('2026-01-25');
  // The 25th lies after the end, the 20th, so the form keeps its old day while the field still
  // shows the new one; leaving the field brings the message and the old day back.
  expect(form.begin).toBe('2026-01-10');
  (begin.element() as HTMLElement).blur();
  expect(currentToast.value?.text).toBe('开始日期不能晚于 2026-01-20');
  await expect.element(begin).toHaveValue('2026-01-10');
  // Without an end nothing bounds the beginning, and the same day is now accepted.
  await page.getByRole('button', { name: '清空 结束日期' }).click();
  await begin.fill('2026-01-25');
  expect(form).toMatchObject({ begin: '2026-01-25', end: '' });
});

test('a date on which something hangs can be changed, but not emptied', async () => {
  // Two ways to the same rule: the first row is `kept`, the second `required`. The check for a
  // missing clear button at the end covers both.
  const form = fill([{ key: 'paid', label: '报单时间', kind: 'date', time: '00:00:00', kept: true }, { key: 'begin', label: '开始', kind: 'dateTime', required: true }]);
  const paid = page.getByLabelText('报单时间', { exact: true });
  await paid.fill('2026-02-01');
  await paid.fill('');
  (paid.element() as HTMLElement).blur();
  await expect.element(paid).toHaveValue('2026-02-01');
  // The fixed time replaces the stored 08:30:00, and the emptied field has not reached the form.
  expect(form.paid).toBe('2026-02-01 00:00:00');
  await expect.element(page.getByRole('button', { name: /^清空/ })).not.toBeInTheDocument();
});

test('options that arrive later: their loading shows, a failure offers a retry', async () => {
  // Set anew by each load, so it may be called only after a load has begun, and it answers the
  // latest one.
  let answer: (options: typeof letters | Error) => void;
  const companies = useOptions(async () => {
    const options = await new Promise<typeof letters | Error>((resolve) => (answer = resolve));
    // The failure travels as a value and is thrown here, so that `useOptions` meets a rejected
    // load.
    if (options instanceof Error) throw options;
    return options;
  });
  const form = fill([{ key: 'company', label: '公司', kind: 'search', options: companies, blank: '全部' }]);
  await page.getByRole('button', { name: '公司 全部' }).click();
  // Seeing the loading text also makes sure that the loader has run and `answer` is set.
  await expect.element(page.getByText('加载中...')).toBeVisible();
  answer!(new Error());
  // Retry starts a second load with a promise of its own; the options have to be given after this
  // click.
  await page.getByRole('button', { name: '重试' }).click();
  answer!(letters);
  await page.getByRole('option', { name: '乙' }).click();
  expect(form.company).toBe('b');
});

test('a stored choice that no option has reads as the record names it, else as it stands', async () => {
  const field = (kind: 'select' | 'search', label: string, more: object = {}) => ({ key: 'state', label, kind, options: letters, ...more }) as FormRow<Form>;
  const unlisted = () => '已结清';
  // Four rows show the one field `state`, whose "2" is not among the letters. With `unlisted` it
  // reads "已结清"; without it, as the form has no text for it either, it stays "2".
  fill([field('select', '状态一', { unlisted }), field('select', '状态二'), field('search', '状态三', { unlisted }), field('search', '状态四')]);
  await expect.element(page.getByRole('combobox', { name: '状态一' })).toHaveTextContent('已结清');
  await expect.element(page.getByRole('combobox', { name: '状态二' })).toHaveTextContent('2');
  await expect.element(page.getByRole('button', { name: '状态三 已结清', exact: true })).toBeVisible();
  await expect.element(page.getByRole('button', { name: '状态四 2', exact: true })).toBeVisible();
});

test('a typed letter draws its own row anew and those that follow from it, no other', async () => {
  const drawn: string[] = [];
  const row = (key: keyof Form, hint?: (form: Form) => string): FormRow<Form> => ({
    key,
    label: key,
    // The hint is worked out whenever its row is drawn, which makes it a counter of drawings.
    hint: (form) => (drawn.push(key), hint?.(form) ?? ''),
  });
  // `labels` reads `note` in its hint and `state` reads it in its condition; `price` doesn't read
  // it and must stay untouched.
  fill([row('price'), row('note'), row('labels', ({ note }) => note), { ...row('state'), shown: ({ note }) => note !== 'xy' }]);
  await textbox('note').fill('x');
  // Forgets the first drawing and that of "x", so that what follows is due to "y" alone. The array
  // is emptied in place because the hints hold on to it.
  drawn.length = 0;
  await userEvent.type(textbox('note'), 'y');
  // "xy" takes the row away. Waiting for that ensures the drawing is over before the rows are
  // compared.
  await expect.element(textbox('state')).not.toBeInTheDocument();
  // Sorted, as the order of drawing is no matter here; a row drawn twice would still show as a
  // duplicate.
  expect([...drawn].sort()).toEqual(['labels', 'note']);
});

// "1e3" is refused although JavaScript reads it as 1000. `least` applies to texts alone: "-5" is
// wrong, while the stored number -5 passes. Rows that are hidden or disabled are skipped before
// their value is looked at. Blanks count as empty, and the label in the message is worked out from
// the form: "备注" and state "2" give "请填写备注2".
test.each<[row: FormRow<Form>, change: Partial<Form>, error: string | undefined]>([
  [{ key: 'price', label: '金额', kind: 'decimal' }, { price: '1.2.3' }, '金额格式错误'],
  [{ key: 'price', label: '金额', kind: 'decimal' }, { price: '1e3' }, '金额格式错误'],
  [{ key: 'price', label: '金额', kind: 'decimal' }, { price: null }, undefined],
  [{ key: 'price', label: '金额', kind: 'decimal', least: 0 }, { price: '-5' }, '金额不能小于 0'],
  [{ key: 'price', label: '金额', kind: 'decimal', least: 0 }, { price: '' }, undefined],
  [{ key: 'price', label: '金额', kind: 'decimal', least: 0 }, { price: -5 }, undefined],
  [{ key: 'price', label: '金额', kind: 'decimal', shown: false }, { price: 'x' }, undefined],
  [{ key: 'price', label: '金额', kind: 'decimal', disabled: ({ on }) => !on }, { price: 'x' }, undefined],
  [{ key: 'count', label: '件数', kind: 'whole' }, { count: '1.5' }, '件数格式错误'],
  [{ key: 'note', label: ({ state }) => `备注${state}`, required: true }, { note: '  ' }, '请填写备注2'],
  [{ key: 'kinds', label: '种类', kind: 'choice', options: letters, multiple: true, required: true }, { kinds: [] }, '请选择种类'],
  [{ key: 'company', label: '公司', kind: 'value', required: '请选择发票抬头' }, {}, '请选择发票抬头'],
  [{ key: 'note', label: '备注', check: ({ note }) => (note.length < 2 ? '备注太短' : undefined) }, { note: 'a' }, '备注太短'],
])('the first wrong row, as the user is told: %o', (row, change, error) => {
  // The row in front is required and filled, so `formError` has to pass over it and go on to the
  // row under test.
  expect(formError([{ key: 'state', label: '状态', required: true }, row], { ...start, ...change })).toBe(error);
});
