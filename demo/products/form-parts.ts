/** What the product form asks for beside the product: long texts, templates, what keeps customers from reporting. */
import { isFlagOn } from '../../src/utils/format.ts';
import { needs, newArea, ok, refuse, text } from '../area.ts';
import { id, oneOf, string, takes, type Form } from '../forms.ts';
import { pageOf } from '../list.ts';
import { moment, newId, seeded } from '../store.ts';
import { findProduct, noProduct } from './products.ts';
import { toRecords } from './record.ts';

const json: Form = {
  name: 'JSON 文本',
  // Broken JSON makes JSON.parse throw, which counts as not fitting. What parses must be truthy
  // too: {} and [] fit, while null, 0 and false do not.
  fits: (value) => {
    try {
      return Boolean(JSON.parse(String(value)));
    } catch {
      return false;
    }
  },
};

/**
 * The content is kept as JSON text, the same form in which the add route stores it.
 */
const templates = seeded(() => {
  const template = (name: string, content: object) => ({ id: newId(), name, content: JSON.stringify(content), classify: 1 });
  return [
    template('常规代购', { refundCalWay: '1', hasShelf: 1, hasShowQuota: 'Y', hasActShow: 'Y', hasCollectTrafficNo: 1, maxReportInterval: '15' }),
    template('刷货产品', { refundCalWay: '9', hasShuahuo: 1, hasCollectTrafficNo: 1, reportHiddenFields: ['price', 'mcount'] }),
  ];
});

const root = '/quenta/qntProduct';

export const productFormParts = newArea()
  .get('/quenta/qntProductMediumtext/queryById', takes({ id }), (c) => {
    const product = findProduct(c.var.data, c.var.params.id);
    // One of the two texts is enough for an answer. An unknown product and one with neither text
    // get the same refusal.
    if (!product?.planHtml && !product?.reportPopupsTip) return refuse('未找到对应数据');
    const { planHtml, reportPopupsTip } = product;
    return ok({ id: product.id, planHtml, reportPopupsTip });
  })
  .post(`${root}/getBuyCheckView`, takes({ id }), (c) => {
    const product = findProduct(c.var.data, c.var.params.id);
    if (!product) return noProduct();
    // One product goes in, so the first record is there and belongs to it.
    const { hasShelf, hasOver, leftLimitMoney, startTime, endTime, hasValidUpperLimit, upperQuota } = toRecords(c.var.data, [product])[0]!;
    // The order matters, as the first that applies is the one told: a product both off the shelf
    // and over says 产品已下架. Times are compared as texts, which works while both have the same
    // fixed-width form. A quota counts as used up at exactly 0; null gives no reason.
    const reasons: [applies: boolean, reason: string][] = [
      [!isFlagOn(hasShelf), '产品已下架'],
      [isFlagOn(hasOver), '产品已完结'],
      [Boolean(startTime) && startTime! > moment(), '未到开始报单时间'],
      [Boolean(endTime) && endTime! < moment(), '已过结束报单时间'],
      [leftLimitMoney === 0, '剩余额度不足'],
      [isFlagOn(hasValidUpperLimit) && upperQuota === 0, '上级额度不足'],
    ];
    // An empty reason means that customers can report.
    return ok({ reason: reasons.find(([applies]) => applies)?.[1] ?? '' });
  })
  .post(`${root}/refreshUpperQuota`, takes({ id }), (c) => {
    const product = findProduct(c.var.data, c.var.params.id);
    if (!product) return noProduct();
    if (!product.upperProductId) return refuse('该产品没有上级产品');
    // The upstream has let others report meanwhile.
    product.upperQuota = Math.max(0, Math.round(Number(product.upperQuota ?? 60_000) * 0.9));
    // The new quota is stored, so refreshes add up: an unset quota counts as 60 000 and becomes 54
    // 000, then 48 600.
    return ok({ upperQuota: product.upperQuota }, '刷新成功');
  })
  .get('/quenta/qntTemplate/list', takes({ classify: oneOf('1') }), (c) => ok(pageOf(templates(c.var.data), c.var.params)))
  .get('/quenta/qntTemplate/queryById', takes({ id }), (c) => {
    const template = templates(c.var.data).find((one) => one.id === text(c.var.params.id));
    return template ? ok(template) : refuse('模板不存在');
  })
  .post('/quenta/qntTemplate/add', needs('product:save4Template'), takes({ name: string, content: json, classify: oneOf(1) }), (c) => {
    const { name, content } = c.var.params;
    if (!text(name)) return refuse('请输入模板名');
    // Names are told apart exactly, so a difference in case makes another name.
    if (templates(c.var.data).some((template) => template.name === text(name))) return refuse('模板名已存在');
    templates(c.var.data).push({ id: newId(), name: text(name), content: String(content), classify: 1 });
    return ok(null, '添加成功');
  })
  .delete('/quenta/qntTemplate/delete', needs('product:save4Template'), takes({ id }), (c) => {
    const list = templates(c.var.data);
    const index = list.findIndex((template) => template.id === text(c.var.params.id));
    // Without this check the -1 of findIndex would make splice remove the last template.
    if (index < 0) return refuse('模板不存在');
    list.splice(index, 1);
    return ok(null, '删除成功');
  });
