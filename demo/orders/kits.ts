/** How far the goods that have come under waybills make up the sets that orders expect. */
import { newArea, ok } from '../area.ts';
import { id, string, takes } from '../forms.ts';
import { goods, type GoodsItem } from '../goods/goods.ts';
import type { StoredProduct } from '../products/products.ts';
import type { DataSet } from '../store.ts';
import { factsOf } from './facts.ts';
import type { Order } from './order.ts';
import { findOrder, noOrder } from './orders.ts';
import { ordersIn, signed, waybillsOf } from './waybills.ts';

/** The scheme that is built around the product's goods. */
export const schemeOf = (data: DataSet, { goodsId }: StoredProduct): GoodsItem | undefined =>
  goods(data).find((item) => item.goodsType === 2 && String(item.schemeItems[0]?.componentGoodsId) === String(goodsId));

interface Component {
  itemType: 'REQUIRED' | 'DIRECT_GROUP' | 'IGNORE';
  componentBarcode: string;
  componentGoodsName: string;
  /** For one set. */
  requiredQty: number;
  scannedQty: number;
}

function progressOf(data: DataSet, order: Order, product: StoredProduct) {
  const scheme = schemeOf(data, product);
  const parts = scheme?.schemeItems ?? [
    { componentBarcode: String(product.barcode ?? ''), componentGoodsName: order.productName, requiredQty: 1 },
  ];
  const sets = order.mcount;
  const { combinedTrafficStatus: state } = order;
  // Pairs come packed: their own barcode was scanned, and no part of them.
  const isPacked = scheme !== undefined && state === 3 && sets === 2;
  /** Of the last part one set's worth is missing while not all has come. */
  const complete = (index: number) => (state === 3 ? sets : state === 1 || state === 0 ? 0 : index === parts.length - 1 ? sets - 1 : sets);
  const items = parts.map(({ componentBarcode, componentGoodsName, requiredQty }, index): Component => {
    return { itemType: 'REQUIRED', componentBarcode, componentGoodsName, requiredQty, scannedQty: isPacked ? 0 : requiredQty * complete(index) };
  });
  if (isPacked) {
    items.push({ itemType: 'DIRECT_GROUP', componentBarcode: scheme.barcode, componentGoodsName: scheme.goodsName, requiredQty: 1, scannedQty: sets });
  }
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
    schemeItems: items,
    expectedGroups: sets,
    actualGroups: isPacked ? sets : Math.min(...items.map((item) => Math.floor(item.scannedQty / item.requiredQty))),
    combinedTrafficStatus: state,
    problemDescription: state === 5 ? '' : undefined,
    problemBarcodes: state === 5 ? [{ remark: '外箱破损，少一件', autoRemark: '' }] : [],
  };
}

export const kitArea = newArea().post('/quenta/qntOrderTrafficNo/trafficDetail', takes({ trafficOrderNo: string, orderId: id }), (c) => {
  const { data, params } = c.var;
  const asked = findOrder(data, params.orderId);
  if (!asked) return noOrder();
  const number = String(params.trafficOrderNo);
  const facts = factsOf(data);
  const relatedOrders = ordersIn(data, number).map((order) => progressOf(data, order, facts.product(order)));

  // What an order has received came in its signed parcels, part by part in turn.
  const warehouseItems = relatedOrders.flatMap(({ orderId, schemeItems }) => {
    const parcels = waybillsOf(data, findOrder(data, orderId)!).filter((waybill) => waybill.trafficStatus === signed);
    return schemeItems
      .filter((item, index) => item.scannedQty > 0 && parcels[index % parcels.length]?.trafficOrderNo === number)
      .map(({ componentBarcode, componentGoodsName, scannedQty }) => ({ barcode: componentBarcode, goodsName: componentGoodsName, count: scannedQty }));
  });
  return ok({ warehouseItems, relatedOrders });
});
