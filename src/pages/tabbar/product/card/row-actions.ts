/** What the server does with one product after a question. */
import { isPinnedProduct, nameOf, type Product, productApi } from '@/api/product';
import { useAction } from '@/composables/useAction';
import { apiPost } from '@/utils/request';
import type { ProductTab } from '../context';

/**
 * For ids placed in the address itself; those sent in a body go as they are.
 */
const of = ({ id }: Product): string => encodeURIComponent(id);

export const toggleProductTop = useAction({
  question: (_, product) => ({
    title: '确认操作',
    content: `确定${isPinnedProduct(product) ? '取消置顶' : '置顶'}产品“${nameOf(product) || product.id}”？`,
  }),
  // The question and the call use the same test, so what the user confirms is what is sent: a
  // pinned product gets hasTop=0, any other gets 1.
  call: (_: ProductTab, product: Product) => apiPost(`${productApi}/setTop?id=${of(product)}&hasTop=${isPinnedProduct(product) ? 0 : 1}`, {}),
  done: '操作成功',
  doneByServer: true,
  refresh: (tab, { id }) => tab.refreshProduct(id),
});

export const copyProduct = useAction({
  question: (_, product) => ({
    title: '确认复制产品',
    content: `将根据“${nameOf(product)}”生成“${nameOf(product)}-复制”，总额度和剩余额度初始化为100000，是否继续？`,
  }),
  call: (_: ProductTab, product: Product) => apiPost(`${productApi}/copy?id=${of(product)}`, {}),
  done: '复制成功',
  doneByServer: true,
  refused: '复制失败',
  // A copy is a new product with no row yet, so the list as a whole is loaded again, where pinning
  // refreshes just the one row.
  refresh: (tab) => tab.refresh(),
});

export const syncUpperOrderStatus = useAction({
  question: (_, product) => ({ title: '同步上级订单状态', content: `确定同步产品“${nameOf(product) || product.id}”的上级订单状态？` }),
  call: (_: ProductTab, { id }: Product) =>
    apiPost(`${productApi}/syncUpperProductOrderStatusByCheck`, { productId: id }),
  done: '同步成功',
  doneByServer: true,
  refused: '同步失败',
});
