/**
 * The page stack. Covered pages and visited tab pages stay alive with their state; a page that
 * leaves the stack is gone, and opening its address again makes a fresh one. Hiding comes
 * before showing: the old page's hide hooks run before the new page's load and show hooks.
 */
import {
  computed,
  inject,
  onScopeDispose,
  reactive,
  shallowReactive,
  shallowRef,
  type Component,
  type InjectionKey,
} from 'vue';
import { pageAddress, parseAddress, type Query } from './address';
import { writeLog } from './log';
import { cancelQuestions, currentQuestion, overlayBlocks, overlayHolds } from './notices';

export interface PageRoute {
  /** With a leading slash, as in addresses. */
  readonly path: string;
  readonly title: string;
  /** Position in the tab bar of a tab page. */
  readonly tab?: number;
  /** Draws its own navigation bar. */
  readonly customBar?: boolean;
  readonly bar?: 'dark' | 'darker';
  /** The page's own scroll areas scroll, not the page. */
  readonly noScroll?: boolean;
  /** Nothing lies beneath it when it is opened by its address. */
  readonly alone?: boolean;
  readonly load: () => Promise<{ default: Component }>;
}

export interface TabItem {
  readonly path: string;
  readonly text: string;
  readonly icon: string;
  readonly activeIcon: string;
}

interface Hooks {
  load: (query: Query) => void;
  /** Told whether it shows again after a system screen that was opened from it. */
  show: (afterSystemScreen: boolean) => void;
  hide: () => void;
  unload: () => void;
  /** True keeps the page. */
  back: () => boolean | undefined;
}
type HookLists = { [K in keyof Hooks]: Set<Hooks[K]> };

export interface Page {
  readonly id: number;
  readonly route: PageRoute;
  readonly query: Query;
  /** Shown in the navigation bar; pages may change it. */
  title: string;
}

interface LivePage extends Page {
  readonly hooks: HookLists;
  drawn: boolean;
}

const noHooks = (): HookLists => ({
  load: new Set(),
  show: new Set(),
  hide: new Set(),
  unload: new Set(),
  back: new Set(),
});

let routes: readonly PageRoute[] = [];
let entryPath = '';
let lastId = 0;

/** Every page that has been shown and not left, in no particular order. */
export const livePages = shallowReactive<Page[]>([]);
const stack = shallowRef<LivePage[]>([]);
/** Why no page is shown at the moment: the app is in the background, or a system screen covers it. Each with its way to close it. */
const covers = new Map<symbol, (() => void) | undefined>();
/** One of them, since the page was last shown, was a system screen. */
let systemScreenSeen = false;
/** The page that was shown last. */
let covered: Page | undefined;
let shown: LivePage | undefined;

export const topPage = computed<Page | undefined>(() => stack.value.at(-1));
export const canGoBack = computed(() => stack.value.length > 1);
/** The route on top without its leading slash ("pages/login/login"); empty before the first page. */
export const topRoute = (): string => topPage.value?.route.path.slice(1) ?? '';
export const pageStack = (): readonly Page[] => stack.value;

export const tabBar = reactive<{ items: TabItem[]; hidden: boolean[] }>({ items: [], hidden: [] });

/** False when there is no such item (yet). */
export function setTabItemVisible(index: number, visible: boolean): boolean {
  if (!tabBar.items[index]) return false;
  tabBar.hidden[index] = !visible;
  return true;
}

export function configurePages(config: { routes: readonly PageRoute[]; tabs: TabItem[] }): void {
  routes = config.routes;
  entryPath = routes[0]?.path ?? '';
  tabBar.items = config.tabs;
}

const isKnown = (address: string): boolean => routes.some((route) => route.path === parseAddress(address).path);

/** Opens the page that an address names, over the given ones or over the entry page where that would be missed. */
export function openFirstPage(address: string, beneath: readonly string[] = []): void {
  const first = createPage(isKnown(address) ? address : entryPath);
  const alone = first.route.tab !== undefined || first.route.alone;
  const known = beneath.filter(isKnown);
  const below = alone ? [] : known.length > 0 ? known : [entryPath];
  change([...below.map(createPage), first], true);
}

/** Fetches the parts of the app that a page needs, so that it opens without a wait. */
export function preparePage(path: string): void {
  routes.find((route) => route.path === path)?.load().catch(() => undefined);
}

export function navigateTo(address: string): void {
  change([...stack.value, createPage(address)]);
}

/** Replaces the page on top by a fresh one, also by one of the same route. */
export function redirectTo(address: string): void {
  change([...stack.value.slice(0, -1), createPage(address)]);
}

/** Closes every page, with whatever lies over them, and opens one. */
export function relaunch(address: string): void {
  cancelQuestions();
  for (const close of covers.values()) close?.();
  change([createPage(address)], true);
}

/** Shows a tab page as it was left and closes what lay above the tabs. */
export function switchTab(address: string): void {
  const { path } = parseAddress(address);
  const visited = (livePages as LivePage[]).find((page) => page.route.path === path);
  change([visited ?? createPage(address)]);
}

