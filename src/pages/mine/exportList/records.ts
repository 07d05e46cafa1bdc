/** Exports that the server has made, or still makes. */
import type { Id } from '@/api/values';
import { saveFile } from '@/platform/files';
import { downloadAndOpen } from '@/utils/files/download';
import { isMissing } from '@/utils/format';

/**
 * Only the id is sure to be there. The functions below put a fixed text or type in place of what
 * is null or missing.
 */
export interface ExportRecord {
  readonly id: Id;
  readonly filename?: string | null;
  /** The file's extension, with or without its dot. */
  readonly type?: string | null;
  readonly category?: string | null;
  /** A number or its text. */
  readonly status?: string | number | null;
  readonly createTime?: string | null;
  readonly remark?: string | null;
}

/**
 * The keys are the status numbers. isReady and hasFailed compare these very objects, so stateOf
 * must hand them out uncopied.
 */
const states = {
  1: { text: '导出中', tone: 'amber' },
  2: { text: '可下载', tone: 'green' },
  3: { text: '导出失败', tone: 'red' },
  4: { text: '已过期', tone: 'plain' },
} as const;
const unknownState = { text: '未知', tone: 'plain' } as const;

/**
 * Number lets '2' find the same state as 2. Null becomes 0 and undefined NaN; neither is a key, so
 * both end at unknownState.
 */
export const stateOf = ({ status }: ExportRecord) => states[Number(status) as keyof typeof states] ?? unknownState;
export const isReady = (record: ExportRecord): boolean => stateOf(record) === states[2];
export const hasFailed = (record: ExportRecord): boolean => stateOf(record) === states[3];

/**
 * `||` also replaces an empty name, which `??` would let through.
 */
export const exportName = ({ filename }: ExportRecord): string => filename || '导出文件';

export function exportTypeText({ type, category }: ExportRecord): string {
  // One leading dot is taken off and one put on, so 'zip' and '.zip' both read '.zip'.
  const extension = isMissing(type) ? '-' : `.${type!.replace(/^\./, '')}`;
  return category ? `${category} ${extension}` : extension;
}

/** By the record, else by the file's name. */
export function exportFileType({ type, filename }: ExportRecord): string {
  // Each `||` passes over an empty text too: a type of '.' shrinks to '' and the name is asked
  // next, then 'xls' is left.
  return (type?.replace(/^\./, '') || /\.([^.]+)$/.exec(filename ?? '')?.[1] || 'xls').toLowerCase();
}

/** What phones show by themselves. */
const documentViewerTypes = 'doc docx xls xlsx ppt pptx pdf pages numbers key rtf txt xml html csv'.split(' ');

/**
 * The extension is added only where the name lacks it, whatever its capitals: '对账.CSV' of type csv
 * stays, '对账.csv' of type pdf becomes '对账.csv.pdf'. Types that phones show go to downloadAndOpen
 * as they are; for others saveFile is passed along, with a notice for success.
 */
export function fetchExport(record: ExportRecord): Promise<unknown> {
  const type = exportFileType(record);
  const name = exportName(record);
  const request = {
    path: '/sys/sysExport/downloadFile',
    query: { id: record.id, proxy: 1 },
    name: name.toLowerCase().endsWith(`.${type}`) ? name : `${name}.${type}`,
  };
  return documentViewerTypes.includes(type)
    ? downloadAndOpen(request, { failed: '下载失败', unopened: '文件已下载，预览失败' })
    : downloadAndOpen(request, { failed: '下载失败', unopened: '下载失败', opened: '文件已下载' }, saveFile);
}
