import { asText } from '@/utils/records';

/**
 * Keeps what was filled in for something else, like a discount for its product: another source begins with values of its
 * own, and the source put back brings back what there was.
 *
 *   const follow = keepBySource(() => draft.form);
 *   follow('shippingAddressId', customerBefore, customerNow, '');
 */
export function keepBySource<Form extends object>(form: () => Form) {
  const kept = new Map<string, unknown>();
  return function follow(field: keyof Form & string, from: unknown, to: unknown, start: unknown): void {
    const values = form() as Record<string, unknown>;
    const [left, entered] = [`${field} ${asText(from)}`, `${field} ${asText(to)}`];
    if (left === entered) return;
    kept.set(left, values[field]);
    values[field] = kept.has(entered) ? kept.get(entered) : start;
  };
}
