/** From parcels to money: who claims them, what was confirmed for their goods, and the bills that pay for it. */
import { formatMoney, formatRecordTime, formatText, isMissing } from '@/utils/format';
import { apiGet, apiPost, serverAnswers, succeeded, type CallOptions, type ListReply, type ResponseEnvelope } from '@/utils/request';
import { getUserInfo } from '@/utils/session';
import type { Tone } from '@/utils/tone';
import { numberIfExact, type Figure, type Flag, type Id } from './values';

const claimApi = '/quenta/logisticsClaim';
const confirmApi = '/quenta/warehouse/settleConfirm';
export const billApi = '/quenta/claimSettle/bill';

/** A missing amount is none. */
export const yuan = (value: unknown): string => `¥${formatMoney(Number(value) || 0)}`;
export const nameOrId = (name: string | undefined, id: Id | null | undefined): string => name || (isMissing(id) ? '-' : String(id));
export const joinedBy = (sign: string, ...values: (string | undefined)[]): string => values.filter(Boolean).join(sign);

export interface LogisticsClaim {
  id: Id;
  trafficNo?: string;
  /** As it was claimed. */
  trafficNoRaw?: string;
  /** 0 not yet in the warehouse, 1 bound to its parcels, 2 ignored in former times. */
  claimStatus?: Figure;
  /** 2: by the back office for the customer. */
  claimSource?: Figure;
  /** Made by an order's report: its owner stays. */
  orderLinked?: Flag;
  claimUserId?: Id | null;
  claimUserName?: string;
  claimUserAlias?: string;
  claimUserAvatar?: string;
  claimUserWechatName?: string;
  claimUserWechatNickName?: string;
  payeeName?: string;
  payeeBankName?: string;
  payeeBankBranch?: string;
  payeeBankCard?: string;
  claimUserAlipayName?: string;
  claimUserAlipayAccount?: string;
  inboundBarcodeCount?: Figure;
  settledAmount?: Figure;
  createTime?: string | number;
  updateTime?: string | number;
  remark?: string;
}

const claimStates: readonly { label: string; tone: Tone }[] = [
  { label: '待入库', tone: 'plain' },
  { label: '已入库', tone: 'green' },
  { label: '已忽略', tone: 'amber' },
];
export const claimStatusLabel = ({ claimStatus }: LogisticsClaim) =>
  (isMissing(claimStatus) ? undefined : claimStates[Number(claimStatus)]) ?? { label: '-', tone: 'amber' as const };

export const listClaims = (query: object): Promise<ListReply<LogisticsClaim>> => apiPost(`${claimApi}/page`, query);
export const loadClaim = (id: Id): Promise<ResponseEnvelope<LogisticsClaim>> => apiPost(`${claimApi}/detail`, { id });
export const changeClaimOwner = (id: Id, claimUserId: Id, remark: string): Promise<ResponseEnvelope> =>
  apiPost(`${claimApi}/changeOwner`, { id, claimUserId: numberIfExact(claimUserId), remark });
/** Gives how many parcels were bound. */
export const retryClaimBinding = (id: Id): Promise<ResponseEnvelope<number>> => apiPost(`${claimApi}/retry`, [id]);

/** One goods of a group, with the price that its pieces are settled at. */
export interface SettlePriceLine {
  componentGoodsId?: Id | null;
  componentBarcode?: string;
  goodsName?: string;
  itemCount?: Figure;
  /** The highest, where the pieces differ. */
  unitPrice?: Figure | null;
  minUnitPrice?: Figure;
  mixedPrice?: boolean;
  goodsLibraryPrice?: Figure | null;
}

/** A scheme with all its components, or single goods. */
export interface SettlePriceGroup {
  schemeGoodsId?: Id | null;
  schemeGoodsName?: string;
  schemeBarcode?: string;
  standalone?: boolean;
  items?: SettlePriceLine[];
}

export interface SettlePriceEntry {
  schemeGoodsId: Id | null;
  componentGoodsId: Id | null;
  componentBarcode: string | null;
  unitPrice: number;
}

/** `scope` names the goods lines, by their ids or by their query. */
export const loadSettlePrices = (scope: object): Promise<ResponseEnvelope<SettlePriceGroup[]>> => apiPost('/quenta/warehouse/barcode/settlePrice/groups', scope);
export const confirmSettlePrices = (scope: object, prices: readonly SettlePriceEntry[]): Promise<ResponseEnvelope<{ message?: string }>> =>
  apiPost(`${confirmApi}/confirm`, { ...scope, prices });

