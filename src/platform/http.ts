import type { Query } from './address';

export type HttpMethod = 'GET' | 'POST' | 'PUT' | 'DELETE';

interface HttpRequest {
  readonly url: string;
  readonly method?: HttpMethod;
  readonly header?: Readonly<Record<string, string>>;
  /** Query parameters of a GET, JSON body of the other methods. */
  readonly data?: unknown;
  readonly timeout?: number;
}

interface HttpReply<Body> {
  readonly status: number;
  readonly body: Body;
}

/** No reply came: no network, refused connection, or out of time. */
class TransportError extends Error {
  constructor(readonly timedOut: boolean, cause: unknown) {
    super('', { cause });
    this.name = 'TransportError';
  }
}

/** Time that uploads and downloads get unless the caller says otherwise. */
const defaultTimeout = 60_000;

/** Any reply resolves, whatever its status. A body that is not JSON comes as text. */
export async function httpRequest({ url, method = 'GET', header, data, timeout }: HttpRequest): Promise<HttpReply<unknown>> {
  const given = data !== null && data !== undefined;
  const inUrl = given && method === 'GET';
  const reply = await send(
    inUrl ? withQuery(url, data as Record<string, unknown>) : url,
    { method, headers: header, body: given && !inUrl ? JSON.stringify(data) : undefined },
    asBodyText,
    timeout,
  );
  return { status: reply.status, body: parsed(reply.body) };
}

/** A multipart upload of one file; the reply's body comes as text. */
export function httpUpload(request: {
  url: string;
  file: File;
  /** Form field of the file. */
  name: string;
  formData?: Query;
  header?: Record<string, string>;
  timeout?: number;
}): Promise<HttpReply<string>> {
  const body = new FormData();
  for (const [field, value] of Object.entries(request.formData ?? {})) body.append(field, value);
  body.append(request.name, request.file, request.file.name);
  return send(request.url, { method: 'POST', headers: request.header, body }, asBodyText, request.timeout);
}

/** The body as a file, whatever the status: a refusal may come as JSON, which `file.type` tells. */
export function httpDownload(request: {
  url: string;
  /** Of the file, with its extension. */
  name: string;
  header?: Record<string, string>;
  timeout?: number;
}): Promise<HttpReply<File>> {
  const asFile = async (reply: Response): Promise<File> => {
    const content = await reply.blob();
    return new File([content], request.name, { type: content.type });
  };
  return send(request.url, { headers: request.header }, asFile, request.timeout);
}

/** Parameters that are null or absent are left out. */
export function withQuery(url: string, data: Record<string, unknown>): string {
  const pairs = Object.entries(data)
    .filter(([, value]) => value !== null && value !== undefined)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(asText(value))}`);
  if (pairs.length === 0) return url;
  return url + (url.includes('?') ? '&' : '?') + pairs.join('&');
}

function asText(value: unknown): string {
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

const asBodyText = (reply: Response): Promise<string> => reply.text();

async function send<Body>(
  url: string,
  init: RequestInit,
  read: (reply: Response) => Promise<Body>,
  timeout = defaultTimeout,
): Promise<HttpReply<Body>> {
  const abort = new AbortController();
  const timer = setTimeout(() => abort.abort(), timeout);
  try {
    const reply = await fetch(url, { ...init, signal: abort.signal });
    return { status: reply.status, body: await read(reply) };
  } catch (error) {
    throw new TransportError(abort.signal.aborted, error);
  } finally {
    clearTimeout(timer);
  }
}
