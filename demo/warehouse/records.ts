/** A waybill record as it travels: with its file, who took it in, and its orders. */
import type { WarehouseRecord } from '../../src/api/warehouse.ts';
import { accounts } from '../accounts/accounts.ts';
import { ordersFor } from '../orders/waybills.ts';
import { ownersOf } from '../settlement/claims.ts';
import type { DataSet } from '../store.ts';
import { conversionsOf } from './conversions.ts';
import { countOf, isLibraryMode, nodesById, type Parcel } from './parcels.ts';

/** 0 without a scheme, 1 sets are incomplete, 2 complete, 3 with a problem. */
export function schemeStatusOf({ schemeSnapshots, items }: Parcel): number {
  // Without a snapshot the lines are not looked at: a parcel of loose goods gets 0 even when one
  // of them has a problem.
  if (schemeSnapshots.length === 0) return 0;
  // Tested before the quantities, so a problem on one line outranks both complete and incomplete
  // sets.
  if (items.some(({ isProblem }) => isProblem)) return 3;
  // With requiredQty 2 and schemeQty 3 a component needs 6 pieces; an actualQty of 5 makes the
  // whole parcel 1, whatever its other components hold.
  return schemeSnapshots.some(({ schemeQty, items }) => items.some(({ requiredQty, actualQty }) => actualQty < requiredQty * schemeQty)) ? 1 : 2;
}

/**
 * Both lists are indexed by the result of schemeStatusOf, so their order must follow its numbers 0
 * to 3.
 */
const schemeTexts = ['', '待齐套', '已齐套', '履约问题'];
const schemeTags = ['', 'PENDING', 'DONE', 'PROBLEM'];

/** 2: it belongs to several orders, and nobody can tell what is whose. */
export const allocationOf = ({ matchTime, isProblem }: Parcel, orderCount: number): number => (!matchTime ? 0 : orderCount > 1 && isProblem ? 2 : 1);

/**
 * Keeps the order of the list and gives one record for each parcel. The lookups are built once,
 * ahead of the loop, because they serve every parcel.
 */
export function toRecords(data: DataSet, list: readonly Parcel[]): WarehouseRecord[] {
  const nodes = nodesById(data);
  const colleagues = new Map(accounts(data).map((account) => [account.id, account]));
  const ownerOf = ownersOf(data);
  const library = isLibraryMode(data);
  return list.map((parcel) => {
    const file = nodes.get(parcel.groupId);
    const creator = colleagues.get(parcel.creatorId);
    // Orders are looked up only once matchTime is set. An unmatched parcel therefore travels with
    // no order numbers, a relatedOrderCount of 0 and a relatedOrderType of null.
    const related = parcel.matchTime ? ordersFor(data, parcel.barcode) : [];
    const scheme = schemeStatusOf(parcel);
    const allocationStatus = allocationOf(parcel, related.length);
    const conversions = conversionsOf(data, parcel);
    const owner = ownerOf(parcel);
    const names = parcel.schemeSnapshots.map(({ schemeGoodsName, schemeQty }) => `${schemeGoodsName} × ${schemeQty}`);
    // The spread is shallow: items and schemeSnapshots in the record are the parcel's own arrays,
    // so changing them there changes the stored parcel.
    return {
      ...parcel,
      count: countOf(parcel),
      trafficOrderNo: parcel.barcode,
      folderName: (file?.parentId && nodes.get(file.parentId)?.name) || '',
      fileName: file?.name ?? '',
      createBy: creator?.username ?? '',
      creatorName: creator?.realname ?? '',
      userId: owner?.id ?? null,
      userName: owner ? owner.realname || owner.account : '',
      matchStatus: parcel.matchTime ? 1 : 0,
      orderNos: related.map(({ orderNo }) => orderNo),
      relatedOrderNos: related.map(({ orderNo }) => orderNo),
      relatedOrderCount: related.length,
      relatedOrderType: related.length === 0 ? null : library ? (scheme > 0 ? 2 : 3) : 1,
      allocationStatus,
      allocationRemark: allocationStatus === 2 ? '同一物流单对应多个订单，数量无法分配' : '',
      schemeStatusText: schemeTexts[scheme],
      schemeStatusTag: schemeTags[scheme],
      schemeRelatedSummary: names.length > 0 ? `方案：${names.join('、')}` : '',
      schemeConvertLogCount: conversions.length,
      schemeConvertLogId: conversions[0]?.id,
    };
  });
}
