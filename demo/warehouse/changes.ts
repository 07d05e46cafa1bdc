/** Changes of waybill records: number, file, deletion and return, each with its line in the record's log. */
import { accounts } from '../accounts/accounts.ts';
import { logEntry, newChangeLog, type Asker, type FieldChange, type LogEvent } from '../change-log.ts';
import { idList, needs, newArea, ok, refuse, text } from '../area.ts';
import { id, idsArray, maybe, number, string, takes } from '../forms.ts';
import { pageOf } from '../list.ts';
import { outdateConfirms } from '../settlement/settlements.ts';
import { moment, type DataSet } from '../store.ts';
import { bindClaim } from '../settlement/claims.ts';
import { countArrivals } from './matching.ts';
import { fileContents, findNode, restoreNode } from './nodes.ts';
import { addParcel, allNumbersOf, boxesOf, comeUnder, countOf, deletedParcels, findParcel, holderOf, numbersOf, parcels, type Parcel, type ParcelItem } from './parcels.ts';
import { toRecords } from './records.ts';

const labels: Readonly<Record<string, string>> = { barcode: '物流单号', groupId: '所属文件', count: '签收商品数', isProblem: '问题单' };

/**
 * An event that is missing here has no source, and sourceOf gives undefined for it.
 */
const sources: Partial<Record<LogEvent, string>> = { CREATE: 'PDA', IMPORT: 'EXCEL_IMPORT', IMPORT_OVERRIDE: 'EXCEL_IMPORT' };
/**
 * Gives an object with the field as its only key, the shape in which the log takes changes. A
 * field without an entry in labels needs its label passed in.
 */
export const changeOf = (field: string, before: unknown, after: unknown, label = labels[field]!): Record<string, FieldChange> => ({
  [field]: { field_label: label, before, after, before_text: text(before), after_text: text(after) },
});

/**
 * The log of waybill records. A file is logged by its name and not its id, or as '' when it can't
 * be found. For a record's past, pastOf makes the scan entry out of the record itself, with the
 * time of its first scan and the name of its creator.
 */
export const parcelLog = newChangeLog<Parcel>({
  labelOf: (field) => labels[field] ?? field,
  read: (data, field, value) => (field === 'groupId' ? (findNode(data, value)?.name ?? '') : text(value)),
  pastOf: (data, { barcode, creatorId, firstScanTime: time }) => {
    const by = accounts(data).find(({ id }) => id === creatorId)?.realname;
    return [logEntry('CREATE', '扫码入库', changeOf('barcode', '', barcode), { time, by, sourceType: sources.CREATE })];
  },
  withCodes: true,
  sourceOf: (event) => sources[event],
});

/** A new record; whoever claims its number has it from now on. */
export function takeIn(asker: Asker, parcel: Parcel, event: 'CREATE' | 'IMPORT', where: string): void {
  // The parcel is added before the claims are bound, so that it is in the store when bindClaim
  // looks at its numbers.
  addParcel(asker.data, parcel);
  parcelLog.writeDown(asker, parcel, event, where, changeOf('barcode', '', parcel.barcode));
  for (const number of numbersOf(parcel.barcode)) bindClaim(asker.data, number);
}

