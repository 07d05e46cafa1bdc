/** What can be done with the selected records, at the foot of the list. */
import type { DockEntry } from '@/components/batch/ListDock.vue';
import type { BarcodeList } from './context';
import { convertSelected } from './convert/entries';
import { editGoodsOfSelected } from './goods/entries';
import { matchSelected } from './match/entries';
import { deleteSelected, moveSelected } from './record/entries';

/**
 * Label, permission and danger go to the dock as they are; the rest is worked out for the page by
 * batchDock.
 */
export interface BatchAction extends Pick<DockEntry, 'label' | 'permission' | 'danger'> {
  /**
   * Left out, the action is shown on any page.
   */
  readonly shown?: (page: BarcodeList) => boolean;
  /** Says how many are selected. */
  readonly counted?: boolean;
  /**
   * Gets the page when tapped, so the action reads the selection of that moment.
   */
  readonly run: (page: BarcodeList) => unknown;
}

/**
 * The order here is the order at the foot of the list, with deletion at the end.
 */
const batchActions: readonly BatchAction[] = [...matchSelected, ...editGoodsOfSelected, moveSelected, ...convertSelected, deleteSelected];

/**
 * Reads reactive values, so call it inside a computed or a template to keep the dock in step. With
 * nothing selected the entries stay but turn faint, and a dangerous one loses its warning look.
 */
export function batchDock(page: BarcodeList): DockEntry[] {
  const count = page.selection.ids.value.length;
  return batchActions
    .filter(({ shown }) => shown?.(page) ?? true)
    .map(({ label, permission, danger, counted, run }) => ({
      label,
      permission,
      danger: danger && count > 0,
      count: counted ? count : undefined,
      faint: count === 0,
      run: () => run(page),
    }));
}
