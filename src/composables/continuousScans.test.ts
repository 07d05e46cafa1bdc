/*
 * Checks how a selection of goods turns into the lines, scheme snapshots and total that are
 * written for a parcel. The one selection holds single goods, a scheme with two components and a
 * scheme with none.
 */
import { expect, test } from 'vitest';
import type { PreselectedGoods } from '@/api/preselected-goods';
import { preselectedContent } from './continuousScans';

test('single goods give one line, schemes one for each component and a snapshot', () => {
  const goods = { img: '', goodsType: 1, schemeItems: [] };
  const component = (componentGoodsId: number, componentBarcode: string, requiredQty: number) => ({
    componentGoodsId,
    componentBarcode,
    componentGoodsName: componentBarcode,
    requiredQty,
  });
  const selection: PreselectedGoods[] = [
    { ...goods, id: 1, goodsId: 1, goodsName: 'A', barcode: 'a', quickQty: 2 },
    { ...goods, id: '9007199254740993', goodsId: '9007199254740993', goodsType: 2, goodsName: 'S', barcode: 's', quickQty: 3, schemeItems: [component(3, 'x', 1), component(4, 'y', 2)] },
    { ...goods, id: 5, goodsId: 5, goodsType: 2, goodsName: 'leer', barcode: 'e', quickQty: 1 },
  ];
  const { details, schemeSnapshots, count } = preselectedContent(selection);
  // 2 of the single goods, 3 × 1 of x and 3 × 2 of y make 11. The scheme without components adds
  // no line, no count and no snapshot.
  expect(count).toBe(11);
  expect(details).toMatchObject([
    { barcode: 'a', count: 2 },
    { barcode: 'x', count: 3, schemeGoodsId: '9007199254740993', componentGoodsId: 3 },
    { barcode: 'y', count: 6, schemeGoodsId: '9007199254740993', componentGoodsId: 4 },
  ]);
  expect(schemeSnapshots).toMatchObject([{ schemeBarcode: 's', schemeQty: 3, items: [{ actualQty: 3, manualAdjusted: 0 }, { actualQty: 6 }] }]);
});
