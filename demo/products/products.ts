/** Products as the server keeps them. What follows from orders, channels and dictionaries is added when they are sent. */
import type { Product, ProductCompanyShare } from '../../src/api/product.ts';
import { idList, refuse, text } from '../area.ts';
import { companies } from '../companies.ts';
import { roles } from '../customers/roles.ts';
import { goods } from '../goods/goods.ts';
import { moment, seeded, type DataSet } from '../store.ts';
import { upperConfigs } from '../upper-configs.ts';
import { catalogue, type CatalogueEntry } from './catalogue.ts';

/** By role id. */
export type RoleValues = Record<string, number>;

/**
 * Declares again the fields that the server relies on, so that code here can read them without
 * checking whether they are there. Fields that stay as in Product may be missing.
 */
export interface StoredProduct extends Product {
  id: number;
  name: string;
  gmtCreate: string;
  /**
   * The smaller number comes first in the list; unpinned products all have the value of notPinned.
   */
  topOrder: number;
  salePrice: number;
  /**
   * With 1 the quota counts orders, with 0 it counts money. totalLimitMoney is in whichever unit
   * this names.
   */
  limitType: 0 | 1;
  totalLimitMoney: number | null;
  /** Of orders that are too old for the order list. */
  archivedOrders: { num: number; money: number };
  /**
   * Can be empty: a product needn't belong to a company.
   */
  companies: ProductCompanyShare[];
  /**
   * Holds only the roles with a value of their own, so a role may well be missing here.
   */
  roleDiscounts: RoleValues;
  roleProfits: RoleValues;
  /** Since when it is in the recycle bin. */
  deleteTime?: string;
  /** Deleted for good. */
  purged?: true;
}

/** Pinned products have a smaller one each. */
export const notPinned = 1_000_000;

/** What a customer gets back for a purchase, in the unit of each refund way. */
const refundValues: Record<string, (price: number) => number> = {
  1: () => 0.92,
  // Amounts are rounded to whole yuan: a price of 100 gives 93 here, and 128 gives 6 under way 3,
  // from 5.12 rounded up. Ways 1, 4 and 6 give a rate below 1 instead, and shifted tells the two
  // kinds apart by just that.
  2: (price) => Math.round(price * 0.93),
  3: (price) => Math.ceil(price * 0.04),
  4: () => 0.05,
  5: (price) => Math.ceil(price * 0.03),
  6: () => 0.94,
  7: () => 3,
  8: () => 2,
  9: (price) => Math.ceil(price * 0.05),
};

/** Another party's value: rates move by hundredths, amounts by whole yuan. */
const shifted = (value: number, steps: number): number =>
  value < 1 ? Math.round((value + steps / 100) * 1000) / 1000 : Math.max(0.5, value + steps);

/** Quotas are round figures. */
function roundUp(value: number): number {
  // The step is the power of ten of the leading digit, but at least 100. So 52,340 has a step of
  // 10,000 and becomes 60,000, while 128 becomes 200. The inner max keeps the logarithm away from
  // 0.
  const step = 10 ** Math.max(2, Math.floor(Math.log10(Math.max(value, 1))));
  return Math.ceil(value / step) * step;
}

/**
 * Goes by the index in turns of five: three products with one company, one shared 60 to 40, one
 * with none. Where there are shares, they add up to 100 percent.
 */
const shares = (index: number): ProductCompanyShare[] => {
  // Takes the first three companies by key order; the list of companies must have at least three,
  // or an undefined id would get through.
  const [first, second, third] = Object.keys(companies);
  if (index % 5 === 4) return [];
  if (index % 5 === 3) {
    return [
      { companyId: first!, commissionPercent: 60, commissionPayType: 1 },
      { companyId: second!, commissionPercent: 40, commissionPayType: 2 },
    ];
  }
  return [{ companyId: [first, second, third][index % 3]!, commissionPercent: 100, commissionPayType: 1 }];
};

/**
 * Ids run on from here in catalogue order. firstProducts recognises the original products by this
 * range, so new ids must lie above it.
 */
const firstId = 10_482;

/**
 * Builds the first products from the catalogue, with every trait derived from the index, so that
 * they come out alike for each data set apart from dates counted from today. It reads the roles,
 * channels and goods of the same data set. It also uses defaults, which is declared further down,
 * so it must not run before the module has loaded.
 */
