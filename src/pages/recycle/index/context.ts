/** What the parts of the recycle bin share. Each kind of record has a list, a selection and filters of its own, so that nothing late reaches another kind. */
import { shallowRef, type Ref } from 'vue';
import { customerUserApi, type CustomerUser } from '@/api/customer-user';
import { orderApi, type Order } from '@/api/order';
import { productApi, type Product } from '@/api/product';
import type { Id } from '@/api/values';
import { createCustomerOptions } from '@/components/customer/options';
import { useFilter, type FilterField } from '@/components/filter/useFilter';
import { useListPage } from '@/components/useListPage';
import { useDialogs, type Dialogs } from '@/composables/useDialogs';
import { belowTotal, fullPage } from '@/composables/usePagedList';
import { toast } from '@/platform/notices';
import { formatText } from '@/utils/format';
import { hasPermission } from '@/utils/permissions';
import { apiGet, apiPost, type CallOptions, type ListReply } from '@/utils/request';
import { canSee, recycleFilterFields, recycleFilterLayout, recycleKeywordQuery } from './filter';
import { recycleKinds, recycleTabTexts, type RecycleKind } from './texts';

export type RecycledRecord = Order | Product | CustomerUser;

export const recycleApi = { order: orderApi, product: productApi, user: customerUserApi } as const;

/** What a record is called on its card and wherever it is spoken of. */
const recycledName = {
  order: ({ orderNo }: Order) => formatText(orderNo),
  product: ({ name }: Product) => (canSee('product', 'name') ? formatText(name) : '已删除产品'),
  user: ({ account, id }: CustomerUser) => (canSee('user', 'account') ? account || '账号未填写' : `用户 #${id}`),
} as Readonly<Record<RecycleKind, (record: RecycledRecord) => string>>;

/** The page says itself that it loads. */
const uncovered: CallOptions = { loading: false };

const fetchRecyclePage: Readonly<Record<RecycleKind, (query: object) => Promise<ListReply<RecycledRecord>>>> = {
  order: (query) => apiPost(`${orderApi}/listDel`, { ...query, hasDelete: 1 }, uncovered),
  product: (query) => apiGet(`${productApi}/listDel`, { ...query, sortWay: 'a.delete_time desc' }, uncovered),
  user: (query) => apiGet(`${customerUserApi}/listHasDel`, query, uncovered),
};

function createTab(kind: RecycleKind, fields: readonly FilterField[], current: Ref<RecycleKind>, dialogs: Dialogs) {
  const filter = useFilter(fields, { draft: true });

  async function findAllMatchingOrders(query: object): Promise<readonly Id[] | undefined> {
    const reply = await apiPost<Id[]>('/order/condition/queryOrderIds', { ...query, hasDelete: 1 }, uncovered).catch(() => undefined);
    if (!reply?.success) return void toast(reply ? reply.message || '获取订单失败' : '请求失败，请稍后重试');
    if (!reply.result?.length) return void toast('当前条件下没有可选择的订单');
    return reply.result;
  }

  const page = useListPage<RecycledRecord>({
    fetch: fetchRecyclePage[kind],
    filter: {
      ...filter,
      /** "清空" beside the chips empties the search box too; "重置条件" in the drawer doesn't. */
      reset() {
        filter.reset();
        page.line.keyword = '';
      },
    },
    query: ({ keyword }, filtered) => ({ ...recycleKeywordQuery[kind](keyword), ...filtered }),
    hasMore: (page) => fullPage(page) && belowTotal(page),
    emptyOn: 'load',
    refused: '加载失败',
    dialogs,
    selection: {
      pageGrows: false,
      wholeIds: kind === 'order' ? findAllMatchingOrders : undefined,
      wholeSelected: (count) => toast(`已选择 ${count} 条订单`),
    },
  });

  return {
    ...page,
    kind,
    texts: recycleTabTexts[kind],
    nameOf: recycledName[kind],
    layout: recycleFilterLayout(kind),
    /** Page 1 again with nothing selected, unless the user has gone on to another kind: it loads when they come back. */
    async reload(): Promise<void> {
      if (current.value === kind) await page.reload();
      else page.selection.clear();
    },
    settle: (id: Id): void => void (current.value === kind && page.settle(id)),
    /** The user goes on to another kind. */
    leave(): void {
      page.list.cancel();
      page.selection.clear();
      page.line.keyword = '';
    },
  };
}

export type RecycleTab = ReturnType<typeof createTab>;

export function createRecycleBin() {
  const dialogs = useDialogs();
  const options = createCustomerOptions();
  const kinds = recycleKinds.filter((kind) => hasPermission(recycleTabTexts[kind].menu));
  const current = shallowRef<RecycleKind>(kinds[0] ?? 'user');
  const tabs = Object.fromEntries(
    recycleKinds.map((kind) => [kind, createTab(kind, recycleFilterFields[kind](options), current, dialogs)]),
  ) as Record<RecycleKind, RecycleTab>;

  return {
    kinds,
    current,
    tabs,
    options,
    show(kind: RecycleKind): void {
      tabs[current.value].leave();
      current.value = kind;
      void tabs[kind].search();
    },
  };
}
