import { upperConfigApi } from '@/api/upper-config';
import { apiGet, type ResponseEnvelope } from '@/utils/request';

/** A channel that can be bound by the user's WeChat identity. */
export interface QuickBindChannel {
  upperOrgCode: string;
  upperName?: string;
  orgName?: string;
  reportAccount?: string;
  upperHome?: string;
  bound?: boolean;
}

export interface QuickBindStatus {
  /** The back-office account is tied to a WeChat user. */
  hasOpenid?: boolean;
  /** A picture of a code, or a link. */
  followQrCodeUrl?: string;
  upperList?: QuickBindChannel[];
}

export const getQuickBindStatus = (generateQr = true): Promise<ResponseEnvelope<QuickBindStatus>> =>
  apiGet(`${upperConfigApi}/quickBindStatus`, { generateQr });

export const isPicture = (address: string): boolean => address.startsWith('data:image/') || /\.(png|jpe?g|gif|webp)($|[?#])/i.test(address);
