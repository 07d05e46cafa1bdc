/** Files that the server makes or keeps, fetched and handed to the phone. */
import { openFile } from '@/platform/files';
import { httpDownload, withQuery } from '@/platform/http';
import { ask, showOverlay, toast, type Question } from '@/platform/notices';
import { apiBaseUrl } from '@/settings';
import { sessionHeaders } from '../session';

interface Download {
  /** What the file is called on the phone, with its extension. */
  readonly name: string;
  /** Milliseconds; a large export takes the server its time. */
  readonly timeout?: number;
}

/** From the server as the signed-in user, or from another place, which learns nothing of the session. */
type DownloadRequest = Download &
  ({ readonly path: string; /** Empty values are left out. */ readonly query?: object } | { readonly url: string });

/** Why no file came. */
export class DownloadError extends Error {
  /** The message is the server's own, or empty; without a reply there is no status. */
  constructor(message = '', readonly status?: number) {
    super(message);
    this.name = 'DownloadError';
  }
}

/** Gives the file; a refusal that comes in its place with status 200 rejects like every other failure. */
async function downloadFile(request: DownloadRequest): Promise<File> {
  const { name, timeout = 120_000 } = request;
  const source = 'url' in request ? { url: request.url } : { url: addressOf(request), header: sessionHeaders() };
  const { status, body } = await httpDownload({ ...source, name, timeout }).catch(() => {
    throw new DownloadError();
  });
  if (status !== 200) throw new DownloadError('', status);
  if (isNoFile(body)) throw new DownloadError(await refusalIn(body), status);
  return body;
}

function addressOf({ path, query = {} }: { path: string; query?: object }): string {
  return withQuery(apiBaseUrl + path, Object.fromEntries(Object.entries(query).filter(([, value]) => value !== '')));
}

/** Refusals come as JSON, and a wrong address often gives the server's own page. */
const isNoFile = ({ type, name }: File): boolean => /json|html/.test(type) && !/\.(json|html?)$/i.test(name);

async function refusalIn(file: File): Promise<string> {
  try {
    const { message, msg } = JSON.parse(await file.text()) as { message?: string; msg?: string };
    return message || msg || '';
  } catch {
    return '';
  }
}

interface DownloadTexts {
  /** Covers the screen meanwhile. */
  readonly busy?: string;
  /** The user can go on meanwhile. */
  readonly blocks?: false;
  /** What the server says comes first, unless this is a function that words it all. */
  readonly failed: string | ((error: DownloadError) => string);
  /** The file has come, but no app of the phone shows it. */
  readonly unopened?: string;
  /** With the success icon. */
  readonly opened?: string;
}

/** Fetches a file, opens it on the phone, or does with it what is given, and tells what became of it. */
export async function downloadAndOpen(
  request: DownloadRequest,
  texts: DownloadTexts,
  open: (file: File) => Promise<void> = openFile,
): Promise<'opened' | 'unopened' | 'failed'> {
  const hide = texts.busy === undefined ? undefined : showOverlay(texts.busy, { blocks: texts.blocks });
  let file: File;
  try {
    file = await downloadFile(request);
  } catch (error) {
    const { message } = error as DownloadError;
    toast(typeof texts.failed === 'string' ? message || texts.failed : texts.failed(error as DownloadError));
    return 'failed';
  } finally {
    hide?.();
  }
  try {
    await open(file);
  } catch {
    if (texts.unopened) toast(texts.unopened);
    return 'unopened';
  }
  if (texts.opened) toast(texts.opened, { icon: 'success' });
  return 'opened';
}

/** A list as a spreadsheet, of all that it was asked for. */
export async function exportSheet(question: Question, { query, ...file }: { path: string; name: string; query: object }): Promise<void> {
  if (!(await ask(question))) return;
  await downloadAndOpen(
    { ...file, query: { pageNo: 1, pageSize: 10_000, ...query } },
    { busy: '导出中...', blocks: false, failed: '导出失败', opened: '导出文件已生成', unopened: '文件已下载' },
  );
}
