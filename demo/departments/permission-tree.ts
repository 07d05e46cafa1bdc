/** The back office's menus and buttons as a tree: what the app asks for under its menus, and what only the web knows. */
import { actions, columns, features, menus, prohibitions } from '../accounts/rights.ts';
import { rightName } from './right-names.ts';

/**
 * Builds the permission tree once, while the module loads, and enters each node's right in
 * rightsById on the way. The app's menus come first, with whatever below returns for their path;
 * three branches written out by hand and the web's modules follow. Scope codes get their titles
 * from rightName. notGivenAtFirst walks the finished tree and looks its keys up in the map, so it
 * has to stand after permissionTree.
 */
interface PermissionNode {
  key: string;
  title: string;
  children?: PermissionNode[];
}

/** Each permission's right, by its id; a menu's is its path, and what nobody asks for stands for itself. */
export const rightsById = new Map<string, string>();

function node(title: string, right?: string, children: PermissionNode[] = []): PermissionNode {
  // The map's size is the counter: the first key ends in 100001, and children, being built as
  // arguments, get lower keys than their parent. Numbers this large are beyond what a Number holds
  // exactly, so without BigInt neighbouring keys would merge. A node added to the tables shifts
  // the keys of those built after it.
  const key = String(1_760_000_000_000_100_000n + BigInt(rightsById.size + 1));
  rightsById.set(key, right ?? `node:${key}`);
  // Spreading false adds nothing, so a leaf has no children field rather than an empty list.
  return { key, title, ...(children.length > 0 && { children }) };
}

const scopes: Record<string, string> = { ...actions, ...columns, ...features };
/**
 * Several scopes may share one titled parent, in the order given. A scope name missing from the
 * three tables throws while the tree is being built.
 */
const group = (title: string, ...names: string[]): PermissionNode[] => [
  node(
    title,
    undefined,
    names.flatMap((scope) => scopes[scope]!.trim().split(/\s+/).map((name) => `${scope}:${name}`)).map((code) => node(rightName(code), code)),
  ),
];

/** What stands below the app's menus, by their path. */
const below: Record<string, () => PermissionNode[]> = {
  '/dashboard/analysis': () => group('按钮', 'home'),
  '/quenta/product': () => [...group('按钮', 'product'), ...group('字段', 'productcolumn'), ...group('上级产品字段', 'upperproductcolumn')],
  '/quenta/goods-library': () => [...group('按钮', 'goodsLibrary'), ...group('字段', 'goodsLibraryColumn')],
  '/quenta/order': () => [
    ...group('按钮', 'order'),
    ...group('字段', 'ordercolumn'),
    node('限制', undefined, prohibitions.map((code) => node(rightName(code), code))),
  ],
  '/tarsel/warehouse-barcodes': () => [
    ...group('按钮', 'warehouseBarcode', 'warehouseBarcode:batchMatch', 'warehouseBarcode:import', 'warehouseNode'),
    ...group('扫码揽件', 'quenta:trafficCollect'),
    ...group('字段', 'warehouseBarcodeColumn'),
  ],
  '/tarsel/warehouse-entry-detail': () => group('字段', 'warehouseBarcodeItemColumn'),
  '/tarsel/logistics-claim': () => group('按钮', 'quenta:trafficClaim'),
  '/tarsel/claim-settle-bill': () => group('按钮', 'quenta:claimSettle:bill'),
  '/isystem/depart': () => [...group('字段', 'departcolumn'), ...group('个性化设置', 'feature')],
  '/quenta/employeeManage': () => group('按钮', 'employee'),
};

/** Pages of the web, by module. */
const web: Record<string, string> = {
  系统管理: '菜单管理 角色管理 数据字典 分类字典 系统公告 职务管理 通讯录 租户管理 用户组 编码规则 校验规则 表单权限',
  系统监控: '定时任务 系统日志 在线用户 数据源管理 缓存监控 接口监控 数据库日志 服务监控',
  消息中心: '消息模板 消息管理 短信记录 邮件记录 公众号推送 小程序通知',
  报表中心: '报表设计 大屏设计 报单日报 返款月报 渠道对账 利润分析 用户活跃 库存周转',
  财务管理: '打款批次 银行流水 发票管理 税费设置 台账 费用报销 对公账户 收款登记',
  渠道运营: '渠道产品 推单记录 渠道对账单 口令同步 渠道公告',
  客户运营: '客户标签 邀请记录 群主管理 黑名单 满意度回访 优惠券',
  仓储管理: '仓库设置 库位管理 盘点单 调拨单 出库单 质检记录 耗材管理',
  内容管理: '帮助中心 轮播图 协议管理 素材库 弹窗公告',
  开放平台: '应用管理 回调配置 调用记录 流量限制',
};
/**
 * These get no right of their own, so a page and its seven buttons add eight "node:" entries to
 * the map.
 */
const buttons = ['查看', '新增', '编辑', '删除', '批量删除', '导入', '导出'];

export const permissionTree: readonly PermissionNode[] = [
  ...menus.map(({ path, name }) => node(name, path, below[path]?.())),
  node('用户管理', undefined, [...group('按钮', 'qntuser', 'user'), ...group('字段', 'usercolumn')]),
  node('项目管理', undefined, [...group('按钮', 'project'), ...group('字段', 'projectcolumn')]),
  node('渠道配置', undefined, group('按钮', 'upperConfig')),
  ...Object.entries(web).map(([module, pages]) =>
    node(module, undefined, pages.split(' ').map((page) => node(page, undefined, buttons.map((name) => node(name))))),
  ),
];

/**
 * The node's own key comes first, then those below it. In the web module 系统监控 the first page is
 * skipped and seven remain, so 7 × 8 = 56 rights start out ungiven.
 */
const allBelow = ({ key, children = [] }: PermissionNode): string[] => [key, ...children.flatMap(allBelow)];

/** No department is given these until somebody ticks them. */
export const notGivenAtFirst: ReadonlySet<string> = new Set(
  permissionTree
    .flatMap(({ title, children = [] }) => (title === '系统监控' ? children.slice(1) : []))
    .flatMap(allBelow)
    .map((key) => rightsById.get(key)!),
);
