/** What is done with orders by a small form, with one from its card or with all that are selected. */
import { changeForwardingOrders, grossAmount, netAmount, saveOverOrder, settlePayWayOptions, type ForwardingOrder } from '@/api/forwarding';
import type { Id } from '@/api/values';
import type { BatchForm } from '@/components/batch/actions';
import type { FormRow } from '@/components/form/rows';
import { storeImages, toImageList, type ImageEntry } from '@/utils/files/image-list';
import { currentDateTimeText, formatMoney, isFlagOn } from '@/utils/format';
import { asText } from '@/utils/records';

type Send<Values> = (values: Values) => object | Promise<object>;

/** One order and many have a call each. */
const send =
  <Values>(action: string, bodyOf: Send<Values>, order?: ForwardingOrder) =>
  async (ids: readonly Id[], values: Values) => {
    const body = await bodyOf(values);
    return order
      ? saveOverOrder(order, () => changeForwardingOrders(action, { id: order.id, ...body }))
      : changeForwardingOrders(`batch${action[0]!.toUpperCase()}${action.slice(1)}`, { ids, ...body });
  };

const frame = (order: ForwardingOrder | undefined) => ({
  counted: order ? () => asText(order.orderNo) : (count: number) => `已选订单 ${count} 单`,
  refused: '操作失败',
  submitText: order ? '提交' : '确定',
  busyText: '提交中...',
});

const dateTime = <Form>(key: keyof Form & string, label: string): FormRow<Form> => ({ key, label, kind: 'dateTime', withoutDay: '2000-01-01', kept: true });

interface Signing {
  signImg: ImageEntry[];
  signTime: string;
}

export const signForm = (order?: ForwardingOrder): BatchForm<Signing> => ({
  ...frame(order),
  title: order ? '签收' : '批量签收',
  rows: [{ key: 'signImg', label: '签收图', kind: 'pictures', max: 9 }, dateTime('signTime', '签收时间')],
  start: () => ({ signImg: toImageList(order?.signImg), signTime: currentDateTimeText() }),
  send: send('sign', async ({ signImg, signTime }) => ({ signImg: await storeImages(signImg), signTime }), order),
});

interface Returning {
  problemImg: ImageEntry[];
  problemReason: string;
  returnTime: string;
}

export const returnForm = (order?: ForwardingOrder): BatchForm<Returning> => ({
  ...frame(order),
  title: order ? '退货' : '批量退货',
  rows: [
    { key: 'problemImg', label: '问题凭证', kind: 'pictures', max: 9 },
    { key: 'problemReason', label: '问题原因', placeholder: '请输入问题原因' },
    dateTime('returnTime', '退货时间'),
  ],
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

export const settleForm = (order?: ForwardingOrder): BatchForm<Settling> => ({
  ...frame(order),
  title: order ? '结算' : '批量结算',
  rows: [
    ...(order ? [{ key: 'settleNote', label: '应结算金额', kind: 'value', text: () => formatMoney(grossAmount(order)) } as const] : []),
    { key: 'deductAmount', label: '问题扣减', kind: 'decimal', least: 0 },
    ...(order
      ? [
          {
            key: 'settleTime',
            label: '最终结算金额',
            kind: 'value',
            text: ({ deductAmount }: Settling) => formatMoney(netAmount({ ...order, deductAmount })),
          } as const,
        ]
      : []),
    { key: 'settlePayWay', label: '打款方式', kind: 'choice', options: settlePayWayOptions },
    { key: 'settleNote', label: '结算备注', placeholder: '请输入结算备注' },
    dateTime('settleTime', '结算时间'),
  ],
  start: () => ({
    deductAmount: asText(order?.deductAmount) || '0',
    settlePayWay: asText(order?.settlePayWay) || '1',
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
  send: (ids, { receivePrice }) => changeForwardingOrders('batchUpdatePrice', { ids, receivePrice: Number(receivePrice) }),
};

export const countForm: BatchForm<{ mcount: string }> = {
  ...frame(undefined),
  title: '修改件数',
  rows: [{ key: 'mcount', label: '件数', kind: 'whole', least: 0, placeholder: '请输入件数', required: '请填写件数' }],
  start: () => ({ mcount: '' }),
  send: (ids, { mcount }) => changeForwardingOrders('batchUpdateCount', { ids, mcount: Number(mcount) }),
};

interface Problem {
  isProblem: boolean;
  deductAmount: string;
  problemReason: string;
  problemImg: ImageEntry[];
}

/** For one order with what it has, or for many, of which some may be loaded: then pictures that nobody touched stay as they are. */
export function problemForm(orders: readonly ForwardingOrder[], single: boolean): BatchForm<Problem> {
  const order = single ? orders[0] : undefined;
  const images = toImageList(order?.problemImg);
  return {
    ...frame(order),
    submitText: '确定',
    title: '标记问题单',
    rows: [
      { key: 'isProblem', label: '问题单', kind: 'switch' },
      { key: 'deductAmount', label: '扣减', kind: 'decimal', least: 0 },
      { key: 'problemReason', label: '备注', placeholder: '问题备注/原因' },
      { key: 'problemImg', label: '凭证', kind: 'pictures', max: 9 },
    ],
    start: () => ({
      isProblem: orders.length > 0 && orders.every(({ isProblem }) => isFlagOn(isProblem)),
      deductAmount: asText(order?.deductAmount) || '0',
      problemReason: order?.problemReason ?? '',
      problemImg: images,
    }),
    async send(ids, { isProblem, deductAmount, problemReason, problemImg }) {
      const touched = single || problemImg !== images;
      const marked = {
        isProblem: 1,
        deductAmount: amountOrEmpty(deductAmount),
        problemReason,
        ...(touched && { problemImg: isProblem ? await storeImages(problemImg) : '' }),
      };
      const change = isProblem ? marked : { isProblem: 0, deductAmount: 0, problemReason: '', problemImg: '' };
      const save = () => changeForwardingOrders('batchUpdateProblem', { ids, ...change });
      return order ? saveOverOrder(order, save) : save();
    },
  };
}
