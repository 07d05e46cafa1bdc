/**
 * The waybill records: one state behind every call of the warehouse. Most are parcels of orders that have come, some
 * wait to be matched, some belong to nobody.
 */
import { staff } from '../accounts/accounts.ts';
import { roleIdOf } from '../accounts/permissions.ts';
import { departFeature } from '../departments/departments.ts';
import { goods, schemeOf, type GoodsItem } from '../goods/goods.ts';
import type { Order } from '../orders/order.ts';
import { firstOrders } from '../orders/orders.ts';
import { picture } from '../pictures.ts';
import { products, type StoredProduct } from '../products/products.ts';
import { newId, seeded, type DataSet } from '../store.ts';
import { warehouseNodes, type WarehouseNode } from './nodes.ts';
import { sampleParcels } from './samples.ts';

export interface ParcelItem {
  id: string;
  /** Goods of the library are known by it. */
  barcode: string;
  goodsName: string;
  /** Products, where the department takes them in. */
  productId: string | null;
  productName: string;
  componentGoodsId: string | null;
  schemeGoodsId: string | null;
  count: number;
  isProblem: 0 | 1;
  shortageCount: number;
  shortageEvidence: string;
  evidence: string;
  remark: string;
  remarkText: string;
  remarkImage: string;
  autoRemark: string;
  /** The price that somebody has confirmed for a piece; none yet when it is absent. */
  settled?: { price: number; by: string; time: string };
}

export interface Snapshot {
  id: string;
  goodsId: string;
  schemeBarcode: string;
  schemeGoodsName: string;
  schemeQty: number;
  items: {
    componentGoodsId: string | null;
    componentBarcode: string;
    componentGoodsName: string;
    requiredQty: number;
    actualQty: number;
    manualAdjusted: 0 | 1;
  }[];
}

export interface Parcel {
  id: string;
  barcode: string;
  /** The file that holds it. */
  groupId: string;
  /** Id of an account. */
  creatorId: string;
  /** The customer that was named when it was taken in; else whoever claims it owns it. */
  ownerId?: string;
  firstScanTime: string;
  lastScanTime: string;
  /** Empty until it is matched to orders. */
  matchTime: string;
  items: ParcelItem[];
  schemeSnapshots: Snapshot[];
  scanPhoto: string;
  isProblem: 0 | 1;
  remark: string;
  shortageCount: number;
  shortageEvidence: string;
  /** Stands in a settlement bill. */
  settleLocked: boolean;
  aiCheckStatus: number;
  aiCheckFailReason: string;
  /** Empty unless it lies in the bin. */
  deleteTime: string;
  /** Id of the record that a conversion has put its goods into. */
  mergedInto?: string;
}

export const isLibraryMode = (data: DataSet): boolean => Number(departFeature(data).warehouseMatchRule) === 2;

export const newItem = (values: Partial<ParcelItem>): ParcelItem => ({
  id: newId(),
  barcode: '',
  goodsName: '',
  productId: null,
  productName: '',
  componentGoodsId: null,
  schemeGoodsId: null,
  count: 1,
  isProblem: 0,
  shortageCount: 0,
  shortageEvidence: '',
  evidence: '',
  remark: '',
  remarkText: '',
  remarkImage: '',
  autoRemark: '',
  ...values,
});

/** A scheme's components for so many sets, as lines and as the snapshot that groups them. */
export function setsOf(scheme: GoodsItem, sets: number, missing = 0): Pick<Parcel, 'items' | 'schemeSnapshots'> {
  const parts = scheme.schemeItems.map((part, index) => ({
    componentGoodsId: part.componentGoodsId === null ? null : String(part.componentGoodsId),
    componentBarcode: part.componentBarcode,
    componentGoodsName: part.componentGoodsName,
    requiredQty: part.requiredQty,
    actualQty: part.requiredQty * sets - (index === 0 ? missing : 0),
    manualAdjusted: 0 as const,
  }));
  return {
    items: parts.map(({ componentBarcode, componentGoodsName, componentGoodsId, actualQty }) =>
      newItem({ barcode: componentBarcode, goodsName: componentGoodsName, componentGoodsId, schemeGoodsId: String(scheme.id), count: actualQty }),
    ),
    schemeSnapshots: [
      { id: newId(), goodsId: String(scheme.id), schemeBarcode: scheme.barcode, schemeGoodsName: scheme.goodsName, schemeQty: sets, items: parts },
    ],
  };
}

const firstSize = 5000;
const problems = ['外箱破损，少一件', '条码与面单不符', '规格错发，待退回', '少配件，已拍照'];
const aiDoubts = ['图中数量与录入不一致：识别 2 件，录入 3 件', '图片模糊，无法识别商品'];
const strangers = ['YT', 'ZTO', 'JD', 'YD', 'JT'];

/** What a parcel holds of an order. */
interface Share {
  order: Order;
  pieces: number;
}

