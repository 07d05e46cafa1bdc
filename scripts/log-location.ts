import type { Plugin } from 'vite';

/** Puts the place of the call, "at src/App.vue:12", wherever a source file says `__here__`. */
export function logLocation(): Plugin {
  return {
    name: 'log-location',
    enforce: 'pre',
    transform(code, id) {
      const path = /\/(src\/[^?]+\.(?:ts|vue))$/.exec(id)?.[1];
      if (!path || !code.includes('__here__')) return undefined;
      return code
        .split('\n')
        .map((line, index) => line.replaceAll('__here__', `'at ${path}:${index + 1}'`))
        .join('\n');
    },
  };
}
