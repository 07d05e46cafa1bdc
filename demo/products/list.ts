/** Finding products. */
import { idList, needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import { queueExport } from '../exports.ts';
import { pageOf, selectFrom, type Rules } from '../list.ts';
import type { DataSet } from '../store.ts';
import { findProduct, noProduct, products, type StoredProduct } from './products.ts';
import { toRecords } from './record.ts';

type Order = (a: StoredProduct, b: StoredProduct) => number;
/**
 * Compares the creation times as text, which works because they are written from year down to
 * second. Equal times give 0, and the stable sort then leaves such products in stored order.
 */
const newest: Order = (a, b) => (a.gmtCreate < b.gmtCreate ? 1 : a.gmtCreate > b.gmtCreate ? -1 : 0);
/**
 * Unpinned products all share one topOrder, so their difference is 0 and the creation time
 * decides. A pinned product has a smaller number and comes before them.
 */
const pinnedFirst: Order = (a, b) => a.topOrder - b.topOrder || newest(a, b);

/** Sort keys look like pieces of a statement; they are names from this list and nothing else. */
const sortWays: Record<string, Order> = {
  '': pinnedFirst,
  'a.gmt_create desc': newest,
  'a.gmt_create asc': (a, b) => -newest(a, b),
  'a.has_shelf desc,a.gmt_create desc': (a, b) => Number(b.hasShelf) - Number(a.hasShelf) || newest(a, b),
  'a.top_order asc,a.gmt_create desc': pinnedFirst,
};

const contains = (whole: unknown, part: string): boolean => text(whole).toLowerCase().includes(part.toLowerCase());

/**
 * One test per request parameter, each given the value as text; that is why ids and numbers are
 * turned into strings before they are compared. The list and the export share these rules, so both
 * pick the same products for the same query.
 */
const rules: Rules<StoredProduct> = {
  /** The pickers' search box takes names and barcodes. */
  name: (product, value) => contains(product.name, value) || text(product.barcode) === value,
  productCode: (product, value) => contains(product.productCode, value),
  goodsName: (product, value) => contains(product.goodsName, value),
  barcode: (product, value) => contains(product.barcode, value),
  // The value '1' asks for products with an upstream product; another value that reaches this rule
  // asks for those without one.
  hasUpperProduct: (product, value) => Boolean(product.upperProductId) === (value === '1'),
  companyId: (product, value) => product.companies.some((share) => String(share.companyId) === value),
  /** Products without a mode of their own are of the common one. */
  receiveMode: (product, value) => String(product.receiveMode ?? 1) === value,
  selections: (product, value) => idList(value).includes(String(product.id)),
};

/** In the order asked for; undefined when that order isn't known. */
function sorted(data: DataSet, params: Params): StoredProduct[] | undefined {
  const sortWay = text(params.sortWay);
  // Object.hasOwn keeps inherited names such as 'constructor' from passing as a sort order. The
  // copy is needed because sort works in place and would otherwise reorder the stored products
  // themselves.
  return Object.hasOwn(sortWays, sortWay) ? [...products(data)].sort(sortWays[sortWay]) : undefined;
}

const unknownSort = (params: Params): Response => refuse(`不支持的排序方式：${text(params.sortWay)}`);

/**
 * Pairs of heading and field, in the order of the exported columns. The fields are read from the
 * records that toRecords builds, not from the stored products, so names ending in _dictText can be
 * used here.
 */
const exportColumns: readonly (readonly [title: string, field: string])[] = [
  ['产品ID', 'id'],
  ['产品名', 'name'],
  ['产品编码', 'productCode'],
  ['商品条码', 'barcode'],
  ['项目', 'projectId_dictText'],
  ['上架状态', 'hasShelf_dictText'],
  ['返款方式', 'refundCalWay_dictText'],
  ['默认折扣', 'discount'],
  ['总额度', 'totalLimitMoney'],
  ['剩余额度', 'leftLimitMoney'],
  ['总订单', 'orderTotalNum'],
  ['总金额', 'orderActualMoney'],
  ['创建时间', 'gmtCreate'],
];

export const productList = newArea()
  .get('/quenta/qntProduct/list', (c) => {
    const all = sorted(c.var.data, c.var.params);
    if (!all) return unknownSort(c.var.params);
    const page = pageOf(all, c.var.params, rules);
    // Only the records of the requested page are built, after filtering and sorting are done on
    // the stored products.
    return ok({ ...page, records: toRecords(c.var.data, page.records) });
  })
  .get('/quenta/qntProduct/findById', (c) => {
    const product = findProduct(c.var.data, c.var.params.id);
    return product ? ok(toRecords(c.var.data, [product])[0]) : noProduct();
  })
  .get('/quenta/qntProduct/groupByBarcode', (c) => {
    const { keyword, pageNo, pageSize } = c.var.params;
    // For a barcode that several products share, the Map keeps the last product in stored order
    // but leaves the row where the first one stood. New products are put at the front, so an added
    // product doesn't replace an older one here.
    const byBarcode = new Map(products(c.var.data).map((product) => [text(product.barcode), product]));
    const rows = [...byBarcode].map(([barcode, { id, goodsName }]) => ({ barcode, productId: id, goodsName, goodsType: 1 }));
    // Only these three parameters are handed on, and keyword is the only rule: it finds a part of
    // the barcode or of the goods name.
    return ok(
      pageOf(rows, { keyword, pageNo, pageSize }, { keyword: (row, value) => contains(row.barcode, value) || contains(row.goodsName, value) }),
    );
  })
  .get('/quenta/qntProduct/exportXls', needs('product:export'), (c) => {
    const all = sorted(c.var.data, c.var.params);
    if (!all) return unknownSort(c.var.params);
    // Takes all matches instead of one page, in the same order as the list would show them.
    const records = toRecords(c.var.data, selectFrom(all, c.var.params, rules));
    const rows = records.map((record) => exportColumns.map(([, field]) => record[field] as string | number));
    return queueExport(c.var.data, '产品导出', [exportColumns.map(([title]) => title), ...rows]);
  });
