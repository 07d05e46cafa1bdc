/** Exports that ask for a few settings and go. */
import type { FormRow, Of } from '@/components/form/rows';
import type { OrderTarget } from '../context';
import { plainColumns } from './columns';
import { mergeFlags, mergeRows, startMerge, type Merge } from './payout';
import { exportBody } from './request';

export interface ExportForm<Values extends object = any> {
  readonly title: string;
  readonly start: () => Values;
  readonly rows: Of<OrderTarget, readonly FormRow<Values>[]>;
  readonly body: (target: OrderTarget, values: Values) => object;
  /** That of all order exports unless given. */
  readonly path?: string;
  /** The dialog is there until the server has answered. */
  readonly waits?: boolean;
  /** Money is paid by it. */
  readonly payout?: boolean;
}

export const fileTypes = ['xls', 'xlsx'].map((type) => ({ label: `.${type}`, value: type }));

/** Of selected orders none is left out. */
export const lostRow = ({ ids }: OrderTarget) => ({ key: 'withLost', label: '包含丢单订单', kind: 'switch', shown: ids.length === 0 }) as const;

interface Images {
  /** In the order of choosing, as they stand in the file. */
  kinds: string[];
  withLost: boolean;
}

export const imageExport: ExportForm<Images> = {
  title: '选择导出图片',
  start: () => ({ kinds: ['1', '2'], withLost: false }),
  rows: (target) => [
    {
      key: 'kinds',
      label: '选择导出的图片类型',
      kind: 'choice',
      multiple: true,
      options: ['订单图', '完成图', '尾款图', '评价图', '逛逛图'].map((label, index) => ({ label, value: String(index + 1) })),
      check: ({ kinds }) => (kinds.length > 0 ? undefined : '请至少选择一种图片类型'),
    },
    lostRow(target),
  ],
  path: '/quenta/qntOrder/exportImg',
  body: (target, { kinds, withLost }) => exportBody(target, { inclusions: kinds.join(','), imgType: 1, containLostOrder: withLost }),
  waits: true,
};

export const waybillExport: ExportForm<{ template: 1 | 2 | 3 }> = {
  title: '导出物流单号',
  start: () => ({ template: 1 }),
  rows: [
    {
      key: 'template',
      label: '选择导出模板',
      kind: 'choice',
      options: [
        { value: 1, label: '模板1 - 纵向格式', sub: '产品和物流单号作为两列展示，一个物流单号一行' },
        { value: 2, label: '模板2 - 横向格式', sub: '产品名作为列表头，每列下方是该产品的所有物流单号' },
        { value: 3, label: '模板3 - 去重单列', sub: '只导出物流单号一列，物流单号会去重' },
      ],
    },
  ],
  body: (target, { template }) =>
    exportBody(target, {
      exportType: 4,
      trafficNoTemplateType: template,
      inclusions: template === 3 ? '物流单号' : '产品,物流单号',
      imgType: 1,
    }),
};

export const alipayExport: ExportForm<Merge & { fileType: string }> = {
  title: '导出支付宝打款',
  payout: true,
  start: () => ({ ...startMerge(), fileType: 'xls' }),
  rows: [...mergeRows<Merge & { fileType: string }>(), { key: 'fileType', label: '导出文件类型', kind: 'choice', options: fileTypes }],
  body: (target, { fileType, ...merge }) =>
    exportBody(target, {
      exportType: 2,
      ...mergeFlags(merge.merged ? merge : { merged: 0, way: 0 }),
      exportSuffixFormat: fileType,
      inclusions: plainColumns(),
      imgType: 2,
    }),
};