export interface SettleConfirm {
  id: Id;
  trafficNo?: string;
  /** The parcel's record. */
  barcodeId?: Id;
  goodsName?: string;
  goodsBarcode?: string;
  /** 1 single goods, 2 scheme. */
  goodsType?: Figure;
  qty?: Figure;
  unitPrice?: Figure;
  amount?: Figure;
  claimUserId?: Id | null;
  claimUserName?: string;
  billId?: Id | null;
  billNo?: string;
  /** Of former times: 1 audited, 2 refused. */
  auditStatus?: Figure;
  ledgerStatus?: Figure;
  ledgerId?: Id | null;
  /** 3: the parcel has changed since. */
  syncStatus?: Figure;
  confirmBy?: string;
  confirmTime?: string | number;
}

const isSet = (value: unknown): boolean => !isMissing(value) && Number(value) !== 0;
const hasLedgerEntry = ({ ledgerStatus, ledgerId }: SettleConfirm): boolean => isSet(ledgerStatus) || isSet(ledgerId);
export const hasChanged = ({ syncStatus }: SettleConfirm): boolean => Number(syncStatus) === 3;
/** Only these can go into a bill. */
export const isBillable = (confirm: SettleConfirm): boolean =>
  !isSet(confirm.billId) && !isSet(confirm.auditStatus) && !hasLedgerEntry(confirm) && !hasChanged(confirm);

/** The first that holds. */
export function confirmStatusLabel(confirm: SettleConfirm): { label: string; tone: Tone } {
  if (isSet(confirm.billId)) return { label: confirm.billNo || `#${confirm.billId}`, tone: 'green' };
  if (Number(confirm.auditStatus) === 2) return { label: '历史驳回', tone: 'red' };
  if (Number(confirm.auditStatus) === 1) return { label: '历史已审核', tone: 'amber' };
  if (hasLedgerEntry(confirm)) return { label: '历史入账', tone: 'amber' };
  if (hasChanged(confirm)) return { label: '入库已变更', tone: 'red' };
  return { label: '未生成', tone: 'amber' };
}

export interface SettleConfirmSum {
  totalCount?: Figure;
  totalQty?: Figure;
  totalAmount?: Figure;
  unbilledCount?: Figure;
  unbilledAmount?: Figure;
  creatableUnbilledCount?: Figure;
  creatableUnbilledAmount?: Figure;
  billedCount?: Figure;
  billedAmount?: Figure;
}

export interface SettleConfirmComponent {
  componentName?: string;
  componentBarcode?: string;
  barcode?: string;
  requiredQty?: Figure;
  actualQty?: Figure;
  count?: Figure;
}

export interface BillCreateResult {
  billCount?: Figure;
  rowCount?: Figure;
  totalAmount?: Figure;
  billNos?: string[];
  messages?: string[];
}

/** Thousands of records keep the server busy. */
const patience = { timeout: 180_000 };

export const listSettleConfirms = (query: object): Promise<ListReply<SettleConfirm>> => apiPost(`${confirmApi}/page`, query);
export const sumSettleConfirms = (query: object): Promise<ResponseEnvelope<SettleConfirmSum>> => apiPost(`${confirmApi}/sum`, query);
export const findBillableIds = (query: object): Promise<ResponseEnvelope<Id[]>> => apiPost(`${confirmApi}/ids`, { ...query, billed: 0 }, patience);
export const loadSchemeComponents = (confirmId: Id): Promise<ResponseEnvelope<SettleConfirmComponent[]>> =>
  apiGet(`${confirmApi}/components`, { confirmId });
export const createBillsFromConfirms = (confirmIds: readonly string[], mergeByClaimUser: boolean): Promise<ResponseEnvelope<BillCreateResult>> =>
  apiPost(`${billApi}/createFromConfirms`, { confirmIds, mergeByClaimUser }, patience);

export interface SettleBill {
  id: Id;
  billNo?: string;
  status?: Figure;
  claimUserId?: Id | null;
  claimUserName?: string;
  totalAmount?: Figure;
  payeeName?: string;
  /** 1 bank card, 2 Alipay. */
  payChannel?: Figure;
  payeeBankName?: string;
  payeeBankBranch?: string;
  /** Card number or Alipay account. */
  payeeBankCard?: string;
  voucherUrl?: string;
  auditBy?: string;
  auditTime?: string | number;
  payBy?: string;
  payTime?: string | number;
  createTime?: string | number;
  remark?: string;
}

