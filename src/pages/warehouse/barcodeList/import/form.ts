/** What is imported, from where and into which file. */
import type { NodeTarget } from '@/api/node-paths';
import type { WarehouseBarcode } from '@/api/warehouse';
import type { ChosenSheet } from '@/components/import/SpreadsheetField.vue';
import type { Query } from '@/platform/address';
import { hasPermission } from '@/utils/permissions';
import { compactCode } from '@/utils/waybill';

/**
 * One form serves both ways of importing: pasted numbers use the target and the default goods, a
 * spreadsheet uses the sheet, the switches and either the target or a new file.
 */
export interface ImportForm {
  mode: 'text' | 'excel';
  target?: NodeTarget;
  /** Of a new file, which comes before the chosen one. */
  folderName: string;
  fileName: string;
  /**
   * Raw text as typed; pastedNumbers makes the list of it.
   */
  numbers: string;
  /** In each parcel whose number was pasted. */
  goods?: { readonly barcode: string; readonly goodsName: string };
  sheet?: ChosenSheet;
  schemeMergeMode: 'NONE' | 'COMPLETE' | 'PARTIAL';
  autoCreateGoods: boolean;
  forceOverride: boolean;
}

export const emptyForm = (): ImportForm => ({
  mode: 'text',
  target: undefined,
  folderName: '',
  fileName: '',
  numbers: '',
  goods: undefined,
  sheet: undefined,
  schemeMergeMode: 'NONE',
  autoCreateGoods: false,
  forceOverride: false,
});

/**
 * Codes are evened out before the set drops duplicates, so
 * "sf700000000001,SF700000000001；yt7000000002" gives two numbers. Blanks left by separators at
 * either end are filtered out.
 */
export const pastedNumbers = (text: string): string[] => [...new Set(text.split(/[,，;；\s]+/).map(compactCode).filter(Boolean))];

/**
 * A folder name alone counts as well, so that uploadError asks for the file name instead of
 * quietly falling back on the target.
 */
const hasNewFile = ({ folderName, fileName }: ImportForm): boolean => Boolean(folderName.trim() || fileName.trim());

/**
 * Gives the first thing missing, or undefined if the form can go. Later steps rely on it for the
 * target being there.
 */
export function pasteError({ numbers, target, goods }: ImportForm): string | undefined {
  if (pastedNumbers(numbers).length === 0) return '请先粘贴物流单号';
  if (!target) return '请选择目标文件';
  return goods ? undefined : '请选择默认商品';
}

export function uploadError(form: ImportForm): string | undefined {
  if (!form.sheet) return '请选择 Excel 文件';
  if (!hasNewFile(form)) return form.target ? undefined : '请选择目标文件，或填写新建文件夹/文件名';
  if (!form.fileName.trim()) return '新建分组需要填写文件名';
  // The right to create files matters only on this path, where a new one is named.
  return hasPermission('warehouseBarcode:create') ? undefined : '暂无新建文件权限';
}

/**
 * Each number becomes a parcel of one piece with a single line of the default goods. Call it after
 * pasteError has passed, since without goods the line would have no barcode.
 */
export const pastedParcels = ({ numbers, goods }: ImportForm): WarehouseBarcode[] =>
  pastedNumbers(numbers).map((barcode) => ({
    barcode,
    count: 1,
    details: [
      { ...goods, count: 1, isProblem: 0, shortageCount: 0, shortageEvidence: '', remark: '', remarkText: '', remarkImage: '', evidence: [] },
    ],
  }));

/**
 * Flags travel as the texts "true" and "false". Either the new names or the target's ID are sent,
 * never both, and the ID can be read only because uploadError has made sure of a target.
 */
export function uploadFields(form: ImportForm): Query {
  const isNew = hasNewFile(form);
  return {
    customGroup: String(isNew),
    forceOverride: String(form.forceOverride),
    schemeMergeMode: form.schemeMergeMode,
    autoCreateGoods: String(form.autoCreateGoods),
    ...(isNew ? { folderName: form.folderName.trim(), fileName: form.fileName.trim() } : { groupId: String(form.target!.id) }),
  };
}
