/*
 * Runs the product form's own code against the routes that answer it. A test opens a product the
 * way the form does, changes the draft, lets productBody turn it into a request and then reads the
 * product, its orders or its links back. The helpers follow that path: open loads the parts and
 * puts the draft together, edit sends it, and get, product, skuInfo and rolesOf read the outcome.
 * The tests begin with a fresh phone and the owner signed in, and they mostly compare what was
 * read before a save with what is read after it.
 */
import { beforeEach, expect, test } from 'vitest';
import type { Product, RoleDiscountEntry } from '@/api/product';
import { takeSkuInfo, type SkuInfo } from '@/pages/product/form/quota/skus';
import { createProductFormDefaults, toProductForm, type ProductForm } from '@/pages/product/form/record';
import { productBody } from '@/pages/product/form/save/body';
import type { ProductDraft } from '@/pages/product/form/save/draft';
import type { OrderSyncKey } from '@/pages/product/form/save/order-sync';
import { saveBuyLinks } from '@/pages/product/form/basic/buy-links';
import { apiGet, apiPost, apiPut, type PageResult } from '@/utils/request';
import { freshPhone, signIn } from '../../test/app';

const root = '/quenta/qntProduct';
/** Of the first product, an own one; the second comes from an upstream. */
const [own, fromUpstream] = ['10482', '10483'];

// The edits below succeed only if this user holds the rights that the routes ask for, those for
// upstream fields, companies and SKUs included.
beforeEach(async () => {
  freshPhone();
  await signIn('owner');
});

/**
 * Takes it for granted that there is a result, so it is no use for calls that may be refused.
 */
const get = async <Result>(path: string, query: object) => (await apiGet<Result>(path, query)).result!;
const product = (id: string) => get<Product>(`${root}/findById`, { id });
const rolesOf = async (id: string) =>
  (await apiPost<RoleDiscountEntry[]>(`/quenta/qntProductRoleRefundConfig/queryRoleDiscounts?productId=${id}`)).result!;
const skuInfo = (productId: string) => get<SkuInfo>('/quenta/qntProductSku/getSkuInfo', { productId });

/** A product as the form has it once all has loaded. */
async function open(id: string, change: Partial<ProductForm> = {}): Promise<ProductDraft> {
  const form = toProductForm(await product(id));
  takeSkuInfo(form, await skuInfo(id));
  // Asked without get, because the server refuses when a product has neither text; the form then
  // keeps what it has.
  const texts = await apiGet<Partial<ProductForm>>('/quenta/qntProductMediumtext/queryById', { id });
  Object.assign(form, texts.result);
  // A copy, made before the change is laid over the form. Without it, before and form would be one
  // object and both show the new values.
  const before = { form: { ...form } };
  return { form: Object.assign(form, change), roleDiscounts: await rolesOf(id), companiesLoaded: true, before };
}
/**
 * With no syncs named, open orders are to stay as they are.
 */
const edit = (draft: ProductDraft, syncs: OrderSyncKey[] = []) => apiPut(`${root}/edit`, productBody(draft, syncs));

/** Without what is empty in one way or another. */
const filled = (record: unknown): unknown =>
  JSON.parse(JSON.stringify(record, (_, value: unknown) => (value === null || value === '' ? undefined : value)));

test('saving products as they are changes nothing', async () => {
  const { records } = await get<PageResult<Product>>(`${root}/list`, { pageNo: 1, pageSize: 22 });
  const ids = records.map((record) => String(record.id));
  // Reads the product, its SKUs and its role discounts, since one save can touch all three. Empty
  // values are dropped, so null and an empty text count as the same.
  const all = () => Promise.all(ids.map(async (id) => filled([await product(id), await skuInfo(id), await rolesOf(id)])));
  const before = await all();
  const replies = await Promise.all(ids.map(async (id) => edit(await open(id))));
  // Comparing the failed replies with an empty list shows their messages when the test fails.
  expect(replies.filter(({ success }) => !success)).toEqual([]);
  expect(await all()).toEqual(before);
});

test('a new product shows everywhere with all that it was given', async () => {
  const form = {
    ...createProductFormDefaults(),
    name: '龙井 250g',
    projectId: '2',
    refundCalWay: '9',
    companies: [{ companyId: '301', commissionPercent: '100', commissionPayType: 2 as const }],
    skuList: [{ skuName: '礼盒', limitCount: '20' }],
    buyUrl: '[{"name":"京东","url":"https://mall.example/9"}]',
    planHtml: '<b>先拍</b>',
    startTime: '2026-01-01 00:00:00',
  };
  // An empty id gives the roles without a product's values. Only 代理 gets a discount here, typed as
  // text.
  const roleDiscounts = (await rolesOf('')).map((role) => ({ ...role, discount: role.roleName === '代理' ? '12.5' : role.discount! }));
  expect(await apiPost(`${root}/add`, productBody({ form, roleDiscounts, companiesLoaded: true }))).toMatchObject({ success: true });
  const { records } = await get<PageResult<Product>>(`${root}/list`, { name: '龙井' });
  // The values come back in other shapes: project 2 as its dictionary text, the role's '12.5' as
  // the number in agentDiscount, and the share as companyIds.
  expect(records).toMatchObject([
    { projectId_dictText: '天猫超市', leftLimitMoney: 100_000, agentDiscount: 12.5, companyIds: '301', startTime: '2026-01-01 00:00:00' },
  ]);
  const id = String(records[0]!.id);
  // The typed '20' is stored as a number, and nothing has been used of a new SKU, so 20 are left.
  expect((await open(id)).form).toMatchObject({ planHtml: '<b>先拍</b>', skuList: [{ skuName: '礼盒', limitCount: 20, leftLimitCount: 20 }] });
  const links = () => get<PageResult<object>>('/quenta/qntProductBuyLink/list', { productId: id, pageNo: 1, pageSize: 999 });
  expect((await links()).records).toMatchObject([{ linkName: '京东', buyLink: 'https://mall.example/9' }]);
  expect(await saveBuyLinks(id, [{ name: '天猫', url: '' }])).toBeUndefined();
  // Saving replaces the links: the one that came with buyUrl is gone.
  expect((await links()).records).toMatchObject([{ linkName: '天猫' }]);
});

