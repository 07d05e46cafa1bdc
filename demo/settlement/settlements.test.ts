/*
 * Drives the demo's routes through the app's own API functions and checks who is paid for a
 * parcel, and how much, as things around it change. Each test starts from two claims still waiting
 * for their parcels and a newly made warehouse node to scan into, which the hook leaves in shared
 * variables. A test then scans a parcel under a claimed number, confirms prices for its goods, and
 * changes the number, owner, goods, bill or order. What it compares is mostly the list of
 * confirmations under a number, because amount, claimant and bill show there together.
 */
import { beforeEach, expect, test } from 'vitest';
import type { GoodsLibraryItem } from '@/api/goods-library';
import { listOrders, type Order } from '@/api/order';
import { listClaims, listSettleConfirms, type LogisticsClaim } from '@/api/settlement';
import { batchScanBarcodes, findBarcode } from '@/api/warehouse';
import { recordsOf } from '@/utils/records';
import { apiGet, apiPost, type PageResult } from '@/utils/request';
import { freshPhone, signIn } from '../../test/app';
import type { WarehouseNode } from '../warehouse/nodes';
import type { ParcelItem } from '../warehouse/parcels';

const barcodes = '/quenta/warehouse/barcode';
const groups = '/quenta/warehouse/group';
const bills = '/quenta/claimSettle/bill';
const goods = { barcode: '690001', goodsName: '苏打水', count: 2 };

let file: string;
let [mine, theirs]: LogisticsClaim[] = [];
beforeEach(async () => {
  freshPhone();
  await signIn('owner');
  // Status 0 means that no parcel has come yet, so a test can scan these numbers and watch the
  // claims find them.
  [mine, theirs] = recordsOf((await listClaims({ claimStatus: 0, pageNo: 1, pageSize: 2 })).result) as [LogisticsClaim, LogisticsClaim];
  await apiPost(`${groups}/create`, { name: '夜班', nodeType: 2 });
  // The id is looked up by name, as the answer to the creation is not read.
  file = (await apiGet<WarehouseNode[]>(`${groups}/all`)).result!.find(({ name }) => name === '夜班')!.id;
});

/**
 * What is passed in more comes last and wins: details replace the default goods, and an id saves a
 * parcel that is already there.
 */
const scan = (barcode: string, more = {}) => batchScanBarcodes(file, [{ barcode, count: 2, details: [goods], ...more }]);

/** Gives the id of the parcel, with a confirmed price of 3 for each of its two pieces. */
async function priced(barcode: string): Promise<string> {
  await scan(barcode);
  // Item ids are given out when the parcel is stored, so they are read back before a price can be
  // set.
  const { id, items } = (await findBarcode(file, barcode)).result!;
  const prices = [{ schemeGoodsId: null, componentGoodsId: null, componentBarcode: goods.barcode, unitPrice: 3 }];
  expect(await apiPost('/quenta/warehouse/settleConfirm/confirm', { selectAll: false, itemIds: [items![0]!.id], prices })).toMatchObject({ success: true });
  return String(id);
}

/**
 * The route matches the beginning of a number, so a longer number that starts the same would show
 * up too.
 */
const confirmsOf = async (claim: LogisticsClaim | undefined) => recordsOf((await listSettleConfirms({ trafficNo: claim!.trafficNo, pageNo: 1, pageSize: 5 })).result);
const statusOf = async (claim: LogisticsClaim | undefined) => recordsOf((await listClaims({ trafficNoLike: claim!.trafficNo, pageNo: 1, pageSize: 1 })).result)[0]!.claimStatus;

test('a price belongs to a parcel that stands, under its number and to its owner', async () => {
  const id = await priced(mine!.trafficNo!);
  // Two pieces at 3 make 6.
  expect(await confirmsOf(mine)).toMatchObject([{ amount: 6, claimUserId: mine!.claimUserId }]);

  // The number was mistyped.
  await apiPost(`${barcodes}/updateNo`, { id, barcode: theirs!.trafficNo });
  // A confirmation reads its number from the parcel, so after the renaming nothing is left under
  // the old one.
  expect(await confirmsOf(mine)).toEqual([]);
  // The first claim waits again and the second has found its parcel.
  expect([await statusOf(mine), await statusOf(theirs)]).toEqual([0, 1]);
  expect(await confirmsOf(theirs)).toMatchObject([{ amount: 6, claimUserId: theirs!.claimUserId }]);

  // Whoever is named with it is paid, until the claim goes to somebody else.
  await scan(theirs!.trafficNo!, { id, userId: 7 });
  // A customer named with the parcel goes before the one who claims its number.
  expect(await confirmsOf(theirs)).toMatchObject([{ claimUserId: '7' }]);
  // Changing the owner also clears the customer named with the parcel; otherwise 7 would still go
  // before 8.
  await apiPost('/quenta/logisticsClaim/changeOwner', { id: theirs!.id, claimUserId: 8, remark: '' });
  // Kept for its id, which the list no longer gives once the parcel is deleted.
  const [confirm] = await confirmsOf(theirs);
  expect(confirm).toMatchObject({ claimUserId: '8' });

  // Deleted and scanned once more, it is paid once.
  await apiPost(`${barcodes}/delete`, [id]);
  expect(await confirmsOf(theirs)).toEqual([]);
  // An id remembered from before the deletion must not get into a bill.
  expect(await apiPost(`${bills}/createFromConfirms`, { confirmIds: [confirm!.id], mergeByClaimUser: true })).toMatchObject({ success: false, message: '所选记录不存在，请刷新后重试' });
  await priced(theirs!.trafficNo!);
  // The confirmation of the deleted parcel must not come back beside the new one, or the goods
  // would be paid twice.
  expect(await confirmsOf(theirs)).toHaveLength(1);
});