export const products = seeded((data): StoredProduct[] => {
  const roleIds = roles(data).map((role) => role.id);
  const channels = upperConfigs(data);
  const library = goods(data);

  const product = ({ name, price, barcode }: CatalogueEntry, index: number): StoredProduct => {
    // Gives 1 for one product in so many: every(5, 4) picks the indexes 4, 9, 14 and so on.
    // Different counts make the traits overlap in many combinations. The result is a number and
    // can go straight into the fields that hold 0 or 1.
    const every = (count: number, rest = 0) => (index % count === rest ? 1 : 0);
    const yn = (on: unknown) => (on ? 'Y' : 'N');
    // In the order of the catalogue, at any time of day.
    const gmtCreate = moment(-1 - Math.floor(index / 3), `${String(20 - (index % 12)).padStart(2, '0')}:${String((index * 7) % 60).padStart(2, '0')}:12`);
    // Received by the piece, which fixes what is reported.
    const byPiece = every(19, 8);
    // Products received by the piece must also have their quota counted in pieces, so they get 1
    // whatever the first condition says.
    const limitType = every(7, 3) || byPiece ? 1 : 0;

    // The newest products have no old orders; one has more than may be deleted with it.
    const num = index < 30 ? 0 : index === 42 ? 3260 : (index * 37) % 240;
    // The orders are taken at 97 percent of the price. Multiplying by 97 before rounding and
    // dividing by 100 afterwards keeps two decimals: 10 orders at 128 make 1,241.6.
    const archivedOrders = { num, money: Math.round(num * price * 97) / 100 };
    // In the unit of the quota, pieces or money, so that it can be set against the total below.
    const used = limitType ? num : archivedOrders.money;
    // Leaves room in the quota for newer orders of the first 60 products: 600 pieces, or the money
    // for 900 at full price.
    const sold = index < 60 ? (limitType ? 600 : price * 900) : 0;
    // One in ten of the products with old orders gets a quota rounded down to the hundred, which
    // is no more than what is used: 12,804 used gives 12,800. The others get 1.4 times the use
    // plus the room from above, but at least 200 pieces or 50,000. A price of 128 at index 0 asks
    // for 115,200 and gets 200,000.
    const totalLimitMoney = num > 0 && every(10, 6) ? Math.floor(used / 100) * 100 : roundUp(Math.max(used * 1.4 + sold, limitType ? 200 : 50_000));

    // As 5 and 9 have no common factor, any nine products in a row cover all nine ways: 1, 6, 2,
    // 7, 3, 8, 4, 9, 5.
    const refundCalWay = ((index * 5) % 9) + 1;
    const discount = refundValues[refundCalWay]!(price);
    const isBrushed = every(16, 5);
    const fromUpstream = every(3, 1);
    // Under these ways the smaller value is the better one for whoever is paid.
    const better = [1, 2, 6].includes(refundCalWay) ? -1 : 1;
    // Goes round the channels by index. It is picked for every product but used only for those
    // from an upstream.
    const channel = channels[index % channels.length]!;
    // The defaults come first so that the fields below can replace them. The role discounts move
    // in half steps in the direction that is better for the customer: a rate of 0.92 under way 1
    // gives 0.915, 0.91 and 0.905. The upstream fields are spread last, and for a product without
    // an upstream the spread of 0 adds nothing, so upperProductId stays undefined.
    return {
      ...defaults,
      id: firstId + index,
      name,
      projectId: String((index % 4) + 1),
      productCode: `VP${26_000 + index}`,
      description: every(4) ? '拍下后 48 小时内报单，签收后上传完成图。' : '',
      barcode,
      goodsId: library.find((item) => item.barcode === barcode)?.id ?? null,
      goodsName: name,
      buyUrl: '',
      hasShelf: every(5, 4) ? 0 : 1,
      hasOver: yn(every(11, 10)),
      topOrder: every(37, 2) ? notPinned - 400 + index : notPinned,
      gmtCreate,
      gmtModified: gmtCreate,
      receiveMode: byPiece ? 2 : null,

      limitType,
      totalLimitMoney,
      dayLimitMoney: every(6, 2) ? roundUp(totalLimitMoney / 20) : null,
      maxSettlePrice: every(8, 1) ? roundUp(price * 1.2) : null,
      archivedOrders,

      refundCalWay,
      discount,
      roleDiscounts: every(2) ? Object.fromEntries(roleIds.slice(1, 4).map((id, step) => [id, shifted(discount, better * (step + 1) * 0.5)])) : {},
      roleProfits: {},
      customerServiceCashback: refundCalWay === 6 ? 5 : null,
      taxRate: every(9, 2) ? 6 : null,
      salePrice: price,
      couponRebateRate: refundCalWay === 7 ? 20 : null,
      bossRecyclePrice: 0,

      hasPresale: yn(every(6)),
      hasActShow: yn(every(2)),
      hasShowQuota: yn(!every(13, 4)),
      hasShuahuo: isBrushed,
      hasCollectTrafficNo: every(2, 1) || isBrushed || every(15, 9) || every(14, 2) || byPiece,
      hasCollectExpressCompany: isBrushed,
      hasCollectMcount: refundCalWay === 1 ? every(2) : 0,
      hasCollectShippingAddress: every(12, 7),
      hasCollectFreightFee: every(15, 9),
      hasCollectCompleteImg: every(8, 3) || byPiece ? 0 : 1,
      hasOptionalOrderImg: byPiece,
      hasCollectCommentImg: yn(every(4)),
      hasRefundFillTraffic: every(14, 2),
      hasSettlement: every(6, 5),
      hasSettlementNeedImg: every(18, 5),
      autoSyncToJunior: every(5, 1),
      syncTrafficNoToUpper: every(10, 4) ? 0 : 1,
      reportHiddenFields: every(9, 4) ? 'customerNote,mcount' : '',

      startTime: every(8, 2) ? moment(-index / 3, '00:00:00') : undefined,
      endTime: every(8, 2) ? moment(45 - index / 3, '23:59:59') : undefined,
      minOrderPrice: every(7, 2) ? Math.round(price * 0.8) : null,
      maxOrderPrice: every(7, 2) ? Math.round(price * 1.2) : null,
      visibleRange: every(21, 6) ? 2 : 1,
      whiteUserList: '',
      blackUserList: '',
      whiteRoleList: every(21, 6) ? '2,3' : '',
      blackRoleList: '',
      blackWechatList: '',
      note: every(10, 1) ? '厂家活动价，月底前核对额度' : '',
      adminNote2: '',
      planHtml: every(9) ? '<p>先领券再拍 <b>1 件</b>，48 小时内报单。</p>' : '',
      companies: shares(index),

      parentRefundStatus: fromUpstream ? Math.floor(index / 3) % 3 : 0,
      inRefundCalWay: refundCalWay,
      ...(fromUpstream && {
        upperConfigId: channel.id,
        upperProductId: 88_000 + index,
        upperProductName: `${name}（${channel.upperName}）`,
        upperOrgCode: `A03A${String((index % 8) + 1).padStart(2, '0')}`,
        upperReportUrl: `${channel.upperHome}/link/h5/order/upload/${88_000 + index}`,
        upperQuota: every(5, 4) ? 0 : roundUp(price * 400),
        upperShelfStatus: every(17, 4) ? 0 : 1,
        inDiscount: shifted(discount, better * 3),
        managerInDiscount: shifted(discount, better * 4),
        profitDiscount: every(5, 1) ? 0.02 : null,
        hasValidUpperLimit: 1,
        hasFollowUpperExtendField: every(6, 1),
        hasCloseAutoPush: Boolean(every(13, 7)),
        hasCloseAutoRefund: false,
        notFollowUpperUpdate: false,
        hasAutoSyncUpperLink: Boolean(every(7, 1)),
        hasExtendUpperBuyLink: 1,
      }),
    };
  };
  // Keeps the order of the catalogue, which is also newest first, since the creation time goes
  // back as the index grows.
  return catalogue.map(product);
});

