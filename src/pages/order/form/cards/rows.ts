/** The kinds of rows that return on every tab of the order form. Those named "own" have a right that bears their field's name. */
import type { Order } from '@/api/order';
import type { FormRow, Of, RowBase } from '@/components/form/rows';
import type { OptionSource } from '@/composables/useOptions';
import { formatText } from '@/utils/format';
import { asText } from '@/utils/records';
import { column } from '../record';

export type OrderRow = FormRow<Order>;
/**
 * Key and label are left out because the helpers take them as arguments, and `more`, spread last,
 * could otherwise replace them.
 */
type More = Partial<Omit<RowBase<Order>, 'key' | 'label'>>;
type Label = Of<Order, string>;
type AmountMore = More & { least?: number };
type ValueMore = More & { text?: (order: Order) => string | undefined };

/**
 * A new order is marked by an empty id. The comparison is strict, so an undefined id would count
 * as stored.
 */
export const isStored = ({ id }: Order): boolean => id !== '';
/**
 * An undefined status becomes NaN, which fails every comparison; null and '' become 0.
 */
export const statusOf = ({ orderStatus }: Order): number => Number(orderStatus);

export const text = (key: string, label: Label, more: More = {}): OrderRow => ({ key, label, placeholder: label, ...more });
/**
 * The right is only a default: a `permission` in `more` replaces it, even when it is undefined.
 */
export const ownText = (key: string, label: Label, more: More = {}): OrderRow => text(key, label, { permission: column(key), ...more });
export const amount = (key: string, label: Label, more: AmountMore = {}): OrderRow => ({ key, label, kind: 'decimal', placeholder: label, ...more });
export const ownAmount = (key: string, label: Label, more: AmountMore = {}): OrderRow => amount(key, label, { permission: column(key), ...more });

export const value = (key: string, label: Label, more: ValueMore = {}): OrderRow => ({ key, label, kind: 'value', ...more });
export const ownValue = (key: string, label: Label, more: ValueMore = {}): OrderRow => value(key, label, { permission: column(key), ...more });
/** Only a stored order has it. */
export const storedValue = (key: string, label: Label, more: ValueMore = {}): OrderRow => ownValue(key, label, { shown: isStored, ...more });

export const choice = (key: string, label: string, options: OptionSource, more: More & { blank?: string } = {}): OrderRow => ({
  key,
  label,
  kind: 'select',
  options,
  placeholder: '选择',
  ...more,
});

/**
 * Yes comes first in `values`, so [1, 0] stores 1 for yes. The right bears the name of the field's
 * _dictText twin, not of the key itself.
 */
export const yesNo = (key: string, label: string, values: readonly [yes: string | number, no: string | number] = ['Y', 'N']): OrderRow => ({
  key,
  label,
  kind: 'choice',
  options: [
    { label: '是', value: values[0] },
    { label: '否', value: values[1] },
  ],
  shown: isStored,
  permission: column(`${key}_dictText`),
});

const midnight = '00:00:00';

/** The day is chosen, the time of day stays. */
export const moment = (key: string, label: string, more: More = {}): OrderRow => ({
  key,
  label,
  kind: 'date',
  placeholder: '选择',
  // Skips the ten characters of the date and the separator: '2024-05-06 13:45:10' leaves
  // '13:45:10'. An empty value or a bare date falls back to midnight.
  time: (order) => asText(order[key]).slice(11) || midnight,
  // At most eight characters, and no fallback: without a time this is empty.
  unit: (order) => asText(order[key]).slice(11, 19),
  kept: true,
  ...more,
});

/**
 * Unlike `moment`, this sets midnight whatever time the order held.
 */
export const day = (key: string, label: string, more: More & { kept?: boolean } = {}): OrderRow => ({ key, label, kind: 'date', placeholder: '选择', time: midnight, kept: true, ...more });

/**
 * Takes the key first and returns the function a row's `text` expects; a formatted 5 reads '5%'.
 */
export const percent = (key: string) => (order: Order): string => `${formatText(order[key])}%`;
