/** Orders that somebody follows up, and those that are lost. */
import { askedChange, formForSelected, type BatchForm } from '@/components/batch/actions';
import { batchEntry, setOrderStatus } from './actions';

interface Loss {
  reason: string;
  resetPrice: boolean;
}

const lossForm: BatchForm<Loss> = {
  title: '批量丢单',
  counted: '操作单数',
  rows: [
    { key: 'reason', label: '丢单原因', kind: 'multiline', placeholder: '请输入丢单原因', required: '请填写必要参数' },
    { key: 'resetPrice', label: '订单金额置为0', kind: 'switch' },
  ],
  // Makes a new form each time, so no reason is carried over to other orders.
  start: () => ({ reason: '', resetPrice: false }),
  // Status '3' marks the orders as lost. The switch travels as a text, '1' for true and '0' for
  // false.
  send: (ids, { reason, resetPrice }) => setOrderStatus(ids, '3', { lostOrderReason: reason, hasResetPrice: resetPrice ? '1' : '0' }),
  done: '修改成功',
  doneByServer: false,
  busyText: '处理中...',
};

export const followEntries = [
  batchEntry('批量跟单', 'order:recordOrder', (permission) =>
    askedChange({
      permission,
      // Takes only the length of what is selected: 12 orders make the question name 12 个订单.
      question: ({ length: count }) => ({ title: '批量跟单', content: `确认将选中的 ${count} 个订单置为已跟单？` }),
      // The same call as for a loss, with status '2' and no further fields.
      call: (ids) => setOrderStatus(ids, '2'),
      done: '操作成功',
    }),
  ),
  batchEntry('批量丢单', 'order:recordOrder', (permission) => formForSelected({ ...lossForm, permission })),
];
