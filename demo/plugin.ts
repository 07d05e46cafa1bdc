import type { Plugin } from 'vite';

export function standInBackEnd(): Plugin {
  return { name: 'stand-in-back-end' };
}
