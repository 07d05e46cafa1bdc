/** Everything about products that the server answers. */
import { newArea } from '../area.ts';
import { productActions } from './actions.ts';
import { productCompanies } from './companies.ts';
import { productCustomFields } from './custom-fields.ts';
import { productDiscounts } from './discounts.ts';
import { productEntries } from './entries.ts';
import { productFormParts } from './form-parts.ts';
import { productForm } from './form.ts';
import { productImport } from './import.ts';
import { productList } from './list.ts';
import { productLog } from './log.ts';
import { recycledProducts } from './recycled.ts';
import { productSetters } from './setters.ts';
import { productSkus } from './skus.ts';
import { productUpperInfo } from './upper-info.ts';
import { upstreamProducts } from './upstream.ts';

/**
 * Filled by the loop below while the module loads, so importers receive it with its routes in
 * place.
 */
export const productArea = newArea();

// Hono tries handlers in the order they were registered, so this order would decide if two areas
// answered the same path.
for (const area of [
  productActions,
  productCompanies,
  productCustomFields,
  productDiscounts,
  productEntries,
  productForm,
  productFormParts,
  productImport,
  productList,
  productLog,
  productSetters,
  productSkus,
  productUpperInfo,
  recycledProducts,
  upstreamProducts,
]) {
  // Mounted at "/" because the areas write their paths in full; a prefix here would be put in
  // front of them.
  productArea.route('/', area);
}
