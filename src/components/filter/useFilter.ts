/**
 * The filters of a list as a table: a form row that also says what its chip reads and what the
 * server gets. Controls, chips, badges, reset and query all follow from it.
 *
 *   const filter = useFilter<ProjectFilter>([
 *     { key: 'name', label: '项目名' },
 *     { key: 'state', label: '状态', kind: 'choice', options: projectStates },
 *     { key: 'created_begin', end: 'created_end', label: '创建时间', kind: 'dateRange' },
 *   ]);
 *   const page = useListPage({ filter, … });
 *   <ListPage :page="page" :drawer="projectFilterLayout" … />
 *
 * A live filter takes every change of its drawer at once; with `draft` the drawer edits a copy,
 * which "确定" applies and "✕" drops.
 */
import { computed, reactive, ref, watchEffect } from 'vue';
import { isRowShown, valueOf, type FormRow, type RowOption } from '@/components/form/rows';
import { dayEnd, dayStart, isMissing } from '@/utils/format';

type Key<Values> = keyof Values & string;
export type FilterQuery = Record<string, string | number | boolean>;

interface FilterPart<Values> {
  /** What the chip calls it, where that is not the label. */
  readonly chip?: string;
  /** What the chip says: else the labels or names of what was chosen, or the value itself. Empty: no chip. */
  readonly chipText?: (values: Values) => string | undefined;
  /** Of a date range: a chip for each end, "≥ …" and "≤ …", removed by itself. */
  readonly chipPerEnd?: boolean;
  /** Of a date range: the chip also stands for one end alone, and says "不限" for the other. */
  readonly openEnds?: boolean;
  /** Of a date range: the server gets the days alone, without times. */
  readonly daysOnly?: boolean;
  /** Further values that are emptied together with it. Those of `models` are. */
  readonly with?: readonly Key<Values>[];
  /** The value while nothing is filtered, where that is no empty text. */
  readonly start?: Values[Key<Values>];
  /** The server wants the value as a number. */
  readonly asNumber?: boolean;
  /** Blanks around the typed text don't count. */
  readonly trimmed?: boolean;
  /** What the server gets in place of the value under the field's own name. Asked only when it is set. */
  readonly send?: (value: Values[Key<Values>]) => FilterQuery;
}

export type FilterField<Values = Record<string, string>> = FormRow<Values> & FilterPart<Values>;

export interface FilterChip {
  readonly key: string;
  readonly label: string;
  readonly text: string;
}

interface FilterOptions {
  /** Fields that a reset leaves alone. */
  readonly keep?: readonly string[];
  readonly onReset?: () => void;
  readonly draft?: boolean;
}

const isSet = (value: unknown): boolean => !isMissing(typeof value === 'string' ? value.trim() : value) && value !== false && !(Array.isArray(value) && value.length === 0);

function optionsOf<Values>(field: FilterField<Values>, values: Values): readonly RowOption[] {
  if (!('options' in field)) return [];
  const options = valueOf(field.options, values);
  return 'load' in options ? options.options.value : options;
}

/** How options read, also once they are gone: a list may still be filtered by an employee who has left. */
const labels = new WeakMap<object, Map<string, string>>();
function labelOf<Values>(field: FilterField<Values>, values: Values, value: unknown): string {
  const known = labels.get(field) ?? new Map<string, string>();
  labels.set(field, known);
  for (const option of optionsOf(field, values)) known.set(String(option.value), option.label);
  return known.get(String(value)) ?? String(value);
}

function chosenText<Values>(field: FilterField<Values>, values: Values): string {
  const value: unknown = values[field.key];
  // A picker's further model is the name of what it chose.
  if (field.kind === 'own') return String(Object.values(field.models ?? {}).map((name) => values[name])[0] || value);
  const chosen = Array.isArray(value) ? value : 'multiple' in field && field.multiple ? String(value).split(',') : [value];
  return chosen.map((one) => labelOf(field, values, one)).join('、').trim();
}

