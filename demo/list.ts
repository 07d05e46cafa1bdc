/** Filters, sorts and pages any records as the server's lists do. */
import type { PageResult } from '../src/utils/request.ts';
import { namesNone, text, type Params } from './area.ts';

/** A parameter that is no field of the record; called with its text, never an empty one. */
export type Rules<Item> = Record<string, (item: Item, value: string) => boolean>;

interface ListPage<Item> extends PageResult<Item> {
  size: number;
  current: number;
  pages: number;
}

/** One page of what `selectFrom` keeps, by `pageNo` and `pageSize`. */
export function pageOf<Item extends object>(items: readonly Item[], params: Params, rules: Rules<Item> = {}): ListPage<Item> {
  const kept = selectFrom(items, params, rules);
  const size = Math.max(1, Number(params.pageSize) || 10);
  const current = Math.max(1, Number(params.pageNo) || 1);
  return {
    records: kept.slice((current - 1) * size, current * size),
    total: kept.length,
    size,
    current,
    pages: Math.ceil(kept.length / size),
  };
}

/**
 * All records that the parameters ask for, in their order. A parameter named like a field of the records
 * filters: "a,b" by any of the values, "*a*" by a part of the text, `…_begin` and `…_end` by a range.
 * `column` and `order` sort. Names that no record has change nothing.
 */
export function selectFrom<Item extends object>(items: readonly Item[], params: Params, rules: Rules<Item> = {}): Item[] {
  if (namesNone(params)) return [];
  const fields = new Set(items.flatMap((item) => Object.keys(item))) as Set<string & keyof Item>;
  const tests: ((item: Item) => boolean)[] = [];
  for (const [name, parameter] of Object.entries(params)) {
    const wanted = Array.isArray(parameter) ? parameter.join(',') : text(parameter);
    if (wanted === '') continue;
    const rule = Object.hasOwn(rules, name) ? rules[name] : undefined;
    const [, field = name, end] = /^(.+)_(begin|end)$/.exec(name) ?? [];
    if (rule) tests.push((item) => rule(item, wanted));
    else if (isField(fields, field)) tests.push((item) => matches(text(item[field]), wanted, end));
  }
  const kept = items.filter((item) => tests.every((test) => test(item)));
  const column = text(params.column);
  if (!isField(fields, column)) return kept;
  const direction = params.order === 'asc' ? 1 : -1;
  return kept.sort((a, b) => direction * compare(text(a[column]), text(b[column])));
}

function isField<Field extends string>(fields: Set<Field>, name: string): name is Field {
  return (fields as Set<string>).has(name);
}

function matches(value: string, wanted: string, end: string | undefined): boolean {
  if (end) {
    // A bare day as the limit includes that whole day.
    const order = compare(/^\d{4}-\d\d-\d\d$/.test(wanted) ? value.slice(0, 10) : value, wanted);
    return value !== '' && (end === 'begin' ? order >= 0 : order <= 0);
  }
  const part = /^\*(.*)\*$/s.exec(wanted)?.[1];
  if (part !== undefined) return value.toLowerCase().includes(part.toLowerCase());
  return wanted.split(',').some((one) => one.trim() === value);
}

const collator = new Intl.Collator('zh-CN');

function compare(a: string, b: string): number {
  const [x, y] = [Number(a), Number(b)];
  return a !== '' && b !== '' && !Number.isNaN(x) && !Number.isNaN(y) ? x - y : collator.compare(a, b);
}

/** In the order in which the keys come; given groups keep their places, also empty ones. */
export function groupBy<Item>(list: readonly Item[], keyOf: (item: Item) => string, groups = new Map<string, Item[]>()) {
  for (const item of list) {
    const key = keyOf(item);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
}
