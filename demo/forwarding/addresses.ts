/** Where parcels are sent on to. */
import { idList, needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import { flag, id, idsArray, idsText, string, takes } from '../forms.ts';
import { pageOf } from '../list.ts';
import { orders } from '../orders/orders.ts';
import { moment, seeded, type DataSet } from '../store.ts';

/**
 * Keeps the forwarding addresses of a data set and serves the routes that list, add, edit, delete,
 * show and hide them. Handlers change the array from storedAddresses in place; the joined text and
 * the order counts are worked out on reading and never stored. Orders point to an address by its
 * id, and while one does, the address can be neither edited nor deleted.
 */
interface StoredAddress {
  id: string;
  bossName: string;
  bossPhone: string;
  province: string;
  city: string;
  district: string;
  detailAddress: string;
  clientVisible: number;
  createTime: string;
}

const seeds: readonly (readonly [name: string, province: string, city: string, district: string, detail: string])[] = [
  ['维阔转寄一仓', '上海市', '', '浦东新区', '样板路 88 号 3 号库'],
  ['维阔转寄二仓', '浙江省', '杭州市', '余杭区', '联创街 12 号'],
  ['华南集货点', '广东省', '广州市', '白云区', '石井大道 66 号'],
  ['晨曦数码', '广东省', '深圳市', '福田区', '华强北路 1002 号赛格广场 15 层'],
  ['岚石贸易', '江苏省', '苏州市', '吴中区', '东吴北路 31 号'],
  ['老周母婴', '湖北省', '武汉市', '江汉区', '汉正街 210 号'],
];

/**
 * Makes 26 addresses from six seeds by going round them. Index 6 is the first seed again, and 6 /
 * 6 + 1 names it 维阔转寄一仓2部. Every fifth address, from id 5 on, is hidden from clients.
 */
export const storedAddresses = seeded(() =>
  Array.from({ length: 26 }, (_, index): StoredAddress => {
    const [name, province, city, district, detailAddress] = seeds[index % seeds.length]!;
    return {
      id: String(index + 1),
      bossName: index < seeds.length ? name : `${name}${Math.floor(index / seeds.length) + 1}部`,
      bossPhone: `1380001${String(index + 1).padStart(4, '0')}`,
      province,
      city,
      district,
      detailAddress,
      clientVisible: Number(index % 5 !== 4),
      createTime: moment(-index * 9, '09:20:00'),
    };
  }),
);

const fullText = (address: StoredAddress) => ({
  ...address,
  fullAddressText: `${address.bossName} ${address.bossPhone} ${address.province}${address.city}${address.district}${address.detailAddress}`,
});

/** With their whole text, as other areas read them. */
export const forwardingAddresses = (data: DataSet) => storedAddresses(data).map(fullText);

function toRecords(data: DataSet, list: readonly StoredAddress[]) {
  // Orders per address id, counted in one pass over the orders instead of one per address. Orders
  // without a forwarding address are left out.
  const bound = new Map<string, number>();
  for (const { forwardingAddressId: id } of orders(data)) if (id) bound.set(id, (bound.get(id) ?? 0) + 1);
  // An address without orders gets null as its count, not 0.
  return list.map((address) => ({ ...fullText(address), hasBoundOrders: bound.has(address.id), boundOrderCount: bound.get(address.id) ?? null, hasDelete: 0 }));
}

const isBound = (data: DataSet, ids: readonly string[]): boolean => orders(data).some(({ forwardingAddressId }) => ids.includes(forwardingAddressId));

const names = ['bossName', 'bossPhone', 'province', 'city', 'district', 'detailAddress'] as const;
/**
 * Copies just the named fields, so an edit can't replace id or createTime. All seven keys are
 * always present, so an edit overwrites each of them, sent or not.
 */
const fieldsOf = (params: Params) => ({
  ...(Object.fromEntries(names.map((name) => [name, text(params[name])])) as Record<(typeof names)[number], string>),
  clientVisible: Number(params.clientVisible),
});

const root = '/quenta/qntForwardingAddress';
const right = needs('ordercolumn:forwardingAddressInfo');
const form = { bossName: string, clientVisible: flag };

/**
 * One bound address refuses the whole batch, and nothing has been removed by then. Ids that match
 * no address are passed over.
 */
const remove = (data: DataSet, ids: readonly string[]): Response => {
  if (isBound(data, ids)) return refuse('地址已绑定订单，不允许删除');
  const list = storedAddresses(data);
  // Refills the same array, as handlers share it. The filter runs before splice empties the list,
  // because arguments are evaluated first.
  list.splice(0, Infinity, ...list.filter((address) => !ids.includes(address.id)));
  return ok(null, '删除成功');
};

export const forwardingAddressArea = newArea()
  .get(`${root}/listAll`, (c) => ok(toRecords(c.var.data, storedAddresses(c.var.data))))
  .get(`${root}/list`, (c) => {
    const page = pageOf(storedAddresses(c.var.data), c.var.params, {
      bossName: ({ bossName }, value) => bossName.includes(value),
      bossPhone: ({ bossPhone }, value) => bossPhone.includes(value),
    });
    // Orders are counted after paging, for the records of this page; the filters work on the
    // stored fields.
    return ok({ ...page, records: toRecords(c.var.data, page.records) });
  })
  .post(`${root}/add`, right, takes(form), (c) => {
    const list = storedAddresses(c.var.data);
    // One above the highest id, not the length plus one, which could repeat an id after a
    // deletion. With 26 as the highest the new one is "27", and it goes to the top.
    list.unshift({ id: String(Math.max(...list.map((address) => Number(address.id))) + 1), ...fieldsOf(c.var.params), createTime: moment() });
    return ok(null, '添加成功');
  })
  .put(`${root}/edit`, right, takes({ ...form, id }), (c) => {
    const address = storedAddresses(c.var.data).find((one) => one.id === text(c.var.params.id));
    if (!address) return refuse('地址不存在或已删除');
    if (isBound(c.var.data, [address.id])) return refuse('地址已绑定订单，不允许编辑');
    Object.assign(address, fieldsOf(c.var.params));
    return ok(null, '编辑成功');
  })
  .delete(`${root}/delete`, right, takes({ id }), (c) => remove(c.var.data, [text(c.var.params.id)]))
  .delete(`${root}/deleteBatch`, right, takes({ ids: idsText }), (c) => remove(c.var.data, idList(c.var.params.ids)))
  .post(`${root}/batchUpdateClientVisible`, right, takes({ ids: idsArray, clientVisible: flag }), (c) => {
    const ids = idList(c.var.params.ids);
    // Bound addresses may be shown or hidden too: unlike an edit, this leaves name and place as
    // the orders know them.
    for (const address of storedAddresses(c.var.data)) if (ids.includes(address.id)) address.clientVisible = Number(c.var.params.clientVisible);
    return ok(null, '设置成功');
  });
