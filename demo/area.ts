/** What every area's handlers work with. */
import { Hono, type MiddlewareHandler } from 'hono';
import type { HttpBindings } from '@hono/node-server';
import type { ResponseEnvelope } from '../src/utils/request.ts';
import type { Account } from './accounts/account.ts';
import type { DataSet } from './store.ts';

export type Params = Record<string, unknown>;

export interface DemoEnv {
  Bindings: HttpBindings;
  Variables: {
    data: DataSet;
    /** Query and JSON or form body in one record; the body wins. */
    params: Params;
    /** The body as it came, for the calls that send a bare list. */
    body: unknown;
    /** Whoever the token names; set for every handler behind the token check. */
    user: Account;
  };
}

export const newArea = () => new Hono<DemoEnv>();

export const jsonReply = (body: unknown, status = 200): Response =>
  new Response(JSON.stringify(body), { status, headers: { 'Content-Type': 'application/json' } });

function envelope(content: ResponseEnvelope, status = 200): Response {
  return jsonReply({ ...content, timestamp: Date.now() }, status);
}

export function ok(result: unknown = null, message = ''): Response {
  return envelope({ success: true, code: 200, message, result });
}

/** A refusal travels with HTTP status 200, except where the session itself is at fault (401) or nothing answers (404). */
export function refuse(message: string, code = 500): Response {
  return envelope({ success: false, code, message, result: null }, code === 401 || code === 404 ? code : 200);
}

export const noRight = (): Response => refuse('没有权限，请联系管理员授权', 510);

/** Lets only those pass who hold the right, or one of several: `area.post('/…', needs('order:export'), handler)`. */
export function needs(...permissions: string[]): MiddlewareHandler<DemoEnv> {
  return async (c, next) => (permissions.some((permission) => c.var.user.permissions.has(permission)) ? next() : noRight());
}

/** A parameter as text, trimmed; empty when it is missing. */
export function text(value: unknown): string {
  return value === null || value === undefined ? '' : String(value).trim();
}

/** Ids as they come: a list, or a text joined by commas. */
export function idList(value: unknown): string[] {
  const ids = Array.isArray(value) ? value : text(value).split(',');
  return ids.map(text).filter(Boolean);
}

/** Ids are given, but none: that means nothing, not everything. */
export const namesNone = (params: Params): boolean =>
  ['ids', 'idList', 'selections'].some((name) => params[name] !== undefined && params[name] !== null && idList(params[name]).length === 0);
