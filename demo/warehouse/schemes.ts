/** Makes sets of a scheme from the single goods of parcels: what could be made, and the change itself. */
import { idList, needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import { idsArray, takes } from '../forms.ts';
import { goods, type GoodsItem } from '../goods/goods.ts';
import { moment, newId, type DataSet } from '../store.ts';
import { changeGoods, parcelLog } from './changes.ts';
import { addItem } from './contents.ts';
import { conversions } from './conversions.ts';
import { findNode } from './nodes.ts';
import { findParcel, newItem, parentNumber, piecesOf, setsOf, type Parcel, type ParcelItem } from './parcels.ts';

/**
 * The sets are those to be made from components. Pieces that already bear the scheme's own barcode
 * come on top and are counted apart, as directQty or direct.
 */
interface Wanted {
  scheme: GoodsItem;
  sets: number;
}


/** Most sets that the pieces make up. */
export const setsIn = (pool: readonly ParcelItem[], { schemeItems }: GoodsItem): number =>
  schemeItems.length === 0 ? 0 : Math.min(...schemeItems.map(({ componentBarcode, requiredQty }) => Math.floor(piecesOf(pool, componentBarcode) / requiredQty)));

/** The pieces that the sets leave over. */
export function remainderOf(pool: readonly ParcelItem[], wanted: readonly Wanted[]): ParcelItem[] {
  // Pieces still to be taken, by barcode. A component that several schemes need adds up here, and
  // the scheme's own barcode is set to Infinity so that all its whole sets are taken.
  const used = new Map<string, number>();
  for (const { scheme, sets } of wanted) {
    used.set(scheme.barcode, Infinity);
    for (const { componentBarcode, requiredQty } of scheme.schemeItems) used.set(componentBarcode, (used.get(componentBarcode) ?? 0) + requiredQty * sets);
  }
  return pool.flatMap((item) => {
    // Lines are used up in pool order. With 4 pieces to take and lines of 3 and 2, the first line
    // vanishes and the second keeps 1.
    const taken = Math.min(item.count, used.get(item.barcode) ?? 0);
    used.set(item.barcode, (used.get(item.barcode) ?? 0) - taken);
    // A partly used line is returned as a copy, so the pool keeps its counts and can serve for
    // further plans.
    return item.count > taken ? [{ ...item, count: item.count - taken }] : [];
  });
}

/**
 * Works out a plan without changing anything. What remainderOf leaves is the untouched part, and
 * the rest of the pool counts as covered.
 */
function planOf(pool: readonly ParcelItem[], wanted: readonly Wanted[], recommended: boolean) {
  const totalQty = pool.reduce((sum, { count }) => sum + count, 0);
  const untouchedItems = remainderOf(pool, wanted).map(({ goodsName, barcode, count }) => ({ goodsName, barcode, count }));
  const untouchedQty = untouchedItems.reduce((sum, { count }) => sum + count, 0);
  const schemes = wanted.map(({ scheme, sets }) => ({
    goodsId: scheme.id,
    schemeGoodsName: scheme.goodsName,
    schemeBarcode: scheme.barcode,
    directQty: piecesOf(pool, scheme.barcode),
    componentQty: sets,
    maxComponentQty: setsIn(pool, scheme),
    components: scheme.schemeItems.map(({ componentGoodsName, componentBarcode, requiredQty }) => {
      // For 3 sets with a requiredQty of 2, needed is 6; if 5 are available, consumedQty is 5 and
      // shortageQty 1, which makes the plan partial.
      const availableQty = piecesOf(pool, componentBarcode);
      const needed = requiredQty * sets;
      return {
        goodsName: componentGoodsName,
        barcode: componentBarcode,
        consumedQty: Math.min(needed, availableQty),
        availableQty,
        shortageQty: Math.max(0, needed - availableQty),
      };
    }),
  }));
  return {
    key: wanted.map(({ scheme }) => scheme.id).join('+'),
    title: wanted.map(({ scheme }) => scheme.goodsName).join(' + '),
    recommended,
    partial: schemes.some(({ components }) => components.some(({ shortageQty }) => shortageQty > 0)),
    coveredQty: totalQty - untouchedQty,
    totalQty,
    schemeQty: schemes.reduce((sum, { componentQty, directQty }) => sum + componentQty + directQty, 0),
    untouchedQty,
    schemes,
    untouchedItems,
  };
}

/**
 * Both the preview and the change get their parcels from here, so they choose the same group and
 * pool for the same parameters. Ids are narrowed to usable parcels, these are grouped by shipment,
 * and one group is chosen.
 */
function scopeOf(data: DataSet, params: Params) {
  // Unknown ids and parcels in the bin drop out here and are not reported as skipped either.
  const alive = idList(params.ids).flatMap((one) => findParcel(data, one) ?? []).filter(({ deleteTime }) => !deleteTime);
  // Parcels that already hold a scheme take part only when dissolveScheme is exactly true;
  // otherwise they end up in skipped.
  const usable = alive.filter(({ schemeSnapshots }) => params.dissolveScheme === true || schemeSnapshots.length === 0);
  const groups = new Map<string, Parcel[]>();
  for (const parcel of usable) {
    // Boxes 'X-1' and 'X-2' both fall under 'X' and can be merged; other shipments form groups of
    // their own.
    const number = parentNumber(parcel.barcode);
    groups.set(number, [...(groups.get(number) ?? []), parcel]);
  }
  const asked = text(params.parentBarcode);
  // A number that is not among the groups gives way to the first group. Without any group it is
  // empty, and chosen and pool are empty too.
  const parentBarcode = groups.has(asked) ? asked : ([...groups.keys()][0] ?? '');
  const chosen = groups.get(parentBarcode) ?? [];
  const pool: ParcelItem[] = [];
  // Copies go into the pool, so clearing schemeGoodsId leaves the parcels' own lines alone.
  // Leftovers of a dissolved scheme thereby become loose goods.
  for (const item of chosen.flatMap(({ items }) => items)) addItem(pool, { ...item, schemeGoodsId: null });
  // Ids that are not a scheme in the library are dropped, and a componentQty that is no number
  // counts as 0 sets.
  const wanted = ((params.schemes ?? []) as { goodsId: unknown; componentQty: unknown }[]).flatMap(({ goodsId, componentQty }): Wanted[] => {
    const scheme = goods(data).find(({ id, goodsType }) => goodsType === 2 && String(id) === String(goodsId));
    return scheme ? [{ scheme, sets: Number(componentQty) || 0 }] : [];
  });
  const skipped = alive.filter((parcel) => !usable.includes(parcel));
  return { groups, parentBarcode, chosen, pool, wanted, skipped, isLocked: chosen.some(({ settleLocked }) => settleLocked) };
}

const root = '/quenta/warehouse/barcode/schemeConvert';
const rights = needs('warehouseBarcode:schemeConvert', 'warehouseBarcode:oneClickScheme');

export const schemeConvertArea = newArea()
  .post(`${root}/preview`, rights, takes({ ids: idsArray }), (c) => {
    const { data, params } = c.var;
    const { groups, parentBarcode, chosen, pool, wanted, skipped, isLocked } = scopeOf(data, params);
    // Each scheme is tried with the most sets the pool allows. One with 0 sets still stays when
    // the pool holds whole sets under its own barcode.
    const possible = goods(data)
      .filter(({ goodsType }) => goodsType === 2)
      .map((scheme): Wanted => ({ scheme, sets: setsIn(pool, scheme) }))
      .filter(({ scheme, sets }) => sets > 0 || piecesOf(pool, scheme.barcode) > 0);
    // Schemes that were asked for make one plan together. Otherwise each possible scheme gets a
    // plan of its own against the full pool, so these plans are alternatives and cannot be added
    // up.
    const plans = wanted.length > 0 ? [planOf(pool, wanted, true)] : possible.map((one) => planOf(pool, [one], false)).sort((a, b) => b.coveredQty - a.coveredQty);
    // Relies on the sorting above: the first plan is the one that covers most pieces.
    if (plans[0]) plans[0].recommended = true;
    return ok({
      parentBarcode,
      targetGroupName: chosen[0] ? findNode(data, chosen[0].groupId)?.name : '',
      merge: chosen.length > 1,
      mergeGroups: [...groups].map(([number, members]) => ({ parentBarcode: number, selectedCount: members.length })),
      warnings: groups.size > 1 ? ['所选物流单属于多个主单，每次转换一个主单'] : [],
      plans: plans.slice(0, 4),
      convertible: plans.length > 0 && !isLocked,
      skippedBarcodeIds: skipped.map(({ id }) => id),
      ...(isLocked ? { error: '所选物流单已生成结算单，不能转换' } : plans.length === 0 && { error: '没有可以组成方案的单品' }),
    });
  })
  .post(root, rights, takes({ ids: idsArray }), (c) => {
    const { data, params, user } = c.var;
    const { parentBarcode, chosen, pool, wanted, isLocked } = scopeOf(data, params);
    // The box that bears the shipment's number itself takes in the goods; if it is not among the
    // chosen, the first one does.
    const main = chosen.find(({ barcode }) => barcode === parentBarcode) ?? chosen[0];
    if (!main) return refuse('没有可以转换的物流单');
    if (isLocked) return refuse('所选物流单已生成结算单，不能转换');
    // A scheme with 0 sets stays if whole sets of it are there; with neither it drops out.
    const made = wanted.map(({ scheme, sets }) => ({ scheme, sets, direct: piecesOf(pool, scheme.barcode) })).filter(({ sets, direct }) => sets + direct > 0);
    if (made.length === 0) return refuse('请选择方案组数');
    // This has to come before setsOf, which writes component lines for any number of sets without
    // looking at the pool.
    const short = made.find(({ scheme, sets }) => sets > setsIn(pool, scheme));
    if (short) return refuse(`“${short.scheme.goodsName}”的组成商品不足 ${short.sets} 组`);

    // 2 sets made from components and 1 whole set give a schemeQty of 3: the component lines cover
    // 2, and a line under the scheme's barcode holds the other.
    const sets = made.map(({ scheme, sets, direct }) => {
      const { items, schemeSnapshots } = setsOf(scheme, sets);
      // Whole sets under the scheme's own code stay what they are.
      if (direct > 0) items.push(newItem({ barcode: scheme.barcode, goodsName: scheme.goodsName, schemeGoodsId: String(scheme.id), count: direct }));
      return { items, schemeSnapshots: schemeSnapshots.map((snapshot) => ({ ...snapshot, schemeQty: sets + direct })) };
    });
    const schemeQty = made.reduce((sum, { sets: count, direct }) => sum + count + direct, 0);
    const schemeGoodsName = made.map(({ scheme }) => scheme.goodsName).join('、');
    // Recorded before changeGoods, so that sourceBarcodes counts what each parcel held before the
    // conversion.
    conversions(data).unshift({
      id: newId(),
      mainBarcode: main.barcode,
      createTime: moment(),
      createBy: user.realname,
      schemeGoodsNames: schemeGoodsName,
      schemeQty,
      sourceBarcodeCount: chosen.length,
      childBarcodeCount: chosen.length - 1,
      recalcStatus: 1,
      recalcError: '',
      groupName: findNode(data, main.groupId)?.name ?? '',
      sourceBarcodes: JSON.stringify(chosen.map(({ barcode, items }) => ({ barcode, count: items.reduce((sum, { count }) => sum + count, 0) }))),
      sourceItems: JSON.stringify(pool.map(({ goodsName, barcode, count }) => ({ goodsName, barcode, count }))),
    });
    // Leftovers go along, so nothing in the pool is lost: from 5 A and 2 B, 2 sets of 2 A and 1 B
    // use 4 A and 2 B, and 1 A stays loose. From here on, goods means this new content and hides
    // the imported library.
    const goods = { items: [...sets.flatMap(({ items }) => items), ...remainderOf(pool, made)], schemeSnapshots: sets.flatMap(({ schemeSnapshots }) => schemeSnapshots) };
    changeGoods(c.var, main, goods, 'CONVERT', '单品转方案');
    for (const child of chosen) {
      // The main parcel must be passed over: merged into itself, it would send holderOf into
      // endless recursion.
      if (child === main) continue;
      parcelLog.writeDown(c.var, child, 'DELETE', `并入主单 ${main.barcode}`);
      // The child keeps its record and its number. It leaves parcels(), but mergedInto lets
      // holderOf lead from it to the main parcel, so orders and claims that name it still find the
      // goods.
      Object.assign(child, { deleteTime: moment(), mergedInto: main.id } satisfies Partial<Parcel>);
    }
    return ok({ schemeGoodsName, schemeQty });
  });
