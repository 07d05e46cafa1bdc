/** The item of the goods library that the product sells. */
import { toRaw } from 'vue';
import type { GoodsLibraryItem } from '@/api/goods-library';
import { followSource } from '@/utils/follow-source';
import { toImageList, type ImageEntry } from '@/utils/files/image-list';
import { asText } from '@/utils/records';
import type { ProductForm } from '../record';

export const boundGoodsText = ({ barcode, goodsName }: ProductForm): string =>
  [barcode.trim(), goodsName.trim()].filter(Boolean).join(' ');

const goodsPictures = new WeakSet<ImageEntry>();

/** Before other goods are bound: their picture is the sample where there is none, and goes with them; one that was chosen itself stays. */
function changePicture(form: ProductForm, goodsId: string, picture?: GoodsLibraryItem['img']): void {
  if (!form.buySampleImg.every((image) => goodsPictures.has(toRaw(image)))) return;
  if (goodsId === form.goodsId) form.buySampleImg = toImageList(picture);
  else followSource(form, 'buySampleImg', form.goodsId, goodsId, toImageList(picture));
  for (const image of form.buySampleImg) goodsPictures.add(toRaw(image));
}

export function bindGoods(form: ProductForm, goods: GoodsLibraryItem): void {
  const id = String(goods.id);
  changePicture(form, id, goods.img);
  form.goodsId = id;
  form.barcode = asText(goods.barcode);
  form.goodsName = asText(goods.goodsName);
}

export function clearBoundGoods(form: ProductForm): void {
  changePicture(form, '');
  Object.assign(form, { goodsId: '', barcode: '', goodsName: '' });
}
