/** Taking single goods from a spreadsheet into the library: one task per user, a step further with each look at it. */
import { needs, newArea, ok, refuse } from '../area.ts';
import { download } from '../exports.ts';
import { readSheet, recordsIn } from '../sheets.ts';
import { seeded, type DataSet } from '../store.ts';
import { addGoods, goods } from './goods.ts';

/**
 * The Chinese keys are the headers looked for in the sheet, the values are the field names of a
 * Row. The same keys, in this order, make the header row of the template, so a column added or
 * moved here also needs its place in the template's sample row.
 */
const columns = {
  商品名称: 'goodsName',
  商品条码: 'barcode',
  商品类型: 'goodsType',
  商品明细: 'detail',
  商品图片: 'img',
} as const;

type Row = Partial<Record<(typeof columns)[keyof typeof columns], string>>;

interface ImportTask {
  status: 'PREPARING' | 'RUNNING' | 'COMPLETED' | 'ERROR';
  step: string;
  percent: number;
  total: number;
  processed: number;
  success: number;
  fail: number;
  failures: { rowNum: number; goodsName: string; barcode: string; reason: string }[];
  errorMessage?: string;
}

interface Running {
  task: ImportTask;
  rows: Row[];
}

/** By user id. */
const imports = seeded(() => new Map<string, Running>());

/**
 * Undefined rows mean that the sheet could not be read, an empty list that it has no data. Both
 * start as ERROR with their own message, and goOn leaves such a task alone.
 */
const newTask = (rows: Row[] | undefined): ImportTask => ({
  status: rows?.length ? 'PREPARING' : 'ERROR',
  step: rows?.length ? '正在准备导入...' : '',
  percent: 0,
  total: rows?.length ?? 0,
  processed: 0,
  success: 0,
  fail: 0,
  failures: [],
  ...(!rows?.length && { errorMessage: rows ? '表格中没有数据' : '无法读取文件，请使用导入模板' }),
});

/**
 * The first reason found wins, so a row without name and barcode is only told of its name. An
 * empty goods type passes; a filled one has to be 单品 or 1.
 */
function refusalOf(data: DataSet, { goodsName, barcode, goodsType }: Row): string | undefined {
  if (!goodsName) return '商品名称为空';
  if (!barcode) return '商品条码为空';
  if (goodsType && !['单品', '1'].includes(goodsType)) return '只能导入单品';
  return goods(data).some((item) => item.barcode === barcode) ? '商品条码已存在' : undefined;
}

/** A third of the rows at a time, so that the progress can be seen. */
function goOn(data: DataSet, { task, rows }: Running): void {
  if (task.status !== 'PREPARING' && task.status !== 'RUNNING') return;
  // The slice starts at what is already processed. With 7 rows a step takes ceil(7 / 3) = 3, so
  // three looks handle 3, 3 and 1.
  const next = rows.slice(task.processed, task.processed + Math.ceil(rows.length / 3));
  for (const row of next) {
    const reason = refusalOf(data, row);
    task.processed++;
    // The counter has been raised already and one more is added for the header row: the first
    // record is reported as row 2, the way a user sees it in the sheet.
    if (reason) task.failures.push({ rowNum: task.processed + 1, goodsName: row.goodsName ?? '', barcode: row.barcode ?? '', reason });
    else addGoods(data, { goodsName: row.goodsName, barcode: row.barcode, detail: row.detail ?? '', img: row.img ?? '' });
  }
  task.fail = task.failures.length;
  task.success = task.processed - task.fail;
  // The total cannot be 0 here, because a task without rows is in ERROR and has left at the top.
  task.percent = Math.round((task.processed / task.total) * 100);
  task.status = task.processed < task.total ? 'RUNNING' : 'COMPLETED';
  task.step = task.status === 'RUNNING' ? `正在导入第 ${task.processed} / ${task.total} 行` : '导入完成';
}

const root = '/quenta/qntGoodsLibraryImport';

export const goodsImport = newArea()
  .get(`${root}/template`, () =>
    download('商品库导入模板.xlsx', [Object.keys(columns), ['苏打水 500ml*24 瓶', '6900000000017', '单品', '整箱', '']]),
  )
  .post(`${root}/startImport`, needs('goodsLibrary:import'), async (c) => {
    const { file } = c.var.params;
    if (!(file instanceof File) || !/\.xlsx?$/i.test(file.name)) return refuse('请上传 xls 或 xlsx 文件');
    // Only an unfinished task blocks a new one; a completed or failed one is replaced below.
    const running = imports(c.var.data).get(c.var.user.id)?.task.status;
    if (running === 'PREPARING' || running === 'RUNNING') return refuse('已有导入任务正在进行');
    const sheet = await readSheet(file);
    const rows = sheet && recordsIn(sheet, columns);
    const task = newTask(rows);
    // A failed task is stored too, so that taskStatus can still show its message.
    imports(c.var.data).set(c.var.user.id, { task, rows: rows ?? [] });
    return ok({ ...task });
  })
  .get(`${root}/taskStatus`, (c) => {
    const running = imports(c.var.data).get(c.var.user.id);
    if (!running) return ok(null);
    // Asking for the status is what moves the import on: no rows are handled between two looks,
    // and the first look already takes a third.
    goOn(c.var.data, running);
    return ok(running.task);
  })
  .post(`${root}/clearTask`, (c) => {
    // Drops the task in whatever state it is. Rows not yet handled are then never imported, while
    // goods already added are not touched here.
    imports(c.var.data).delete(c.var.user.id);
    return ok(null);
  });
