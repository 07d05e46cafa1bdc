/** The server's export tasks: any area queues one, the export records list and hand them out. */
import { idList, newArea, ok, refuse, text } from './area.ts';
import { pageOf } from './list.ts';
import { writeWorkbook, type Sheet } from './sheets.ts';
import { moment, newId, seeded, type DataSet } from './store.ts';

interface ExportRecord {
  id: string;
  filename: string;
  type: string;
  category: string;
  /** 1 running, 2 ready, 3 failed, 4 expired. */
  status: number;
  createTime: string;
  remark: string;
}

interface ExportTask extends ExportRecord {
  sheet: Sheet;
}

const exportTasks = seeded((): ExportTask[] => {
  const sheet = [['订单号', '产品', '金额'], ['2610458830127745', '净饮一体机 X3', 1899]];
  const task = (days: number, time: string, filename: string, category: string, status = 2, remark = ''): ExportTask => {
    return { id: newId(), filename, type: 'csv', category, status, remark, createTime: moment(days, time), sheet };
  };
  const daily = (_: unknown, index: number) => task(-41 - index, '18:40:00', `订单导出_日报 ${30 - index}.csv`, '订单导出', 4);
  return [
    task(-1, '18:42:10', '订单导出_每日对账.csv', '订单导出'),
    task(-3, '10:05:33', '产品导出.csv', '产品导出'),
    task(-6, '21:17:48', '订单图片_待审核.csv', '订单图片导出', 3, '数据量超过 5 万行，请缩小筛选范围后重试'),
    // A program may open it, the app can't.
    { ...task(-8, '11:30:00', '订单图片_10月.zip', '订单图片导出'), type: '.ZIP' },
    task(-40, '09:00:02', '入库明细.csv', '入库导出', 4),
    ...Array.from({ length: 22 }, daily),
  ];
});

/** The file is ready after the records have been looked at once. */
export function queueExport(data: DataSet, category: string, sheet: Sheet, { name = '', type = 'csv' } = {}): Response {
  const filename = `${name || `${category}_${moment().replace(/\D/g, '')}`}.${type}`;
  const task = { id: newId(), filename, type, category, status: 1, createTime: moment(), remark: '', sheet };
  exportTasks(data).unshift(task);
  return ok(null, '导出任务已提交');
}

/** A sheet as a file, for what is downloaded directly: a workbook, or a text for names that end in ".csv". */
export function download(filename: string, sheet: Sheet): Response {
  const isText = filename.endsWith('.csv');
  return new Response(isText ? toCsv(sheet) : new Uint8Array(writeWorkbook(sheet)), {
    headers: {
      'Content-Type': isText ? 'text/csv; charset=utf-8' : 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
      'Content-Disposition': `attachment; filename*=UTF-8''${encodeURIComponent(filename)}`,
    },
  });
}

function toCsv(sheet: Sheet): string {
  const cell = (value: Sheet[number][number]) => {
    const content = String(value ?? '');
    // A text that a spreadsheet would take for a formula stays a text.
    const safe = typeof value === 'string' && /^[=+\-@\t\r]/.test(content) ? `'${content}` : content;
    return /[",\r\n]/.test(safe) ? `"${safe.replaceAll('"', '""')}"` : safe;
  };
  return `\uFEFF${sheet.map((row) => row.map(cell).join(',')).join('\r\n')}`;
}

export const exportArea = newArea()
  .get('/sys/sysExport/list', (c) => {
    const tasks = exportTasks(c.var.data);
    const records = tasks.map((task) => ({ ...task, sheet: undefined }));
    for (const task of tasks) if (task.status === 1) task.status = 2;
    return ok(pageOf(records, c.var.params));
  })
  .get('/sys/sysExport/downloadFile', (c) => {
    const task = exportTasks(c.var.data).find((one) => one.id === text(c.var.params.id));
    return task?.status === 2 ? download(task.filename, task.sheet) : refuse('文件不存在', 404);
  })
  .delete('/sys/sysExport/delete', (c) => {
    const tasks = exportTasks(c.var.data);
    const index = tasks.findIndex((one) => idList(c.var.params.id).includes(one.id));
    if (index < 0) return refuse('记录不存在');
    tasks.splice(index, 1);
    return ok(null, '删除成功');
  });
