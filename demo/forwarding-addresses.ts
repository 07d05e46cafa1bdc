/** Where parcels go that are sent on. */
import { newArea, ok } from './area.ts';
import { seeded } from './store.ts';

/**
 * Three fixed addresses, numbered "1" to "3" by their place in the list, with name, phone and
 * address also joined into one text; the single route sends them all.
 */
export const forwardingAddresses = seeded(() =>
  [
    ['维阔转寄一仓', '13800010001', '上海市浦东新区样板路 88 号 3 号库'],
    ['维阔转寄二仓', '13800010002', '浙江省杭州市余杭区联创街 12 号'],
    ['华南集货点', '13800010003', '广东省广州市白云区石井大道 66 号'],
  ].map(([name, phone, address], index) => ({ id: String(index + 1), name, phone, address, fullAddressText: `${name} ${phone} ${address}` })),
);

export const forwardingAddressArea = newArea().get('/quenta/qntForwardingAddress/listAll', (c) => ok(forwardingAddresses(c.var.data)));
