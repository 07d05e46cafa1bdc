/** What the goods of parcels are settled at: asked for by scheme and single goods, set for all chosen pieces at once. */
import type { SettlePriceEntry, SettlePriceGroup } from '../../src/api/settlement.ts';
import { idList, needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import { goods } from '../goods/goods.ts';
import type { FieldChange } from '../change-log.ts';
import { groupBy } from '../list.ts';
import { moment, type DataSet } from '../store.ts';
import { changeOf, parcelLog } from '../warehouse/changes.ts';
import { findLines, nameOf, priceOf, schemeOf, type Line } from '../warehouse/reports.ts';
import { confirmGoods } from './settlements.ts';

/** One component of a scheme brings the others of its parcel. What stands in a bill keeps its price. */
function chosenLines(data: DataSet, { selectAll, itemIds, ...query }: Params): Line[] {
  // The query narrows the lines only when everything is selected. Otherwise all lines are
  // searched, so that a chosen id is found whatever filters came with it.
  const all = findLines(data, selectAll ? query : {}).filter(({ parcel }) => !parcel.settleLocked);
  if (selectAll) return all;
  const wanted = new Set(idList(itemIds));
  const picked = all.filter(({ item }) => wanted.has(item.id));
  // A set is known by parcel and scheme together, so the same scheme in another parcel is not
  // drawn in. If a scheme in a parcel has components A and B and only A is chosen, B comes along
  // by this key. Single goods add no key and bring nothing with them.
  const sets = new Set(picked.filter(({ item }) => item.schemeGoodsId).map(({ parcel, item }) => `${parcel.id} ${item.schemeGoodsId}`));
  return all.filter(({ parcel, item }) => wanted.has(item.id) || sets.has(`${parcel.id} ${item.schemeGoodsId}`));
}

/**
 * The confirm route builds its keys from the request in this same form, scheme, space, barcode.
 * Change both together, or no price will be found.
 */
const keyOf = ({ item }: Line): string => `${item.schemeGoodsId ?? ''} ${item.barcode}`;

function groupsOf(data: DataSet, lines: readonly Line[]): SettlePriceGroup[] {
  const library = new Map(goods(data).map((item) => [item.barcode, item]));
  const groups = new Map<string, SettlePriceGroup & { items: NonNullable<SettlePriceGroup['items']> }>();
  // Goods that stand alone and the same goods inside a scheme have different keys, so each gets an
  // entry and a price of its own.
  for (const same of groupBy(lines, keyOf).values()) {
    const first = same[0]!;
    const scheme = schemeOf(first);
    const known = library.get(first.item.barcode);
    const name = nameOf(first);
    // Components of one scheme share its goodsId and gather in one group; goods without a scheme
    // keep their own key and form a group each.
    const key = scheme?.goodsId ?? keyOf(first);
    const group = groups.get(key) ?? {
      schemeGoodsId: scheme?.goodsId ?? null,
      schemeGoodsName: scheme?.schemeGoodsName ?? name,
      schemeBarcode: scheme?.schemeBarcode ?? '',
      standalone: !scheme,
      items: [],
    };
    // A piece without a price counts as 0. Prices of none and 3 give a unitPrice of 3, a
    // minUnitPrice of 0 and mixedPrice true; if none has a price, unitPrice is null.
    const prices = same.map((line) => priceOf(line) ?? 0);
    group.items.push({
      componentGoodsId: known ? String(known.id) : null,
      componentBarcode: first.item.barcode,
      goodsName: name,
      itemCount: same.reduce((sum, { item }) => sum + item.count, 0),
      unitPrice: Math.max(...prices) || null,
      minUnitPrice: Math.min(...prices),
      mixedPrice: new Set(prices).size > 1,
      goodsLibraryPrice: known?.unitPrice ?? null,
    });
    groups.set(key, group);
  }
  return [...groups.values()];
}

export const settlePriceArea = newArea()
  .post('/quenta/warehouse/barcode/settlePrice/groups', needs('warehouseBarcode:settlePrice'), (c) =>
    ok(groupsOf(c.var.data, chosenLines(c.var.data, c.var.params))),
  )
  .post('/quenta/warehouse/settleConfirm/confirm', needs('warehouseBarcode:settlePrice'), (c) => {
    const { data, user } = c.var;
    const { prices, ...scope } = c.var.params;
    // The selection is worked out again here, so a parcel locked since the groups were shown is
    // left out.
    const lines = chosenLines(data, scope);
    if (lines.length === 0) return refuse('所选明细已在结算单里，不能修改');
    const entries = new Map((prices as SettlePriceEntry[]).map((entry) => [`${text(entry.schemeGoodsId)} ${text(entry.componentBarcode)}`, entry.unitPrice]));
    // All lines are checked before the first is written, so a refusal leaves no parcel half
    // priced. A missing entry becomes NaN and fails the comparison just as 0 does.
    if (lines.some((line) => !(Number(entries.get(keyOf(line))) > 0))) return refuse('每个单品都必须填写单价');
    // Going parcel by parcel gives one log entry and one renewal of confirmations for each,
    // however many of its lines were chosen.
    for (const own of groupBy(lines, ({ parcel }) => parcel.id).values()) {
      const { parcel } = own[0]!;
      const changes = own.map((line) => {
        // The old price has to be read before the next statement replaces it, or the log would
        // show no change.
        const [before, after] = [priceOf(line), entries.get(keyOf(line))!];
        line.item.settled = { price: after, by: user.realname, time: moment() };
        return changeOf(line.item.id, before, after, `${nameOf(line)} 单价`);
      });
      parcelLog.writeDown(c.var, parcel, 'SETTLE', '确认结算价', Object.assign({}, ...changes) as Record<string, FieldChange>);
      // This comes after the prices are set, because confirmGoods adds up what is settled on the
      // items. It also recognises them by identity, so they must be the stored items and not
      // copies.
      confirmGoods(data, parcel, own.map(({ item }) => item));
    }
    return ok({ message: `已确认 ${lines.length} 条明细的结算价` });
  });
