import { readonly, ref } from 'vue';
import { askGoodsLibraryMode } from '@/api/depart-feature';
import { toast } from '@/platform/notices';

/**
 * Whether parcels bring goods of the library, or products. Unknown until the department's settings have come:
 * a page that writes parcels must wait for them, or it writes the wrong kind.
 *
 *   const mode = useGoodsMode();
 *   const library = await mode.ask(); // rejects when there is no answer; the next call asks again
 */
export function useGoodsMode() {
  const library = ref<boolean>();
  /** There was no answer to the last question. */
  const failed = ref(false);
  const load = askGoodsLibraryMode();

  async function ask(): Promise<boolean> {
    try {
      library.value = await load();
      failed.value = false;
      return library.value;
    } catch (error) {
      failed.value = true;
      throw error;
    }
  }

  /**
   * For a tap that needs it. Nothing, after telling why, while nobody knows: it is asked for then, and the user taps
   * again. By the time of the reply he may have ticked others, or left.
   */
  function require(): boolean | undefined {
    if (library.value === undefined) {
      toast('加载中，请稍候');
      ask().catch(() => toast('部门设置加载失败，请重试'));
    }
    return library.value;
  }

  return { library: readonly(library), failed: readonly(failed), ask, require };
}

export type GoodsMode = ReturnType<typeof useGoodsMode>;
