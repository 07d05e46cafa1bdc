/** Where the folders and files of the inbound catalogue lie. */
import type { Id } from './values';
import { fileType, isFolderNode, type WarehouseNode } from './warehouse-nodes';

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

/** A place to move to. */
export interface NodeTarget {
  readonly id: Id;
  readonly name: string;
  readonly path: string;
}

/** Names in the order of their pinyin. */
export const compareNames = new Intl.Collator('zh-Hans-CN').compare;
export const byPath = (a: NodeTarget, b: NodeTarget): number => compareNames(a.path, b.path);

/** Every file, in the order of their whole paths. */
export function targetFiles(nodes: readonly WarehouseNode[]): NodeTarget[] {
  const folders = folderPaths(nodes.filter(isFolderNode));
  return nodes
    .filter(({ nodeType }) => Number(nodeType) === fileType)
    .map(({ id, name = '', parentId }) => ({ id, name, path: [folders.get(String(parentId ?? '')), name].filter(Boolean).join(' / ') }))
    .sort(byPath);
}
