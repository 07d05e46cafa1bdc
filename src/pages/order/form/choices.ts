/** What can be chosen for the codes of an order. */
import { computed, type Ref } from 'vue';
import type { Order } from '@/api/order';
import type { OrderOptions } from '@/components/order/options';
import type { OptionSource } from '@/composables/useOptions';
import type { SelectOption } from '@/utils/dict';
import { isMissing } from '@/utils/format';
import { asText } from '@/utils/records';

const listOf = (labels: Readonly<Record<string, string>>): SelectOption[] => Object.entries(labels).map(([value, label]) => ({ value, label }));

/** `stored` is the order as it was loaded: whatever it holds can be chosen again, also where the list offers it no more. */
export function orderChoices(options: OrderOptions, stored: Ref<Order>) {
  /** `start` serves where the dictionary doesn't come, or is empty. */
  function choicesFor(field: keyof Order & string, code: string, start: Readonly<Record<string, string>> = {}): OptionSource {
    const source = options.dictionary(code);
    const { options: listed, state } = source;
    const offered = computed(() => {
      const given = listed.value.filter(({ value }) => value !== '');
      const list = given.length > 0 ? given : listOf(start);
      const own = asText(stored.value[field]);
      const isOffered = isMissing(own) || list.some(({ value }) => value === own);
      return isOffered ? list : [{ value: own, label: asText(stored.value[`${field}_dictText`]) || own }, ...list];
    });
    return { ...source, options: offered, state: computed(() => (state.value === 'failed' && offered.value.length > 0 ? 'done' : state.value)) };
  }

  return {
    orderStatus: choicesFor('orderStatus', 'query_can_update_order_status'),
    platMatchStatus: choicesFor('platMatchStatus', 'plat_match_status', { 0: '未匹配', 1: '已匹配' }),
    exceptionStatus: choicesFor('exceptionStatus', 'exception_status', { 0: '无异常', 99: '异常' }),
    financialTag: choicesFor('financialTag', 'financial_tag'),
    bossSettlementStatus: choicesFor('bossSettlementStatus', 'boss_settlement_status', { 0: '未结算', 1: '已结算' }),
    refundPayWay: choicesFor('refundPayWay', 'refund_pay_way'),
    inRefundPayWay: choicesFor('inRefundPayWay', 'refund_pay_way'),
    upperChannelStatus: choicesFor('upperChannelStatus', 'upper_channel_status'),
    parentRefundStatus: choicesFor('parentRefundStatus', 'parent_refund_status', { 0: '未返款', 1: '已返款' }),
  };
}
