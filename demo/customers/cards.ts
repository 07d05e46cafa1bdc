/** The bank cards that customers are paid to, kept by whoever may see their numbers. */
import { needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import { id, takes, type Form } from '../forms.ts';
import { pageOf } from '../list.ts';
import { payeeOf, payees, type BankCard } from '../orders/cards.ts';
import { newId, type DataSet } from '../store.ts';
import { activeCustomers } from './customers.ts';

const root = '/quenta/qntUserBankInfo';
const right = needs('usercolumn:bankCardNumber');
/**
 * `text` trims, so a value of nothing but spaces counts as missing.
 */
const filled: Form = { name: '非空文本', fits: (value) => text(value) !== '' };
const form = { userId: id, realName: filled, bankCardNumber: filled };

/**
 * Takes over these seven fields alone, so an edit cannot replace a card's `id`. A field that was
 * not sent becomes empty text: an edit without `phone` clears the phone.
 */
const typed = ({ bankName, bankBranchName, bankLinkNo, bankCardNumber, realName, idCardNo, phone }: Params) => ({
  bankName: text(bankName),
  bankBranchName: text(bankBranchName),
  bankLinkNo: text(bankLinkNo),
  bankCardNumber: text(bankCardNumber),
  realName: text(realName),
  idCardNo: text(idCardNo),
  phone: text(phone),
});

/**
 * Finds the pair of customer id and payee whose cards include this one, or undefined. Cards do not
 * name their owner, so all payees are searched.
 */
const owned = (data: DataSet, cardId: unknown) => [...payees(data)].find(([, { cards }]) => cards.some((card) => card.id === text(cardId)));

export const customerCards = newArea()
  .get(`${root}/list`, right, takes({ userId: id }), (c) => {
    const { userId, pageNo, pageSize } = c.var.params;
    // The owner's id is added to copies; the stored cards stay without it.
    return ok(pageOf(payeeOf(c.var.data, text(userId)).cards.map((card) => ({ ...card, userId })), { pageNo, pageSize }));
  })
  .post(`${root}/add`, right, takes(form), (c) => {
    const { data, params } = c.var;
    const userId = text(params.userId);
    // Deleted customers are turned away here, disabled ones are not.
    if (!activeCustomers(data).some((customer) => customer.id === userId)) return refuse('用户不存在或已删除');
    const payee = payeeOf(data, userId);
    // Compares within this customer's cards only; another customer may have the same number.
    if (payee.cards.some(({ bankCardNumber }) => bankCardNumber === text(params.bankCardNumber))) return refuse('该银行卡已存在');
    const card: BankCard = { ...typed(params), id: newId() };
    // The first one is paid to; among several it stays as it was chosen.
    if (payee.cards.length === 0) payee.chosen = card.id;
    payee.cards.push(card);
    // `owned` searches nothing but this map, so the payee must be in it for later edits and
    // deletions to find the card.
    payees(data).set(userId, payee);
    return ok(null, '添加成功');
  })
  .put(`${root}/edit`, right, takes({ id, ...form }), (c) => {
    const { data, params } = c.var;
    const [owner, payee] = owned(data, params.id) ?? [];
    // Covers an unknown card as well as another customer's: without a match `owner` is undefined,
    // which never equals a text. Past this line both `payee` and the card exist.
    if (owner !== text(params.userId)) return refuse('银行卡不存在');
    Object.assign(payee!.cards.find((card) => card.id === text(params.id))!, typed(params));
    return ok(null, '编辑成功');
  })
  .delete(`${root}/delete`, right, takes({ id }), (c) => {
    const [, payee] = owned(c.var.data, c.var.params.id) ?? [];
    // The request names no customer, so the card alone leads to its payee. Once the last card is
    // gone, the next one added is chosen again.
    if (!payee) return refuse('银行卡不存在');
    // Whoever was paid to it has to be asked which one it is now.
    payee.cards = payee.cards.filter((card) => card.id !== text(c.var.params.id));
    return ok(null, '删除成功');
  });
