import type { ListReply, ListResult } from './request';

/** Replies hold a page of records, or the bare records. */
export function recordsOf<Item>(result: ListResult<Item> | null | undefined): Item[] {
  return (Array.isArray(result) ? result : result?.records) ?? [];
}

/** A list's reply with each record as something else, such as an option to choose. */
export async function mapRecords<Item, Mapped>(
  reply: Promise<ListReply<Item>>,
  map: (item: Item) => Mapped,
): Promise<ListReply<Mapped>> {
  const { result, ...envelope } = await reply;
  const records = recordsOf(result).map(map);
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
