/** Where money goes to and comes from: the customers' bank cards, and those that the business pays with. */
import { newArea, ok } from '../area.ts';
import { customers, type Customer } from '../customers/customers.ts';
import { pageOf } from '../list.ts';
import { seeded, type DataSet } from '../store.ts';

export interface BankCard {
  id: string;
  bankName: string;
  bankBranchName: string;
  bankLinkNo: string;
  bankCardNumber: string;
  realName: string;
  idCardNo: string;
  phone: string;
}

interface Payee {
  cards: BankCard[];
  /** The card that is paid to; empty for those without one. */
  chosen: string;
  /** By payment, where one customer is paid to several. */
  chosenFor: Map<string, string>;
}

const banks = ['招商银行', '建设银行', '工商银行', '农业银行', '浦发银行'];

const cardOf = (customer: Customer, place: number): BankCard => {
  const number = Number(customer.id) * 10 + place;
  const bankName = banks[number % banks.length]!;
  return {
    id: String(60_000 + number),
    bankName,
    bankBranchName: `${bankName}上海张江支行`,
    bankLinkNo: String(308_290_003_000 + (number % banks.length)),
    bankCardNumber: `62258801${String(10_000_000 + number * 48_611).slice(-8)}`,
    realName: customer.realname || customer.account,
    idCardNo: `31011519900101${String(1000 + Number(customer.id))}`,
    phone: customer.account,
  };
};

/** By customer id. Some have no card, some two. */
export const payees = seeded(
  (data) =>
    new Map<string, Payee>(
      customers(data).map((customer, index) => {
        const cards = Array.from({ length: index % 9 === 8 ? 0 : index % 4 === 1 ? 2 : 1 }, (_, place) => cardOf(customer, place));
        // One was chosen and then taken off the list.
        return [customer.id, { cards, chosen: index === 14 ? '59999' : (cards[0]?.id ?? ''), chosenFor: new Map() }];
      }),
    ),
);

/** Customers who came later have none yet. */
export const payeeOf = (data: DataSet, customerId: string): Payee => payees(data).get(customerId) ?? { cards: [], chosen: '', chosenFor: new Map() };

export const paidCard = ({ cards, chosen }: Payee): BankCard | undefined => cards.find((card) => card.id === chosen);

/** Whoever has filled in nothing is found by their phone number. */
export const alipayOf = ({ account, realname, alipayName, alipayAccount }: Customer) => ({
  name: alipayName || realname || account,
  account: alipayAccount || account,
});

/** The business's own, by what they may pay: 1 any amount, 2 up to 500. */
export const adminBanks = seeded(() => [
  { id: '1', templateType: 1, bankName: '招商银行', realname: '周岚' },
  { id: '2', templateType: 1, bankName: '浦发银行', realname: '维阔供应链' },
  { id: '3', templateType: 2, bankName: '建设银行', realname: '陈思远' },
  { id: '4', templateType: 2, bankName: '工商银行', realname: '' },
]);

export const adminBankArea = newArea().get('/quenta/qntAdminBank/list', (c) => ok(pageOf(adminBanks(c.var.data), c.var.params)));
