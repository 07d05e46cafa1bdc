/** The order form as its user sees it; its rules are tested beside them. */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { listOrders, type Order } from '@/api/order';
import { roundDouble } from '@/utils/decimal';
import { apiGet, apiPost, apiPut } from '@/utils/request';
import { recordsOf } from '@/utils/records';
import { sampleOrders, type SampleOrder } from '../../../demo/orders/samples';
import { freshPhone, nextRequest, requests, signIn, startAt } from '../../../test/app';
import { answerFileChooser, pictureFile } from '../../../test/files';
import { holdChanges, tap } from '../../../test/finger';
import { holdReply, holdRequest } from '../../../test/hold';
import { openSamples, orderCard } from '../../../test/orders';
import { keyboard } from '../../../test/scanner-gun';

const root = '/quenta/qntOrder';
const tab = (name: string) => page.getByRole('radio', { name, exact: true }).click();
const save = page.getByRole('button', { name: '保存', exact: true });
/**
 * The match is exact because captions contain each other: 件数 is also part of M件数.
 */
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
const dialog = page.getByRole('dialog');
/**
 * Questions that need a yes or no are alert dialogs, so they are not mixed up with the pickers
 * found by `dialog`.
 */
const question = page.getByRole('alertdialog');
/**
 * Bodies of the requests to one path in the order they were sent. Aborted requests count too, so
 * the length tells how often the form tried.
 */
const sent = async (path: string) => (await requests(`${root}/${path}`)).map(({ body }) => body as Record<string, unknown>);
/**
 * Asks the server afresh and finds the order by its sample number, so it works only while a test
 * leaves that number alone.
 */
const stored = async (name: SampleOrder): Promise<Order> =>
  recordsOf((await listOrders({ orderNos: sampleOrders[name], pageNo: 1, pageSize: 1 })).result)[0]!;

/** The customer who reports a new order. */
async function chooseReporter(account: string): Promise<void> {
  // The accessible name of the button goes on with the current choice, so only its beginning is
  // matched.
  await page.getByRole('button', { name: /^报单用户 / }).click();
  await dialog.getByRole('searchbox').fill(account);
  await dialog.getByRole('button', { name: '搜索', exact: true }).click();
  await dialog.getByRole('option', { name: account }).click();
  await dialog.getByRole('button', { name: '确定', exact: true }).click();
}

/**
 * Signs in first, because the calls that follow need a user. A change is laid over the whole
 * stored record and saved before the form opens, and the order is read again afterwards, so the
 * returned values are those the form starts from, including what the server derived.
 */
async function openOrder(name: SampleOrder, as = 'owner', change?: Partial<Order>): Promise<Order> {
  freshPhone();
  await signIn(as);
  if (change) await apiPut(`${root}/edit`, { ...(await stored(name)), ...change });
  const order = await stored(name);
  startAt(`/pages/order/form?id=${order.id}`);
  return order;
}

test('a changed order: the card shows it, what others changed meanwhile stays, what was cleared is gone', async () => {
  const [order] = await openSamples(['own']);
  await apiPost(`${root}/batchUpdateField`, { ids: [order!.id], fieldName: 'note', fieldValue: '老客户' });
  await orderCard(order!).getByRole('button', { name: '编辑', exact: true }).click();
  // The note was saved after the order had been handed out by `openSamples`, so this value comes
  // from a newer read.
  await expect.element(field('管理员备注')).toHaveValue('老客户');
  // Somebody else, while this form is open.
  await apiPost(`${root}/batchUpdateField`, { ids: [order!.id], fieldName: 'pay_time', fieldValue: '2026-01-02 03:04:05' });
  await field('金额').fill('250.5');
  await field('管理员备注').fill('');
  await tab('返款信息');
  await expect.element(page.getByText('250.5', { exact: true })).toBeVisible();
  // Keeps the save in flight while the second click and the step back arrive. Neither may send
  // another request or lose the result.
  const reply = holdReply(`${root}/edit`);
  await save.dblClick();
  history.back();
  await reply.release();

  await expect.element(orderCard(order!).getByText('250.50')).toBeVisible();
  // An array in `toMatchObject` must also match in length, so this proves a single edit despite
  // the double click. The amount paid follows the typed price, and the payment time is the one
  // stored while the form was open.
  expect(await sent('edit')).toMatchObject([{ id: String(order!.id), price: 250.5, actualPayMoney: '250.5', note: '', payTime: '2026-01-02 03:04:05', hasUpdateDiscount: 0 }]);
  expect(await stored('own')).toMatchObject({ price: 250.5, note: '', payTime: '2026-01-02 03:04:05' });
});

