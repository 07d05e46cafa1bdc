/*
 * Holds the home page's shortcuts as data, picks those that the user may see and opens the one
 * chosen. Whether an entry has a tab decides both steps: with one, it is shown and opened as a
 * tab; without one, its permissions count and its path is navigated to. Visibility is worked out
 * anew on each call.
 */
import { navigateTo } from '@/platform/pages';
import { hasPermission, isTabVisible, switchToTab } from '@/utils/permissions';
import type { TabKey } from '@/utils/tabs';

interface QuickEntry {
  readonly label: string;
  /** File under "/static/icons/home". */
  readonly icon: string;
  readonly path: string;
  /** Set for a tab page, which is shown as the tab bar shows it. */
  readonly tab?: TabKey;
  /** Any one of them shows the entry. */
  readonly permissions?: readonly string[];
}

// prettier-ignore
const homeQuickEntries: readonly QuickEntry[] = [
  { label: '订单管理', icon: 'home-order.svg', path: '/pages/tabbar/order', tab: 'order' },
  { label: '产品管理', icon: 'home-product.svg', path: '/pages/tabbar/product', tab: 'product' },
  { label: '商品库', icon: 'home-goods.svg', path: '/pages/goodsLibrary/list', permissions: ['/quenta/goods-library'] },
  { label: '入库管理', icon: 'home-warehouse.svg', path: '/pages/tabbar/warehouse', tab: 'warehouse' },
  { label: '收货订单', icon: 'home-truck.svg', path: '/pages/shouhuo/orderList', permissions: ['/shouhuo/order', '/quenta/order-fangan', '/quenta/order-sanhuo'] },
  { label: '导出记录', icon: 'home-export.svg', path: '/pages/mine/exportList', permissions: ['order:export', 'product:export', 'qntuser:export', 'order:alipayBatch', 'ordercolumn:bankCardNumber'] },
  { label: '通知管理', icon: 'home-bell.svg', path: '/pages/mine/noticeList', permissions: ['/notice/exception-order'] },
  { label: '用户管理', icon: 'home-users.svg', path: '/pages/mine/userList', permissions: ['user:ddl', 'qntuser:add', 'qntuser:export', 'usercolumn:userType_dictText'] },
  { label: '全部工具', icon: 'home-grid.svg', path: '/pages/tabbar/mine', tab: 'mine' },
];

/**
 * An entry with neither a tab nor permissions stays hidden, because the optional call then yields
 * undefined.
 */
export const shownQuickEntries = (): QuickEntry[] =>
  homeQuickEntries.filter(({ tab, permissions }) => (tab ? isTabVisible(tab) : permissions?.some(hasPermission)));

/**
 * The tab only selects the way of opening; the target is the path in both cases, so the two must
 * name the same page.
 */
export const openQuickEntry = ({ tab, path }: QuickEntry): void => (tab ? switchToTab(path) : navigateTo(path));
