/** Whether somebody has looked at the images of the selected orders. */
import { orderApi } from '@/api/order';
import { formForSelected } from '@/components/batch/actions';
import { apiPost } from '@/utils/request';
import { batchEntry } from './actions';

/**
 * The server gets Y or N as `status`; the labels are only for the reader.
 */
const confirmedOptions = [
  { label: '已确认', value: 'Y' },
  { label: '未确认', value: 'N' },
];

/**
 * The two entries share one endpoint, so `columnName` alone tells it which audit to change.
 * `title` heads the dialog, labels its choice and goes to the server as well.
 */
const imageEntry = (label: string, code: string, columnName: string, title: string) =>
  batchEntry(label, code, (permission) =>
    formForSelected({
      title,
      counted: '审核单数',
      permission,
      rows: [{ key: 'status', label: title, kind: 'choice', options: confirmedOptions }],
      // The dialog starts at Y: submitting it untouched marks the images as confirmed.
      start: () => ({ status: 'Y' }),
      // Orders 7 and 9 go as the text "7,9", not as a list.
      send: (ids, { status }) => apiPost(`${orderApi}/batchAudiCommonStatus`, { orderIds: ids.join(','), columnName, status, title }),
      done: '审核成功',
      doneByServer: false,
      refused: '审核失败',
      submitText: '确认',
      busyText: '提交中...',
    }),
  );

export const imageEntries = [
  imageEntry('审核订单图', 'ordercolumn:hasOrderImgAudit_dictText', 'has_order_img_audit', '订单图审核'),
  imageEntry('审核完成图', 'ordercolumn:hasCompleteImgAudit_dictText', 'has_complete_img_audit', '完成图审核'),
];
