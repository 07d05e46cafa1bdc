/** Coded states of one order that are changed on its card. */
import { batchUpdateOrderField, type Order } from '@/api/order';
import { hasStatus, orderStatuses } from '@/api/order-rules';
import type { OptionSource } from '@/composables/useOptions';
import type { Question } from '@/platform/notices';
import { hasPermission } from '@/utils/permissions';
import { apiPost, type ResponseEnvelope } from '@/utils/request';
import type { OrderOptions } from '@/components/order/options';

/**
 * One choice among coded states: where the options come from, what may stop or question a choice,
 * and how it is sent.
 */
export interface StatusEdit {
  readonly field: 'upperChannelStatus' | 'bossSettlementStatus' | 'orderStatus';
  readonly label: string;
  readonly options: (options: OrderOptions) => OptionSource;
  /** Told when the server knows no state to choose. */
  readonly none?: string;
  /**
   * Gives the text of a refusal, or undefined when the status may be set.
   */
  readonly check?: (status: string) => string | undefined;
  /**
   * Gets the order as well, since the need to ask depends on the state it is leaving.
   */
  readonly question?: (order: Order, status: string) => Question | undefined;
  readonly send: (order: Order, status: string) => Promise<ResponseEnvelope>;
  readonly doneByServer?: boolean;
}

/**
 * `satisfies` checks each entry but keeps its own keys and literal types.
 */
export const statusEdits = {
  channel: {
    field: 'upperChannelStatus',
    label: '渠道状态',
    options: ({ channelStatuses }) => channelStatuses,
    send: ({ id }, upperChannelStatus) => apiPost('/order/updateChannelStatus', { ids: [id], upperChannelStatus }),
  },
  boss: {
    field: 'bossSettlementStatus',
    label: '老板结算状态',
    options: ({ dictionary }) => dictionary('boss_settlement_status'),
    none: '老板结算状态字典为空',
    // The server is given the column name in snake case, while `field` names the property of the
    // order.
    send: ({ id }, fieldValue) => batchUpdateOrderField({ ids: [id], fieldName: 'boss_settlement_status', fieldValue }),
  },
  order: {
    field: 'orderStatus',
    label: '订单状态',
    options: ({ updatableOrderStatuses }) => updatableOrderStatuses,
    // The chosen status is a string and the known codes are compared as numbers, hence `Number`
    // before the strict comparison.
    check: (status) =>
      Number(status) === orderStatuses.refunded && !hasPermission('order:confirmRefund') ? '没有权限将订单改为已返款' : undefined,
    // Asks only when an order leaves the refunded state; choosing refunded again raises no
    // question.
    question: (order, status) =>
      hasStatus(order, 'refunded') && Number(status) !== orderStatuses.refunded
        ? { title: '重要提示', content: '当前订单为已返款，修改为其他状态可能导致财务数据不一致，请确认是否继续？' }
        : undefined,
    // This endpoint takes a query instead of an id, so the query is narrowed to one order and the
    // count of 1 agrees with it.
    send: ({ id }, status) =>
      apiPost('/order/condition/updateOrderStatus', { orderStatus: Number(status), totalRecordCount: 1, queryParams: { idList: [id] } }),
    doneByServer: true,
  },
} satisfies Record<string, StatusEdit>;
