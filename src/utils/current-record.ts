/**
 * Saves over a record that others may have changed since it was opened: only what this user has changed replaces what
 * stands now. Of two who change the same field the later one is right.
 *
 *   call: () => saveOver({ form, opened: project, fetch: getProject, toForm, save: (form) => saveProject(form) }),
 */
import { asText, isRecord, recordsOf } from './records';
import { inBackground, isInBackground, NotSent, type ListReply, type PageQuery, type ResponseEnvelope } from './request';

/** The record as it stands now; without it nothing is sent. */
export async function currentRecord<Item>(fetch: () => Promise<ResponseEnvelope<Item>>): Promise<Item> {
  // A failed call has told why; a reply that can't be read has not.
  const reply = await fetch().catch((error: unknown) => Promise.reject(new NotSent(error instanceof Error ? error.message : '')));
  if (!reply.success || !reply.result) throw new NotSent(reply.message || '保存失败');
  return reply.result;
}

/** One record where only a list has it. */
export async function findListed<Item extends { id?: unknown }>(
  list: (query: PageQuery) => Promise<ListReply<Item>>,
  id: string | number,
  query: object = {},
): Promise<ResponseEnvelope<Item>> {
  for (let pageNo = 1, seen = 0; ; pageNo++) {
    const { result, ...reply } = await list({ ...query, pageNo, pageSize: 100 });
    if (!reply.success) return reply;
    const records = recordsOf(result);
    const found = records.find((one) => isRecord(one, id));
    if (found) return { ...reply, result: found };
    seen += records.length;
    const hasMore = records.length > 0 && !Array.isArray(result) && seen < Number(result?.total);
    if (!hasMore) return { success: false, message: '记录已有变化，请刷新后再试' };
  }
}

const isNested = (value: unknown): boolean => typeof value === 'object' && value !== null;
/** Typed, chosen or stored: what reads the same is the same. */
const isSame = (a: unknown, b: unknown): boolean => (isNested(a) || isNested(b) ? JSON.stringify(a) === JSON.stringify(b) : asText(a) === asText(b));

/** Fields that mean something only together, such as a name and its account: they are saved all or none. */
export type Together<Form> = readonly (readonly (keyof Form)[])[];

/** What `form` holds otherwise than `opened`, laid over `current`. */
export function layChanges<Form extends object>(form: Form, opened: Form, current: Form, together: Together<Form> = []): Form {
  const isChanged = (key: keyof Form) => !isSame(form[key], opened[key]);
  const changed = (Object.keys(form) as (keyof Form)[]).filter((key) => isChanged(key) || together.some((keys) => keys.includes(key) && keys.some(isChanged)));
  return { ...current, ...Object.fromEntries(changed.map((key) => [key, form[key]])) };
}

interface Edit<Item, Form, Result> {
  readonly form: Form;
  /** The record with which the form began; absent for a new one. */
  readonly opened?: Item;
  readonly fetch: (opened: Item) => Promise<ResponseEnvelope<Item>>;
  readonly toForm: (record: Item) => Form;
  readonly together?: Together<Form>;
  /** Gets the form as it is to be saved, and the record as it stands now. */
  readonly save: (form: Form, current?: Item) => Promise<Result>;
}

export async function saveOver<Item, Form extends object, Result>({ form, opened, fetch, toForm, together, save }: Edit<Item, Form, Result>): Promise<Result> {
  if (!opened) return save(form);
  const isUnseen = isInBackground();
  const current = await currentRecord(() => fetch(opened));
  const send = () => save(layChanges(form, toForm(opened), toForm(current), together), current);
  return isUnseen ? inBackground(send) : send();
}
