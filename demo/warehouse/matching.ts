/** Matches parcels to orders, as a task that goes on from question to question. */
import type { BatchMatchProgress } from '../../src/api/warehouse.ts';
import { idList, needs, newArea, ok, refuse, text } from '../area.ts';
import { id, idNumber, maybe, takes } from '../forms.ts';
import { ordersIn } from '../orders/waybills.ts';
import { moment, newId, seeded, type DataSet } from '../store.ts';
import { findParcels } from './list.ts';
import { findParcel, type Parcel } from './parcels.ts';

interface Task {
  readonly parcels: readonly Parcel[];
  readonly progress: BatchMatchProgress & { processedCount: number; matchedCount: number };
}
const tasks = seeded(() => new Map<string, Task>());

/** Half of what is left, so that each question has news. */
function advance(data: DataSet, { parcels, progress }: Task): void {
  const next = progress.processedCount + Math.ceil((parcels.length - progress.processedCount) / 2);
  for (const parcel of parcels.slice(progress.processedCount, next)) {
    // One parcel of several belongs to the orders of its parent.
    if (ordersIn(data, parcel.barcode.replace(/([-_/]\d+)+$/, '')).length === 0) continue;
    parcel.matchTime = moment();
    progress.matchedCount++;
  }
  progress.processedCount = next;
  if (next === parcels.length) progress.status = 1;
}

const root = '/quenta/warehouse/barcode/batchMatch';

export const parcelMatchArea = newArea()
  .post(root, needs('warehouseBarcode:batchMatch'), takes({ groupId: maybe(idNumber) }), (c) => {
    const { data, params } = c.var;
    const { ids, includeMatched, ...query } = params;
    const found = ids ? idList(ids).flatMap((one) => findParcel(data, one) ?? []) : findParcels(data, query);
    const wanted = found.filter(({ matchTime }) => includeMatched || !matchTime);
    const taskId = newId();
    const progress = { taskId, status: wanted.length > 0 ? 0 : 1, pendingCount: wanted.length, processedCount: 0, matchedCount: 0 };
    tasks(data).set(taskId, { parcels: wanted, progress });
    return ok(progress);
  })
  .get(`${root}/result`, takes({ taskId: id }), (c) => {
    const task = tasks(c.var.data).get(text(c.var.params.taskId));
    if (!task) return refuse('匹配任务不存在');
    if (task.progress.status === 0) advance(c.var.data, task);
    return ok(task.progress);
  });
