/** Finds the orders of parcels: what has come is signed for, and a task does many, a step further with each look at it. */
import type { BatchMatchProgress } from '../../src/api/warehouse.ts';
import { idList, needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { id, takes } from '../forms.ts';
import { ordersIn } from '../orders/orders.ts';
import { orderedNumber, setArrivals } from '../orders/waybills.ts';
import { moment, newId, seeded, type DataSet } from '../store.ts';
import { findParcels } from './list.ts';
import { boxesOf, comeUnder, findParcel, type Parcel } from './parcels.ts';

/** What orders say of their parcels follows from those that stand: these have come, changed or gone. */
export function countArrivals(asker: Asker, some: readonly Parcel[]): void {
  const { data } = asker;
  for (const number of new Set(boxesOf(data, some).flatMap(({ barcode }) => orderedNumber(data, barcode) ?? []))) {
    const come = comeUnder(data, number).filter(({ matchTime, barcode }) => matchTime && orderedNumber(data, barcode) === number);
    for (const order of ordersIn(data, number)) setArrivals(asker, order, number, come.length, come.some(({ isProblem }) => isProblem));
  }
}

/** Tells whether the parcel belongs to orders. */
export function matchParcel(asker: Asker, parcel: Parcel): boolean {
  if (!orderedNumber(asker.data, parcel.barcode)) return false;
  parcel.matchTime ||= moment();
  countArrivals(asker, [parcel]);
  return true;
}

interface Task {
  readonly parcels: readonly Parcel[];
  readonly progress: BatchMatchProgress & { processedCount: number; matchedCount: number };
}
const tasks = seeded(() => new Map<string, Task>());

/** Half of what is left, so that each question has news. */
function advance(asker: Asker, { parcels, progress }: Task): void {
  const next = progress.processedCount + Math.ceil((parcels.length - progress.processedCount) / 2);
  for (const parcel of parcels.slice(progress.processedCount, next)) if (matchParcel(asker, parcel)) progress.matchedCount++;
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
