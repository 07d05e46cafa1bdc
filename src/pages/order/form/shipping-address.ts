/** From where customers send goods on. */
import type { Id } from '@/api/values';
import { apiGet, type ListReply } from '@/utils/request';

interface ShippingAddress {
  id: Id;
  receiverName?: string;
  phone?: string;
  province?: string;
  city?: string;
  district?: string;
  detailAddress?: string;
}

/**
 * One page of at most 100 is asked for, and no second one follows.
 */
export const listShippingAddresses = (userId: Id): Promise<ListReply<ShippingAddress>> =>
  apiGet('/quenta/qntUserShippingAddress/list', { userId, hasDelete: 0, pageSize: 100 });

/**
 * Parts that are empty leave no separator behind: a name 'Li' without a phone, in city 'A' and
 * district 'B', gives 'Li - AB', and without a name and a phone just 'AB'.
 */
export function shippingAddressText({ receiverName, phone, province, city, district, detailAddress }: ShippingAddress): string {
  const person = [receiverName, phone].filter(Boolean).join(' ');
  return [person, [province, city, district, detailAddress].filter(Boolean).join('')].filter(Boolean).join(' - ');
}
