/** Takes parcels in from a spreadsheet: one task per user, a third of its rows further with each look at it. */
import { needs, newArea, ok, refuse, text } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { id, takes } from '../forms.ts';
import { addGoods, goods } from '../goods/goods.ts';
import { readSheet, recordsIn } from '../sheets.ts';
import { moment, newId, seeded } from '../store.ts';
import { changeGoods, isTaken, takeIn } from './changes.ts';
import { matchParcels } from './matching.ts';
import { findNode, warehouseNodes } from './nodes.ts';
import { newItem, parcels, setsOf, type Parcel, type ParcelItem } from './parcels.ts';
import { remainderOf, setsIn } from './schemes.ts';

/**
 * Headings of the sheet and the field each one fills. Row is derived from this, so a new heading
 * here also becomes a field there.
 */
const columns = { 物流单号: 'barcode', 商品明细: 'details', 问题备注: 'remark' } as const;
/**
 * Any cell may be missing, which is why takeRow reads each through text.
 */
type Row = Partial<Record<(typeof columns)[keyof typeof columns], string>>;

/**
 * Each row handled ends as exactly one of success, failure or duplicate. An overwritten parcel is
 * counted among the successes as well, and mergedSchemeCount counts sets, not rows.
 */
interface ImportTask {
  taskId: string;
  /** 0 runs, 1 is over. */
  status: 0 | 1;
  totalCount: number;
  processedCount: number;
  successCount: number;
  failureCount: number;
  duplicateCount: number;
  overwrittenCount: number;
  mergedSchemeCount: number;
  createdGoodsCount: number;
  failures: { barcode: string; reason: string }[];
  message: string;
}

/**
 * What was chosen at upload stays fixed for the whole run; only the counters and messages inside
 * `task` change.
 */
interface Running {
  readonly task: ImportTask;
  readonly rows: readonly Row[];
  readonly groupId: string;
  readonly isForced: boolean;
  readonly merges: boolean;
  readonly createsGoods: boolean;
}

/** By user id. */
const imports = seeded(() => new Map<string, Running>());

/** "690001*2、690002": barcodes with their pieces. */
function itemsOf({ data }: Asker, { task, createsGoods }: Running, details: string): ParcelItem[] | string {
  // The result is either the lines or, as a string, the reason why the row fails. takeRow tells
  // them apart by typeof.
  const items: ParcelItem[] = [];
  for (const part of details.split(/[,，;；、\s]+/).filter(Boolean)) {
    // "690001*2" gives 690001 and 2. Only a sign followed by nothing but digits up to the end
    // counts, so "12x34x5" means 5 pieces of "12x34". Without such an ending the whole part is the
    // barcode, with one piece.
    const [, barcode = part, count = '1'] = /^(.+?)[*×xX](\d+)$/.exec(part) ?? [];
    let known = goods(data).find((item) => item.barcode === barcode);
    if (!known && !createsGoods) return `商品 ${barcode} 不在商品库中`;
    if (!known) {
      // The sheet has no names, so the barcode serves as the name of the new goods.
      known = addGoods(data, { goodsName: barcode, barcode });
      task.createdGoodsCount++;
    }
    items.push(newItem({ barcode, goodsName: known.goodsName, componentGoodsId: String(known.id), count: Number(count) }));
  }
  return items.length > 0 ? items : '商品明细为空';
}

/**
 * Gives the parcel that was taken in or overwritten. Otherwise it gives undefined, and the task
 * has already noted the failure or the duplicate.
 */
function takeRow(asker: Asker, running: Running, row: Row): Parcel | undefined {
  const { data, user } = asker;
  const { task, groupId, isForced, merges } = running;
  // Blanks inside the number go too: "sf 777 000" is read as SF777000.
  const barcode = text(row.barcode).replace(/\s/g, '').toUpperCase();
  const fail = (reason: string): undefined => void task.failures.push({ barcode, reason });
  if (!barcode) return fail('物流单号为空');
  const stored = parcels(data).find((parcel) => parcel.barcode === barcode);
  // Force helps only where a record with this very barcode exists. A number taken in some other
  // way stays a duplicate.
  if (isTaken(data, barcode) && !(stored && isForced)) return void task.duplicateCount++;
  // Comes before itemsOf, which may add goods to the library; a row that is refused here leaves
  // none behind.
  if (stored?.settleLocked) return fail('已生成结算单，不能覆盖');
  const items = itemsOf(asker, running, text(row.details));
  if (typeof items === 'string') return fail(items);

  // The first scheme of which the goods make at least one set is used, and only that one per row.
  const scheme = merges ? goods(data).find((item) => item.goodsType === 2 && setsIn(items, item) > 0) : undefined;
  const sets = scheme ? setsIn(items, scheme) : 0;
  task.mergedSchemeCount += sets;
  const made = scheme && setsOf(scheme, sets);
  // Pieces that are left over from the sets stay in the parcel as lines of their own.
  const rest = scheme ? remainderOf(items, [{ scheme, sets }]) : items;
  const remark = text(row.remark);
  const goodsIn = { items: [...(made?.items ?? []), ...rest], schemeSnapshots: made?.schemeSnapshots ?? [] };
  // What a row sets on new and overwritten parcels alike. A row without a remark therefore also
  // takes the problem mark off an existing parcel.
  const content = {
    remark,
    isProblem: remark ? 1 : 0,
    lastScanTime: moment(),
  } satisfies Partial<Parcel>;
  const parcel: Parcel = stored ?? {
    id: newId(),
    barcode,
    groupId,
    creatorId: user.id,
    firstScanTime: moment(),
    matchTime: '',
    scanPhoto: '',
    shortageCount: 0,
    shortageEvidence: '',
    settleLocked: false,
    aiCheckStatus: 0,
    aiCheckFailReason: '',
    deleteTime: '',
    ...goodsIn,
    ...content,
  };
  if (stored) {
    // The overwritten record keeps its id, its file and its first scan time: the group chosen for
    // the import applies to new parcels only. Its goods go through changeGoods, not through this
    // assignment.
    Object.assign(stored, content);
    changeGoods(asker, stored, goodsIn, 'IMPORT_OVERRIDE', '表格导入');
    task.overwrittenCount++;
  } else takeIn(asker, parcel, 'IMPORT', '表格导入');
  task.successCount++;
  return parcel;
}

