/*
 * Defines the filter of confirmed settle prices and its drawer. Choices with two values are sent
 * as numbers, while goods and oddities need functions of their own to turn what was picked into a
 * query. The goods field opens a picker, which is why the fields are made by a function that gets
 * the page's dialogs. goodsId, goodsLabel and goodsType hang together: whoever changes one of them
 * has to keep the others fitting.
 */
import { goodsTypeOptions } from '@/api/goods-library';
import { numberIfExact } from '@/api/values';
import type { FilterLayout } from '@/components/filter/FilterDrawer.vue';
import type { FilterField, FilterQuery } from '@/components/filter/useFilter';
import type { Dialogs } from '@/composables/useDialogs';

/** What is odd about a record, and how the server calls it. */
const oddities: Readonly<Record<string, { label: string; query: FilterQuery }>> = {
  changed: { label: '待重新确认', query: { syncStatus: 3 } },
  legacyRejected: { label: '历史驳回', query: { auditStatus: 2 } },
  legacyAudited: { label: '历史已审核', query: { auditStatus: 1 } },
};

export const filterFields = (dialogs: Dialogs): readonly FilterField[] => [
  { key: 'trafficNo', label: '物流单号', kind: 'codes', placeholder: '例如 JDVA123456789', trimmed: true },
  {
    key: 'goodsId',
    label: '方案/单品',
    chip: '商品',
    kind: 'open',
    placeholder: '全部',
    text: ({ goodsLabel = '' }) => goodsLabel,
    chipText: ({ goodsLabel }) => goodsLabel,
    with: ['goodsLabel'],
    // The picker starts with the goodsType that is set, and writes id and label into the values
    // itself.
    async open(values) {
      const goods = await dialogs.open(() => import('@/components/warehouse/GoodsPicker.vue'), {
        title: '选择方案/单品',
        library: true,
        atOnce: true,
        goodsType: values.goodsType,
      });
      // Closed without a choice, the picker leaves the former goods in place.
      if (!goods) return;
      const { id, goodsName, barcode } = goods;
      // With name and barcode the label reads "杯具（69）"; with one of them it is that one alone.
      Object.assign(values, { goodsId: String(id ?? ''), goodsLabel: goodsName && barcode ? `${goodsName}（${barcode}）` : goodsName || barcode });
    },
    // The label has to go with the id, or the field would still show goods that no longer filter.
    clear: (values) => void Object.assign(values, { goodsId: '', goodsLabel: '' }),
    send: (id) => ({ goodsId: numberIfExact(id) }),
  },
  {
    key: 'goodsType',
    label: '主体',
    kind: 'choice',
    options: goodsTypeOptions,
    // The goods were picked under the former type and might contradict the new one, so they are
    // dropped.
    changed: (values) => void Object.assign(values, { goodsId: '', goodsLabel: '' }),
    asNumber: true,
  },
  {
    key: 'billed',
    label: '结算状态',
    chip: '结算',
    kind: 'choice',
    options: [
      { label: '未生成', value: '0' },
      { label: '已生成', value: '1' },
    ],
    asNumber: true,
  },
  {
    key: 'claimed',
    label: '认领状态',
    chip: '认领',
    kind: 'choice',
    options: [
      { label: '已认领', value: '1' },
      { label: '未认领', value: '0' },
    ],
    asNumber: true,
  },
  {
    key: 'abnormal',
    label: '异常',
    kind: 'choice',
    options: Object.entries(oddities).map(([value, { label }]) => ({ label, value })),
    // The choice has no parameter called abnormal: changed is sent as syncStatus 3, the two others
    // as auditStatus. The options are made from the same record, so a chosen value is found in it.
    send: (value) => oddities[value]!.query,
  },
  {
    key: 'startTime',
    end: 'endTime',
    label: '确认时间',
    kind: 'dateRange',
    openEnds: true,
  },
];

export const filterLayout: FilterLayout = {
  title: '筛选结算确认',
  subtitle: '按商品、结算/认领状态与确认时间筛选',
  cards: [
    { title: '物流单号', description: '单个单号带出母单和子单，多个用逗号/换行分隔（精确）', fields: ['trafficNo'] },
    { title: '商品', description: '按商品库的方案/单品筛选', fields: ['goodsId', 'goodsType'] },
    { title: '状态', description: '结算单生成情况、认领状态与异常标记', fields: ['billed', 'claimed', 'abnormal'] },
    { title: '确认时间', description: '按结算价确认时间过滤', fields: ['startTime'] },
  ],
};
