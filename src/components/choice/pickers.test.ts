/*
 * Tries the pickers for options, projects and users on a small phone page, with a stubbed server
 * where one is asked. `use` mounts a picker, plays the form that binds its values and keeps a log
 * of what it emits. The tests tap and type as a user would, then compare the bound `values`, the
 * log `told` or what is drawn. The order within the log counts. A stub is set before mounting, a
 * held reply before the key that asks for it.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { h, markRaw, reactive, type Component } from 'vue';
import OptionField from '@/components/form/OptionField.vue';
import { useOptions } from '@/composables/useOptions';
import { holdReply } from '../../../test/hold';
import { openPhone, tinyPage } from '../../../test/phone';
import { stubServer, type StubReply } from '../../../test/stub-server';
import ProjectPicker from './ProjectPicker.vue';
import SearchSelect from './SearchSelect.vue';
import UserPicker from './UserPicker.vue';

/**
 * Without `exact` a name would also fit buttons that merely contain it.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const option = (name: string) => page.getByRole('option', { name });
/**
 * Reads what is drawn at this moment and waits for nothing; where the list is still changing it
 * goes into `expect.poll`.
 */
const optionTexts = () => page.getByRole('option').elements().map((element) => element.textContent?.trim());

/** Puts a picker on a page that binds its values; gives them and all that the picker told, in order. */
function use(picker: Component, props: Record<string, unknown>) {
  // A reactive copy: a test can change a prop later, such as `values.multiple`, and the picker is
  // drawn again with it.
  const values = reactive({ ...props });
  const told: unknown[][] = [];
  const bind = (name: string) => (value: unknown) => {
    told.push([name, value]);
    // Only what a test passed in is written back. So `show` is bound where a test gives it, and
    // left to the picker elsewhere.
    if (name in values) values[name] = value;
  };
  const names = ['modelValue', 'show', 'projectName', 'userName'];
  const listeners = {
    ...Object.fromEntries(names.map((name) => [`onUpdate:${name}`, bind(name)])),
    onSelect: (value: unknown) => told.push(['select', value]),
    onChange: (value: unknown) => told.push(['change', value]),
    onClear: () => told.push(['clear']),
    onSearch: (value: unknown) => told.push(['search', value]),
  };
  openPhone([tinyPage('/form', () => () => h(picker, { ...values, ...listeners }))]);
  return { values, told };
}

const records = (rows: object[]): StubReply => ({ body: { success: true, result: { records: rows } } });

