/** What the parts of the list of claims share. */
import { listClaims, type LogisticsClaim } from '@/api/settlement';
import { numberIfExact } from '@/api/values';
import UserPicker from '@/components/choice/UserPicker.vue';
import type { FilterLayout } from '@/components/filter/FilterDrawer.vue';
import { useFilter, type FilterField, type FilterQuery } from '@/components/filter/useFilter';
import { useListPage } from '@/components/useListPage';
import { belowTotal } from '@/composables/usePagedList';

/**
 * The keys are named again in filterLayout, and trafficNoLike also as searchField below; a renamed
 * key has to change in all these places.
 */
const filterFields: readonly FilterField[] = [
  {
    key: 'trafficNoLike',
    label: '物流单号',
    placeholder: '支持模糊查询',
    // Asterisks go before the trim, so that '* SF12 *' becomes 'SF12' without inner leftovers of
    // space. If nothing remains, as with '**', the key is left out altogether instead of being
    // sent empty.
    send(typed): FilterQuery {
      const trafficNoLike = typed.replaceAll('*', '').trim();
      return trafficNoLike ? { trafficNoLike } : {};
    },
  },
  {
    key: 'claimStatus',
    label: '状态',
    kind: 'choice',
    options: [
      { label: '待入库', value: '0' },
      { label: '已入库', value: '1' },
    ],
    asNumber: true,
  },
  {
    key: 'claimUserId',
    label: '认领人',
    kind: 'own',
    component: UserPicker,
    props: { label: '认领人', placeholder: '全部', by: 'name' },
    models: { userName: 'claimUserName' },
    send: (id) => ({ claimUserId: numberIfExact(id) }),
  },
];

export const filterLayout: FilterLayout = {
  title: '筛选认领',
  subtitle: '按物流单号、认领状态与认领人筛选',
  cards: [
    { title: '物流单号', description: '支持模糊查询', fields: ['trafficNoLike'] },
    { title: '认领状态', description: '待入库：还没匹配到入库条码；已入库：已绑定包裹', fields: ['claimStatus'] },
    { title: '认领人', description: '账号 / 微信号 / 昵称 / 别名搜索', fields: ['claimUserId'] },
  ],
};

/**
 * The filter is created inside the function, so each list has its own typed values.
 */
export const createClaimList = () =>
  useListPage<LogisticsClaim>({
    fetch: listClaims,
    filter: useFilter(filterFields, { draft: true }),
    searchField: 'trafficNoLike',
    hasMore: belowTotal,
    refused: '查询失败',
    failed: '查询失败',
  });

/**
 * Taken from the function itself, so the actions and dialogs typed with it follow a change to the
 * list.
 */
export type ClaimList = ReturnType<typeof createClaimList>;
