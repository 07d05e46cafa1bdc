/** What is done with orders by a small form, with one from its card or with all that are selected. */
import { changeForwardingOrders, grossAmount, netAmount, saveIfAsSeen, settlePayWayOptions, type ForwardingOrder } from '@/api/forwarding';
import type { Id } from '@/api/values';
import { restStays, type BatchForm } from '@/components/batch/actions';
import { filledIn, someFilledIn, type FormRow } from '@/components/form/rows';
import { storeImages, toImageList, type ImageEntry } from '@/utils/files/image-list';
import { currentDateTimeText, formatMoney, isFlagOn } from '@/utils/format';
import { asText } from '@/utils/records';

/**
 * May be asynchronous, since forms with pictures have to store them before there is a body to
 * send.
 */
type Send<Values> = (values: Values) => object | Promise<object>;

/** One order and many have a call each. Of many each keeps what nobody has filled in. */
const send =
  <Values>(action: string, bodyOf: Send<Values>, order?: ForwardingOrder) =>
  async (ids: readonly Id[], values: Values) => {
    // The body is awaited before any order is changed: if storing a picture fails, no change has
    // been sent.
    const body = await bodyOf(values);
    // One order sends the full body, so a field emptied by hand is written as empty, and
    // `saveIfAsSeen` gets the order the form began with. Many orders use the batch name of the
    // action, `sign` becoming `batchSign`, and send what `filledIn` leaves of the body.
    return order
      ? saveIfAsSeen(order, () => changeForwardingOrders(action, { id: order.id, ...body }))
      : changeForwardingOrders(`batch${action[0]!.toUpperCase()}${action.slice(1)}`, { ids, ...filledIn(body) });
  };

/**
 * The wording that depends on whether the form is for one order, named by its number, or for a
 * count of selected ones.
 */
const frame = (order: ForwardingOrder | undefined) => ({
  counted: order ? () => asText(order.orderNo) : (count: number) => `已选订单 ${count} 单`,
  refused: '操作失败',
  submitText: order ? '提交' : '确定',
  busyText: '提交中...',
});
/** Of many orders, each keeps what is left empty. */
const partly = (order: ForwardingOrder | undefined) => ({ ...frame(order), note: order ? undefined : restStays });

const dateTime = <Form>(key: keyof Form & string, label: string): FormRow<Form> => ({ key, label, kind: 'dateTime', withoutDay: '2000-01-01', kept: true });

interface Signing {
  signImg: ImageEntry[];
  signTime: string;
}

export const signForm = (order?: ForwardingOrder): BatchForm<Signing> => ({
  ...partly(order),
  title: order ? '签收' : '批量签收',
  rows: [{ key: 'signImg', label: '签收图', kind: 'pictures', max: 9 }, dateTime('signTime', '签收时间')],
  // Runs when the form starts, not when it is built, so a batch form built once still begins with
  // the present time.
  start: () => ({ signImg: toImageList(order?.signImg), signTime: currentDateTimeText() }),
  send: send('sign', async ({ signImg, signTime }) => ({ signImg: await storeImages(signImg), signTime }), order),
});

interface Returning {
  problemImg: ImageEntry[];
  problemReason: string;
  returnTime: string;
}

export const returnForm = (order?: ForwardingOrder): BatchForm<Returning> => ({
  ...partly(order),
  title: order ? '退货' : '批量退货',
  rows: [
    { key: 'problemImg', label: '问题凭证', kind: 'pictures', max: 9 },
    { key: 'problemReason', label: '问题原因', placeholder: '请输入问题原因' },
    dateTime('returnTime', '退货时间'),
  ],
  // For many orders there is no order to begin with, so pictures and reason start empty, while the
  // time is filled in and is sent unless somebody clears it.
  start: () => ({ problemImg: toImageList(order?.problemImg), problemReason: order?.problemReason ?? '', returnTime: currentDateTimeText() }),
  send: send('return', async ({ problemImg, ...values }) => ({ problemImg: await storeImages(problemImg), ...values }), order),
});

