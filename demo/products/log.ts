/** Changes of products, each with a line in the product's change log. */
import type { Product } from '../../src/api/product.ts';
import { newArea, ok, type DemoEnv } from '../area.ts';
import { id, number, takes } from '../forms.ts';
import { pageOf } from '../list.ts';
import { findProduct, noProduct, type StoredProduct } from '../products.ts';
import { moment, newId, seeded } from '../store.ts';
import { productFields, readField } from './fields.ts';

type Event = 'CREATE' | 'UPDATE' | 'DELETE' | 'IMPORT' | 'COPY';

interface LogEntry {
  id: string;
  eventType: Event;
  gmtCreate: string;
  operatorName: string;
  functionName: string;
  sourceType: string;
  /** JSON. */
  changedFields: string;
}

interface Change {
  field_label: string;
  before: unknown;
  after: unknown;
}

const logs = seeded(() => new Map<number, LogEntry[]>());

const entry = (
  eventType: Event,
  functionName: string,
  changes: Record<string, Change> = {},
  { time = moment(), by = '周岚' } = {},
): LogEntry => ({
  id: newId(),
  eventType,
  gmtCreate: time,
  operatorName: by,
  functionName,
  sourceType: 'ADMIN',
  changedFields: Object.keys(changes).length > 0 ? JSON.stringify(changes) : '',
});

/** What happened to a product before anybody looked; some have a long history. */
function historyOf(product: StoredProduct): LogEntry[] {
  const start = Date.parse(product.gmtCreate.replace(' ', 'T'));
  const count = product.id % 9 === 5 ? 43 : product.id % 4;
  const changes = Array.from({ length: count }, (_, index) => {
    const quota = 20_000 + index * 5000;
    const age = (Date.now() - start) * (1 - (index + 1) / (count + 1));
    return entry(
      'UPDATE',
      index % 3 ? '批量上下架' : '额度设置',
      index % 3
        ? { hasShelf: { field_label: '上架状态', before: index % 2 ? '已上架' : '已下架', after: index % 2 ? '已下架' : '已上架' } }
        : { totalLimitMoney: { field_label: '总额度', before: index ? quota : null, after: quota + 15_000 } },
      { time: moment(-age / 86_400_000), by: index % 2 ? '陈思远' : '周岚' },
    );
  });
  return [...changes.reverse(), entry('CREATE', '新增产品', {}, { time: product.gmtCreate })];
}

/** Whose doing it is, and in which data. */
export type Asker = Pick<DemoEnv['Variables'], 'data' | 'user'>;

function logOf({ data }: Pick<Asker, 'data'>, product: StoredProduct): LogEntry[] {
  const log = logs(data).get(product.id) ?? historyOf(product);
  logs(data).set(product.id, log);
  return log;
}

const births = new Set<Event>(['CREATE', 'IMPORT', 'COPY']);

/** Writes down what happened to a product, or to what hangs on it. */
export function writeDown(asker: Asker, product: StoredProduct, event: Event, where: string, changes: Record<string, Change> = {}) {
  const log = births.has(event) ? [] : logOf(asker, product);
  log.unshift(entry(event, where, changes, { by: asker.user.realname }));
  logs(asker.data).set(product.id, log);
}

/** Gives products new values. Nothing is written down for those that had them already. */
export function change(asker: Asker, products: readonly StoredProduct[], values: Partial<Product>, where: string): void {
  for (const product of products) {
    const read = (name: string, value: unknown) => readField(asker.data, name, value);
    const changes = Object.entries(values)
      .map(([name, after]) => [name, read(name, product[name]), read(name, after)] as const)
      .filter(([, before, after]) => before !== after)
      .map(([name, before, after]) => {
        return [name, { field_label: productFields[name]?.label ?? name, before: before || null, after: after || null }];
      });
    Object.assign(product, values);
    if (changes.length === 0) continue;
    product.gmtModified = moment();
    writeDown(asker, product, 'UPDATE', where, Object.fromEntries(changes));
  }
}

export const productLog = newArea().post(
  '/quenta/qntProduct/auditLogs',
  takes({ productId: id, pageNo: number, pageSize: number }),
  (c) => {
    const product = findProduct(c.var.data, c.var.params.productId);
    return product ? ok(pageOf(logOf(c.var, product), c.var.params)) : noProduct();
  },
);
