/** What the batch menu does with the selected products. */
import { expect, test, vi } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { listShelfDefineFields } from '@/api/product';
import { recordsOf } from '@/utils/records';
import { apiPost } from '@/utils/request';
import { nextRequest, requests } from '../../../../../test/app';
import { holdReply } from '../../../../../test/hold';
import { fromUpstream, openProducts, own, sent } from '../../../../../test/products';

/**
 * In the order in which openEntry ticks them. The expected bodies rely on this order.
 */
const ids = [own.id, fromUpstream.id];
/**
 * Some calls take the ids as one string, others as an array; the expected bodies use joined or ids
 * accordingly.
 */
const joined = ids.join(',');
/**
 * Disappears when a change has gone through, so the tests wait for that before they read the
 * requests.
 */
const bar = page.getByRole('region', { name: '已选项' });
/**
 * Questions have a role of their own, which keeps them apart from the form that may stay open
 * beneath.
 */
const question = page.getByRole('alertdialog');
/**
 * Presses any button of the given place by name, 取消 included; 确定 is only the default.
 */
const confirm = (place: Locator, name = '确定') => place.getByRole('button', { name }).click();

/** Selects an own product and one from an upstream, and opens an entry of the menu. */
async function openEntry(entry: string): Promise<Locator> {
  await openProducts();
  await own.card.getByRole('checkbox').click();
  await fromUpstream.card.getByRole('checkbox').click();
  await chooseEntry(entry);
  // A locator is looked up again at each use, so this one also finds a dialog that is opened later
  // in the same test.
  return page.getByRole('dialog');
}

async function chooseEntry(entry: string): Promise<void> {
  await bar.getByRole('button', { name: '批量操作' }).click();
  // The menu is a dialog too, hence its name here. Names match in part by default, so exact keeps
  // an entry from also hitting a longer one.
  await page.getByRole('dialog', { name: '批量操作' }).getByRole('button', { name: entry, exact: true }).click();
}

/**
 * Gives a function of the form, so that it can stand in the table below as the fill step.
 */
const pick = (text: string) => (form: Locator) => form.getByText(text, { exact: true }).click();

/**
 * Goes to the blacklist and back after choosing members. The expected body has whiteUserList '1,3'
 * and no blacklist, so the choice must survive the switch and only the range in force may be sent.
 */
async function chooseMembers(form: Locator): Promise<void> {
  await pick('白名单可见')(form);
  await form.getByRole('button', { name: /^白名单用户/ }).click();
  await page.getByRole('option').nth(0).click();
  await page.getByRole('option').nth(2).click();
  await confirm(page.getByRole('dialog', { name: '选择用户' }), '确定（2）');
  await pick('黑名单不可见')(form);
  await pick('白名单可见')(form);
}

