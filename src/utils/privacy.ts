/** Consent to the privacy guide, and the privacy authorisation that some platforms ask for. */
import { guardSystemCalls, type GuardedCall } from '@/platform/guard';
import { toast } from '@/platform/notices';
import { nativeShell } from '@/platform/shell';
import { readStorage, removeStorage, writeStorage } from '@/platform/storage';

const consentKey = 'QUENTA_ADMIN_PRIVACY_ACCEPTED';
const privacyConsentVersion = '2.0';

export function hasAcceptedPrivacy(): boolean {
  return [privacyConsentVersion, `v${privacyConsentVersion}`].includes(readStorage(consentKey));
}

export function setPrivacyAccepted(accepted: boolean): void {
  if (accepted) writeStorage(consentKey, privacyConsentVersion);
  else removeStorage(consentKey);
}

/** Resolves where the platform asks for no authorisation, or when the user agrees; rejects when refused. */
async function requirePrivacyAuthorization(): Promise<void> {
  await nativeShell()?.requirePrivacyAuthorize?.();
}

const privacyErrorKeywords = ['privacy agreement', 'api scope is not declared', 'privacy'];

/** The text for a system call that failed: what the user can do about it, else the given text. */
function privacyAwareErrorText(error: unknown, fallback = '操作失败'): string {
  const text = (typeof error === 'string' ? error : describe(error)).toLowerCase();
  return privacyErrorKeywords.some((word) => text.includes(word)) ? '请先同意隐私保护指引后再操作' : fallback;
}

function describe(error: unknown): string {
  return error instanceof Error ? error.message : (JSON.stringify(error) ?? '');
}

const refusedTexts: Record<GuardedCall, string> = {
  clipboard: '复制失败',
  images: '选择图片失败',
  file: '选择文件失败',
};

/** From now on these system calls ask for the authorisation first and tell the user when it is refused. */
export function installPrivacyGuard(): void {
  guardSystemCalls(async (call) => {
    try {
      await requirePrivacyAuthorization();
    } catch (error) {
      toast(privacyAwareErrorText(error, refusedTexts[call]));
      throw error;
    }
  });
}
