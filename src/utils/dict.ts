/** Server dictionaries: the stable ones live in a cache for a day, the others are read each time. */
import { readStorage, removeStorage, writeStorage } from '@/platform/storage';
import { apiGet, isInBackground, type CallOptions, type ResponseEnvelope } from './request';

export interface DictItem {
  value?: string | number | null;
  text?: string;
  title?: string;
  itemText?: string;
  itemValue?: string | number | null;
}

export interface SelectOption {
  label: string;
  value: string;
  /** A second, smaller line. */
  sub?: string;
  /** Levels below the top of a tree. */
  depth?: number;
  /** Found by these words too. */
  keywords?: string | readonly string[];
}

interface CachedItem {
  text: string;
  value: string;
}

interface DictCacheRecord {
  v: 2;
  /** Time of the last refresh of all dictionaries; 0 = never. */
  savedAt: number;
  dicts: Record<string, CachedItem[]>;
  updatedAt: Record<string, number>;
}

export const invoiceTitleDictCode = 'velquo_invoice_title,company_name,id,sys_org_code=_sys_org_code_';
export const sysUserDictCode = 'sys_user,realname,id,org_code=_sys_org_code_';
export const employeeDictCode = 'qnt_employee,realname,sys_user_id,sys_org_code=_sys_org_code_ and del_flag = 0';

const storageKey = 'quenta_admin_dict_cache_v1';
const dictCacheTtl = 86_400_000;
const flushDelay = 300;
const refreshPause = 60_000;

/** Change with the business's data, so every read asks the server. */
const uncachedDictCodes = new Set([
  'all_sys_depart',
  'all_channel_boss',
  'all_project_boss',
  'all_content_boss',
  'all_operators',
  'all_qnt_user',
  'all_depart_qnt_user',
  'all_qnt_user_type',
  'all_view_product',
  'query_order_status',
  'query_can_update_order_status',
  'all_plat_match_status',
  'all_refund_cal_way',
  'all_order_source',
  'query_financial_tag',
  'shouhuo_product_with_type',
]);
const uncachedDictCodePrefixes = [
  'all_employee_',
  'all_export_bank',
  'all_admin_pay_bank',
  'all_project',
  'all_view_project',
  'all_product',
];

export function isCacheableDictCode(code: string): boolean {
  const name = code.trim();
  const namesTable = code.includes(',') || /\s(where|order\s+by)\s/i.test(code);
  return (
    name !== '' &&
    !namesTable &&
    !uncachedDictCodes.has(name) &&
    !uncachedDictCodePrefixes.some((prefix) => name.startsWith(prefix))
  );
}

/** The path segment of a code. The server decodes a "%" twice. */
export function encodeDictCodePath(code: string | null | undefined): string {
  return encodeURI((code ?? '').replaceAll('%', '%25'))
    .replaceAll('?', '%3F')
    .replaceAll('#', '%23');
}

const emptyRecord = (): DictCacheRecord => ({ v: 2, savedAt: 0, dicts: {}, updatedAt: {} });
const isFresh = (time: number | undefined): boolean => Boolean(time) && Date.now() - time! <= dictCacheTtl;

let record: DictCacheRecord | undefined;
let flushTimer: ReturnType<typeof setTimeout> | undefined;

function loadDictCache(): DictCacheRecord {
  record ??= storedRecord() ?? emptyRecord();
  return record;
}

function storedRecord(): DictCacheRecord | undefined {
  try {
    const stored = JSON.parse(readStorage(storageKey)) as Partial<DictCacheRecord>;
    if (stored.v !== 2 || typeof stored.dicts !== 'object' || !stored.dicts) return undefined;
    return { ...emptyRecord(), ...stored } as DictCacheRecord;
  } catch {
    return undefined;
  }
}

function flushDictCache(): void {
  clearTimeout(flushTimer);
  flushTimer = undefined;
  if (record) writeStorage(storageKey, JSON.stringify(record));
}

function scheduleDictCacheFlush(): void {
  flushTimer ??= setTimeout(flushDictCache, flushDelay);
}

