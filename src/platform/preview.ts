import { shallowRef } from 'vue';
import { withSystemScreen } from './app-state';

interface Preview {
  readonly images: readonly string[];
  readonly start: number;
  readonly close: () => void;
}

export const currentPreview = shallowRef<Preview>();

/** Shows pictures over the whole screen, to swipe and zoom. Resolves when the user has closed them. */
export function previewImages(images: readonly string[], start = 0): Promise<void> {
  if (images.length === 0) return Promise.resolve();
  let close!: () => void;
  const closed = new Promise<void>((resolve) => {
    close = () => {
      currentPreview.value = undefined;
      resolve();
    };
  });
  return withSystemScreen(() => {
    currentPreview.value = { images, start, close };
    return closed;
  }, close);
}
