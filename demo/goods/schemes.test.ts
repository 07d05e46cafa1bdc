/*
 * Reads what a sample order expects through its waybill, then edits its goods scheme, adds another
 * one and deletes the first. After each change the old order must still give the very same answer,
 * while an order added just then must follow the schemes as they are at that moment. The changes
 * build on each other and have to run in the listed order.
 */
import { expect, test } from 'vitest';
import { getGoodsLibraryDetail, type GoodsLibraryItem } from '@/api/goods-library';
import { listOrders, type Order } from '@/api/order';
import { getTrafficDetail } from '@/api/order-waybills';
import { apiDelete, apiGet, apiPost, apiPut, type PageResult } from '@/utils/request';
import { sampleOrders } from '../orders/samples';
import { freshPhone, signIn } from '../../test/app';

const library = '/quenta/qntGoodsLibrary';

test('an order expects what it did when it was reported, whatever becomes of the schemes', async () => {
  freshPhone();
  await signIn('owner');
  const order = ((await listOrders({ orderNos: sampleOrders.fullKit, pageSize: 1 })).result as PageResult<Order>).records[0]!;
  // Looks the order up by number to get its id and waybill, then picks its own entry from the
  // orders related to that waybill. It asks anew on each call, so a later answer can be compared
  // with the first.
  const expected = async (orderNo = order.orderNo) => {
    const { id, trafficOrderNo } = ((await listOrders({ orderNos: orderNo, pageSize: 1 })).result as PageResult<Order>).records[0]!;
    const { relatedOrders } = (await getTrafficDetail(String(trafficOrderNo), id)).result!;
    return relatedOrders!.find(({ orderId }) => orderId === id)!;
  };
  const before = await expected();
  const found = (await apiGet<PageResult<GoodsLibraryItem>>(`${library}/list`, { barcode: before.schemeBarcode, pageNo: 1, pageSize: 1 })).result!.records[0]!;
  const scheme = (await getGoodsLibraryDetail(found.id)).result!;
  const [first] = scheme.schemeItems!;
  // One item with a quantity of 7 is kept, the number that the first change expects to find in a
  // new order.
  const form = { ...scheme, schemeItems: [{ ...first, requiredQty: 7, sortNo: 0, enabled: 1 }] };

  // Without an id this is sent as a new scheme, with a barcode of its own that tells it from the
  // edited one.
  const newer = { ...form, id: undefined, goodsName: '新组合', barcode: 'FA999001' };
  const changes: [change: string, call: () => Promise<{ success: boolean }>, now: object][] = [
    ['changed', () => apiPut(`${library}/edit`, form), { schemeBarcode: scheme.barcode, schemeConfigItems: [{ requiredQty: 7 }] }],
    ['another one', () => apiPost(`${library}/add`, newer), { schemeBarcode: newer.barcode }],
    ['deleted', () => apiDelete(`${library}/delete`, { id: scheme.id }), { schemeBarcode: newer.barcode }],
  ];
  for (const [index, [change, call, now]] of changes.entries()) {
    expect(await call(), change).toMatchObject({ success: true });
    expect(await expected(), change).toEqual(before);
    // The index keeps order and waybill numbers apart: 990000, 990001 and 990002, each on its own
    // waybill.
    const next = { orderNo: `99000${index}`, productId: order.productId, userId: order.userId, price: 10, trafficOrderNo: `SF77700041${index}` };
    expect(await apiPost('/quenta/qntOrder/add', next)).toMatchObject({ success: true });
    expect(await expected(next.orderNo), change).toMatchObject(now);
  }
});
