/** Many numbers as users paste them, out of a sheet or a chat: apart by commas, plus signs, tabs or lines, never by blanks. */
export const separators = /[+，,\r\n\t]/;

/** `count` counts repeats, `list` doesn't. */
export function parsePasted(text: string | null | undefined, apart = separators): { count: number; list: string[] } {
  const pieces = (text ?? '')
    .split(apart)
    .map((piece) => piece.trim())
    .filter(Boolean);
  return { count: pieces.length, list: [...new Set(pieces)] };
}
