/** Dictionaries: stored values with the texts that people read. */
import { refundWays } from '../src/api/product-rules.ts';
import type { DictItem } from '../src/utils/dict.ts';
import type { Account } from './accounts/account.ts';
import { staff } from './accounts/accounts.ts';
import { newArea, ok, refuse, text } from './area.ts';
import { companies } from './companies.ts';
import { roles } from './customers/roles.ts';
import { projects } from './projects.ts';
import type { DataSet } from './store.ts';

/** Of orders, as far as users can set them. */
const changeableStatuses = {
  1: '待跟单',
  2: '已跟单',
  3: '已丢单',
  4: '已提交',
  6: '返款待审核',
  9: '返款审核通过',
  10: '已返款',
  21: '审核不通过',
};

/** Codes that records carry, by dictionary. */
const fixed: Record<string, Record<string, string>> = {
  query_order_status: { ...changeableStatuses, 13: '售后处理中', 24: '财务审核通过' },
  query_can_update_order_status: changeableStatuses,
  all_order_status: { 0: '待报单', 1: '已报单', 2: '返款待审核', 3: '已返款', 4: '已完结' },
  upper_channel_status: { 1: '待报单', 2: '已报单', 3: '已申请返款', 4: '已返款' },
  channel_status: { Y: '已报上级', N: '未报上级' },
  is_open: { Y: '是', N: '否' },
  yes_no: { 1: '是', 0: '否' },
  shelf_status: { 1: '已上架', 0: '已下架' },
  visible_range: { 1: '所有人可见', 2: '白名单可见', 3: '黑名单不可见' },
  limit_type: { 0: '按金额', 1: '按件数' },
  plat_match_status: { 0: '未匹配', 1: '已匹配', 2: '金额不符' },
  all_plat_match_status: { 0: '未匹配', 1: '已匹配', 2: '金额不符' },
  plat_order_status: { 待发货: '待发货', 已发货: '已发货', 交易成功: '交易成功', 交易关闭: '交易关闭' },
  settle_status: { 0: '未结算', 1: '可结算', 2: '已结算' },
  exception_status: { 0: '无异常', 99: '异常' },
  all_order_source: { 1: '客户报单', 2: '后台录入', 3: '表格导入', 4: '下级同步' },
  parent_refund_status: { 0: '未返款', 1: '已返款', 2: '部分返款' },
  boss_settlement_status: { 0: '未结算', 1: '已结算' },
  combined_traffic_status: { 0: '物流单未报', 1: '未签收', 2: '部分签收', 3: '全部签收', 5: '问题签收' },
  traffic_status: { 0: '暂无轨迹', 1: '已揽收', 2: '运输中', 5: '派送中', 9: '已签收', 14: '已退回' },
  info_collect_status: { 0: '未收集', 1: '部分收集', 2: '已收集' },
  invoice_status: { 0: '无需开票', 1: '待开票', 2: '已开票' },
  has_support_invoice: { 1: '可开票', 0: '不可开票' },
  refund_pay_way: { 1: '银行转账', 2: '支付宝', 3: '微信', 4: '现金' },
  pay_channel: { 1: '银行卡', 2: '支付宝' },
  financial_tag: { 1: '正常打款', 2: '公司垫付', 3: '待核对', 4: '重复报单' },
  query_financial_tag: { 1: '正常打款', 2: '公司垫付', 3: '待核对', 4: '重复报单' },
  all_refund_cal_way: Object.fromEntries(refundWays.map((way) => [way.value, way.label])),
  disMatchUpperDataType: { 1: '金额不一致', 2: '折扣不一致', 3: '返款不一致' },
  discountApproveStatus: { 0: '未核准', 1: '已核准' },
  order_img_ai_audit_status: { 0: '未审核', 1: '通过', 2: '需人工', 3: '失败' },
  order_push_fail_reason_type: {
    116: '付款时间不符',
    117: '订单金额不符',
    118: '扩展字段缺失',
    119: '订单号重复或有误',
    120: '缺少订单图',
    121: '链接名不符',
    128: '缺少尾款图',
    129: '缺少评价图',
    130: '缺少逛逛图',
    201: '缺少完成图',
  },
  project_plat_source: { 1: '淘宝', 2: '京东', 3: '拼多多', 4: '抖音', 5: '品牌官网' },
  all_qnt_user_type: { 1: '散客', 2: '代理', 3: '同行', 4: '团长' },
  user_state: { 1: '启用', 0: '禁用' },
  tax_payer_type: { 1: '一般纳税人', 2: '小规模纳税人', 3: '个人' },
  bank_card_add_status: { 1: '已添加', 0: '未添加' },
  channel_source: { 1: '自然注册', 2: '老客介绍', 3: '社群', 4: '线下门店' },
  sex: { 1: '男', 2: '女' },
  sys_account_type: { 1: '主管理员', 2: '普通账号', 5: '代理', 6: '渠道总' },
  notice_type: { 1: '系统公告', 2: '异常订单', 3: '返款提醒' },
};

