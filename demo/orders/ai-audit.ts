/** The AI looks at the pictures of many orders: one task for each kind, a step further with each look at it. */
import { idList, needs, newArea, ok, refuse, text, type DemoEnv, type Params } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { departFeature } from '../departments/departments.ts';
import { idsArray, maybe, oneOf, string, takes, truth, type Form } from '../forms.ts';
import { newId, seeded } from '../store.ts';
import { readImage, resultsOf, tellOrder, validate, type ImageKind } from './ai-results.ts';
import { change } from './log.ts';
import { findOrder, findOrders, noOrder } from './orders.ts';
import { moveTo } from './status.ts';

/**
 * After each audited order processed equals success plus fail, and failDetails has one entry for
 * each fail.
 */
interface Task {
  taskId: string;
  status: 'QUEUED' | 'RUNNING' | 'COMPLETED' | 'STOPPED' | 'ERROR';
  queuedAhead: number;
  total: number;
  processed: number;
  success: number;
  fail: number;
  failDetails: { orderNo: string; errorMessage: string }[];
  errorMessage?: string;
}

/**
 * The options are the parameters of the starting request, kept because the audits happen in later
 * requests that do not send them.
 */
interface Running {
  task: Task;
  orderIds: string[];
  options: Params;
}

/** The last one of each kind. */
const tasks = seeded(() => new Map<ImageKind, Running>());

const isOver = ({ task }: Running): boolean => task.status !== 'QUEUED' && task.status !== 'RUNNING';

/**
 * Reads the picture, stores and reports the result, and only for a pass goes on to change the
 * order. A failure is recorded in the task and does not stop the orders after it.
 */
function audit(asker: Asker, kind: ImageKind, { task, options }: Running, orderId: string): void {
  const { data } = asker;
  // Counted before anything can return, since goOn takes this number as the start of its next
  // slice; a deleted order would otherwise be met again.
  task.processed++;
  // Deleted meanwhile.
  const order = findOrder(data, orderId);
  if (!order) {
    task.fail++;
    task.failDetails.push({ orderNo: '', errorMessage: '订单不存在' });
    return;
  }
  const rule = [...idList(options.auditConditions), ...(kind === 1 ? [text(options.shoppingGoldRule)] : [])].join();
  const result = readImage(data, order, kind, rule);
  // What validate returns is not used; the steps below read result itself, so it has to run before
  // the result is stored and told.
  validate(result, order);
  resultsOf(data, order, kind).unshift(result);
  tellOrder(asker, order, result);
  // Only 1 is a pass. For 3 the message says that the reading itself failed; other states give the
  // reason alone.
  if (result.auditStatus !== 1) {
    task.fail++;
    const errorMessage = result.auditStatus === 3 ? `千问AI AI 解析失败：${result.auditFailReason}` : result.auditFailReason;
    task.failDetails.push({ orderNo: order.orderNo, errorMessage });
    return;
  }
  task.success++;
  const extracts = idList(options.extractOptions);
  // Only the fields asked for are part of the change. The receipt time is also left out when none
  // was read, which keeps the order from getting a bare ' 00:00:00'.
  change(
    asker,
    [order],
    {
      ...(extracts.includes('RECEIVER_INFO') && { receiverInfo: text(result.receiverAddress) }),
      ...(extracts.includes('RECEIVER_PHONE') && { receiverPhone: text(result.receiverPhone) }),
      ...(extracts.includes('RECEIVE_DATE') && result.receiptTime ? { receiptTime: `${text(result.receiptTime)} 00:00:00` } : {}),
    },
    'AI提取',
  );
  // Moves on only orders that are in status 6 at this point, and only if the option is exactly
  // true. The kind that does not offer this option in its form has no check for it there.
  if (options.approveRefundOnAiPass === true && order.orderStatus === 6) moveTo(asker, [order], 9, 'AI审核通过');
}

/** Another department's task is ahead at first; then a quarter of the orders at a time. */
function goOn(asker: Asker, kind: ImageKind, running: Running): void {
  const { task, orderIds } = running;
  if (isOver(running)) return;
  // The first look only lowers the queue and leaves the status at QUEUED; auditing begins with the
  // next.
  if (task.queuedAhead > 0) {
    task.queuedAhead--;
    return;
  }
  task.status = 'RUNNING';
  // The slice is taken once, before audit raises the counter. With 10 orders a step is ceil(10 /
  // 4) = 3, so after the queue the looks handle 3, 3, 3 and 1.
  for (const orderId of orderIds.slice(task.processed, task.processed + Math.ceil(task.total / 4))) audit(asker, kind, running, orderId);
  if (task.processed >= task.total) task.status = 'COMPLETED';
}