test('pictures, waybill numbers and labels that somebody else adds while the form is open stay beside those of its user', async () => {
  const { id, imgPath } = await openOrder('own');
  await field('物流单号').fill('SF1000000000001');
  await tab('标签');
  await page.getByRole('checkbox', { name: '加急' }).click();
  await tab('图片');
  await page.getByRole('group', { name: '订单图' }).getByRole('button', { name: '添加' }).click();
  await answerFileChooser(await pictureFile(10, 10));
  // The other user adds to the picture list but sets the waybill number outright. These field
  // names are in snake case, unlike those of the record read back.
  const theirs = { img_path: `${imgPath},temp/theirs.jpg`, traffic_order_no: 'YT2000000000002' };
  for (const [fieldName, fieldValue] of Object.entries(theirs)) await apiPost(`${root}/batchUpdateField`, { ids: [id], fieldName, fieldValue });
  await apiPost(`${root}/batchSetLabels`, { ids: [id], labelIds: ['2'] });
  await save.click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  // What is stored comes first and the user's own additions last: the old picture, theirs, then
  // the uploaded one. Labels follow the same rule, so theirs, 2, precedes the ticked 1.
  expect(await stored('own')).toMatchObject({
    imgPath: expect.stringMatching(/^[^,]+,temp\/theirs\.jpg,[^,]+$/),
    trafficOrderNo: 'YT2000000000002,SF1000000000001',
    labelIds: '2,1',
  });
});

test('a scanned order number takes the place of a half-typed one, scanned waybill numbers stand beside the others', async () => {
  await openOrder('own');
  const type = keyboard();
  // Imitates a hand and then a scanner in one field. The typed part comes slowly, while a code
  // comes as a quick burst that ends with Enter. Its first character is sent apart after a longer
  // pause, which separates the burst from the typing before it.
  const scan = async (name: string, typed: string, ...codes: readonly string[]) => {
    await field(name).fill('');
    await field(name).click();
    await type(typed, 150);
    for (const code of codes) {
      await type(code[0]!, 700);
      await type(`${code.slice(1)}{Enter}`, 10);
    }
  };
  // An order has one number, so the typed 8812 must be gone completely and not stand in front of
  // the scanned code.
  await scan('订单号', '8812', '2610000099000001');
  await expect.element(field('订单号')).toHaveValue('2610000099000001');
  // The last code is scanned twice but may stand in the list only once; the typed YT55 stays as an
  // entry of its own.
  await scan('物流单号', 'YT55', 'SF6600000001', 'SF6600000002', 'SF6600000002');
  await expect.element(field('物流单号')).toHaveValue('YT55,SF6600000001,SF6600000002');
});

test('the form rests while a save uploads its pictures, and a second press of back gives the save up', async () => {
  const [order] = await openSamples(['own']);
  await orderCard(order!).getByRole('button', { name: '编辑', exact: true }).click();
  await tab('图片');
  const pictures = page.getByRole('group', { name: '订单图' });
  // Counted before adding, because the delete button further down is named by the position of the
  // new picture.
  const before = pictures.getByRole('img').elements().length;
  await pictures.getByRole('button', { name: '添加' }).click();
  await answerFileChooser(await pictureFile(10, 10));
  await expect.poll(() => pictures.getByRole('img').elements().length).toBe(before + 1);
  // Stops the upload on its way. Waiting for `arrived` makes sure that the save has really begun
  // before the form is touched.
  const upload = holdRequest('/sys/common/upload');
  await save.click();
  await upload.arrived;
  // Removing a picture in the middle of its upload has to be refused, so the count below is still
  // one more than before.
  await pictures.getByRole('button', { name: `删除订单图 ${before + 1}` }).click();
  await expect.element(page.getByText('正在处理，请稍候')).toBeVisible();
  expect(pictures.getByRole('img').elements()).toHaveLength(before + 1);
  // The first step back only warns and leaves the form open; the second one leaves it.
  history.back();
  await expect.element(page.getByText('正在上传图片，再按一次返回将放弃保存')).toBeVisible();
  history.back();
  await expect.element(orderCard(order!)).toBeVisible();
  await upload.release();
  // Checked after the upload is released: the abandoned save must not carry on and send the order
  // once its picture is through.
  expect(await sent('edit')).toEqual([]);
});

test('an amount that is put back after its reply was lost is stored as it was, and so is the refund that somebody had typed', async () => {
  // The refund is set to 50 beforehand as a typed one, so it has to survive both changes of the
  // amount.
  const { price, actualPayMoney, orderStatus } = await openOrder('own', 'owner', { refundMoney: '50' });
  await expect.element(field('金额')).toHaveValue(String(price));
  // With "afterwards" the server carries out the edit and only the reply is lost. The form takes
  // it for failed although 250.5 is stored, which the wait below confirms.
  await nextRequest({ path: `${root}/edit`, abort: 'afterwards' });
  await field('金额').fill('250.5');
  await save.click();
  await vi.waitFor(async () => expect(await stored('own')).toMatchObject({ price: 250.5 }));
  await expect.element(save).toBeEnabled();
  // The old price equals what the form first loaded. Compared with that alone it would look
  // unchanged and 250.5 would stay on the server, so it has to be sent all the same.
  await field('金额').fill(String(price));
  await save.click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  expect(await stored('own')).toMatchObject({ price, actualPayMoney, orderStatus, refundMoney: 50 });
});

