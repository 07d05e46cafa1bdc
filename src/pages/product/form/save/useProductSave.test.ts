/*
 * Drives a save from the opened form to the requests it sends, against the test app's server.
 * `open` signs in, queues faults, and builds the product page and the save inside a tiny page,
 * because both belong to a page's setup. The tests then change the draft, call `saveProduct` and
 * read the recorded bodies, the toast, the section and the handover. Held or lost replies create
 * the moments in which a save could go out twice or carry too little.
 */
import { expect, test, vi } from 'vitest';
import { freshPhone, nextRequest, requests, signIn } from '../../../../../test/app';
import { holdReply } from '../../../../../test/hold';
import { openPhone, settled, tinyPage } from '../../../../../test/phone';
import { currentQuestion, currentToast } from '@/platform/notices';
import { navigateTo, topPage } from '@/platform/pages';
import { takeHandover } from '@/utils/handover';
import { createProductPage, type ProductPage } from '../context';
import type { OrderSync } from './order-sync';
import { useProductSave } from './useProductSave';

const root = '/quenta/qntProduct';
const own = '10482';

/** The form over "/home", without a screen; the user says yes to every order sync. */
async function open(id: string, ...faults: Parameters<typeof nextRequest>[0][]) {
  freshPhone();
  await signIn('owner');
  // Faults must be queued before the form opens, since opening it is what starts the loading they
  // are meant to hit.
  for (const fault of faults) await nextRequest(fault);
  const asked = vi.fn((offered: readonly OrderSync[]) => Promise.resolve(offered.map(({ key }) => key)));
  let page: ProductPage;
  let saving: ReturnType<typeof useProductSave>;
  const form = tinyPage('/form', () => {
    page = createProductPage(id);
    saving = useProductSave(page, asked);
  });
  openPhone([tinyPage('/home'), form]);
  await settled();
  navigateTo('/form');
  // Waits for the product record only. Its parts may still be loading afterwards, which the first
  // test depends on.
  await vi.waitFor(() => expect(page.product.state.value).not.toBe('loading'));
  return { ...page!, ...saving!, asked };
}

const bodies = async (path: string) => (await requests(root + path)).map(({ body }) => body as Record<string, unknown>);

test('a save asks about orders, waits for what still loads, leaves out what did not, and goes back', async () => {
  // Keeps the long texts loading, so that both saves below begin while a part is still on its way.
  const texts = holdReply('/quenta/qntProductMediumtext/queryById');
  const { draft, parts, saveProduct, asked } = await open(own, { path: '/quenta/qntProductCompany/list', status: 500 });
  // The specifications must be there first: a save does not wait for them but is refused.
  await vi.waitFor(() => expect(parts.skus.done.value && parts.roleDiscounts.done.value).toBe(true));
  draft.form.discount = '0.5';
  const saves = [saveProduct(), saveProduct()];
  await texts.release();
  await Promise.all(saves);
  // One call with one offered sync, although `saveProduct` was called twice.
  expect(asked.mock.calls).toMatchObject([[[{ key: 'hasUpdateDiscount' }]]]);
  const [body, ...more] = await bodies('/edit');
  expect(more).toEqual([]);
  expect(body).toMatchObject({ id: own, discount: 0.5, hasUpdateDiscount: '1', planHtml: expect.stringContaining('领券') as string });
  // The company list answered with status 500, so the body leaves it out instead of sending the
  // form's empty rows over the stored ones.
  expect(body).not.toHaveProperty('companies');
  expect(takeHandover('needRefreshProductList')).toBe(own);
  await vi.waitFor(() => expect(topPage.value?.route.path).toBe('/home'));
});

test('nothing is saved over texts that did not load', async () => {
  // An aborted request fails the part, whereas a refusal by the server would count as a product
  // without texts.
  const { parts, section, saveProduct } = await open(own, { path: '/quenta/qntProductMediumtext/queryById', abort: true });
  await vi.waitFor(() => expect(parts.skus.done.value).toBe(true));
  await saveProduct();
  expect(currentToast.value?.text).toBe('报单页内容加载失败，请重试后再保存');
  expect(section.value).toBe('other');
  expect(await bodies('/edit')).toEqual([]);
});

test('a new product starts as its department wants, in the only project, and is added once', async () => {
  const projects = { success: true, result: { records: [{ id: 3, name: '拼多多百亿补贴' }], total: 1 } };
  const { draft, section, saving, saveProduct } = await open('', { path: '/quenta/qntProject/list', body: projects });
  expect(draft.form).toMatchObject({ hasCollectTrafficNo: true, maxReportInterval: '30', projectName: '拼多多百亿补贴' });
  await saveProduct();
  expect([section.value, currentToast.value?.text]).toEqual(['basic', '请输入产品名']);
  draft.form.name = '龙井';
  // Its reply gets lost: a second one is added only if the user wants both.
  await nextRequest({ path: `${root}/add`, abort: 'afterwards' });
  await saveProduct();
  // A new product has no id yet, so what is handed over is empty.
  expect(takeHandover('needRefreshProductList')).toBe('');
  const again = saveProduct();
  await vi.waitFor(() => expect(currentQuestion.value?.content).toContain('产品「龙井」已在列表中'));
  currentQuestion.value!.answer(false);
  await again;
  expect(await bodies('/add')).toMatchObject([{ name: '龙井', projectId: '3', totalLimitMoney: 100_000, companies: [] }]);

  draft.form.name = '碧螺春';
  // The search still goes by 龙井, the name sent last. The empty list makes it find nothing, so this
  // save goes through without a question.
  await nextRequest({ path: `${root}/list`, body: { success: true, result: { records: [] } } });
  await saveProduct();
  expect(await bodies('/add')).toHaveLength(2);
  // Until the page has gone.
  expect(saving.value).toBe(true);
});
