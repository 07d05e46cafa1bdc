/** On a slow line the user taps a second time, and the reply comes a moment before the finger. */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { listSettleBills, type SettleBill } from '@/api/settlement';
import { recordsOf } from '@/utils/records';
import { apiPost } from '@/utils/request';
import { freshPhone, nextRequest, openApp, requests, signIn, startAt } from './app';
import { answerFileChooser } from './files';
import { holdChanges, tap } from './finger';
import { holdReply } from './hold';
import { chooseEntry, openOrders, openSamples, tick } from './orders';

const dialog = page.getByRole('dialog');
/**
 * Found anew at each use, so that one name can mean the button before the reply and the one in its
 * place; of several the last counts.
 */
const button = (name: string) => dialog.getByRole('button', { name, exact: true }).last();

/**
 * One way into a dialog whose button changes with a reply. The test presses `first`, lets the
 * reply in and taps `next`; where `path` is set it counts the requests there, else the open
 * dialogs.
 */
interface Place {
  /** Leads to the dialog, ready for the first tap. Gives the reply that will change it. */
  readonly open: () => Promise<ReturnType<typeof holdReply>>;
  readonly first: string;
  /** Stands in its place with the reply. */
  readonly next: string;
  /** Where that one goes to on the server; else it closes the dialog. */
  readonly path?: string;
}

const bills = '/quenta/claimSettle/bill';
const status = '/order/condition/updateOrderStatus';

const places: Record<string, Place> = {
  'refunded orders get another status': {
    async open() {
      await tick(await openSamples(['refunded']));
      await chooseEntry('修改订单状态');
      await dialog.getByText('已提交', { exact: true }).click();
      // Made last: a hold meets only the next call to its path, so an earlier one would use it up.
      return holdReply('/order/condition/countRefundedOrders');
    },
    first: '确认修改',
    next: '我已知晓，继续操作',
    path: status,
  },
  'refunds are paid whose sum has changed': {
    async open() {
      const [order] = await openOrders({ orderStatuses: '9' });
      await tick([order!]);
      await chooseEntry('确认返款');
      await expect.element(button('确认返款')).toBeVisible();
      // Changes the sum on the server once the dialog is up, past the dialog itself, so that the
      // held reply brings other figures than those shown.
      await apiPost('/quenta/qntOrder/batchUpdateField', { ids: [order!.id], fieldName: 'price', fieldValue: '9999' });
      return holdReply('/order/condition/queryBatchRefundCandidates');
    },
    first: '确认返款',
    next: '确认返款',
    path: '/quenta/qntRefundOrder/batchConfirmRefund',
  },
  'a bill is paid to a card that has changed': {
    async open() {
      freshPhone();
      await signIn('owner');
      const list = recordsOf((await listSettleBills({ pageNo: 1, pageSize: 20 })).result) as SettleBill[];
      startAt('/pages/warehouse/settleBillList');
      await nextRequest({ path: `${bills}/detail`, body: { success: true, result: { bill: { payeeBankCard: '6222000011112222' } } } });
      // Stands before the click on 打款, so that whichever step first asks for the detail meets it.
      // The changed card number comes from the body ordered above; the hold only delays it.
      const reply = holdReply(`${bills}/detail`);
      const { billNo } = list.find((bill) => bill.status === 1)!;
      await page.getByRole('article', { name: billNo, exact: true }).getByRole('button', { name: '打款', exact: true }).click();
      return reply;
    },
    first: '确认打款',
    next: '确认打款',
    path: `${bills}/pay`,
  },
  'the report of a push closes': {
    async open() {
      await tick((await openOrders({ orderStatuses: '4' })).slice(0, 1));
      await chooseEntry('推单给上级');
      return holdReply('/quenta/qntOrder/pushOrder2Parent');
    },
    first: '确认推单',
    next: '关闭',
  },
  'what became of settle prices closes': {
    async open() {
      await openApp('/pages/warehouse/itemList', { as: 'owner' });
      const result = [{ schemeGoodsId: 4, items: [{ componentGoodsId: 5, goodsName: '保温杯', itemCount: 2, unitPrice: 2.5 }] }];
      await nextRequest({ path: '/quenta/warehouse/barcode/settlePrice/groups', body: { success: true, result }, times: 2 });
      await page.getByRole('button', { name: '修改单价' }).first().click();
      const path = '/quenta/warehouse/settleConfirm/confirm';
      // The order settles what is answered, the hold below when; both meet the same call.
      await nextRequest({ path, body: { success: true, result: { message: '已确认 1 条' } } });
      return holdReply(path);
    },
    first: '保存',
    next: '关闭',
  },
  'an import that has begun closes': {
    async open() {
      await openApp('/pages/goodsLibrary/list', { as: 'owner' });
      await page.getByRole('button', { name: /导入/ }).click();
      await dialog.getByRole('button', { name: /选择/ }).click();
      await answerFileChooser(new File(['商品名称,商品条码\n甲,6900000000901'], '商品.xlsx'));
      return holdReply('/quenta/qntGoodsLibraryImport/startImport');
    },
    first: '开始导入',
    next: '关闭',
  },
};

test.each(Object.entries(places))('%s: not by a tap that had no time to see it', async (_, { open, first, next, path }) => {
  // Read before and after, so that only a change counts, e.g. 0 requests turning into 1, or 1
  // dialog into 0.
  const outcome = async () => (path ? (await requests(path)).length : dialog.elements().length);
  const reply = await open();
  await button(first).click();
  await reply.arrived;
  const before = await outcome();
  // Has to come before the release: only animations started from here on are held.
  const rest = holdChanges();
  await reply.release();
  // `tap` doesn't wait for held animations, so this lands while the change still lasts. The second
  // tap has the same pause of 0.7 s, so the hold alone sets them apart.
  await tap(button(next), 1, { pause: 0.7 });
  expect(await outcome()).toBe(before);
  rest();
  await tap(button(next), 1, { pause: 0.7 });
  // Polled, as the request or the closing may come a moment after the tap; it also proves that the
  // tap hits the button.
  await vi.waitFor(async () => expect(await outcome()).not.toBe(before));
});
