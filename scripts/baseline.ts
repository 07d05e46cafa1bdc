/**
 * Finds in a built app what the oldest supported browsers don't know: Chromium 85 and Safari 15.
 * The build lowers syntax and some styles; the types keep newer calls out of the app's own code.
 * This looks at all that ships, libraries included.
 */
import { readFileSync } from 'node:fs';
import { relative } from 'node:path';
import css from '@eslint/css';
import { ESLint, type Linter } from 'eslint';
import compat from 'eslint-plugin-compat';
import esX from 'eslint-plugin-es-x';

/** Words of newer calls that stand in the output for another reason. */
const harmlessCalls = [
  // Of iterators; arrays have always had them.
  ...['every', 'filter', 'find', 'flatmap', 'foreach', 'map', 'reduce', 'some'].map((name) => `no-iterator-prototype-${name}`),
  // Vue passes them on to arrays.
  ...['toreversed', 'tosorted', 'tospliced'].map((name) => `no-array-prototype-${name}`),
  // Names of fields.
  'no-array-prototype-with',
  'no-arraybuffer-prototype-transfer',
  'no-resizable-and-growable-arraybuffers',
  // Only the cause is lost.
  'no-error-cause',
];

/** src/platform/stand-ins.ts has them; a worker goes without. */
const standIns = ['no-array-prototype-at', 'no-string-prototype-at', 'no-object-hasown'];

/** Both browsers know them, in part under a prefix that the build adds; others came late. */
const knownProperties = ['appearance', 'outline', 'resize', 'scroll-margin', 'scroll-margin-bottom', 'user-select'];

/** Without them a page works as well: slower, or less neat. */
const niceties = [
  'accent-color',
  'contain-intrinsic-size',
  'content-visibility',
  // Text areas have their rows.
  'field-sizing',
  'overscroll-behavior',
  // Phones show no bars.
  'scrollbar-width',
];

const off = (rules: readonly string[]): Linter.RulesRecord => Object.fromEntries(rules.map((rule) => [`es-x/${rule}`, 'off']));

const rules: Linter.Config[] = [
  {
    files: ['**/*.js'],
    plugins: { 'es-x': esX, compat },
    settings: {
      'es-x': { aggressive: true, allowTestedProperty: true },
      browsers: ['chrome 85', 'safari 15', 'ios_saf 15.0-15.1'],
      // Stand-ins, and what Vue asks for before using it.
      polyfills: ['Array.at', 'Object.hasOwn', 'trustedTypes'],
    },
    rules: {
      ...esX.configs['flat/restrict-to-es2021'].rules,
      'es-x/no-regexp-lookbehind-assertions': 'error',
      'compat/compat': 'error',
      ...off(harmlessCalls),
    },
  },
  { files: ['**/*.js'], ignores: ['**/worker-*.js'], rules: off(standIns) },
  {
    files: ['**/*.css'],
    plugins: { css },
    language: 'css/css',
    languageOptions: { tolerant: true },
    rules: {
      'css/use-baseline': [
        'error',
        {
          // What all browsers knew by then, the two did.
          available: 2020,
          allowProperties: [...knownProperties, ...niceties],
          allowSelectors: ['focus-visible', 'marker'],
          allowPropertyValues: {
            // The build adds the second to the first: see vite.config.ts.
            'overflow-wrap': ['anywhere'],
            'word-break': ['break-word'],
            width: ['fit-content'],
          },
        },
      ],
    },
  },
];

export async function findNewerThanBaseline(folder: string): Promise<string[]> {
  const eslint = new ESLint({ cwd: folder, overrideConfigFile: true, overrideConfig: rules, allowInlineConfig: false });
  const results = await eslint.lintFiles(['.']);
  return results.flatMap(({ filePath, messages }) => {
    const lines = readFileSync(filePath, 'utf8').split('\n');
    return messages.map(({ message, line, column }) => {
      const place = lines[line - 1]!.slice(Math.max(0, column - 40), column + 40);
      return `${relative(folder, filePath)}: ${message} … ${place} …`;
    });
  });
}
