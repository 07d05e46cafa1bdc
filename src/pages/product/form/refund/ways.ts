/** What follows the choice of a refund way: the numbers under it, and the upstream's way. */
import { watch } from 'vue';
import { refundUnit } from '@/api/order-refund';
import { keepWayNumbers, type Place } from '@/components/product/way-numbers';
import { hasPermission } from '@/utils/permissions';
import { column } from '../card';
import type { ProductDraft } from '../save/draft';

export const wayUnits = {
  refundCalWay: { amounts: ['discount', 'peerDiscount', 'agentDiscount', 'terminalDiscount'], roles: 'roleDiscounts' },
  inRefundCalWay: { amounts: ['inDiscount', 'managerInDiscount', 'profitDiscount'], roles: 'roleProfits' },
} as const;
export type WayKey = keyof typeof wayUnits;
export const wayKeys = Object.keys(wayUnits) as WayKey[];

const amountPlaces = ({ form }: ProductDraft, key: WayKey) => wayUnits[key].amounts.map((field): Place => [form, field]);
const rolePlaces = (draft: ProductDraft, key: WayKey) => (draft[wayUnits[key].roles] ?? []).map((entry): Place => [entry, 'discount']);

/** With which way the numbers on the server go; a new product has none there. */
const storedWay = ({ form, before }: ProductDraft, key: WayKey) => (before?.form ?? form)[key];

/** Roles' numbers that did not load, and would stay under a way for which they were not meant. */
export const missingRoles = (draft: ProductDraft) =>
  wayKeys
    .filter((key) => !draft[wayUnits[key].roles] && refundUnit(draft.form[key]) !== refundUnit(storedWay(draft, key)))
    .map((key) => wayUnits[key].roles);

export function useRefundWays(draft: ProductDraft) {
  const numbers = { refundCalWay: keepWayNumbers(), inRefundCalWay: keepWayNumbers() };
  /** The upstream is taken to pay the way that the business pays, until its own way is chosen. Where its numbers can't be seen they stay, and so does it. */
  let upstreamFollows: boolean | undefined;

  /** At once: a save may come with the next tap. */
  function onChange(key: WayKey, then: (wayBefore: string) => void): void {
    watch(
      [() => draft.form, () => draft.form[key]] as const,
      ([form, way], [formBefore, wayBefore]) => {
        // It has loaded.
        if (form !== formBefore) return;
        numbers[key].move([...amountPlaces(draft, key), ...rolePlaces(draft, key)], wayBefore, way);
        then(wayBefore);
      },
      { flush: 'sync' },
    );
  }
  onChange('refundCalWay', (wayBefore) => {
    const { form } = draft;
    upstreamFollows ??= form.inRefundCalWay === wayBefore && (form.id === '' || hasPermission(column('inDiscount')));
    if (upstreamFollows) form.inRefundCalWay = form.refundCalWay;
  });
  onChange('inRefundCalWay', () => {
    upstreamFollows = draft.form.inRefundCalWay === draft.form.refundCalWay;
  });

  return {
    numbers,
    /** The roles' numbers have come: those of the stored way, whatever has been chosen since. */
    takeRoles(key: WayKey): void {
      numbers[key].move(rolePlaces(draft, key), storedWay(draft, key), draft.form[key]);
    },
  };
}
