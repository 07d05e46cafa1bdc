import type { ListReply, ListResult } from './request';

/**
 * Replies hold a page of records, the bare records, or nothing where there are none. Anything else is no answer and
 * throws: taken for an empty list, it would be saved over the real one.
 */
export function recordsOf<Item>(result: ListResult<Item> | null | undefined): Item[] {
  if (!result) return [];
  const records: Item[] | null = Array.isArray(result) ? result : result.records;
  if (records !== null && !Array.isArray(records)) throw new Error('返回的数据无法识别');
  return records ?? [];
}

const largestPage = 3000;

/** Every record of a query, each once, however the pages shift meanwhile. Rejects with a message. */
export async function fetchEvery<Item extends { id?: unknown }, Query extends object>(
  list: (query: Query & { pageNo: number; pageSize: number }) => Promise<ListReply<Item>>,
  query: Query,
  refused: string,
): Promise<Item[]> {
  const found = new Map<string, Item>();
  for (let pageNo = 1; ; pageNo++) {
    const { success, message, result } = await list({ ...query, pageNo, pageSize: largestPage });
    if (!success) throw new Error(message || refused);
    const before = found.size;
    const records = recordsOf(result);
    for (const record of records) if (!found.has(String(record.id))) found.set(String(record.id), record);

    const total = (Array.isArray(result) ? 0 : Number(result?.total)) || 0;
    const complete = total > 0 ? found.size >= total : records.length < largestPage;
    if (complete || found.size === before) return [...found.values()];
  }
}

/** Whether a reply holds the record that was asked for. Only that may be edited: whatever else came would be saved over it. */
export const isRecord = <Item extends { id?: unknown }>(result: Item | null | undefined, id: string | number): result is Item =>
  String(result?.id) === String(id);

/** Whether a reply without an id holds a record, and not a text or a list in its place. */
export const isObject = <Item extends object>(result: Item | null | undefined): result is Item =>
  typeof result === 'object' && result !== null && !Array.isArray(result);

/** A list's reply with each record as something else, such as an option to choose. */
export async function mapRecords<Item, Mapped>(
  reply: Promise<ListReply<Item>>,
  map: (item: Item) => Mapped,
): Promise<ListReply<Mapped>> {
  const { result, ...envelope } = await reply;
  const records = envelope.success ? recordsOf(result).map(map) : [];
  return { ...envelope, result: Array.isArray(result) ? records : { records, total: result?.total ?? 0 } };
}

/** The first of a record's fields that holds something. */
export function firstText(record: Record<string, unknown>, fields: readonly string[]): string {
  const field = fields.find((field) => record[field] !== null && record[field] !== undefined && record[field] !== '');
  return field ? String(record[field]) : '';
}

/** A field's value as a text field shows it. */
export const asText = (value: unknown): string => (value === null || value === undefined ? '' : String(value));

/** A list, or the JSON text of one; undefined for anything else. */
export function listFrom<Item>(value: unknown): Item[] | undefined {
  if (typeof value !== 'string') return Array.isArray(value) ? (value as Item[]) : undefined;
  try {
    return listFrom(JSON.parse(value));
  } catch {
    return undefined;
  }
}
