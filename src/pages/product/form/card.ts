/** What the tables of the sections are written with. */
import { productColumnPermPrefix } from '@/api/product-rules';
import type { FormCard as Card } from '@/components/form/cards';
import type { FormRow } from '@/components/form/rows';
import { isColumnVisible } from '@/utils/permissions';
import type { ProductForm } from './record';

export type ProductRow = FormRow<ProductForm>;

export type FormCard = Card<ProductForm>;

export const column = (field: string): string => productColumnPermPrefix + field;
/** For columns that show as long as the back office doesn't declare them. */
export const columnShown = (field: string) => (): boolean => isColumnVisible(column(field));

export const configuredText = (count: number, unit: string): string => (count > 0 ? `已配置 ${count} ${unit}` : '未配置');
