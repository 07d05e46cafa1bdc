/** What the system tells the staff. */
import { needs, newArea, ok } from './area.ts';
import { withTexts } from './dictionaries.ts';
import { pageOf } from './list.ts';
import { orders } from './orders/orders.ts';
import { moment, newId, seeded } from './store.ts';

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

/** Newest first: what went wrong with orders, and now and then a word to all. */
const notices = seeded((data): Notice[] => {
  const refused = orders(data).filter((order) => order.orderStatus === 21);
  const lost = orders(data).filter((order) => order.orderStatus === 3);
  return Array.from({ length: 64 }, (_, index): Notice => {
    const common = { id: newId(), hasRead: index < 9 ? (0 as const) : (1 as const), createTime: moment(-index, '09:20:00') };
    if (index % 13 === 4) {
      return { ...common, noticeType: 1, noticeTitle: '系统维护', noticeContent: '今晚 23:00 至 23:30 升级，期间暂停报单。', orderNo: '' };
    }
    const back = index % 2 === 0;
    const source = back ? refused : lost;
    const order = source[index % source.length]!;
    return back
      ? { ...common, noticeType: 3, noticeTitle: '返款申请被退回', noticeContent: `返款审核不通过：${order.auditFailReason || '请核对截图'}`, orderNo: order.orderNo }
      : { ...common, noticeType: 2, noticeTitle: '订单已丢单', noticeContent: '上级未查询到该订单，请联系客户核实。', orderNo: order.orderNo };
  });
});

export const noticeArea = newArea().get('/quenta/velquoNotice/list', needs('/notice/exception-order'), (c) => {
  const page = pageOf(notices(c.var.data), c.var.params);
  return ok({ ...page, records: page.records.map((notice) => withTexts(c.var.data, notice, { noticeType: 'notice_type' })) });
});
