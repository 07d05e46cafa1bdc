/** What the parts of the product tab share. Parts read it, never each other's files. */
import { computed, inject, ref, shallowRef, type InjectionKey } from 'vue';
import { listRoles, type CustomerRole } from '@/api/customer-role';
import { listProducts, type Product } from '@/api/product';
import type { Id } from '@/api/values';
import { listUpperConfigs, upperConfigLabel } from '@/api/upper-config';
import { indexRoleDiscountColumns } from '@/api/product-rules';
import { useDialogs } from '@/composables/useDialogs';
import { useFilter } from '@/composables/useFilter';
import { useOptions } from '@/composables/useOptions';
import { usePagedList } from '@/composables/usePagedList';
import { useSelection } from '@/composables/useSelection';
import { toast } from '@/platform/notices';
import { invoiceTitleDictCode, loadDictOptions, type SelectOption } from '@/utils/dict';
import { hasPermission, isChannelFeatureEnabled, isColumnVisible } from '@/utils/permissions';
import { recordsOf } from '@/utils/records';
import { apiGet, inBackground } from '@/utils/request';
import { getStorageValue, setStorageValue } from '@/utils/storage';
import { productFilterFields, productSortOptions } from './filter/filters';
import { visibleToggles } from './card/toggles';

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

  const filter = useFilter(productFilterFields, { keep: ['receiveMode'], onReset: () => sortBy('') });
  const hasBothModes = isChannelFeatureEnabled('guanwang') && isChannelFeatureEnabled('forwarding');
  filter.values.receiveMode = page.receiveMode || (hasBothModes ? '1' : '');

  /** The filters and the sort, as the list and the export send them. */
  const buildProductListQuery = (): Record<string, string> => ({
    ...filter.query(),
    ...(sortWay.value && { sortWay: sortWay.value }),
  });

  const list = usePagedList<Product, Record<string, string>>({
    fetch: listProducts,
    query: () => {
      const name = keyword.value.trim();
      return { ...buildProductListQuery(), ...(name && { name }) };
    },
    failed: '加载失败',
  });
  const selection = useSelection(list.rows);

  /** Page 1 of what is asked for now, from its start. Nothing stays selected that the user may no longer see. */
  async function search(): Promise<void> {
    selection.clear();
    if (await list.reload()) page.toTop();
  }

  const customerRoles = shallowRef<CustomerRole[]>([]);
  const upperConfigOptions = shallowRef<SelectOption[]>([{ label: '全部', value: '' }]);
  const companies = useOptions(async () => (await loadDictOptions(invoiceTitleDictCode)).filter(({ value }) => value !== ''));
  const reportLinkBase = ref('');
  /** 1: links on the department's domain; 2: mini-program links from the server. */
  const reportLinkType = ref(1);

  /** What only some actions need; each fails by itself and in silence. */
  function loadSurroundings(): void {
    const quietly = (load: Promise<void>) => void load.catch(() => undefined);
    quietly(
      listRoles({ pageSize: 200 }).then((reply) => {
        customerRoles.value = recordsOf(reply.result);
      }),
    );
    quietly(
      apiGet<{ domain?: string }>('/sys/sysDepart/getLoginUserDepart').then((reply) => {
        const domain = reply.success && reply.result?.domain?.split(';')[0];
        if (domain) reportLinkBase.value = `https://${domain}/quenta/link/h5/order/upload/`;
      }),
    );
    quietly(
      apiGet<{ reportLinkType?: unknown }>('/quenta/qntDepartFeature/getDepartFeatureData', { hasWxQrCode: 0 }).then(
        (reply) => {
          reportLinkType.value = Number(reply.result?.reportLinkType) || 1;
        },
      ),
    );
    quietly(
      listUpperConfigs().then((reply) => {
        const options = recordsOf(reply.result).map((config) => ({
          value: String(config.id),
          label: upperConfigLabel(config),
        }));
        upperConfigOptions.value = [{ label: '全部', value: '' }, ...options];
      }),
    );
  }

  return {
    keyword,
    sortWay,
    sortBy,
    filter,
    buildProductListQuery,
    list,
    selection,
    search,
    dialogs: useDialogs(),
    roleColumnsByRoleId: computed(() => indexRoleDiscountColumns(customerRoles.value)),
    canSeeProductDiscount: computed(() => isColumnVisible('productcolumn:discount')),
    toggles: computed(visibleToggles),
    upperConfigOptions,
    companies,
    reportLinkBase,
    reportLinkType,
    loadSurroundings: () => inBackground(loadSurroundings),
    /** Shows a saved change without asking for the list again. */
    patchProduct(id: Id, change: Partial<Product>): void {
      list.rows.value = list.rows.value.map((product) =>
        String(product.id) === String(id) ? { ...product, ...change } : product,
      );
    },
    /** The selected ids, or none after telling the user to select some. */
    requireSelectedProducts(): readonly Id[] {
      if (selection.ids.value.length === 0) toast('请选择产品');
      return selection.ids.value;
    },
    requirePermission(code: string, actionName = '操作'): boolean {
      const allowed = hasPermission(code);
      if (!allowed) toast(`暂无${actionName}权限`);
      return allowed;
    },
  };
}

export type ProductTab = ReturnType<typeof createProductTab>;
export const productTabKey: InjectionKey<ProductTab> = Symbol('product tab');
export const useProductTab = (): ProductTab => inject(productTabKey)!;