/** False when there is no page to go back to. */
export function navigateBack(delta = 1): boolean {
  if (!canGoBack.value) return false;
  change(stack.value.slice(0, Math.max(1, stack.value.length - delta)));
  return true;
}

/**
 * The user's own back: hardware key, browser, navigation bar. The page may keep itself.
 * "last" means that only leaving the app remains.
 */
export function pressBack(): 'kept' | 'back' | 'last' {
  if (currentQuestion.value) {
    currentQuestion.value.answer();
    return 'kept';
  }
  if (overlayHolds.value) return 'kept';
  const closeTop = [...layers, ...covers.values()].reverse().find(Boolean);
  if (closeTop) {
    closeTop();
    return 'kept';
  }
  const top = stack.value.at(-1);
  // The handler that was added last belongs to what lies on top, such as an open dialog.
  for (const keeps of [...(top?.hooks.back ?? [])].reverse()) if (keeps()) return 'kept';
  if (navigateBack()) return 'back';
  // Whoever leaves the app never sees what became of it.
  return overlayBlocks.value ? 'kept' : 'last';
}

/** What lies over the page on top and its dialogs while that stays shown: each with its way to close it. */
const layers = new Set<() => void>();

/** The user's back goes to this layer. Returns the way to stop. */
export function onNextBack(close: () => void): () => void {
  layers.add(close);
  return () => layers.delete(close);
}

export function addressOf(page: Page): string {
  return pageAddress(page.route.path, page.query);
}

function createPage(address: string): LivePage {
  const { path, query } = parseAddress(address);
  const route = routes.find((route) => route.path === path);
  if (!route) throw new Error(`no such page: ${path}`);
  return shallowReactive({ id: ++lastId, route, query, title: route.title, hooks: noHooks(), drawn: false });
}

function change(next: LivePage[], closeTabs = false): void {
  const top = next.at(-1)!;
  if (shown !== top) hideShown();
  const gone = (livePages as LivePage[]).filter(
    (page) => !next.includes(page) && (closeTabs || page.route.tab === undefined),
  );
  stack.value = next;
  for (const page of gone) {
    run(page, 'unload');
    livePages.splice(livePages.indexOf(page), 1);
  }
  // Pages further down are made when they are first seen.
  if (!livePages.includes(top)) livePages.push(top);
  showTop();
}

function hideShown(): void {
  const page = shown;
  shown = undefined;
  covered = page ?? covered;
  if (page) run(page, 'hide');
}

function showTop(): void {
  const top = stack.value.at(-1);
  if (!top || top === shown || !top.drawn || covers.size > 0) return;
  const afterSystemScreen = systemScreenSeen && top === covered;
  systemScreenSeen = false;
  shown = top;
  run(top, 'show', afterSystemScreen);
}

/** Called by the page host once the page's component has been set up. */
export function pageCreated(page: Page): void {
  run(page as LivePage, 'load', page.query);
}

/** Called by the page host once the page has been drawn, so that its parts hear of the first showing too. */
export function pageDrawn(page: Page): void {
  (page as LivePage).drawn = true;
  showTop();
}

/**
 * Hides the page on top until the returned function is called; overlapping covers count as one.
 * The user's back closes a cover of ours, not the page beneath.
 */
export function coverPages(close?: () => void, { systemScreen = false } = {}): () => void {
  const cover = Symbol('cover');
  covers.set(cover, close);
  hideShown();
  systemScreenSeen ||= systemScreen;
  return () => {
    covers.delete(cover);
    showTop();
  };
}

function run<K extends keyof Hooks>(page: LivePage, name: K, ...args: Parameters<Hooks[K]>): void {
  for (const hook of page.hooks[name]) {
    try {
      (hook as (...args: Parameters<Hooks[K]>) => void)(...args);
    } catch (error) {
      writeLog('error', __here__, `[页面] ${page.route.path} ${name}:`, error);
    }
  }
}

export const pageKey: InjectionKey<Page> = Symbol('page');

/** The page that a component stands on. */
export function usePage(): Page {
  const page = inject(pageKey);
  if (!page) throw new Error('usePage() outside a page');
  return page;
}

function hook<K extends keyof Hooks>(name: K): (callback: Hooks[K]) => void {
  return (callback) => {
    const list = (usePage() as LivePage).hooks[name] as Set<Hooks[K]>;
    list.add(callback);
    // A dialog or card may come and go while its page stays.
    onScopeDispose(() => list.delete(callback));
  };
}

/** Once, before the page is first drawn, with the parameters of its address. */
export const onLoad = hook('load');
/** Each time the page comes to the front, the first time included. */
export const onShow = hook('show');
/** Each time the page is covered, left, or goes to the background with the app. */
export const onHide = hook('hide');
/** When the page leaves the stack. */
export const onUnload = hook('unload');
/** When the user goes back; a true result keeps the page. */
export const onBackPress = hook('back');
