import type { RoleDiscountEntry } from '@/api/product';
import type { ProductForm } from '../record';

/** What the server keeps beside the product's own fields comes by itself, and can be missing after a failure. */
export interface ProductValues {
  form: ProductForm;
  roleDiscounts?: RoleDiscountEntry[];
  roleProfits?: RoleDiscountEntry[];
}

/** All that one save sends. A list that is missing is left out and stays as it is on the server. */
export interface ProductDraft extends ProductValues {
  companiesLoaded: boolean;
  /** As they were loaded; absent for a new product. */
  before?: ProductValues;
  /** With what a new product began. */
  start?: ProductForm;
}
