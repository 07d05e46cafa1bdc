import { toast } from '@/platform/notices';
import { onBackPress } from '@/platform/pages';

/** Within this time, in milliseconds, a second press counts. */
const repeat = 3000;

/**
 * The user's back while a page saves: it stays until the outcome is known, since whoever shows the record behind it has
 * to hear of that. Uploads may take minutes, and nothing has been saved before their end: during them a second press
 * gives the save up.
 *
 *   const duringUpload = useBackWhileSaving(() => saving.value);
 *   const images = await duringUpload(storeImages(form.images));
 */
export function useBackWhileSaving(isSaving: () => boolean) {
  let uploads = 0;
  let toldAt = -Infinity;
  let isGivenUp = false;

  onBackPress(() => {
    if (!isSaving()) return false;
    if (uploads === 0) toast('正在保存，请稍候');
    else if (Date.now() - toldAt < repeat) {
      isGivenUp = true;
      return false;
    } else {
      toldAt = Date.now();
      toast('正在上传图片，再按一次返回将放弃保存', { duration: repeat });
    }
    return true;
  });

  /** Given up, it never ends, so that nothing that follows is done. */
  return async <Result>(upload: Promise<Result>): Promise<Result> => {
    uploads++;
    try {
      return await upload;
    } finally {
      uploads--;
      if (isGivenUp) await new Promise(() => undefined);
    }
  };
}
