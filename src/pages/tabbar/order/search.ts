/** Order numbers as users paste them. */

export const mostOrderNumbers = 2000;
export const tooManyNumbers = `最大只支持${mostOrderNumbers}个订单号`;

/** Numbers stand apart by commas, plus signs, tabs or lines, never by blanks. `count` counts repeats, `list` doesn't. */
export function parseOrderNumbers(text: string | null | undefined): { count: number; list: string[] } {
  const pieces = (text ?? '')
    .split(/[+，,\r\n\t]+/)
    .map((piece) => piece.trim())
    .filter(Boolean);
  return { count: pieces.length, list: [...new Set(pieces)] };
}

/** What the search box shows once its text is searched for; nothing when there are too many numbers. */
export function normalizeSearchText(text: string): string | undefined {
  const { count, list } = parseOrderNumbers(text);
  if (count > mostOrderNumbers) return undefined;
  return /[+，,\r\n\t]/.test(text) ? list.join(',') : text.trim();
}
