/*
 * Describes the filter of the order list: which fields there are, what they send, and how the
 * drawer arranges them. `createLedger` gives `filterFields` to `useFilter`, while `filterLayout`
 * refers to the same fields by key. The two must therefore agree on the keys. The time ranges in
 * both come from the one `times` record.
 */
import { forwardingStatusOptions } from '@/api/forwarding';
import { goodsTypeOptions } from '@/api/goods-library';
import UserPicker from '@/components/choice/UserPicker.vue';
import type { FilterLayout } from '@/components/filter/FilterDrawer.vue';
import type { FilterField } from '@/components/filter/useFilter';
import { flagOptions } from '@/components/form/yes-no';
import { parsePasted } from '@/utils/pasted';
import ActivityField from './ActivityField.vue';

/**
 * Builds a field for many numbers at once. `spelled` may add other spellings before the text is
 * parsed.
 */
const numbers = (key: string, label: string, spelled = (typed: string) => typed): FilterField => ({
  key,
  label,
  kind: 'codes',
  placeholder: '多个用逗号分隔',
  // For the tracking numbers, typed `ab1` reaches the parser as `ab1,AB1`, so both spellings are
  // searched for. The parsed list is sent as one text joined by commas.
  send: (typed) => ({ [key]: parsePasted(spelled(typed)).list.join(',') }),
});
/**
 * A key here becomes a pair in the query: `signTime` gives `signTime_begin` and `signTime_end`.
 * The layout lists the `_begin` name because that is the key of the range field.
 */
const times = { reportTime: '报单时间', signTime: '签收时间', returnTime: '退货时间', settleTime: '结算时间' };

export const filterFields: readonly FilterField[] = [
  numbers('orderNos', '订单号'),
  // Those of older orders may stand in small letters.
  numbers('trafficOrderNos', '物流单号', (typed) => `${typed},${typed.toUpperCase()}`),
  {
    key: 'productId',
    label: '活动',
    kind: 'own',
    component: ActivityField,
    // Being a function, it can pass on the goods type chosen in this filter.
    props: ({ goodsType }) => ({ goodsType, clearable: true }),
    models: { productName: 'productName' },
  },
  {
    key: 'reportUserIds',
    label: '报单人',
    kind: 'own',
    component: UserPicker,
    props: { label: '报单人', by: 'account', multiple: true, placeholder: '请选择报单人' },
    models: { userName: 'reportUserNames' },
  },
  { key: 'goodsType', label: '商品类型', kind: 'choice', options: goodsTypeOptions },
  { key: 'orderStatus', label: '状态', kind: 'choice', options: forwardingStatusOptions },
  { key: 'isProblem', label: '是否问题单', kind: 'choice', options: flagOptions },
  ...Object.entries(times).map(([key, label]): FilterField => ({ key: `${key}_begin`, end: `${key}_end`, label, kind: 'dateRange' })),
];

export const filterLayout: FilterLayout = {
  title: '筛选收货订单',
  subtitle: '按单号、活动、报单人与时间过滤',
  tabs: [
    {
      key: 'query',
      label: '查询',
      cards: [
        {
          title: '查询条件',
          description: '按订单号、物流单号、活动与报单人定位',
          fields: ['orderNos', 'trafficOrderNos', 'productId', 'reportUserIds', 'goodsType', 'orderStatus', 'isProblem'],
        },
      ],
    },
    {
      key: 'time',
      label: '时间',
      cards: [{ title: '时间范围', description: '按报单、签收、退货与结算时间过滤', fields: Object.keys(times).map((key) => `${key}_begin`) }],
    },
  ],
};