function seedParcels(data: DataSet): Parcel[] {
  const library = isLibraryMode(data);
  const people = staff(data).filter(({ username, roleIds }) => username === 'owner' || roleIds.includes(roleIdOf('packer')));
  const files = warehouseNodes(data).filter(({ nodeType }) => nodeType === 2);
  const productById = new Map(products(data).map((product) => [String(product.id), product]));
  const sold = products(data).slice(0, 40);
  const schemes = new Map<StoredProduct, GoodsItem | undefined>();
  const singles = goods(data).filter(({ goodsType }) => goodsType === 1);
  const prices = new Map(singles.map(({ barcode, unitPrice }) => [barcode, unitPrice]));
  // The newest files hold what came last; a few hold most.
  const byAge = [...files].sort((a, b) => (a.createTime < b.createTime ? 1 : -1));

  function contentOf({ order, pieces: count }: Share, missing: number): Pick<Parcel, 'items' | 'schemeSnapshots'> {
    const product = productById.get(order.productId);
    if (!library || !product) {
      const item = newItem({ productId: order.productId, productName: order.productName, barcode: String(product?.barcode ?? ''), count });
      return { items: [item], schemeSnapshots: [] };
    }
    if (!schemes.has(product)) schemes.set(product, schemeOf(data, product, order.gmtCreate));
    const scheme = schemes.get(product);
    if (scheme) return setsOf(scheme, count, missing);
    return { items: [newItem({ barcode: String(product.barcode ?? ''), goodsName: product.goodsName || product.name, count })], schemeSnapshots: [] };
  }

  function strangeContent(index: number): Pick<Parcel, 'items' | 'schemeSnapshots'> {
    const items = Array.from({ length: 1 + (index % 7 === 0 ? 3 : index % 2) }, (_, place) => {
      const one = (index * 7 + place * 11) % singles.length;
      const { id, barcode, goodsName } = singles[one]!;
      const product = sold[one % sold.length]!;
      return library
        ? newItem({ barcode, goodsName, componentGoodsId: String(id), count: 1 + (index % 3) })
        : newItem({ productId: String(product.id), productName: product.name, barcode: String(product.barcode ?? ''), count: 1 + (index % 3) });
    });
    return { items, schemeSnapshots: [] };
  }

  let count = 0;
  function parcel(barcode: string, content: Pick<Parcel, 'items' | 'schemeSnapshots'>, more: Partial<Parcel> = {}): Parcel {
    const index = count++;
    const file = byAge[Math.min(byAge.length - 1, Math.floor((index / firstSize) * byAge.length))]!;
    const minute = 1079 - (index % 540);
    const clock = `${String(Math.floor(minute / 60)).padStart(2, '0')}:${String(minute % 60).padStart(2, '0')}:${String(59 - (index % 60)).padStart(2, '0')}`;
    const time = `${file.createTime.slice(0, 10)} ${clock}`;
    const isProblem = index % 23 === 11 ? 1 : 0;
    if (isProblem) Object.assign(content.items[0]!, { isProblem: 1, remark: problems[index % problems.length], shortageCount: index % 2 });
    const photo = index % 3 === 1 ? picture('parcel', barcode) : '';
    // What the library has no price for still waits for one.
    for (const item of content.items) {
      const price = prices.get(item.barcode);
      if (price) item.settled = { price, by: '周岚', time };
    }
    return {
      id: newId(),
      barcode,
      groupId: file.id,
      creatorId: people[index % people.length]!.id,
      firstScanTime: time,
      lastScanTime: time,
      matchTime: '',
      ...content,
      scanPhoto: photo,
      isProblem,
      remark: isProblem ? problems[index % problems.length]! : '',
      shortageCount: isProblem && index % 2 ? 1 : 0,
      shortageEvidence: '',
      settleLocked: false,
      aiCheckStatus: photo ? [1, 1, 1, 2, 0, 3, 4][index % 7]! : 0,
      aiCheckFailReason: photo && [2, 3].includes([1, 1, 1, 2, 0, 3, 4][index % 7]!) ? aiDoubts[index % 2]! : '',
      deleteTime: '',
      ...more,
    };
  }

  const come = new Map<string, Share[]>();
  const waiting = new Map<string, Share[]>();
  for (const order of firstOrders(data)) {
    if (!order.trafficOrderNo) continue;
    const state = order.combinedTrafficStatus;
    order.trafficOrderNo.split(',').forEach((number, index, all) => {
      const target = state === 3 || state === 5 || (state === 2 && index === 0) ? come : waiting;
      // Of several parcels the first holds what the others leave.
      const share = { order, pieces: index === 0 ? order.mcount - all.length + 1 : 1 };
      const sharing = target.get(number);
      if (sharing) sharing.push(share);
      else target.set(number, [share]);
    });
  }
  const joined = (sharing: readonly Share[], missing = 0) => {
    const parts = sharing.map((share) => contentOf(share, missing));
    return { items: parts.flatMap(({ items }) => items), schemeSnapshots: parts.flatMap(({ schemeSnapshots }) => schemeSnapshots) };
  };

  const list: Parcel[] = [
    parcel(sampleParcels.unmatched, strangeContent(1)),
    parcel(sampleParcels.locked, strangeContent(2), { settleLocked: true }),
    parcel(sampleParcels.single, strangeContent(4)),
    parcel(sampleParcels.problem, strangeContent(5), {
      isProblem: 1,
      remark: problems[0]!,
      scanPhoto: ['正面', '侧面', '面单', '内件'].map((side) => picture('parcel', `${sampleParcels.problem} ${side}`)).join(),
      aiCheckStatus: 2,
      aiCheckFailReason: aiDoubts[0]!,
    }),
  ];
  // Orders that still wait for what has been scanned already: a match finds them.
  for (const [number, sharing] of [...waiting].slice(0, 60)) list.push(parcel(number, joined(sharing)));
  for (const [number, sharing] of come) {
    if (list.length >= firstSize - 600) break;
    const one = parcel(number, joined(sharing, list.length % 17 === 5 ? 1 : 0));
    one.matchTime = one.firstScanTime;
    // Orders and parcels agree on what is wrong.
    const isProblem = sharing.some(({ order }) => order.combinedTrafficStatus === 5);
    Object.assign(one, { isProblem: Number(isProblem), remark: isProblem ? problems[0]! : '' });
    for (const item of one.items) Object.assign(item, { isProblem: one.isProblem, remark: one.remark, shortageCount: 0 });
    one.settleLocked = list.length % 3 === 1 && one.items.every(({ settled }) => settled);
    list.push(one);
  }
  while (list.length < firstSize) {
    const index = list.length;
    list.push(parcel(`${strangers[index % strangers.length]}${String(88_300_000_000 + index * 7919)}`, strangeContent(index)));
  }
  return list.sort((a, b) => (a.firstScanTime < b.firstScanTime ? 1 : -1));
}

