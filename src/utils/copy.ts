import { writeClipboard } from '@/platform/clipboard';
import { toast } from '@/platform/notices';

/** Copies a text and says so; says nothing when nothing was copied. `shown` is what may stand on the screen of a text with a secret. */
export async function copyText(text: string, done = '已复制', icon: 'success' | 'none' = 'success', shown = text): Promise<void> {
  if (!text) return;
  try {
    await writeClipboard(text, shown);
    toast(done, { icon });
  } catch {
    // The clipboard told why, or the user chose not to copy.
  }
}
