/** Where the goods of many parcels are edited at once. */
import type { BatchAction } from '../batch';

export const editGoodsOfSelected: readonly BatchAction[] = [];