function chipsOf<Values>(field: FilterField<Values>, values: Values): FilterChip[] {
  const label = field.chip ?? valueOf(field.label, values);
  const chip = (key: string, text: string | undefined) => (text ? [{ key, label, text }] : []);
  if (field.chipText) return chip(field.key, field.chipText(values));
  if (field.kind !== 'dateRange') return isSet(values[field.key]) ? chip(field.key, chosenText(field, values)) : [];
  const [begin, end] = [String(values[field.key]), String(values[field.end])];
  if (field.chipPerEnd) return [...chip(field.key, begin && `≥ ${begin}`), ...chip(field.end, end && `≤ ${end}`)];
  if (field.openEnds) return chip(field.key, (begin || end) && `${begin || '不限'}~${end || '不限'}`);
  return chip(field.key, begin && end ? `${begin}~${end}` : begin || (end && `不限~${end}`));
}

function queryOf<Values>(field: FilterField<Values>, values: Values): FilterQuery {
  const value = values[field.key];
  if (field.kind === 'dateRange') {
    const [begin, end] = [String(value), String(values[field.end])];
    const [first, last] = field.daysOnly ? [begin, end] : [dayStart(begin), dayEnd(end)];
    return { ...(begin && { [field.key]: first }), ...(end && { [field.end]: last }) };
  }
  if (!isSet(value)) return {};
  if (field.send) return field.send(value);
  if (field.asNumber) return { [field.key]: Number(value) };
  if (field.trimmed) return { [field.key]: String(value).trim() };
  return { [field.key]: Array.isArray(value) ? value.join(',') : (value as string) };
}

/** All values that belong to a field, with what they are while it is not set. */
function startOf<Values>(field: FilterField<Values>): [key: string, start: unknown][] {
  const models = field.kind === 'own' ? Object.values(field.models ?? {}) : [];
  const others = [...(field.kind === 'dateRange' ? [field.end] : models), ...(field.with ?? [])];
  return [[field.key, field.start ?? (field.kind === 'switch' ? false : '')], ...others.map((key): [string, string] => [key, ''])];
}

function createFilter<Values extends object>(fields: readonly FilterField<Values>[], values: Values, options: FilterOptions) {
  const clear = (entries: readonly [string, unknown][]) => void Object.assign(values, Object.fromEntries(entries));
  return {
    fields,
    values,
    chips: computed(() => fields.flatMap((field) => chipsOf(field, values))),
    isVisible: (key: string): boolean => fields.some((field) => field.key === key && isRowShown(field, values)),
    /** How many values of these fields are set. */
    count: (keys: readonly string[]): number =>
      fields
        .filter(({ key }) => keys.includes(key))
        .flatMap((field) => (field.kind === 'dateRange' ? [field.key, field.end] : [field.key]))
        .filter((key) => isSet(values[key])).length,
    /** Empties what the chip of this key stands for. */
    remove(key: string): void {
      const field = fields.find((field) => field.key === key);
      clear(field && !field.chipPerEnd ? startOf(field) : [[key, '']]);
    },
    reset(): void {
      clear(fields.flatMap(startOf).filter(([key]) => !options.keep?.includes(key)));
      options.onReset?.();
    },
    query: (): FilterQuery => Object.assign({}, ...fields.map((field) => queryOf(field, values))),
  };
}

export function useFilter<Values extends object = Record<string, string>>(fields: readonly FilterField<Values>[], options: FilterOptions = {}) {
  const values = reactive(Object.fromEntries(fields.flatMap(startOf))) as Values;
  const resets = ref(0);
  function onReset(): void {
    resets.value++;
    options.onReset?.();
  }
  const live = createFilter(fields, values, { ...options, onReset });

  // A chip names what was chosen, also where nobody has opened the drawer yet.
  watchEffect(() => {
    for (const field of fields) {
      if (!('options' in field) || field.chipText || !isSet(values[field.key])) continue;
      const source = valueOf(field.options, values);
      if ('load' in source) void source.load();
    }
  });

  function draft() {
    let wasReset = false;
    const copy = createFilter(fields, reactive({ ...values }) as Values, { ...options, onReset: () => (wasReset = true) });
    return {
      ...copy,
      apply(): void {
        Object.assign(values, copy.values);
        if (wasReset) onReset();
      },
    };
  }

  return {
    ...live,
    /** Grows with each reset, also one that had nothing to empty. */
    resets,
    /** What a drawer edits from its opening until it closes; it calls `apply` on "确定". */
    edit: () => (options.draft ? draft() : { ...live, apply: () => undefined }),
  };
}

export type Filter<Values extends object = any> = ReturnType<typeof useFilter<Values>>;