test('an emptied refund is the calculated one again, also after a lost reply; so is an emptied amount to be asked for', async () => {
  // With a price of 1000 and the sample's discount of 0.92 the calculated refund is 1000 × (1 −
  // 0.92) = 80. The typed 50 and 33 hide both calculated values at first.
  await openOrder('own', 'owner', { price: 1000, refundMoney: '50', requestAmount: 33 });
  await tab('返款信息');
  await nextRequest({ path: `${root}/edit`, abort: 'afterwards' });
  await field('返款金额').fill('60');
  await save.click();
  await vi.waitFor(async () => expect(await stored('own')).toMatchObject({ refundMoney: 60, requestAmount: 33 }));
  await expect.element(save).toBeEnabled();
  await field('返款金额').fill('');
  // Going back with unsaved changes raises a question. After the answer the cursor must be in the
  // refund field again, because the next keys are typed without a click.
  history.back();
  await page.getByRole('button', { name: '继续填写' }).click();
  await userEvent.keyboard('85');
  await expect.element(field('返款金额')).toHaveValue('85');
  await field('返款金额').fill('');
  // While the cursor is in it, the emptied field stays empty, so that a new number can be typed.
  // The calculated value comes once the user moves on.
  await expect.element(field('返款金额')).toHaveValue('');
  // The adjustment is added to the calculated refund: 80 − 7 = 73.
  await field('返款调整金额').fill('-7');
  await expect.element(field('返款金额')).toHaveValue('73');
  await tab('平台信息');
  await field('请款金额').fill('');
  // Any other field would do; the click takes the cursor out of the emptied one, which then shows
  // the refund it follows.
  await field('后台金额').click();
  await expect.element(field('请款金额')).toHaveValue('73');
  await save.click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  // The amount to be asked for is stored as null although the field showed 73: a value that merely
  // follows the refund is not written down.
  expect(await stored('own')).toMatchObject({ refundMoney: 73, requestAmount: null });
});

test('what can only be a slip below 0 is refused, on whatever tab it stands; a stored one stops nobody', async () => {
  // This negative price is already stored and not touched here, so it must neither block the save
  // nor be altered by it.
  await openOrder('own', 'owner', { bossRecyclePrice: -2 });
  await field('金额').fill('-100');
  await tab('返款信息');
  // An adjustment may be negative, and −1 is stored as it is.
  await field('返款调整金额').fill('-1');
  // Each turn leaves one field wrong, expects the message to name it, and corrects it. The price
  // is refused while the refund tab is open, and filling it afterwards works only if the form has
  // switched to the tab where it stands.
  for (const [name, right] of [['金额', '100'], ['件数', '5'], ['售后扣减', '3']] as const) {
    if (name !== '金额') await field(name).fill(`-${right}`);
    await save.click();
    await expect.element(page.getByText(`${name}不能小于 0`)).toBeVisible();
    await field(name).fill(right);
    await tab('返款信息');
  }
  await save.click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  expect(await stored('own')).toMatchObject({ price: 100, mcount: 5, afterSaleDeduction: 3, refundAdjustAmount: -1, bossRecyclePrice: -2 });
});

test('specifications and amounts that another window saved meanwhile stay', async () => {
  const order = await openOrder('reportable');
  // Waits until the form has its specifications; a change made earlier would simply be loaded with
  // the order and prove nothing.
  await expect.element(page.getByRole('checkbox', { name: /M/ })).toBeChecked();
  const { result: skus } = await apiGet<object[]>(`${root}/queryOrderSku`, { orderId: order.id });
  // Plays the other window: it saves a new price and five pieces while this form still holds the
  // old ones.
  await apiPut(`${root}/edit`, { ...order, price: 299, mcount: 5, orderSkuList: [{ ...skus![0], count: 5 }] });
  // Read after that save, so the refund that belongs to the new price is part of the comparison.
  const other = await stored('reportable');
  await field('管理员备注').fill('加急');
  await save.click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  const { price, mcount, skuText, refundMoney } = other;
  // Only the note was typed here, so it alone may differ. Older amounts from this form must not
  // overwrite the newer ones.
  expect(await stored('reportable')).toMatchObject({ note: '加急', price, mcount, skuText, refundMoney, requestAmount: null });
});

test('a typed piece count is that of the only specification, also of one that comes later; that of several is their sum', async () => {
  // Must be set before the form opens. It keeps the specifications back so that the 7 is typed
  // while the form does not yet know of any.
  const skuInfo = holdReply('/quenta/qntProductSku/getSkuInfo');
  const { id } = await openOrder('reportable');
  await skuInfo.arrived;
  await tab('返款信息');
  await field('件数').fill('7');
  await skuInfo.release();
  await tab('基础信息');
  await expect.element(field('M件数')).toHaveValue('7');
  // A newly ticked specification starts with one piece, so the total is 7 + 1 = 8. With several of
  // them the total is a sum and can no longer be typed.
  await page.getByRole('checkbox', { name: /S/ }).click();
  await tab('返款信息');
  await expect.element(field('件数')).toHaveValue('8');
  await expect.element(field('件数')).toHaveAttribute('readonly');
  await tab('基础信息');
  // Unticks both, which frees the total again. The 5 typed then has no specification to belong to,
  // so the save is refused until one is chosen, and that one takes over the 5.
  for (const size of [/S/, /M/]) await page.getByRole('checkbox', { name: size }).click();
  await tab('返款信息');
  await field('件数').fill('5');
  await save.click();
  await expect.element(page.getByText('请选择规格')).toBeVisible();
  await page.getByRole('checkbox', { name: /M/ }).click();
  await save.click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  expect(await sent('edit')).toMatchObject([{ id, mcount: 5, orderSkuList: [{ skuName: 'M', count: 5 }] }]);
});

