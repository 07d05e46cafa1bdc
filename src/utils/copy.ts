import { writeClipboard } from '@/platform/clipboard';
import { toast } from '@/platform/notices';

/** Copies a text and says so; says nothing when nothing was copied. */
export async function copyText(text: string, done = '已复制', icon: 'success' | 'none' = 'success'): Promise<void> {
  if (!text) return;
  try {
    await writeClipboard(text);
    toast(done, { icon });
  } catch {
    // The clipboard told why, or the user chose not to copy.
  }
}
