/** Every JSON call to the server: session headers, one delayed overlay for all, central handling of failures. */
import { ref, watch } from 'vue';
import { httpRequest, withQuery, type HttpMethod } from '@/platform/http';
import { currentToast, showOverlay, toast } from '@/platform/notices';
import { relaunch, topPage, topRoute } from '@/platform/pages';
import { apiBaseUrl } from '@/settings';
import { clearPasswordResetPending, clearSession, getToken, markPasswordResetPending, sessionHeaders } from './session';

/** What the server answers, also when it refuses. */
export interface ResponseEnvelope<Result = unknown> {
  success: boolean;
  /** 510: a new password is demanded, or a right is missing. */
  code?: number;
  message?: string;
  result?: Result;
}

export interface PageResult<Item> {
  records: Item[];
  total: number;
}

/** Some lists answer with a page of records, others with the bare records: `recordsOf` reads both. */
export type ListResult<Item> = PageResult<Item> | Item[];
export type ListReply<Item> = ResponseEnvelope<ListResult<Item>>;

export interface PageQuery extends Record<string, unknown> {
  pageNo?: number;
  pageSize?: number;
  column?: string;
  order?: 'asc' | 'desc';
}

export interface RequestOptions {
  /** Path under `apiBaseUrl`; may carry its own query. */
  url: string;
  method?: HttpMethod;
  /** Query parameters of a GET, JSON body of the other methods. */
  data?: unknown;
  /** Extra headers; the session's are added to this same record. */
  header?: Record<string, string>;
  timeout?: number;
  /** False: the call shows no overlay, however long it takes. */
  loading?: boolean;
  loadingTitle?: string;
  /** No toast on failure and no end of the session; the caller decides. */
  silentError?: boolean;
}

const defaultTimeout = 30_000;
const overlayDelay = 500;
/** A lost reply must not leave the screen blocked. */
const overlayLimit = 35_000;

const overlay = {
  /** Those that the user waits for. */
  requests: new Set<symbol>(),
  delay: undefined as ReturnType<typeof setTimeout> | undefined,
  safety: undefined as ReturnType<typeof setTimeout> | undefined,
  hide: undefined as (() => void) | undefined,

  /** The returned function tells that the request has ended. */
  begin(title = '加载中...'): () => void {
    const request = Symbol(title);
    this.requests.add(request);
    if (!this.hide && !this.delay) {
      this.delay = setTimeout(() => {
        this.delay = undefined;
        this.hide = showOverlay(title, { mayLeave: true });
      }, overlayDelay);
    }
    clearTimeout(this.safety);
    this.safety = setTimeout(() => this.end(), overlayLimit);
    return () => {
      if (this.requests.delete(request) && this.requests.size === 0) this.end();
    };
  },

  end(): void {
    this.requests.clear();
    clearTimeout(this.safety);
    clearTimeout(this.delay);
    this.delay = undefined;
    this.hide?.();
    this.hide = undefined;
  },
};

// On another page nobody waits for what the last one asked for.
watch(topPage, () => overlay.end(), { flush: 'sync' });

/** False from a call that got no reply until one that does. */
export const serverAnswers = ref(true);

let background = 0;
/** The result of a reply that must be a success; a refusal is thrown with its message. */
export function succeeded<Result>(reply: ResponseEnvelope<Result>): Result | undefined {
  if (!reply.success) throw new Error(reply.message);
  return reply.result;
}

/** Why something was not sent, as the user is told; an empty text says nothing more. Nothing has changed on the server. */
export class NotSent extends Error {}

/** Whether what begins now covers nothing. A call that follows after a pause has to remember it. */
export const isInBackground = (): boolean => background > 0;

/**
 * For what a page loads beside its main data: calls that begin in here never cover the screen.
 *
 *   inBackground(() => Promise.all([listRoles(), listUpperConfigs()]));
 */
export function inBackground<Result>(load: () => Result): Result {
  background++;
  try {
    return load();
  } finally {
    background--;
  }
}

let reloads = 0;

