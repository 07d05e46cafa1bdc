/** Products of upstream channels, and the way into a channel's own client. */
import { upperLoginLink, type UpperConfig } from '@/api/upper-config';
import type { Id } from '@/api/values';
import { mapRecords } from '@/utils/records';
import { apiGet, type ListReply } from '@/utils/request';

export interface UpperProduct {
  /** Of the product and its channel: two channels may number theirs alike. */
  id: string;
  /** As the channel knows it. */
  productId: Id;
  name?: string;
  upperName?: string;
  discount?: number | null;
  createTime?: string;
  /** Products here that were made from it. */
  hasCopyProductIds?: Id[] | null;
  orderFormUrl?: string;
  upperConfigId?: Id | null;
}

export interface UpperProductQuery {
  /** Absent: all channels. */
  upperConfigId?: Id;
  keyword: string;
  productId: string;
  /** "1" taken over, "0" not; empty: both. */
  hasExtend: string;
}

type Paged = UpperProductQuery & { pageNo: number; pageSize: number };

export async function searchUpperProducts({ upperConfigId, keyword, productId, hasExtend, pageNo, pageSize }: Paged): Promise<ListReply<UpperProduct>> {
  const page = { pageNo, pageSize };
  const found: Promise<ListReply<Omit<UpperProduct, 'id' | 'productId'> & { id: Id }>> =
    upperConfigId === undefined
      ? apiGet('/quenta/qntProduct/searchVisibleUpperProducts', { keyword, ...page, refreshCache: pageNo === 1 })
      : apiGet('/quenta/qntProduct/listAct', {
          upperConfigId,
          ...page,
          ...(keyword && { productName: keyword }),
          ...(productId && { id: Number(productId) }),
          ...(hasExtend && { hasExtend: Number(hasExtend) }),
        });
  return mapRecords(found, (product) => {
    const channel = upperConfigId ?? product.upperConfigId;
    return { ...product, upperConfigId: channel, productId: product.id, id: `${channel ?? ''} ${product.id}` };
  });
}

/** Empty when neither product nor channel has an address. */
export function buildUpperLoginLink({ orderFormUrl }: Pick<UpperProduct, 'orderFormUrl'>, { upperHome, reportAccount, reportPassword }: UpperConfig): string {
  const base = orderFormUrl || upperHome || '';
  // The channel's system may live in the first folder of its host.
  const site = /^https?:\/\/[^/]+(\/[^/]+)?/.exec(base)?.[0];
  return site && reportAccount && reportPassword ? upperLoginLink(site, reportAccount, reportPassword, base) : base;
}
