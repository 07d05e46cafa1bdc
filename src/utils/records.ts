import type { PageResult, ResponseEnvelope } from './request';

/** Replies hold a page of records, or the bare records. */
export function recordsOf<Item>(result: PageResult<Item> | Item[] | null | undefined): Item[] {
  return (Array.isArray(result) ? result : result?.records) ?? [];
}

/** A list's reply with each record as something else, such as an option to choose. */
export async function mapRecords<Item, Mapped>(
  reply: Promise<ResponseEnvelope<PageResult<Item> | Item[]>>,
  map: (item: Item) => Mapped,
): Promise<ResponseEnvelope<PageResult<Mapped> | Mapped[]>> {
  const { result, ...envelope } = await reply;
  const records = recordsOf(result).map(map);
  return { ...envelope, result: Array.isArray(result) ? records : { records, total: result?.total ?? 0 } };
}
