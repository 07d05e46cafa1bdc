/** Where parcels are sent on to; each address belongs to a "BOSS". */
import { findListed } from '@/utils/current-record';
import { apiDelete, apiGet, apiPost, apiPut, type ListReply, type ResponseEnvelope } from '@/utils/request';
import type { Figure, Flag, Id } from './values';

const root = '/quenta/qntForwardingAddress';

export interface ForwardingAddress {
  id: Id;
  bossName?: string;
  bossPhone?: string;
  province?: string;
  city?: string;
  district?: string;
  detailAddress?: string;
  /** All of it, as the server puts it together. */
  fullAddressText?: string;
  /** Customers see it. */
  clientVisible?: Flag;
  /** Orders go there: it can't be changed any more. */
  hasBoundOrders?: Flag;
  boundOrderCount?: Figure;
  hasDelete?: Flag;
  createTime?: string;
  address?: string;
}

export const listForwardingAddresses = (query: object): Promise<ListReply<ForwardingAddress>> => apiGet(`${root}/list`, query);
export const listAllForwardingAddresses = (): Promise<ListReply<ForwardingAddress>> => apiGet(`${root}/listAll`);
/**
 * Reads only the id of the address it is given and looks it up through the list call above, with
 * no further filter to narrow the search.
 */
export const getForwardingAddress = ({ id }: ForwardingAddress): Promise<ResponseEnvelope<ForwardingAddress>> => findListed(listForwardingAddresses, id);
/**
 * The id alone decides: with one, the address goes by PUT to "edit"; with none, or an empty one,
 * by POST to "add". A copy meant to become a new address must therefore lose its id first.
 */
export const saveForwardingAddress = (address: Partial<ForwardingAddress>): Promise<ResponseEnvelope> =>
  address.id ? apiPut(`${root}/edit`, address) : apiPost(`${root}/add`, address);
export const deleteForwardingAddress = (id: Id): Promise<ResponseEnvelope> => apiDelete(`${root}/delete`, { id });
/**
 * The ids travel as one text, so 3 and 8 are sent as "3,8".
 */
export const deleteForwardingAddresses = (ids: readonly Id[]): Promise<ResponseEnvelope> => apiDelete(`${root}/deleteBatch`, { ids: ids.join(',') });
/**
 * Here the ids stay an array in the body, unlike in the batch deletion, and the one value applies
 * to the whole selection.
 */
export const showForwardingAddresses = (ids: readonly Id[], clientVisible: 0 | 1): Promise<ResponseEnvelope> =>
  apiPost(`${root}/batchUpdateClientVisible`, { ids, clientVisible });