test('an emptied field is empty, a list that stays away is as it was', async () => {
  // Roles and companies count as not loaded here, so the request leaves them out, while salePrice
  // and planHtml are emptied on purpose.
  const draft = { ...(await open(own, { salePrice: '', planHtml: '', name: '换名' })), roleDiscounts: undefined, companiesLoaded: false };
  const before = await product(own);
  await edit(draft);
  expect(await product(own)).toMatchObject({ name: '换名', salePrice: null, companyIds: before.companyIds, agentDiscount: before.agentDiscount });
  expect((await open(own)).form.planHtml).toBe('');
});

test('open orders take over what their customers get now, and the way that belongs to it, only when told to', async () => {
  const { records: customers } = await get<PageResult<{ id: string; roleId: string }>>('/quenta/qntUser/list', { pageNo: 1, pageSize: 999 });
  const roleOf = (userId: unknown) => customers.find(({ id }) => id === userId)!.roleId;
  const openOrders = async () => {
    const reply = await apiPost<PageResult<Record<string, unknown>>>('/quenta/qntOrder/list', { productIds: own, pageSize: 999 });
    // An order status below 9 counts as open here.
    return reply.result!.records.filter(({ orderStatus }) => Number(orderStatus) < 9);
  };
  const before = await openOrders();
  const draft = await open(own, { refundCalWay: '2', discount: '100' });
  // The other roles are emptied, so their customers fall back to the product's discount of 100.
  for (const role of draft.roleDiscounts!) role.discount = role.roleName === '代理' ? 90 : '';
  await edit(draft);
  // The first save names no sync: the product changes, its open orders do not.
  expect(await openOrders()).toMatchObject(before.map(({ id, discount, refundMoney }) => ({ id, discount, refundMoney })));
  await edit(draft, ['hasUpdateDiscount']);
  // The refund is the price less the discount for each piece: a price of 500 for 2 pieces at 90
  // leaves 320. Role 2 is 代理. closeTo allows for rounding in floating point.
  const expected = before.map(({ id, userId, price, mcount }) => {
    const discount = roleOf(userId) === '2' ? 90 : 100;
    return { id, refundCalWay: 2, discount, refundMoney: expect.closeTo(Number(price) - discount * Number(mcount), 2) as number };
  });
  // Makes sure that both kinds of customers have open orders; otherwise the comparison below would
  // prove less than it seems to.
  expect(new Set(expected.map(({ discount }) => discount))).toEqual(new Set([90, 100]));
  expect(await openOrders()).toMatchObject(expected);
});

test('a customer\'s own discount is no price: it goes with the way for which it was given', async () => {
  // Entries without a discount of their own are left out.
  const discounts = async () => (await get<PageResult<{ discount: unknown }>>('/quenta/userProductLimitConfig/list', { productId: own })).records.filter(({ discount }) => discount !== null);
  await edit(await open(own, { refundCalWay: '6' }));
  expect(await discounts()).toHaveLength(1);
  // Going from way 6 to way 2 is what drops the discount; the save before kept it.
  await edit(await open(own, { refundCalWay: '2' }));
  expect(await discounts()).toEqual([]);
});

// Each row spoils a finished request, after productBody has done its conversions, and names a text
// that the refusal must contain.
test.each<[string, (body: Record<string, unknown>) => object, string]>([
  ['a flag in another encoding', (body) => ({ ...body, hasOver: 1 }), 'hasOver'],
  ['a number as a text', (body) => ({ ...body, salePrice: '5' }), 'salePrice'],
  ['what is only shown', (body) => ({ ...body, upperReportPassword: 'x' }), 'upperReportPassword'],
  ['shares that miss something', (body) => ({ ...body, companies: [{ companyId: '301', commissionPercent: 60, commissionPayType: 1 }] }), '60%'],
  ['a twin', (body) => ({ ...body, skuList: [0, 1].map((sortOrder) => ({ skuName: '红', limitCount: 0, sortOrder })) }), '规格名称不能重复'],
])('refuses %s', async (_, spoil, named) => {
  const before = await product(own);
  // The new name is a valid change, so a request that was refused but partly saved would show in
  // the last comparison.
  const reply = await apiPut(`${root}/edit`, spoil(productBody(await open(own, { name: '换名' }))));
  expect(reply).toMatchObject({ success: false, message: expect.stringContaining(named) as string });
  expect(await product(own)).toEqual(before);
});

test('the form learns why customers cannot report, and the new upstream quota', async () => {
  const reason = async () => (await apiPost<{ reason: string }>(`${root}/getBuyCheckView?id=${fromUpstream}`)).result!.reason;
  expect(await reason()).toBe('');
  await edit(await open(fromUpstream, { hasShelf: false }));
  expect(await reason()).toBe('产品已下架');
  // Read after the edit and before the refresh, which stores the lower quota.
  const { upperQuota } = await product(fromUpstream);
  const refreshed = (await apiPost<Product>(`${root}/refreshUpperQuota?id=${fromUpstream}`)).result!;
  expect(refreshed.upperQuota).toBeLessThan(Number(upperQuota));
});
