/**
 * Changes of records, each with a line in the record's change log:
 *
 *   const { change, writeDown, logOf } = newChangeLog<Order>({ labelOf, read, pastOf })
 *   change(c.var, orders, { price: 12 }, '批量修改');
 */
import type { DemoEnv } from './area.ts';
import { moment, newId, seeded, type DataSet } from './store.ts';

export type LogEvent = 'CREATE' | 'UPDATE' | 'DELETE' | 'IMPORT' | 'IMPORT_OVERRIDE' | 'COPY' | 'RESTORE' | 'CONVERT' | 'SETTLE';

export interface LogEntry {
  id: string;
  eventType: LogEvent;
  gmtCreate: string;
  operatorName: string;
  functionName: string;
  sourceType: string;
  /** JSON. */
  changedFields: string;
}

export interface FieldChange {
  field_label: string;
  before: unknown;
  after: unknown;
  before_text?: string | null;
  after_text?: string;
}

/** Whose doing it is, and in which data. */
export type Asker = Pick<DemoEnv['Variables'], 'data' | 'user'>;

export const logEntry = (
  eventType: LogEvent,
  functionName: string,
  changes: Record<string, FieldChange> = {},
  { time = moment(), by = '周岚', sourceType = 'ADMIN' } = {},
): LogEntry => ({
  id: newId(),
  eventType,
  gmtCreate: time,
  operatorName: by,
  functionName,
  sourceType,
  changedFields: Object.keys(changes).length > 0 ? JSON.stringify(changes) : '',
});

interface Trail {
  /** Newest first. What happened before anybody looked or changed anything is only told to who asks. */
  past: () => LogEntry[];
  /** Oldest first. */
  entries: LogEntry[];
}

const births = new Set<LogEvent>(['CREATE', 'IMPORT', 'COPY']);

interface Subject<Item> {
  labelOf: (field: string) => string;
  /** What people read for a value. */
  read: (data: DataSet, field: string, value: unknown) => string;
  pastOf: (data: DataSet, item: Item) => LogEntry[];
  /** Raw values beside what people read. */
  withCodes?: boolean;
  /** The way by which it came, the back office unless told. */
  sourceOf?: (event: LogEvent) => string | undefined;
  /** Follows every change. */
  changed?: (item: Item) => void;
}

export function newChangeLog<Item extends { id: string | number }>({ labelOf, read, pastOf, withCodes, sourceOf, changed }: Subject<Item>) {
  const trails = seeded(() => new Map<Item['id'], Trail>());

  function trailOf(data: DataSet, item: Item): Trail {
    const known = trails(data).get(item.id);
    if (known) return known;
    const before = { ...item };
    let told: LogEntry[] | undefined;
    const trail: Trail = { past: () => (told ??= pastOf(data, before)), entries: [] };
    trails(data).set(item.id, trail);
    return trail;
  }

  /** Writes down what happened to a record, or to what hangs on it. */
  function writeDown({ data, user }: Asker, item: Item, event: LogEvent, where: string, changes: Record<string, FieldChange> = {}): void {
    const trail = trailOf(data, item);
    if (births.has(event)) trail.past = () => [];
    trail.entries.push(logEntry(event, where, changes, { by: user.realname, sourceType: sourceOf?.(event) }));
  }

  return {
    writeDown,
    /** Newest first. */
    logOf(data: DataSet, item: Item): LogEntry[] {
      const { past, entries } = trailOf(data, item);
      return [...entries].reverse().concat(past());
    },
    /** Gives records new values. Nothing is written down for those that had them already. */
    change(asker: Asker, items: readonly Item[], values: Partial<Item>, where: string): void {
      for (const item of items) {
        const changes = Object.entries(values)
          .map(([name, after]) => {
            const before = item[name as keyof Item];
            return { name, before, after, texts: [read(asker.data, name, before), read(asker.data, name, after)] as const };
          })
          .filter(({ texts: [before, after] }) => before !== after)
          .map(({ name, before, after, texts }): [string, FieldChange] => [
            name,
            withCodes
              ? { field_label: labelOf(name), before: before === '' ? null : before, after, before_text: texts[0] || null, after_text: texts[1] }
              : { field_label: labelOf(name), before: texts[0] || null, after: texts[1] || null },
          ]);
        // The past is told by what the record was.
        if (changes.length > 0) writeDown(asker, item, 'UPDATE', where, Object.fromEntries(changes));
        Object.assign(item, values);
        if (changes.length > 0) changed?.(item);
      }
    },
  };
}
