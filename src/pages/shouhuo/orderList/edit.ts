/** An order as it is edited: all that staff may correct. Amounts are texts as typed. */
import { forwardingStatusOf, netAmount, type ForwardingOrder } from '@/api/forwarding';
import { storedImages, toImageList, type ImageEntry } from '@/utils/files/image-list';
import { followSource } from '@/utils/follow-source';
import { currentDateTimeText, isFlagOn } from '@/utils/format';
import { asText } from '@/utils/records';

const texts = [
  'orderNo',
  'activityName',
  'barcode',
  'goodsName',
  'trafficOrderNo',
  'forwardingAddress',
  'reportTime',
  'signTime',
  'returnTime',
  'settleTime',
  'problemReason',
  'remark',
  'settlePayWay',
  'settleNote',
] as const;
const amounts = ['mcount', 'receivePrice', 'outPrice', 'shippingFee', 'outOtherCost', 'deductAmount'] as const;
export const pictures = ['shippingImg', 'signImg', 'problemImg'] as const;

type Texts = Record<(typeof texts)[number] | (typeof amounts)[number], string>;
type PictureField = (typeof pictures)[number];
export interface OrderForm extends Texts, Record<PictureField, ImageEntry[]> {
  id: ForwardingOrder['id'];
  productId: NonNullable<ForwardingOrder['productId']>;
  goodsType: number | '';
  orderStatus: number | string;
  isProblem: boolean;
}

const fields = <Name extends string, Value>(names: readonly Name[], valueOf: (name: Name) => Value) =>
  Object.fromEntries(names.map((name) => [name, valueOf(name)])) as Record<Name, Value>;

/** An order without a type is taken for one of those that the list shows. */
export const toOrderForm = (order: ForwardingOrder, goodsType: string): OrderForm => ({
  id: order.id,
  productId: order.productId ?? '',
  ...fields(texts, (name) => asText(order[name])),
  ...fields(amounts, (name) => asText(order[name]) || (name === 'mcount' ? '1' : '0')),
  ...fields(pictures, (name) => toImageList(order[name])),
  goodsType: Number(order.goodsType) || Number(goodsType) || '',
  orderStatus: Number(order.orderStatus) || 1,
  isProblem: isFlagOn(order.isProblem),
});

export const orderBody = (form: OrderForm): ForwardingOrder => ({
  ...form,
  ...fields(amounts, (name) => Number(form[name]) || 0),
  isProblem: Number(form.isProblem),
  ...fields(pictures, (name) => storedImages(form[name])),
});

export const editSettleAmount = ({ receivePrice, mcount, shippingFee, deductAmount, id }: OrderForm): number =>
  netAmount({ id, receivePrice, mcount, shippingFee, deductAmount });

/** What settling an order writes. */
export const settlement = ['settleTime', 'settlePayWay', 'settleNote'] as const;

/** An order that is no longer settled has none of that; one that becomes so begins as in the dialog that settles it. */
export function followStatus(form: OrderForm, before: unknown): void {
  const [was, is] = [before, form.orderStatus].map((status) => forwardingStatusOf(status)?.label === '已结算');
  const start = { settleTime: currentDateTimeText(), settlePayWay: form.settlePayWay || '1', settleNote: form.settleNote };
  for (const field of settlement) followSource(form, field, was, is, is ? start[field] : '');
}