/** Those that the data set began with: the others have no past. */
export const firstProducts = (data: DataSet): StoredProduct[] =>
  products(data).filter(({ id }) => id >= firstId && id < firstId + catalogue.length);

/** What a product starts with when nobody says otherwise. */
const defaults: Omit<Partial<StoredProduct>, 'id'> & Pick<StoredProduct, 'limitType' | 'totalLimitMoney' | 'salePrice'> = {
  limitType: 0,
  totalLimitMoney: 100_000,
  salePrice: 0,
  bossRecyclePrice: 0,
  refundRules: [],
  reportAddressCount: 1,
  hasShelf: 1,
  hasOver: 'N',
  refundCalWay: 1,
  inRefundCalWay: 1,
  parentRefundStatus: 0,
  visibleRange: 1,
  hasShowQuota: 'Y',
  hasActShow: 'Y',
  hasPresale: 'N',
  hasCollectCompleteImg: 1,
  hasCollectCommentImg: 'N',
  hasCollectTrafficNo: 0,
  hasCollectFreightFee: 0,
  hasCollectExpressCompany: 0,
  hasCollectMcount: 0,
  hasCollectMultiOrder: 0,
  hasCollectGuanguangImg: 0,
  hasCollectShippingAddress: 0,
  hasOptionalOrderImg: 0,
  hasPremiseDiscount: 'N',
  hasRefundFillTraffic: 0,
  hasRefundedUploadOverImg: 0,
  hasSupportUpdatePrice: 0,
  hasShuahuo: 0,
  hasReportLinkSelect: false,
  hasFaxCalProfit: false,
  hasSettlement: 0,
  hasSettlementNeedImg: 0,
  syncTrafficNoToUpper: 1,
  autoSyncToJunior: 0,
  hasValidUpperLimit: 0,
  hasFollowUpperExtendField: 0,
  hasExtendUpperBuyLink: 0,
  hasAutoSyncUpperLink: false,
  hasCloseAutoPush: false,
  hasCloseAutoRefund: false,
  notFollowUpperUpdate: false,
};