/** What is in a parcel turns out to be something else. Goods keep their prices; what was confirmed of the whole counts no more. */
export function changeGoods(asker: Asker, parcel: Parcel, goods: Pick<Parcel, 'items' | 'schemeSnapshots'>, event: LogEvent, where: string): void {
  // Goods without a barcode are told apart by their product id.
  const codeOf = ({ barcode, productId }: ParcelItem) => barcode || productId;
  // Of a scheme the same goods may have another price.
  const keyOf = (item: ParcelItem) => `${codeOf(item)} ${item.schemeGoodsId}`;
  // Sorted, so that the same goods in another order count as the same content. Prices are not part
  // of it.
  const contentOf = ({ items }: Pick<Parcel, 'items'>) => items.map((item) => `${keyOf(item)} ${item.count}`).sort().join();
  // Both are taken before Object.assign, after which the parcel only knows the new goods.
  const [before, wasIn] = [countOf(parcel), contentOf(parcel)];
  // Each price is kept under two keys, the bare code and the code with its scheme goods: "A" and
  // "A 1". If a code occurs twice, the later item's price stands under the bare one.
  const prices = new Map(parcel.items.flatMap((item) => [codeOf(item), keyOf(item)].map((key) => [key, item.settled])));
  Object.assign(parcel, goods);
  // A price that comes with the new goods stays. Otherwise the same goods of the same scheme give
  // theirs, then the same code alone: "A 2" finds no price of its own and takes the one under "A".
  for (const item of parcel.items) item.settled ??= prices.get(keyOf(item)) ?? prices.get(codeOf(item));
  // With the content unchanged, the confirmations hold and nothing is logged, though the new items
  // are already in place.
  if (contentOf(parcel) === wasIn) return;
  outdateConfirms(asker.data, parcel);
  // The exchange is logged even if the total stays the same, then without a changed field.
  parcelLog.writeDown(asker, parcel, event, where, countOf(parcel) === before ? {} : changeOf('count', before, countOf(parcel)));
}

/** A parcel gets another number; whoever claims that has it, and whoever claims the former one waits again. */
export function renumber(asker: Asker, parcel: Parcel, barcode: string, where: string): void {
  // The former number must be read before the change overwrites it; the claims on both are looked
  // at afterwards.
  const numbers = [parcel.barcode, barcode].flatMap(numbersOf);
  parcelLog.change(asker, [parcel], { barcode }, where);
  for (const number of numbers) bindClaim(asker.data, number);
}

/** The same number may stand in the department once, or once in each file. */
export const isTaken = (data: DataSet, barcode: string, own?: Parcel): boolean =>
  comeUnder(data, barcode).some((parcel) => parcel !== own && parcel.barcode === barcode);

export const matchedRefusal = '已匹配的物流单不能改单号';

/** What stands in a bill stays as it is. */
export function billedRefusal(some: readonly Parcel[], action: string): Response | undefined {
  // One billed parcel is enough to refuse the whole selection; undefined means that the action may
  // go on.
  const billed = some.filter(({ settleLocked }) => settleLocked).length;
  return billed > 0 ? refuse(`${billed} 条物流单已生成结算单，不能${action}`) : undefined;
}

/** What hangs on the parcels that stand. */
function follow(asker: Asker, some: readonly Parcel[]): void {
  // Must run after deleteTime has been set or cleared, since arrivals and claims are worked out
  // from the parcels as they then stand.
  const numbers = allNumbersOf(asker.data, some);
  countArrivals(asker, numbers);
  for (const number of numbers) bindClaim(asker.data, number);
}

/**
 * Gives the refusal, or undefined when all is done, so a caller can add its own answer with "??".
 * A billed parcel among them stops it before the first is touched.
 */
function remove(asker: Asker, some: readonly Parcel[]): Response | undefined {
  const refusal = billedRefusal(some, '删除');
  if (refusal) return refusal;
  for (const parcel of some) {
    parcelLog.writeDown(asker, parcel, 'DELETE', '删除物流单');
    // The record is only marked, not taken out, which is why restore can bring it back.
    parcel.deleteTime = moment();
  }
  follow(asker, some);
  return undefined;
}

// The file tree learns through these two functions what a file holds and how to empty it. They are
// set when this module loads, since it already imports the tree.
fileContents.count = (data, fileId) => parcels(data).filter(({ groupId }) => groupId === fileId).length;
fileContents.remove = (asker, fileIds) => remove(asker, parcels(asker.data).filter(({ groupId }) => fileIds.includes(groupId)));

const root = '/quenta/warehouse/barcode';
const gone = (): Response => refuse('物流单不存在，请刷新后重试');