const conditions: Form = {
  name: '条件代码数组',
  fits: (value) => Array.isArray(value) && value.every((code) => ['ORDER_NO', 'AMOUNT', 'RECEIVED_CONFIRMED', 'QUANTITY'].includes(String(code))),
};
const extracts: Form = {
  name: '提取代码数组',
  fits: (value) => Array.isArray(value) && value.every((code) => ['RECEIVER_INFO', 'RECEIVER_PHONE', 'RECEIVE_DATE'].includes(String(code))),
};
const form = { orderIds: idsArray, forceAudit: truth, auditConditions: conditions, extractOptions: extracts, auditRemarkCondition: string };
const completeForm = { approveRefundOnAiPass: truth, shoppingGoldRule: oneOf('SG_ALL', 'SG_PRINCIPAL', 'SG_DENY') };

/**
 * All checks come before the quota is touched, so a refused start costs nothing. Each kind has its
 * own place in tasks, so the two kinds can run side by side, but not two tasks of one kind.
 */
function start({ data, params }: DemoEnv['Variables'], kind: ImageKind, limit: number): Response {
  const orderIds = idList(params.orderIds);
  if (orderIds.length > limit) return refuse(`一次最多审核${limit}条订单`);
  const current = tasks(data).get(kind);
  if (current && !isOver(current)) return refuse('当前部门已有正在执行的审核任务');
  if (!findOrders(data, orderIds)) return noOrder();
  const feature = departFeature(data);
  // With 100 in total and 95 used, 5 orders still fit and 6 are refused.
  if (feature.aiAuditTotalQuota - feature.aiAuditUsedCount < orderIds.length) return refuse('审核额度不足');
  // The whole number is charged at the start, not as the orders are audited.
  feature.aiAuditUsedCount += orderIds.length;
  const task: Task = { taskId: newId(), status: 'QUEUED', queuedAhead: 1, total: orderIds.length, processed: 0, success: 0, fail: 0, failDetails: [] };
  tasks(data).set(kind, { task, orderIds, options: params });
  return ok({ ...task });
}

/** The one named, or whichever the department has. */
function find({ data, params }: DemoEnv['Variables'], kind: ImageKind): Running | undefined {
  const running = tasks(data).get(kind);
  const taskId = text(params.taskId);
  // An id that does not match gives undefined, so a client that holds an old id does not get or
  // stop the task that has replaced it.
  return taskId && running?.task.taskId !== taskId ? undefined : running;
}

function progress(variables: DemoEnv['Variables'], kind: ImageKind): Response {
  const running = find(variables, kind);
  // Asking for a named task that is gone is an error; asking without an id just means that there
  // is none yet.
  if (!running) return variables.params.taskId ? refuse('任务不存在') : ok(null);
  goOn(variables, kind, running);
  return ok(running.task);
}

function stop(variables: DemoEnv['Variables'], kind: ImageKind): Response {
  const running = find(variables, kind);
  if (!running || isOver(running)) return refuse('没有正在执行的审核任务');
  // goOn returns at once for a stopped task, so the remaining orders stay unaudited. Results and
  // changes already made are kept.
  running.task.status = 'STOPPED';
  return ok(null, '已停止');
}

const root = '/quenta/aiAudit';
const [orderRight, completeRight] = ['ordercolumn:orderImgAiAuditStatus', 'ordercolumn:completeImgAiAuditStatus'];
/**
 * A null id reads as empty text in find and so stands for whichever task there is.
 */
const department = { sysOrgCode: string, taskId: maybe({ name: 'ID 或 null', fits: (value) => value === null || typeof value === 'string' }) };

/**
 * Kind 0 and kind 1 share their handlers and differ in permission, form and limit: 10,000 orders
 * at a time against 500.
 */
export const aiAuditArea = newArea()
  .post(`${root}/batchAudit`, needs(orderRight), takes(form), (c) => start(c.var, 0, 10_000))
  .post(`${root}/batchAuditCompleteImage`, needs(completeRight), takes({ ...form, ...completeForm }), (c) => start(c.var, 1, 500))
  .get(`${root}/getAuditProgress`, (c) => progress(c.var, 0))
  .get(`${root}/getCompleteImageAuditProgress`, (c) => progress(c.var, 1))
  .post(`${root}/stopBatchAudit`, takes(department), (c) => stop(c.var, 0))
  .post(`${root}/stopBatchCompleteImageAudit`, takes(department), (c) => stop(c.var, 1));
