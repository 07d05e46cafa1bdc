/** What the parts of the list of settlement bills share. */
import { ref } from 'vue';
import { billStates, isBillIn, listSettleBills, type SettleBill } from '@/api/settlement';
import { numberIfExact } from '@/api/values';
import UserPicker from '@/components/choice/UserPicker.vue';
import type { FilterLayout } from '@/components/filter/FilterDrawer.vue';
import { useFilter, type FilterField } from '@/components/filter/useFilter';
import { useListPage } from '@/components/useListPage';
import { belowTotal } from '@/composables/usePagedList';

/**
 * A state's value is its place in billStates, so the order of that array is what the server gets
 * as status. An entry put in between would shift the numbers after it.
 */
const filterFields: readonly FilterField[] = [
  {
    key: 'status',
    label: '状态',
    kind: 'choice',
    options: billStates.map(({ label }, index) => ({ label, value: String(index) })),
    asNumber: true,
  },
  { key: 'billNo', label: '结算单号', placeholder: '支持模糊查询', trimmed: true },
  { key: 'trafficNo', label: '物流单号', placeholder: '单个带出母单+子单', trimmed: true },
  {
    key: 'claimUserId',
    label: '群主',
    kind: 'own',
    component: UserPicker,
    props: { label: '群主', placeholder: '全部', by: 'name' },
    models: { userName: 'claimUserName' },
    // Only the id goes to the server; the name is kept in claimUserName beside it.
    send: (id) => ({ claimUserId: numberIfExact(id) }),
  },
  {
    key: 'startTime',
    end: 'endTime',
    label: '创建时间',
    kind: 'dateRange',
    openEnds: true,
  },
];

export const filterLayout: FilterLayout = {
  title: '筛选结算单',
  subtitle: '按群主、状态、单号与创建时间筛选',
  cards: [
    { title: '状态', description: '待审核 → 待打款 → 已打款；驳回/作废会释放确认记录', fields: ['status'] },
    { title: '单号', description: '结算单号模糊、物流单号支持子单/前缀', fields: ['billNo', 'trafficNo'] },
    { title: '群主', description: '收款群主：账号 / 微信号 / 昵称 / 别名', fields: ['claimUserId'] },
    { title: '创建时间', description: '按结算单创建时间过滤', fields: ['startTime'] },
  ],
};

/**
 * Bills in state 0 can be audited in a batch and those in state 1 can go on a payout sheet. For
 * other states no action here takes ticks.
 */
export const isTickable = (bill: SettleBill): boolean => isBillIn(bill, 0, 1);

/**
 * billNo is both the search box and a field of the drawer, so the two fill the same value.
 */
export function createBillList() {
  const page = useListPage<SettleBill>({
    fetch: listSettleBills,
    filter: useFilter(filterFields, { draft: true }),
    searchField: 'billNo',
    hasMore: belowTotal,
    refused: '查询失败',
    failed: '查询失败',
    selection: { selectable: isTickable },
  });
  // Kept with the page rather than in the dialog, because openPayout reads it before it opens
  // another one.
  return { ...page, /** A payout sheet is on its way. */ exporting: ref(false) };
}

export type BillList = ReturnType<typeof createBillList>;
