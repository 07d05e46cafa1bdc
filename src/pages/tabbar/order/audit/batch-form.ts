/** How the AI audits many orders: what the user can ask for, and how the task reads. */
import type { AiAuditTask, AuditedImages } from '@/api/ai-audit';
import type { FormRow } from '@/components/form/rows';
import type { Tone } from '@/utils/tone';

export const auditTitles = { order: 'AI审核订单图', complete: 'AI审核完成图' } as const;
export const aiAuditTaskLimit = { order: 10_000, complete: 500 } as const;

/** Lists hold codes in the order in which they were chosen. */
interface AuditForm {
  /**
   * Says whether pictures that were read before are read again, which costs quota as auditHelp
   * tells the user.
   */
  forceAudit: boolean;
  auditConditions: string[];
  auditRemarkCondition: string;
  extractOptions: string[];
  /**
   * Kept for both kinds of pictures so that the form has one shape; auditBody sends it for
   * 'complete' only.
   */
  shoppingGoldRule: string;
  approveRefundOnAiPass: boolean;
}

/**
 * Builds new lists at each call, so the choices of one form don't show up in the next.
 * RECEIVED_CONFIRMED is chosen beforehand only for 'complete', because 'order' has no such option
 * by which the user could take it away.
 */
export const startAuditForm = (images: AuditedImages): AuditForm => ({
  forceAudit: false,
  auditConditions: ['ORDER_NO', 'AMOUNT', ...(images === 'complete' ? ['RECEIVED_CONFIRMED'] : [])],
  auditRemarkCondition: '',
  extractOptions: [],
  shoppingGoldRule: 'SG_PRINCIPAL',
  approveRefundOnAiPass: false,
});

const conditions = [
  { label: '订单号匹配', value: 'ORDER_NO' },
  { label: '金额匹配', value: 'AMOUNT' },
];
/**
 * QUANTITY is offered here, but startAuditForm leaves it unchosen.
 */
const completeConditions = [
  ...conditions,
  { label: '已收货确认', value: 'RECEIVED_CONFIRMED' },
  { label: '件数匹配', value: 'QUANTITY' },
];

const rows = (images: AuditedImages): readonly FormRow<AuditForm>[] => [
  { key: 'forceAudit', label: '强制重新解析', kind: 'switch' },
  {
    key: 'auditConditions',
    label: '审核通过条件',
    kind: 'choice',
    multiple: true,
    options: images === 'complete' ? completeConditions : conditions,
  },
  {
    key: 'auditRemarkCondition',
    label: '备注条件（选填）',
    kind: 'multiline',
    placeholder: '若填写，则仅当图片中识别到的备注与此一致时通过审核',
  },
  {
    key: 'extractOptions',
    label: '提取并更新信息',
    kind: 'choice',
    multiple: true,
    options:
      images === 'complete'
        ? [{ label: '收货日期', value: 'RECEIVE_DATE' }]
        : [
            { label: '收货地址', value: 'RECEIVER_INFO' },
            { label: '收货电话', value: 'RECEIVER_PHONE' },
          ],
  },
];

/**
 * The two keys of these rows are the ones that auditBody leaves out for 'order'. A row added here
 * needs the same treatment there.
 */
const completeRows: readonly FormRow<AuditForm>[] = [
  {
    key: 'shoppingGoldRule',
    label: '购物金规则',
    kind: 'choice',
    options: [
      { label: '可全报', value: 'SG_ALL' },
      { label: '只能报本金', value: 'SG_PRINCIPAL' },
      { label: '不能用购物金', value: 'SG_DENY' },
    ],
    hint: '可全报=取购物金汇总；只能报本金=取购物金本金（无明细取购物金）；不能用购物金=按 0 计。系统金额 = 实付 + 最终核对购物金。',
  },
  { key: 'approveRefundOnAiPass', label: '审核通过后转返款审核', kind: 'switch' },
];

export const auditRows: Readonly<Record<AuditedImages, readonly FormRow<AuditForm>[]>> = {
  order: rows('order'),
  complete: [...rows('complete'), ...completeRows],
};

/**
 * Takes the two fields of completed orders out of the form and puts them back for 'complete' only;
 * spreading false adds nothing. The trimmed remark has to follow the spread form, or the untrimmed
 * text would win.
 */
export function auditBody(images: AuditedImages, { shoppingGoldRule, approveRefundOnAiPass, ...form }: AuditForm): object {
  return {
    ...form,
    auditRemarkCondition: form.auditRemarkCondition.trim(),
    ...(images === 'complete' && { approveRefundOnAiPass, shoppingGoldRule }),
  };
}

export const auditHelp = [
  '1. 强制重新解析：会重新请求 API 解析图片，并额外消耗额度。',
  '2. 审核通过条件：默认需同时匹配；勾选「件数匹配」后图片件数须与系统订单件数一致；填写备注条件后，图片备注需与之一致才通过。',
  '3. 提取并更新信息：勾选后会把 AI 提取到的对应信息覆盖写入订单。',
  '4. 审核完成后可在订单卡片查看 AI 审核结果，点击结果可查看解析详情。',
];

/**
 * A task that isn't there yet counts as not running.
 */
export const isAuditRunning = (task: AiAuditTask | undefined): boolean => task?.status === 'QUEUED' || task?.status === 'RUNNING';

/**
 * With 3 tasks ahead it reads （前面还有 3 个任务）; with 0 or no number it is empty, so auditState can
 * append it unasked.
 */
export const queueNote = ({ queuedAhead = 0 }: AiAuditTask): string => (queuedAhead > 0 ? `（前面还有 ${queuedAhead} 个任务）` : '');

/**
 * The first case that fits wins: still going, then an error text, then stopped early, then
 * finished. An ended task with total 10, processed 6 and fail 1 reads 已停止 in amber; with processed
 * 10 and fail 0 it reads 全部成功 in green.
 */
export function auditState(task: AiAuditTask, ended: boolean): { text: string; tone: Tone } {
  const { status, total = 0, processed = 0, fail = 0 } = task;
  if (!ended) return { text: status === 'QUEUED' ? `排队中${queueNote(task)}` : '审核中...', tone: 'brand' };
  if (errorOf(task)) return { text: '异常终止', tone: 'red' };
  const tone = fail > 0 ? 'amber' : 'green';
  if (processed < total) return { text: '已停止', tone };
  return { text: fail > 0 ? '部分失败' : '全部成功', tone };
}

export const errorOf = ({ status, errorMessage }: AiAuditTask): string => (status === 'ERROR' ? maskVendor(errorMessage ?? '') : '');

/** Which AI it is, is nobody's business. */
export const maskVendor = (text: string): string =>
  text.replace(/千问AI|千问|通义千问|通义|Qwen-VL|Qwen|qwen|阿里百炼|百炼/g, 'AI').replace(/AI\s*(?:AI)+/g, 'AI');

/**
 * Takes either spelling of the keys, and || lets an empty text fall through to the next one as
 * well. No details give an empty list; a failure without an order number stays in it with an empty
 * orderNo.
 */
export const failuresOf = ({ failDetails }: AiAuditTask): { orderNo: string; message: string }[] =>
  (failDetails ?? []).map((failure) => ({
    orderNo: (failure.orderNo || failure.order_no || '').trim(),
    message: maskVendor(failure.errorMessage || failure.error_message || '审核失败'),
  }));
