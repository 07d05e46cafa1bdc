import { getOrderById, type Order } from '@/api/order';
import { currentRecord, layRowChanges } from '@/utils/current-record';
import { asText } from '@/utils/records';

/** Takes apart what a field joins with ",", like an order's waybill numbers. */
export type Split = (text: string) => readonly string[];

/**
 * For one edit of an order's field: gives what is typed as it is to be saved. In a field that joins several things stays
 * what somebody else has added meanwhile.
 */
export function fieldEdit(order: Order, field: string, split?: Split): (typed: string) => Promise<string> {
  if (!split) return async (typed) => typed;
  const opened = asText(order[field]);
  const before = split(opened);
  return async (typed) => {
    const current = asText((await currentRecord(() => getOrderById(order.id)))[field]);
    const laid = layRowChanges(split(typed), before, split(current), (one) => one);
    return current === opened ? typed : laid.join(',');
  };
}
