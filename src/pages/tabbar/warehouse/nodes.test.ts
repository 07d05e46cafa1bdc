/*
 * Checks the deletion text, the sorting and the folders offered for a move on small hand-made
 * nodes. Ids and node types appear both as numbers and as texts, because the helpers have to treat
 * the two alike.
 */
import { expect, test } from 'vitest';
import type { WarehouseNode } from '@/api/warehouse-nodes';
import { folderPaths } from '@/api/node-paths';
import { moveTargets } from './folders';
import { deletionText, sortedNodes, type SortKey } from './nodes';

const folder = (id: number, name: string, more: Partial<WarehouseNode> = {}): WarehouseNode => ({ id, name, nodeType: '1', ...more });
const file = (id: number, name: string, barcodeCount = 0, createTime = ''): WarehouseNode => ({ id, name, nodeType: 2, barcodeCount, createTime });

test.each<[string, WarehouseNode[], string[]]>([
  [
    'two files',
    [file(1, '甲', 3), file(2, '乙', 5)],
    ['确认删除选中的 2 项（2 个文件）？', '将同时删除其中的 8 条物流单数据（含入库明细）。'],
  ],
  ['an empty file', [file(1, '甲')], ['确认删除文件「甲」？', '将同时删除文件内的物流单数据（含入库明细）。']],
  [
    'a folder among files',
    [file(1, '甲', 3), folder(2, '乙')],
    ['确认删除选中的 2 项（1 个文件夹、1 个文件）？', '文件夹内及所有子文件夹中的文件、物流单条码和入库明细都会一并删除。'],
  ],
])('what is said before %s is deleted', (_, nodes, lines) => {
  // The last line is the same for each case, so the table leaves it out.
  expect(deletionText(nodes)).toBe([...lines, '其中的物流单删除后可在「入库管理」的「已删除」里恢复。'].join('\n'));
});

test.each<[SortKey, boolean, string]>([
  ['time', true, '旧 新 无 坏'],
  ['time', false, '无 坏 新 旧'],
  ['name', false, '坏 旧 无 新'],
  ['count', true, '新 旧 无 坏'],
])('by %s, descending %s', (key, descending, order) => {
  const nodes = [
    file(1, '新', 9, '2026-12-01 08:00:00'),
    file(2, '旧', 5, '2026-12-02 08:00:00'),
    folder(3, '无', { childCount: 2 }),
    file(4, '坏', 2, 'gestern'),
  ];
  // 无 has no time and 坏 an unreadable one. Both count as 0, and being equal they keep their input
  // order in either direction.
  expect(sortedNodes(nodes, key, descending).map(({ name }) => name).join(' ')).toBe(order);
});

test('nothing moves into itself or below itself, in whatever order the folders come', () => {
  const folders = [folder(4, '丁', { parentId: 3 }), folder(3, '丙', { parentId: '2' }), folder(2, '乙'), folder(1, '甲'), folder(5, '戊', { parentId: 1 })];
  // The children come before their parents, so one pass isn't enough: moving 乙 excludes 丙 in the
  // first pass and 丁 in the second.
  expect(moveTargets(folders, [folders[2]!]).map(({ path }) => path)).toEqual(['甲', '甲 / 戊']);
  expect(moveTargets(folders, [file(9, '文件')]).map(({ path }) => path)).toContain('乙 / 丙 / 丁');
});

// A loop of parents must end in an empty path, not in endless climbing.
test('folders that lie in each other have no path', () => {
  const paths = folderPaths([folder(1, '甲', { parentId: 2 }), folder(2, '乙', { parentId: 1 })]);
  expect([paths.get('1'), paths.get('2')]).toEqual(['', '']);
});
