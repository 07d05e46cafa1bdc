/** The picture of the label: from the scan, from the record, or taken here. Each belongs to its number. */
import { ref, shallowRef } from 'vue';
import { toast } from '@/platform/notices';
import { previewImages } from '@/platform/preview';
import { chooseImages } from '@/platform/user-files';
import { imageAddress, type ImageEntry } from '@/utils/files/image-list';
import { uploadTempFile } from '@/utils/files/upload';
import { toLocalFilePath, waitScanPhotoUrl } from '@/utils/scan/scan-photo-cache';

const failedText = '快照上传失败，请重试';

export function useLabelPhoto(currentNumber: () => string) {
  const shown = shallowRef<ImageEntry>();
  const uploading = ref(false);
  let own = { barcode: '', url: '' };

  /** Shows what there is; a picture that is still on its way follows. A record that `stays` keeps its own, whatever its number. */
  async function show(barcode: string, { url = '', path = '', stays = false } = {}): Promise<void> {
    const isTaken = own.url !== '' && shown.value?.url === own.url;
    own = { barcode: '', url: '' };
    if (!stays || isTaken) shown.value = url ? { url } : path ? { path: toLocalFilePath(path) } : undefined;
    if (url || !barcode) return;
    const before = shown.value;
    const stored = await waitScanPhotoUrl(barcode);
    if (stored && currentNumber() === barcode && shown.value === before) shown.value = { url: stored };
  }

  async function takeLabelPhoto(): Promise<void> {
    if (uploading.value) return;
    const barcode = currentNumber();
    if (!barcode) return toast('请先填写物流单号');
    const [path] = await chooseImages();
    if (!path || uploading.value || currentNumber() !== barcode) return;
    uploading.value = true;
    try {
      const url = (await uploadTempFile(path, { showLoading: false })).trim();
      if (!url) throw new Error(failedText);
      if (currentNumber() !== barcode) return;
      own = { barcode, url };
      shown.value = { url };
      toast('快照已留存');
    } catch (error) {
      toast((error as Error).message || failedText);
    } finally {
      uploading.value = false;
    }
  }

  return {
    shown,
    uploading,
    show,
    takeLabelPhoto,
    /** The address to save with the number; null when none comes in time. */
    addressFor: async (barcode: string): Promise<string | null> =>
      own.barcode === barcode ? own.url : (await waitScanPhotoUrl(barcode, { timeout: 1500 })) || null,
    preview: (): unknown => (shown.value ? previewImages([imageAddress(shown.value)]) : toast('暂无入库快照')),
  };
}

export type LabelPhoto = ReturnType<typeof useLabelPhoto>;