test('goods that have changed wait for a price of their own, also when that of others in their parcel is confirmed', async () => {
  const other = { barcode: '690002', goodsName: '汽水', count: 1 };
  const setPrices = async (unitPrice: number, ...some: { barcode: string }[]) => {
    // Items are read afresh on each call, so that the ids are those of the parcel as last saved.
    const items = (await findBarcode(file, mine!.trafficNo!)).result!.items!.filter(({ barcode }) => some.some((one) => one.barcode === barcode));
    const prices = items.map(({ barcode }) => ({ schemeGoodsId: null, componentGoodsId: null, componentBarcode: barcode, unitPrice }));
    await apiPost('/quenta/warehouse/settleConfirm/confirm', { selectAll: false, itemIds: items.map(({ id }) => id), prices });
  };
  await scan(mine!.trafficNo!, { details: [goods, other] });
  await setPrices(3, goods, other);
  const { id } = (await findBarcode(file, mine!.trafficNo!)).result!;
  // One kind of goods goes from 2 pieces to 30 while the other stays the same.
  await scan(mine!.trafficNo!, { id, details: [{ ...goods, count: 30 }, other] });
  // Only the unchanged goods get a new price. In binary 1.005 lies just below its written value,
  // so plain rounding to cents would give 1 instead of 1.01.
  await setPrices(1.005, other);
  // The changed goods keep their old 6, not 90 for 30 pieces, and syncStatus 3 keeps them out of
  // new bills. The renewed confirmation comes first because confirmGoods puts new ones ahead of
  // those it keeps.
  const confirmed = [{ goodsBarcode: other.barcode, amount: 1.01, syncStatus: 0 }, { goodsBarcode: goods.barcode, amount: 6, syncStatus: 3 }];
  expect(await confirmsOf(mine)).toMatchObject(confirmed);
});

test('what a bill holds stays as it is until the bill is given up', async () => {
  const id = await priced(mine!.trafficNo!);
  const [confirm] = await confirmsOf(mine);
  await apiPost(`${bills}/createFromConfirms`, { confirmIds: [confirm!.id], mergeByClaimUser: true });
  const { billId } = (await confirmsOf(mine))[0]!;
  const itemIds = (await findBarcode(file, mine!.trafficNo!)).result!.items!.map((item) => item.id);
  // Lines of a locked parcel are dropped from the choice, so there is nothing to set a price for.
  expect(await apiPost(`${barcodes}/settlePrice/groups`, { selectAll: false, itemIds })).toMatchObject({ result: [] });
  // The same calls run twice: refused while the bill stands, then accepted once it is cancelled.
  // The messages serve the first round and also sort out the deletions in the second.
  const calls: [path: string, body: unknown, refusal: string][] = [
    [`${barcodes}/updateNo`, { id, barcode: 'SF777000311' }, '该物流单已生成结算单，不能修改'],
    [`${barcodes}/batchScan`, { groupId: file, items: [{ id, barcode: mine!.trafficNo, count: 1, userId: 7, details: [] }] }, '该物流单已生成结算单，不能修改'],
    ['/quenta/logisticsClaim/changeOwner', { id: mine!.id, claimUserId: 8, remark: '' }, '该物流单已生成结算单，不能改归属'],
    [`${barcodes}/delete`, [id], '1 条物流单已生成结算单，不能删除'],
    [`${groups}/delete`, [file], '1 条物流单已生成结算单，不能删除'],
  ];
  for (const [path, body, message] of calls) expect(await apiPost(path, body), path).toMatchObject({ success: false, message });
  // Customers 7 and 8 from the refused calls must have left no trace.
  expect(await confirmsOf(mine)).toMatchObject([{ billId, claimUserId: mine!.claimUserId }]);

  await apiPost(`${bills}/cancel`, { id: billId });
  // Messages that start with 1 belong to the two deletions. They are left out here, since the
  // other calls need the parcel to be there still.
  for (const [path, body] of calls.filter(([, , message]) => !message.startsWith('1'))) expect(await apiPost(path, body), path).toMatchObject({ success: true });
  // Deleting the node takes the parcel with it, and its confirmations vanish from the list.
  expect(await apiPost(`${groups}/delete`, [file])).toMatchObject({ success: true });
  expect(await confirmsOf(mine)).toEqual([]);
});

