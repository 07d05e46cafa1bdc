/** What orders are sorted by besides their own fields: labels, end customers, usual words. */
import { idList, newArea, ok, text } from '../area.ts';
import { pageOf } from '../list.ts';
import { seeded } from '../store.ts';
import { findOrder } from './orders.ts';

/**
 * Serves two seeded lists and a fixed word table through three read routes. The label route can
 * mark which labels one order carries, while the customer and word routes cut their lists into
 * pages by the request's parameters. Label ids are positions counted from 1 and kept as text, and
 * an order's labelIds are matched against them.
 */
export const orderLabels = seeded(() => ['加急', '大客户', '待补图', '重点核对'].map((labelName, index) => ({ id: String(index + 1), labelName })));

export const endCustomers = seeded(() =>
  ['岚石贸易', '川合电商', '晨曦便利', '乐家百货', '林女士', '何先生', '云上商行', '福满超市', '张老板', '新海电器', '小周团购', '永兴批发'].map(
    // Some have told only one of the two.
    (name, index) => ({
      id: String(index + 1),
      customerName: index % 6 === 5 ? '' : name,
      wechatNumber: index % 4 === 3 ? '' : `kh_${(index * 7919 + 4099).toString(36)}`,
    }),
  ),
);

const words: Readonly<Record<string, readonly string[]>> = {
  order_delete_reason: ['重复报单', '客户取消', '测试数据'],
};

export const orderChoices = newArea()
  .post('/quenta/qntOrderLabel/listOrderLabel', (c) => {
    const { orderId } = c.var.params;
    const own = idList(findOrder(c.var.data, orderId)?.labelIds);
    // hasRel is 1 or 0 when an orderId came with the request; without one the labels go out with
    // no hasRel at all.
    return ok(orderLabels(c.var.data).map((label) => ({ ...label, ...(orderId !== undefined && { hasRel: Number(own.includes(label.id)) }) })));
  })
  .get('/quenta/qntCustomerInfo/list', (c) => ok(pageOf(endCustomers(c.var.data), c.var.params)))
  .get('/quenta/qntShortWord/list', (c) => {
    const { classify, ...paging } = c.var.params;
    // The own-property check keeps names such as "constructor" from finding something inherited;
    // an unknown classify gives an empty list.
    const list = Object.hasOwn(words, text(classify)) ? words[text(classify)]! : [];
    return ok(pageOf(list.map((word, index) => ({ id: String(index + 1), words: word })), paging));
  });
