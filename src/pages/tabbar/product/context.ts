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
import { useDialogs, type DialogProps } from '@/composables/useDialogs';
import { useOptions } from '@/composables/useOptions';
import { usePagedList } from '@/composables/usePagedList';
import { useSelection } from '@/composables/useSelection';
import { invoiceTitleDictCode, loadDictOptions } from '@/utils/dict';
import { once } from '@/utils/once';
import { isChannelFeatureEnabled, isColumnVisible } from '@/utils/permissions';
import { recordsOf } from '@/utils/records';
import { succeeded } from '@/utils/request';
import { getStorageValue, setStorageValue } from '@/utils/storage';
import { visibleToggles } from './card/toggles';
import { productFilterFields, productSortOptions } from './filter/filters';

const sortKey = 'productListSortWay';

export function createProductTab(page: {
  /** Which products the list is about, where the address says so. */
  receiveMode?: string;
  toTop: () => void;
}) {
  const keyword = ref('');
  const stored = getStorageValue(sortKey);
  const sortWay = ref(productSortOptions.some((option) => option.value === stored) ? String(stored) : '');

  function sortBy(value: string): void {
    sortWay.value = value;
    setStorageValue(sortKey, value);
  }

  const companies = useOptions(async () => (await loadDictOptions(invoiceTitleDictCode)).filter(({ value }) => value !== ''));
  const upperConfigs = useOptions(async () =>
    recordsOf(succeeded(await listUpperConfigs())).map((config) => ({ label: upperConfigLabel(config), value: String(config.id) })),
  );
  const filter = useFilter(productFilterFields(companies, upperConfigs), { keep: ['receiveMode'], onReset: () => sortBy('') });
  const hasBothModes = isChannelFeatureEnabled('guanwang') && isChannelFeatureEnabled('forwarding');
  filter.values.receiveMode = page.receiveMode || (hasBothModes ? '1' : '');

  /** The filters and the sort, as the list and the export send them. */
  const buildProductListQuery = (): FilterQuery => ({
    ...filter.query(),
    ...(sortWay.value && { sortWay: sortWay.value }),
  });

  const list = usePagedList<Product, FilterQuery>({
    fetch: listProducts,
    query: () => {
      const name = keyword.value.trim();
      return { ...buildProductListQuery(), ...(name && { name }) };
    },
  });
  const selection = useSelection(list.rows);

  /** Page 1 of what is asked for now, from its start. Nothing stays selected that the user may no longer see. */
  async function search(): Promise<void> {
    selection.clear();
    loadSurroundings();
    if (await list.reload()) page.toTop();
  }

  const customerRoles = shallowRef<CustomerRole[]>([]);
  const loadRoles = once(async () => {
    customerRoles.value = recordsOf(succeeded(await listRoles({ pageSize: 200 })));
  });
  /** Where customers report; empty for a department without a domain. */
  const reportLinkBase = once(async () => {
    const site = await loadDepartmentSite();
    return site && `${site}/quenta/link/h5/order/upload/`;
  }, departVersion);
  /** 1: links on the department's domain; 2: mini-program links from the server. */
  const reportLinkType = once(async () => Number(succeeded(await loadDepartFeature())?.reportLinkType) || 1, featureVersion);

  /** What only some actions need. What fails does so in silence, and is asked for again with the next search or when it is needed. */
  function loadSurroundings(): void {
    for (const load of [loadRoles, reportLinkBase, reportLinkType]) load().catch(() => undefined);
  }

  /** A changed product stays where the user left it; when it no longer fits the query, the list starts anew. */
  async function refresh(id: Id): Promise<void> {
    if (!(await list.refreshRow(id, { id: String(id) }))) page.toTop();
  }

  async function showSaved(id: Id): Promise<void> {
    if (id) return refresh(id);
    if (await list.reload()) page.toTop();
  }

  const dialogs = useDialogs();

  return {
    keyword,
    sortWay,
    sortBy,
    filter,
    buildProductListQuery,
    list,
    selection,
    search,
    dialogs,
    roleColumnsByRoleId: computed(() => indexRoleDiscountColumns(customerRoles.value)),
    canSeeProductDiscount: computed(() => isColumnVisible('productcolumn:discount')),
    toggles: computed(visibleToggles),
    companies,
    upperConfigs,
    reportLinkBase,
    reportLinkType,
    loadSurroundings,
    noun: ['个', '产品'] as const,
    refresh,
    showSaved,
    /** Opens a dialog that changes one product, and then shows its new state. */
    async edit<Dialog extends Component>(
      { id }: Product,
      load: () => Promise<{ default: Dialog }>,
      props: DialogProps<Dialog>,
    ): Promise<void> {
      if (await dialogs.open(load, props)) void refresh(id);
    },
  };
}

export type ProductTab = ReturnType<typeof createProductTab>;
export const productTabKey: InjectionKey<ProductTab> = Symbol('product tab');
export const useProductTab = (): ProductTab => inject(productTabKey)!;
