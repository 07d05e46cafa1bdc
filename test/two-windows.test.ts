/** Two people edit one record: what the one saves while the other has it open stays, unless the other changes the same. */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { loadDepartFeature, saveDepartFeature, toFeatureForm } from '@/api/depart-feature';
import { listDeparts } from '@/api/departments';
import { listForwardingProducts } from '@/api/forwarding';
import { listForwardingAddresses } from '@/api/forwarding-address';
import { getGoodsLibraryDetail } from '@/api/goods-library';
import { listProjects } from '@/api/project';
import { listUpperConfigs } from '@/api/upper-config';
import { listEmployees } from '@/pages/mine/employeeList/employees';
import { getSysUser, listSysUsers } from '@/pages/mine/sysUserList/calls';
import { loadCustomer, saveCustomerUser, toUserForm } from '@/pages/mine/userForm/record';
import { recordsOf } from '@/utils/records';
import { apiGet, apiPost, apiPut, type ListReply, type ResponseEnvelope } from '@/utils/request';
import { nextRequest, openApp, requests } from './app';

const card = (name: string) => page.getByRole('article', { name, exact: true });
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByRole('textbox', { name, exact: true });

/**
 * One form, as the tests below play it. The keys of others must differ from own, since the first
 * test looks for both in the same saved body.
 */
interface StoredForm {
  readonly address: string;
  /** Opens the form, where the address doesn't. */
  readonly open?: () => Promise<unknown>;
  /** What the colleague saves meanwhile. */
  readonly others: Record<string, unknown>;
  /**
   * The reply must report success, or the test stops before the user saves.
   */
  readonly saveOthers: (others: Record<string, unknown>) => Promise<ResponseEnvelope>;
  /** The text that the user types, and the field to which it goes. */
  readonly label: string;
  /**
   * The key under which the typed text arrives in the saved body.
   */
  readonly own: string;
  /**
   * Where it is left out, the tests type "新的文字"; the customer's account and the bank card's phone
   * get digits instead.
   */
  readonly text?: string;
  /** Where the form is saved. */
  readonly path: string;
}

/**
 * Gives a function, so that the card is looked for only after the page has been opened.
 */
const editOn = (name: string) => async () => {
  await card(name).getByRole('button', { name: '编辑', exact: true }).click();
};
/**
 * With no records this gives undefined in spite of its type, and put would then send the other
 * values alone.
 */
const first = async <Item>(reply: Promise<ListReply<Item>>): Promise<Item> => recordsOf((await reply).result)[0]!;
/** Saves a record whole, with a few other values. */
const put = (path: string, load: () => Promise<object | undefined>) => async (others: object) => apiPut(path, { ...(await load()), ...others });

/**
 * Shared by a form's saveOthers and its path, so that both people save to the same endpoint.
 */
const paths = {
  project: '/quenta/qntProject/edit',
  channel: '/quenta/qntUpperConfig/edit',
  address: '/quenta/qntForwardingAddress/edit',
  employee: '/quenta/qntEmployee/edit',
  sysUser: '/sys/user/edit',
  depart: '/sys/sysDepart/edit',
  goods: '/quenta/qntGoodsLibrary/edit',
  bankCard: '/quenta/qntUserBankInfo/edit',
  forwarding: '/quenta/shouhuoProduct/edit',
};

/**
 * The keys become the names of the tests, and the last test takes its form by the key
 * "department".
 */