/**
 * One step of the import. Nothing runs between two calls, so a task that nobody asks for stands
 * still.
 */
function goOn(asker: Asker, running: Running): void {
  const { task, rows } = running;
  if (task.status !== 0) return;
  // Rounded up, so that even one row moves on: 10 rows go as 4, 4 and 2, and 4 rows as 2 and 2.
  const next = rows.slice(task.processedCount, task.processedCount + Math.ceil(rows.length / 3));
  // Matching waits until all rows of the step are stored. Rows that gave no parcel turn into an
  // empty array and drop out.
  matchParcels(asker, next.flatMap((row) => takeRow(asker, running, row) ?? []));
  // Moved on only now, as the slice above starts from the old value. Status and message below
  // depend on the new one.
  task.processedCount += next.length;
  task.failureCount = task.failures.length;
  if (task.processedCount >= task.totalCount) task.status = 1;
  task.message = task.status === 0 ? `正在导入第 ${task.processedCount} / ${task.totalCount} 行` : '导入完成';
}

const root = '/quenta/warehouse/barcode/import';

export const parcelImportArea = newArea()
  .post(root, needs('warehouseBarcode:import'), async (c) => {
    const { data, params, user } = c.var;
    if (!(params.file instanceof File) || !/\.xlsx?$/i.test(params.file.name)) return refuse('请上传 xls 或 xlsx 文件');
    // Only a running task blocks the user; one that is over gets replaced by the next.
    if (imports(data).get(user.id)?.task.status === 0) return refuse('已有导入任务正在进行');
    const sheet = await readSheet(params.file);
    const rows = sheet && recordsIn(sheet, columns);
    // An unreadable file gives no rows at all, a readable one without data gives an empty list;
    // each has its own message.
    if (!rows?.length) return refuse(rows ? '表格中没有数据' : '无法读取文件，请检查格式');

    let groupId = text(params.groupId);
    if (text(params.customGroup) === 'true') {
      // Making a new file needs its own permission besides the one for the import.
      if (!user.permissions.has('warehouseBarcode:create')) return refuse('暂无新建文件权限');
      const [folderName, fileName] = [text(params.folderName), text(params.fileName)];
      if (!fileName) return refuse('新建分组需要填写文件名');
      const nodes = warehouseNodes(data);
      // Looks for a node with the same name, type and parent before making one, so importing twice
      // into the same names doesn't double them. An empty parentId counts as the top level, like
      // null.
      const added = (name: string, nodeType: 1 | 2, parentId: string | null) => {
        const known = nodes.find((node) => node.name === name && node.nodeType === nodeType && (node.parentId || null) === parentId);
        if (known) return known.id;
        // Fields not named here are taken over from the first node.
        const node = { ...nodes[0]!, id: newId(), name, nodeType, parentId, createTime: moment() };
        nodes.unshift(node);
        return node.id;
      };
      // The inner call runs first, because the file needs the id of its folder. Without a folder
      // name the file goes to the top level.
      groupId = added(fileName, 2, folderName ? added(folderName, 1, null) : null);
    }
    // Holds for a chosen file and a newly made one; a folder or an unknown id is refused.
    if (findNode(data, groupId)?.nodeType !== 2) return refuse('目标文件不存在，请刷新后重试');
    const task: ImportTask = {
      taskId: newId(),
      status: 0,
      totalCount: rows.length,
      processedCount: 0,
      successCount: 0,
      failureCount: 0,
      duplicateCount: 0,
      overwrittenCount: 0,
      mergedSchemeCount: 0,
      createdGoodsCount: 0,
      failures: [],
      message: '导入任务已提交，正在后台执行…',
    };
    // Only stored here. The first rows are taken in when the result is first asked for.
    imports(data).set(user.id, {
      task,
      rows,
      groupId,
      isForced: text(params.forceOverride) === 'true',
      merges: ['COMPLETE', 'PARTIAL'].includes(text(params.schemeMergeMode)),
      createsGoods: text(params.autoCreateGoods) === 'true',
    });
    return ok({ ...task });
  })
  .get(`${root}/running`, (c) => {
    // Merely tells of a task that still runs, without moving it on; asking for the result does
    // that.
    const running = imports(c.var.data).get(c.var.user.id);
    return ok(running?.task.status === 0 ? running.task : null);
  })
  .get(`${root}/result`, takes({ taskId: id }), (c) => {
    const running = imports(c.var.data).get(c.var.user.id);
    if (running?.task.taskId !== text(c.var.params.taskId)) return refuse('导入任务不存在');
    // Once the task is over this does nothing, so further looks give the same final counts.
    goOn(c.var, running);
    return ok(running.task);
  });
