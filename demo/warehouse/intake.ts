/** Takes parcels in: whether a number is known, what its orders expect in it, and the write itself. */
import type { BatchScanResult, BarcodeExistsResult, MatchPreview, WarehouseBarcode, WarehouseBarcodeItem } from '../../src/api/warehouse.ts';
import { needs, newArea, ok, refuse, text } from '../area.ts';
import { departFeature } from '../departments/departments.ts';
import { id, idNumber, listOf, number, string, takes } from '../forms.ts';
import { goods, schemeOf } from '../goods/goods.ts';
import { factsOf } from '../orders/facts.ts';
import { ordersFor } from '../orders/waybills.ts';
import { findProduct } from '../products/products.ts';
import { billOf } from '../settlement/settlements.ts';
import { moment, newId, type DataSet } from '../store.ts';
import { changeGoods, matchedRefusal, parcelLog, renumber, takeIn } from './changes.ts';
import { matchParcels } from './matching.ts';
import { findNode } from './nodes.ts';
import { comeUnder, findParcel, holderOf, newItem, type Parcel, type ParcelItem, type Snapshot } from './parcels.ts';
import { toRecords } from './records.ts';

/** A number may stand in the department once, or once in each file. */
const isOncePerFile = (data: DataSet): boolean => Number(departFeature(data).warehouseFileUniqueMode) === 1;

/** The one in this file before others; of a box that was merged, the record that holds its goods. */
function known(data: DataSet, barcode: string, groupId: string): Parcel | undefined {
  // The exact comparison drops whatever else comeUnder brings. The holder is looked up after it,
  // so the record returned may bear another number than the one asked for.
  const all = comeUnder(data, barcode).filter((parcel) => parcel.barcode === barcode).map((parcel) => holderOf(data, parcel));
  // With no record in the given file, the first from another file is returned, so a result does
  // not prove that the number is here: callers compare groupId.
  return all.find((parcel) => parcel.groupId === groupId) ?? all[0];
}

/**
 * A file in a folder reads like "2026年12月 / 嘉定仓 12月20日", a file at the top gives its name alone,
 * and one that is not in the catalogue gives an empty string. Just the nearest folder is named.
 */
function placeOf(data: DataSet, { groupId }: Parcel): string {
  const file = findNode(data, groupId);
  const folder = file?.parentId ? findNode(data, file.parentId) : undefined;
  return [folder?.name, file?.name].filter(Boolean).join(' / ');
}

function previewOf(data: DataSet, groupId: string, barcode: string): MatchPreview {
  const facts = factsOf(data);
  const expected = ordersFor(data, barcode).map((order) => {
    const product = facts.product(order);
    // The scheme is asked for by the order's own gmtCreate, not by the present moment, so two
    // orders of one product may expect different schemes.
    return { order, product, scheme: schemeOf(data, product, order.gmtCreate) };
  });
  const found = known(data, barcode, groupId);
  const isHere = found?.groupId === groupId;
  // A record in another file is a duplicate only while the department wants a number once overall;
  // with once per file it is not reported.
  const isElsewhere = found !== undefined && !isHere && !isOncePerFile(data);
  // Keyed by scheme id, so a scheme that several orders expect is listed once: orders with schemes
  // 7, 7 and none give one entry.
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
      expectedSchemeName: scheme?.goodsName ?? (text(product.goodsName) || product.name),
      expectedGroups: order.mcount,
      expectedGoodsBarcode: scheme?.barcode ?? text(product.barcode),
      expectedItems: scheme?.schemeItems.map(({ componentBarcode, componentGoodsName, requiredQty }) => ({ componentBarcode, componentGoodsName, requiredQty })),
    })),
    schemes: [...schemes.values()].map(({ id: goodsId, barcode: schemeBarcode, goodsName: schemeGoodsName, schemeItems }) => ({
      goodsId,
      schemeBarcode,
      schemeGoodsName,
      items: schemeItems,
    })),
    existingRecordId: isHere ? found.id : null,
    departmentDuplicate: isElsewhere,
    duplicateLocation: isElsewhere ? placeOf(data, found) : '',
    warnings: [],
  };
}

const idText = (value: unknown): string | null => text(value) || null;