/**
 * In the dictionary of express companies a name is both value and text, so a courier renamed here
 * changes the value as well.
 */
export const couriers = ['顺丰速运', '京东物流', '中通快递', '圆通速递', '申通快递', '韵达快递', '极兔速递', '邮政/EMS', '德邦快递'];

/**
 * Returns a function instead of a finished list, so the accounts are read at each lookup and a new
 * or renamed one shows up without a restart. The result maps account ids to real names.
 */
const people = (who: (account: Account) => boolean) => (data: DataSet) =>
  Object.fromEntries(
    staff(data)
      .filter(who)
      .map((account) => [account.id, account.realname]),
  );

/**
 * Lists that follow the data. A code that names a table is a key like any other: what the
 * server would read from the table stands here, and nothing in the code is ever interpreted.
 */
const living: Record<string, (data: DataSet) => Record<string, string>> = {
  qnt_project: (data) => Object.fromEntries(projects(data).map((project) => [project.id, project.name])),
  qnt_role: (data) => Object.fromEntries(roles(data).map((role) => [role.id, role.roleName])),
  all_channel_boss: people((account) => account.accountType === 6),
  all_employee_6: people((account) => account.accountType === 6),
  'sys_user,realname,id,org_code=_sys_org_code_': people((account) => !account.mainAccount),
  'qnt_employee,realname,sys_user_id,sys_org_code=_sys_org_code_ and del_flag = 0': people((account) =>
    Boolean(account.mainAccount),
  ),
  'velquo_invoice_title,company_name,id,sys_org_code=_sys_org_code_': () => companies,
  'velquo_user_invoice,invoice_file_name,id,sys_org_code=_sys_org_code_': () => ({
    401: '岚石贸易 10 月服务费.pdf',
    402: '川合电商 11 月服务费.pdf',
  }),
  'qnt_express_company where status=1 order by sort_no asc,company_name,company_name': () =>
    Object.fromEntries(couriers.map((name) => [name, name])),
};

/**
 * Fixed dictionaries win over living ones of the same code. Undefined means that there is no such
 * dictionary, which callers must tell apart from an empty one. A fixed result is the shared table
 * itself, so it must not be changed.
 */
function textsOf(data: DataSet, code: string): Record<string, string> | undefined {
  // Object.hasOwn keeps codes such as "constructor" from finding what each object inherits.
  if (Object.hasOwn(fixed, code)) return fixed[code];
  return Object.hasOwn(living, code) ? living[code]!(data) : undefined;
}

/**
 * Values come out as strings, and whole-number keys in ascending order whatever the order in the
 * source: shelf_status is written 1, 0 but listed 0, 1. Keys like Y and N keep the order in which
 * they are written.
 */
