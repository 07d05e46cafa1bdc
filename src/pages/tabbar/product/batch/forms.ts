/** Batch changes that are one small form: rows, start values and the call that takes them. */
import { productApi } from '@/api/product';
import { parentRefundStatuses } from '@/api/product-rules';
import type { Id } from '@/api/values';
import { askToClear, restStays, type BatchForm } from '@/components/batch/actions';
import ProjectPicker from '@/components/choice/ProjectPicker.vue';
import { filledIn, someFilledIn } from '@/components/form/rows';
import { flagOptions, ynOptions } from '@/components/form/yes-no';
import type { OptionSource } from '@/composables/useOptions';
import { apiPost } from '@/utils/request';

const post = (action: string, body: object) => apiPost(`${productApi}/${action}`, body);

/**
 * Shown when a required row is left blank.
 */
const missing = '请选择或填写值';

/** Nothing is chosen at first: a hasty "确定" changes no product. */
function flagForm(
  title: string,
  label: string,
  field: string,
  action: string,
  options: readonly { label: string; value: string }[],
  permission?: BatchForm['permission'],
): BatchForm {
  // The options are copied before reverse, which works in place: the arrays are shared by several
  // forms and would otherwise flip for all of them.
  return {
    title,
    permission,
    rows: [{ key: field, label, kind: 'choice', options: [...options].reverse(), required: missing }],
    start: () => ({ [field]: '' }),
    // The two sets are told apart by identity, so a copy of flagOptions would be sent as text.
    // Choosing 是 for the settlement gives the number 1, while 否 for finishing gives the string
    // 'N'.
    send: (ids, values) =>
      post(action, { ids: ids.join(','), [field]: options === flagOptions ? Number(values[field]) : values[field] }),
  };
}

export const finishForm = flagForm('设置完结状态', '是否完结', 'hasOver', 'batchSetHasOver', ynOptions, [
  'product:markFinished',
  '标记完结',
]);
/**
 * Uses flagOptions, so the value goes out as a number.
 */
export const settlementForm = flagForm(
  '设置是否已结算',
  '是否已结算',
  'hasSettlement',
  'batchSetHasSettlement',
  flagOptions,
);
export const actShowForm = flagForm('设置活动列表显示', '是否显示', 'hasActShow', 'batchSetActShow', ynOptions, [
  'productcolumn:hasActShow_dictText',
  '设置活动显示',
]);
export const presaleForm = flagForm('设置是否预售', '是否预售', 'hasPresale', 'batchSetPresale', ynOptions, [
  'productcolumn:hasPresale_dictText',
  '设置预售',
]);
export const showQuotaForm = flagForm(
  '设置是否显示额度',
  '是否显示',
  'hasShowQuota',
  'batchUpdateHasShowQuota',
  ynOptions,
  ['productcolumn:hasShowQuota_dictText', '设置显示额度'],
);

/**
 * The check sits on the first row but looks at both dates, so either one is enough. Each row adds
 * its own time of day: an end date of 2027-01-05 is sent as '2027-01-05 23:59:59', which includes
 * that whole day.
 */
export const reportTimeForm: BatchForm = {
  title: '设置可报单时间',
  permission: ['productcolumn:startTime', '设置可报单时间'],
  note: restStays,
  rows: [
    { key: 'startTime', label: '开始时间', kind: 'date', time: '00:00:00', check: someFilledIn('startTime', 'endTime') },
    { key: 'endTime', label: '结束时间', kind: 'date', time: '23:59:59' },
  ],
  start: () => ({ startTime: '', endTime: '' }),
  // Blank dates are left out of the body instead of being sent as '', so a product keeps the time
  // that was not filled in.
  send: (ids, values) => post('batchSetShelfTime', { ids: ids.join(','), ...filledIn(values) }),
};

/** One column of the selected products. */
export const updateField = (ids: readonly Id[], fieldName: string, fieldValue: string) =>
  post('batchUpdateField', { ids, fieldName, fieldValue });

/** A yes/no column; `code` is its column right. */
export function fieldForm(fieldName: string, code: string, label: string, title: string): BatchForm {
  // Unlike flagForm this sends the choice as a string, '0' or '1', because updateField takes text
  // for whatever column is named.
  return {
    title,
    permission: [`productcolumn:${code}_dictText`, title],
    rows: [{ key: 'value', label, kind: 'choice', options: flagOptions, required: missing }],
    start: () => ({ value: '' }),
    send: (ids, { value = '' }) => updateField(ids, fieldName, value),
    done: '修改成功',
    refused: '修改失败',
  };
}

