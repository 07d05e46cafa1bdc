/** What the parts of the product tab share. Parts read it, never each other's files. */
import { computed, inject, ref, shallowRef, type Component, type InjectionKey } from 'vue';
import { listRoles, type CustomerRole } from '@/api/customer-role';
import { featureVersion, loadDepartFeature } from '@/api/depart-feature';
import { departVersion } from '@/api/departments';
import { loadDepartmentSite } from '@/api/own-department';
import { listProducts, type Product } from '@/api/product';
import { indexRoleDiscountColumns } from '@/api/product-rules';
import { listUpperConfigs, upperConfigLabel } from '@/api/upper-config';
import type { Id } from '@/api/values';
import { useFilter, type FilterQuery } from '@/components/filter/useFilter';
import { useListPage } from '@/components/useListPage';
import type { DialogProps } from '@/composables/useDialogs';
import { useOptions } from '@/composables/useOptions';
import { invoiceTitleDictCode, loadDictOptions } from '@/utils/dict';
import { once } from '@/utils/once';
import { isChannelFeatureEnabled, isColumnVisible } from '@/utils/permissions';
import { recordsOf } from '@/utils/records';
import { succeeded } from '@/utils/request';
import { getStorageValue, setStorageValue } from '@/utils/storage';
import { visibleToggles } from './card/toggles';
import { productFilterFields, productSortOptions } from './filter/filters';

const sortKey = 'productListSortWay';

/** `receiveMode` says which products the list is about, where the address does. */
export function createProductTab({ receiveMode }: { receiveMode?: string }) {
  const stored = getStorageValue(sortKey);
  // A stored value that is no longer among the options falls back to '', which leaves the sort out
  // of the query.
  const sortWay = ref(productSortOptions.some((option) => option.value === stored) ? String(stored) : '');

  // Sets the value in use and the stored one together, so the choice is there again when the tab
  // is next created.
  function keepSort(value: string): void {
    sortWay.value = value;
    setStorageValue(sortKey, value);
  }

  const companies = useOptions(async () => (await loadDictOptions(invoiceTitleDictCode)).filter(({ value }) => value !== ''));
  // Ids become text here, and a config without a label shows its id, so no option is left blank.
  const upperConfigs = useOptions(async () =>
    recordsOf(succeeded(await listUpperConfigs())).map((config) => ({ label: upperConfigLabel(config) || String(config.id), value: String(config.id) })),
  );
  // Resetting the filter also clears the sort, in storage too. `receiveMode` is named in `keep`
  // because it says which list this is and is not a narrowing by the user.
  const filter = useFilter(productFilterFields(companies, upperConfigs), { keep: ['receiveMode'], onReset: () => keepSort('') });
  const hasBothModes = isChannelFeatureEnabled('guanwang') && isChannelFeatureEnabled('forwarding');
  // The address wins. Without it the mode is '1' if both channel features are on, and otherwise
  // empty. It is set before the list page below receives the filter.
  filter.values.receiveMode = receiveMode || (hasBothModes ? '1' : '');

  const page = useListPage<Product, FilterQuery>({
    fetch: listProducts,
    filter,
    // An empty sort or keyword adds no key at all, since spreading '' yields nothing. With no sort
    // and the keyword "牛奶" the query is the filter's fields plus name: "牛奶". Later spreads win, so
    // a keyword would replace a `name` from the filter.
    query: ({ keyword }, filtered) => ({ ...filtered, ...(sortWay.value && { sortWay: sortWay.value }), ...(keyword && { name: keyword }) }),
    beside: loadSurroundings,
    sources: [companies, upperConfigs],
  });
  const { list, dialogs } = page;

  // Shallow, so the role columns are worked out again only when the whole array is replaced;
  // changing a role inside it would go unnoticed.
  const customerRoles = shallowRef<CustomerRole[]>([]);
  const loadRoles = once(async () => {
    customerRoles.value = recordsOf(succeeded(await listRoles({ pageSize: 200 })));
  });
  /** Where customers report; empty for a department without a domain. */
  const reportLinkBase = once(async () => {
    const site = await loadDepartmentSite();
    // The closing slash matters: `buildReportLink` puts the product id straight behind it, as in
    // ".../upload/7". A missing site is passed on as it is and later read as having no domain.
    return site && `${site}/quenta/link/h5/order/upload/`;
  }, departVersion);
  /** 1: links on the department's domain; 2: mini-program links from the server. */
  const reportLinkType = once(async () => Number(succeeded(await loadDepartFeature())?.reportLinkType) || 1, featureVersion);

  /** What only some actions need. What fails does so in silence, and is asked for again with the next search or when it is needed. */
  function loadSurroundings(): void {
    // Each load has its own catch, so one failure neither stops the others nor ends as an
    // unhandled rejection. Nobody waits for them here.
    for (const load of [loadRoles, reportLinkBase, reportLinkType]) load().catch(() => undefined);
  }

  const refreshProduct = (id: Id): Promise<unknown> => list.refreshRow(id, { id: String(id) });

  return {
    ...page,
    filter,
    sortWay,
    // The change of sort is handed to the search as a callback, so that both happen as one step
    // and the query is built with the new value.
    sortBy(value: string): void {
      void page.search(() => keepSort(value));
    },
    roleColumnsByRoleId: computed(() => indexRoleDiscountColumns(customerRoles.value)),
    canSeeProductDiscount: computed(() => isColumnVisible('productcolumn:discount')),
    toggles: computed(visibleToggles),
    companies,
    upperConfigs,
    refundPayWays: useOptions(() => loadDictOptions('refund_pay_way', { cached: true })),
    reportLinkBase,
    reportLinkType,
    loadSurroundings,
    noun: ['个', '产品'] as const,
    refreshProduct,
    // Without an id there is no row to refresh, so the list is searched again.
    showSaved: (id: Id): Promise<unknown> => (id ? refreshProduct(id) : page.search()),
    /** Opens a dialog that changes one product, and then shows its new state. */
    async edit<Dialog extends Component>(
      { id }: Product,
      load: () => Promise<{ default: Dialog }>,
      props: DialogProps<Dialog>,
    ): Promise<void> {
      // A dialog closed without a result leaves the row alone. The refresh is not awaited, so
      // `edit` may resolve before the new state is in the list.
      if (await dialogs.open(load, props)) void refreshProduct(id);
    },
  };
}

/**
 * Inferred from what `createProductTab` returns, so a member added or renamed there is checked
 * wherever the tab is used.
 */
export type ProductTab = ReturnType<typeof createProductTab>;
export const productTabKey: InjectionKey<ProductTab> = Symbol('product tab');
/**
 * Works only in the setup of a component below one that provides `productTabKey`. Elsewhere
 * `inject` gives undefined, which the `!` hides from the type check, and the first access fails.
 */
export const useProductTab = (): ProductTab => inject(productTabKey)!;