/** One field is filled in, and nothing else is sent: each product keeps the rest. */
test.each<[entry: string, fill: (form: Locator) => unknown, path: string, body: object]>([
  ['标记完结', pick('否'), 'batchSetHasOver', { ids: joined, hasOver: 'N' }],
  ['标记结算', pick('是'), 'batchSetHasSettlement', { ids: joined, hasSettlement: 1 }],
  [
    '设置可报单时间',
    (form) => form.getByLabelText('结束时间').fill('2027-01-05'),
    'batchSetShelfTime',
    { ids: joined, endTime: '2027-01-05 23:59:59' },
  ],
  ['设置活动显示', pick('是'), 'batchSetActShow', { ids: joined, hasActShow: 'Y' }],
  ['设置预售', pick('是'), 'batchSetPresale', { ids: joined, hasPresale: 'Y' }],
  ['设置显示额度', pick('否'), 'batchUpdateHasShowQuota', { ids: joined, hasShowQuota: 'N' }],
  ['修改收集运费', pick('是'), 'batchUpdateField', { ids, fieldName: 'has_collect_freight_fee', fieldValue: '1' }],
  ['自动同步到下级', pick('否'), 'batchUpdateField', { ids, fieldName: 'auto_sync_to_junior', fieldValue: '0' }],
  [
    '设置上级返款状态',
    pick('支付宝'),
    'batchSetParentRefundStatus',
    { ids: joined, inRefundPayWay: '2', hasUpdateParentRefundStatus: '1' },
  ],
  [
    '设置可见范围',
    chooseMembers,
    'batchSettingRangeVisible',
    { idList: ids, visibleRange: 2, whiteUserList: '1,3' },
  ],
  [
    '设置微信号黑名单',
    (form) => form.getByRole('textbox').fill('wx_a, wx_b，wx_b\nwx_c；'),
    'batchSetBlackWechatList',
    { idList: ids, blackWechatList: 'wx_a,wx_b,wx_c' },
  ],
  [
    '修改所属项目',
    async (form) => {
      // The options open outside the form, so they are looked for on the whole page.
      await form.getByRole('button', { name: /选择项目/ }).click();
      await page.getByRole('option', { name: '天猫超市', exact: true }).click();
    },
    'batchUpdateField',
    { ids, fieldName: 'project_id', fieldValue: '2' },
  ],
  [
    '修改固定赚点',
    (form) => form.getByRole('textbox', { name: '默认赚点' }).fill('0.02'),
    '/quenta/qntProductRoleProfitConfig/batchEditProductProfits',
    { productIds: ids, roleProfits: [], defaultProfit: 0.02 },
  ],
  [
    '修改渠道状态',
    pick('已申请返款'),
    '/order/condition/updateUpperChannelStatus',
    { queryParams: { productIds: joined }, totalRecordCount: expect.any(Number) as number, upperChannelStatus: '3' },
  ],
])('%s', async (entry, fill, path, body) => {
  const form = await openEntry(entry);
  // One own product and one from an upstream, as ticked by openEntry.
  await expect.element(form).toHaveTextContent('已选 2 个产品');
  await fill(form);
  await confirm(form);
  // Waiting for the bar to go is what makes the next line reliable: by then the call has been
  // answered.
  await expect.element(bar).not.toBeInTheDocument();
  // The array proves a single call and toEqual a body without extra fields. With just an end time
  // filled in, for example, startTime must be missing and not ''.
  expect(await sent(path)).toEqual([body]);
});

// Walks through the forms on one page without a restart, so the last check covers all of them
// together.
test('a dialog in which nothing is filled in says so, and what would be cleared is asked for', async () => {
  const form = await openEntry('标记完结');
  for (const [entry, told] of [
    ['标记完结', '请选择或填写值'],
    ['自动同步到下级', '请选择或填写值'],
    ['设置可报单时间', '请至少填写一项'],
    ['设置上级返款状态', '请至少填写一项'],
    ['设置可见范围', '请选择可见范围'],
    ['修改固定赚点', '请至少填写一项赚点'],
    ['修改订单状态', '请选择状态'],
    ['设置微信号黑名单', '确认清空黑名单？'],
    ['修改自定义字段', '确认清空自定义字段？'],
  ] as const) {
    // The first entry is already open from openEntry.
    if (entry !== '标记完结') await chooseEntry(entry);
    await confirm(form);
    await expect.element(page.getByText(told, { exact: true })).toBeVisible();
    // The two entries that clear something put a question over the form. It has to be cancelled
    // first, or the form's own 取消 would not be reachable.
    if (question.elements().length > 0) await confirm(question, '取消');
    await confirm(form, '取消');
  }
  // Only orders have a date.
  await chooseEntry('设置上级返款状态');
  // The date gets past the check that something is filled in. With the orders switched off nothing
  // would be left to change on the product, so the form asks for a status.
  await form.getByLabelText('返款日期').fill('2027-01-05');
  await pick('否')(form);
  await confirm(form);
  await expect.element(page.getByText('不应用订单时请选择返款状态')).toBeVisible();
  // No path with a part that begins with batch or update may have been requested, so neither the
  // messages nor the cancelled questions sent a change.
  expect((await requests('')).filter(({ path }) => /\/(batch|update)/.test(path))).toEqual([]);
});

