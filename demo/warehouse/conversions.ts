/** Which parcels became sets of a scheme, newest first. */
import { newArea, ok, refuse, text } from '../area.ts';
import { maybe, number, string, takes } from '../forms.ts';
import { goods } from '../goods/goods.ts';
import { pageOf } from '../list.ts';
import { moment, newId, seeded, type DataSet } from '../store.ts';
import type { Parcel } from './parcels.ts';

/**
 * Main parcel and sources are kept as text, not as links to parcels, so the record still tells
 * what was there after the sources are gone.
 */
interface StoredConversion {
  id: string;
  mainBarcode: string;
  createTime: string;
  createBy: string;
  schemeGoodsNames: string;
  schemeQty: number;
  sourceBarcodeCount: number;
  /**
   * One less than sourceBarcodeCount, which includes the main parcel.
   */
  childBarcodeCount: number;
  /** 0 to come, 1 done, 2 to be tried again, 3 for a person, 4 runs. */
  recalcStatus: number;
  /**
   * In the samples it is filled just where recalcStatus is 3, as both depend on index % 5 being 4.
   */
  recalcError: string;
  groupName: string;
  /** JSON of the parcels and goods lines as they were. */
  sourceBarcodes: string;
  sourceItems: string;
}

/**
 * Builds 26 samples, each a day older than the one before, which gives the order newest first. At
 * least one scheme must be in the goods, or `scheme` would be undefined.
 */
export const conversions = seeded((data): StoredConversion[] => {
  const schemes = goods(data).filter(({ goodsType }) => goodsType === 2);
  return Array.from({ length: 26 }, (_, index) => {
    const scheme = schemes[index % schemes.length]!;
    // Steps of 37 keep the numbers apart: they end in 90000, 90037, 90074 and so on up to 90925.
    const main = `SF13902855${String(90_000 + index * 37)}`;
    // The main parcel and none, one or two further boxes: index 2 gives the main number, then the
    // same with -1 and with -2.
    const sources = [main, ...Array.from({ length: index % 3 }, (_, child) => `${main}-${child + 1}`)];
    const sets = 1 + (index % 4);
    return {
      id: newId(),
      mainBarcode: main,
      createTime: moment(-1 - index, '16:20:31'),
      createBy: ['周岚', '刘佳宁'][index % 2]!,
      schemeGoodsNames: scheme.goodsName,
      schemeQty: sets,
      sourceBarcodeCount: sources.length,
      childBarcodeCount: sources.length - 1,
      recalcStatus: [1, 1, 1, 0, 3][index % 5]!,
      recalcError: index % 5 === 4 ? '商品“旅行套装”缺少结算价，请补录后重试' : '',
      groupName: '嘉定仓 12月20日',
      sourceBarcodes: JSON.stringify(sources.map((barcode) => ({ barcode, count: sets * 2 }))),
      sourceItems: JSON.stringify(
        scheme.schemeItems.map(({ componentGoodsName, componentBarcode, requiredQty }) => ({
          goodsName: componentGoodsName,
          barcode: componentBarcode,
          count: requiredQty * sets,
        })),
      ),
    };
  });
});

/**
 * Goes by the main barcode alone, compared exactly; a box that was merged into another finds
 * nothing under its own number.
 */
export const conversionsOf = (data: DataSet, { barcode }: Parcel): StoredConversion[] => conversions(data).filter(({ mainBarcode }) => mainBarcode === barcode);

const root = '/quenta/warehouse/barcode/schemeConvert/log';

export const conversionLogArea = newArea()
  .post(`${root}/page`, takes({ mainBarcode: maybe(string), pageNo: number, pageSize: number }), (c) => {
    // The filter is split off, so that pageOf receives only the paging values.
    const { mainBarcode, ...page } = c.var.params;
    // Part of a number is enough, and small letters are raised to match the stored capitals. An
    // empty text is contained in every number and so filters nothing.
    const found = conversions(c.var.data).filter((one) => one.mainBarcode.includes(text(mainBarcode).toUpperCase()));
    // A list tells no lines.
    return ok(pageOf(found.map((one) => ({ ...one, sourceBarcodes: undefined, sourceItems: undefined })), page));
  })
  .get(`${root}/:id`, (c) => {
    // Gives the full record, with the two JSON texts that the page leaves out.
    const found = conversions(c.var.data).find(({ id }) => id === c.req.param('id'));
    return found ? ok(found) : refuse('转换记录不存在');
  });
