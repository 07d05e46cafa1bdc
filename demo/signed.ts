import { createHash } from 'node:crypto';
import type { MiddlewareHandler } from 'hono';
import { refuse, type DemoEnv } from './area.ts';

let secret = '';
export function setSigningSecret(value: string): void {
  secret = value;
}

const timeWindow = 5 * 60_000;

/**
 * For the few signed calls: "X-Sign" is the MD5, in capitals, of the parameters' JSON text in the
 * order of their names, followed by the secret; "X-TIMESTAMP" is the sender's time in milliseconds.
 */
export const signed: MiddlewareHandler<DemoEnv> = async (c, next) => {
  const ordered = Object.fromEntries(Object.entries(c.var.params).sort(([a], [b]) => (a < b ? -1 : 1)));
  const sign = createHash('md5').update(JSON.stringify(ordered) + secret).digest('hex').toUpperCase();
  const age = Math.abs(Date.now() - Number(c.req.header('X-TIMESTAMP') || NaN));
  return c.req.header('X-Sign') === sign && age < timeWindow ? next() : refuse('签名校验失败');
};
