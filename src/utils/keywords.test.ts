/*
 * Searches one small list with different keywords and fields, and checks which labels remain.
 */
import { expect, test } from 'vitest';
import { filterByKeywords } from './keywords';

const options = [
  { label: '上海仓', value: 'SH-01', sub: 'Pudong depot', keywords: ['华东', '一号'] },
  { label: '北京仓', value: 'xAbc', keywords: '华北' },
  { label: '无编号', value: undefined },
  null,
];

// "一号 PUDONG" finds 上海仓 because its words may lie in different fields and in either case; "上海 华北"
// finds nothing, as no single item holds both.
test.each([
  ['', undefined, options.length],
  ['   ', undefined, options.length],
  ['仓', undefined, ['上海仓', '北京仓']],
  ['一号 PUDONG', undefined, ['上海仓']],
  ['上海 华北', undefined, []],
  ['ab', undefined, ['北京仓']],
  // Words hold no blanks, so none is found across two fields.
  ['仓pudong', undefined, []],
  ['undefined', undefined, []],
  ['华东', ['label', 'value'], []],
  ['sh', ['value'], ['上海仓']],
])('"%s" in %j', (keyword, fields, expected) => {
  const found = filterByKeywords(options as { label: string }[], keyword, fields);
  // Without a word the very same array comes back, null entry included; a numeric expectation
  // marks these rows.
  if (typeof expected === 'number') expect(found).toBe(options);
  else expect(found.map((option) => option.label)).toEqual(expected);
});

test('what is no list holds nothing', () => {
  expect(filterByKeywords({ length: 1 } as never, '')).toEqual([]);
});