test('an order whose specifications did not come keeps them', async () => {
  freshPhone();
  await signIn('owner');
  const { id, mcount, skuText } = await stored('reportable');
  // Only the order's own specifications fail to load here. The empty selection then means "not
  // known", not "none", and a save must not clear them.
  await nextRequest({ path: `${root}/queryOrderSku`, abort: true });
  startAt(`/pages/order/form?id=${id}`);
  await expect.element(page.getByText('规格加载失败')).toBeVisible();
  await field('管理员备注').fill('加急');
  await save.click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  // The note was saved, while the piece count and the specification text are the ones read before
  // the form opened.
  expect(await stored('reportable')).toMatchObject({ note: '加急', mcount, skuText });
});

test('after a lost reply a new order is not added twice unasked', async () => {
  freshPhone();
  await signIn('owner');
  startAt('/pages/order/form');
  await field('订单号').fill('9002');
  await field('金额').fill('100');
  await chooseReporter('13810194444');
  await page.getByRole('button', { name: /^产品 / }).click();
  await dialog.getByRole('option').first().click();
  // This request is cut off before it reaches the server, so nothing is stored and the next press
  // may send again without a question.
  await nextRequest({ path: `${root}/add`, abort: true });
  await save.click();
  await expect.element(page.getByText('请求失败')).toBeVisible();
  // It never arrived.
  await nextRequest({ path: `${root}/add`, abort: 'afterwards' });
  await save.click();
  await vi.waitFor(async () => expect(await sent('add')).toHaveLength(2));
  await expect.element(save).toBeEnabled();
  // The second request was stored although its reply was lost. The form now finds the number in
  // the list and asks before it adds another.
  await save.click();
  await expect.element(question).toHaveTextContent('9002 已在列表中');
  // The user insists, but the server refuses. The earlier order is still there, so the next press
  // has to ask once more instead of relying on the old answer.
  await nextRequest({ path: `${root}/add`, body: { success: false, message: '系统繁忙' } });
  await question.getByRole('button', { name: '仍要保存' }).click();
  await expect.element(page.getByText('系统繁忙')).toBeVisible();
  await save.click();
  await expect.element(question).toHaveTextContent('9002 已在列表中');
  await question.getByRole('button', { name: '取消' }).click();
  // Two lost requests and the refused one; the cancelled question sent nothing.
  expect(await sent('add')).toHaveLength(3);
});

test('a new order is added once, with its specifications; the server says what is missing', async () => {
  freshPhone();
  await signIn('owner');
  startAt('/pages/order/form');
  await save.click();
  await expect.element(page.getByText('请输入订单号', { exact: true })).toBeVisible();
  await field('订单号').fill('9001');
  await field('金额').fill('一百');
  await save.click();
  await expect.element(page.getByText('金额格式错误')).toBeVisible();
  await field('金额').fill('100');
  await chooseReporter('13810194444');
  await save.click();
  await expect.element(page.getByText('请选择产品', { exact: true })).toBeVisible();

  // Has to be in place before the product is chosen, since that choice fetches the specifications.
  // The two get the ids 1 and 2.
  const skus = { success: true, result: { skuList: ['红', '蓝'].map((skuName, id) => ({ id: id + 1, skuName })) } };
  await nextRequest({ path: '/quenta/qntProductSku/getSkuInfo', body: skus });
  await page.getByRole('button', { name: /^产品 / }).click();
  await dialog.getByRole('option').first().click();
  await expect.element(page.getByRole('checkbox').first()).toBeVisible();
  // Saving from the picture tab shows that the form returns to the tab of the missing
  // specification; its checkbox could not be clicked otherwise.
  await tab('图片');
  await save.click();
  await expect.element(page.getByText('请选择规格')).toBeVisible();
  await page.getByRole('checkbox').first().click();
  await page.getByRole('textbox', { name: /件数$/ }).fill('3');
  await save.dblClick();
  // Only one of the refused saves above got as far as the server. Together with the accepted one
  // that makes two, so the double click added the order once.
  await vi.waitFor(async () => expect(await sent('add')).toHaveLength(2));
  const [, added] = await sent('add');
  // Three pieces of the only ticked specification make a total of 3, and the price typed as text
  // goes out as a number.
  expect(added).toMatchObject({ orderNo: '9001', price: 100, mcount: 3, userId: '5', labelIds: '', orderSkuList: [{ count: 3 }], skuQuotaForceConfirm: false });
  // A new order has no id yet, and the user's name serves only the display.
  for (const name of ['id', 'userName']) expect(added).not.toHaveProperty(name);
});

