/**
 * Saves over a record that others may have changed since it was opened: only what this user has changed replaces what
 * stands now. Of two who change the same field the later one is right.
 *
 *   call: () => saveOver({ form, opened: project, fetch: getProject, toForm, save: (form) => saveProject(form) }),
 *
 * `layRowChanges` does the same for a list, such as the goods of a parcel or the pictures in one field.
 */
import { asText, isRecord, recordsOf } from './records';
import { inBackground, isInBackground, NotSent, type ListReply, type PageQuery, type ResponseEnvelope } from './request';

/** What the server holds now; without its answer nothing is sent. */
export async function currentResult<Result>(fetch: () => Promise<ResponseEnvelope<Result>>): Promise<Result | undefined> {
  // A failed call has told why; a reply that can't be read has not.
  const reply = await fetch().catch((error: unknown) => Promise.reject(new NotSent(error instanceof Error ? error.message : '')));
  if (!reply.success) throw new NotSent(reply.message || '保存失败');
  return reply.result;
}

export async function currentRecord<Item>(fetch: () => Promise<ResponseEnvelope<Item>>): Promise<NonNullable<Item>> {
  const record = await currentResult(fetch);
  if (!record) throw new NotSent('保存失败');
  return record;
}

/**
 * One record where only a list has it. `hint` is a filter that mostly finds it sooner; not where a name has changed, or
 * holds what the filter reads as something else.
 */
export async function findListed<Item extends { id?: unknown }>(
  list: (query: PageQuery) => Promise<ListReply<Item>>,
  id: string | number,
  hint?: object,
): Promise<ResponseEnvelope<Item>> {
  for (let pageNo = 1, seen = 0; ; pageNo++) {
    const { result, ...reply } = await list({ ...hint, pageNo, pageSize: 100 });
    if (!reply.success) return reply;
    const records = recordsOf(result);
    const found = records.find((one) => isRecord(one, id));
    if (found) return { ...reply, result: found };
    seen += records.length;
    const hasMore = records.length > 0 && !Array.isArray(result) && seen < Number(result?.total);
    if (hasMore) continue;
    return hint ? findListed(list, id) : { success: false, message: '记录已有变化，请刷新后再试' };
  }
}

const isNested = (value: unknown): boolean => typeof value === 'object' && value !== null;
/** Typed, chosen or stored: what reads the same is the same. */
const isSame = (a: unknown, b: unknown): boolean => (isNested(a) || isNested(b) ? JSON.stringify(a) === JSON.stringify(b) : asText(a) === asText(b));

/** Fields that mean something only together, such as a name and its account: they are saved all or none. */
export type Together<Form> = readonly (readonly (keyof Form)[])[];

/**
 * What each edit has sent so far, by the object with which it began. Without a reply it may stand now: whoever then puts
 * the former value back has changed it once more.
 */
const sentFields = new WeakMap<object, Set<string>>();

/**
 * What `form` holds otherwise than `opened`, laid over `current`. What it no longer holds goes. `began` is the same
 * object at each try of one edit.
 */
export function layChanges<Form extends object>(form: Form, opened: Form, current: Form, began: object, together: Together<Form> = []): Form {
  const held = Object.keys({ ...opened, ...form }) as (keyof Form & string)[];
  const sent = new Set([...(sentFields.get(began) ?? []), ...held.filter((key) => !isSame(form[key], opened[key]))]);
  sentFields.set(began, sent);
  const isChanged = (key: keyof Form) => sent.has(key as string);
  const laid = { ...current };
  for (const key of new Set([...held, ...(sent as Set<keyof Form>)])) {
    if (!isChanged(key) && !together.some((keys) => keys.includes(key) && keys.some(isChanged))) continue;
    if (key in form) laid[key] = form[key];
    else delete laid[key];
  }
  return laid;
}

type Named<Row> = Readonly<Record<string, Row>>;