export const billStates: readonly { label: string; tone: Tone }[] = [
  { label: '待审核', tone: 'amber' },
  { label: '待打款', tone: 'brand' },
  { label: '已打款', tone: 'green' },
  { label: '驳回', tone: 'red' },
  { label: '作废', tone: 'plain' },
];
export const billStateOf = ({ status }: SettleBill) =>
  (isMissing(status) ? undefined : billStates[Number(status)]) ?? { label: '-', tone: 'plain' as const };
export const isBillIn = ({ status }: SettleBill, ...states: readonly number[]): boolean => !isMissing(status) && states.includes(Number(status));

/** Who took a bill a step further, and when. */
export const doneBy = (name: string | undefined, time: string | number | undefined): string =>
  formatText(joinedBy(' ', name, time ? formatRecordTime(time, 16) : ''));

export const payChannels: Readonly<Record<string, string>> = { 1: '银行卡', 2: '支付宝' };
export const payChannelText = ({ payChannel }: SettleBill): string => payChannels[String(payChannel)] ?? '-';

/** A line of a bill: one goods of one parcel. */
export interface SettleBillLine {
  id: Id;
  trafficNo?: string;
  goodsType?: Figure;
  goodsName?: string;
  goodsBarcode?: string;
  qty?: Figure;
  unitPrice?: Figure;
  amount?: Figure;
  sourceConfirmId?: Id | null;
}

export interface SettleBillDetail {
  bill?: SettleBill;
  confirmList?: SettleBillLine[];
  confirmCount?: Figure;
  barcodeCount?: Figure;
  totalAmount?: Figure;
}

export const listSettleBills = (query: object): Promise<ListReply<SettleBill>> => apiPost(`${billApi}/page`, query);
export const loadSettleBill = (id: Id, options?: CallOptions): Promise<ResponseEnvelope<SettleBillDetail>> => apiPost(`${billApi}/detail`, { id }, options);

interface BillStep {
  id: Id;
  pass?: boolean;
  remark?: string;
  voucherUrl?: string;
}

const isOneself = (name: string | undefined): boolean => {
  const { username, realname } = getUserInfo() ?? {};
  return Boolean(name) && [username, realname].includes(name);
};

/** Whether the bill stands where one's own step has brought it: a colleague may have been quicker. */
const isOwnDoing = {
  audit: (bill: SettleBill, { pass }: BillStep) => isBillIn(bill, pass ? 1 : 3) && isOneself(bill.auditBy),
  pay: (bill: SettleBill, { voucherUrl }: BillStep) => isBillIn(bill, 2) && isOneself(bill.payBy) && (bill.voucherUrl ?? '') === voucherUrl,
  // Nobody is told who gave it up.
  cancel: () => false,
};

/**
 * Takes a bill on to another state. When no reply comes the bill itself tells what became of it: who reads of a failure
 * pays once more, and who takes a colleague's payment for his own never learns that both have paid.
 */
export async function moveBill(step: keyof typeof isOwnDoing, body: BillStep): Promise<ResponseEnvelope<never>> {
  try {
    return await apiPost(`${billApi}/${step}`, body);
  } catch (error) {
    if (serverAnswers.value) throw error;
    const reply = await loadSettleBill(body.id, { silentError: true }).catch(() => undefined);
    const bill = reply?.result?.bill;
    if (!bill) throw error;
    if (isOwnDoing[step](bill, body)) return { success: true };
    throw new Error(`没有收到结果，结算单现在是「${billStateOf(bill).label}」，请核对`, { cause: error });
  }
}

export interface BatchAuditResult {
  successCount?: Figure;
  failCount?: Figure;
  totalAmount?: Figure;
  fails?: { id: Id; billNo?: string; reason?: string }[];
}
export const auditBills = (ids: readonly Id[], decision: { pass: boolean; remark: string }): Promise<ResponseEnvelope<BatchAuditResult>> =>
  apiPost(`${billApi}/auditBatch`, { ids, ...decision }, patience);

/** Those that one's own audit has taken on, for a batch whose reply was lost. Rejects while nobody can tell. */
export async function findAudited(bills: readonly SettleBill[], pass: boolean): Promise<SettleBill[]> {
  const stand = await Promise.all(bills.map(async ({ id }) => succeeded(await loadSettleBill(id, { silentError: true }))!.bill!));
  return bills.filter((_, index) => isOwnDoing.audit(stand[index]!, { id: stand[index]!.id, pass }));
}

/** "12 组" of a scheme, "12 件" of single goods. */
export const quantityText = ({ qty, goodsType }: { qty?: Figure; goodsType?: Figure }): string => `${Number(qty) || 0} ${Number(goodsType) === 2 ? '组' : '件'}`;
