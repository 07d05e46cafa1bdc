/** Buy links as the form edits them. Those of a stored product are records of their own and saved at once. */
import type { ProductBuyLink } from '@/api/product';
import type { Id } from '@/api/values';
import { asText, listFrom } from '@/utils/records';
import { apiPost, type ResponseEnvelope } from '@/utils/request';

export interface BuyLinkRow {
  name: string;
  url: string;
  /** These two: of a stored link. */
  id?: Id;
  linkType?: number;
}

export const toBuyLinkRow = ({ id, linkName, buyLink, linkType }: ProductBuyLink): BuyLinkRow => ({
  id,
  name: linkName || '',
  url: buyLink || '',
  linkType,
});

/** Links within the product: a JSON list, or in older products one plain address. */
export function parseBuyLinks(text: string): BuyLinkRow[] {
  if (!text) return [];
  const links = listFrom<{ name?: string; url?: string; buyLink?: string }>(text);
  return links?.map((link) => ({ name: asText(link?.name), url: asText(link?.url || link?.buyLink) })) ?? [{ name: '', url: text }];
}

export const filledBuyLinks = (rows: readonly BuyLinkRow[]): BuyLinkRow[] => rows.filter(({ name, url }) => name || url);

/** For a new product, whose links travel with it. */
export const toBuyUrl = (rows: readonly BuyLinkRow[]): string =>
  rows.length > 0 ? JSON.stringify(rows.map(({ name, url }) => ({ name, url }))) : '';

const done = (call: Promise<ResponseEnvelope>): Promise<boolean> =>
  call.then(
    (reply) => reply.success,
    () => false,
  );

/** Puts these links in the place of a stored product's. Where it fails, some may be stored, or none any more. */
export async function saveBuyLinks(productId: string, rows: readonly BuyLinkRow[]): Promise<void> {
  const links = '/quenta/qntProductBuyLink';
  if (!(await done(apiPost(`${links}/clearByProductIds`, { productIds: [productId] })))) throw new Error('清除原链接失败');
  let isMissing = false;
  // One after another: the server lists them as they come in.
  for (const { name, url, linkType } of rows) {
    if (!(await done(apiPost(`${links}/add`, { productId, linkName: name, buyLink: url, linkType })))) isMissing = true;
  }
  if (isMissing) throw new Error('保存链接失败');
}
