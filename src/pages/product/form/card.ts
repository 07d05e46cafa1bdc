/** The cards of a section as data: texts, conditions and rows in the order in which they show. */
import { productColumnPermPrefix } from '@/api/product-rules';
import type { FormRow, Of } from '@/components/form/rows';
import { isColumnVisible } from '@/utils/permissions';
import type { ProductForm } from './record';

export type ProductRow = FormRow<ProductForm>;

export interface FormCard {
  /** What a card has beyond its rows is drawn by a component of this name. */
  readonly key: string;
  readonly title: Of<ProductForm, string>;
  readonly note?: Of<ProductForm, string>;
  readonly permission?: string;
  /** A row of kind "value" that can be changed is opened by the slot that bears its key. */
  readonly rows: readonly ProductRow[];
}

export const column = (field: string): string => productColumnPermPrefix + field;
/** For columns that show as long as the back office doesn't declare them. */
export const columnShown = (field: string) => (): boolean => isColumnVisible(column(field));

export const configuredText = (count: number, unit: string): string => (count > 0 ? `已配置 ${count} ${unit}` : '未配置');