/** Forgets every list, also the one in memory: the next account may see others. */
export function resetDictCache(): void {
  clearTimeout(flushTimer);
  flushTimer = undefined;
  record = undefined;
  generation++;
  running = undefined;
  lastFailure = 0;
  removeStorage(storageKey);
}

function readCachedDict(code: string): CachedItem[] | null {
  if (!isCacheableDictCode(code)) return null;
  const { dicts, updatedAt } = loadDictCache();
  const items = dicts[code];
  if (!items) return null;
  if (isFresh(updatedAt[code])) return items.map((item) => ({ ...item }));
  delete dicts[code];
  delete updatedAt[code];
  scheduleDictCacheFlush();
  return null;
}

function storeCachedDict(code: string, items: DictItem[]): void {
  const { dicts, updatedAt } = loadDictCache();
  dicts[code] = items.map(normalized);
  updatedAt[code] = Date.now();
  scheduleDictCacheFlush();
}

function normalized(item: DictItem): CachedItem {
  return {
    text: item.text || item.title || item.itemText || '',
    value: String(item.value ?? item.itemValue ?? ''),
  };
}

export function fetchDictItems(code: string, options?: CallOptions): Promise<ResponseEnvelope<DictItem[]>> {
  return apiGet<DictItem[]>(`/sys/dict/getDictItems/${encodeDictCodePath(code)}`, undefined, options);
}

let running: Promise<boolean> | undefined;
let lastFailure = 0;
/** Grows with each reset; a reply to an earlier one belongs to another account. */
let generation = 0;

/** Brings all dictionaries at once when the last time is a day ago; true when the cache is fresh. */
export function refreshAllDicts(): Promise<boolean> {
  if (isFresh(loadDictCache().savedAt)) return Promise.resolve(true);
  if (running) return running;
  if (Date.now() - lastFailure < refreshPause) return Promise.resolve(false);
  const refresh = fetchAllDicts(generation).finally(() => {
    if (running === refresh) running = undefined;
  });
  running = refresh;
  return refresh;
}

async function fetchAllDicts(asked: number): Promise<boolean> {
  const reply = await apiGet<Record<string, DictItem[]>>(
    '/sys/dict/queryAllDictItems',
    {},
    { loading: false, silentError: true },
  ).catch(() => undefined);
  if (asked !== generation) return false;
  if (!reply?.success || !reply.result) {
    lastFailure = Date.now();
    return false;
  }
  lastFailure = 0;
  if (typeof reply.result === 'object') {
    const now = Date.now();
    record = { ...emptyRecord(), savedAt: now };
    for (const [code, items] of Object.entries(reply.result)) {
      if (!isCacheableDictCode(code) || !Array.isArray(items) || items.length === 0) continue;
      record.dicts[code] = items.map(normalized);
      record.updatedAt[code] = now;
    }
    flushDictCache();
  }
  return true;
}

/** One dictionary through the cache. A reply from the cache holds texts only and says `fromCache`. */
export async function getDictItemsCached(
  code: string,
  options?: CallOptions,
): Promise<ResponseEnvelope<DictItem[]> & { fromCache?: boolean }> {
  if (!isCacheableDictCode(code)) return fetchDictItems(code, options);
  const loading = !isInBackground();
  await refreshAllDicts();
  const cached = readCachedDict(code);
  if (cached) return { success: true, result: cached, fromCache: true };
  const asked = generation;
  const reply = await fetchDictItems(code, { ...options, loading });
  if (asked === generation && reply.success && Array.isArray(reply.result)) storeCachedDict(code, reply.result);
  return reply;
}

/** One dictionary as options, fresh from the server unless the cache may serve. Rejects with the text to show. */
export async function loadDictOptions(code: string, { cached = false, ...options }: CallOptions & { cached?: boolean } = {}): Promise<SelectOption[]> {
  const reply = await (cached ? getDictItemsCached : fetchDictItems)(code, options);
  if (!reply.success || !Array.isArray(reply.result)) throw new Error(reply.message || '字典加载失败');
  return reply.result.map(normalized).map(({ text, value }) => ({ label: text || value, value }));
}