/**
 * Switches to the basics first, because the product button stands there, and ends on that tab, so
 * callers choose their own tab again. The name goes into a pattern unescaped and must not contain
 * characters with a meaning there. The wait at the end makes sure that the form has taken the
 * product over.
 */
const choose = async (name: string) => {
  await tab('基础信息');
  await page.getByRole('button', { name: /^产品 / }).click();
  await dialog.getByRole('searchbox').fill(name);
  await dialog.getByRole('button', { name: '搜索', exact: true }).click();
  await dialog.getByRole('option', { name }).first().click();
  await expect.element(page.getByRole('button', { name: new RegExp(`^产品 .*${name}`) })).toBeVisible();
};

test('a new order shows the refund that it will have: by its product, whose way calls for other numbers', async () => {
  freshPhone();
  await signIn('owner');
  startAt('/pages/order/form');
  await field('订单号').fill('9003');
  await chooseReporter('13810388888');
  await field('金额').fill('100');
  await choose('戴森吹风机');
  await tab('返款信息');
  // Without a discount there is nothing to calculate from, so the field only announces that the
  // value comes with the save.
  await expect.element(field('返款金额')).toHaveAttribute('placeholder', '保存后计算');
  // A discount of 0.9 on a price of 100 gives back 100 × (1 − 0.9) = 10.
  await field('销售折扣').fill('0.9');
  await expect.element(field('返款金额')).toHaveValue('10');
  // This product refunds a fixed amount for each piece. The 0.9 of the former product would be
  // nonsense here, so the field starts empty.
  await choose('海尔 10 公斤');
  await tab('返款信息');
  await expect.element(field('销售固定金额（按件数）')).toHaveValue('');
  await expect.element(field('返款金额')).toHaveValue('');
  await field('销售固定金额（按件数）').fill('7');
  await expect.element(field('返款金额')).toHaveValue('7');
  // Each way of calculating keeps the number typed for it: 0.9 is back with the first product, and
  // 7 is back when the second is chosen again.
  await choose('戴森吹风机');
  await expect.element(page.getByRole('button', { name: '报单用户 13810388888' })).toBeVisible();
  await tab('返款信息');
  await expect.element(field('销售折扣')).toHaveValue('0.9');
  await choose('海尔 10 公斤');
  await tab('返款信息');
  await expect.element(field('销售固定金额（按件数）')).toHaveValue('7');
  await save.click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  const { result } = await listOrders({ orderNos: '9003', pageNo: 1, pageSize: 1 });
  // The server comes to the same result as the form: one piece at a fixed 7 gives a refund of 7,
  // and the fixed amount is kept in `discount`.
  expect(recordsOf(result)).toMatchObject([{ refundCalWay: 3, mcount: 1, discount: 7, refundMoney: 7 }]);
});

test('another product brings its terms if wanted, and takes along what belonged to the former; put back, it changes nothing', async () => {
  const order = await openOrder('missingField');
  await expect.element(field('店铺名')).toHaveValue('旗舰店');
  await tab('返款信息');
  await expect.element(field('返款金额')).toHaveValue(String(order.refundMoney));
  await choose('戴森吹风机');
  // The switch appears with another product and is on at first. Then the old discount is emptied;
  // switched off, the order's former terms and refund return.
  const adopts = page.getByRole('switch', { name: '沿用新产品折扣' });
  await expect.element(adopts).toBeChecked();
  // The shop name is a field of the former product, so it leaves with it and has to come back with
  // its value further down.
  await expect.element(field('店铺名')).not.toBeInTheDocument();
  await tab('返款信息');
  await expect.element(field('销售折扣')).toHaveValue('');
  await tab('基础信息');
  await adopts.click();
  await tab('返款信息');
  await expect.element(field('返款金额')).toHaveValue(String(order.refundMoney));
  await choose(String(order.productName));
  await expect.element(field('店铺名')).toHaveValue('旗舰店');
  await save.click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  // Compares the whole record, so a save after going there and back may not leave any trace, not
  // even in fields that this test does not open.
  expect(await stored('missingField')).toEqual(order);
});

test('a refund typed for one product is none of another, also where both have the same terms', async () => {
  // The refund of 50 was typed, not calculated, and belongs to the product that the order has now.
  const { price, discount } = await openOrder('own', 'owner', { refundMoney: '50' });
  await choose('德运全脂奶粉');
  await expect.element(page.getByRole('switch', { name: '沿用新产品折扣' })).toBeChecked();
  await tab('返款信息');
  await expect.element(field('返款金额')).toHaveValue('');
  await save.click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  // The discount is the same for both products, so unchanged terms are no reason to keep the 50.
  // The result is rounded because 1 − 0.92 is 0.07999999999999996 in floating point.
  expect(await stored('own')).toMatchObject({ discount, refundMoney: roundDouble(Number(price) * (1 - Number(discount))) });
});