test('what an order claims is its customer\'s, also when the number or the customer was wrong', async () => {
  const trafficNo = 'SF777000321';
  const some = recordsOf((await listOrders({ pageNo: 1, pageSize: 50 })).result);
  const wrong = some[0]!;
  // The second order needs another customer than the first, and not 9, or a step could pass
  // without any change of claimant.
  const right = some.find(({ userId }) => userId !== wrong.userId && userId !== '9')!;
  const setNumber = ({ id }: Order, fieldValue: string) => apiPost('/quenta/qntOrder/batchUpdateField', { ids: [id], fieldName: 'traffic_order_no', fieldValue });
  // Each step builds on the one before. With no order left the claim goes and nobody is paid; when
  // the first order reports the number again, 9 keeps the claim because an order of theirs still
  // has it; once that order is deleted, the claim falls to the customer of the remaining one.
  const steps: [step: string, call: () => Promise<unknown>, owner: unknown][] = [
    ['mistyped', () => setNumber(wrong, trafficNo), wrong.userId],
    ['taken back', () => setNumber(wrong, ''), null],
    ['put right', () => setNumber(right, trafficNo), right.userId],
    ['another customer', () => apiPost('/quenta/qntOrder/batchUpdateUserId', { ids: [right.id], userId: '9' }), '9'],
    ['reported once more', () => setNumber(wrong, trafficNo), '9'],
    ['the first one deleted', () => apiPost('/quenta/qntOrder/deleteBatchByBody', { ids: [right.id], deleteReason: '重复' }), wrong.userId],
  ];
  // The price is confirmed before any step, so one confirmation lasts through all of them and only
  // its claimant changes.
  await priced(trafficNo);
  for (const [step, call, claimUserId] of steps) {
    await call();
    expect(await confirmsOf({ trafficNo } as LogisticsClaim), step).toMatchObject([{ claimUserId }]);
  }
});

test('a scheme that a parcel holds twice is paid once, and its goods keep their price beside the same ones alone', async () => {
  const { id: goodsId, barcode: schemeBarcode, goodsName: schemeGoodsName, schemeItems } = (
    await apiGet<PageResult<GoodsLibraryItem>>('/quenta/qntGoodsLibrary/pickerList', { goodsType: 2, pageNo: 1, pageSize: 1 })
  ).result!.records[0]!;
  const parts = schemeItems!.map(({ componentBarcode, componentGoodsName }) => ({ barcode: componentBarcode, goodsName: componentGoodsName, schemeGoodsId: goodsId, count: 1 }));
  const set = { goodsId, schemeBarcode, schemeGoodsName, schemeQty: 1, items: [] };
  // Two full sets of the scheme, and its first component once more on its own.
  const content = { details: [...parts, ...parts, { ...parts[0], schemeGoodsId: null }], schemeSnapshots: [set, set] };
  const trafficNo = mine!.trafficNo!;
  await scan(trafficNo, content);
  const { id, items } = (await findBarcode(file, trafficNo)).result!;
  // Both sets send the same key and price, so the repeated entries do no harm. The lone piece has
  // no scheme and so a key of its own, with 5.
  const prices = items!.map(({ schemeGoodsId, barcode }) => ({ schemeGoodsId, componentGoodsId: null, componentBarcode: barcode, unitPrice: schemeGoodsId ? 3 : 5 }));
  await apiPost('/quenta/warehouse/settleConfirm/confirm', { selectAll: false, itemIds: items!.map((item) => item.id), prices });
  // Two sets of parts at 3 each make 6 for every part; a scheme of four would come to 24. Schemes
  // are listed before single goods.
  const confirmed = [{ goodsBarcode: schemeBarcode, qty: 2, amount: 6 * parts.length }, { goodsBarcode: parts[0]!.barcode, qty: 1, amount: 5 }];
  expect(await confirmsOf(mine)).toMatchObject(confirmed);

  // Saved untouched.
  await scan(trafficNo, { id, ...content });
  const settled = (await findBarcode(file, trafficNo)).result!.items as ParcelItem[];
  // The lone piece shares its barcode with one in the sets, so prices carried over by barcode
  // alone would mix up 3 and 5.
  expect(settled.map((item) => item.settled?.price)).toEqual([...parts, ...parts].map(() => 3).concat(5));
});
