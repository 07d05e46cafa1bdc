/** Pushes of the selected orders to their upstream channels. */
import { batchEntry, forOrders } from '../batch/actions';
import { openBatchPush } from './open';
import { upperPushes } from './push';

export const pushEntries = upperPushes.map((push) =>
  batchEntry(push.label, push.permission, (permission) => forOrders(permission, (tab, { ids }) => openBatchPush(tab, push, ids, permission))),
);
