/**
 * A phone with small pages of a test's own, for what the platform layer does:
 *
 *   openPhone([tinyPage('/home', () => onShow(…)), tinyPage('/list')]);
 */
import { defineComponent, h, type VNodeChild } from 'vue';
import { afterEach } from 'vitest';
import { openPagesOfAddress } from '@/platform/history';
import { configurePages, type PageRoute } from '@/platform/pages';
import { mountPhone } from '@/platform/phone';

let stop: (() => void) | undefined;

/** Runs the set-up and draws what it returns, or the page's path. */
export function tinyPage(
  path: string,
  setup?: () => (() => VNodeChild) | void,
  settings: Partial<PageRoute> = {},
): PageRoute {
  const component = defineComponent(() => setup?.() ?? (() => h('p', path)));
  return { path, title: path, load: () => Promise.resolve({ default: component }), ...settings };
}

export function openPhone([entry, ...others]: [PageRoute, ...PageRoute[]]): void {
  const routes = [{ ...entry, alone: true }, ...others];
  const tabs = routes.filter((route) => route.tab !== undefined);
  configurePages({ routes, tabs: tabs.map(({ path }) => ({ path, text: path, icon: '', activeIcon: '' })) });
  history.replaceState(null, '', `#${entry.path}`);
  reloadPhone();
}

/** Starts anew with the address that is open. */
export function reloadPhone(): void {
  closePhone();
  openPagesOfAddress();
  document.body.innerHTML = '<div id="app"></div>';
  stop = mountPhone(document.body.firstElementChild!);
}

function closePhone(): void {
  stop?.();
  stop = undefined;
}
afterEach(closePhone);

/** Lets everything run that waits for nothing but its turn. */
export const settled = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));
