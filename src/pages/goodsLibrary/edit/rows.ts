/** The rows of the form, for the item itself and for each component of a scheme. */
import type { FormRow } from '@/components/form/rows';
import { isColumnVisible } from '@/utils/permissions';
import { hasUnitPrice, sanitizePriceInput, type GoodsForm, type SchemeFormRow } from './form';
import { subtotalText } from './scheme';

const goodsTypes = [
  { label: '单品', value: 1 },
  { label: '方案', value: 2 },
];

/**
 * Shared by the item's price and the component's, so both are cleaned alike while typed. `as
 * const` keeps the kind a literal type when the object is spread into a row.
 */
const price = { kind: 'decimal', maxLength: 12, placeholder: '选填', unit: '元', clean: sanitizePriceInput } as const;

export const basicRows: readonly FormRow<GoodsForm>[] = [
  { key: 'goodsType', label: '商品类型', kind: 'choice', options: goodsTypes },
  { key: 'goodsName', label: '商品名称', placeholder: '请输入商品名称', required: true, below: true },
  { key: 'barcode', label: '商品条码', required: true, below: true },
  { key: 'detail', label: '商品明细', kind: 'multiline', placeholder: '商品明细（方案商品会按组成自动生成）' },
  { key: 'unitPrice', label: '单品单价', ...price, shown: hasUnitPrice },
];

export const unitPriceNote = '只用于「没匹配到方案组成」的纯单品入库；方案商品按方案组成定价';

const isTyped = ({ inputMode }: SchemeFormRow): boolean => inputMode;

/**
 * A row shows either the chooser or the two typed fields, never both, depending on its inputMode.
 * Choosing and clearing are left to the caller, which gets the row concerned.
 */
export const schemeRows = (chooseFor: (row: SchemeFormRow) => void, clear: (row: SchemeFormRow) => void): readonly FormRow<SchemeFormRow>[] => [
  {
    key: 'componentGoodsId',
    label: '单品',
    kind: 'open',
    below: true,
    placeholder: '选择商品库单品',
    shown: (row) => !isTyped(row),
    // An empty part is dropped before joining, so goods without a barcode leave no trailing space.
    text: ({ componentGoodsName, componentBarcode }) => [componentGoodsName, componentBarcode].filter(Boolean).join(' '),
    open: chooseFor,
    clear,
  },
  { key: 'componentGoodsName', label: '商品名称', placeholder: '输入商品名称', required: true, shown: isTyped },
  { key: 'componentBarcode', label: '商品条码', placeholder: '输入商品条码', required: true, shown: isTyped },
  { key: 'requiredQty', label: '每组', kind: 'count', min: 1, required: true },
  {
    key: 'unitPrice',
    label: '单价',
    ...price,
    hint: subtotalText,
    // No goods type is checked here, unlike for the item's own price, because a component row
    // belongs to a scheme anyway. Hiding the field does not remove the price from what is saved.
    shown: () => isColumnVisible('goodsLibraryColumn:unitPrice'),
  },
];
