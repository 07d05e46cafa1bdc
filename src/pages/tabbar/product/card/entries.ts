/** What a product has lists of: buy links, coupon links and delivery addresses. */
import type { EntryKind } from '@/components/EntriesDialog.vue';
import { formatText } from '@/utils/format';

/**
 * Both link lists are read under one path, so `linkType` is what tells them apart: 1 for buy
 * links, 2 for coupons. The promotion text in report-link.ts leaves out links by that same 2, so
 * the two files have to agree on it.
 */
const linkKind = (title: string, linkType: 1 | 2): EntryKind => ({
  title,
  empty: '暂无链接',
  path: '/quenta/qntProductBuyLink',
  common: { linkType },
  rows: [
    { key: 'linkName', label: '链接名', kind: 'text', placeholder: '链接名或品牌' },
    { key: 'buyLink', label: '链接内容', kind: 'multiline', placeholder: '链接或口令' },
  ],
  lines: (link) => [formatText(link.linkName), formatText(link.buyLink)],
  deleteQuestion: (link) => `确定删除“${String(link.linkName || '该链接')}”？`,
  // A name or link of spaces counts as missing, since both are trimmed first. The `??` keeps a
  // null from turning into the text "null", which would pass as filled in.
  isComplete: ({ linkName, buyLink }) => Boolean(String(linkName ?? '').trim() && String(buyLink ?? '').trim()),
  incomplete: '请填写链接名和链接内容',
});

export const buyLinks = linkKind('购买链接', 1);
export const couponLinks = linkKind('优惠券链接', 2);

export const brushAddresses: EntryKind = {
  title: '刷货地址',
  empty: '暂无刷货地址',
  path: '/quenta/qntProductAddress',
  rows: [{ key: 'address', label: '刷货地址', kind: 'multiline', placeholder: '请输入完整地址' }],
  // The server's wording wins; without it, a `userId` on the address is what marks it as used.
  lines: (entry) => [
    formatText(entry.address),
    String(entry.hasUsed_dictText || (entry.userId ? '已使用' : '未使用')),
  ],
  deleteQuestion: ({ address }) => `确定删除刷货地址“${formatText(address)}”？`,
  isComplete: ({ address }) => Boolean(address),
  incomplete: '请输入刷货地址',
};