test('a refused change keeps form, input and selection; two quick taps send it once', async () => {
  const form = await openEntry('设置微信号黑名单');
  await form.getByRole('textbox').fill('wx_a');
  // The request gets through and is answered with success false, which is a refusal and not a
  // network failure.
  await nextRequest({ path: '/quenta/qntProduct/batchSetBlackWechatList', body: { success: false } });
  // Holding the reply keeps the first call pending while the second tap arrives. With an instant
  // answer the double click could prove nothing.
  const reply = holdReply('/quenta/qntProduct/batchSetBlackWechatList');
  await form.getByRole('button', { name: '确定' }).dblClick();
  await reply.release();
  await expect.element(page.getByText('设置失败')).toBeVisible();
  // One call for two taps.
  expect(await sent('batchSetBlackWechatList')).toHaveLength(1);
  // The input is still there, so the user can try again without typing it anew.
  await expect.element(form.getByRole('textbox')).toHaveValue('wx_a');
  await expect.element(bar).toHaveTextContent('已选 2 项');
});

test('the whole page includes what loads later, and its shelf state changes after a question', async () => {
  await openProducts();
  await own.card.getByRole('checkbox').click();
  // Selects the page and not just the cards present: the 20 that load after the scroll join the
  // selection, which makes 40.
  await bar.getByRole('checkbox', { name: '选中本页' }).click();
  page.getByRole('article').nth(19).element().scrollIntoView();
  await expect.element(bar).toHaveTextContent('已选 40 项（当前页全选）');
  await chooseEntry('批量下架');
  // Cancelled once first, to show that the question alone sends nothing.
  await confirm(question, '取消');
  expect(await sent('batchOnOrOffShelf')).toEqual([]);

  await chooseEntry('批量下架');
  await confirm(question);
  // Polls, because nothing on the screen is awaited after the second confirmation.
  await vi.waitFor(async () => expect(await sent('batchOnOrOffShelf')).toMatchObject([{ hasShelf: 0 }]));
  const [{ productIds }] = (await sent('batchOnOrOffShelf')) as [{ productIds: string }];
  // All 40 ids go out, those of the later page included.
  expect(productIds.split(',')).toHaveLength(40);
});

test('payouts are split among the companies of the selected products after a question', async () => {
  await openEntry('自动分配公司打款');
  await confirm(question);
  await expect.element(bar).not.toBeInTheDocument();
  // The body is the array of ids itself, so a single call shows as an array within an array.
  expect(await sent('splitRefundCompany')).toEqual([ids]);
});

test('hidden fields: in the order of ticking, and cleared only after a question', async () => {
  const form = await openEntry('批量修改隐藏字段');
  // Confirming with nothing ticked would clear the fields, so it leads to a question; after 取消 the
  // same form can still be used.
  await confirm(form);
  await expect.element(question).toHaveTextContent('确认清空隐藏字段？');
  await confirm(question, '取消');
  // 金额 is ticked before 订单号, and the value sent is 'price,orderNo' in just that order.
  await pick('金额')(form);
  await pick('订单号')(form);
  await confirm(form);
  await expect.element(form).not.toBeInTheDocument();
  expect(await sent('batchUpdateField')).toEqual([{ ids, fieldName: 'report_hidden_fields', fieldValue: 'price,orderNo' }]);
});

test('shares of several companies: told what is missing, then sent after a question', async () => {
  const form = await openEntry('批量设置公司');
  // Together with the row that is there from the start this makes the two rows filled in below.
  await form.getByRole('button', { name: '+ 添加公司' }).click();
  // 60 + 30 = 90, which is short of 100 on purpose.
  for (const [index, share] of ['60', '30'].entries()) {
    // A row loses this button name once its company is chosen, so the first match is the row that
    // comes next.
    await form.getByRole('button', { name: /请选择公司/ }).first().click();
    await page.getByRole('option').nth(index).click();
    await form.getByRole('textbox', { name: '佣金占比' }).nth(index).fill(share);
  }
  await confirm(form);
  await expect.element(page.getByText('所有公司佣金占比总和必须为100%，当前总和：90%')).toBeVisible();
  // 60 + 40 = 100, so the form now goes on to the question.
  await form.getByRole('textbox', { name: '佣金占比' }).nth(1).fill('40');
  // Only the last row is switched to 线下: it arrives as commissionPayType 2, while the first keeps
  // 1.
  await form.getByText('线下').last().click();
  await confirm(form);
  await confirm(question);
  await expect.element(bar).not.toBeInTheDocument();
  expect(await sent('batchSetCompanies')).toMatchObject([
    {
      productIds: joined,
      companies: [
        { commissionPercent: 60, commissionPayType: 1 },
        { commissionPercent: 40, commissionPayType: 2 },
      ],
    },
  ]);
});

