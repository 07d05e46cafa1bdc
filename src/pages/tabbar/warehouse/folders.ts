/** Where nodes can be moved. */
import type { Id } from '@/api/values';
import type { WarehouseNode } from '@/api/warehouse-nodes';

const deepest = 50;

/** The names from the top down to each folder, by its id. Folders that lie in each other have an empty one. */
export function folderPaths(folders: readonly WarehouseNode[]): Map<string, string> {
  const byId = new Map(folders.map((folder) => [String(folder.id), folder]));
  const paths = new Map<string, string>();

  function pathOf(folder: WarehouseNode, depth: number): string {
    const id = String(folder.id);
    const known = paths.get(id);
    if (known !== undefined) return known;
    if (depth > deepest) return '';
    const parent = byId.get(String(folder.parentId ?? ''));
    const above = parent ? pathOf(parent, depth + 1) : undefined;
    const path = above === '' ? '' : [above, folder.name || '-'].filter(Boolean).join(' / ');
    paths.set(id, path);
    return path;
  }
  for (const folder of folders) pathOf(folder, 1);
  return paths;
}

export interface MoveTarget {
  readonly id: Id;
  readonly name: string;
  readonly path: string;
}

const collator = new Intl.Collator('zh-Hans-CN');

/** Every folder but the moved ones and what lies beneath them. */
export function moveTargets(folders: readonly WarehouseNode[], moved: readonly WarehouseNode[]): MoveTarget[] {
  const excluded = new Set(moved.map(({ id }) => String(id)));
  for (let found = -1; found < excluded.size;) {
    found = excluded.size;
    for (const { id, parentId } of folders) if (excluded.has(String(parentId ?? ''))) excluded.add(String(id));
  }
  const paths = folderPaths(folders);
  return folders
    .filter(({ id }) => !excluded.has(String(id)))
    .map(({ id, name }) => ({ id, name: name || '-', path: paths.get(String(id))! }))
    .sort((a, b) => collator.compare(a.path, b.path));
}
