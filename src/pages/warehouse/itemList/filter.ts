/*
 * Defines what the list of goods lines can be filtered by and how the drawer groups it into four
 * cards. Fields such as barcodes, folder and creator come from inboundFields(), the others are
 * written out here. The layout refers to fields by key, so a renamed key has to change in both
 * places. createItemList gives the fields to useFilter and uses barcodes as its search box, too.
 */
import { goodsTypeOptions } from '@/api/goods-library';
import type { FilterLayout } from '@/components/filter/FilterDrawer.vue';
import type { FilterField } from '@/components/filter/useFilter';
import { inboundFields } from '@/components/warehouse/inbound-fields';

type ItemFilterKey =
  | 'barcodes'
  | 'goodsName'
  | 'goodsBarcode'
  | 'schemeBarcode'
  | 'goodsType'
  | 'folderName'
  | 'fileName'
  | 'isProblem'
  | 'matchStatus'
  | 'priceMissing'
  | 'creatorId'
  | 'inboundStartTime'
  | 'inboundEndTime';
/**
 * Values are held as strings, also those of choices; asNumber turns '1' into 1 for the query.
 */
type ItemFilterValues = Record<ItemFilterKey, string>;

export function itemFilterFields(): readonly FilterField<ItemFilterValues>[] {
  const inbound = inboundFields();
  return [
    inbound.barcodes,
    { key: 'goodsName', label: '商品名', placeholder: '商品名称关键字', trimmed: true },
    { key: 'goodsBarcode', label: '商品条码', placeholder: '商品库 69 码（精确）', trimmed: true },
    { key: 'schemeBarcode', label: '方案条码', placeholder: '方案条码（精确）', trimmed: true },
    {
      key: 'goodsType',
      label: '商品类型',
      kind: 'choice',
      options: goodsTypeOptions,
      asNumber: true,
    },
    inbound.folderName,
    inbound.fileName,
    inbound.isProblem,
    inbound.matchStatus,
    {
      key: 'priceMissing',
      label: '价格',
      kind: 'choice',
      options: [
        { label: '价格缺失', value: '1' },
        { label: '已定价', value: '0' },
      ],
      // Object keys are strings, so the value '1' finds the key 1 and gives 缺失.
      chipText: ({ priceMissing }) => ({ 1: '缺失', 0: '已定价' })[priceMissing],
      asNumber: true,
    },
    inbound.creatorId,
    inbound.inboundTime,
  ];
}

/**
 * The period stands here under its start key alone; no card names inboundEndTime.
 */
export const itemFilterLayout: FilterLayout = {
  title: '筛选入库明细',
  subtitle: '按单据、商品、归属与入库时间筛选',
  cards: [
    { title: '单据检索', description: '单个单号按「母单全家 → 子单 → 前缀 → 包含」匹配，多个用逗号/换行分隔（精确）', fields: ['barcodes'] },
    { title: '商品检索', description: '商品名模糊匹配，商品条码/方案条码精确匹配', fields: ['goodsType', 'goodsName', 'goodsBarcode', 'schemeBarcode'] },
    { title: '归属文件', description: '按入库文件夹 / 文件名称过滤', fields: ['folderName', 'fileName'] },
    {
      title: '状态与时间',
      description: '问题单、订单匹配状态与入库时间',
      fields: ['isProblem', 'matchStatus', 'priceMissing', 'creatorId', 'inboundStartTime'],
    },
  ],
};