/** Puts a new product on the list; it has no past, whatever it was copied from. */
export function addProduct(data: DataSet, values: Partial<StoredProduct> & { name: string }): StoredProduct {
  // Deleted products count too, so that a new product never takes the id of a deleted one whose
  // orders still refer to it.
  const ids = [...products(data), ...deletedProducts(data)].map((product) => product.id);
  // The order of the spreads decides who wins: the values given replace the defaults, and the
  // fields after them replace the values. A copied product therefore can't bring along its id, its
  // dates, its pinned place or its old orders.
  const product: StoredProduct = {
    ...defaults,
    companies: [],
    roleDiscounts: {},
    roleProfits: {},
    ...values,
    id: Math.max(...ids) + 1,
    gmtCreate: moment(),
    gmtModified: moment(),
    topOrder: notPinned,
    archivedOrders: { num: 0, money: 0 },
  };
  // Goes to the front, in keeping with the newest-first order of the first products. The stored
  // array itself is changed, so later calls for the same data set see the product.
  products(data).unshift(product);
  return product;
}

/** Older than those that sell. */
const firstDeleted: readonly (readonly [name: string, price: number, daysAgo: number])[] = [
  ['九阳豆浆机 破壁免滤 2025 款', 399, 2],
  ['追觅洗地机 H12 618 专享', 1899, 5],
  ['三只松鼠坚果礼盒 年货装', 128, 9],
  ['小米空气净化器 4 Lite', 699, 16],
  ['安踏跑鞋 C37 旧款清仓', 269, 30],
  ['飞利浦电动牙刷 HX3226（停产）', 199, 44],
  ['花西子散粉 限定礼盒', 239, 71],
];

/** The recycle bin, also with what was deleted for good: orders that still stand go on naming it. */
export const deletedProducts = seeded((): StoredProduct[] =>
  firstDeleted.map(([name, salePrice, daysAgo], index) => {
    // From 420 days ago back to 486, so each was created long before it was deleted, which is 71
    // days ago at most.
    const gmtCreate = moment(-420 - index * 11, '10:20:00');
    // Alternates between two ways that pay a flat rate, 0.92 and 0.94, whatever the price.
    const refundCalWay = [1, 6][index % 2]!;
    // The ids go from 10,211 to 10,313 and so stay below the first id of the catalogue. Product
    // codes likewise have a range of their own, from VP25100.
    return {
      ...defaults,
      id: 10_211 + index * 17,
      name,
      projectId: String((index % 4) + 1),
      productCode: `VP${25_100 + index}`,
      salePrice,
      refundCalWay,
      inRefundCalWay: refundCalWay,
      discount: refundValues[refundCalWay]!(salePrice),
      roleDiscounts: {},
      roleProfits: {},
      companies: shares(index),
      hasShelf: index === 0 ? 1 : 0,
      gmtCreate,
      gmtModified: gmtCreate,
      topOrder: notPinned,
      archivedOrders: { num: 0, money: 0 },
      deleteTime: moment(-daysAgo, '17:42:30'),
    };
  }),
);

/**
 * The same answer for a product that never was and for one that was deleted.
 */
export const noProduct = (): Response => refuse('产品不存在或已删除');

/**
 * Compares as text, so an id matches whether it comes as a number or as a string. Products in the
 * recycle bin aren't searched.
 */
export const findProduct = (data: DataSet, id: unknown): StoredProduct | undefined =>
  products(data).find((product) => String(product.id) === text(id));

/** All that the ids name, or undefined when one of them names none. */
export function findProducts(data: DataSet, ids: unknown): StoredProduct[] | undefined {
  // The products come in the order of the ids given.
  const found = idList(ids).map((id) => findProduct(data, id));
  // All or nothing: one unknown id makes the whole result undefined, so a caller can refuse before
  // it has changed any of the others. An empty list of ids passes the check and gives an empty
  // array, which is not the same as undefined.
  return found.every((product) => product !== undefined) ? found : undefined;
}
