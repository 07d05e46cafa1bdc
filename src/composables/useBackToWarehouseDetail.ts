import type { Id } from '@/api/values';
import { pageAddress } from '@/platform/address';
import { navigateBack, pageStack, relaunch, topPage, usePage } from '@/platform/pages';
import { useTimer } from './useTimer';

const detailPath = '/pages/warehouse/detail';

/** Goes back to the record list of a file, wherever it lies in the stack, if this page is still on top. */
export function useBackToWarehouseDetail(file: () => { id: Id; name: string }): (delay?: number) => void {
  const page = usePage();
  const timer = useTimer({ whileHidden: true });

  function backToWarehouseDetail(): void {
    if (topPage.value !== page) return;
    const distance = [...pageStack()].reverse().findIndex(({ route }) => route.path === detailPath);
    if (!navigateBack(Math.max(1, distance))) relaunch(pageAddress(detailPath, { ...file() }));
  }

  return (delay) => (delay ? timer.after(delay, backToWarehouseDetail) : backToWarehouseDetail());
}
