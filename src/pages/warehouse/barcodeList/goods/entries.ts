/** Where the goods of many parcels are edited at once. */
import { selectedIds, showOutcome } from '@/components/batch/actions';
import { toast } from '@/platform/notices';
import { hasPermission } from '@/utils/permissions';
import type { BatchAction } from '../batch';

const itemEditRight = 'warehouseBarcode:itemEdit';
/** More parcels at once would keep the server too busy. */
const mostParcels = 1000;

export const editGoodsOfSelected: readonly BatchAction[] = [
  {
    label: '改明细',
    permission: itemEditRight,
    async run(page) {
      if (!hasPermission(itemEditRight)) return toast('暂无修改商品明细权限');
      const ids = selectedIds(page).map(String);
      if (ids.length > mostParcels) return toast(`单次最多修改 ${mostParcels} 条物流单，当前已选 ${ids.length} 条，请减少选择`);
      if (ids.length === 0) return;
      const library = page.mode.require();
      if (library === undefined) return;
      const props = { ids, library, unsure: () => void page.refresh() };
      showOutcome(page, await page.dialogs.open(() => import('./GoodsDialog.vue'), props));
    },
  },
];
