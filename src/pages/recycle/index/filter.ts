/** By what deleted records are found. Every column has a right of its own, and without it neither its row nor its value counts. */
import ProductPicker from '@/components/choice/ProductPicker.vue';
import ProjectPicker from '@/components/choice/ProjectPicker.vue';
import { personControl, type CustomerOptions } from '@/components/customer/options';
import type { FilterCard, FilterLayout } from '@/components/filter/FilterDrawer.vue';
import type { FilterField, FilterQuery } from '@/components/filter/useFilter';
import { parsePasted } from '@/utils/pasted';
import { hasPermission } from '@/utils/permissions';
import { recycleTabTexts, type RecycleKind } from './texts';

/**
 * Together with a column name this makes the name of a right: 'order' and 'account' give
 * 'ordercolumn:account'.
 */
const columnPrefix = { order: 'ordercolumn', product: 'productcolumn', user: 'usercolumn' } as const;
export const canSee = (kind: RecycleKind, column: string): boolean => hasPermission(`${columnPrefix[kind]}:${column}`);

/** The server takes these and nothing else. */
const recycleOrderSorts = [
  { label: '删除时间↓', value: 'a.delete_time desc' },
  { label: '删除时间↑', value: 'a.delete_time asc' },
  { label: '报单时间↓', value: 'a.gmt_create desc' },
  { label: '报单时间↑', value: 'a.gmt_create asc' },
] as const;
/**
 * The first entry is both the starting value and the one that shows no chip, so reordering the
 * list changes the default.
 */
const usualSort = recycleOrderSorts[0].value;

/**
 * Options are held as text while the user chooses and sent as a number: '1' becomes { whoDelete: 1
 * }. An option's value must therefore read as a number.
 */
const choice = (key: string, label: string, ...options: readonly (readonly [value: string, text: string])[]): FilterField => ({
  key,
  label,
  kind: 'choice',
  options: options.map(([value, text]) => ({ value, label: text })),
  send: (value) => ({ [key]: Number(value) }),
});

const text = (key: string, label: string, placeholder = `请输入${label}`): FilterField => ({
  key,
  label,
  placeholder,
  // The typed text keeps its spaces in the field and is trimmed on sending, so ' wx_1 ' goes out
  // as 'wx_1'.
  send: (typed) => ({ [key]: typed.trim() }),
});

/**
 * One field covers two values. It is known by its begin key, which is also what the cards below
 * list, for example 'gmtCreate_begin'.
 */
const days = (name: string, label: string, chip = label): FilterField => ({
  key: `${name}_begin`,
  end: `${name}_end`,
  label,
  kind: 'dateRange',
  chip,
  chipText({ [`${name}_begin`]: begin, [`${name}_end`]: end }) {
    // Both ends give '2026-02-01 ~ 2026-03-02', a begin alone gives '2026-03-01 起', an end alone
    // '截至 2026-03-02'. With neither, the result is the falsy end itself, so there is no text.
    if (begin && end) return `${begin} ~ ${end}`;
    return begin ? `${begin} 起` : end && `截至 ${end}`;
  },
});

/** Rights may be withdrawn while a filter is set. */
function guarded(kind: RecycleKind, column: string, field: FilterField): FilterField {
  // A field without a send of its own, such as roleId, sends its value unchanged under its key.
  const send = field.send ?? ((value: string): FilterQuery => ({ [field.key]: value }));
  // canSee is asked inside send, when the query is built, and not once when the field is made.
  // Moved outside, it would go on sending a value whose right has since been withdrawn.
  return { ...field, permission: `${columnPrefix[kind]}:${column}`, send: (value) => (canSee(kind, column) ? send(value) : {}) };
}

/**
 * Functions rather than plain lists, because the user fields need options that the caller creates.
 * The other two kinds ignore the argument.
 */
