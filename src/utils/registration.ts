import { writeClipboard } from '@/platform/clipboard';
import { toast } from '@/platform/notices';
import { settings } from '@/settings';

export const registrationNumber = settings.registrationNumber;

export async function copyRegistrationNumber(): Promise<void> {
  try {
    await writeClipboard(registrationNumber);
    toast('备案号已复制');
  } catch {
    // Nothing was copied and nothing is claimed.
  }
}
