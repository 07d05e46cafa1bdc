/**
 * The forms in which parameters travel. Of two calls that mean the same, the server takes only one
 * form each; the stand-in says so, where the server would do something else or nothing:
 *
 *   area.post('/…/batchSetHasOver', needs('…'), takes({ ids: idsText, hasOver: yn }), handler)
 */
import type { MiddlewareHandler } from 'hono';
import { refuse, type DemoEnv, type Params } from './area.ts';

export interface Form {
  readonly name: string;
  readonly fits: (value: unknown) => boolean;
}

const isId = (value: unknown): boolean => /^\w+$/.test(String(value)) && ['string', 'number'].includes(typeof value);

export const idsText: Form = {
  name: '逗号连接的 ID 文本',
  fits: (value) => typeof value === 'string' && value.split(',').every(isId),
};
export const idsArray: Form = {
  name: '非空的 ID 数组',
  fits: (value) => Array.isArray(value) && value.length > 0 && value.every(isId),
};
export const id: Form = { name: 'ID', fits: isId };
/** Ids that a number holds exactly come as numbers. */
export const idNumber: Form = {
  name: 'ID 数字',
  fits: (value) => isId(value) && (typeof value === 'number' || !Number.isSafeInteger(Number(value))),
};
export const flag: Form = { name: '数字 1 或 0', fits: (value) => value === 1 || value === 0 };
export const yn: Form = { name: '"Y" 或 "N"', fits: (value) => value === 'Y' || value === 'N' };
export const truth: Form = { name: 'true 或 false', fits: (value) => typeof value === 'boolean' };
export const string: Form = { name: '文本', fits: (value) => typeof value === 'string' };
export const number: Form = { name: '数字', fits: (value) => typeof value === 'number' };
/** A number as it was typed. */
export const numeric: Form = {
  name: '数字文本',
  fits: (value) => typeof value === 'string' && value.trim() !== '' && !Number.isNaN(Number(value)),
};
export const time: Form = {
  name: '"YYYY-MM-DD HH:mm:ss" 或空文本',
  fits: (value) => typeof value === 'string' && /^(\d{4}-\d\d-\d\d \d\d:\d\d:\d\d)?$/.test(value),
};
export const timeOrNull: Form = {
  name: '"YYYY-MM-DD HH:mm:ss" 或 null',
  fits: (value) => value === null || (value !== '' && time.fits(value)),
};

export const oneOf = (...values: readonly (string | number)[]): Form => ({
  name: values.map((value) => JSON.stringify(value)).join('、'),
  fits: (value) => values.includes(value as string | number),
});

/** A parameter that stays away when there is nothing to say. */
export const maybe = ({ name, fits }: Form): Form => ({
  name: `${name}，或不传`,
  fits: (value) => value === undefined || fits(value),
});

/** Of these parameters those that came: what is not sent stays as it is. */
export const given = (params: Params, names: readonly string[]): Params =>
  Object.fromEntries(names.filter((name) => params[name] !== undefined).map((name) => [name, params[name]]));

export const listOf = (forms: Record<string, Form>): Form => ({
  name: `数组，每项 {${Object.entries(forms)
    .map(([key, form]) => `${key}: ${form.name}`)
    .join('; ')}}`,
  fits: (value) =>
    Array.isArray(value) && value.every((item) => Object.entries(forms).every(([key, form]) => form.fits(item?.[key]))),
});

export const takes =
  (forms: Record<string, Form>): MiddlewareHandler<DemoEnv> =>
  async (c, next) => {
    for (const [key, form] of Object.entries(forms)) {
      const value = c.var.params[key];
      if (!form.fits(value)) return refuse(`参数 ${key} 应为${form.name}，收到 ${JSON.stringify(value)}`);
    }
    return next();
  };