/**
 * The picker fills two values, the id and the name. The name is only for the form itself; the call
 * sends the id alone.
 */
export const projectForm: BatchForm = {
  title: '修改产品所属项目',
  permission: ['product:updateProject', '修改产品所属项目'],
  rows: [
    {
      key: 'projectId',
      label: '项目',
      kind: 'own',
      component: ProjectPicker,
      models: { projectName: 'projectName' },
      required: missing,
    },
  ],
  start: () => ({ projectId: '', projectName: '' }),
  send: (ids, { projectId = '' }) => updateField(ids, 'project_id', projectId),
  done: '修改成功',
  refused: '修改失败',
};

/**
 * One right covers both the way of payment and its note.
 */
const payWayColumn = 'ordercolumn:inRefundPayWay_dictText';

/** Orders read the way from the same dictionary. */
export const parentRefundForm = (payWays: OptionSource): BatchForm => ({
  title: '设置上级返款状态',
  note: restStays,
  rows: [
    {
      key: 'parentRefundStatus',
      label: '返款状态',
      kind: 'choice',
      options: parentRefundStatuses,
      blank: '不修改',
      check: someFilledIn('parentRefundStatus', 'inRefundTime', 'inRefundPayWay', 'inRefundNote'),
    },
    { key: 'inRefundTime', label: '返款日期', kind: 'date', time: '00:00:00' },
    { key: 'inRefundPayWay', label: '打款方式', kind: 'choice', options: payWays, blank: '不修改', permission: payWayColumn },
    { key: 'inRefundNote', label: '打款备注', placeholder: '上级打款备注', permission: payWayColumn },
    {
      key: 'hasUpdateParentRefundStatus',
      label: '应用订单',
      kind: 'choice',
      options: flagOptions,
      // A product itself has nothing but the status.
      check: ({ parentRefundStatus, hasUpdateParentRefundStatus }) =>
        parentRefundStatus || hasUpdateParentRefundStatus === '1' ? undefined : '不应用订单时请选择返款状态',
    },
  ],
  // The switch for the orders starts at '1' and is therefore not among the fields that the first
  // check counts; it would make an untouched form look filled in.
  start: () => ({ parentRefundStatus: '', inRefundTime: '', inRefundPayWay: '', inRefundNote: '', hasUpdateParentRefundStatus: '1' }),
  // What is blank stays out of the body. Choosing only 支付宝 sends inRefundPayWay '2' and
  // hasUpdateParentRefundStatus '1' next to the ids.
  send: (ids, values) => post('batchSetParentRefundStatus', { ids: ids.join(','), ...filledIn(values) }),
});

/** WeChat ids once each, however they were separated. */
const normalizeWechatList = (text: string): string =>
  [...new Set(text.split(/[,，;；\s]+/).filter(Boolean))].join(',');

/**
 * The list sent takes the place of the one a product has; nothing is merged. That is why an empty
 * one needs a question before it goes out.
 */
export const blackWechatForm: BatchForm = {
  title: '设置微信号黑名单',
  note: '设置后，所选产品及所有下级产品对应的客户，只要微信号在该黑名单中，均无法访问报单链接。',
  permission: ['product:setBlackWechatList', '设置微信号黑名单'],
  column: ['productcolumn:blackWechatList', '无微信号黑名单字段权限'],
  rows: [
    {
      key: 'blackWechatList',
      label: '微信号黑名单',
      kind: 'multiline',
      maxLength: 4000,
      placeholder: '多个微信号用中/英文逗号或换行分隔；留空表示清空',
    },
  ],
  // Starts blank whatever the products hold now, so an untouched form means clearing and not
  // keeping.
  start: () => ({ blackWechatList: '' }),
  // Looks at the cleaned list and not at the raw text: input of nothing but commas and blanks also
  // clears, so it has to be asked about as well.
  question: ({ blackWechatList = '' }) =>
    normalizeWechatList(blackWechatList) ? undefined : askToClear('黑名单', '未填写微信号，提交后将清空所选产品的微信号黑名单'),
  // Cleaned in the same way as for the question, so both judge the same list. 'wx_a, wx_b，wx_b'
  // followed by a line 'wx_c；' becomes 'wx_a,wx_b,wx_c': the repeated id and the empty end are
  // gone.
  send: (ids, { blackWechatList = '' }) =>
    post('batchSetBlackWechatList', { idList: ids, blackWechatList: normalizeWechatList(blackWechatList) }),
  done: '设置成功',
  refused: '设置失败',
};
