/** What a product has from its upstream channel. */
import type { Product } from '../../src/api/product.ts';
import { needs, newArea, noRight, ok, refuse, text } from '../area.ts';
import { flag, id, maybe, number, string, takes, truth } from '../forms.ts';
import { upperConfigs } from '../upper-configs.ts';
import { change } from './log.ts';
import { findProduct, noProduct } from './products.ts';

/** Kept from those who may not change the link to the channel. */
const linkForm = {
  upperConfigId: maybe(id),
  upperReportUrl: string,
  hasValidUpperLimit: flag,
  hasFollowUpperExtendField: flag,
  hasCloseAutoPush: truth,
  hasCloseAutoRefund: truth,
};
/**
 * The keys decide what is checked and also what is written: a field added here is set to null by
 * each request that doesn't send it.
 */
const form = {
  ...linkForm,
  inRefundCalWay: maybe(number),
  inDiscount: maybe(number),
  managerInDiscount: maybe(number),
  profitDiscount: maybe(number),
  parentRefundStatus: maybe(number),
  hasAutoSyncUpperLink: truth,
  hasExtendUpperBuyLink: flag,
};

export const productUpperInfo = newArea().put('/quenta/qntProduct/updateUpperInfo', needs('product:edit'), takes({ id, ...form }), (c) => {
  const { params, data, user } = c.var;
  const product = findProduct(data, params.id);
  if (!product) return noProduct();
  if (!product.upperProductId) return refuse('该产品没有上级产品');
  // A field that stays away was emptied.
  const values = Object.fromEntries(Object.keys(form).map((name) => [name, params[name] ?? null])) as Partial<Product>;
  // Compared as text, so that 3 and '3' don't pass for a change. A link field that wasn't sent
  // counts as emptied, and so may count as a move too.
  const movesLink = Object.keys(linkForm).some((name) => text(values[name]) !== text(product[name]));
  // product:edit is enough for the discounts and the refund fields; only a changed link asks for
  // this second right.
  if (movesLink && !user.permissions.has('product:updateUpper')) return noRight();
  // Asked only when a channel is given, so the link can also be emptied. It stands before change,
  // which writes all values in one go.
  if (values.upperConfigId && !upperConfigs(data).some((config) => config.id === text(values.upperConfigId))) return refuse('上级配置不存在');
  change(c.var, [product], values, '渠道信息');
  return ok(null, '保存成功');
});