const byMode = seeded(() => new Map<boolean, { all: Parcel[]; first: readonly Parcel[] }>());

/** A department that changes its way of working has other parcels. */
function ofMode(data: DataSet) {
  const library = isLibraryMode(data);
  const known = byMode(data).get(library);
  if (known) return known;
  const first = seedParcels(data);
  const parts = { all: [...first], first };
  byMode(data).set(library, parts);
  return parts;
}

/** All that were ever taken in, newest first. */
const everything = (data: DataSet): Parcel[] => ofMode(data).all;
/** Those that the data set began with: the others have no past. */
export const firstParcels = (data: DataSet): readonly Parcel[] => ofMode(data).first;

export const parcels = (data: DataSet): Parcel[] => everything(data).filter(({ deleteTime }) => !deleteTime);
export const deletedParcels = (data: DataSet): Parcel[] =>
  everything(data)
    .filter(({ deleteTime }) => deleteTime)
    .sort((a, b) => (a.deleteTime < b.deleteTime ? 1 : -1));
export const findParcel = (data: DataSet, id: unknown): Parcel | undefined => everything(data).find((parcel) => parcel.id === String(id));
export const addParcel = (data: DataSet, parcel: Parcel): void => void everything(data).unshift(parcel);

/** Several boxes of one shipment bear its number with one of their own behind it. */
export const parentNumber = (barcode: string): string => barcode.replace(/([-_/]\d+)+$/, '');
/** Orders and claims may name a box by its own number, or by that of its shipment. */
export const numbersOf = (barcode: string): string[] => [...new Set([barcode, parentNumber(barcode)])];

/** The record that holds its goods: itself, unless it was merged. */
export const holderOf = (data: DataSet, parcel: Parcel): Parcel => (parcel.mergedInto ? holderOf(data, findParcel(data, parcel.mergedInto)!) : parcel);
/** These parcels and all that were merged into them. */
export function boxesOf(data: DataSet, some: readonly Parcel[]): Parcel[] {
  const holders = new Set(some);
  return everything(data).filter((parcel) => holders.has(holderOf(data, parcel)));
}
/** Under which orders and claims may name any of them. */
export const allNumbersOf = (data: DataSet, some: readonly Parcel[]): Set<string> => new Set(boxesOf(data, some).flatMap(({ barcode }) => numbersOf(barcode)));
/** All that has come under a number and is still there. */
export const comeUnder = (data: DataSet, trafficNo: string): Parcel[] =>
  everything(data).filter((parcel) => parcel.barcode.startsWith(trafficNo) && numbersOf(parcel.barcode).includes(trafficNo) && !holderOf(data, parcel).deleteTime);

export const countOf = ({ items }: Parcel): number => items.reduce((sum, { count }) => sum + count, 0);
export const piecesOf = (items: readonly ParcelItem[], code: string): number => items.reduce((sum, { barcode, count }) => sum + (barcode === code ? count : 0), 0);
export const nodesById = (data: DataSet): Map<string, WarehouseNode> => new Map(warehouseNodes(data).map((node) => [node.id, node]));
