import { ref } from 'vue';
import { toast } from '@/platform/notices';
import { onLoad, onShow, relaunch } from '@/platform/pages';
import { isTabVisible } from '@/utils/permissions';
import { getToken } from '@/utils/session';
import type { TabKey } from '@/utils/tabs';
import { useLeave } from './useLeave';

/**
 * Lets only those into a page who are signed in, and who may see the tab that it belongs to. Calls back when the page
 * shows, and says whether only a screen of the phone's, such as a picture preview, had covered it; others are led away.
 *
 *   const allowed = useEntry({ tab: 'order', shown: (first) => first && list.reload() });
 */
export function useEntry({ tab, shown }: { tab?: TabKey; shown?: (first: boolean, afterSystemScreen: boolean) => unknown } = {}) {
  const allowed = ref(getToken() !== '' && (!tab || isTabVisible(tab)));
  const leave = useLeave('/pages/tabbar/mine');
  let first = true;

  onLoad(() => {
    if (!getToken() || allowed.value) return;
    toast('暂无权限');
    leave(800);
  });
  onShow((afterSystemScreen) => {
    if (!getToken()) return relaunch('/pages/login/login');
    if (allowed.value) shown?.(first, afterSystemScreen);
    first = false;
  });
  return allowed;
}
