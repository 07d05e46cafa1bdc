/** Where nodes can be moved. */
import type { WarehouseNode } from '@/api/warehouse-nodes';
import { byPath, folderPaths, type NodeTarget } from '@/api/node-paths';

/** Every folder but the moved ones and what lies beneath them. */
export function moveTargets(folders: readonly WarehouseNode[], moved: readonly WarehouseNode[]): NodeTarget[] {
  const excluded = new Set(moved.map(({ id }) => String(id)));
  for (let found = -1; found < excluded.size;) {
    found = excluded.size;
    for (const { id, parentId } of folders) if (excluded.has(String(parentId ?? ''))) excluded.add(String(id));
  }
  const paths = folderPaths(folders);
  return folders
    .filter(({ id }) => !excluded.has(String(id)))
    .map(({ id, name }) => ({ id, name: name || '-', path: paths.get(String(id))! }))
    .sort(byPath);
}