test('custom fields of a single product are not overwritten unseen, those taken over are only shown', async () => {
  await openProducts();
  await own.card.getByRole('checkbox').click();
  const query = '/quenta/qntShelfDefineField/queryByProductId';
  // Fails the load of the stored fields once; the retry further down is answered normally.
  await nextRequest({ path: query, status: 500 });
  await chooseEntry('修改自定义字段');
  const form = page.getByRole('dialog');
  await expect.element(form).toHaveTextContent('原有字段加载失败');
  // Saving for a single product replaces all its fields, so confirming must be impossible while
  // the old ones are unknown. Otherwise they would be lost without having been seen.
  await expect.element(form.getByRole('button', { name: '确定' })).toHaveAttribute('aria-disabled', 'true');

  await form.getByRole('button', { name: '重试' }).click();
  // Moves to the second step before adding, which is why the new field carries location 2.
  await form.getByText('传完成图').click();
  await form.getByRole('button', { name: '+ 新增字段' }).click();
  await form.getByRole('textbox', { name: '字段名称' }).fill('签收人');
  await confirm(form);
  await expect.element(form).not.toBeInTheDocument();
  const [{ productIds, fields }] = (await sent('/quenta/qntShelfDefineField/batchEditProductFields')) as [
    { productIds: number[]; fields: object[] },
  ];
  expect(productIds).toEqual([own.id]);
  // The new field comes last because fields are sent ordered by step and it was added at the end
  // of the later one.
  expect(fields.at(-1)).toEqual({ fieldLabel: '签收人', fieldType: 'text', required: 'N', optionValue: '', location: 2 });

  // The fields of this product belong to its upstream, so the dialog offers no button to change or
  // save them.
  await fromUpstream.card.getByRole('button', { name: '扩展字段' }).click();
  await expect.element(form).toHaveTextContent('当前展示的是上级扩展字段，仅支持查看。');
  await expect.element(form.getByRole('button', { name: /确定|新增|删除/ })).not.toBeInTheDocument();
});

test('new fields for one step leave those of the other step as each product has them', async () => {
  const form = await openEntry('修改自定义字段');
  const bring = { fieldLabel: '取件码', fieldType: 'text', required: 'N', optionValue: '', location: 2 };
  // Stored behind the back of the open form. The field can survive only if the stored ones are
  // read at the time of saving.
  await apiPost('/quenta/qntShelfDefineField/batchEditProductFields', { productIds: [own.id], fields: [bring] });
  await form.getByRole('button', { name: '+ 新增字段' }).click();
  // Added without changing the step, so it belongs to the first one, while the field stored above
  // belongs to the second.
  await form.getByRole('textbox', { name: '字段名称' }).fill('颜色');
  await confirm(form);
  await expect.element(form).not.toBeInTheDocument();
  const labels = async (id: number) => recordsOf((await listShelfDefineFields(id)).result).map(({ fieldLabel }) => fieldLabel);
  // Both products get 颜色, and each keeps its own field of the second step. Since a save replaces
  // everything, that field has to be sent along, separately for each product.
  expect(await Promise.all(ids.map(labels))).toEqual([['颜色', '取件码'], ['颜色', '签收人']]);
});