/** Only what a line of goods has; what wasn't sent is empty, or what the server knows of the product or the barcode. */
export function itemFrom(data: DataSet, line: WarehouseBarcodeItem): ParcelItem {
  const blank = newItem({});
  // The blank item doubles as the list of permitted keys. Null and undefined are dropped so that
  // they can't overwrite its defaults, while zero and empty strings pass. A sent id is never taken
  // over.
  const sent = Object.entries(line).filter(([key, value]) => key !== 'id' && key in blank && value !== null && value !== undefined);
  const productId = idText(line.productId);
  const barcode = text(line.barcode) || text(productId && findProduct(data, productId)?.barcode);
  // Later entries win, so the cleaned fields must stay below the sent ones. The search for a
  // component by barcode runs only when neither a component nor a product was named. A count that
  // is no number becomes 0.
  return {
    ...blank,
    ...(Object.fromEntries(sent) as Partial<ParcelItem>),
    barcode,
    productId,
    schemeGoodsId: idText(line.schemeGoodsId),
    componentGoodsId: idText(line.componentGoodsId) ?? (productId ? null : idText(goods(data).find((item) => item.barcode === barcode)?.id)),
    count: Number(line.count) || 0,
    evidence: text(line.evidence),
  };
}

/**
 * The new id comes last and so replaces one that was sent along in the rest. A missing list of
 * items becomes an empty one.
 */
export const snapshotFrom = (snapshot: object): Snapshot => {
  const { goodsId, items = [], ...rest } = snapshot as Snapshot;
  return { ...rest, goodsId: text(goodsId), items: items.map((part) => ({ ...part, componentGoodsId: idText(part.componentGoodsId) })), id: newId() };
};

const root = '/quenta/warehouse/barcode';
/**
 * Stored ids are strings, which is why the handlers pass groupId through text before they compare
 * it.
 */
const asked = takes({ groupId: idNumber, barcode: string });

