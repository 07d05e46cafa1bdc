import type { FilterQuery } from '@/components/filter/useFilter';
import { recordsOf } from '@/utils/records';
import { apiGet, type ListReply } from '@/utils/request';

/** A notice of the system; it may concern an order. */
export interface Notice {
  id: string;
  noticeType_dictText?: string;
  noticeTitle?: string;
  noticeContent?: string;
  orderNo?: string;
  createTime?: string;
}

/** The keyword travels beside the filter, which it replaces field by field. */
export type NoticeQuery = FilterQuery & { keyword: string };

const ask = (query: object): Promise<ListReply<Notice>> => apiGet('/quenta/velquoNotice/list', query);

/**
 * The server searches one field at a time, so a keyword is looked for in three lists. What one of them refuses is
 * missed silently by nobody: the whole page counts as refused.
 */
export async function fetchNoticePage({ keyword, ...query }: NoticeQuery): Promise<ListReply<Notice>> {
  if (!keyword) return ask(query);
  const part = `*${keyword}*`;
  const replies = await Promise.all([{ orderNo: keyword }, { noticeTitle: part }, { noticeContent: part }].map((field) => ask({ ...query, ...field })));
  return replies.find((reply) => !reply.success) ?? { success: true, result: mergeNoticesById(replies.flatMap((reply) => recordsOf(reply.result))) };
}

function mergeNoticesById(notices: readonly Notice[]): Notice[] {
  const merged = new Map<string, Notice>();
  for (const notice of notices) {
    const key = notice.id ? String(notice.id) : JSON.stringify(notice);
    if (!merged.has(key)) merged.set(key, notice);
  }
  return [...merged.values()];
}
