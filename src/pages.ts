/** The page configuration: every page with its title and settings. */
import type { Component } from 'vue';
import type { PageRoute } from '@/platform/pages';

/**
 * What a row may add to its page. The three left out are made from the row itself in `routes`,
 * where the settings are spread last and would otherwise replace them.
 */
type Settings = Omit<PageRoute, 'path' | 'title' | 'load'>;

// prettier-ignore
const pageTable: [path: string, title: string, settings?: Settings][] = [
  ['pages/index/index', '首页', { tab: 0, bar: 'dark' }],
  ['pages/login/login', '', { customBar: true, alone: true }],
  ['pages/privacy/index', '隐私保护指引'],
  ['pages/agreement/index', '用户服务协议'],
  ['pages/update/index', '版本更新', { customBar: true, noScroll: true }],
  ['pages/tabbar/product', '产品管理', { tab: 1 }],
  ['pages/tabbar/order', '订单管理', { tab: 2 }],
  ['pages/tabbar/warehouse', '入库', { tab: 3 }],
  ['pages/tabbar/mine', '账户中心', { tab: 4, bar: 'dark' }],
  ['pages/product/detail', '产品详情'],
  ['pages/product/form', '产品编辑', { noScroll: true }],
  ['pages/order/detail', '订单详情'],
  ['pages/order/form', '订单编辑'],
  ['pages/order/immersiveAudit', '沉浸审单', { customBar: true, noScroll: true }],
  ['pages/shouhuo/productList', '转寄产品'],
  ['pages/shouhuo/orderList', '转寄订单'],
  ['pages/warehouse/detail', '入库明细'],
  ['pages/warehouse/goodsSelect', '预选商品'],
  ['pages/warehouse/inboundDetail', '物流入库'],
  ['pages/warehouse/barcodeList', '入库管理'],
  ['pages/warehouse/collectScan', '扫码揽件'],
  ['pages/warehouse/claimList', '认领列表'],
  ['pages/warehouse/settleConfirmList', '结算确认'],
  ['pages/warehouse/settleBillList', '结算单'],
  ['pages/warehouse/itemList', '入库商品明细'],
  ['pages/warehouse/dailyReport', '入库商品日报'],
  ['pages/goodsLibrary/list', '商品库'],
  ['pages/goodsLibrary/edit', '商品编辑'],
  ['pages/recycle/index', '回收站', { bar: 'dark' }],
  ['pages/mine/departFeature', '个性化设置'],
  ['pages/mine/changePassword', '修改密码'],
  ['pages/mine/scanMode', '扫码方式'],
  ['pages/mine/projectList', '项目管理'],
  ['pages/mine/upperConfigList', '渠道配置'],
  ['pages/mine/userList', '用户管理'],
  ['pages/mine/departList', '部门管理'],
  ['pages/mine/sysUserList', '后台用户管理'],
  ['pages/mine/employeeList', '员工管理'],
  ['pages/mine/userForm', '用户编辑'],
  ['pages/mine/noticeList', '通知管理'],
  ['pages/mine/forwardingList', '转寄地址'],
  ['pages/mine/exportList', '导出记录'],
  ['pages/mine/switchAccount', '切换账号'],
];

/**
 * Stands in for an empty title, as in the login row.
 */
const defaultTitle = 'Velquo报单系统';

// Exactly the page files; what a page is made of lies one folder deeper.
const pageFiles = import.meta.glob<{ default: Component }>('./pages/*/*.vue');

/**
 * The path of a row serves twice: 'pages/order/form' becomes the address "/pages/order/form" and
 * the key './pages/order/form.vue' among the page files. A new row therefore needs a file of just
 * that name, one folder below `pages`; the `!` keeps the type checker from telling when there is
 * none, and `load` would be undefined. The glob isn't eager, so `load` is a function that imports
 * the page when called, and no page is loaded by building this list.
 */
export const routes: PageRoute[] = pageTable.map(([path, title, settings]) => ({
  path: `/${path}`,
  title: title || defaultTitle,
  load: pageFiles[`./${path}.vue`]!,
  ...settings,
}));