test('an order gets the terms of its new product for its customer, also after a lost reply', async () => {
  const order = await openOrder('own');
  await choose('海尔 10 公斤');
  await expect.element(page.getByRole('switch', { name: '沿用新产品折扣' })).toBeChecked();
  // The first save is stored without the form learning of it, so the second one meets an order
  // that already has the new product.
  await nextRequest({ path: `${root}/edit`, abort: 'afterwards' });
  await save.click();
  await vi.waitFor(async () => expect(await stored('own')).toMatchObject({ refundCalWay: 3 }));
  await expect.element(save).toBeEnabled();
  await save.click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  // The form leaves the discount to the server: null, together with the flag 1, asks for the terms
  // of the new product. The repeated save must ask again and not take the product for unchanged.
  const asked = { hasUpdateDiscount: 1, discount: null, refundCalWay: '3' };
  expect(await sent('edit')).toMatchObject([asked, asked]);
  const { refundCalWay, discount, mcount, refundMoney } = await stored('own');
  expect(discount).toBeGreaterThan(0);
  // Sent as the text "3", the way of calculating comes back as a number. It multiplies the fixed
  // amount by the pieces instead of taking a share of the price.
  expect({ refundCalWay, refundMoney }).toEqual({ refundCalWay: 3, refundMoney: Number(discount) * Number(mcount) });
  expect(refundMoney).not.toBe(order.refundMoney);
});

test('the piece count stays with another product unless that has specifications; a freight that no field shows any more goes', async () => {
  const { mcount, skuText } = await openOrder('reportable');
  const medium = page.getByRole('checkbox', { name: /M/ });
  await expect.element(medium).toBeChecked();
  // Unticked and ticked again, the specification must come back with its former count and not with
  // one piece.
  await medium.click();
  await medium.click();
  await expect.element(page.getByRole('textbox', { name: 'M件数' })).toHaveValue(String(mcount));
  await choose('德运全脂奶粉');
  await tab('返款信息');
  await expect.element(field('件数')).toHaveValue(String(mcount));
  // Typed for a product without specifications; the product chosen next has them and brings its
  // own count back, so the 5 must not leak into it.
  await field('件数').fill('5');
  await field('运费').fill('8');
  await choose('飞利浦电动牙刷 HX6859 礼盒装');
  await expect.element(medium).toBeChecked();
  await tab('返款信息');
  await expect.element(field('件数')).toHaveValue(String(mcount));
  await expect.element(field('运费')).not.toBeInTheDocument();
  // Neither the specifications nor the freight field belong to this product, so the save has to
  // clear both on the server: no specification text and a freight of 0.
  await choose('海尔 10 公斤');
  await nextRequest({ path: `${root}/edit`, abort: 'afterwards' });
  await save.click();
  await vi.waitFor(async () => expect(await stored('reportable')).toMatchObject({ mcount, freightFee: 0, skuText: '' }));
  // The user was told that it had failed.
  await expect.element(save).toBeEnabled();
  // Back at the first product the form looks as it did when it was loaded, but the server has
  // meanwhile stored the other one. The specifications therefore have to be sent again, or they
  // would stay lost.
  await choose('飞利浦电动牙刷 HX6859 礼盒装');
  await expect.element(medium).toBeChecked();
  await save.click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  expect(await stored('reportable')).toMatchObject({ mcount, skuText });
});

test('a piece count outlives a product whose specifications were ticked by mistake, and specifications that are still on their way', async () => {
  // Delays the specifications of the order's own product until another product has been chosen.
  // The late reply must not be taken for those of the new one.
  const skuInfo = holdReply('/quenta/qntProductSku/getSkuInfo');
  const { mcount, productName } = await openOrder('own');
  await skuInfo.arrived;
  // Opens the refund tab on its own, since `choose` leaves the form on the basics.
  const count = async (expected: unknown) => {
    await tab('返款信息');
    await expect.element(field('件数')).toHaveValue(String(expected));
  };
  await choose('飞利浦电动牙刷 HX6859 礼盒装');
  await skuInfo.release();
  // One ticked specification makes the total 1, but only for this product; the order's count has
  // to survive beside it.
  await page.getByRole('checkbox', { name: /S/ }).click();
  await count(1);
  // The same delay for the way back: the product is left again before its specifications are
  // there, and the count must not get lost in between.
  const own = holdReply('/quenta/qntProductSku/getSkuInfo');
  await choose(String(productName));
  await own.arrived;
  await choose('海尔 10 公斤');
  await own.release();
  await count(mcount);
  await choose(String(productName));
  await count(mcount);
  // Now the count is typed by the user. It holds for the products without specifications, while
  // the one with them keeps showing its own 1, each time it is chosen.
  await field('件数').fill('5');
  await choose('海尔 10 公斤');
  await count(5);
  await choose('飞利浦电动牙刷 HX6859 礼盒装');
  await count(1);
  await choose('德运全脂奶粉');
  await count(5);
  await choose('飞利浦电动牙刷 HX6859 礼盒装');
  await count(1);
  // Specifications that fail to load must not take the count away either.
  await nextRequest({ path: '/quenta/qntProductSku/getSkuInfo', abort: true });
  await choose('海尔 10 公斤');
  await count(5);
});

