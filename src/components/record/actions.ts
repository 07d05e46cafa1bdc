import { hasPermission } from '@/utils/permissions';

/** Something that a card offers for its record; `shown` says for which records, `faint` for which it only tells why not. */
export interface RecordAction<Context, Row> {
  readonly label: string | ((row: Row) => string);
  readonly permission?: string;
  readonly danger?: boolean;
  readonly shown?: (row: Row, context: Context) => boolean;
  readonly faint?: (row: Row) => boolean;
  readonly run: (context: Context, row: Row) => unknown;
}

export const actionsFor = <Context, Row>(actions: readonly RecordAction<Context, Row>[], row: Row, context: Context) =>
  actions
    .filter(({ permission, shown }) => hasPermission(permission) && (shown?.(row, context) ?? true))
    .map((action) => ({ ...action, label: typeof action.label === 'string' ? action.label : action.label(row) }));
