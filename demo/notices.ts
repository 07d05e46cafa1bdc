/** What the system tells the staff. */
import { needs, newArea, ok } from './area.ts';
import { withTexts } from './dictionaries.ts';
import { pageOf } from './list.ts';
import { firstOrders, type Order } from './orders/orders.ts';
import { moment, newId, seeded, type DataSet } from './store.ts';

interface Notice {
  id: string;
  /** As in the dictionary "notice_type". */
  noticeType: number;
  noticeTitle: string;
  noticeContent: string;
  orderNo: string;
  hasRead: 0 | 1;
  createTime: string;
}

/**
 * tellOf takes whatever is not 21 for a lost order, so orders have to pass this test before they
 * get there.
 */
const hasGoneWrong = ({ orderStatus }: Order): boolean => orderStatus === 21 || orderStatus === 3;

/**
 * The notice copies the reason as it stands now; a later change to the order does not alter it. A
 * missing or empty reason gets a stock phrase.
 */
const tellOf = (order: Order, createTime: string): Notice => {
  const common = { id: newId(), hasRead: 0 as const, createTime, orderNo: order.orderNo };
  return order.orderStatus === 21
    ? { ...common, noticeType: 3, noticeTitle: '返款申请被退回', noticeContent: `返款审核不通过：${order.auditFailReason || '请核对截图'}` }
    : { ...common, noticeType: 2, noticeTitle: '订单已丢单', noticeContent: `丢单原因：${order.lostOrderReason || '未填写'}` };
};

/** Newest first: what went wrong with orders, and now and then a word to all. */
const notices = seeded((data): Notice[] => {
  // This runs over the orders as they are when the list is first built; later cases come in
  // through giveNotice.
  const wrong = firstOrders(data).filter(hasGoneWrong);
  const words = [4, 17, 30, 43].map((days): Notice => {
    const told = { noticeTitle: '系统维护', noticeContent: '今晚 23:00 至 23:30 升级，期间暂停报单。', orderNo: '' };
    return { id: newId(), noticeType: 1, ...told, hasRead: 1, createTime: moment(-days, '09:20:00') };
  });
  // Times are compared as text, newest first. The read marks are set only after sorting and
  // replace those given before: places 0 to 8 are unread, the rest read.
  return [...wrong.map((order) => tellOf(order, order.refundAuditTime || order.followTime)), ...words]
    .sort((a, b) => (a.createTime < b.createTime ? 1 : -1))
    .map((notice, index) => ({ ...notice, hasRead: index < 9 ? 0 : 1 }));
});

/** Tells of those that have just been lost or refused. */
export const giveNotice = (data: DataSet, moved: readonly Order[]): void =>
  void notices(data).unshift(...moved.filter(hasGoneWrong).map((order) => tellOf(order, moment())));

export const noticeArea = newArea().get('/quenta/velquoNotice/list', needs('/notice/exception-order'), (c) => {
  // No extra rules are passed, so only the notice's own fields filter, such as hasRead=0. The
  // dictionary texts are added after paging, to the records of that page alone.
  const page = pageOf(notices(c.var.data), c.var.params);
  return ok({ ...page, records: page.records.map((notice) => withTexts(c.var.data, notice, { noticeType: 'notice_type' })) });
});