interface Settling {
  deductAmount: string;
  settlePayWay: string;
  settleNote: string;
  settleTime: string;
}

/** Emptied it stays empty; a wrong one never gets here. */
const amountOrEmpty = (typed: string): number | '' => (typed.trim() === '' ? '' : Number(typed));

/** The selected orders, or none while some of them have not loaded. */
type Known = readonly ForwardingOrder[];

/** The way that all of them have: an order without one is paid by the first. */
function payWayOf(orders: Known): string {
  // The set keeps one of each way. Orders with none and `'1'` give `'1'`; orders with `'1'` and
  // `'2'` leave one in `others`, so the choice starts blank. An empty list falls to the default,
  // which is blank as well.
  const [payWay = '', ...others] = new Set(orders.map(({ settlePayWay }) => asText(settlePayWay) || '1'));
  return others.length === 0 ? payWay : '';
}

/**
 * One order also gets two read-only amounts, before and after the deduction. For many they are
 * left out, since there is no single order to calculate them from.
 */
export const settleForm = (order?: ForwardingOrder, selected: Known = []): BatchForm<Settling> => ({
  ...partly(order),
  title: order ? '结算' : '批量结算',
  rows: [
    ...(order ? [{ key: 'settleNote', label: '应结算金额', kind: 'value', text: () => formatMoney(grossAmount(order)) } as const] : []),
    { key: 'deductAmount', label: '问题扣减', kind: 'decimal', least: 0, placeholder: order ? undefined : '不填不修改' },
    ...(order
      ? [
          {
            key: 'settleTime',
            label: '最终结算金额',
            kind: 'value',
            // The typed deduction must come after the spread to replace the stored one; that way
            // the final amount follows the typing.
            text: ({ deductAmount }: Settling) => formatMoney(netAmount({ ...order, deductAmount })),
          } as const,
        ]
      : []),
    { key: 'settlePayWay', label: '打款方式', kind: 'choice', options: settlePayWayOptions, blank: order ? undefined : '不修改' },
    { key: 'settleNote', label: '结算备注', placeholder: '请输入结算备注' },
    dateTime('settleTime', '结算时间'),
  ],
  // For many, the deduction starts empty and `amountOrEmpty` leaves it so on sending. Plain
  // `Number('')` would be 0 and would overwrite the deduction of all selected orders.
  start: () => ({
    deductAmount: order ? asText(order.deductAmount) || '0' : '',
    settlePayWay: payWayOf(order ? [order] : selected),
    settleNote: order?.settleNote ?? '',
    settleTime: currentDateTimeText(),
  }),
  send: send('settle', (values) => ({ ...values, deductAmount: amountOrEmpty(values.deductAmount) }), order),
});

export const priceForm: BatchForm<{ receivePrice: string }> = {
  ...frame(undefined),
  title: '修改收货价',
  rows: [{ key: 'receivePrice', label: '收货价', kind: 'decimal', least: 0, placeholder: '请输入收货价', required: '请填写收货价' }],
  start: () => ({ receivePrice: '' }),
  // `required` on the row matters here, because `Number('')` would set the price of the selected
  // orders to 0.
  send: (ids, { receivePrice }) => changeForwardingOrders('batchUpdatePrice', { ids, receivePrice: Number(receivePrice) }),
};

export const countForm: BatchForm<{ mcount: string }> = {
  ...frame(undefined),
  title: '修改件数',
  rows: [{ key: 'mcount', label: '件数', kind: 'whole', least: 0, placeholder: '请输入件数', required: '请填写件数' }],
  start: () => ({ mcount: '' }),
  // As with the price, an empty text would turn into a count of 0 if the row were not required.
  send: (ids, { mcount }) => changeForwardingOrders('batchUpdateCount', { ids, mcount: Number(mcount) }),
};

interface Problem {
  isProblem: boolean;
  deductAmount: string;
  problemReason: string;
  problemImg: ImageEntry[];
}
/**
 * The fields that mark an order as a problem once they are filled in, and that turning off the
 * switch empties.
 */
const details = ['deductAmount', 'problemReason', 'problemImg'] as const;