const forms: Record<string, StoredForm> = {
  product: {
    address: '/pages/product/form?id=10482',
    others: { discount: 0.77 },
    // The discount goes out as the string "0.77" to an endpoint of its own, yet the user's later
    // save must carry the number 0.77, because toMatchObject doesn't convert.
    saveOthers: ({ discount }) =>
      apiPost('/quenta/qntProduct/saveDiscountSetting', { productId: 10_482, discount: String(discount), hasUpdateDiscount: 0, roleDiscounts: [], userDiscounts: [] }),
    label: '产品名',
    own: 'name',
    path: '/quenta/qntProduct/edit',
  },
  project: {
    address: '/pages/mine/projectList',
    open: editOn('京东自营'),
    others: { decription: '每日 20 点前核对' },
    saveOthers: put(paths.project, () => first(listProjects({ name: '京东自营' }))),
    label: '项目名',
    own: 'name',
    path: paths.project,
  },
  'upstream channel': {
    address: '/pages/mine/upperConfigList',
    open: editOn('华南总仓'),
    others: { upperHome: 'https://new.channel.example' },
    saveOthers: put(paths.channel, () => first(listUpperConfigs({ upperName: '华南总仓' }))),
    label: '渠道名',
    own: 'upperName',
    path: paths.channel,
  },
  'forwarding address': {
    address: '/pages/mine/forwardingList',
    open: editOn('晨曦数码'),
    others: { bossPhone: '13900001111', clientVisible: 0 },
    saveOthers: put(paths.address, () => first(listForwardingAddresses({ bossName: '晨曦数码' }))),
    label: '详细地址',
    own: 'detailAddress',
    path: paths.address,
  },
  employee: {
    address: '/pages/mine/employeeList',
    open: editOn('孙若曦'),
    others: { status: 2, roleIds: '' },
    // Not through put, because this endpoint is called with POST.
    saveOthers: async (others) => apiPost(paths.employee, { ...(await first(listEmployees({ deleted: false, realname: '孙若曦' }))), ...others }),
    label: '姓名',
    own: 'realname',
    path: paths.employee,
  },
  'back-office user': {
    address: '/pages/mine/sysUserList',
    async open() {
      await page.getByRole('searchbox').fill('clerk');
      await button('查询').click();
      await editOn('陈思远')();
    },
    others: { selectedroles: '1760000000000003006', email: 'siyuan@velquo.example' },
    saveOthers: put(paths.sysUser, async () => (await getSysUser(await first(listSysUsers({ realname: '陈思远' })))).result),
    label: '用户姓名',
    own: 'realname',
    path: paths.sysUser,
  },
  department: {
    address: '/pages/mine/departList',
    open: editOn('维阔华东运营部'),
    others: { mobile: '13900002222', expireTime: '2031-01-01 00:00:00' },
    saveOthers: put(paths.depart, () => first(listDeparts({ departName: '维阔华东运营部' }))),
    label: '备注',
    own: 'memo',
    path: paths.depart,
  },
  'department settings': {
    address: '/pages/mine/departFeature',
    others: { hasMultipleImg: 1 },
    saveOthers: async (others) => saveDepartFeature({ ...toFeatureForm((await loadDepartFeature()).result!), ...others }),
    label: '打款备注前缀',
    own: 'payExcelNotePrefix',
    path: '/quenta/qntDepartFeature/edit',
  },
  customer: {
    address: '/pages/mine/userForm?id=2',
    others: { alipayName: '王敏', alipayAccount: 'wangmin@pay.example' },
    // The customer is loaded once and used twice: as the base of the colleague's form and as the
    // record handed over beside it.
    async saveOthers(others) {
      const user = (await loadCustomer('2')).result!;
      return saveCustomerUser({ ...toUserForm(user), ...others }, user, { hasUpdateOrder: 0, hasTransferBelongEmployeeOrders: 0 });
    },
    label: '账号',
    own: 'account',
    text: '13811112222',
    path: '/quenta/qntUser/edit',
  },
  'bank card': {
    address: '/pages/mine/userList',
    // The request for the cards must be on record before saveOthers runs, which takes the userId
    // from the first one.
    async open() {
      await button('银行卡 1 张').first().click();
      await page.getByRole('dialog').getByRole('button', { name: '编辑', exact: true }).click();
    },
    others: { realName: '王敏', bankCardNumber: '6222000077778888' },
    saveOthers: put(paths.bankCard, async () => first(apiGet('/quenta/qntUserBankInfo/list', { userId: (await requests('/quenta/qntUserBankInfo/list'))[0]!.query.userId }))),
    label: '手机号',
    own: 'phone',
    text: '13811113333',
    path: paths.bankCard,
  },
  goods: {
    address: '/pages/goodsLibrary/edit?id=5221',
    others: { schemeItems: [{ componentGoodsId: 5002, componentGoodsName: '牛奶', componentBarcode: '69', requiredQty: 3, unitPrice: 5, sortNo: 1, enabled: 1 }] },
    saveOthers: put(paths.goods, async () => (await getGoodsLibraryDetail('5221')).result),
    label: '商品名称',
    own: 'goodsName',
    path: paths.goods,
  },
  'forwarding product': {
    address: '/pages/shouhuo/productList',
    // Opens the first product on the page, while saveOthers changes the first one that the server
    // lists. Both must be the same record, so the two orders have to agree.
    open: () => button('编辑档案').first().click(),
    others: { receivePrice: 88 },
    saveOthers: put(paths.forwarding, () => first(listForwardingProducts({ pageNo: 1, pageSize: 1 }))),
    label: '备注',
    own: 'note',
    path: paths.forwarding,
  },
};

