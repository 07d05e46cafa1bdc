import { ref } from 'vue';
import { writeLog } from '@/platform/log';
import { requestClient } from '@/utils/request';
import { requestSigner } from '@/utils/signer';

/** The picture with characters that the employee login asks for. Its key always belongs to the picture on show. */
export function useCaptchaImage() {
  /** An image address; empty when there is none. */
  const captchaImage = ref('');
  const captchaKey = ref<number | ''>('');

  async function loadCaptchaImage(): Promise<void> {
    const key = Date.now();
    const url = `/sys/randomImage/${key}`;
    const header = { 'X-Sign': requestSigner.getSign(url, {}), 'X-TIMESTAMP': requestSigner.getDateTimeToString() };
    try {
      const reply = await requestClient.request<string>({ url, header, loading: false });
      captchaKey.value = key;
      captchaImage.value = imageAddress(imageText(reply));
    } catch (error) {
      captchaImage.value = '';
      writeLog('warn', __here__, 'captcha load failed:', error);
    }
  }

  return { captchaImage, captchaKey, loadCaptchaImage };
}

function imageText(reply: { result?: string } | string): string {
  if (typeof reply === 'string') return reply;
  if (reply.result) return reply.result;
  writeLog('warn', __here__, 'captcha response format unexpected:', reply);
  return '';
}

function imageAddress(text: string): string {
  return !text || text.startsWith('data:image/') ? text : `data:image/png;base64,${text}`;
}
