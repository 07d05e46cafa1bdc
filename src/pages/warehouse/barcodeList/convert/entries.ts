/** Where single goods become sets of a scheme. */
import type { Id } from '@/api/values';
import { forRow, selectedIds, showOutcome } from '@/components/batch/actions';
import { toast } from '@/platform/notices';
import { hasPermission } from '@/utils/permissions';
import type { BatchAction } from '../batch';
import type { CardAction } from '../card/actions';
import type { BarcodeList } from '../context';
import { componentsOf, isSchemeConvertible } from './schemes';

const convertRight = 'warehouseBarcode:schemeConvert';
const oneClickRight = 'warehouseBarcode:oneClickScheme';

/**
 * Shared by the foot of the list and the card. Right and mode are asked again here, as they may
 * differ from when the button was drawn. The dialog is loaded on first use, and showOutcome passes
 * its result on to the page.
 */
async function openSchemeConvert(page: BarcodeList, ids: readonly Id[]): Promise<void> {
  if (!hasPermission(convertRight)) return toast('暂无单品转方案权限');
  if (!page.isGoodsLibraryMode.value) return toast('当前部门不支持单品转方案');
  showOutcome(page, await page.dialogs.open(() => import('./ConvertDialog.vue'), { ids }));
}

export const convertSelected: readonly BatchAction[] = [
  {
    label: '转方案',
    permission: convertRight,
    shown: ({ isGoodsLibraryMode }) => isGoodsLibraryMode.value,
    run(page) {
      // Read at the tap, so it holds what is ticked now. With nothing ticked no dialog opens.
      const ids = selectedIds(page);
      if (ids.length > 0) void openSchemeConvert(page, ids.map(String));
    },
  },
];

/**
 * Both actions need a parcel that isSchemeConvertible accepts, so a locked or already converted
 * one shows neither.
 */
export const convertOne: readonly CardAction[] = [
  {
    label: '单品转方案',
    permission: convertRight,
    shown: (record, page) => isSchemeConvertible(page, record),
    // Wraps the list with forRow, so the outcome is handled for this one record and not for the
    // selection.
    run: (page, { id }) => openSchemeConvert(forRow(page, id), [id]),
  },
  {
    label: '一键建方案',
    permission: oneClickRight,
    shown: (record, page) => isSchemeConvertible(page, record),
    async run(page, record) {
      // Creating the scheme adds goods to the library, which takes a second right besides the one
      // for the button.
      if (!hasPermission('goodsLibrary:add')) return toast('暂无商品库新增权限，不能建方案商品');
      const components = componentsOf(record);
      // The parcel may have items and still end up here, when all their counts are 0.
      if (components.length === 0) return toast('当前物流单没有可用的单品明细');
      showOutcome(forRow(page, record.id), await page.dialogs.open(() => import('./OneClickDialog.vue'), { record, components }));
    },
  },
];
