/** What follows the choice of a refund way: the numbers under it, and the upstream's way. */
import { watch } from 'vue';
import { refundWayWord } from '@/api/product-rules';
import { keepWayNumbers, type Place } from '@/components/product/way-numbers';
import type { ProductDraft } from '../save/draft';

export const wayUnits = {
  refundCalWay: { amounts: ['discount', 'peerDiscount', 'agentDiscount', 'terminalDiscount'], roles: 'roleDiscounts' },
  inRefundCalWay: { amounts: ['inDiscount', 'managerInDiscount', 'profitDiscount'], roles: 'roleProfits' },
} as const;
export type WayKey = keyof typeof wayUnits;
export const wayKeys = Object.keys(wayUnits) as WayKey[];

const amountPlaces = ({ form }: ProductDraft, key: WayKey) => wayUnits[key].amounts.map((field): Place => [form, field]);
const rolePlaces = (draft: ProductDraft, key: WayKey) => (draft[wayUnits[key].roles] ?? []).map((entry): Place => [entry, 'discount']);

/** Of a stored product: its numbers say something else than they did. */
const hasNewMeaning = ({ form, before }: ProductDraft, key: WayKey): boolean =>
  before !== undefined && refundWayWord(form[key]) !== refundWayWord(before.form[key]);

/** Roles' numbers that did not load, and would stay under a way for which they were not meant. */
export const missingRoles = (draft: ProductDraft) =>
  wayKeys.filter((key) => hasNewMeaning(draft, key) && !draft[wayUnits[key].roles]).map((key) => wayUnits[key].roles);

export function useRefundWays(draft: ProductDraft) {
  const numbers = { refundCalWay: keepWayNumbers(), inRefundCalWay: keepWayNumbers() };
  /** The upstream is taken to pay the way that the business pays, until its own way is chosen. */
  let upstreamFollows = true;

  /** At once: a save may come with the next tap. */
  function onChange(key: WayKey, then: () => void): void {
    watch(
      [() => draft.form, () => draft.form[key]] as const,
      ([form, way], [formBefore, wayBefore]) => {
        if (form !== formBefore) upstreamFollows = form.inRefundCalWay === form.refundCalWay;
        else {
          numbers[key].move([...amountPlaces(draft, key), ...rolePlaces(draft, key)], wayBefore, way);
          then();
        }
      },
      { flush: 'sync' },
    );
  }
  onChange('refundCalWay', () => {
    if (upstreamFollows) draft.form.inRefundCalWay = draft.form.refundCalWay;
  });
  onChange('inRefundCalWay', () => {
    upstreamFollows = draft.form.inRefundCalWay === draft.form.refundCalWay;
  });

  return {
    numbers,
    /** The roles' numbers have come: those of the stored way, whatever has been chosen since. */
    takeRoles(key: WayKey): void {
      if (hasNewMeaning(draft, key)) numbers[key].move(rolePlaces(draft, key), draft.before!.form[key], draft.form[key]);
    },
  };
}
