/** The item of the goods library that the product sells. */
import type { GoodsLibraryItem } from '@/api/goods-library';
import { toImageList } from '@/utils/files/image-list';
import { asText } from '@/utils/records';
import type { ProductForm } from '../record';

export const boundGoodsText = ({ barcode, goodsName }: ProductForm): string =>
  [barcode.trim(), goodsName.trim()].filter(Boolean).join(' ');

/** Its picture becomes the sample where there is none yet. */
export function bindGoods(form: ProductForm, goods: GoodsLibraryItem): void {
  form.goodsId = String(goods.id);
  form.barcode = asText(goods.barcode);
  form.goodsName = asText(goods.goodsName);
  if (form.buySampleImg.length === 0) form.buySampleImg = toImageList(goods.img);
}

export function clearBoundGoods(form: ProductForm): void {
  Object.assign(form, { goodsId: '', barcode: '', goodsName: '' });
}
