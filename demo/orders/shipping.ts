/** From where customers send goods on. */
import { newArea, ok, text } from '../area.ts';
import { customers, type Customer } from '../customers/customers.ts';
import { pageOf } from '../list.ts';

/**
 * The city is empty where the province is itself a city, so that the address text does not name it
 * twice. Customer 12 gets the first two places, as 12 % 3 is 0, under the ids 1201 and 1202.
 */
const places = [
  { province: '上海市', city: '', district: '浦东新区', detailAddress: '张江路 100 号' },
  { province: '江苏省', city: '苏州市', district: '工业园区', detailAddress: '星湖街 218 号' },
  { province: '广东省', city: '深圳市', district: '南山区', detailAddress: '科苑路 15 号' },
];

/** Everybody has two. */
export const shippingAddressesOf = ({ id, realname, account }: Customer) =>
  [0, 1].map((place) => ({
    id: `${id}0${place + 1}`,
    receiverName: realname || account,
    phone: account,
    ...places[(Number(id) + place) % places.length]!,
  }));

/**
 * An empty city simply drops out: the first place reads 上海市浦东新区张江路 100 号 after the name and phone.
 */
export const shippingAddressText = (address: ReturnType<typeof shippingAddressesOf>[number]): string => {
  const { receiverName, phone, province, city, district, detailAddress } = address;
  return `${receiverName} ${phone} - ${province}${city}${district}${detailAddress}`;
};

export const shippingArea = newArea().get('/quenta/qntUserShippingAddress/list', (c) => {
  const { userId, pageSize } = c.var.params;
  const customer = customers(c.var.data).find(({ id }) => id === text(userId));
  // An unknown customer gets an empty page, not a refusal.
  return ok(pageOf(customer ? shippingAddressesOf(customer) : [], { pageSize }));
});