/**
 * Holds state between its callbacks: `untouched` is what counts as not filled in, `emptied` is
 * what the switch took away. Each opening therefore needs a form from a new call; a shared one
 * would carry over the last user's input.
 */
export function problemForm(order?: ForwardingOrder, selected: Known = []): BatchForm<Problem> {
  const known = order ? [order] : selected;
  // The length test is needed because `every` is true for an empty list: an unknown selection
  // would otherwise begin as marked.
  const areMarked = known.length > 0 && known.every(({ isProblem }) => isFlagOn(isProblem));
  const none = { deductAmount: order ? '0' : '', problemReason: '', problemImg: [] as ImageEntry[] };
  /** Whoever fills in anything else means a problem. */
  let untouched = order
    ? { deductAmount: asText(order.deductAmount) || '0', problemReason: order.problemReason ?? '', problemImg: toImageList(order.problemImg) }
    : none;
  // An unmarked order with deduction `'0'` counts as marked once `'5'` is typed, though
  // `isProblem` is still false. Pictures are compared by identity, so `start` and `takeSwitch`
  // hand out the same array that `untouched` holds.
  const isMarked = (form: Problem): boolean => form.isProblem || details.some((name) => form[name] !== untouched[name]);

  /** What the switch has emptied: turned on again it brings that back. */
  let emptied: Problem | undefined;
  // Turning off copies the form before emptying it, and moves `untouched` to `none` as well.
  // Without that, the emptied fields would differ from the order's old values and `isMarked` would
  // turn the switch on again. Turning on puts the copy back, with `isProblem: true` last because
  // the copy holds false; with no copy yet, `Object.assign` skips the undefined.
  function takeSwitch(form: Problem): void {
    if (form.isProblem) return void Object.assign(form, emptied, { isProblem: true });
    emptied = { ...form };
    Object.assign(form, (untouched = none));
  }
  // When all selected orders are marked already, sending the form with nothing filled in would
  // change nothing, so something must be filled in. Unmarking them is exempt.
  const check = (form: Problem) => (!order && areMarked && isMarked(form) ? someFilledIn<Problem>(...details)(form) : undefined);

  return {
    ...partly(order),
    submitText: '确定',
    title: '标记问题单',
    rows: [
      { key: 'isProblem', label: '问题单', kind: 'switch', on: isMarked, changed: takeSwitch, check },
      { key: 'deductAmount', label: '扣减', kind: 'decimal', least: 0, placeholder: order ? undefined : '不填不修改' },
      { key: 'problemReason', label: '备注', placeholder: '问题备注/原因' },
      { key: 'problemImg', label: '凭证', kind: 'pictures', max: 9 },
    ],
    start: () => ({ isProblem: areMarked, ...untouched }),
    // Asks before clearing the marks of many orders. One order, or a form that marks, goes through
    // without a question.
    question: (form, count) =>
      order || isMarked(form)
        ? undefined
        : { title: '取消问题标记', content: `所选 ${count} 单的问题标记、扣减、备注和凭证都会清空，是否继续？`, confirmText: '继续', danger: true },
    async send(ids, form) {
      const isProblem = isMarked(form);
      // While marking, an empty deduction stays empty, so that a batch can leave it out. While
      // unmarking, `Number('')` gives the 0 that clears it.
      const deductAmount = isProblem ? amountOrEmpty(form.deductAmount) : Number(form.deductAmount);
      const values = { deductAmount, problemReason: form.problemReason, problemImg: await storeImages(form.problemImg) };
      // Marking many with only `'5'` as deduction sends the mark and 5, and the remarks stay.
      // Unmarking many skips `filledIn`, because the empty reason and pictures must arrive to
      // clear the old ones.
      const change = { isProblem: Number(isProblem), ...(order || !isProblem ? values : filledIn(values)) };
      // One order uses the batch call too, with `ids` holding its id, but wrapped in
      // `saveIfAsSeen`.
      const save = () => changeForwardingOrders('batchUpdateProblem', { ids, ...change });
      return order ? saveIfAsSeen(order, save) : save();
    },
  };
}
