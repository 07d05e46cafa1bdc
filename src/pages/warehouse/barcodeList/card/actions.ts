/** What a card offers for its record. */
import type { WarehouseRecord } from '@/api/warehouse';
import type { RecordAction } from '@/components/record/actions';
import type { BarcodeList } from '../context';
import { convertOne } from '../convert/entries';
import { logsOfOne } from '../log/entries';
import { matchOne } from '../match/entries';
import { copyNumber, deleteOne, modifyOne, renumberOne, showOrders } from '../record/entries';

/**
 * An action whose shown and run also get the list, so the same object can serve any card.
 */
export type CardAction = RecordAction<BarcodeList, WarehouseRecord>;

/**
 * The order is the order on the card. The spread groups come from their own features, and their
 * shown functions decide per record.
 */
export const cardActions: readonly CardAction[] = [
  modifyOne,
  showOrders,
  ...matchOne,
  renumberOne,
  copyNumber,
  ...convertOne,
  ...logsOfOne,
  deleteOne,
];
