/** The to-do counters, and the orders that each of them stands for. */
import { dayEnd, dayOf, dayStart } from '@/utils/format';
import type { HomeOrderTaskFilter } from '@/utils/handover';
import { hasPermission } from '@/utils/permissions';
import type { OrderTaskCounts } from './calls';
import { numberOf } from './figures';

export interface OrderTaskCounter {
  readonly label: string;
  readonly desc: string;
  /** Drawn emphasised while there is something to do. */
  readonly highlighted?: boolean;
  /** Any one of them shows the counter; none: always shown. */
  readonly permissions?: readonly string[];
  readonly count: () => keyof OrderTaskCounts;
  /** Laid over the range of days that the counters span. */
  readonly filter: (now: Date) => HomeOrderTaskFilter;
}

const channelColumn = 'ordercolumn:upperChannelStatus_dictText';
const reportColumn = 'ordercolumn:hasReportUpper_dictText';
const upstreamColumn = 'ordercolumn:upperOrderStatus_dictText';

export const orderTaskCounters: readonly OrderTaskCounter[] = [
  {
    label: '今日报单',
    desc: '今日新增',
    count: () => 'todayOrderNum',
    filter: (now) => lastDays(1, now),
  },
  {
    label: '返款待审核',
    desc: '审核处理中',
    highlighted: true,
    count: () => 'unAuditOrderNum',
    filter: () => ({ orderStatuses: '6' }),
  },
  {
    label: '待打款给客户',
    desc: '等待打款',
    highlighted: true,
    count: () => 'unPayOrderNum',
    filter: () => ({ orderStatuses: '9' }),
  },
  {
    label: '搬砖待报',
    desc: '待向上级报单',
    highlighted: true,
    permissions: [upstreamColumn],
    count: () => 'brickUnReportOrderNum',
    filter: () => ({ productSource: 'brick', upperOrderStatus: '0' }),
  },
  {
    label: '搬砖待改',
    desc: '推送失败待处理',
    highlighted: true,
    permissions: [upstreamColumn],
    count: () => 'brickUpdateFailOrderNum',
    filter: () => ({ productSource: 'brick', failProcessStatus: '1' }),
  },
  {
    label: '自营待报',
    desc: '待向上级报单',
    highlighted: true,
    permissions: [channelColumn, reportColumn],
    // Whoever doesn't see the channel status goes by the older report flag.
    count: () => (hasPermission(channelColumn) ? 'selfUnReportOrderNum' : 'unPushOrderNum'),
    filter: () => ({
      productSource: 'self',
      upperOrderStatusNull: true,
      ...(hasPermission(channelColumn) ? { upperChannelStatus: '1' } : { hasReportUpper: 'N' }),
    }),
  },
];

export const isCounterShown = ({ permissions }: OrderTaskCounter): boolean =>
  !permissions || permissions.some(hasPermission);

const defaultQueryDays = 90;

/** 0 = all orders there are. */
export const taskQueryDays = (counts: OrderTaskCounts | undefined): number =>
  numberOf(counts?.miniOrderTaskQueryDays) ?? defaultQueryDays;

/** Today and the days before it, together as many as given; 0 = no limit. */
function lastDays(days: number, now: Date): HomeOrderTaskFilter {
  if (!days) return {};
  const first = new Date(now.getFullYear(), now.getMonth(), now.getDate() - days + 1);
  return { gmtCreate_begin: dayStart(dayOf(first)), gmtCreate_end: dayEnd(dayOf(now)) };
}

export const filterOf = (counter: OrderTaskCounter, days: number, now = new Date()): HomeOrderTaskFilter => ({
  ...lastDays(days, now),
  ...counter.filter(now),
});
