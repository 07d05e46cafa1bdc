/**
 * Fields of an order that join several things with ",", like its pictures: each of them is changed by itself, so that what
 * somebody else has added meanwhile stays.
 */
import { getOrderById, type Order } from '@/api/order';
import { orderImageKinds } from '@/api/order-rules';
import { currentRecord, layRowChanges } from '@/utils/current-record';
import { toImageList } from '@/utils/files/image-list';
import { parsePasted } from '@/utils/pasted';
import { asText } from '@/utils/records';

type Split = (text: string) => readonly string[];

const pasted: Split = (text) => parsePasted(text).list;
const pictures: Split = (text) => toImageList(text).map(({ url = '' }) => url);

const splits = new Map<string, Split>([
  ['trafficOrderNo', pasted],
  ['labelIds', pasted],
  ...orderImageKinds.flatMap(({ fields }) => fields.map((field): [string, Split] => [field, pictures])),
]);

/** For one edit of a field: gives what is typed as it is to be saved over the order as it stands by now. */
function layOver(opened: Order, field: string): (typed: string, current: Order) => string {
  const [split, text] = [splits.get(field), asText(opened[field])];
  if (!split) return (typed) => typed;
  const before = split(text);
  return (typed, current) => {
    const now = asText(current[field]);
    const laid = layRowChanges(split(typed), before, split(now), (one) => one);
    return now === text ? typed : laid.join(',');
  };
}

/** The same, where the order has to be asked for. */
export function fieldEdit(opened: Order, field: string): (typed: string) => Promise<string> {
  const lay = layOver(opened, field);
  return async (typed) => (splits.has(field) ? lay(typed, await currentRecord(() => getOrderById(opened.id))) : typed);
}

/** For all such fields of an order that is edited as a whole. */
export function orderEdit(opened: Order): (changes: Record<string, unknown>, current: Order) => Record<string, unknown> {
  const edits = new Map([...splits.keys()].map((field) => [field, layOver(opened, field)]));
  return (changes, current) =>
    Object.fromEntries(Object.entries(changes).map(([field, typed]) => [field, edits.get(field)?.(asText(typed), current) ?? typed]));
}
