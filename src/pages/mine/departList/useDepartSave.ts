import { saveDepart, type SysDepart } from '@/api/departments';
import type { ResponseEnvelope } from '@/utils/request';

/** Saves a department and remembers what is to be shown of it when its dialog closes. */
export function useDepartSave() {
  let written: Partial<SysDepart> | undefined;
  return {
    async save(body: Partial<SysDepart>): Promise<ResponseEnvelope> {
      const before = written;
      // Without a reply it may be saved or not: the list has to be asked.
      written = {};
      const reply = await saveDepart(body);
      written = reply.success ? body : before;
      return reply;
    },
    /** Absent: nothing has changed. */
    written: () => written,
  };
}
