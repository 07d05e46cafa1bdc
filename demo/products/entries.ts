/** What products have lists of: buy and coupon links, delivery addresses. */
import { listFrom } from '../../src/utils/records.ts';
import { idList, needs, newArea, noRight, ok, refuse, text, type Params } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { id, idsArray, maybe, oneOf, string, takes, type Form } from '../forms.ts';
import { pageOf } from '../list.ts';
import { newId, seeded, type DataSet } from '../store.ts';
import { writeDown } from './log.ts';
import { findProduct, noProduct, firstProducts, type StoredProduct } from './products.ts';

/**
 * The routes find an entry by id and reach its product for the change log by productId, so both
 * kinds need these two. Addresses have no linkType.
 */
interface Entry {
  id: string;
  productId: number;
  /** 1 buy link, 2 coupon link. */
  linkType?: number;
}

interface BuyLink extends Entry {
  linkName: string;
  buyLink: string;
}

interface DeliveryAddress extends Entry {
  address: string;
  /** The customer who was given it. */
  userId: string;
  hasUsed_dictText: string;
}

/**
 * How many links a product starts with follows from its id: 10482 divides by 3 and by 6 but not by
 * 4, so it gets two buy links and no coupon link, while 10488 gets all three.
 */
const buyLinks = seeded((data): BuyLink[] => {
  const link = (productId: number, linkType: number, linkName: string, buyLink: string): BuyLink => {
    return { id: newId(), productId, linkType, linkName, buyLink };
  };
  return firstProducts(data).flatMap(({ id, name }) => [
    ...(id % 3 ? [] : [link(id, 1, '官方旗舰店', `https://mall.example/item/${id}.html`)]),
    ...(id % 6 ? [] : [link(id, 1, '品牌专营店', `8￥ k${id}vQ7x ￥ ${name}，复制后打开购物应用`)]),
    ...(id % 4 ? [] : [link(id, 2, '满 199 减 20', `https://coupon.example/${id}`)]),
  ]);
});

/**
 * Six addresses for a product whose hasShuahuo is 1. The first two are taken, by users 1 and 2;
 * the other four have an empty userId, and hasUsed_dictText has to agree with that.
 */
const addresses = seeded((data): DeliveryAddress[] =>
  firstProducts(data)
    .filter((product) => product.hasShuahuo === 1)
    .flatMap((product) =>
      Array.from({ length: 6 }, (_, index) => ({
        id: newId(),
        productId: product.id,
        address: `上海市浦东新区样板路 ${88 + index * 2} 号 ${index + 1} 栋 ${300 + index * 7} 室 收货人${product.id % 100}${index} 1380000${String(product.id % 100).padStart(2, '0')}${10 + index}`,
        userId: index < 2 ? String(index + 1) : '',
        hasUsed_dictText: index < 2 ? '已使用' : '未使用',
      })),
    ),
);

interface EntryKind<Kept extends Entry> {
  readonly path: string;
  readonly name: string;
  /**
   * Must hand out the kept array itself, since the routes push to it and splice it.
   */
  readonly all: (data: DataSet) => Kept[];
  readonly form: Record<string, Form>;
  /**
   * Asked about stored entries and about raw requests alike, hence the loose type.
   */
  readonly right: (entry: { linkType?: unknown }) => string;
  /** What a form changes; the rest of it is the server's. */
  readonly take: (form: Params) => Partial<Kept>;
  /**
   * Values for the kind's own fields that take leaves out, such as the userId of an address.
   */
  readonly fresh: Omit<Kept, keyof Entry>;
  readonly title: (entry: Kept) => string;
  /** What a list shows that says nothing about it. */
  readonly listed?: Params;
}

/**
 * Builds the list, add, edit and delete routes of one kind. The three that change something check
 * existence and rights first, so a refused request leaves the entries and the log untouched.
 */
