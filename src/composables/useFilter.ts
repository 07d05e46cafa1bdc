import { computed, reactive } from 'vue';
import type { SelectOption } from '@/utils/dict';
import { optionLabelOf } from '@/utils/format';
import { hasPermission } from '@/utils/permissions';

/** One filter: its control in the drawer, its chip and what the server gets follow from this row. */
export interface FilterField {
  readonly key: string;
  readonly label: string;
  /** Where the chip names it otherwise. */
  readonly chip?: string;
  /** Text field unless it has options or the drawer's slot of its key draws it. */
  readonly options?: readonly SelectOption[];
  readonly kind?: 'text' | 'date';
  readonly permission?: string;
  /** What its chip says; the default is the option's label or the text itself. Empty: no chip. */
  readonly chipText?: (values: Readonly<Record<string, string>>) => string | undefined;
  /** Fields that go with it when its chip is removed. */
  readonly with?: readonly string[];
  /** What the server gets in place of the value under the field's own name; absent when empty. */
  readonly send?: (value: string) => Record<string, string>;
}

export interface FilterChip {
  readonly key: string;
  readonly label: string;
  readonly text: string;
}

/** The filters of a list. Every value is a text; an empty one is not set. */
export function useFilter(fields: readonly FilterField[], options: { keep?: readonly string[]; onReset?: () => void } = {}) {
  const values = reactive<Record<string, string>>({});
  const allKeys = fields.flatMap((field) => [field.key, ...(field.with ?? [])]);
  const clear = (keys: readonly string[]) => keys.forEach((key) => (values[key] = ''));
  clear(allKeys);

  const chips = computed<FilterChip[]>(() =>
    fields.flatMap((field) => {
      const value = values[field.key] ?? '';
      const text = field.chipText ? field.chipText(values) : value && optionLabelOf(field.options ?? [], value);
      return text ? [{ key: field.key, label: field.chip ?? field.label, text }] : [];
    }),
  );

  return {
    fields,
    values,
    chips,
    isVisible: (key: string): boolean => hasPermission(fields.find((field) => field.key === key)?.permission),
    /** How many of these fields are set. */
    count: (keys: readonly string[]): number => keys.filter((key) => values[key]).length,
    remove(key: string): void {
      clear([key, ...(fields.find((field) => field.key === key)?.with ?? [])]);
    },
    reset(): void {
      clear(allKeys.filter((key) => !options.keep?.includes(key)));
      options.onReset?.();
    },
    query(): Record<string, string> {
      const query: Record<string, string> = {};
      for (const { key, send } of fields) {
        const value = values[key];
        if (value) Object.assign(query, send ? send(value) : { [key]: value });
      }
      return query;
    },
  };
}

export type Filter = ReturnType<typeof useFilter>;
