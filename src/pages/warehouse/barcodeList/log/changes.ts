/** What an entry of the change log changed, field by field. */
import type { AuditLogEntry } from '@/components/ChangeLogDialog.vue';
import { formatText } from '@/utils/format';

interface FieldChange {
  readonly field: string;
  readonly label: string;
  readonly beforeText: string;
  readonly afterText: string;
}

/**
 * A text that is not JSON gives undefined instead of throwing, so one broken entry does not stop
 * the log from showing.
 */
function parsed(value: AuditLogEntry['changedFields']): unknown {
  if (typeof value !== 'string') return value;
  try {
    return JSON.parse(value);
  } catch {
    return undefined;
  }
}

export function fieldChanges(changedFields: AuditLogEntry['changedFields']): FieldChange[] {
  const fields = parsed(changedFields);
  // Valid JSON can still be a bare value: "7" parses to a number and yields no lines, as null
  // does.
  if (!fields || typeof fields !== 'object') return [];
  // A field whose change is null keeps its line, labelled with its key.
  return Object.entries(fields as Record<string, { field_label?: string; before_text?: unknown; after_text?: unknown } | null>).map(
    ([field, change]) => ({
      field,
      label: change?.field_label || field,
      beforeText: formatText(change?.before_text),
      afterText: formatText(change?.after_text),
    }),
  );
}
