import { asText } from './records';

const kept = new WeakMap<object, Map<string, unknown>>();

/**
 * For a value that was filled in for something else, like a discount for its product: another source begins with a value
 * of its own, and the source put back brings back what there was, as long as the form is open.
 *
 *   changed: (form, before) => followSource(form, 'shippingAddressId', before, form.userId, ''),
 */
export function followSource<Form extends object>(form: Form, field: keyof Form & string, from: unknown, to: unknown, start: unknown): void {
  const values = form as Record<string, unknown>;
  const [left, entered] = [`${field} ${asText(from)}`, `${field} ${asText(to)}`];
  if (left === entered) return;
  const former = kept.get(form) ?? new Map<string, unknown>();
  kept.set(form, former.set(left, values[field]));
  values[field] = former.has(entered) ? former.get(entered) : start;
}
