/** What follows from the components of a scheme: its text and its prices. */
import { roundDecimal } from '@/utils/decimal';
import { formatPrice } from '@/utils/format';
import { parsePrice, quantityOf, type GoodsForm, type SchemeFormRow } from './form';

const prefix = '方案组成：';

export function schemeDetailText(rows: readonly SchemeFormRow[]): string {
  const parts = rows
    .filter((row) => row.componentGoodsName.trim() && quantityOf(row) > 0)
    .map((row) => `${row.componentGoodsName.trim()} × ${quantityOf(row)}`);
  return parts.length > 0 ? prefix + parts.join('、') : '';
}

const looksGenerated = (text: string): boolean =>
  text.startsWith(prefix) && text.slice(prefix.length).split('、').every((part) => /^.+ × \d+$/.test(part.trim()));

/** Keeps the text in step with the components, unless the user has written one. */
export function refreshSchemeDetailText(form: GoodsForm): void {
  const current = form.detail.trim();
  if (form.goodsType !== 2 || (current && current !== form.generatedDetail && !looksGenerated(current))) return;
  form.detail = form.generatedDetail = schemeDetailText(form.schemeItems);
}

const priceOfSet = (row: SchemeFormRow): number => (parsePrice(row.unitPrice) ?? 0) * Math.max(0, quantityOf(row));

/** Empty while the row has no price. */
export const subtotalText = (row: SchemeFormRow): string =>
  parsePrice(row.unitPrice) === null ? '' : `小计 ¥${formatPrice(priceOfSet(row))}`;

/** `pending`: not all components have a price. */
export function schemeTotal(rows: readonly SchemeFormRow[]): { text: string; pending: boolean } {
  if (rows.length === 0) return { text: '待添加组成单品', pending: true };
  const priced = rows.filter((row) => parsePrice(row.unitPrice) !== null).length;
  if (priced < rows.length) return { text: `未完整定价（已填 ${priced}/${rows.length}）`, pending: true };
  return { text: `¥${formatPrice(roundDecimal(rows.reduce((sum, row) => sum + priceOfSet(row), 0), 3))}`, pending: false };
}