const itemsOf = (texts: Record<string, string>): DictItem[] =>
  Object.entries(texts).map(([value, label]) => ({ value, text: label }));

/**
 * Checks the value as a whole, without splitting at commas as dictReader does. Status 13 belongs
 * to query_order_status but not to query_can_update_order_status, so it can be searched for and
 * not set. In an unknown dictionary no value exists.
 */
export const hasDictValue = (data: DataSet, code: string, value: unknown): boolean =>
  Object.hasOwn(textsOf(data, code) ?? {}, text(value));

/**
 * What people read for a value, or for several joined by commas; an unknown one stands for itself.
 * For thousands of records: each dictionary is made once.
 */
export function dictReader(data: DataSet): (code: string, value: unknown) => string {
  // Lives as long as the reader. A reader kept across changes to the data would go on giving the
  // old texts of the codes it has already met, so make a new one for each piece of work.
  const known = new Map<string, Record<string, string>>();
  return (code, value) => {
    let texts = known.get(code);
    // An unknown code is remembered as an empty dictionary, so it isn't looked up again and its
    // values stand for themselves.
    if (!texts) known.set(code, (texts = textsOf(data, code) ?? {}));
    const whole = text(value);
    // The whole value is tried first, so a key that itself contains a comma is still found.
    // Otherwise the parts are read one by one: with all_qnt_user_type "1,4" gives "散客,团长", and
    // "1,9" gives "散客,9".
    return texts[whole] ?? whole.split(',').map((one) => texts[one] ?? one).join(',');
  };
}

/**
 * For a single value. The reader is thrown away afterwards, so in a loop a living dictionary would
 * be rebuilt on each call; use one dictReader there.
 */
export const dictText = (data: DataSet, code: string, value: unknown): string => dictReader(data)(code, value);

/**
 * Records as the server sends them: each coded field with its text beside it, in a field of the
 * same name with the suffix "_dictText".
 *
 *   withTexts(data, order, { orderStatus: 'query_order_status' })
 */
export function withTexts<Item extends object>(
  data: DataSet,
  item: Item,
  codes: Partial<Record<keyof Item & string, string>>,
): Item {
  // With the order status 2 this yields the pair orderStatus_dictText and 已跟单. Each field gets its
  // own reader, which matters for long lists with living dictionaries.
  const texts = Object.entries(codes).map(([field, code]) => [
    `${field}_dictText`,
    dictText(data, code as string, item[field as keyof Item]),
  ]);
  // A copy: the stored record stays without texts. They are spread last, so a fresh text replaces
  // one that the item already carried.
  return { ...item, ...Object.fromEntries(texts) };
}

/**
 * An unknown code gives an empty list here, while the route below refuses it.
 */
export const dictItems = (data: DataSet, code: string): DictItem[] => itemsOf(textsOf(data, code) ?? {});

/** A "%" in a code arrives encoded twice; the router has undone the first. */
function decoded(code: string): string {
  try {
    // Throws on a "%" that starts no valid sequence. Such a code was not encoded a second time, so
    // it is then used as it came.
    return decodeURIComponent(code);
  } catch {
    return code;
  }
}

export const dictionaryArea = newArea()
  .get('/sys/dict/getDictItems/:code{.+}', (c) => {
    // Trimmed after decoding, since encoded spaces at the ends appear only then. The pattern in
    // the route lets a code contain slashes.
    const texts = textsOf(c.var.data, decoded(c.req.param('code')).trim());
    // A dictionary without entries is still an object and is answered with an empty list; only a
    // missing one is refused. The route for all items sends just the fixed ones, so living ones
    // must be asked for by code.
    return texts ? ok(itemsOf(texts)) : refuse('字典不存在');
  })
  .get('/sys/dict/queryAllDictItems', () =>
    ok(Object.fromEntries(Object.entries(fixed).map(([code, texts]) => [code, itemsOf(texts)]))),
  );
