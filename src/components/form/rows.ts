/**
 * A form as a table: one row of data gives control, label, unit, hint, condition, right and checks.
 *
 *   const rows: readonly FormRow<Order>[] = [
 *     { key: 'price', label: '金额', kind: 'decimal', required: '请填写金额', unit: '元' },
 *     { key: 'auditFailReason', label: '审核失败原因', shown: ({ orderStatus }) => orderStatus === '21' },
 *     { key: 'projectId', label: '项目', kind: 'own', component: ProjectPicker, models: { projectName: 'projectName' } },
 *   ];
 *   <FormRows :model-value="order" :rows="rows" />
 *   const error = formError(rows, order);
 *
 * What follows from the form is written as a function of it. The table itself then never changes,
 * and a typed letter draws one row anew, however long the form is.
 */
import type { Component } from 'vue';
import type { OptionSource } from '@/composables/useOptions';
import type { DayPreset } from '@/utils/day-presets';
import type { SelectOption } from '@/utils/dict';
import { isNumberOrEmpty } from '@/utils/numbers';
import { hasPermission } from '@/utils/permissions';

/** A value, or how it follows from the form. */
export type Of<Form, Value> = Value | ((form: Form) => Value);

/** A field may hold a number, where its options do. */
export interface RowOption extends Omit<SelectOption, 'value'> {
  readonly value: string | number;
}

/** A source loads its options when they are needed, and says so. */
type RowOptions<Form, Option = RowOption> = Of<Form, readonly Option[] | OptionSource>;

export interface RowBase<Form> {
  /** The form's field; a slot of this name draws the control in place of `kind`. */
  readonly key: keyof Form & string;
  readonly label: Of<Form, string>;
  readonly hint?: Of<Form, string>;
  readonly unit?: Of<Form, string>;
  readonly placeholder?: Of<Form, string>;
  /** A tap on the label copies the value, to look it up elsewhere. */
  readonly copied?: boolean;
  /** Label above the control. */
  readonly below?: boolean;
  /** The condition under which the row is there. */
  readonly shown?: Of<Form, boolean>;
  /** The right without which the row is not there. */
  readonly permission?: string;
  readonly disabled?: Of<Form, boolean>;
  /** Marked with a star. A text is what the user is told while the field is empty. */
  readonly required?: Of<Form, boolean | string>;
  /** What else may be wrong with the row, as the user is told. */
  readonly check?: (form: Form) => string | undefined;
  /** After the user changed the value, with each typed letter. */
  readonly changed?: (form: Form, before: unknown) => void;
}

/** Values are texts as typed, so that a stored one that nobody touched goes back as it came. */
interface TextControl<Form> {
  /** "signed" is an amount that may be below 0, "whole" a number without decimals, "digits" a text that is typed with the same keyboard, like a phone number. */
  readonly kind?: 'text' | 'code' | 'codes' | 'waybills' | 'decimal' | 'signed' | 'whole' | 'digits' | 'multiline' | 'password';
  readonly maxLength?: number;
  /** A smaller number can only be a slip: a deduction of -5 would be paid on top. A stored one that nobody touched stays. */
  readonly least?: number;
  /** What is kept of the text, with each typed letter. */
  readonly clean?: (typed: string) => string;
  /** After the user has left a text that they changed. */
  readonly left?: (form: Form) => void;
}

/** A whole number with "−" and "+". */
interface CountControl {
  readonly kind: 'count';
  /** 0 unless given. */
  readonly min?: number;
  readonly max?: number;
}

interface OptionControl<Form, Option = RowOption> {
  readonly options: RowOptions<Form, Option>;
  /** An option in front that empties the field, like "全部". */
  readonly blank?: string;
  /** How a stored value reads that no option has; unless given, as the record's own "…_dictText" says, else itself. */
  readonly unlisted?: (form: Form) => string | undefined;
}

/** Its options are in view. */
interface ChoiceControl<Form> extends OptionControl<Form> {
  readonly kind: 'choice';
  /** A list where the form holds a list, else values joined with ",". */
  readonly multiple?: boolean;
}

/** The phone's own picker. */
interface SelectControl<Form> extends OptionControl<Form> {
  readonly kind: 'select';
}

/** A sheet with a search box. */
interface SearchControl<Form> extends OptionControl<Form, SelectOption>, Kept {
  readonly kind: 'search';
  readonly multiple?: boolean;
  /** Of the sheet; "选择" with the label unless given. */
  readonly title?: string;
  readonly searchHint?: string;
  readonly emptyText?: string;
  readonly noMatchText?: string;
}

interface SwitchControl<Form> {
  readonly kind: 'switch';
  /** What the form holds while it is off and on, where that is not false and true. */
  readonly values?: readonly [off: string | number, on: string | number];
  /** How it stands where other fields have a say. What was chosen itself stays in the form. */
  readonly on?: (form: Form) => boolean;
}

/** Can be changed, but not emptied. A required date is always kept. */
interface Kept {
  readonly kept?: boolean;
}

