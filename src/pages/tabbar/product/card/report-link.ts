/** The links under which customers report orders for a product. */
import { listProductBuyLinks, nameOf, type Product, productApi } from '@/api/product';
import { showOverlay, toast } from '@/platform/notices';
import { copyText } from '@/utils/copy';
import { parseDateTime } from '@/utils/format';
import { hasScopedPermission } from '@/utils/permissions';
import { recordsOf } from '@/utils/records';
import { apiGet, succeeded } from '@/utils/request';
import { getUserInfo } from '@/utils/session';
import type { ProductTab } from '../context';

/** Agents' links name them twice: in the path, unless the text is for everybody, and as "ac". */
export function buildReportLink(base: string, product: Product, withUserCode = true): string {
  const { accountType, userCode } = getUserInfo() ?? {};
  // `Number` lets a type stored as '5' match as well. Without user info the type becomes NaN,
  // which is not in the list, so nothing is added to the path.
  const ofAgent = withUserCode && [5, 6].includes(Number(accountType)) && userCode;
  // This is decided apart from the path: an account of type 2 with the right gets "?ac=" only,
  // while one of type 5 without it gets the path part only.
  const code = hasScopedPermission('linkAddCode', 'product') && userCode;
  return `${base}${product.id}${ofAgent ? `/${userCode}` : ''}${code ? `?ac=${encodeURIComponent(userCode)}` : ''}`;
}

/**
 * Numbers are taken as milliseconds. Text that holds no time, such as '长期', must not count as
 * ahead, so that its link is fetched again.
 */
const isAhead = (expiry: string | number | undefined): boolean =>
  (typeof expiry === 'number' ? expiry : parseDateTime(expiry)) > Date.now();

/** The server's link is kept with the product until it expires. */
export async function getMiniReportLink(product: Product): Promise<string> {
  if (product.miniReportLink && isAhead(product.miniReportLinkExpireTime)) return product.miniReportLink;
  const reply = await apiGet<Pick<Product, 'miniReportLink' | 'miniReportLinkExpireTime'> | string>(
    `${productApi}/miniReportLink`,
    { productId: product.id },
    { loadingTitle: '生成小程序链接...' },
  );
  const { result } = reply;
  const record = typeof result === 'object' && result !== null ? result : undefined;
  // The link may come inside a record, as the bare result or in the message. An ordinary message
  // can therefore land here too, and the prefix check below is what turns it away.
  const link = record?.miniReportLink || (typeof result === 'string' && result) || reply.message || '';
  if (!reply.success || !link.startsWith('weixin://')) throw new Error(reply.message || '小程序链接生成失败');
  // Written only after the checks, so a failed reply leaves the product as it was. A bare text
  // brings no expiry; the old one then stays, and if it has passed, the next call asks again.
  product.miniReportLink = link;
  if (record?.miniReportLinkExpireTime) product.miniReportLinkExpireTime = record.miniReportLinkExpireTime;
  return link;
}

/** What the tab asked for when it was opened; asked again if that failed. */
async function known<Setting>(ask: () => Promise<Setting>, otherwise: Setting): Promise<Setting> {
  // The overlay covers the wait and is taken away after success and failure alike. A rejected
  // request yields `otherwise`, so callers need no handling of their own for it.
  const hide = showOverlay();
  return ask()
    .catch(() => otherwise)
    .finally(hide);
}

const hasMiniLinks = async (tab: ProductTab): Promise<boolean> => (await known(tab.reportLinkType, 1)) === 2;

async function getDomainLink(tab: ProductTab, product: Product, withUserCode: boolean): Promise<string> {
  // The empty base stands both for a failed request and for a department without a domain; either
  // way there is no link to build.
  const base = await known(tab.reportLinkBase, '');
  if (!base) throw new Error('获取报单域名失败');
  return buildReportLink(base, product, withUserCode);
}

export async function copyReportLink(tab: ProductTab, product: Product): Promise<void> {
  const mini = await hasMiniLinks(tab);
  let link: string;
  try {
    link = await (mini ? getMiniReportLink(product) : getDomainLink(tab, product, true));
  } catch (error) {
    // Errors on the mini-program way are all shown as one general text, while the domain way shows
    // the message thrown by `getDomainLink`.
    return toast(mini ? '链接生成失败' : (error as Error).message);
  }
  await copyText(link, '链接已复制');
}

/** Where customers buy the product by now, a line each; coupons are no such place. */
async function getBuyLinks({ id }: Product): Promise<string[]> {
  // `Number` makes '2' and 2 both count as coupons, and a link without a type stays in.
  const links = recordsOf(succeeded(await listProductBuyLinks(id))).filter(({ linkType }) => Number(linkType) !== 2);
  // Name "A" and link "B" give "A：B"; with only one of them there is no colon, and with neither
  // the line is dropped.
  return links.map(({ linkName, buyLink }) => [linkName, buyLink].filter(Boolean).join('：')).filter(Boolean);
}

export async function copyPromotionText(tab: ProductTab, product: Product): Promise<void> {
  let link: string;
  let buyLinks: string[];
  try {
    // The text goes to many readers, so `false` keeps the agent's code out of the path; "?ac="
    // still follows the right. If the link or the buy links fail, nothing is copied.
    link = await ((await hasMiniLinks(tab)) ? getMiniReportLink(product) : getDomainLink(tab, product, false));
    buyLinks = await getBuyLinks(product);
  } catch (error) {
    return toast((error as { message?: string }).message || '复制失败');
  }
  const lines = [
    `项目：${nameOf(product)}`,
    ...(buyLinks.length > 0 ? ['购买链接：', ...buyLinks] : []),
    '',
    ...(product.description ? [product.description] : []),
    `报单链接：${link}`,
  ];
  await copyText(lines.join('\n'), '推广信息已复制');
}
