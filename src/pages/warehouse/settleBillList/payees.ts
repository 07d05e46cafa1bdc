/** Who is paid by a payout sheet of bills, and what all their bills come to. */
import { isBillIn, listSettleBills } from '@/api/settlement';
import type { Figure, Id } from '@/api/values';
import { roundDecimal } from '@/utils/decimal';
import { fetchEvery } from '@/utils/records';
import type { ResponseEnvelope } from '@/utils/request';

export interface Payee {
  claimUserId?: Id | null;
  claimUserName?: string;
  payeeName?: string;
  billCount?: Figure;
  totalAmount?: Figure;
  /** Of Alipay. */
  account?: string;
  /** The card that the server proposes. */
  currentBankId?: Id | null;
  options?: { bankId: Id; text?: string }[];
  payeeBankCardMasked?: string;
  cardTip?: string;
}

/** The server names only those who are paid to a card. The others follow from the bills that the list was asked for, or from those of these ids. */
export async function findAlipayPayees(query: object, ids?: readonly Id[]): Promise<ResponseEnvelope<Payee[]>> {
  const picked = ids && new Set(ids.map(String));
  const payees = new Map<string, Payee>();
  for (const bill of await fetchEvery(listSettleBills, { status: 1, ...query }, '')) {
    if (!isBillIn(bill, 1) || Number(bill.payChannel) !== 2 || picked?.has(String(bill.id)) === false) continue;
    const { claimUserId, claimUserName, payeeName, payeeBankCard: account } = bill;
    const { billCount = 0, totalAmount = 0 } = payees.get(`${claimUserId} ${account}`) ?? {};
    payees.set(`${claimUserId} ${account}`, {
      claimUserId,
      claimUserName,
      payeeName,
      account,
      billCount: Number(billCount) + 1,
      totalAmount: roundDecimal(Number(totalAmount) + (Number(bill.totalAmount) || 0)),
    });
  }
  return { success: true, result: [...payees.values()] };
}