// The colleague saves between the opening of the form and the user's save, so the form holds old
// values by then. For the project, the last body must have both the name "新的文字" and the
// colleague's decription "每日 20 点前核对"; a form that sent back what it had loaded would fail on the
// second.
test.each(Object.entries(forms))('%s: what a colleague saves while the form is open stays', async (_, { address, open, others, saveOthers, label, own, text = '新的文字', path }) => {
  await openApp(address, { as: 'owner' });
  await open?.();
  // Makes sure that the field is there before the colleague saves, and that typing the text will
  // change it.
  await expect.element(field(label)).not.toHaveValue(text);
  expect(await saveOthers(others)).toMatchObject({ success: true });
  await field(label).fill(text);
  await button('保存').click();
  // Gives undefined until a request has come, which the poll takes as a reason to try again. The
  // newest body counts, as the colleague may have saved to the same path.
  const saved = async () => (await requests(path)).at(-1)?.body;
  await expect.poll(saved).toMatchObject({ [own]: text });
  expect(await saved()).toMatchObject(others);
});

// The first save is sent but its reply is lost, so the form can't know whether the text was
// stored. Typing the former value again makes the field equal to what was loaded; a form that
// compared only with that would see no change and might leave the field out. The second request
// must therefore carry the former value.
test.each(Object.entries(forms))('%s: who takes a change back after its reply was lost saves the former value', async (_, { address, open, label, own, text = '新的文字', path }) => {
  await openApp(address, { as: 'owner' });
  await open?.();
  await expect.element(field(label)).not.toHaveValue(text);
  const former = (field(label).element() as HTMLInputElement).value;
  // Set up after the form has opened and before the save, so that the first request to this path
  // is the one that loses its reply.
  await nextRequest({ path, abort: 'afterwards' });
  await field(label).fill(text);
  await button('保存').click();
  await expect.poll(() => requests(path)).toHaveLength(1);
  // The failed save must be over and the form still usable before the user types again.
  await expect.element(button('保存')).toBeEnabled();
  await field(label).fill(former);
  await button('保存').click();
  await expect.poll(() => requests(path)).toHaveLength(2);
  const [sent, resent] = (await requests(path)).map(({ body }) => body as Record<string, unknown>);
  expect(sent).toMatchObject({ [own]: text });
  // An empty field may be sent as null, as an empty string or not at all; each becomes an empty
  // string here. A number such as 5 is compared as "5".
  expect(String(resent![own] ?? '')).toBe(former);
});

// Before it saves, the form asks for the department again, and that request fails here. Nothing
// may then go to the edit path, and the typed text must stay in the field. Only the next list
// request is set to fail, so the second try gets through. Both tries are double presses: in the
// first, a second press that asked again could get an answer and save, and in the second it could
// save twice.
test('nothing is saved while it is unknown what stands now; the next try saves once', async () => {
  const { address, open, label, path } = forms.department!;
  await openApp(address, { as: 'owner' });
  await open?.();
  await field(label).fill('新的文字');
  await nextRequest({ path: '/sys/sysDepart/list', status: 500 });
  await button('保存').dblClick();
  await expect.element(page.getByText('请求失败')).toBeVisible();
  expect(await requests(path)).toEqual([]);
  await expect.element(field(label)).toHaveValue('新的文字');
  await button('保存').dblClick();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  expect(await requests(path)).toHaveLength(1);
});
