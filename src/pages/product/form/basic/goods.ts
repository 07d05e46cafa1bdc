/** The item of the goods library that the product sells. */
import { toRaw } from 'vue';
import type { GoodsLibraryItem } from '@/api/goods-library';
import { toImageList, type ImageEntry } from '@/utils/files/image-list';
import { asText } from '@/utils/records';
import type { ProductForm } from '../record';

export const boundGoodsText = ({ barcode, goodsName }: ProductForm): string =>
  [barcode.trim(), goodsName.trim()].filter(Boolean).join(' ');

const goodsPictures = new WeakSet<ImageEntry>();

/** The goods' picture is the sample where there is none, and goes with them; one that was chosen itself stays. */
function showPicture(form: ProductForm, picture?: GoodsLibraryItem['img']): void {
  if (!form.buySampleImg.every((image) => goodsPictures.has(toRaw(image)))) return;
  form.buySampleImg = toImageList(picture);
  for (const image of form.buySampleImg) goodsPictures.add(toRaw(image));
}

export function bindGoods(form: ProductForm, goods: GoodsLibraryItem): void {
  form.goodsId = String(goods.id);
  form.barcode = asText(goods.barcode);
  form.goodsName = asText(goods.goodsName);
  showPicture(form, goods.img);
}

export function clearBoundGoods(form: ProductForm): void {
  Object.assign(form, { goodsId: '', barcode: '', goodsName: '' });
  showPicture(form);
}