function entryArea<Kept extends Entry>({ path, name, all, form, right, take, fresh, title, listed }: EntryKind<Kept>) {
  const find = (data: DataSet, id: unknown) => all(data).find((entry) => entry.id === text(id));
  const gone = () => refuse(`${name}不存在`);
  // An added entry has null for before, a deleted one null for after. If the product cannot be
  // found, nothing is logged.
  const note = (asker: Asker, entry: Kept, before: string | null, after: string | null) => {
    const product = findProduct(asker.data, entry.productId);
    if (product) writeDown(asker, product, 'UPDATE', name, { [name]: { field_label: name, before, after } });
  };

  return newArea()
    .get(`${path}/list`, takes({ productId: id }), (c) => ok(pageOf(all(c.var.data), { ...listed, ...c.var.params })))
    .post(`${path}/add`, takes({ productId: id, ...form }), (c) => {
      const { params, data, user } = c.var;
      // There is no entry yet, so the request's own linkType decides which right is needed.
      if (!user.permissions.has(right(params))) return noRight();
      const product = findProduct(data, params.productId);
      if (!product) return noProduct();
      // Later spreads win: the form overrides the fresh values, and id and productId come last so
      // that no form value replaces them.
      const entry = { ...fresh, ...take(params), id: newId(), productId: product.id } as Kept;
      all(data).push(entry);
      note(c.var, entry, null, title(entry));
      return ok(null, '添加成功');
    })
    .put(`${path}/edit`, takes({ id, ...form }), (c) => {
      const { params, data, user } = c.var;
      const entry = find(data, params.id);
      if (!entry) return gone();
      // Both the entry as it is and the entry as wanted are judged: turning a buy link (1) into a
      // coupon link (2) takes both rights.
      if (![entry, params].every((one) => user.permissions.has(right(one)))) return noRight();
      // Has to be read first, as Object.assign changes the stored entry in place.
      const before = title(entry);
      Object.assign(entry, take(params));
      note(c.var, entry, before, title(entry));
      return ok(null, '保存成功');
    })
    .delete(`${path}/delete`, takes({ id }), (c) => {
      const { params, data, user } = c.var;
      const entry = find(data, params.id);
      if (!entry) return gone();
      if (!user.permissions.has(right(entry))) return noRight();
      all(data).splice(all(data).indexOf(entry), 1);
      note(c.var, entry, title(entry), null);
      return ok(null, '删除成功');
    });
}

const filled: Form = { name: '非空文本', fits: (value) => typeof value === 'string' && value !== '' };
/** Whoever names no type means buy links; coupon links are never touched by mistake. */
const typeOf = (entry: { linkType?: unknown }): number => Number(entry.linkType ?? 1);

/** A new product brings its links along in one text: a JSON list, or one plain address. */
export function addBuyLinks(data: DataSet, { id, buyUrl }: StoredProduct): void {
  // Text that is no list becomes one link without a name; an empty buyUrl adds nothing.
  const links = listFrom<{ name: string; url: string }>(buyUrl) ?? (buyUrl ? [{ name: '', url: buyUrl }] : []);
  buyLinks(data).push(...links.map(({ name, url }) => ({ id: newId(), productId: id, linkType: 1, linkName: name, buyLink: url })));
}

const linkArea = entryArea<BuyLink>({
  path: '/quenta/qntProductBuyLink',
  name: '链接',
  all: buyLinks,
  form: { linkType: maybe(oneOf(1, 2)), linkName: string, buyLink: string },
  right: (entry) => (typeOf(entry) === 2 ? 'product:multiCouponLink' : 'product:multiBuyLink'),
  // A form without a type is stored as 1, the same value by which its right was judged.
  take: (form) => ({ linkType: typeOf(form), linkName: text(form.linkName), buyLink: text(form.buyLink) }),
  fresh: { linkName: '', buyLink: '' },
  title: (link) => `${link.linkName} ${link.buyLink}`,
  listed: { linkType: 1 },
}).post('/quenta/qntProductBuyLink/clearByProductIds', needs('product:multiBuyLink'), takes({ productIds: idsArray }), (c) => {
  const cleared = new Set(idList(c.var.params.productIds));
  // Coupon links stay even for the named products, and so do the links of other products. The set
  // holds texts, so the numeric productId is turned into one.
  const kept = buyLinks(c.var.data).filter((link) => link.linkType === 2 || !cleared.has(String(link.productId)));
  // Swaps the contents of the shared array rather than the array, so that later calls of buyLinks
  // see the change.
  buyLinks(c.var.data).splice(0, Infinity, ...kept);
  return ok(null, '清除成功');
});

const addressArea = entryArea<DeliveryAddress>({
  path: '/quenta/qntProductAddress',
  name: '刷货地址',
  all: addresses,
  form: { address: filled },
  right: () => 'product:configBuyAddress',
  take: (form) => ({ address: String(form.address) }),
  fresh: { address: '', userId: '', hasUsed_dictText: '未使用' },
  title: (entry) => entry.address,
});

export const productEntries = newArea().route('/', linkArea).route('/', addressArea);
