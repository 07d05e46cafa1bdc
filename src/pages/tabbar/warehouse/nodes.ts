/** How the nodes of the catalogue are counted, ordered and named. */
import { compareNames } from '@/api/node-paths';
import { isFolderNode, type WarehouseNode } from '@/api/warehouse-nodes';
import { parseDateTime } from '@/utils/format';

export const noun = (node: WarehouseNode): '文件夹' | '文件' => (isFolderNode(node) ? '文件夹' : '文件');
/**
 * A folder counts its children and a file its barcodes; a missing count is 0. The two share one
 * scale when sorting, so a folder with 2 children equals a file with 2 barcodes.
 */
export const nodeCount = (node: WarehouseNode): number => (isFolderNode(node) ? node.childCount : node.barcodeCount) ?? 0;
export const countUnit = (node: WarehouseNode): '子项' | '条码' => (isFolderNode(node) ? '子项' : '条码');

const placeholders = { 文件夹: '例如：7月入库', 文件: '例如：可复美套装' };
export const namePlaceholder = (kind: '文件夹' | '文件'): string => placeholders[kind];
export const longestName = 40;

/** "2 个文件夹、1 个文件" */
export function kindsText(nodes: readonly WarehouseNode[], separator = '、'): string {
  const folders = nodes.filter(isFolderNode).length;
  const files = nodes.length - folders;
  // A count of 0 stays 0 after && and is filtered out, so two files give only "2 个文件".
  return [folders && `${folders} 个文件夹`, files && `${files} 个文件`].filter(Boolean).join(separator);
}

export type SortKey = 'time' | 'name' | 'count';

export const sortOptions = [
  { label: '时间', value: 'time' },
  { label: '名称', value: 'name' },
  { label: '数量', value: 'count' },
] as const;

const comparisons: Record<SortKey, (a: WarehouseNode, b: WarehouseNode) => number> = {
  // A missing or unreadable time becomes 0 and sorts as the oldest; NaN would make the order
  // unreliable.
  time: (a, b) => (parseDateTime(a.createTime) || 0) - (parseDateTime(b.createTime) || 0),
  name: (a, b) => compareNames(a.name ?? '', b.name ?? ''),
  count: (a, b) => nodeCount(a) - nodeCount(b),
};

/** Equal ones keep the server's order. */
export function sortedNodes(nodes: readonly WarehouseNode[], key: SortKey, descending: boolean): WarehouseNode[] {
  // The sign is flipped rather than the result reversed, since reversing would also turn round
  // equal nodes.
  const direction = descending ? -1 : 1;
  // sort changes its array, so it works on a copy.
  return [...nodes].sort((a, b) => direction * comparisons[key](a, b));
}

/** What the user confirms before nodes are deleted. */
export function deletionText(nodes: readonly WarehouseNode[]): string {
  const [first] = nodes;
  // Files with 3 and 5 barcodes give 8. The sum is shown only when no folder is among the nodes.
  const held = nodes.reduce((sum, node) => sum + (node.barcodeCount ?? 0), 0);
  return [
    nodes.length === 1
      ? `确认删除${noun(first!)}「${first!.name ?? ''}」？`
      : `确认删除选中的 ${nodes.length} 项（${kindsText(nodes)}）？`,
    nodes.some(isFolderNode)
      ? '文件夹内及所有子文件夹中的文件、物流单条码和入库明细都会一并删除。'
      : held > 0
        ? `将同时删除其中的 ${held} 条物流单数据（含入库明细）。`
        : '将同时删除文件内的物流单数据（含入库明细）。',
    '其中的物流单删除后可在「入库管理」的「已删除」里恢复。',
  ].join('\n');
}