export const parcelChangeArea = newArea()
  .post(`${root}/updateNo`, takes({ id, barcode: string }), (c) => {
    const { data, params } = c.var;
    const parcel = findParcel(data, params.id);
    const barcode = text(params.barcode);
    // A deleted parcel can still be found by its id, so the mark has to be checked as well.
    if (!parcel || parcel.deleteTime) return gone();
    if (parcel.matchTime) return refuse(matchedRefusal);
    if (parcel.settleLocked) return refuse('该物流单已生成结算单，不能修改');
    // The parcel itself is left out of the search, or its present number would count as taken.
    if (isTaken(data, barcode, parcel)) return refuse(`物流单号 ${barcode} 已存在`);
    renumber(c.var, parcel, barcode, '修改物流单号');
    return ok(null, '修改成功');
  })
  .post(`${root}/delete`, needs('warehouseBarcode:delete'), (c) => {
    const { data, body } = c.var;
    // The body is a bare list of ids, not an object with named parameters, so its form is checked
    // here.
    if (!idsArray.fits(body)) return refuse(`请求体应为${idsArray.name}`);
    const wanted = new Set(idList(body));
    const found = parcels(data).filter((parcel) => wanted.has(parcel.id));
    // Ids that are not found are passed over as long as one of them is; the request is refused
    // only if none is left.
    if (found.length === 0) return gone();
    return remove(c.var, found) ?? ok(null, '删除成功');
  })
  .post(`${root}/restore`, needs('warehouseBarcode:delete'), (c) => {
    const { data, body } = c.var;
    if (!idsArray.fits(body)) return refuse(`请求体应为${idsArray.name}`);
    const found = idList(body).map((one) => findParcel(data, one));
    // One parcel after the other is checked and restored, so each is measured against those
    // restored before it in the list.
    for (const parcel of found) {
      // Catches both an unknown id and a parcel that is not deleted.
      if (!parcel?.deleteTime) return gone();
      if (parcel.mergedInto) return refuse(`物流单 ${parcel.barcode} 的商品已并入主单 ${holderOf(data, parcel).barcode}，不能恢复`);
      // Each box of the parcel has a number of its own, and one that has been taken in again
      // meanwhile is enough to refuse.
      const taken = boxesOf(data, [parcel]).find((box) => isTaken(data, box.barcode, box));
      if (taken) return refuse(`物流单号 ${taken.barcode} 已重新入库，不能恢复`);
      parcel.deleteTime = '';
      // The file may have been deleted together with its parcels, so it has to come back with
      // them.
      restoreNode(data, parcel.groupId);
      parcelLog.writeDown(c.var, parcel, 'RESTORE', '恢复物流单');
      follow(c.var, [parcel]);
    }
    return ok(null, '恢复成功');
  })
  .post(`${root}/deletedList`, takes({ pageNo: number, pageSize: number }), (c) => {
    const { data, params } = c.var;
    const page = pageOf(deletedParcels(data), { pageNo: params.pageNo, pageSize: params.pageSize });
    return ok({ ...page, records: toRecords(data, page.records) });
  })
  .post(`${root}/moveFile`, needs('warehouseBarcode:create'), takes({ ids: idsArray, targetGroupId: id }), (c) => {
    const { data, params } = c.var;
    const target = findNode(data, params.targetGroupId);
    // Only a node of type 2 can take parcels; an unknown id fails the same test.
    if (target?.nodeType !== 2) return refuse('目标文件不存在，请刷新后重试');
    const wanted = new Set(idList(params.ids));
    const found = parcels(data).filter((parcel) => wanted.has(parcel.id));
    if (found.length === 0) return gone();
    parcelLog.change(c.var, found, { groupId: target.id }, '修改所属文件');
    return ok(null, `已迁移 ${found.length} 条物流单`);
  })
  .post(`${root}/log/page`, needs('warehouseBarcode:log'), takes({ barcodeId: id, eventType: maybe(string), pageNo: number, pageSize: number }), (c) => {
    const { data, params } = c.var;
    // No look at deleteTime here: the log of a deleted parcel can still be read.
    const parcel = findParcel(data, params.barcodeId);
    if (!parcel) return gone();
    const { eventType, pageNo, pageSize } = params;
    return ok(pageOf(parcelLog.logOf(data, parcel), { eventType, pageNo, pageSize }));
  });