/**
 * A name for each of the rows that share a key. A row that stands in a known version has its name from there, so that a
 * change to one of them never meets another.
 */
function namesOf<Row>(key: string, rows: readonly Row[], known: readonly Named<Row>[]): string[] {
  const names: string[] = [];
  const isKnown = (name: string) => known.some((version) => name in version);
  // Keys that are bare numbers would be sorted.
  for (let name = `0#${key}`; names.length < rows.length || isKnown(name); name = `${names.length}#${key}`) names.push(name);
  const free = new Set(names);
  const take = (name?: string) => (name && free.delete(name) ? name : undefined);
  const found = rows.map((row, index) => {
    const nameIn = (version: Named<Row>) => [names[index]!, ...free].find((name) => free.has(name) && name in version && isSame(row, version[name]));
    return take(known.map(nameIn).find(Boolean));
  });
  // One that was changed elsewhere is rather one that this user still has than one that he has taken away.
  return found.map((name) => name ?? take([...free].find((one) => one in (known.at(-1) ?? {})) ?? [...free][0])!);
}

function named<Row>(rows: readonly Row[], keyOf: (row: Row) => string, ...known: Named<Row>[]): Named<Row> {
  const groups = new Map<string, Row[]>();
  for (const row of rows) groups.set(keyOf(row), [...(groups.get(keyOf(row)) ?? []), row]);
  const names = new Map([...groups].map(([key, equals]) => [key, namesOf(key, equals, known)]));
  return Object.fromEntries(rows.map((row) => [names.get(keyOf(row))!.shift()!, row]));
}

/**
 * The same for a list, each row by itself, also where several have the same key; `opened` is the same list at each try.
 * `layRow` joins a changed row with what stands in its place now; without it the changed one takes that place whole.
 */
export function layRowChanges<Row>(
  rows: readonly Row[],
  opened: readonly Row[],
  current: readonly Row[],
  keyOf: (row: Row) => string,
  layRow: (row: Row, before: Row, now: Row) => Row = (row) => row,
): Row[] {
  const before = named(opened, keyOf);
  const mine = named(rows, keyOf, before);
  const now = named(current, keyOf, before, mine);
  const laid = layChanges(mine, before, now, opened);
  return Object.entries(laid).map(([key, row]) => (row === mine[key] && key in before && key in now ? layRow(row, before[key]!, now[key]!) : row));
}

/** A unit with the amounts that mean something else in another one: together once anybody has changed it. */
export const changedUnits = <Form>(units: Together<Form>, form: Form, opened: Form, current: Form): Together<Form> =>
  units.filter(([unit]) => !isSame(form[unit!], opened[unit!]) || !isSame(current[unit!], opened[unit!]));

interface Edit<Item, Form, Result> {
  readonly form: Form;
  /** The record with which the form began; absent for a new one. */
  readonly opened?: Item;
  readonly fetch: (opened: Item) => Promise<ResponseEnvelope<Item>>;
  readonly toForm: (record: Item) => Form;
  readonly together?: Together<Form>;
  readonly units?: Together<Form>;
  /** Gets the form as it is to be saved, and the record as it stands now. */
  readonly save: (form: Form, current?: Item) => Promise<ResponseEnvelope<Result>>;
}

export async function saveOver<Item extends object, Form extends object, Result>(edit: Edit<Item, Form, Result>): Promise<ResponseEnvelope<Result>> {
  const { form, opened, fetch, toForm, together = [], units = [], save } = edit;
  if (!opened) return save(form);
  const isUnseen = isInBackground();
  const current = await currentRecord(() => fetch(opened));
  const [before, now] = [toForm(opened), toForm(current)];
  const send = () => save(layChanges(form, before, now, opened, [...together, ...changedUnits(units, form, before, now)]), current);
  const reply = await (isUnseen ? inBackground(send) : send());
  // The next edit may begin with the same object.
  if (reply.success) sentFields.delete(opened);
  return reply;
}