interface DateControl<Form> extends Kept {
  readonly kind: 'date';
  /** What follows the day in the form's value, like "00:00:00". Without it the value is the day alone. */
  readonly time?: Of<Form, string>;
  readonly min?: Of<Form, string>;
  readonly max?: Of<Form, string>;
}

/** Two days that bound each other: `key` holds the first, `end` the last. */
interface DateRangeControl<Form> {
  readonly kind: 'dateRange';
  readonly end: keyof Form & string;
  /** One tap for both days. */
  readonly presets?: readonly DayPreset[];
  /** No day after today. */
  readonly past?: boolean;
}

interface PicturesControl {
  /** Told when a chosen picture has been stored. */
  readonly storedText?: string;
  readonly kind: 'pictures';
  readonly max?: number;
  readonly addText?: string;
  /** Uploads begin as soon as pictures are chosen. */
  readonly now?: boolean;
}

interface ValueControl<Form> {
  /** Only shows. */
  readonly kind: 'value';
  /** The value itself unless given; "-" while there is none. */
  readonly text?: (form: Form) => string | undefined;
}

/** Shows a text; a tap opens what edits it. */
interface OpenControl<Form> {
  readonly kind: 'open';
  readonly text: (form: Form) => string;
  readonly open: (form: Form) => void;
  /** Offers "×" while there is a text. */
  readonly clear?: (form: Form) => void;
}

/** A component that edits the field by `v-model`, such as a picker. */
interface OwnControl<Form> {
  readonly kind: 'own';
  readonly component: Component;
  /** Listeners too, as `onChange`. */
  readonly props?: Of<Form, Readonly<Record<string, unknown>>>;
  /** Its further `v-model`s: name → field of the form. */
  readonly models?: Readonly<Record<string, keyof Form & string>>;
}

type Control<Form> =
  | TextControl<Form>
  | CountControl
  | ChoiceControl<Form>
  | SelectControl<Form>
  | SearchControl<Form>
  | SwitchControl<Form>
  | DateControl<Form>
  /** "YYYY-MM-DD HH:mm:00"; a time without a day gets today's, or the one named here. */
  | ({ readonly kind: 'dateTime'; readonly withoutDay?: string } & Kept)
  | DateRangeControl<Form>
  | PicturesControl
  | ValueControl<Form>
  | OpenControl<Form>
  | OwnControl<Form>;

export type FormRow<Form> = RowBase<Form> & Control<Form>;

export const valueOf = <Form, Value>(value: Of<Form, Value>, form: Form): Value =>
  typeof value === 'function' ? (value as (form: Form) => Value)(form) : value;

export const isRowShown = <Form>({ shown = true, permission }: FormRow<Form>, form: Form): boolean =>
  hasPermission(permission) && valueOf(shown, form);

/** What is wrong with the first wrong row, as the user is told. Rows that the user can't see or change are never wrong. */
export function formError<Form>(rows: readonly FormRow<Form>[], form: Form): string | undefined {
  for (const row of rows) {
    if (!isRowShown(row, form) || valueOf(row.disabled ?? false, form)) continue;
    const error = rowError(row, form);
    if (error) return error;
  }
  return undefined;
}

function rowError<Form>(row: FormRow<Form>, form: Form): string | undefined {
  const value: unknown = form[row.key];
  const label = valueOf(row.label, form);
  const { kind = 'text' } = row;
  const required = valueOf(row.required ?? false, form);
  // Blanks are part of a password.
  if (required && (kind === 'password' ? !value : isEmpty(value))) return typeof required === 'string' ? required : `${typedKinds.has(kind) ? '请填写' : '请选择'}${label}`;
  if (kind in numberTests && !numberTests[kind as keyof typeof numberTests](String(value ?? ''))) return `${label}格式错误`;
  if ('least' in row && typeof value === 'string' && !isEmpty(value) && Number(value) < row.least!) return `${label}不能小于 ${row.least}`;
  return row.check?.(form);
}

const isWholeOrEmpty = (text: string): boolean => isNumberOrEmpty(text) && Number.isInteger(Number(text));
const numberTests = { decimal: isNumberOrEmpty, signed: isNumberOrEmpty, whole: isWholeOrEmpty, count: isWholeOrEmpty };
const typedKinds = new Set(['text', 'code', 'codes', 'waybills', 'digits', 'multiline', 'password', ...Object.keys(numberTests)]);

/** Blanks count as nothing; so do an empty list and a choice not yet made. */
const isEmpty = (value: unknown): boolean =>
  value === undefined || value === null || value === false || (Array.isArray(value) ? value.length === 0 : String(value).trim() === '');

/** What has been filled in: of many records each keeps the rest. */
export const filledIn = <Form extends object>(form: Form): Partial<Form> =>
  Object.fromEntries(Object.entries(form).filter(([, value]) => !isEmpty(value))) as Partial<Form>;

/** The `check` of the first of several rows of which one has to be filled in. */
export const someFilledIn =
  <Form>(...keys: readonly (keyof Form)[]) =>
  (form: Form): string | undefined =>
    keys.every((key) => isEmpty(form[key])) ? '请至少填写一项' : undefined;
