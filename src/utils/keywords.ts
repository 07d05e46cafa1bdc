/** The word filter of every list that is searched on the phone. */

export const toLowerText = (value: unknown): string => String(value ?? '').toLowerCase();

const searchText = (value: unknown): string => (Array.isArray(value) ? value.map(toLowerText).join(' ') : toLowerText(value));

/** Keeps the items that hold every word of the keyword, in whichever of the fields. */
export function filterByKeywords<Item extends object>(
  list: readonly Item[] | null | undefined,
  keyword: string,
  fields: readonly string[] = [],
): readonly Item[] {
  const items = Array.isArray(list) ? (list as readonly Item[]) : [];
  const words = toLowerText(keyword).split(/\s+/).filter(Boolean);
  if (words.length === 0) return items;
  const names = fields.length > 0 ? fields : ['label', 'sub', 'value', 'keywords'];
  return items.filter((item) => {
    if (!item) return false;
    const text = names.map((name) => searchText((item as Record<string, unknown>)[name])).join(' ');
    return words.every((word) => text.includes(word));
  });
}
