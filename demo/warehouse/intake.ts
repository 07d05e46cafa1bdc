/** Takes parcels in: whether a number is known, what its orders expect in it, and the write itself. */
import type { BatchScanResult, MatchPreview, WarehouseBarcode } from '../../src/api/warehouse.ts';
import { needs, newArea, ok, refuse, text } from '../area.ts';
import { departFeature } from '../department.ts';
import { id, listOf, number, string, takes } from '../forms.ts';
import { factsOf } from '../orders/facts.ts';
import { schemeOf } from '../orders/kits.ts';
import { ordersIn } from '../orders/waybills.ts';
import { moment, newId, type DataSet } from '../store.ts';
import { parcelLog } from './changes.ts';
import { findNode } from './nodes.ts';
import { addParcel, findParcel, newItem, parcels, type Parcel } from './parcels.ts';
import { toRecords } from './records.ts';

const inFile = (data: DataSet, groupId: unknown, barcode: string): Parcel | undefined =>
  parcels(data).find((parcel) => parcel.barcode === barcode && parcel.groupId === text(groupId));
const isOncePerFile = (data: DataSet): boolean => Number(departFeature(data).warehouseFileUniqueMode) === 1;
const elsewhere = (data: DataSet, groupId: unknown, barcode: string): Parcel | undefined =>
  isOncePerFile(data) ? undefined : parcels(data).find((parcel) => parcel.barcode === barcode && parcel.groupId !== text(groupId));

function placeOf(data: DataSet, { groupId }: Parcel): string {
  const file = findNode(data, groupId);
  const folder = file?.parentId ? findNode(data, file.parentId) : undefined;
  return [folder?.name, file?.name].filter(Boolean).join(' / ');
}

function previewOf(data: DataSet, groupId: unknown, barcode: string): MatchPreview {
  const facts = factsOf(data);
  const expected = ordersIn(data, barcode).map((order) => ({ order, product: facts.product(order), scheme: schemeOf(data, facts.product(order)) }));
  const existing = inFile(data, groupId, barcode);
  const other = existing ? undefined : elsewhere(data, groupId, barcode);
  const schemes = new Map(expected.flatMap(({ scheme }) => (scheme ? [[scheme.id, scheme]] : [])));
  return {
    barcode,
    matched: expected.length > 0,
    matchType: expected.length > 0 ? 'OFFICIAL' : undefined,
    orders: expected.map(({ order, product, scheme }) => ({
      orderId: order.id,
      orderNo: order.orderNo,
      userName: facts.customer(order).realname || facts.customer(order).account,
      price: order.price,
      productId: order.productId,
      productName: order.productName,
      expectedGoodsType: scheme ? '方案' : '单品',
      expectedSchemeName: scheme?.goodsName ?? order.productName,
      expectedGroups: order.mcount,
      expectedGoodsBarcode: scheme?.barcode ?? text(product.barcode),
      expectedItems: scheme?.schemeItems.map(({ componentBarcode, componentGoodsName, requiredQty }) => ({ componentBarcode, componentGoodsName, requiredQty })),
    })),
    schemes: [...schemes.values()].map((scheme) => ({
      goodsId: scheme.id,
      schemeBarcode: scheme.barcode,
      schemeGoodsName: scheme.goodsName,
      items: scheme.schemeItems.map(({ componentGoodsId, componentBarcode, componentGoodsName, requiredQty }) => ({
        componentGoodsId,
        componentBarcode,
        componentGoodsName,
        requiredQty,
      })),
    })),
    existingRecordId: existing?.id ?? null,
    departmentDuplicate: Boolean(other),
    duplicateLocation: other ? placeOf(data, other) : '',
    warnings: [],
  };
}

const contentFrom = ({ details, schemeSnapshots = [] }: WarehouseBarcode): Pick<Parcel, 'items' | 'schemeSnapshots'> => ({
  items: details.map((line) => newItem({ ...(line as object), count: Number(line.count) || 0 })),
  schemeSnapshots: schemeSnapshots.map((snapshot) => ({ id: newId(), ...snapshot }) as Parcel['schemeSnapshots'][number]),
});

