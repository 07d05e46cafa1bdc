import { onScopeDispose, ref } from 'vue';
import { toast } from '@/platform/notices';
import { closeScanWindow, openSingleScan } from '@/utils/app-scanner';
import { preloadWaybillSounds } from '@/utils/scan/scan-feedback';

interface LabelRead {
  readonly code: string;
  /** Local picture of the label, or an empty text. */
  readonly photoPath: string;
  /** Its address once it is uploaded, or an empty text; never rejects. */
  readonly photoUrl: Promise<string>;
}

interface Options {
  /** Told when the barcode held nothing. */
  readonly emptyText: string;
}

/**
 * Reads one label with the camera. What follows when there is none is the page's matter:
 *
 *   const camera = useCameraScan({ emptyText: '未识别到物流单号' });
 *   const read = await camera.scan();
 *   if (typeof read === 'object') take(read.code, read.photoPath);
 *   else if (read !== 'busy') leave();
 *
 * An empty barcode and a failure have been told by then. "busy": a scan was open already, or the page is gone.
 */
export function useCameraScan({ emptyText }: Options) {
  const scanning = ref(false);
  let gone = false;
  onScopeDispose(() => {
    gone = true;
    if (scanning.value) closeScanWindow();
  });

  async function scan(): Promise<LabelRead | 'cancelled' | 'empty' | 'failed' | 'busy'> {
    if (scanning.value) return 'busy';
    preloadWaybillSounds();
    scanning.value = true;
    try {
      const result = await openSingleScan();
      if (gone) return 'busy';
      if (result.cancelled) return 'cancelled';
      if (result.code) return result;
      toast(emptyText);
      return 'empty';
    } catch (error) {
      if (gone) return 'busy';
      toast((error as Error).message || '扫码失败');
      return 'failed';
    } finally {
      scanning.value = false;
    }
  }

  return { scanning, scan };
}
