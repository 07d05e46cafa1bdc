/** Products, their prices, quotas and everything that hangs on them. */
import type { Product } from '../src/api/product.ts';
import { refundWays } from '../src/api/product-rules.ts';
import { newArea, ok } from './area.ts';
import { pageOf } from './list.ts';
import { moment, seeded } from './store.ts';

/**
 * Taken in turn by index. From the thirteenth product on the names repeat with a running number:
 * index 12 is the first name again with " 2期".
 */
const goods = [
  '联想小新 Pro 16 2026 款',
  '飞利浦电动牙刷 HX6859 礼盒装',
  '美的 1.5 匹新一级变频空调',
  '蒙牛特仑苏纯牛奶 250ml*16 盒',
  '海尔 10 公斤滚筒洗衣机',
  '五常大米 10kg 真空装',
  '苏泊尔 IH 电饭煲 4L',
  '安踏男子跑步鞋 氢跑 6 代',
  '花王纸尿裤 L54 片*4 包 整箱',
  '德运全脂奶粉 1kg*3 袋（海外直采，附中文标签与报关单，下单备注收货人实名）',
  '九阳破壁机 Y1',
  '得力 A4 复印纸 70g 5 包/箱',
];
/**
 * The place in this list plus one is the `projectId`, so reordering it changes which name an id
 * shows. The code below counts modulo 4 and needs four entries.
 */
const projects = ['京东自营', '天猫超市', '拼多多百亿补贴', '抖音商城'];

/**
 * Values follow from the index, not from chance, and the differing remainders mix the traits. Ids
 * run from 10482 to 10805.
 */
export const products = seeded((): Product[] =>
  Array.from({ length: 324 }, (_, index) => {
    // Limited by pieces instead of money: indexes 3, 10, 17 and so on. Their totals run from 200
    // to 800, the others' from 50,000 to 250,000.
    const pieces = index % 7 === 3;
    const upstream = index % 3 === 1;
    const total = pieces ? 200 + (index % 5) * 150 : 50_000 + (index % 9) * 25_000;
    // 5 and 9 share no factor, so nine products in a row go through nine different places of the
    // list. The discount further down is picked by the way's value minus one, so the values must
    // be 1 to 9.
    const way = refundWays[(index * 5) % 9]!;
    const orders = (index * 37) % 900;
    // Spreading `false` adds nothing, so products without an upstream lack `upperProductId`
    // altogether; the list's `hasUpperProduct` filter tells them apart by that.
    return {
      id: 10_482 + index,
      name: `${goods[index % goods.length]}${index >= goods.length ? ` ${Math.floor(index / goods.length) + 1}期` : ''}`,
      projectId: String((index % 4) + 1),
      projectId_dictText: projects[index % 4],
      productCode: `VP${26_000 + index}`,
      barcode: String(6_901_234_500_000 + index * 17),
      hasShelf: index % 5 === 4 ? 0 : 1,
      hasShelf_dictText: index % 5 === 4 ? '已下架' : '已上架',
      hasOver: index % 11 === 10 ? 'Y' : 'N',
      topOrder: index % 40 === 2 ? index : 1_000_000,
      gmtCreate: moment(-index / 3, `${String(8 + (index % 12)).padStart(2, '0')}:${String((index * 7) % 60).padStart(2, '0')}:12`),
      limitType: pieces ? 1 : 0,
      totalLimitMoney: total,
      leftLimitMoney: Math.round(total * ((index % 10) / 10)),
      todayTotalNum: index % 23,
      orderTotalNum: orders,
      orderActualMoney: orders * 148.5,
      refundCalWay: Number(way.value),
      refundCalWay_dictText: way.label,
      discount: [0.58, 20, 15, 0.05, 5, 0.62, 3, 2, 30][Number(way.value) - 1],
      hasPresale: index % 6 === 0 ? 'Y' : 'N',
      hasActShow: index % 2 === 0 ? 'Y' : 'N',
      hasShowQuota: 'Y',
      hasCollectTrafficNo: index % 2,
      syncTrafficNoToUpper: upstream ? 1 : 0,
      hasCollectFreightFee: 0,
      hasCollectCompleteImg: 1,
      hasCollectCommentImg: index % 4 === 0 ? 'Y' : 'N',
      ...(upstream && { upperProductId: 88_000 + index, upperOrgCode: 'A03A01' }),
    };
  }),
);

export const productArea = newArea().get('/quenta/qntProduct/list', (c) =>
  ok(
    pageOf(products(c.var.data), c.var.params, {
      name: (product, value) => (product.name ?? '').includes(value),
      // "1" keeps products with an upstream; another value keeps those without.
      hasUpperProduct: (product, value) => Boolean(product.upperProductId) === (value === '1'),
    }),
  ),
);