test('several options: an empty value stands for all, each tap tells the whole choice', async () => {
  const options = [
    { label: '全部', value: '' },
    { label: '散客', value: '1' },
    { label: '代理', value: '2' },
  ];
  const { values, told } = use(SearchSelect, { modelValue: '', options, multiple: true, title: '用户类型' });
  await button('用户类型 请选择').click();
  await expect.element(option('全部')).toHaveAttribute('aria-selected', 'true');
  await option('代理').click();
  await option('散客').click();
  expect(values.modelValue).toBe('2,1');
  await option('代理').click();
  // The tapped option's label comes with the choice that is left after the tap: 代理 was taken out
  // of "2,1", so the value is "1".
  expect(told.at(-1)).toEqual(['select', { label: '代理', value: '1', selectedValues: ['1'] }]);
  await option('全部').click();
  expect(values.modelValue).toBe('');
  await option('代理').click();
  await button('完成').click();
  await button('清空 用户类型').click();
  expect(told.slice(-2)).toEqual([['modelValue', ''], ['clear']]);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('with "确定" taps only mark, and what is left aside changes nothing', async () => {
  const options = [
    { label: '运营部', value: '12', sub: 'A01' },
    { label: '仓储组', value: '7', sub: 'A01A02', depth: 1 },
  ];
  const { values, told } = use(SearchSelect, { modelValue: '12,99', options, multiple: true, confirm: true, searchFields: ['label', 'sub'], title: '选择部门' });
  // 99 has no option: its id stands in for a name, and it stays in the value when others are
  // added.
  await button('选择部门 运营部、99').click();
  await option('仓储组').click();
  await button('取消').click();
  expect(told).toEqual([]);

  await button('选择部门 运营部、99').click();
  await page.getByRole('searchbox').fill('2');
  // The 2 in an id is nothing that anybody sees.
  await expect.poll(optionTexts).toEqual(['仓储组 A01A02']);
  await option('仓储组').click();
  await button('确定').click();
  expect(values.modelValue).toBe('12,99,7');

  // From here the same picker holds one option at most; a tap on it and 确定 take it away again.
  values.multiple = false;
  values.modelValue = '7';
  await button('选择部门 仓储组').click();
  await option('仓储组').click();
  await button('确定').click();
  expect(values.modelValue).toBe('');
});

test('many options: the first 200 are drawn, words narrow them, one tap chooses', async () => {
  const options = Array.from({ length: 250 }, (_, index) => ({ label: `店铺 ${index}`, value: index, sub: index < 30 ? '华东' : '' }));
  const { told } = use(SearchSelect, { modelValue: 'gone', options, show: false });
  await button('请选择 gone').click();
  expect(told).toEqual([['show', true]]);
  const tip = page.getByText('仅显示前 200 条，输入关键词可精确查找');
  // The last option drawn is scrolled to again and again, as more of them may be drawn with each
  // scroll, until the tip shows at the end.
  await vi.waitFor(() => {
    page.getByRole('option').elements().at(-1)!.scrollIntoView();
    expect(tip.query()).not.toBeNull();
  });
  expect(optionTexts()).toHaveLength(200);
  // A phone's keyboard would cover them.
  await expect.element(page.getByRole('searchbox')).not.toHaveFocus();
  // Only the first 30 have 华东, so both words together leave 30 of 250. Each word may be found in a
  // different field.
  await page.getByRole('searchbox').fill('店铺 华东');
  await expect.poll(() => optionTexts().length).toBe(30);
  await option('店铺 7').click();
  // A number stays a number.
  expect(told.slice(1)).toEqual([
    ['modelValue', 7],
    ['select', options[7]],
    ['show', false],
  ]);
});

test.each([[30, 1], [9, 0]])('%i options that come after the sheet has opened: %i box to search them', async (count, boxes) => {
  // `use` makes its values deeply reactive, which would also unwrap refs in this object; `markRaw`
  // keeps it as it is.
  const options = markRaw(useOptions(async () => Array.from({ length: count }, (_, index) => ({ label: `群主 ${index}`, value: String(index) }))));
  use(OptionField, { modelValue: '', kind: 'search', label: '群主', blank: '全部', options, searchHint: '搜索群主' });
  await button('群主 全部').click();
  await expect.element(option('群主 8')).toBeVisible();
  expect(page.getByRole('searchbox').elements()).toHaveLength(boxes);
});

test('a parent that searches hears of it after a pause, of the search key at once', async () => {
  const { told } = use(SearchSelect, { modelValue: '', options: [], remote: () => {} });
  await button('请选择 请选择').click();
  // Only these two are faked, and only once the sheet is open; the pause then ends when the test
  // says so.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Goes to whatever has the focus, so the box must have taken it when the sheet opened. The empty
  // search was told then, too.
  await userEvent.keyboard('ab ');
  expect(told).toEqual([['search', '']]);
  vi.advanceTimersByTime(300);
  await userEvent.keyboard('c{Enter}');
  // The blank behind "ab" is cut from the search but stays in the box, or "c" would give "abc".
  expect(told.slice(1)).toEqual([['search', 'ab'], ['search', 'ab c']]);
});

test('projects: every tap counts, the field names two and the number', async () => {
  stubServer(() => records([{ id: 1, name: '京东自营' }, { id: 2, name: '天猫、超市' }, { id: 3, name: '抖音商城' }]));
  const { values, told } = use(ProjectPicker, { modelValue: '3,9', projectName: '抖音商城', multiple: true });
  await button('项目 抖音商城、9').click();
  await option('天猫、超市').click();
  // 9 has neither option nor name, so its id takes the name's place and keeps ids and names in
  // step.
  expect(values).toMatchObject({ modelValue: '3,9,2', projectName: '抖音商城、9、天猫、超市' });
  await option('抖音商城').click();
  await option('京东自营').click();
  // 3 is taken out and 1 goes to the end: "3,9,2" becomes "9,2", then "9,2,1".
  expect(told.at(-1)).toEqual([
    'change',
    {
      ids: '9,2,1',
      names: '9、天猫、超市、京东自营',
      items: [{ id: '9', name: '9' }, { id: '2', name: '天猫、超市' }, { id: '1', name: '京东自营' }],
    },
  ]);
  await button('确定').click();
  await expect.element(button('项目 9、天猫、超市 等3个')).toBeVisible();
});

test('the one project of a filter can be taken back', async () => {
  const { values } = use(ProjectPicker, { modelValue: '3', projectName: '抖音商城', clearable: true });
  await button('清空 项目').click();
  expect(values).toMatchObject({ modelValue: '', projectName: '' });
  await expect.element(button('项目 选择项目')).toBeVisible();
});

test('a name that the form gives anew counts over the one chosen here', async () => {
  stubServer(() => records([{ id: 1, name: '京东自营' }, { id: 2, name: '天猫、超市' }]));
  const { values } = use(ProjectPicker, { modelValue: '', projectName: '', multiple: true });
  await button('项目 选择项目').click();
  await option('京东自营').click();
  await option('天猫、超市').click();
  await button('确定').click();
  // The form writes the names itself while the ids stay. The text is split at "、" and its parts go
  // to 1 and 2 in order.
  values.projectName = '京东旗舰、天猫超市';
  await expect.element(button('项目 京东旗舰、天猫超市')).toBeVisible();
});

test('the end of a long scroll asks once for more, and again when more has come', async () => {
  const options = (count: number) => Array.from({ length: count }, (_, index) => ({ label: `店铺 ${index}`, value: String(index) }));
  const { values } = use(SearchSelect, { options: options(60), hasMore: true, onLoadmore: vi.fn() });
  await button('请选择 请选择').click();
  await expect.poll(() => optionTexts().length).toBe(60);
  const area = page.getByRole('listbox').element().parentElement!;
  // Five scrolls, from 5 pixels before the end to 1, each in a frame of its own so that it counts
  // as a separate event. A single request has to come of them.
  async function scrollOn(): Promise<void> {
    for (let step = 5; step > 0; step--) {
      area.scrollTop = area.scrollHeight - area.clientHeight - step;
      await new Promise(requestAnimationFrame);
    }
  }
  await scrollOn();
  expect(values.onLoadmore).toHaveBeenCalledOnce();
  values.options = options(80);
  await expect.poll(() => optionTexts().length).toBe(60);
  await scrollOn();
  await scrollOn();
  expect(values.onLoadmore).toHaveBeenCalledTimes(2);
});

test('a failed search shows no older answer, and can be repeated', async () => {
  let broken = false;
  // Reads `broken` at each request, so flipping it changes the answer without a new stub; the
  // words searched for make no difference.
  stubServer(() => (broken ? { status: 500 } : records([{ id: 1, name: '京东自营' }])));
  use(ProjectPicker, { modelValue: '', projectName: '' });
  await button('项目 选择项目').click();
  await expect.element(option('京东自营')).toBeVisible();
  broken = true;
  await page.getByRole('searchbox').fill('天猫');
  await button('搜索').click();
  await expect.element(page.getByText('加载失败')).toBeVisible();
  await expect.element(option('京东自营')).not.toBeInTheDocument();
  broken = false;
  await button('重试').click();
  await expect.element(option('京东自营')).toBeVisible();
});

test('users: marks count only with 确定, and a second tap takes the only user away', async () => {
  stubServer(() => records([{ id: 7, account: '13800000001', wechatNickName: '云朵' }, { id: 8, account: 'lee', wechatNickName: 'lee' }]));
  const { told } = use(UserPicker, { modelValue: 7, userName: '老王' });
  await button('货主用户 老王').click();
  await option('lee').click();
  await button('取消').click();
  expect(told).toEqual([]);

  await button('货主用户 老王').click();
  await option('lee').click();
  await button('确定').click();
  expect(told).toEqual([['modelValue', '8'], ['userName', 'lee'], ['change', { ids: ['8'], id: '8', name: 'lee' }]]);

  await button('货主用户 lee').click();
  await option('lee').click();
  await button('确定').click();
  // A single choice can be empty: the second tap on lee leaves no ids, and the name goes with it.
  expect(told.at(-1)).toEqual(['change', { ids: [], id: '', name: '' }]);
});

test.each([
  ['name', 'key=1380', '老王 13800000001 · wxid · 云朵 · 常客'],
  ['account', 'account=*1380*', '13800000001 wxid'],
])('users by %s: the row shows what was searched for', async (by, query, row) => {
  const user = { id: 7, account: '13800000001', realname: '老王', wechatName: 'wxid', wechatNickName: '云朵', remark: '常客' };
  const calls = stubServer(() => records([user]));
  const { told } = use(UserPicker, { modelValue: '', userName: '', by });
  await button('货主用户 选择货主用户').click();
  await page.getByRole('searchbox').fill('1380');
  // Whoever gets money is found while one types, and one tap takes them.
  if (by !== 'name') await button('搜索').click();
  await expect.poll(() => decodeURIComponent(calls.at(-1)!)).toContain(query);
  await expect.poll(optionTexts).toEqual([row]);
  await page.getByRole('option').click();
  if (by !== 'name') await button('确定').click();
  expect(told[0]).toEqual(['modelValue', '7']);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('the newest search wins, and a failed next page is asked for again', async () => {
  const page50 = (first: number) => Array.from({ length: 50 }, (_, index) => ({ id: first + index, account: `user${first + index}` }));
  let failures = 1;
  const calls = stubServer((call) => {
    if (call.includes('key=slow')) return records([{ id: 1, account: 'slow' }]);
    // The first request for page 2 gets no reply, as `failures` is 1; the next one finds 0 and
    // gets the last row.
    if (call.includes('pageNo=2')) return failures-- > 0 ? { lost: true } : records([{ id: 999, account: 'last' }]);
    return records(page50(100));
  });
  use(UserPicker, { modelValue: '', userName: '' });
  await button('货主用户 选择货主用户').click();
  await expect.poll(() => optionTexts().length).toBe(50);
  const box = page.getByRole('searchbox');
  await box.fill('slow');
  const slow = holdReply('/quenta/qntUser');
  await userEvent.keyboard('{Enter}');
  await slow.arrived;
  await box.fill('fast');
  await button('搜索').click();
  await expect.poll(() => calls.filter((call) => call.includes('key=fast')).length).toBe(1);
  await expect.element(option('user100')).toBeVisible();
  // This answer belongs to the older search and comes after the newer one has been shown; it must
  // not replace it.
  await slow.release();
  expect(optionTexts()[0]).toBe('user100');

  // Going to the top first makes the way down a new scroll each time, which is what asks for the
  // lost page again. Two frames let the first scroll be handled.
  await vi.waitFor(async () => {
    const area = page.getByRole('listbox').element().parentElement!;
    area.scrollTop = 0;
    await new Promise(requestAnimationFrame);
    await new Promise(requestAnimationFrame);
    area.scrollTop = area.scrollHeight;
    expect(optionTexts().at(-1)).toBe('last');
  });
  // Drops the four characters before the path. Page 2 is asked for twice, not skipped after the
  // failure, and both times with the newest words.
  expect(calls.filter((call) => call.includes('pageNo=2')).map((call) => new URL(call.slice(4), 'http://x').searchParams.get('key'))).toEqual(['fast', 'fast']);
  await expect.element(page.getByText('已加载全部')).toBeInTheDocument();
});
