/** The item of the goods library that the product sells. */
import { toRaw } from 'vue';
import type { GoodsLibraryItem } from '@/api/goods-library';
import { toImageList, type ImageEntry } from '@/utils/files/image-list';
import { asText } from '@/utils/records';
import type { ProductForm } from '../record';

export const boundGoodsText = ({ barcode, goodsName }: ProductForm): string =>
  [barcode.trim(), goodsName.trim()].filter(Boolean).join(' ');

const goodsPictures = new WeakSet<ImageEntry>();
const picturesByGoods = new WeakMap<ProductForm, Map<string, ImageEntry[]>>();

/** Before other goods are bound: their picture is the sample where there is none, and goes with them; one that was chosen itself stays. */
function changePicture(form: ProductForm, goodsId: string, picture?: GoodsLibraryItem['img']): void {
  if (!form.buySampleImg.every((image) => goodsPictures.has(toRaw(image)))) return;
  const pictures = picturesByGoods.get(form) ?? new Map<string, ImageEntry[]>();
  picturesByGoods.set(form, pictures.set(form.goodsId, form.buySampleImg));
  const former = goodsId === form.goodsId ? undefined : pictures.get(goodsId);
  form.buySampleImg = former ?? toImageList(picture);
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
