/** Finds the orders of parcels: what has come is signed for, and a task does many, a step further with each look at it. */
import type { BatchMatchProgress } from '../../src/api/warehouse.ts';
import { idList, needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { id, takes } from '../forms.ts';
import { orders, ordersByNumber } from '../orders/orders.ts';
import { setArrivals } from '../orders/waybills.ts';
import { groupBy } from '../list.ts';
import { moment, newId, seeded, type DataSet } from '../store.ts';
import { findParcels } from './list.ts';
import { allNumbersOf, boxesOf, findParcel, numbersOf, parcels, type Parcel } from './parcels.ts';

/** What orders say of their parcels follows from those that stand: under these numbers some have come, changed or gone. */
export function countArrivals(asker: Asker, numbers: Iterable<string>): void {
  const { data } = asker;
  const expecting = ordersByNumber(orders(data));
  const matched = boxesOf(data, parcels(data)).filter(({ matchTime }) => matchTime);
  const come = groupBy(matched, ({ barcode }) => numbersOf(barcode).find((number) => expecting.has(number)) ?? '');
  for (const number of new Set(numbers)) {
    const here = come.get(number) ?? [];
    for (const order of expecting.get(number) ?? []) setArrivals(asker, order, number, here.length, here.some(({ isProblem }) => isProblem));
  }
}

/** Tells how many of the parcels belong to orders. */
export function matchParcels(asker: Asker, some: readonly Parcel[]): number {
  const expecting = ordersByNumber(orders(asker.data));
  const found = some.filter(({ barcode }) => numbersOf(barcode).some((number) => expecting.has(number)));
  for (const parcel of found) parcel.matchTime ||= moment();
  countArrivals(asker, allNumbersOf(asker.data, found));
  return found.length;
}

interface Task {
  readonly parcels: readonly Parcel[];
  readonly progress: BatchMatchProgress & { processedCount: number; matchedCount: number };
}
const tasks = seeded(() => new Map<string, Task>());

/** Half of what is left, so that each question has news. */
function advance(asker: Asker, { parcels, progress }: Task): void {
  const next = progress.processedCount + Math.ceil((parcels.length - progress.processedCount) / 2);
  progress.matchedCount += matchParcels(asker, parcels.slice(progress.processedCount, next));
  progress.processedCount = next;
  if (next === parcels.length) progress.status = 1;
}

/** Chosen records, or those that a query finds; whether they are matched already is told by `includeMatched`. */
function scopeOf(data: DataSet, { ids, includeMatched, ...query }: Params): { matched: Parcel[]; open: Parcel[]; wanted: Parcel[] } {
  const found = ids ? idList(ids).flatMap((one) => findParcel(data, one) ?? []) : findParcels(data, { ...query, matchStatus: undefined });
  const alive = found.filter(({ deleteTime }) => !deleteTime);
  const open = alive.filter(({ matchTime }) => !matchTime);
  return { matched: alive.filter(({ matchTime }) => matchTime), open, wanted: includeMatched ? alive : open };
}

const root = '/quenta/warehouse/barcode/batchMatch';

export const parcelMatchArea = newArea()
  .post(`${root}/preview`, needs('warehouseBarcode:batchMatch'), (c) => {
    const { matched, open, wanted } = scopeOf(c.var.data, c.var.params);
    return ok({ unmatchedCount: open.length, matchedCount: matched.length, expectedCount: wanted.length });
  })
  .post(root, needs('warehouseBarcode:batchMatch'), (c) => {
    const { wanted } = scopeOf(c.var.data, c.var.params);
    const taskId = newId();
    const progress = { taskId, status: wanted.length > 0 ? 0 : 1, pendingCount: wanted.length, processedCount: 0, matchedCount: 0 };
    tasks(c.var.data).set(taskId, { parcels: wanted, progress });
    return ok({ ...progress });
  })
  .get(`${root}/result`, takes({ taskId: id }), (c) => {
    const task = tasks(c.var.data).get(text(c.var.params.taskId));
    if (!task) return refuse('匹配任务不存在');
    if (task.progress.status === 0) advance(c.var, task);
    return ok({ ...task.progress, unmatchedCount: task.progress.processedCount - task.progress.matchedCount });
  });
