/*
 * Exercises the filter first on its own, through chips, counts and query, and then together with
 * its drawer on a small phone page. The tests of the model write straight into the reactive
 * `values` and read what follows from them. Those of the drawer type and click as a user would and
 * compare the filter with what is shown, both when edits count at once and when they wait in a
 * copy for "确定".
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { h, nextTick, ref } from 'vue';
import { openPhone, tinyPage } from '../../../test/phone';
import { useOptions } from '@/composables/useOptions';
import FilterDrawer from './FilterDrawer.vue';
import { useFilter, type FilterField } from './useFilter';

interface Values {
  name: string;
  states: readonly string[];
  paid_begin: string;
  paid_end: string;
  owner: string;
  unpaid: boolean;
}

const states = [
  { label: '待审', value: '1' },
  { label: '通过', value: '2' },
];
/**
 * One field of each sort that is no plain text, beside a plain one. `start: []` matters: without
 * it the choice would start, and be emptied, as ''.
 */
const fields: readonly FilterField<Values>[] = [
  { key: 'name', label: '名称' },
  { key: 'states', label: '状态', kind: 'choice', multiple: true, options: states, start: [] },
  { key: 'paid_begin', end: 'paid_end', label: '付款', kind: 'dateRange', chipPerEnd: true },
  { key: 'unpaid', label: '未付', kind: 'switch', chipText: ({ unpaid }) => (unpaid ? '是' : '') },
];
const texts = (filter: { chips: { value: readonly { label: string; text: string }[] } }) =>
  filter.chips.value.map(({ label, text }) => `${label} ${text}`);

test('values that are no texts give chip, query and badge, and go with their chip', () => {
  const filter = useFilter<Values>(fields);
  expect([filter.query(), texts(filter)]).toEqual([{}, []]);

  Object.assign(filter.values, { states: ['2', '1'], paid_begin: '2026-01-01', paid_end: '2026-01-31', unpaid: true });
  // Labels follow the order of choice, not that of the options, and each end of the range has its
  // own chip.
  expect(texts(filter)).toEqual(['状态 通过、待审', '付款 ≥ 2026-01-01', '付款 ≤ 2026-01-31', '未付 是']);
  // A choice counts once however many options it holds, a range once per end: 1 + 2 = 3.
  expect(filter.count(['states', 'paid_begin'])).toBe(3);
  expect(filter.query()).toEqual({ states: '2,1', paid_begin: '2026-01-01 00:00:00', paid_end: '2026-01-31 23:59:59', unpaid: true });

  // `paid_end` is not the key of any field, only the end of one, so it is emptied alone and
  // `paid_begin` stays. The other two return to their start values, [] and false.
  for (const key of ['paid_end', 'states', 'unpaid']) filter.remove(key);
  expect(filter.values).toEqual({ name: '', states: [], paid_begin: '2026-01-01', paid_end: '', unpaid: false });
});

test('what the server wants in another form, and ranges with one end', () => {
  const filter = useFilter([
    { key: 'state', label: '状态', asNumber: true },
    { key: 'name', label: '名称', trimmed: true },
    { key: 'begin', end: 'end', label: '时间', kind: 'dateRange', openEnds: true },
  ]);
  Object.assign(filter.values, { state: '0', name: ' 牛奶 ', end: '2026-01-31' });
  // '0' is a set value and must reach the server as the number 0. The missing begin leaves no key
  // behind.
  expect(filter.query()).toEqual({ state: 0, name: '牛奶', end: '2026-01-31 23:59:59' });
  expect(texts(filter)).toContain('时间 不限~2026-01-31');
  // Blanks alone count as not set, so the name disappears from the query instead of being sent as
  // ''.
  filter.values.name = '  ';
  expect(filter.query()).not.toHaveProperty('name');
});

