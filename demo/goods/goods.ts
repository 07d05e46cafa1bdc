/** The goods library: single goods and schemes, each known by its barcode. */
import type { Product } from '../../src/api/product.ts';
import { idList, needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import { queueExport } from '../exports.ts';
import { flag, id, listOf, maybe, number, oneOf, string, takes, type Form } from '../forms.ts';
import { pageOf, selectFrom, type Rules } from '../list.ts';
import { picture } from '../pictures.ts';
import { catalogue } from '../products/catalogue.ts';
import { moment, seeded, type DataSet } from '../store.ts';

export interface SchemeItem {
  id: number;
  /** Null: named by hand, by name and barcode. */
  componentGoodsId: number | null;
  /**
   * Name and barcode are copies, and stay as they are when the goods are renamed.
   */
  componentGoodsName: string;
  componentBarcode: string;
  requiredQty: number;
  /**
   * While one component has null here, the scheme has no total.
   */
  unitPrice: number | null;
}

export interface GoodsItem {
  id: number;
  goodsName: string;
  /**
   * Unique in the library; errorOf refuses a second one.
   */
  barcode: string;
  /** 1 single goods, 2 scheme. */
  goodsType: 1 | 2;
  detail: string;
  img: string;
  unitPrice: number | null;
  /**
   * Empty for single goods. A scheme needs at least one, and its components are single goods
   * themselves.
   */
  schemeItems: SchemeItem[];
  createTime: string;
  lastInboundTime: string;
}

/**
 * The scheme ids follow on from this number: single goods take 5001 to 5220, schemes 5221 to 5260.
 */
const singles = 220;
const schemes = 40;

export const goods = seeded((): GoodsItem[] => {
  // Index 0 is yesterday at 09:24, and each further one is a day earlier.
  const time = (index: number) => moment(-1 - index, `${String(9 + (index % 9)).padStart(2, '0')}:24:00`);
  const list = catalogue.slice(0, singles).map(
    ({ name, price, barcode }, index): GoodsItem => ({
      id: 5001 + index,
      goodsName: name,
      barcode,
      goodsType: 1,
      detail: '',
      img: index % 5 === 4 ? '' : picture('goods', name),
      unitPrice: index % 8 === 7 ? null : Math.round(price * 900) / 1000,
      schemeItems: [],
      createTime: time(index),
      lastInboundTime: index % 3 ? time(index % 20) : '',
    }),
  );
  const sets = Array.from({ length: schemes }, (_, index): GoodsItem => {
    // Two to four components, starting four goods further on each time, so no two schemes share
    // one: index 2 takes the goods at 8 to 11.
    const components = list.slice(index * 4, index * 4 + 2 + (index % 3));
    return {
      id: 5001 + singles + index,
      goodsName: `${components[0]!.goodsName} 组合装`,
      barcode: `FA${260_100 + index}`,
      goodsType: 2,
      detail: `方案组成：${components.map((component, place) => `${component.goodsName} × ${place + 1}`).join('、')}`,
      img: '',
      unitPrice: null,
      schemeItems: components.map((component, place) => ({
        id: 70_000 + index * 10 + place,
        componentGoodsId: component.id,
        componentGoodsName: component.goodsName,
        componentBarcode: component.barcode,
        requiredQty: place + 1,
        unitPrice: component.unitPrice,
      })),
      createTime: time(index),
      lastInboundTime: time(index + 2),
    };
  });
  // Schemes and single goods mixed, newest first. The times are compared as texts.
  return [...sets, ...list].sort((a, b) => (a.createTime < b.createTime ? 1 : -1));
});

/** The schemes before each change of the library, oldest first. */
const formerSchemes = seeded((): { until: string; schemes: GoodsItem[] }[] => []);
/**
 * Has to run before the library changes, or the old state is lost. Copies of the items are enough,
 * since edit puts a new schemeItems array in place and leaves the old one alone. schemeOf takes
 * the first entry whose until is later than the time asked for: with changes at 10:00 and 12:00,
 * 11:00 gets what was kept at 12:00, and 13:00 gets the present library.
 */
const keepSchemes = (data: DataSet): void =>
  void formerSchemes(data).push({ until: moment(), schemes: goods(data).filter(({ goodsType }) => goodsType === 2).map((item) => ({ ...item })) });

/** The scheme that was built around a product's goods at that time: orders expect what they did when they were reported. */
export const schemeOf = (data: DataSet, { goodsId }: Pick<Product, 'goodsId'>, time: string): GoodsItem | undefined =>
  (formerSchemes(data).find(({ until }) => time < until)?.schemes ?? goods(data)).find(
    (item) => item.goodsType === 2 && String(item.schemeItems[0]?.componentGoodsId) === String(goodsId),
  );

/**
 * Ignores upper and lower case.
 */
const contains = (whole: string, part: string): boolean => whole.toLowerCase().includes(part.toLowerCase());

/**
 * Used by the list, both pickers and the export.
 */
const rules: Rules<GoodsItem> = {
  goodsName: (item, value) => contains(item.goodsName, value),
  keyword: (item, value) => contains(item.goodsName, value) || contains(item.barcode, value),
  // Matches whole ids, so that 500 does not find 5001.
  selections: (item, value) => idList(value).includes(String(item.id)),
};

/** A scheme has a total once all its components have a price. */
const withTotal = (item: GoodsItem) => ({
  ...item,
  schemeTotalPrice:
    item.goodsType === 1 || item.schemeItems.some((component) => component.unitPrice === null)
      ? null
      : Math.round(item.schemeItems.reduce((sum, { unitPrice, requiredQty }) => sum + unitPrice! * requiredQty, 0) * 1000) / 1000,
});

const price: Form = {
  name: '最多三位小数的数字或 null',
  // The tolerance is there because a product such as 1.234 × 1000 may miss the whole number by a
  // floating point error. 1.2345 gives 1234.5, is off by half and is refused. Zero and null are
  // accepted.
  fits: (value) => value === null || (typeof value === 'number' && value >= 0 && Math.abs(value * 1000 - Math.round(value * 1000)) < 1e-6),
};

const form = {
  goodsName: string,
  barcode: string,
  goodsType: oneOf(1, 2),
  detail: string,
  img: string,
  unitPrice: maybe(price),
  schemeItems: listOf({
    componentGoodsId: { name: 'ID 或 null', fits: (value) => value === null || id.fits(value) },
    componentGoodsName: string,
    componentBarcode: string,
    requiredQty: number,
    unitPrice: price,
    sortNo: number,
    enabled: flag,
  }),
};

/** Goods that a component names, by hand or not, if the library has them. */
const componentOf = (data: DataSet, { componentGoodsId, componentBarcode }: SchemeItem): GoodsItem | undefined =>
  goods(data).find(({ id, barcode }) => (componentGoodsId === null ? barcode === componentBarcode : String(id) === String(componentGoodsId)));

/** What keeps an item from being saved. */
function errorOf(data: DataSet, item: Params, own?: GoodsItem): string | undefined {
  // Barcodes and names are compared and stored in the form that text gives them.
  const [name, barcode] = [text(item.goodsName), text(item.barcode)];
  if (!name || !barcode) return '商品名称和条码不能为空';
  // An edit passes its own item, which may keep its barcode; an addition has none to pass over.
  if (goods(data).some((other) => other !== own && other.barcode === barcode)) return `条码 ${barcode} 已存在`;
  const components = item.schemeItems as SchemeItem[];
  if (item.goodsType === 1) return components.length > 0 ? '单品不能有组成商品' : undefined;
  if (components.length === 0) return '方案至少需要一个组成单品';
  // Known by id where there is one, otherwise by barcode, which keeps several components named by
  // hand apart although their ids are all null.
  const keys = components.map((component) => component.componentGoodsId ?? component.componentBarcode);
  if (new Set(keys.map(String)).size < keys.length) return '方案的组成单品不能重复';
  // A component that the library lacks passes, because valuesOf adds it as single goods.
  if (components.some((component) => componentOf(data, component)?.goodsType === 2)) return '方案只能由单品组成';
  return undefined;
}

/**
 * Starts above the seeded component ids, which end at 70391. An edit gives its components new ids
 * too.
 */
let lastComponentId = 90_000;

/** What a form gives an item. A price that stays away is left as it was; components named by hand join the library. */
const valuesOf = (data: DataSet, item: Params): Partial<GoodsItem> => ({
  goodsName: text(item.goodsName),
  barcode: text(item.barcode),
  goodsType: item.goodsType as 1 | 2,
  detail: item.detail as string,
  img: text(item.img),
  ...(item.unitPrice !== undefined && { unitPrice: item.unitPrice as number | null }),
  schemeItems: (item.schemeItems as SchemeItem[]).map((component) => ({
    id: ++lastComponentId,
    componentGoodsId: (
      componentOf(data, component) ?? addGoods(data, { goodsName: component.componentGoodsName, barcode: component.componentBarcode })
    ).id,
    componentGoodsName: component.componentGoodsName,
    componentBarcode: component.componentBarcode,
    requiredQty: component.requiredQty,
    unitPrice: component.unitPrice,
  })),
});

/**
 * Puts the item at the front of the library and returns the stored object. It checks nothing, so
 * callers run errorOf first where a form is saved.
 */
export function addGoods(data: DataSet, values: Partial<GoodsItem>): GoodsItem {
  // Id and creation time follow the values and can't be set by them. The id is one above the
  // highest present, so it has to be worked out after earlier additions are in the list.
  const added: GoodsItem = {
    goodsName: '',
    barcode: '',
    goodsType: 1,
    detail: '',
    img: '',
    unitPrice: null,
    schemeItems: [],
    lastInboundTime: '',
    ...values,
    id: Math.max(...goods(data).map((item) => item.id)) + 1,
    createTime: moment(),
  };
  goods(data).unshift(added);
  return added;
}

/**
 * Compares as texts, since ids are numbers here but may come as text from a request.
 */
const findGoods = (data: DataSet, id: unknown) => goods(data).find((item) => String(item.id) === text(id));
const gone = (): Response => refuse('商品不存在');

function deleteGoods(data: DataSet, ids: unknown): Response {
  // A single id and a list of them take the same way through here.
  const doomed = new Set(idList(ids));
  // Looks for a scheme that would stay behind without one of its components. A scheme that is
  // deleted along with its components is no hindrance.
  const user = goods(data).find(
    (item) => !doomed.has(String(item.id)) && item.schemeItems.some((component) => doomed.has(String(component.componentGoodsId))),
  );
  if (user) return refuse(`所选商品被方案“${user.goodsName}”使用，不能删除`);
  const kept = goods(data).filter((item) => !doomed.has(String(item.id)));
  // Nothing was removed, so none of the ids exists. If at least one does, the unknown ones are
  // passed over.
  if (kept.length === goods(data).length) return gone();
  keepSchemes(data);
  // Replaces the content and keeps the array, which the store goes on handing out.
  goods(data).splice(0, Infinity, ...kept);
  return ok(null, '删除成功');
}

/** Sort fields of the picker. */
const pickerSorts = new Set(['lastInboundTime', 'createTime']);

const root = '/quenta/qntGoodsLibrary';

export const goodsLibraryArea = newArea()
  .get(`${root}/list`, (c) => {
    const page = pageOf(goods(c.var.data), c.var.params, rules);
    return ok({ ...page, records: page.records.map(withTotal) });
  })
  .get(`${root}/listForSelect`, (c) => {
    // 20 items unless a size is given, and 200 at most: 500 gives 200, while 0 or a text that is
    // no number gives 20.
    const { pageSize, ...wanted } = c.var.params;
    return ok(selectFrom(goods(c.var.data), wanted, rules).slice(0, Math.min(200, Number(pageSize) || 20)));
  })
  .get(`${root}/pickerList`, (c) => {
    // The picker has its own names for sorting, which are passed on as column and order.
    const { sortField, sortOrder, ...wanted } = c.var.params;
    // No sort field at all is fine; one outside the set is refused.
    if (sortField !== undefined && !pickerSorts.has(text(sortField))) return refuse(`不支持的排序字段：${text(sortField)}`);
    return ok(pageOf(goods(c.var.data), { ...wanted, column: sortField, order: sortOrder }, rules));
  })
  .get(`${root}/detail`, takes({ id }), (c) => {
    const item = findGoods(c.var.data, c.var.params.id);
    return item ? ok(withTotal(item)) : gone();
  })
  .post(`${root}/add`, needs('goodsLibrary:add', 'warehouseBarcode:oneClickScheme'), takes({ ...form, id: maybe(id) }), (c) => {
    const error = errorOf(c.var.data, c.var.params);
    if (error) return refuse(error);
    // After the checks, so that a refused form leaves no entry, and before valuesOf, which may add
    // components to the library itself.
    keepSchemes(c.var.data);
    // valuesOf runs first and adds the components named by hand, so the scheme's id comes after
    // theirs: with 5260 as the highest, a new component gets 5261 and the scheme 5262.
    return ok({ id: addGoods(c.var.data, valuesOf(c.var.data, c.var.params)).id }, '添加成功');
  })
  .put(`${root}/edit`, needs('goodsLibrary:edit'), takes({ ...form, id }), (c) => {
    const item = findGoods(c.var.data, c.var.params.id);
    if (!item) return gone();
    const error = errorOf(c.var.data, c.var.params, item);
    if (error) return refuse(error);
    keepSchemes(c.var.data);
    // Id and creation time are not among the values and stay. So does the price when the form
    // leaves it out.
    Object.assign(item, valuesOf(c.var.data, c.var.params));
    return ok(null, '保存成功');
  })
  .delete(`${root}/delete`, needs('goodsLibrary:delete'), takes({ id }), (c) => deleteGoods(c.var.data, c.var.params.id))
  .delete(`${root}/deleteBatch`, needs('goodsLibrary:delete'), takes({ ids: string }), (c) => deleteGoods(c.var.data, c.var.params.ids))
  .get(`${root}/exportXls`, needs('goodsLibrary:export'), (c) => {
    // The whole selection, without paging.
    const rows = selectFrom(goods(c.var.data), c.var.params, rules).map((item) => [
      item.goodsName,
      item.barcode,
      item.goodsType === 2 ? '方案' : '单品',
      item.detail,
      item.unitPrice,
      item.createTime,
    ]);
    return queueExport(c.var.data, '商品库导出', [['商品名称', '商品条码', '商品类型', '商品明细', '单价', '创建时间'], ...rows]);
  });
