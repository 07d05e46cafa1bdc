import type { InboundSums } from '@/api/inbound-reports';
import type { Fact } from '@/components/record/FactGrid.vue';
import { formatPrice } from '@/utils/format';

/** The same figures for one goods and for the whole report, whose sums are 0 where nothing came in. Without sums nothing is known. */
export function factsOf(sums: InboundSums | undefined, { whole = false } = {}): Fact[] {
  const money = (value: unknown): string => formatPrice(whole && sums ? Number(value) || 0 : value);
  const suffix = whole ? '金额' : '';
  return [
    { label: '总件数', value: sums ? (sums.totalCount ?? 0) : '-' },
    { label: '总价', value: money(sums?.totalAmount) },
    { label: '平均价', value: money(sums?.avgPrice) },
    { label: `已认领${suffix}`, value: money(sums?.claimedAmount), tone: 'green' },
    { label: `未认领${suffix}`, value: money(sums?.unclaimedAmount), tone: 'amber' },
  ];
}