test('what a product brings along moves no field that can be typed into, and takes no tap as it comes', async () => {
  const top = (one: Element) => one.getBoundingClientRect().top;
  // Positions are measured from a caption of the form and not from the window, so that scrolling
  // alone does not count as a move.
  const tops = () => page.getByRole('textbox').elements().map((one) => top(one) - top(page.getByText('产品与金额').element()));
  await openOrder('own');
  await expect.element(field('管理员备注')).toBeVisible();
  // All three replies are held before the product is chosen, so the form can be measured in the
  // state where nothing has arrived.
  const parts = ['ProductSku/getSkuInfo', 'ShelfDefineField/queryByProductId', 'Product/findById'].map((path) => holdReply(`/quenta/qnt${path}`));
  await choose('飞利浦电动牙刷 HX6859 礼盒装');
  await expect.element(page.getByRole('switch', { name: '沿用新产品折扣' })).toBeChecked();
  const before = tops();
  const endChanges = holdChanges();
  for (const part of parts) await part.release();
  const small = page.getByRole('checkbox', { name: /S/ });
  await expect.element(small).toBeVisible();
  // Fields that are new may only follow behind. Those that were there before are compared one by
  // one and must not have shifted by a pixel.
  expect(tops().slice(0, before.length)).toEqual(before);
  small.element().scrollIntoView({ block: 'center' });
  // The tap hits the checkbox just after it has come into view, when the finger may have been
  // meant for something else, and must not tick it. Once the held changes are let go, the same tap
  // works.
  await tap(small);
  await expect.element(small).not.toBeChecked();
  endChanges();
  await tap(small);
  await expect.element(small).toBeChecked();
});

test('a typed refund stands with the calculated one beside it; the amount asked for follows until it is typed, also as it stands', async () => {
  const order = await openOrder('own');
  // With the discount of 0.92 the formula gives 1000 × 0.08 = 80, and the amount to be asked for
  // shows the same 80.
  await field('金额').fill('1000');
  await tab('返款信息');
  await expect.element(field('返款金额')).toHaveValue('80');
  await tab('平台信息');
  await expect.element(field('请款金额')).toHaveValue('80');
  await tab('返款信息');
  await field('返款金额').fill('5');
  // Leaves the refund field, since a value counts as settled only after that; the typed 5 must not
  // be calculated away.
  await field('件数').click();
  await expect.element(field('返款金额')).toHaveValue('5');
  await expect.element(page.getByText('按公式 80')).toBeVisible();
  await tab('平台信息');
  await expect.element(field('请款金额')).toHaveValue('5');
  // The field already shows 5 because it follows the refund. The key replaces that text with the
  // same digit, yet from now on the value counts as typed and is stored as 5 instead of null.
  await field('请款金额').click();
  await userEvent.keyboard('5');
  await save.click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  expect(order.discount).toBe(0.92);
  expect(await stored('own')).toMatchObject({ price: 1000, refundMoney: 5, requestAmount: 5 });
});

test('the caption of the order number copies it, its field only takes the cursor; a receipt date can be emptied', async () => {
  const { orderNo, receiptTime } = await openOrder('refundPassed');
  expect(receiptTime).toBeTruthy();
  // Browsers may refuse the clipboard to a page without focus, and the click gives it the focus.
  await field('金额').click();
  // A marker in the clipboard: if the click into the field copied the number, the marker would be
  // gone.
  await navigator.clipboard.writeText('新单号');
  await field('订单号').click();
  await page.getByRole('button', { name: '清空 收货日期' }).click();
  expect(await navigator.clipboard.readText()).toBe('新单号');
  await page.getByRole('button', { name: '订单号 复制' }).click();
  await expect.poll(() => navigator.clipboard.readText()).toBe(orderNo);
  await save.click();
  await vi.waitFor(async () => expect(await stored('refundPassed')).toMatchObject({ orderNo, receiptTime: '' }));
});

test('what was filled in under a status that is taken back is not stored', async () => {
  const order = await openOrder('refundPassed');
  const status = page.getByRole('combobox', { name: '订单状态' });
  // This status brings up the fields about the payout, which are filled in next.
  await status.selectOptions('10');
  await tab('返款信息');
  await page.getByRole('combobox', { name: '打款方式' }).selectOptions('2');
  await field('打款备注').fill('月结');
  await tab('基础信息');
  await status.selectOptions(String(order.orderStatus));
  await save.click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  // The status is the stored one again, and the payout fields that came with the other status are
  // empty, though they had been filled in.
  expect(await stored('refundPassed')).toMatchObject({ orderStatus: 9, refundPayWay: null, confirmRefundTime: '', refundNote: '' });
});