export const recycleFilterFields: Readonly<Record<RecycleKind, (options: CustomerOptions) => readonly FilterField[]>> = {
  order: () => [
    guarded('order', 'projectId_dictText', {
      key: 'projectIds',
      label: '项目',
      kind: 'own',
      component: ProjectPicker,
      props: { multiple: true },
      models: { projectName: 'projectNames' },
    }),
    guarded('order', 'productId_dictText', {
      key: 'productIds',
      label: '产品',
      kind: 'own',
      component: ProductPicker,
      props: { multiple: true },
      models: { productName: 'productNames' },
    }),
    guarded('order', 'whoDelete_dictText', choice('whoDelete', '删除人', ['1', '用户'], ['2', '后台'])),
    guarded('order', 'account', text('account', '微信号')),
    guarded('order', 'registerWechatNickName', text('registerWechatNickName', '微信昵称')),
    days('gmtCreate', '报单时间'),
    days('deleteTime', '删除时间'),
    {
      key: 'orderBy',
      label: '排序',
      kind: 'choice',
      options: recycleOrderSorts,
      start: usualSort,
      // A chip appears for a sort other than the usual one: 'a.gmt_create asc' shows 报单时间↑, while
      // the default finds nothing and gives undefined.
      chipText: ({ orderBy }) => recycleOrderSorts.find(({ value }) => value === orderBy && value !== usualSort)?.label,
    },
  ],
  // One project is chosen here, where the order filter takes several. Name and ID have no field
  // because the search box covers them.
  product: () => [
    guarded('product', 'projectId_dictText', {
      key: 'projectId',
      label: '项目',
      kind: 'own',
      component: ProjectPicker,
      props: { clearable: true },
      models: { projectName: 'projectName' },
    }),
    days('gmtCreate', '创建时间'),
    days('deleteTime', '删除时间'),
  ],
  // hasGroupOwner spreads a finished choice to add a shorter chip; guarded then wraps that
  // choice's send, so the number conversion is kept.
  user: (options) => [
    guarded('user', 'userType_dictText', { key: 'roleId', label: '用户类型', kind: 'select', options: options.roles }),
    guarded('user', 'employeeName', { key: 'belongEmployeeId', label: '所属员工', ...personControl(options, 'belongEmployeeId') }),
    guarded('user', 'hasGroupOwner_dictText', { ...choice('hasGroupOwner', '是否是群主', ['1', '是'], ['0', '否']), chip: '群主' }),
    days('lastOrderTime', '最后报单时间', '最后报单'),
    guarded('user', 'alipayName', text('alipayName', '支付宝姓名')),
    guarded('user', 'alipayAccount', text('alipayAccount', '支付宝账号')),
    guarded('user', 'remark', text('remark', '备注', '请输入备注关键词')),
  ],
};

/**
 * The strings in fields are keys of the fields above, so renaming a key there means renaming it
 * here too.
 */
const card = (title: string, description: string, ...fields: string[]): FilterCard => ({ title, description, fields });

const cards: Readonly<Record<RecycleKind, readonly FilterCard[]>> = {
  order: [
    card('关联条件', '按下单项目、产品与删除来源过滤', 'projectIds', 'productIds', 'whoDelete'),
    card('时间范围', '报单时间与删除时间可分别设置', 'gmtCreate_begin', 'deleteTime_begin'),
    card('账号信息', '按微信号、微信昵称精确定位订单', 'account', 'registerWechatNickName'),
    card('排序', '默认按删除时间倒序，便于先处理最近删除的数据', 'orderBy'),
  ],
  product: [
    card('关联项目', '产品名与产品 ID 请使用顶部搜索框', 'projectId'),
    card('时间范围', '可分别按创建时间、删除时间过滤', 'gmtCreate_begin', 'deleteTime_begin'),
  ],
  user: [
    card('账号与归属', '账号关键词请使用顶部搜索框', 'roleId', 'belongEmployeeId', 'hasGroupOwner'),
    card('时间与收款资料', '最后报单时间、支付宝信息与备注', 'lastOrderTime_begin', 'alipayName', 'alipayAccount', 'remark'),
  ],
};

/**
 * Title and cards follow the kind, the button texts are shared; for 'order' the title reads 筛选订单.
 */
export const recycleFilterLayout = (kind: RecycleKind): FilterLayout => ({
  title: `筛选${recycleTabTexts[kind].label}`,
  resetText: '重置条件',
  submitText: '确定筛选',
  cards: cards[kind],
});

/** The server takes no more at once. */
const mostNumbers = 2000;

/** What the search box stands for. */
export const recycleKeywordQuery: Readonly<Record<RecycleKind, (keyword: string) => FilterQuery>> = {
  order(keyword): FilterQuery {
    // Numbers past the limit are dropped without a message: of 2500 pasted ones the first 2000 are
    // searched for. Text that holds no number at all gives no condition rather than an empty one.
    const orderNos = parsePasted(keyword).list.slice(0, mostNumbers).join(',');
    return orderNos ? { orderNos } : {};
  },
  product(keyword): FilterQuery {
    // Digits alone are taken for an ID if that column may be seen. Without that right '123' falls
    // through to the name, as '12 寸' does anyway.
    if (/^\d+$/.test(keyword) && canSee('product', 'id')) return { id: keyword };
    // An empty keyword, or a name column that may not be seen, leaves the query without a
    // condition.
    return keyword && canSee('product', 'name') ? { name: keyword } : {};
  },
  // As with names, the keyword is left out of the query when the account column may not be seen.
  user: (keyword): FilterQuery => (keyword && canSee('user', 'account') ? { account: keyword } : {}),
};
