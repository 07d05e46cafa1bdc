/** Finding deleted orders, taking them back, and deleting them for good. */
import { idList, needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import { idsArray, idsText, number, oneOf, takes } from '../forms.ts';
import { pageOf, selectFrom } from '../list.ts';
import { claimParcels } from '../settlement/claims.ts';
import type { DataSet } from '../store.ts';
import { countArrivals } from '../warehouse/matching.ts';
import type { DeletedOrder } from './deleted.ts';
import { selectOrders, unknownFilter } from './filters.ts';
import { writeDown } from './log.ts';
import { deletedOrders, noOrder, numberTaken, purgeOrders, restoreOrders, takenNumber } from './orders.ts';
import { toRecords } from './record.ts';

/** Sort keys look like pieces of a statement; they are names from this list and nothing else. */
const sortings: Record<string, Params> = {
  '': { column: 'deleteTime', order: 'desc' },
  'a.delete_time desc': { column: 'deleteTime', order: 'desc' },
  'a.delete_time asc': { column: 'deleteTime', order: 'asc' },
  'a.gmt_create desc': { column: 'gmtCreate', order: 'desc' },
  'a.gmt_create asc': { column: 'gmtCreate', order: 'asc' },
};

/** As `selectOrders`, by what only deleted orders have besides. */
export function selectDeletedOrders(data: DataSet, params: Params): DeletedOrder[] | { unknown: string } {
  // These four concern deletion and are taken out here, so that `selectOrders` gets only filters
  // that fit any order.
  const { orderBy, whoDelete, deleteTime_begin, deleteTime_end, ...others } = params;
  // `hasOwn` accepts only the keys written above; a plain lookup would also find inherited names
  // such as "constructor".
  if (!Object.hasOwn(sortings, text(orderBy))) return { unknown: `orderBy ${text(orderBy)}` };
  // With the bin as its third argument it chooses among deleted orders, which the cast below
  // relies on.
  const found = selectOrders(data, others, deletedOrders(data));
  if ('unknown' in found) return found;
  // A second pass, for who deleted, when, and the sorting. An empty key sorts by the latest
  // deletion first.
  return selectFrom(found as DeletedOrder[], { whoDelete, deleteTime_begin, deleteTime_end, ...sortings[text(orderBy)] });
}

const root = '/quenta/qntOrder';
/**
 * Opens the list and allows restoring; deleting for good needs a right of its own.
 */
export const mayOpenBin = '/quenta/QntOrderRecycle';

/**
 * All or nothing: one id that isn't in the bin gives undefined. Repeated ids count once. Unlike
 * `findOrders`, no ids at all give an empty list. The result holds the bin's own objects, in the
 * bin's order.
 */
function findDeleted(data: DataSet, ids: unknown): DeletedOrder[] | undefined {
  const wanted = new Set(idList(ids));
  const found = deletedOrders(data).filter((order) => wanted.has(order.id));
  return found.length === wanted.size ? found : undefined;
}

export const recycledOrders = newArea()
  .post(`${root}/listDel`, needs(mayOpenBin), takes({ hasDelete: oneOf(1), pageNo: number, pageSize: number }), (c) => {
    const { data, params } = c.var;
    const { pageNo, pageSize } = params;
    // `hasDelete` has done its work in the form check and is blanked before the rest is used as
    // filters.
    const found = selectDeletedOrders(data, { ...params, hasDelete: undefined });
    if ('unknown' in found) return unknownFilter(found);
    // Cut to the page first, so that only the orders shown are joined into records.
    const page = pageOf(found, { pageNo, pageSize });
    const records = toRecords(data, page.records).map((record) => ({ ...record, whoDelete_dictText: record.whoDelete === 1 ? '用户' : '后台' }));
    return ok({ ...page, records });
  })
  .post(`${root}/recover`, needs(mayOpenBin), (c) => {
    // The body itself is the list of ids, so it is checked here and not as a named field.
    if (!idsArray.fits(c.var.body)) return refuse(`请求体应为${idsArray.name}`);
    const found = findDeleted(c.var.data, c.var.body);
    if (!found) return noOrder();
    // Asked before anything moves, so a refusal leaves the bin as it was. It also finds two
    // deleted orders that share a number with each other.
    const taken = takenNumber(c.var.data, found);
    if (taken) return numberTaken(taken);
    const restored = restoreOrders(c.var.data, found);
    for (const order of restored) writeDown(c.var, order, 'RESTORE', '回收站');
    // Parcels have come and gone meanwhile.
    const numbers = restored.flatMap(({ trafficOrderNo }) => idList(trafficOrderNo));
    countArrivals(c.var, numbers);
    claimParcels(c.var.data, numbers);
    return ok(null, `已恢复 ${found.length} 条订单`);
  })
  .delete(`${root}/removeBatch`, needs('order:removeOrder'), takes({ ids: idsText }), (c) => {
    const found = findDeleted(c.var.data, c.var.params.ids);
    if (!found) return noOrder();
    // Compares by identity, which works because `findDeleted` returns the bin's own objects.
    purgeOrders(c.var.data, (order) => found.includes(order));
    return ok(null, `已彻底删除 ${found.length} 条订单`);
  });
