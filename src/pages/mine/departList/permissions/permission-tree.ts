/**
 * A department's permissions as a tree of tick boxes with three states. Every change gives new
 * ticks and leaves the old ones as they are.
 */
export interface PermissionTreeNode {
  readonly key: string;
  readonly title: string;
  readonly children?: readonly PermissionTreeNode[] | null;
}

type Tick = 'ticked' | 'half';
/** A key without an entry is unticked. */
export type Ticks = ReadonlyMap<string, Tick>;

const childrenOf = ({ children }: PermissionTreeNode): readonly PermissionTreeNode[] => children ?? [];

function put(ticks: Map<string, Tick>, key: string, tick: Tick | undefined): void {
  if (tick) ticks.set(key, tick);
  else ticks.delete(key);
}

/** A node with children stands as they do. */
function tickByChildren(node: PermissionTreeNode, ticks: Ticks): Tick | undefined {
  const states = childrenOf(node).map(({ key }) => ticks.get(key));
  if (states.every((state) => state === 'ticked')) return 'ticked';
  return states.some(Boolean) ? 'half' : undefined;
}

export const tickAll = (keys: readonly string[]): Ticks => new Map(keys.map((key) => [String(key), 'ticked']));

/** What a department has been granted. */
export function ticksOf(tree: readonly PermissionTreeNode[], granted: readonly string[]): Ticks {
  const ticks = new Map(tickAll(granted));
  function settle(node: PermissionTreeNode): void {
    if (childrenOf(node).length === 0) return;
    childrenOf(node).forEach(settle);
    // A menu that is granted without anything below it would be withdrawn by a save if it were unticked.
    put(ticks, node.key, tickByChildren(node, ticks) ?? (ticks.has(node.key) ? 'half' : undefined));
  }
  tree.forEach(settle);
  return ticks;
}

/** From the top down to the node. */
function pathTo(nodes: readonly PermissionTreeNode[], key: string): PermissionTreeNode[] | undefined {
  for (const node of nodes) {
    if (node.key === key) return [node];
    const below = pathTo(childrenOf(node), key);
    if (below) return [node, ...below];
  }
  return undefined;
}

/** A tap on a box: all below it follow, and what is above it stands anew. */
export function toggleTick(tree: readonly PermissionTreeNode[], ticks: Ticks, key: string): Ticks {
  const path = pathTo(tree, key);
  const node = path?.pop();
  if (!path || !node) return ticks;
  const next = new Map(ticks);
  const tick = ticks.get(key) === 'ticked' ? undefined : 'ticked';
  (function spread(one: PermissionTreeNode): void {
    put(next, one.key, tick);
    childrenOf(one).forEach(spread);
  })(node);
  for (const above of path.reverse()) put(next, above.key, tickByChildren(above, next));
  return next;
}

/** A menu of which only some entries are granted goes along with them. */
export const permissionIds = (ticks: Ticks): string[] =>
  (['ticked', 'half'] as const).flatMap((state) => [...ticks].filter(([, tick]) => tick === state).map(([key]) => key));

/** The keys of all that can be expanded. */
export const branchesOf = (nodes: readonly PermissionTreeNode[]): string[] =>
  nodes.flatMap((node) => (childrenOf(node).length > 0 ? [node.key, ...branchesOf(childrenOf(node))] : []));

export interface TreeRow {
  readonly key: string;
  readonly title: string;
  readonly depth: number;
  readonly isBranch: boolean;
}

export function visibleRows(tree: readonly PermissionTreeNode[], expanded: ReadonlySet<string>): TreeRow[] {
  const rows: TreeRow[] = [];
  (function walk(nodes: readonly PermissionTreeNode[], depth: number): void {
    for (const node of nodes) {
      const isBranch = childrenOf(node).length > 0;
      rows.push({ key: node.key, title: node.title, depth, isBranch });
      if (isBranch && expanded.has(node.key)) walk(childrenOf(node), depth + 1);
    }
  })(tree, 0);
  return rows;
}
