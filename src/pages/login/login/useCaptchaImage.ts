/*
 * Loads the captcha picture for the employee login and hands image, key and loading flag to the
 * page as refs. A load that is no longer the latest changes none of them, and a failed one leaves
 * an empty image.
 */
import { ref } from 'vue';
import { useLatest } from '@/composables/useLatest';
import { writeLog } from '@/platform/log';
import { requestClient } from '@/utils/request';
import { requestSigner } from '@/utils/signer';

/** The picture with characters that the employee login asks for. Its key always belongs to the picture on show. */
export function useCaptchaImage() {
  /** An image address; empty when there is none. */
  const captchaImage = ref('');
  const captchaKey = ref<number | ''>('');
  const captchaLoading = ref(false);
  const latest = useLatest();

  async function loadCaptchaImage(): Promise<void> {
    const isLatest = latest.begin();
    captchaLoading.value = true;
    // The key is part of the signed path, so it must be fixed before the signature is made.
    const key = Date.now();
    const url = `/sys/randomImage/${key}`;
    const header = { 'X-Sign': requestSigner.getSign(url, {}), 'X-TIMESTAMP': requestSigner.getDateTimeToString() };
    let image = '';
    try {
      image = imageAddress(imageText(await requestClient.request<string>({ url, header, loading: false })));
    } catch (error) {
      writeLog('warn', __here__, 'captcha load failed:', error);
    }
    if (!isLatest()) return;
    captchaLoading.value = false;
    captchaImage.value = image;
    // A failed load keeps the former key, so watchers of the key don't run.
    if (image) captchaKey.value = key;
  }

  return { captchaImage, captchaKey, captchaLoading, loadCaptchaImage };
}

function imageText(reply: { result?: string } | string): string {
  if (typeof reply === 'string') return reply;
  if (reply.result) return reply.result;
  writeLog('warn', __here__, 'captcha response format unexpected:', reply);
  return '';
}

/**
 * Bare base64 gets a PNG prefix; data addresses and empty text pass unchanged.
 */
function imageAddress(text: string): string {
  return !text || text.startsWith('data:image/') ? text : `data:image/png;base64,${text}`;
}
