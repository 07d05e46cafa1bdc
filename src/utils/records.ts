import type { PageResult } from './request';

/** Replies hold a page of records, or the bare records. */
export function recordsOf<Item>(result: PageResult<Item> | Item[] | null | undefined): Item[] {
  return (Array.isArray(result) ? result : result?.records) ?? [];
}
