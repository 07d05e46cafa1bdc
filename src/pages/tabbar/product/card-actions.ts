/** What a product card offers for its product, in the order in which it shows. */
import type { Product } from '@/api/product';
import { navigateTo } from '@/platform/pages';
import { pageAddress } from '@/platform/address';
import { hasPermission } from '@/utils/permissions';
import type { ProductTab } from './context';

export interface CardAction {
  readonly label: string | ((product: Product) => string);
  readonly permission: string;
  readonly danger?: boolean;
  /** Beside the permission. */
  readonly fits?: (product: Product) => boolean;
  readonly run: (tab: ProductTab, product: Product) => unknown;
}

/** Beside the shelf tag. */
export const cardTags: readonly CardAction[] = [];

/** The line of small editors under the flags. */
export const cardEditors: readonly CardAction[] = [];

export const cardActions: readonly CardAction[] = [
  {
    label: '编辑',
    permission: 'product:edit',
    run: (tab, { id }) =>
      tab.requirePermission('product:edit', '编辑') && navigateTo(pageAddress('/pages/product/form', { id })),
  },
];

export const actionsFor = (actions: readonly CardAction[], product: Product): CardAction[] =>
  actions.filter((action) => hasPermission(action.permission) && (action.fits?.(product) ?? true));

export const labelOf = ({ label }: CardAction, product: Product): string =>
  typeof label === 'string' ? label : label(product);

export function openDiscount(_tab: ProductTab, _product: Product): void {}
export function openQuota(_tab: ProductTab, _product: Product): void {}
export function openUpper(_tab: ProductTab, _product: Product): void {}
