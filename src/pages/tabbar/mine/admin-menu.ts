/** The tools of the account centre, in the order in which they show. */
import { hasPermission, isTabVisible } from '@/utils/permissions';

/**
 * One entry as the page shows it. The table below is written in shorter rows, which group turns
 * into these.
 */
export interface AdminMenuItem {
  readonly title: string;
  readonly desc: string;
  /**
   * Complete, with the "/pages/" that group puts in front: 'mine/scanMode' becomes
   * '/pages/mine/scanMode'.
   */
  readonly path: string;
  /** File under "/static". */
  readonly icon: string;
  /** Any one of them shows the tool; none: always shown. */
  readonly permissions: readonly string[];
  /** Decides in place of the permissions. */
  readonly shownWhen?: () => boolean;
}

/**
 * Serves both for the full table and for what shownAdminMenu returns. The latter builds new groups
 * with filtered items, so the table itself stays whole from one call to the next.
 */
interface AdminMenuGroup {
  readonly title: string;
  readonly items: readonly AdminMenuItem[];
}

/**
 * Values go by position. A row with its own condition must therefore fill the place of the
 * permissions too, as 扫码方式 does with an empty list.
 */
type Row = [title: string, desc: string, path: string, icon: string, permissions?: string[], shownWhen?: () => boolean];

/**
 * A row without permissions gets an empty list, which isToolShown takes as "for everybody". A tool
 * that needs a right must name it in its row, or every user sees it, like 修改密码.
 */
const group = (title: string, rows: Row[]): AdminMenuGroup => ({
  title,
  items: rows.map(([title, desc, path, icon, permissions = [], shownWhen]) => ({
    title,
    desc,
    path: `/pages/${path}`,
    icon,
    permissions,
    shownWhen,
  })),
});

/**
 * Shared by two rows: it is the one right that shows 扫码揽件, and one of two ways to get 扫码方式, which
 * also appears when the warehouse tab is visible. Whoever may scan can thus also choose how.
 */
const collectScan = 'quenta:trafficCollect:scan';

// prettier-ignore
const adminMenuGroups: readonly AdminMenuGroup[] = [
  group('收货转寄', [
    ['收货产品', '方案与单品收货产品管理', 'shouhuo/productList', 'tab-product.png', ['/quentagoods/shouhuo-product']],
    ['收货订单', '方案与单品收货订单管理', 'shouhuo/orderList', 'tab-order.png', ['/shouhuo/order']],
  ]),
  group('物流与入库', [
    ['入库管理', '物流单筛选、匹配与批量处理', 'warehouse/barcodeList', 'icons/warehouse-barcode-empty.svg', ['/tarsel/warehouse-barcodes']],
    ['扫码揽件', '扫描物流单登记揽件', 'warehouse/collectScan', 'icons/warehouse-barcode-empty.svg', [collectScan]],
    ['入库明细', '商品明细与结算价', 'warehouse/itemList', 'icons/warehouse-file.svg', ['/tarsel/warehouse-entry-detail']],
    ['入库商品日报', '按日与单品聚合统计', 'warehouse/dailyReport', 'icons/icon-project.svg', ['/tarsel/warehouse-daily-report']],
    ['扫码方式', '相机 / 蓝牙扫码枪 / PDA', 'mine/scanMode', 'icons/warehouse-barcode-empty.svg', [], () => isTabVisible('warehouse') || hasPermission(collectScan)],
  ]),
  group('物流结算', [
    ['认领列表', '物流单认领与归属调整', 'warehouse/claimList', 'icons/mine-users.svg', ['/tarsel/logistics-claim']],
    ['结算确认', '确认结算价并生成结算单', 'warehouse/settleConfirmList', 'icons/warehouse-file.svg', ['/tarsel/warehouse-settle-confirm']],
    ['结算单', '审核、打款与批量导出', 'warehouse/settleBillList', 'icons/mine-export.svg', ['/tarsel/claim-settle-bill', '/finance-manage/claim-settle-bill', 'quenta:claimSettle:bill:list']],
  ]),
  group('经营配置', [
    ['个性化设置', '部门配置与偏好', 'mine/departFeature', 'icons/mine-settings.svg', [
      'feature:maxReportInterval', 'feature:hasStopJuniorPush', 'feature:hasAllowSupportCopyPlan', 'feature:hasInheritUpdateInDiscount',
      'feature:miniOrderTaskQueryDays', 'feature:hasSupportDeleteOrder', 'feature:switchReportLinkType', 'feature:hasFaxCalProfit',
      'feature:hasExtendUpperBuyLink', 'feature:hasAutoRecordOrder', 'feature:autoUpdateProductInfoFollowUpper',
      'departcolumn:userInitState', 'productcolumn:upperReportPlatform',
    ]],
    ['项目管理', '维护报单项目', 'mine/projectList', 'icons/mine-project.svg', ['project:edit', 'project:delete', 'projectcolumn:platSource_dictText']],
    ['商品库', '商品资料与方案组成', 'goodsLibrary/list', 'icons/mine-goods.svg', ['/quenta/goods-library']],
    ['渠道配置', '渠道账号与产品继承', 'mine/upperConfigList', 'icons/icon-location.svg', ['upperConfig:edit', 'upperConfig:quickBind']],
    ['转寄地址', '客户地址配置', 'mine/forwardingList', 'icons/mine-address.svg', ['ordercolumn:forwardingAddressInfo']],
  ]),
  group('账号与权限', [
    ['用户管理', '账号与权限管理', 'mine/userList', 'icons/mine-users.svg', ['user:ddl', 'qntuser:add', 'qntuser:export', 'usercolumn:userType_dictText']],
    ['部门管理', '部门维护与密钥管理', 'mine/departList', 'icons/icon-user.svg', ['/isystem/depart']],
    ['后台用户管理', '后台账号与权限管理', 'mine/sysUserList', 'icons/mine-shield.svg', ['/isystem/user']],
    ['员工管理', '员工账号、角色与重置密码', 'mine/employeeList', 'icons/mine-users.svg', ['/quenta/employeeManage']],
    ['修改密码', '更新登录密码', 'mine/changePassword', 'icons/mine-password.svg'],
  ]),
  group('消息与数据', [
    ['通知管理', '公告消息维护', 'mine/noticeList', 'icons/mine-notice.svg', ['/notice/exception-order']],
    ['导出记录', '查看下载任务', 'mine/exportList', 'icons/mine-export.svg', ['order:export', 'product:export', 'qntuser:export', 'order:alipayBatch', 'ordercolumn:bankCardNumber']],
  ]),
  group('回收站', [
    ['回收站', '订单 / 产品 / 用户恢复', 'recycle/index', 'icons/mine-recycle.svg', ['/quenta/QntOrderRecycle', '/recyclebin/product', '/recyclebin/user']],
  ]),
];

/**
 * A condition of the tool's own has the last word, even over permissions that are listed beside
 * it. Otherwise one right out of the list is enough: 结算单 shows with any of its three. The test for
 * an empty list is needed because `some` gives false there, which would hide the tools meant for
 * everybody. Rights are read at each call, so a menu built earlier doesn't follow a later change.
 */
export const isToolShown = ({ permissions, shownWhen }: AdminMenuItem): boolean =>
  shownWhen ? shownWhen() : permissions.length === 0 || permissions.some(hasPermission);

/** Groups without any tool for this user are left out. */
export const shownAdminMenu = (): AdminMenuGroup[] =>
  adminMenuGroups
    .map(({ title, items }) => ({ title, items: items.filter(isToolShown) }))
    .filter(({ items }) => items.length > 0);
