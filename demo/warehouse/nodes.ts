/** The inbound catalogue: folders, and files that hold the waybill records. */
import { idList, needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { idNumber, idsArray, maybe, oneOf, string, takes } from '../forms.ts';
import { moment, newId, seeded, type DataSet } from '../store.ts';

/**
 * The tree is kept as a flat list in which each node points to its parent, so moving a folder
 * changes one parentId and its content follows.
 */
export interface WarehouseNode {
  id: string;
  name: string;
  /** 1 folder, 2 file. */
  nodeType: 1 | 2;
  /**
   * Null for a node at the top level.
   */
  parentId: string | null;
  createTime: string;
}

/** What hangs on the files. The area of the waybill records puts its own functions here. */
export const fileContents = {
  // Until it is replaced, every file counts as empty.
  count: (_data: DataSet, _fileId: string): number => 0,
  /** Deletes what the files hold, or tells why it must stay. */
  remove: (_asker: Asker, _fileIds: readonly string[]): Response | undefined => undefined,
};

/**
 * The third entry decides the type: with a list, even an empty one, it is a folder, and without
 * one it is a file.
 */
type Seed = [name: string, days: number, content?: Seed[]];

const seeds: Seed[] = [
  ['嘉定仓 12月22日', -1],
  ['嘉定仓 12月21日 下午', -2],
  ['可复美套装', -3],
  ['净饮机 到货', -5],
  [
    '2026年12月',
    -22,
    [
      ['嘉定仓 12月20日', -3],
      ['嘉定仓 12月19日', -4],
      ['昆山仓 12月19日', -4],
      ['昆山仓 12月18日 晚班', -5],
      ['供应商直发', -12, [['苏泊尔 直发', -9], ['美的 直发', -11]]],
    ],
  ],
  ['2026年11月', -52, [['双十一 第一批', -41], ['双十一 第二批（含补发）', -39], ['嘉定仓 11月30日', -23]]],
  ['退货待查', -60, [['拒收退回 12月', -14]]],
  ['无主件：面单破损、找不到订单的包裹，月底统一核对后再归档', -70],
  ['2026年10月 已归档', -80, []],
];

/**
 * Callers change the returned array in place, so it must stay the same array and never be swapped
 * for a copy.
 */
export const warehouseNodes = seeded((): WarehouseNode[] => {
  const grow = (list: Seed[], parentId: string | null): WarehouseNode[] =>
    list.flatMap(([name, days, content], index) => {
      // The index within its own list spreads the times: the first entry gets 09:16:08, the ninth
      // 17:24:08, and a tenth would start again at hour 09 with 09:25:08.
      const node: WarehouseNode = {
        id: newId(),
        name,
        nodeType: content ? 1 : 2,
        parentId,
        createTime: moment(days, `${String(9 + (index % 9)).padStart(2, '0')}:${16 + index}:08`),
      };
      return [node, ...grow(content ?? [], node.id)];
    });
  return grow(seeds, null);
});

/**
 * The id goes through text, so a number from a request finds the node as well as a string does.
 */
export const findNode = (data: DataSet, id: unknown): WarehouseNode | undefined =>
  warehouseNodes(data).find((node) => node.id === text(id));

const deletedNodes = seeded((): WarehouseNode[] => []);

/** A file that was deleted is there again, and so are the folders in which it lay. */
export function restoreNode(data: DataSet, id: string | null): void {
  const node = deletedNodes(data).find((one) => one.id === id);
  // This also ends the climb: at the top the parent is null and no deleted node has that id, and a
  // folder that still stands needs nothing.
  if (!node || findNode(data, id)) return;
  warehouseNodes(data).unshift(node);
  // Only the line of parents comes back. If a folder was deleted with three files and one is
  // restored, the folder returns with that one file.
  restoreNode(data, node.parentId);
}

const childrenOf = (data: DataSet, parentId: string | null) => warehouseNodes(data).filter((node) => node.parentId === parentId);

/** These nodes and all that lies below them, each once. */
function withContent(data: DataSet, ids: readonly string[]): WarehouseNode[] {
  // A folder chosen together with a file inside it would otherwise give that file twice. Unknown
  // ids are passed over, and a parent comes before its content.
  const found = new Set<WarehouseNode>();
  const add = (node: WarehouseNode | undefined): void => {
    if (!node || found.has(node)) return;
    found.add(node);
    childrenOf(data, node.id).forEach(add);
  };
  ids.forEach((one) => add(findNode(data, one)));
  return [...found];
}

/** The ids of the files among these nodes and below them, for lists and exports that take folders and files alike. */
export const filesIn = (data: DataSet, ids: readonly string[]): string[] =>
  withContent(data, ids)
    .filter(({ nodeType }) => nodeType === 2)
    .map((node) => node.id);

/**
 * Children are counted one level deep, and a folder shows 0 records rather than the sum of its
 * files.
 */
const withCounts = (data: DataSet, node: WarehouseNode) => ({
  ...node,
  childCount: node.nodeType === 1 ? childrenOf(data, node.id).length : 0,
  barcodeCount: node.nodeType === 2 ? fileContents.count(data, node.id) : 0,
});

/** What keeps a node from bearing a name at a place. */
function nameError(data: DataSet, name: string, parentId: string | null, own?: WarehouseNode): string | undefined {
  if (!name) return '名称不能为空';
  if (name.length > 40) return '名称最多 40 个字';
  // Names must differ only within one parent, where folders and files share them. The node itself
  // is left out, so it can keep its name when renamed or moved within its place.
  const taken = childrenOf(data, parentId).some((node) => node !== own && node.name === name);
  return taken ? `当前目录下已有“${name}”` : undefined;
}

/**
 * Made anew for each refusal, since the body of a Response can be read only once.
 */
const gone = (): Response => refuse('文件夹或文件不存在，请刷新后重试');

function create(data: DataSet, { name, nodeType, parentId }: Params): Response {
  const parent = parentId === undefined ? undefined : findNode(data, parentId);
  // A missing parentId means the top level, but one that is given must lead to a folder that
  // exists.
  if (parentId !== undefined && parent?.nodeType !== 1) return gone();
  // New folders arise only at the top, yet deeper ones exist: the seeds hold one, and move can put
  // a folder into another. Code that walks the tree can't count on two levels.
  if (parent && nodeType === 1) return refuse('文件夹下不能再建文件夹');
  const place = parent?.id ?? null;
  const error = nameError(data, text(name), place);
  if (error) return refuse(error);
  warehouseNodes(data).unshift({ id: newId(), name: text(name), nodeType: nodeType as 1 | 2, parentId: place, createTime: moment() });
  return ok(null, '创建成功');
}

function move(data: DataSet, ids: readonly string[], targetId: string | null): Response {
  const nodes = ids.map((one) => findNode(data, one));
  // A single unknown id refuses the whole move, and all checks run before the first parentId is
  // changed. A null target is the top level.
  if (nodes.includes(undefined) || (targetId !== null && findNode(data, targetId)?.nodeType !== 1)) return gone();
  // The moved nodes themselves are among their content, so this covers both cases. A folder placed
  // below itself would form a ring that can't be reached from the top.
  if (withContent(data, ids).some((node) => node.id === targetId)) return refuse('不能移动到自身或子级文件夹');
  const error = nodes.map((node) => nameError(data, node!.name, targetId, node)).find(Boolean);
  if (error) return refuse(error);
  for (const node of nodes) node!.parentId = targetId;
  return ok(null, '移动成功');
}

const root = '/quenta/warehouse/group';

export const warehouseNodeArea = newArea()
  .get(`${root}/list`, (c) => {
    const { data, params } = c.var;
    const wanted = text(params.keyword).toLowerCase();
    // The keyword is looked for among the direct children of one parent, not in the folders below
    // them.
    const found = childrenOf(data, text(params.parentId) || null).filter(({ name }) => name.toLowerCase().includes(wanted));
    return ok(found.map((node) => withCounts(data, node)));
  })
  .get(`${root}/all`, (c) => ok(warehouseNodes(c.var.data).map((node) => withCounts(c.var.data, node))))
  .get(`${root}/folder/list`, (c) => ok(warehouseNodes(c.var.data).filter(({ nodeType }) => nodeType === 1)))
  .post(
    `${root}/create`,
    needs('warehouseBarcode:create'),
    takes({ name: string, nodeType: oneOf(1, 2), parentId: maybe(idNumber) }),
    (c) => create(c.var.data, c.var.params),
  )
  .post(`${root}/rename`, needs('warehouseBarcode:create'), takes({ id: idNumber, name: string }), (c) => {
    const { data, params } = c.var;
    const node = findNode(data, params.id);
    if (!node) return gone();
    const error = nameError(data, text(params.name), node.parentId, node);
    if (error) return refuse(error);
    node.name = text(params.name);
    return ok(null, '修改成功');
  })
  .post(
    `${root}/move`,
    needs('warehouseBarcode:create'),
    takes({ ids: idsArray, targetParentId: { name: 'ID 数字或 null', fits: (value) => value === null || idNumber.fits(value) } }),
    (c) => move(c.var.data, idList(c.var.params.ids), c.var.params.targetParentId === null ? null : text(c.var.params.targetParentId)),
  )
  .post(`${root}/delete`, needs('warehouseNode:delete'), (c) => {
    const { data, body } = c.var;
    // The body is the bare list of ids, so it is checked here by hand.
    if (!idsArray.fits(body)) return refuse(`请求体应为${idsArray.name}`);
    const doomed = withContent(data, idList(body));
    if (doomed.length === 0) return gone();
    // The content goes first because it may refuse, and then the catalogue must still be whole.
    // Folders are left out, as records hang on files.
    const refusal = fileContents.remove(c.var, doomed.filter(({ nodeType }) => nodeType === 2).map((node) => node.id));
    if (refusal) return refusal;
    const kept = warehouseNodes(data).filter((node) => !doomed.includes(node));
    // Emptied and refilled in place, because the other functions work on this same array.
    warehouseNodes(data).splice(0, Infinity, ...kept);
    // Kept so that restoreNode can bring back a file and its folders.
    deletedNodes(data).push(...doomed);
    return ok(null, '删除成功');
  });