test('the status of orders: refunded ones are confirmed a second time, without another check', async () => {
  const form = await openEntry('修改订单状态');
  await pick('审核不通过')(form);
  // This status needs a reason; without one the form stops before any orders are looked up.
  await confirm(form);
  await expect.element(page.getByText('请填写拒绝原因')).toBeVisible();
  await form.getByRole('textbox', { name: '拒绝原因' }).fill('金额不符');
  await confirm(form);
  // The numbers depend on the sample orders, so only the wording is fixed.
  await expect.element(question).toHaveTextContent(/匹配到 \d+ 条订单，其中已加载数据中有 \d+ 条为已返款状态/);
  // So far orders have only been read; the change waits for the second confirmation.
  expect(await sent('/order/condition')).toEqual([]);

  await confirm(question, '确认继续');
  await expect.element(bar).not.toBeInTheDocument();
  // Both reads come from the check before the question. A higher number would mean that confirming
  // had started the check again.
  expect(await sent('/quenta/qntOrder/list')).toHaveLength(2);
  expect(await sent('/order/condition/updateOrderStatus')).toEqual([
    {
      queryParams: { productIds: joined },
      totalRecordCount: expect.any(Number) as number,
      orderStatus: '21',
      refundRefuseReason: '金额不符',
    },
  ]);
});

test('statuses that did not load can be asked for again', async () => {
  await openProducts();
  await own.card.getByRole('checkbox').click();
  // Only the next request for this dictionary fails, so the retry can succeed.
  await nextRequest({ path: '/sys/dict/getDictItems/query_can_update_order_status', status: 500 });
  await chooseEntry('修改订单状态');
  await expect.element(question).toHaveTextContent('状态加载失败');
  // The general error message stays silent, since the question already tells of the failure.
  expect(page.getByText('请求失败').elements()).toEqual([]);
  // The retry opens the dialog for the same products, with no new selection.
  await confirm(question, '重试');
  await expect.element(page.getByRole('dialog').getByText('审核不通过')).toBeVisible();
});

test('no status changes after a check that failed in part', async () => {
  const form = await openEntry('修改订单状态');
  await pick('审核不通过')(form);
  await form.getByRole('textbox', { name: '拒绝原因' }).fill('金额不符');
  // Lets the first of the two order reads pass unchanged, so that the refusal prepared next falls
  // on the second.
  await nextRequest({ path: '/quenta/qntOrder/list' });
  await nextRequest({ path: '/quenta/qntOrder/list', body: { success: false } });
  await confirm(form);
  await expect.element(page.getByText('请求失败')).toBeVisible();
  // A half-finished check could miss refunded orders, so it must not lead to a change.
  expect(await sent('/order/condition')).toEqual([]);
  await expect.element(form).toBeVisible();
});

test('after a status change without a reply the user is told to look, and the list shows what stands', async () => {
  const form = await openEntry('修改渠道状态');
  await pick('已申请返款')(form);
  // The connection breaks after the request has gone out, so the page cannot tell whether the
  // change took place. That is why the message asks the user to check.
  await nextRequest({ path: '/order/condition/updateUpperChannelStatus', abort: 'afterwards' });
  await confirm(form);
  await expect.element(page.getByText('请求失败，请核对后再试')).toBeVisible();
  // Counted before the form is closed, because closing it is what loads the list again, exactly
  // once.
  const lists = (await sent('list')).length;
  await confirm(form, '取消');
  await expect.poll(async () => (await sent('list')).length).toBe(lists + 1);
  // Reloading the list does not drop the selection.
  await expect.element(bar).toHaveTextContent('已选 2 项');
});

test('selected products are deleted at once, with their orders if wanted', async () => {
  const form = await openEntry('批量删除');
  await form.getByRole('checkbox', { name: '同时删除产品关联订单' }).click();
  // The button of this dialog has a name of its own, not the default 确定.
  await confirm(form, '确认删除');
  await expect.element(own.card).not.toBeInTheDocument();
  // The ids and the choice about the orders travel in the query and not in a body; a ticked box is
  // sent as '1'.
  expect(await requests('/quenta/qntProduct/deleteBatch')).toMatchObject([{ query: { ids: joined, deleteOrders: '1' } }]);
});
