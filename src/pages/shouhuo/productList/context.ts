/** What the parts of the catalogue of forwarding products share. */
import { listForwardingProducts, type ForwardingProduct } from '@/api/forwarding';
import { goodsTypeOptions } from '@/api/goods-library';
import { loadDepartmentSite } from '@/api/own-department';
import type { FilterLayout } from '@/components/filter/FilterDrawer.vue';
import { useFilter, type FilterField } from '@/components/filter/useFilter';
import { flagOptions } from '@/components/form/yes-no';
import { useListPage } from '@/components/useListPage';
import { toast } from '@/platform/notices';
import { copyText } from '@/utils/copy';
import { once } from '@/utils/once';

const filterFields: readonly FilterField[] = [
  { key: 'goodsName', label: '商品名称', placeholder: '请输入商品名称' },
  { key: 'barcode', label: '商品条码', placeholder: '请输入商品条码' },
  { key: 'goodsType', label: '商品类型', kind: 'choice', options: goodsTypeOptions },
  {
    key: 'hasShelf',
    label: '上架状态',
    kind: 'choice',
    options: [
      { label: '已上架', value: '1' },
      { label: '已下架', value: '0' },
    ],
  },
  { key: 'hasCollectFreightFee', label: '收集报销运费', kind: 'choice', options: flagOptions },
];

export const filterLayout: FilterLayout = {
  title: '筛选收货产品',
  subtitle: '按商品名称、条码与状态过滤',
  cards: [
    { title: '关键词检索', description: '按商品名称、条码模糊匹配', fields: ['goodsName', 'barcode'] },
    { title: '类型、状态与收集', description: '按商品类型、上架状态与收集报销运费过滤', fields: ['goodsType', 'hasShelf', 'hasCollectFreightFee'] },
  ],
};

export function createForwardingCatalogue(goodsType: string) {
  const filter = useFilter(filterFields, { draft: true });
  filter.values.goodsType = goodsType;

  const page = useListPage<ForwardingProduct>({
    fetch: listForwardingProducts,
    filter,
    searchField: 'goodsName',
    failed: '加载失败',
  });

  /** Where customers report what they send; empty for a department without a domain. */
  const reportLinkBase = once(async () => {
    const site = await loadDepartmentSite();
    return site && `${site}/quenta/link/h5/shuahuo`;
  });

  return {
    ...page,
    noun: ['件', '产品'] as const,
    reportLinkBase,
    /** Of one product, or the one where customers choose it themselves. */
    async copyReportLink(product?: ForwardingProduct): Promise<void> {
      const base = await reportLinkBase().catch(() => '');
      if (!base) return toast('报单链接未初始化');
      await copyText(`${base}/upload${product ? reportQuery(product) : ''}`);
    },
  };
}

/** The page asks for its goods by the numbers that this one takes as its mode. */
const reportQuery = ({ goodsType, code }: ForwardingProduct): string =>
  `?mode=${Number(goodsType) === 1 ? 3 : 2}&code=${encodeURIComponent(code ?? '')}`;

export type ForwardingCatalogue = ReturnType<typeof createForwardingCatalogue>;
