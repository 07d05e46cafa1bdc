import { hasPermission } from '@/utils/permissions';

/** Something that a card offers for its record; `shown` says for which records. */
export interface RecordAction<Context, Row> {
  readonly label: string | ((row: Row) => string);
  readonly permission?: string;
  readonly danger?: boolean;
  readonly shown?: (row: Row) => boolean;
  readonly run: (context: Context, row: Row) => unknown;
}

export const actionsFor = <Context, Row>(actions: readonly RecordAction<Context, Row>[], row: Row) =>
  actions
    .filter(({ permission, shown }) => hasPermission(permission) && (shown?.(row) ?? true))
    .map((action) => ({ ...action, label: typeof action.label === 'string' ? action.label : action.label(row) }));
