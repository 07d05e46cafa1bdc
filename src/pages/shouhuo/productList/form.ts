/** A forwarding product as it is edited: texts as typed, flags as truth values, its picture as a list of one. */
import type { ForwardingProduct } from '@/api/forwarding';
import type { FormGroup } from '@/components/form/cards';
import { storedImages, toImageList, type ImageEntry } from '@/utils/files/image-list';
import { formatMoney, isFlagOn } from '@/utils/format';
import { asText } from '@/utils/records';

/**
 * Numbers are held as the text of their inputs, so that an empty quota stays distinct from a quota
 * of 0. toProductForm fills this shape and productBody turns it back into a product. A field added
 * here needs a line in toProductForm, and one in productBody if the product stores it under
 * another name or type.
 */
interface ProductForm {
  goodsName: string;
  barcode: string;
  receivePrice: string;
  outPrice: string;
  totalCount: string;
  dayCount: string;
  images: ImageEntry[];
  detail: string;
  note: string;
  hasShelf: boolean;
  hasCollectFreightFee: boolean;
  reportStartTime: string;
  reportEndTime: string;
}

/**
 * Taken only when toProductForm gets no product at all. It isn't merged into one that is passed,
 * so a product without a total quota keeps an empty field instead of getting 1000.
 */
const start: Partial<ForwardingProduct> = { hasShelf: 1, totalCount: 1000 };

export function toProductForm(product: Partial<ForwardingProduct> = start): ProductForm {
  const text = (field: keyof ForwardingProduct): string => asText(product[field]);
  // An empty price becomes '0', while an empty quota stays empty, because productBody sends it as
  // null.
  return {
    goodsName: text('goodsName'),
    barcode: text('barcode'),
    receivePrice: text('receivePrice') || '0',
    outPrice: text('outPrice') || '0',
    totalCount: text('totalCount'),
    dayCount: text('dayCount'),
    images: toImageList(product.img),
    detail: text('detail'),
    note: text('note'),
    hasShelf: isFlagOn(product.hasShelf),
    hasCollectFreightFee: isFlagOn(product.hasCollectFreightFee),
    reportStartTime: text('reportStartTime'),
    reportEndTime: text('reportEndTime'),
  };
}

/**
 * Keeps "no quota" apart from "a quota of 0": blank text gives null, '0' gives 0. A plain `||
 * null` would lose the 0.
 */
const countOrNone = (typed: string): number | null => (typed.trim() === '' ? null : Number(typed));

/** What the server has of a product and the form doesn't show goes back as it came, but for what is left of its quotas: that moves on with every order. */
export function productBody(form: ProductForm, product?: ForwardingProduct): Partial<ForwardingProduct> {
  // The product holds its picture as img, so the list is taken out here and doesn't travel as a
  // field of its own.
  const { images, ...fields } = form;
  const { leftCount: _, leftDayCount: __, ...stored } = product ?? {};
  // The order counts: stored values first, typed ones over them, converted ones last. With the
  // spreads further down, the texts and truth values of the form would replace the numbers.
  return {
    ...stored,
    ...fields,
    img: storedImages(images),
    receivePrice: Number(form.receivePrice) || 0,
    outPrice: Number(form.outPrice) || 0,
    totalCount: countOrNone(form.totalCount),
    dayCount: countOrNone(form.dayCount),
    hasShelf: Number(form.hasShelf),
    hasCollectFreightFee: Number(form.hasCollectFreightFee),
    reportStartTime: form.reportStartTime || null,
    reportEndTime: form.reportEndTime || null,
  };
}

/**
 * Missing, empty and unreadable values all count as 0, so the sums below never give NaN.
 */
const amount = (value: unknown): number => Number(value) || 0;

/** What would be left of the quotas that are typed, after what has been received. */
export function quotaPreview(form: Pick<ProductForm, 'totalCount' | 'dayCount'>, product?: Partial<ForwardingProduct>) {
  if (!product || !amount(product.totalCount)) return { total: 0, day: 0 };
  // Stored 1000 with 940 left means 60 received. Typing 500 then previews 440, and typing 50
  // previews 0 instead of -10.
  const used = Math.max(amount(product.totalCount) - amount(product.leftCount), 0);
  const total = Math.max(amount(form.totalCount) - used, 0);
  // Without a daily quota only the total limits the day.
  if (form.dayCount === '') return { total, day: total };
  const usedToday = Math.max(amount(product.dayCount) - amount(product.leftDayCount), 0);
  return { total, day: Math.max(amount(form.dayCount) - usedToday, 0) };
}

const missing = '请填写商品名称和商品条码';

export function productGroups(product?: ForwardingProduct): readonly FormGroup<ProductForm>[] {
  // As a constant, this check also lets TypeScript treat product as present in the statistics
  // rows.
  const isStored = product !== undefined;
  // Values that no field holds stand in rows of their own.
  const told = (key: keyof ProductForm, label: string, text: (form: ProductForm) => string) => ({ key, label, kind: 'value', text }) as const;
  // Rows made by told borrow a key of the form, but their text comes from the function: 应结算金额 has
  // the key detail and shows totalSettleAmount. No key occurs twice within one group. The two
  // quota rows are worked out from the form as it is typed, the other statistics from the stored
  // product.
  return [
    {
      title: '商品信息',
      note: '名称、条码、价格与额度',
      rows: [
        { key: 'goodsName', label: '商品名称', placeholder: '请输入商品名称', required: missing },
        { key: 'barcode', label: '商品条码', placeholder: '请输入商品条码', required: missing },
        { ...told('hasShelf', '短码', () => product?.code ?? ''), shown: isStored },
        { key: 'receivePrice', label: '收货价', kind: 'decimal', least: 0, placeholder: '元/件' },
        { key: 'outPrice', label: '出货价', kind: 'decimal', least: 0, placeholder: '元/件' },
        { key: 'totalCount', label: '总额度', kind: 'whole', least: 0, placeholder: '件' },
        { key: 'dayCount', label: '日额度', kind: 'whole', least: 0, placeholder: '件' },
        { key: 'images', label: '商品图片', kind: 'pictures', max: 1, addText: '点击上传' },
        { key: 'detail', label: '商品明细', kind: 'multiline', placeholder: '请输入商品明细' },
        { key: 'note', label: '备注', kind: 'multiline', placeholder: '请输入备注' },
      ],
    },
    {
      title: '额度与收货',
      note: '只读统计',
      rows: isStored
        ? [
            told('totalCount', '剩余额度', (form) => String(quotaPreview(form, product).total)),
            told('dayCount', '剩余日额度', (form) => String(quotaPreview(form, product).day)),
            told('receivePrice', '总收（件）', () => String(product.totalReceivedCount ?? 0)),
            told('outPrice', '今日收（件）', () => String(product.todayReceivedCount ?? 0)),
            told('detail', '应结算金额', () => formatMoney(product.totalSettleAmount)),
            told('note', '已结算金额', () => formatMoney(product.settledAmount)),
            told('barcode', '未结算金额', () => formatMoney(product.unsettledAmount)),
          ]
        : [],
    },
    {
      title: '上架与报单时间',
      rows: [
        { key: 'hasShelf', label: '上架', kind: 'switch' },
        { key: 'hasCollectFreightFee', label: '收集报销运费', kind: 'switch' },
        { key: 'reportStartTime', label: '报单开始', kind: 'dateTime', withoutDay: '2000-01-01' },
        { key: 'reportEndTime', label: '报单结束', kind: 'dateTime', withoutDay: '2000-01-01' },
      ],
    },
  ];
}