export const parcelIntakeArea = newArea()
  .post(`${root}/find`, asked, (c) => {
    const { data, params } = c.var;
    const found = known(data, text(params.barcode), text(params.groupId));
    // A record in another file is answered with null here; the exists route is the one that tells
    // of it.
    return ok(found?.groupId === text(params.groupId) ? toRecords(data, [found])[0] : null);
  })
  .post(`${root}/exists`, asked, (c) => {
    const { data, params } = c.var;
    const found = known(data, text(params.barcode), text(params.groupId));
    if (!found) return ok({ exists: false, barcode: text(params.barcode) } satisfies BarcodeExistsResult);
    return ok({
      exists: true,
      barcode: found.barcode,
      sameGroup: found.groupId === text(params.groupId),
      fileUniqueMode: isOncePerFile(data),
      settleLocked: found.settleLocked,
      settleBillNo: billOf(data, found)?.billNo ?? '',
      locationLabel: placeOf(data, found),
      recordId: found.id,
      groupId: found.groupId,
      fileName: findNode(data, found.groupId)?.name,
    } satisfies BarcodeExistsResult);
  })
  .post(`${root}/matchPreview`, asked, (c) => ok(previewOf(c.var.data, text(c.var.params.groupId), text(c.var.params.barcode))))
  .get(`${root}/detail`, takes({ id }), (c) => {
    const { data, params } = c.var;
    const parcel = findParcel(data, params.id);
    if (!parcel || parcel.deleteTime) return refuse('物流单不存在，请刷新后重试');
    const { items, schemeSnapshots, ...barcode } = toRecords(data, [parcel])[0]!;
    return ok({ barcode, items, schemeSnapshots, preview: previewOf(data, parcel.groupId, parcel.barcode) });
  })
  .post(`${root}/batchScan`, needs('warehouseBarcode:create'), takes({ groupId: idNumber, items: listOf({ barcode: string, count: number }) }), (c) => {
    const { data, user, params } = c.var;
    const groupId = text(params.groupId);
    if (findNode(data, groupId)?.nodeType !== 2) return refuse('入库文件不存在，请刷新后重试');
    const items = params.items as WarehouseBarcode[];
    // An id goes before the barcode, so a row with an id can bring a new number for its record.
    // Without an id, the number itself decides.
    const targetOf = (item: WarehouseBarcode) => (item.id ? findParcel(data, item.id) : known(data, item.barcode, groupId));
    // All or nothing, where something is wrong with the request itself.
    for (const item of items) {
      // This pass changes nothing, so a refusal in it leaves no row half done. Numbers that clash
      // are no reason to refuse: the second pass collects them and goes on.
      const target = targetOf(item);
      if (item.id && (!target || target.deleteTime)) return refuse('物流单不存在，请刷新后重试');
      // A locked record stops the batch only if it lies in this file. One in another file isn't
      // touched by the write below.
      if (target?.settleLocked && target.groupId === groupId) return refuse('该物流单已生成结算单，不能修改');
      if (item.id && target?.matchTime && target.groupId === groupId && target.barcode !== item.barcode) return refuse(matchedRefusal);
    }

    // Each row adds to exactly one of these: of 5 rows with 1 conflict and 2 stored records, 2 are
    // new.
    const result = { newCount: 0, repeatCount: 0, conflictBarcodes: [] as string[] };
    const taken: Parcel[] = [];
    for (const item of items) {
      const { barcode } = item;
      // Looked up again because earlier rows may have changed the answer. If a new number is sent
      // twice, the first row creates the record and the second finds it, which gives newCount 1
      // and repeatCount 1.
      const target = targetOf(item);
      // Without an id the number must be the record's own. A box merged into another number leads
      // to its holder, which must not be overwritten by a scan of the box; stored stays undefined
      // and the row ends as a conflict.
      const stored = target?.groupId === groupId && (item.id || target.barcode === barcode) ? target : undefined;
      const namesake = known(data, barcode, groupId);
      // Another record with this number in the same file is a conflict in either mode. In a
      // different file it is one only if numbers are not unique per file.
      if (namesake && namesake !== stored && (namesake.groupId === groupId || !isOncePerFile(data))) {
        result.conflictBarcodes.push(barcode);
        continue;
      }
      const goodsIn = { items: item.details.map((line) => itemFrom(data, line)), schemeSnapshots: (item.schemeSnapshots ?? []).map(snapshotFrom) };
      const named = text(item.userId);
      // A userId equal to the one the record already shows counts as no change, so the stored
      // ownerId stays as it is, even when empty. This has to be read before the record is changed.
      const isOwner = stored && named === text(toRecords(data, [stored])[0]!.userId);
      const content = {
        ownerId: named && !isOwner ? named : stored?.ownerId,
        // A parcel that is only changed keeps its photo.
        scanPhoto: item.scanPhoto || (stored?.scanPhoto ?? ''),
        remark: text(item.remark),
        shortageCount: Number(item.shortageCount) || 0,
        shortageEvidence: text(item.shortageEvidence),
        lastScanTime: moment(),
      };
      // One flagged line is enough to mark the whole parcel.
      const isProblem = item.isProblem || item.details.some((line) => Number(line.isProblem)) ? 1 : 0;
      if (stored) {
        result.repeatCount++;
        renumber(c.var, stored, barcode, '修改入库');
        // The problem mark is kept out of content because it goes through the log, while content
        // is assigned directly.
        parcelLog.change(c.var, [stored], { isProblem }, '修改入库');
        Object.assign(stored, content);
        changeGoods(c.var, stored, goodsIn, 'UPDATE', '修改入库');
      } else {
        result.newCount++;
        // A new parcel starts without a matchTime; matchParcels sets it after the loop if an order
        // expects the number.
        const parcel: Parcel = {
          ...goodsIn,
          ...content,
          id: newId(),
          barcode,
          groupId,
          creatorId: user.id,
          firstScanTime: moment(),
          matchTime: '',
          isProblem,
          settleLocked: false,
          aiCheckStatus: 0,
          aiCheckFailReason: '',
          deleteTime: '',
        };
        takeIn(c.var, parcel, 'CREATE', '扫码入库');
      }
      // Asked for again instead of pushing the parcel itself, so that for a merged box the record
      // that holds its goods is matched.
      taken.push(known(data, barcode, groupId)!);
    }
    // Matching runs once, after the last row is written, so the arrivals of the orders are counted
    // with the whole batch in place.
    return ok({
      ...result,
      matchedCount: matchParcels(c.var, taken),
      barcodeCount: items.length,
      conflictCount: result.conflictBarcodes.length,
      permissionConflictCount: 0,
      permissionConflictBarcodes: [],
    } satisfies BatchScanResult);
  });
