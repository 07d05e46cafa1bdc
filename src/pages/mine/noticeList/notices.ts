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

/** The keyword travels beside the filter. */
export type NoticeQuery = FilterQuery & { keyword: string };

const ask = (query: object): Promise<ListReply<Notice>> => apiGet('/quenta/velquoNotice/list', query);

/**
 * The server searches one field at a time, so a keyword is looked for in three lists, but for those whose field the
 * filter sets: it can't have two values. What one of them refuses is missed silently by nobody: the whole page counts
 * as refused.
 */
export async function fetchNoticePage({ keyword, ...query }: NoticeQuery): Promise<ListReply<Notice>> {
  const part = `*${keyword}*`;
  const fields = Object.entries({ orderNo: keyword, noticeTitle: part, noticeContent: part }).filter(([name]) => !query[name]);
  if (!keyword || fields.length === 0) return ask(query);
  const replies = await Promise.all(fields.map(([name, value]) => ask({ ...query, [name]: value })));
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
