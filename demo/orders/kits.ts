/** How far the goods that have come under waybills make up the sets that orders expect. */
import { newArea, ok } from '../area.ts';
import { id, string, takes } from '../forms.ts';
import { schemeOf, type SchemeItem } from '../goods/goods.ts';
import type { StoredProduct } from '../products/products.ts';
import type { DataSet } from '../store.ts';
import { numbersOf, parcels, piecesOf, type Parcel, type ParcelItem } from '../warehouse/parcels.ts';
import { factsOf } from './facts.ts';
import type { Order } from './order.ts';
import { findOrder, noOrder, ordersIn } from './orders.ts';
import { ordersFor, signed, waybillsOf } from './waybills.ts';

/**
 * Works out how many complete sets each order under a waybill number has received. The parcels are
 * indexed by number once, and progressOf then goes through the signed waybills of each order,
 * counts the pieces of each expected part and lets the scarcest part decide. When there is no
 * scheme, the product itself is the only part, one piece to a set.
 */
const partsOf = (data: DataSet, order: Order, product: StoredProduct): Pick<SchemeItem, 'componentBarcode' | 'componentGoodsName' | 'requiredQty'>[] =>
  schemeOf(data, product, order.gmtCreate)?.schemeItems ?? [{ componentBarcode: String(product.barcode ?? ''), componentGoodsName: order.productName, requiredQty: 1 }];

/** By each number under which an order may name them. */
function parcelsByNumber(data: DataSet): Map<string, Parcel[]> {
  const known = new Map<string, Parcel[]>();
  // A parcel is entered under each number its barcode stands for, and a number may gather several
  // parcels.
  for (const parcel of parcels(data)) for (const number of numbersOf(parcel.barcode)) known.set(number, [...(known.get(number) ?? []), parcel]);
  return known;
}
/**
 * The default lets a number without parcels simply yield no items.
 */
const itemsIn = (some: readonly Parcel[] = []): ParcelItem[] => some.flatMap(({ items }) => items);

function progressOf(data: DataSet, order: Order, known: ReadonlyMap<string, Parcel[]>) {
  const { product: productOf } = factsOf(data);
  const product = productOf(order);
  const scheme = schemeOf(data, product, order.gmtCreate);
  const sets = order.mcount;
  // Waybills in any other state add nothing, even if their parcels are known.
  const come = waybillsOf(data, order).filter(({ trafficStatus }) => trafficStatus === signed);
  /** Of a shared parcel each order gets what it waits for, in their turn. */
  const received = (code: string): number =>
    come.reduce((sum, { trafficOrderNo }) => {
      const sharing = ordersIn(data, trafficOrderNo);
      // Orders ahead of this one on the same waybill are served first, each with the required
      // quantity times its own count.
      const others = sharing.slice(0, sharing.findIndex(({ id }) => id === order.id)).flatMap((other) =>
        partsOf(data, other, productOf(other)).map(({ componentBarcode, requiredQty }) => (componentBarcode === code ? requiredQty * other.mcount : 0)),
      );
      const here = piecesOf(itemsIn(known.get(trafficOrderNo)), code);
      // If 10 pieces came and an earlier order takes 2 × 3 = 6, 4 are left. If it wants 12, the
      // result is 0 and not -2, which would eat into the pieces of another waybill.
      return sum + Math.max(0, others.reduce((left, taken) => left - taken, here));
    }, 0);

  // Capped at what the order needs: 7 pieces received for 3 sets of 2 show as 6.
  const items = partsOf(data, order, product).map(({ componentBarcode, componentGoodsName, requiredQty }) => {
    return { itemType: 'REQUIRED', componentBarcode, componentGoodsName, requiredQty, scannedQty: Math.min(received(componentBarcode), requiredQty * sets) };
  });
  // Sets may come packed: their own code was scanned, and no part of them.
  const packed = scheme ? received(scheme.barcode) : 0;
  const packs = scheme && packed > 0 ? [{ itemType: 'DIRECT_GROUP', componentBarcode: scheme.barcode, componentGoodsName: scheme.goodsName, requiredQty: 1, scannedQty: packed }] : [];
  const problems = itemsIn(come.flatMap(({ trafficOrderNo }) => known.get(trafficOrderNo) ?? [])).filter(({ isProblem }) => isProblem);
  // For actualGroups, take 3 expected sets whose parts need 2 and 1 pieces, with 4 and 3 scanned:
  // the parts make 2 and 3 sets, so 2 are complete. One packed set brings it to 3, and more than
  // the 3 expected are never shown.
  return {
    orderId: order.id,
    orderNo: order.orderNo,
    productId: order.productId,
    productName: order.productName,
    productBarcode: product.barcode,
    goodsName: product.goodsName,
    schemeBarcode: scheme?.barcode ?? '',
    schemeGoodsName: scheme?.goodsName ?? '',
    schemeConfigItems: (scheme?.schemeItems ?? []).map(({ componentBarcode, componentGoodsName, requiredQty }) => ({
      componentBarcode,
      componentGoodsName,
      requiredQty,
    })),
    schemeItems: [...items, ...packs],
    expectedGroups: sets,
    actualGroups: Math.min(sets, packed + Math.min(...items.map((item) => Math.floor(item.scannedQty / item.requiredQty)))),
    combinedTrafficStatus: order.combinedTrafficStatus,
    problemBarcodes: problems.map(({ remark, autoRemark }) => ({ remark, autoRemark })),
  };
}

export const kitArea = newArea().post('/quenta/qntOrderTrafficNo/trafficDetail', takes({ trafficOrderNo: string, orderId: id }), (c) => {
  const { data, params } = c.var;
  // The order only has to exist; the answer covers all orders under the number.
  const asked = findOrder(data, params.orderId);
  if (!asked) return noOrder();
  const number = String(params.trafficOrderNo);
  const known = parcelsByNumber(data);
  return ok({
    warehouseItems: itemsIn(known.get(number)).map(({ barcode, goodsName, productName, count }) => ({ barcode, goodsName: goodsName || productName, count })),
    relatedOrders: ordersFor(data, number).map((order) => progressOf(data, order, known)),
  });
});