test('a chip takes its name from options that arrive later, and keeps it when they lose it', async () => {
  const load = vi.fn(() => Promise.resolve([{ label: '老王', value: '7' }]));
  const owners = useOptions(load);
  const filter = useFilter<Values>([{ key: 'owner', label: '群主', kind: 'search', options: owners }]);
  // Options are asked for only once a value needs a name; an empty filter costs no request.
  expect(load).not.toHaveBeenCalled();
  filter.values.owner = '7';
  // Until the options arrive, the chip shows the bare value.
  expect(texts(filter)).toEqual(['群主 7']);
  await nextTick();
  await expect.poll(() => texts(filter)).toEqual(['群主 老王']);
  // He has left, and is filtered by all the same.
  load.mockResolvedValue([{ label: '小李', value: '8' }]);
  owners.doubt();
  await owners.load();
  // The new list has no '7' any more; the name comes from the labels remembered for this field
  // object.
  expect(texts(filter)).toEqual(['群主 老王']);
  openPhone([tinyPage('/list', () => () => h(FilterDrawer, { title: '筛选', cards: [{ title: '条件', description: '', fields: ['owner'] }], filter }))]);
  await expect.element(page.getByRole('button', { name: '群主 老王', exact: true })).toBeVisible();
});

// `meanwhile` is what the filter holds while the drawer is still open, `left` what remains after
// "关闭". A draft gives '' for both, as its copy is dropped; a live filter has taken the text
// already.
test.each([
  { draft: true, meanwhile: '', left: '' },
  { draft: false, meanwhile: '牛奶', left: '牛奶' },
])('what the drawer changes: %o', async ({ draft, meanwhile, left }) => {
  const onReset = vi.fn();
  const filter = useFilter<Values>(fields, { draft, onReset });
  const isOpen = ref(true);
  const layout = { title: '筛选', subtitle: '', tabs: [{ key: 'all', label: '全部', cards: [{ title: '条件', description: '', fields: ['name', 'states'] }] }] };
  const close = () => (isOpen.value = false);
  openPhone([tinyPage('/list', () => () => isOpen.value && h(FilterDrawer, { ...layout, filter, onClose: close, onDone: close }))]);
  const name = page.getByRole('textbox', { name: '名称' });

  await name.fill('牛奶');
  // The chip appears in both modes, since the drawer shows the chips of whatever it edits. Waiting
  // for it also makes sure that the typing has arrived before the filter is read.
  await expect.element(page.getByRole('button', { name: '移除筛选：名称 牛奶' })).toBeVisible();
  expect(filter.values.name).toBe(meanwhile);
  await page.getByRole('button', { name: '关闭' }).click();
  expect(filter.values.name).toBe(left);

  isOpen.value = true;
  await expect.element(name).toHaveValue(left);
  await page.getByRole('button', { name: '重置' }).click();
  // A draft only notes the reset and reports it when it is applied; a live filter reports it at
  // once.
  expect(onReset).toHaveBeenCalledTimes(draft ? 0 : 1);
  await name.fill('酸奶');
  await page.getByText('通过').click();
  await page.getByRole('button', { name: '确定' }).click();
  expect(filter.query()).toEqual({ name: '酸奶', states: '2' });
  // Exactly one in both modes: "确定" passes on the noted reset of the draft, and does not repeat
  // that of the live filter.
  expect(onReset).toHaveBeenCalledOnce();
});

test('a day that is refused keeps the drawer open: nobody asked for the list without it', async () => {
  const filter = useFilter<Values>(fields);
  const done = vi.fn();
  const cards = [{ title: '条件', description: '', fields: ['paid_begin'] }];
  openPhone([tinyPage('/list', () => () => h(FilterDrawer, { title: '筛选', cards, filter, onDone: done }))]);
  // The end lies before the begin, which the drawer has to refuse.
  await page.getByLabelText('开始日期', { exact: true }).fill('2026-02-10');
  await page.getByLabelText('结束日期', { exact: true }).fill('2026-02-01');
  await page.getByRole('button', { name: '确定' }).click();
  await expect.element(page.getByText('结束日期不能早于 2026-02-10')).toBeVisible();
  expect(done).not.toHaveBeenCalled();
  // Nothing is changed in between: the first press shows the refusal, the second one finishes.
  await page.getByRole('button', { name: '确定' }).click();
  expect(done).toHaveBeenCalledOnce();
});
