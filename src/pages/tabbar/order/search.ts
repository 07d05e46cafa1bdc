/** The order numbers in the search box. */
import { parsePasted, separators } from '@/utils/pasted';

export const mostOrderNumbers = 2000;
export const tooManyNumbers = `最大只支持${mostOrderNumbers}个订单号`;

/** What the search box shows once its text is searched for; nothing when there are too many numbers. */
export function normalizeSearchText(text: string): string | undefined {
  const { count, list } = parsePasted(text);
  if (count > mostOrderNumbers) return undefined;
  return separators.test(text) ? list.join(',') : text.trim();
}