/** For what is loaded again by itself, as after an action: that this fails never hides what became of the action. */
export function loadAgain<Result>(load: () => Result): Result {
  reloads++;
  try {
    return load();
  } finally {
    reloads--;
  }
}

/** Tells a failure of what begins now; what nobody waits for doesn't talk over others. */
export function failureToast(): typeof toast {
  const isAside = reloads > 0 || isInBackground();
  return (text, options) => (isAside && currentToast.value ? undefined : toast(text, options));
}

/**
 * Resolves with the body of every reply of status 200, also when it reports a failure.
 * Rejects with the reply's body for any other status and with a `TransportError`, whose
 * message is empty, when no reply came.
 */
async function request<Result = unknown>(options: RequestOptions): Promise<ResponseEnvelope<Result>> {
  const finish = options.loading === false || isInBackground() ? undefined : overlay.begin(options.loadingTitle);
  const tell = options.silentError ? undefined : failureToast();
  const header = (options.header ??= {});
  header['Content-Type'] ??= 'application/json';
  const { 'X-Access-Token': token, ...others } = sessionHeaders();
  Object.assign(header, others, token ? { 'X-Access-Token': token } : {});

  let reply;
  try {
    reply = await httpRequest({
      url: apiBaseUrl + options.url,
      method: options.method,
      header,
      data: options.data,
      timeout: options.timeout && options.timeout > 0 ? options.timeout : defaultTimeout,
    });
  } catch (error) {
    serverAnswers.value = false;
    tell?.('网络请求失败');
    throw error;
  } finally {
    finish?.();
  }

  // A gateway speaks for a server that doesn't.
  serverAnswers.value = reply.status < 502 || reply.status > 504;
  const body = (reply.body ?? {}) as ResponseEnvelope<Result>;
  if (reply.status !== 200) {
    if (tell) tellStatus(tell, reply.status, body.message || '请求失败', header['X-Access-Token']);
    throw body;
  }
  if (Number(body.code) === 510) handleRefusal(body.message ?? '', tell);
  return body;
}

function tellStatus(tell: typeof toast, status: number, text: string, token: string | undefined): void {
  if (token && (status === 401 || (status === 500 && text.includes('Token失效')))) endSession(token);
  else if (status === 403) tell('拒绝访问');
  else if (status === 404) tell('资源未找到');
  else tell(text);
}

/** Several late replies end the session once; a reply to an older session's call does not end a newer one. */
function endSession(token: string): void {
  if (token !== getToken()) return;
  clearSession();
  toast('登录已过期，请重新登录', { duration: 2000, hold: true });
  setTimeout(() => {
    if (!getToken()) relaunch('/pages/login/login?expired=1');
  }, 1500);
}

let passwordResetRedirecting = false;

function handleRefusal(message: string, tell: typeof toast | undefined): void {
  if (!message.includes('重置密码')) {
    clearPasswordResetPending();
    tell?.(message || '没有权限');
    return;
  }
  if (passwordResetRedirecting) return;
  passwordResetRedirecting = true;
  markPasswordResetPending();
  const atLogin = () => topRoute() === 'pages/login/login';
  toast(message, { duration: 2000, hold: !atLogin() });
  setTimeout(() => {
    passwordResetRedirecting = false;
    if (!atLogin()) relaunch('/pages/login/login?reset=1');
  }, 1200);
}

export const requestClient = { request };

export type CallOptions = Omit<RequestOptions, 'url' | 'method' | 'data'>;

export function apiGet<Result = unknown>(url: string, params?: object, options?: CallOptions) {
  return request<Result>({ url, method: 'GET', data: params, ...options });
}

export function apiPost<Result = unknown>(url: string, data?: unknown, options?: CallOptions) {
  return request<Result>({ url, method: 'POST', data, ...options });
}

export function apiPut<Result = unknown>(url: string, data?: unknown, options?: CallOptions) {
  return request<Result>({ url, method: 'PUT', data, ...options });
}

/** Parameters travel in the address, as the server reads them there. */
export function apiDelete<Result = unknown>(url: string, params: object = {}, options?: CallOptions) {
  return request<Result>({ url: withQuery(url, params as Record<string, unknown>), method: 'DELETE', ...options });
}
