/*
 * Lists the tabs of the app in the order of the array, each with its page, its two icons and the
 * permission codes tied to it. The codes are plain data: nothing here compares them with those of
 * the signed-in user.
 */
import type { TabItem } from '@/platform/pages';
import type { PermissionCode } from './session';

export type TabKey = 'home' | 'product' | 'order' | 'warehouse' | 'mine';

interface Tab extends TabItem {
  readonly key: TabKey;
  /** Any one of them shows the tab; none: always shown. */
  readonly permissions: readonly PermissionCode[];
}

/**
 * The key also names both images: 'home' gives /static/tab-home.png and
 * /static/tab-home-active.png, so a new key needs two files.
 */
const tab = (key: TabKey, text: string, path: string, permissions: PermissionCode[]): Tab => ({
  key,
  text,
  path,
  icon: `/static/tab-${key}.png`,
  activeIcon: `/static/tab-${key}-active.png`,
  permissions,
});

/**
 * One code may stand under several tabs: '/quenta/product' alone is enough for both home and
 * product.
 */
export const tabBarItems: Tab[] = [
  tab('home', '首页', '/pages/index/index', [
    '/dashboard/analysis',
    '/quenta/order',
    '/quenta/qntOrderQuery',
    '/quenta/product',
    '/projection/my-product',
  ]),
  tab('product', '产品', '/pages/tabbar/product', [
    '/quenta/product',
    '/projection/my-product',
    '/quentagoods/guanwang-product',
    '/quentagoods/shouhuo-product',
    '/quentagoods/product-fangan',
    '/quentagoods/product-sanhuo',
  ]),
  tab('order', '订单', '/pages/tabbar/order', [
    '/quenta/order',
    '/quenta/qntOrderQuery',
    '/quenta/workbench',
    '/quenta/simpleOrder',
    '/quenta/order-guanwang',
    '/shouhuo/order',
    '/quenta/order-fangan',
    '/quenta/order-sanhuo',
  ]),
  tab('warehouse', '入库', '/pages/tabbar/warehouse', ['/tarsel/warehouse-barcodes']),
  tab('mine', '我的', '/pages/tabbar/mine', []),
];
