/** The checks that screens ask, and the tabs that follow from them. The server enforces rights on its own. */
import { setTabItemVisible, switchTab } from '@/platform/pages';
import { toast } from '@/platform/notices';
import { getAllPermissionSet, getPermissionSet, permissionVersion, type PermissionCode } from './session';
import { tabBarItems } from './tabs';

type Code = PermissionCode | null | undefined;

function lists() {
  // Reading the counter lets a screen follow a change of the lists.
  void permissionVersion.value;
  const granted = getPermissionSet();
  return { granted, declared: getAllPermissionSet(), all: granted.has('*') };
}

/** For buttons, actions and pages. "*" grants what is declared. */
export function hasPermission(code: Code): boolean {
  const { granted, declared, all } = lists();
  if (!code || declared.size === 0) return true;
  return granted.has(code) || (all && declared.has(code));
}

/** A right, with what it allows where the refusal names it: "暂无编辑权限". */
export type NamedPermission = string | readonly [code: string, actionName: string];

/** Tests a right when the user acts, and tells when it is missing: lists may have changed since the button was drawn. */
export function requirePermission(permission: NamedPermission | undefined): boolean {
  const [code, actionName] = typeof permission === 'string' ? [permission, ''] : (permission ?? []);
  const allowed = hasPermission(code);
  if (!allowed) toast(`暂无${actionName}权限`);
  return allowed;
}

/** For the few actions that need the right itself, also while nothing is known yet. */
export function hasStrictPermission(code: Code): boolean {
  const { granted, declared, all } = lists();
  if (!code) return false;
  return all || (declared.has(code) && granted.has(code));
}

/** For fields, columns and filters: one that the back office does not declare is never hidden. */
export function isColumnVisible(code: Code): boolean {
  const { declared } = lists();
  return !code || !declared.has(code) || hasPermission(code);
}

export function hasScopedPermission(name: Code, scope: Code): boolean {
  return Boolean(name && scope) && hasPermission(`${scope}:${name}`);
}

export function hasAnyPermission(codes: readonly PermissionCode[]): boolean {
  const { granted, declared, all } = lists();
  return declared.size === 0 || all || codes.some((code) => granted.has(code));
}

export function isTabVisible(key: string): boolean {
  const tab = tabBarItems.find((item) => item.key === key);
  return tab !== undefined && (tab.permissions.length === 0 || hasAnyPermission(tab.permissions));
}

export function getFirstVisibleTabPath(): string {
  return tabBarItems.find((item) => isTabVisible(item.key))?.path ?? '/pages/tabbar/mine';
}

export function switchToTab(path: string): void {
  const tab = tabBarItems.find((item) => item.path === path);
  if (tab && !isTabVisible(tab.key)) toast('暂无权限');
  else switchTab(path);
}

/** What the tab bar last took; empty when it must be told again. */
let tabVisibilitySignature = '';

export function applyTabBarVisibility(): void {
  const visible = tabBarItems.map((item) => isTabVisible(item.key));
  const signature = visible.join(',');
  if (signature === tabVisibilitySignature) return;
  const taken = visible.map((shown, index) => setTabItemVisible(index, shown));
  tabVisibilitySignature = taken.every(Boolean) ? signature : '';
}

const channelFeatures: Record<string, readonly PermissionCode[]> = {
  guanwang: ['/quentagoods/guanwang-product', '/quenta/order-guanwang'],
  forwarding: [
    '/quentagoods/shouhuo-product',
    '/shouhuo/order',
    '/quentagoods/product-fangan',
    '/quentagoods/product-sanhuo',
    '/quenta/order-fangan',
    '/quenta/order-sanhuo',
  ],
};

export function isChannelFeatureEnabled(key: string): boolean {
  const menuPaths = channelFeatures[key];
  return menuPaths !== undefined && hasAnyPermission(menuPaths);
}