test('an order that did not load, or can no longer be fetched, is not saved over', async () => {
  freshPhone();
  await signIn('owner');
  const order = await stored('own');
  await nextRequest({ path: `${root}/list`, abort: true });
  startAt(`/pages/order/form?id=${order.id}`);
  await expect.element(page.getByText('订单加载失败')).toBeVisible();
  // Without a loaded order there are no values to save, so the button is missing until a retry
  // succeeds.
  await expect.element(save).not.toBeInTheDocument();
  await page.getByRole('button', { name: '重试' }).click();
  await field('金额').fill('1');
  // The form fetches the order once more before it saves. An empty list at that moment makes the
  // save fail instead of writing over an order that cannot be compared.
  await nextRequest({ path: `${root}/list`, body: { success: true, result: { records: [], total: 0 } } });
  await save.click();
  await expect.element(page.getByText('保存失败')).toBeVisible();
  expect(await sent('edit')).toEqual([]);
});

test('labels that did not load stay on the order; a short quota is asked about, and only a yes saves', async () => {
  freshPhone();
  await signIn('owner');
  const order = await stored('own');
  await apiPost(`${root}/batchSetLabels`, { ids: [order.id], labelIds: ['2'] });
  // The form does not get the list of labels, but it still has to send the order's own label 2, as
  // the last check shows.
  await nextRequest({ path: '/quenta/qntOrderLabel/listOrderLabel', abort: true });
  // The quota is valid but needs a confirmation. The reply is prepared twice because the cancelled
  // save and the repeated one both ask for it.
  const short = { success: true, result: { valid: true, needConfirm: true, message: '上级只剩 1 件' } };
  await nextRequest({ path: '/quenta/qntProductSku/getSkuInfo', body: { success: true, result: { skuList: [{ id: 1, skuName: '红' }] } } });
  await nextRequest({ path: `${root}/queryOrderSku`, body: { success: true, result: [{ skuId: 1, count: 2 }] } });
  await nextRequest({ path: `${root}/checkSkuQuota`, body: short, times: 2 });
  startAt(`/pages/order/form?id=${order.id}`);
  await expect.element(page.getByRole('checkbox', { name: /红/ })).toBeChecked();
  await save.click();
  await question.getByRole('button', { name: '取消' }).click();
  // A no leaves the order alone; the quota was asked about before anything was sent.
  expect(await sent('edit')).toEqual([]);
  await save.click();
  await expect.element(question).toHaveTextContent('上级只剩 1 件');
  // Somebody else, while the user thinks about it.
  await apiPost(`${root}/batchUpdateField`, { ids: [order.id], fieldName: 'note', fieldValue: '已付款' });
  // Only this yes sets `skuQuotaForceConfirm`. The note stored while the question stood open has
  // to be in the edit, so the order must be read after the answer and not before the question.
  await question.getByRole('button', { name: '确定' }).click();
  await vi.waitFor(async () => expect(await sent('edit')).toMatchObject([{ labelIds: '2', skuQuotaForceConfirm: true, mcount: order.mcount, orderSkuList: [{ count: 2 }], note: '已付款' }]));
});

test('a status chosen by mistake can be taken back, also where its list does not come; a refund that is no amount stays in sight', async () => {
  freshPhone();
  await signIn('owner');
  const order = await stored('refundPassed');
  await nextRequest({ path: '/sys/dict/queryAllDictItems', abort: true });
  await nextRequest({ path: '/sys/dict/getDictItems/plat_match_status', abort: true });
  // The only status on offer is the refunded one. The order's present status is missing from the
  // list, and the form has to add it, or the choice could not be taken back.
  await nextRequest({ path: '/sys/dict/getDictItems/query_can_update_order_status', body: { success: true, result: [{ value: '10', text: '已返款' }] } });
  startAt(`/pages/order/form?id=${order.id}`);
  const status = page.getByRole('combobox', { name: '订单状态' });
  await status.selectOptions('已返款');
  await status.selectOptions(String(order.orderStatus_dictText));
  // Its list was aborted as well, yet this choice has to be there and goes out as the text "0".
  await page.getByRole('combobox', { name: '匹配状态' }).selectOptions('未匹配');

  await tab('返款信息');
  await field('返款金额').fill('¥50');
  // Moves to another tab so that the message alone would not help; the save has to bring the
  // refund back into view, with the wrong text still in it for correction.
  await tab('上级信息');
  await save.click();
  await expect.element(page.getByText('返款金额格式错误')).toBeVisible();
  await expect.element(field('返款金额')).toHaveValue('¥50');
  await field('返款金额').fill('50');
  await save.click();
  // Waits for the one edit: the refund as typed and the status it had before the mistaken choice.
  await vi.waitFor(async () => expect(await sent('edit')).toMatchObject([{ refundMoney: '50', platMatchStatus: '0', orderStatus: order.orderStatus }]));
});

test('without the right nobody marks an order as refunded, unless it is already', async () => {
  await openOrder('refundPassed', 'clerk');
  // The order starts with status 9, so this is a real change to refunded and calls for the right
  // that this user lacks.
  await page.getByRole('combobox', { name: '订单状态' }).selectOptions('10');
  await save.click();
  await expect.element(page.getByText('没有权限将订单改为已返款')).toBeVisible();
  expect(await sent('edit')).toEqual([]);
  // The tabs are radio buttons, so this is also the list of tabs that such a user gets.
  expect(page.getByRole('radio').elements().map((one) => one.textContent)).toEqual(['基础信息', '返款信息', '图片']);
});
