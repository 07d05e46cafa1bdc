/** What upstream channels offer, and what is taken over from there. */
import { needs, newArea, ok, refuse, text } from '../area.ts';
import { flag, id, idsArray, string, takes } from '../forms.ts';
import { goods } from '../goods/goods.ts';
import { pageOf } from '../list.ts';
import { moment, type DataSet } from '../store.ts';
import { upperConfigs } from '../upper-configs.ts';
import { catalogue } from './catalogue.ts';
import { writeDown } from './log.ts';
import { addProduct, products } from './products.ts';

/** Each channel has its part of the market; some of it is here already. */
function offerOf(data: DataSet, upperConfigId: string) {
  const channels = upperConfigs(data);
  // An unknown id gives index -1, which finds no channel, and the offer is empty just as for a
  // channel without hasMarnex.
  const index = channels.findIndex((one) => one.id === upperConfigId);
  const channel = channels[index];
  if (!channel?.hasMarnex) return [];
  const known = products(data).filter((product) => String(product.upperConfigId ?? '') === upperConfigId);
  const copies = new Map<string, number[]>();
  // Maps an upstream id to the ids of all products here that were made from it; one that was
  // copied twice has two.
  for (const product of known) copies.set(String(product.upperProductId), [...(copies.get(String(product.upperProductId)) ?? []), product.id]);
  // The channel's place in the list picks its part: index 2 gets catalogue entries 6 to 29. Ids
  // start at 91000 for each channel, so an upstream id names a product only together with its
  // upperConfigId.
  const offered = catalogue.slice(index * 3, index * 3 + 24).map(({ name, price, barcode }, place) => ({ id: 91_000 + place, name, price, barcode }));
  const taken = known.map(({ upperProductId, upperProductName, name, salePrice, barcode }) => ({ id: Number(upperProductId), name: upperProductName ?? name, price: salePrice, barcode: text(barcode) }));
  // Products held here come last and replace an offered one of the same id, at the place the
  // offered one had. Several copies of one upstream product collapse into one entry, with the
  // values of the last.
  const all = new Map([...offered, ...taken].map((product) => [product.id, product]));
  // The discount follows the place in the list, from 0.88 to 0.96 and over again: place 3 gives
  // 0.91, place 9 gives 0.88.
  return [...all.values()].map((product, place) => ({
    ...product,
    upperConfigId,
    upperName: channel.upperName,
    upperOrgCode: `A03A${channel.id.slice(-2).padStart(2, '0')}`,
    discount: Math.round((0.88 + (place % 9) / 100) * 100) / 100,
    createTime: moment(-1 - place, '15:30:00'),
    hasCopyProductIds: copies.get(String(product.id)) ?? [],
    orderFormUrl: `${channel.upperHome}/link/h5/order/upload/${product.id}`,
  }));
}

type Offered = ReturnType<typeof offerOf>[number];

export const upstreamProducts = newArea()
  .get('/quenta/qntProduct/listAct', takes({ upperConfigId: id }), (c) =>
    ok(
      pageOf(offerOf(c.var.data, text(c.var.params.upperConfigId)), c.var.params, {
        productName: ({ name }: Offered, value) => name.includes(value),
        // '1' asks for products that have a copy here, '0' for those that have none.
        hasExtend: ({ hasCopyProductIds }: Offered, value) => String(Number(hasCopyProductIds.length > 0)) === value,
      }),
    ),
  )
  .get('/quenta/qntProduct/searchVisibleUpperProducts', needs('upperConfig:quickBind'), (c) => {
    const { keyword, pageNo, pageSize } = c.var.params;
    const found = upperConfigs(c.var.data)
      .flatMap((channel) => offerOf(c.var.data, channel.id))
      .filter(({ name }) => name.includes(text(keyword)));
    // Sorts the array that filter has just made, so nothing stored is reordered. The lowest
    // discount comes first, across all channels.
    return ok(pageOf(found.sort((a, b) => a.discount - b.discount), { pageNo, pageSize }));
  })
  .post(
    '/quenta/qntProduct/copyUpperProduct',
    needs('upperConfig:edit', 'upperConfig:quickBind', 'product:insert'),
    takes({ upperConfigId: id, productIds: idsArray, projectId: string, productName: string, discount: string, hasShelf: flag }),
    (c) => {
      const { data, params } = c.var;
      // Only the first id is copied. An empty list gives undefined, which matches no product and
      // is refused below.
      const [wanted] = params.productIds as number[];
      // Looked up in the offer again, so that price, barcode and names come from there and not
      // from the request.
      const source = offerOf(data, text(params.upperConfigId)).find((product) => product.id === Number(wanted));
      if (!source) return refuse('渠道产品不存在');
      // An empty discount falls back to that of the channel, while the text '0' counts as given
      // and stays 0.
      const discount = Number(text(params.discount) || source.discount);
      if (Number.isNaN(discount)) return refuse('折扣不是数字');
      const item = goods(data).find(({ barcode }) => barcode === source.barcode);
      // upperConfigId and upperProductId tie the copy to its source: offerOf finds it by them and
      // lists it in hasCopyProductIds from then on. discount is the chosen one, inDiscount the
      // channel's.
      const product = addProduct(data, {
        name: text(params.productName) || source.name,
        projectId: text(params.projectId) || null,
        hasShelf: Number(params.hasShelf),
        discount,
        salePrice: source.price,
        barcode: source.barcode,
        goodsId: item?.id ?? null,
        goodsName: item?.goodsName ?? source.name,
        upperConfigId: source.upperConfigId,
        upperProductId: source.id,
        upperProductName: source.name,
        upperOrgCode: source.upperOrgCode,
        upperReportUrl: source.orderFormUrl,
        inDiscount: source.discount,
      });
      writeDown(c.var, product, 'CREATE', '继承产品');
      return ok(null, '继承成功');
    },
  );
