/** What the barcode list is filtered by. */
import { numberIfExact } from '@/api/values';
import type { FilterLayout } from '@/components/filter/FilterDrawer.vue';
import type { FilterField, FilterQuery } from '@/components/filter/useFilter';
import { flagOptions } from '@/components/form/yes-no';
import { inboundFields } from '@/components/warehouse/inbound-fields';
import type { Dialogs } from '@/composables/useDialogs';
import type { GoodsMode } from '@/composables/useGoodsMode';
import { isColumnVisible } from '@/utils/permissions';
import { aiVerdicts } from './card/facts';

/**
 * The filter keeps each of these as a plain string. Goods take two of them: goods holds the code
 * that goes to the server, goodsName the text that stands for it on screen, so the two have to be
 * set and emptied together.
 */
type BarcodeFilterKey =
  | 'barcodes'
  | 'folderName'
  | 'fileName'
  | 'creatorId'
  | 'inboundStartTime'
  | 'inboundEndTime'
  | 'goods'
  | 'goodsName'
  | 'goodsType'
  | 'matchStatus'
  | 'isProblem'
  | 'allocationException'
  | 'schemeStatus'
  | 'aiCheckStatus'
  | 'aiCheckFailReason';
type BarcodeFilterValues = Record<BarcodeFilterKey, string>;

/**
 * A function, so the right to the column is looked up when a field asks whether it is shown and
 * not once when the module loads. Both AI fields share it and so appear or vanish together.
 */
const seesAiCheck = (): boolean => isColumnVisible('warehouseBarcodeColumn:aiCheckStatus');

/**
 * The goods field reads the mode when it is opened and again when it is sent, so the list of
 * fields itself does not depend on it. The scheme status takes its value from the place of its
 * label, 0 for 无方案 up to 3 for 履约问题; moving a label would change what is sent.
 */
export const barcodeFilterFields = ({ dialogs, mode }: { dialogs: Dialogs; mode: GoodsMode }): readonly FilterField<BarcodeFilterValues>[] => {
  const inbound = inboundFields();
  return [
    inbound.barcodes,
    inbound.folderName,
    inbound.fileName,
    inbound.creatorId,
    inbound.inboundTime,
    {
      key: 'goods',
      label: '商品',
      kind: 'open',
      placeholder: '全部',
      // The value alone would show a bare barcode or product ID.
      text: ({ goodsName }) => goodsName,
      with: ['goodsName'],
      chipText: ({ goodsName }) => goodsName,
      clear: forgetGoods,
      // Writes to the values only once goods are picked; every earlier return leaves the former
      // choice as it was.
      async open(values) {
        // False is an answer too and goes on with products, so only undefined may stop here.
        const library = mode.require();
        if (library === undefined) return;
        const goods = await dialogs.open(() => import('@/components/warehouse/GoodsPicker.vue'), {
          library,
          goodsType: values.goodsType,
          // Refuses whatever lacks the code that becomes the filter value below. Without this a
          // product with no ID would be filtered by the text "undefined".
          refuse: ({ barcode, productId }) => (library ? (barcode ? undefined : '该商品缺少条码') : productId ? undefined : '该产品缺少产品ID'),
        });
        if (!goods) return;
        const { barcode, productId, goodsName } = goods;
        values.goods = library ? barcode : String(productId);
        // In the library 礼盒 with barcode 69 reads 礼盒（69）. Without a name the barcode stands alone,
        // and a product shows its name, else its barcode, else its ID.
        values.goodsName = (library && goodsName && `${goodsName}（${barcode}）`) || goodsName || barcode || String(productId);
      },
      // The same string means a barcode in one mode and a product ID in the other, so the mode
      // picks the parameter.
      send: (value): FilterQuery => (mode.library.value ? { goodsBarcode: value.trim() } : { productId: numberIfExact(value) }),
    },
    {
      key: 'goodsType',
      label: '商品类型',
      kind: 'choice',
      options: [
        { label: '单品', value: '1' },
        { label: '方案', value: '2' },
      ],
      changed: forgetGoods,
      asNumber: true,
    },
    inbound.matchStatus,
    inbound.isProblem,
    { key: 'allocationException', label: '分配异常', kind: 'choice', options: flagOptions, asNumber: true },
    {
      key: 'schemeStatus',
      label: '方案状态',
      kind: 'choice',
      options: ['无方案', '待齐套', '已齐套', '履约问题'].map((label, value) => ({ label, value: String(value) })),
      asNumber: true,
    },
    {
      key: 'aiCheckStatus',
      label: '核对结论',
      chip: 'AI核对',
      kind: 'choice',
      options: aiVerdicts.map(({ label, value }) => ({ label, value: String(value) })),
      shown: seesAiCheck,
      asNumber: true,
    },
    { key: 'aiCheckFailReason', label: '核对原因', chip: 'AI原因', placeholder: '模糊搜索核对原因', shown: seesAiCheck, trimmed: true },
  ];
};

/**
 * Serves both clearing the field and changing the goods type, since goods picked under one type
 * need not belong to the other. It changes the given values in place.
 */
function forgetGoods(values: BarcodeFilterValues): void {
  values.goods = '';
  values.goodsName = '';
}

/**
 * Groups the fields by key into cards. The inbound time is placed by its start key alone, and only
 * the description of the goods card depends on the mode.
 */
export const barcodeFilterLayout = (library: boolean): FilterLayout => ({
  title: '筛选物流单',
  subtitle: '按归属文件、单据、商品、状态与入库时间筛选',
  cards: [
    { title: '归属文件', description: '按文件夹 / 文件名称过滤', fields: ['folderName', 'fileName'] },
    {
      title: '单据检索',
      description: '单个单号按「母单全家 → 子单 → 前缀 → 包含」匹配，多个用逗号/换行分隔（精确）',
      fields: ['barcodes'],
    },
    { title: '入库人与时间', description: '按入库人、入库时间范围过滤', fields: ['creatorId', 'inboundStartTime'] },
    {
      title: '商品',
      description: library ? '按商品库商品筛选（名称/条码搜索）' : '按产品筛选（名称/条码搜索）',
      fields: ['goods', 'goodsType'],
    },
    {
      title: '状态',
      description: '匹配状态、问题单、分配异常与方案履约',
      fields: ['matchStatus', 'isProblem', 'allocationException', 'schemeStatus'],
    },
    { title: '入库 AI 核对', description: '按核对结论和原因筛选', fields: ['aiCheckStatus', 'aiCheckFailReason'] },
  ],
});
