/** Files that were fetched before, as some installations of the app have noted: by the record's id. */
import { shallowRef } from 'vue';
import type { Id } from '@/api/values';
import { readStorage, writeStorage } from '@/platform/storage';

const key = 'sysExportDownloadedFiles';

function read(): Readonly<Record<string, unknown>> {
  try {
    return (JSON.parse(readStorage(key)) as Record<string, unknown> | null) ?? {};
  } catch {
    return {};
  }
}

export function useDownloadedFiles() {
  const files = shallowRef(read());
  return {
    has: (id: Id): boolean => String(id) in files.value,
    refresh: () => void (files.value = read()),
    forget(id: Id): void {
      if (!(String(id) in files.value)) return;
      const { [String(id)]: _, ...others } = files.value;
      files.value = others;
      writeStorage(key, JSON.stringify(others));
    },
  };
}
