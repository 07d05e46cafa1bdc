/** New products from a spreadsheet. */
import { needs, newArea, ok, refuse } from '../area.ts';
import { download } from '../exports.ts';
import { readSheet, recordsIn } from '../sheets.ts';
import { writeDown } from './log.ts';
import { addProduct } from './products.ts';

/**
 * The keys are the headings of the sheet and the values the product fields they fill. The template
 * below takes its heading row from the same keys, so a renamed column changes in both places at
 * once.
 */
const columns = {
  产品名: 'name',
  产品编码: 'productCode',
  描述: 'description',
  商品条码: 'barcode',
  总额度: 'totalLimitMoney',
  默认折扣: 'discount',
} as const;

/** Open to everybody, as on a host for static files. */
export const productTemplate = newArea().get('/templates/产品导入模板.xls', () =>
  download('产品导入模板.xls', [Object.keys(columns), ['苏打水 500ml*24 瓶', 'VP-001', '', '6900000000017', 100_000, 0.92]]),
);

export const productImport = newArea().post('/quenta/qntProduct/importExcel', needs('product:import'), async (c) => {
  const { file } = c.var.params;
  if (!(file instanceof File) || !/\.xlsx?$/i.test(file.name)) return refuse('请上传 xls 或 xlsx 文件');
  const sheet = await readSheet(file);
  if (!sheet) return refuse('无法读取文件，请使用导入模板');
  const rows = recordsIn(sheet, columns);
  // A missing quota or discount counts as 0 and passes; text such as 很多 becomes NaN and marks the
  // row as wrong. Every row is checked before the first product is added, so a bad row leaves
  // nothing half imported.
  const wrong = rows.findIndex(({ name, totalLimitMoney, discount }) => !name || [totalLimitMoney, discount].some((value) => Number.isNaN(Number(value ?? 0))));
  // Adding 2 turns the index into the row seen in the sheet: one for the heading row, one because
  // rows count from 1. Index 1 is row 3.
  if (wrong >= 0) return refuse(`第 ${wrong + 2} 行有误：产品名必填，总额度和默认折扣须为数字`);
  if (rows.length === 0) return refuse('表格中没有数据');
  for (const { name = '', totalLimitMoney, discount, ...texts } of rows) {
    // Each product goes to the front of the list, so the last row of the sheet ends up first. A
    // blank quota becomes 100,000 and a blank discount null.
    const product = addProduct(c.var.data, {
      ...texts,
      name,
      totalLimitMoney: Number(totalLimitMoney) || 100_000,
      discount: discount ? Number(discount) : null,
    });
    writeDown(c.var, product, 'IMPORT', '导入产品');
  }
  return ok(null, `成功导入 ${rows.length} 个产品`);
});