const root = '/quenta/warehouse/barcode';
const asked = takes({ groupId: id, barcode: string });

export const parcelIntakeArea = newArea()
  .post(`${root}/find`, asked, (c) => {
    const { data, params } = c.var;
    const found = inFile(data, params.groupId, text(params.barcode));
    return ok(found ? toRecords(data, [found])[0] : null);
  })
  .post(`${root}/exists`, asked, (c) => {
    const { data, params } = c.var;
    const barcode = text(params.barcode);
    const found = inFile(data, params.groupId, barcode) ?? elsewhere(data, params.groupId, barcode);
    if (!found) return ok({ exists: false, barcode });
    return ok({
      exists: true,
      barcode,
      sameGroup: found.groupId === text(params.groupId),
      fileUniqueMode: isOncePerFile(data),
      settleLocked: found.settleLocked,
      settleBillNo: found.settleLocked ? `JS${found.id}` : '',
      locationLabel: placeOf(data, found),
      recordId: found.id,
      groupId: found.groupId,
      fileName: findNode(data, found.groupId)?.name,
    });
  })
  .post(`${root}/matchPreview`, asked, (c) => ok(previewOf(c.var.data, c.var.params.groupId, text(c.var.params.barcode))))
  .get(`${root}/detail`, takes({ id }), (c) => {
    const { data, params } = c.var;
    const parcel = findParcel(data, params.id);
    if (!parcel || parcel.deleteTime) return refuse('物流单不存在，请刷新后重试');
    const { items, schemeSnapshots, ...barcode } = toRecords(data, [parcel])[0]!;
    return ok({ barcode, items, schemeSnapshots, preview: previewOf(data, parcel.groupId, parcel.barcode) });
  })
  .post(`${root}/batchScan`, needs('warehouseBarcode:create'), takes({ groupId: id, items: listOf({ barcode: string, count: number }) }), (c) => {
    const { data, user, params } = c.var;
    const groupId = text(params.groupId);
    if (findNode(data, groupId)?.nodeType !== 2) return refuse('入库文件不存在，请刷新后重试');
    const result = { newCount: 0, repeatCount: 0, matchedCount: 0, conflictCount: 0, permissionConflictCount: 0, barcodeCount: 0 };
    const conflictBarcodes: string[] = [];
    for (const item of params.items as WarehouseBarcode[]) {
      const { barcode } = item;
      const stored = item.id ? findParcel(data, item.id) : inFile(data, groupId, barcode);
      if (item.id && (!stored || stored.deleteTime)) return refuse('物流单不存在，请刷新后重试');
      if (stored?.settleLocked) return refuse('该物流单已生成结算单，不能修改');
      result.barcodeCount++;
      const namesake = inFile(data, groupId, barcode) ?? elsewhere(data, groupId, barcode);
      if (namesake && namesake !== stored) {
        conflictBarcodes.push(barcode);
        continue;
      }
      const matchTime = ordersIn(data, barcode).length > 0 ? moment() : '';
      if (matchTime) result.matchedCount++;
      const isProblem = item.details.some((line) => line.isProblem) ? 1 : 0;
      const values = { ...contentFrom(item), barcode, matchTime, isProblem, lastScanTime: moment(), ...(item.scanPhoto && { scanPhoto: item.scanPhoto }) } as const;
      if (stored) {
        result.repeatCount++;
        parcelLog.writeDown(c.var, stored, 'UPDATE', '修改入库');
        Object.assign(stored, values);
        continue;
      }
      result.newCount++;
      addParcel(data, {
        id: newId(),
        groupId,
        creatorId: user.id,
        firstScanTime: moment(),
        scanPhoto: '',
        remark: '',
        shortageCount: 0,
        shortageEvidence: '',
        settleLocked: false,
        aiCheckStatus: 0,
        aiCheckFailReason: '',
        deleteTime: '',
        ...values,
      });
    }
    return ok({ ...result, conflictCount: conflictBarcodes.length, conflictBarcodes, permissionConflictBarcodes: [] } satisfies BatchScanResult);
  });
