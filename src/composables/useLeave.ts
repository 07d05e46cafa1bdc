import { navigateBack, relaunch, topPage, usePage } from '@/platform/pages';
import { getFirstVisibleTabPath } from '@/utils/permissions';
import { useTimer } from './useTimer';

/**
 * Goes back after a save or a refusal, if this page is still on top: nobody is pulled away from
 * where they have gone meanwhile. With nothing to go back to it opens the page named here.
 *
 *   const leave = useLeave('/pages/goodsLibrary/list');
 *   toast('保存成功', { icon: 'success' });
 *   leave(1000);
 */
export function useLeave(otherwise?: string): (delay?: number) => void {
  const page = usePage();
  const timer = useTimer({ whileHidden: true });

  function leave(): void {
    if (topPage.value === page && !navigateBack()) relaunch(otherwise ?? getFirstVisibleTabPath());
  }

  return (delay) => (delay ? timer.after(delay, leave) : leave());
}
