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

/**
 * Names of newer calls that also name fields and older calls: only types can tell them apart, as
 * they do in the app's own code. Of an error's cause nothing but the cause is lost.
 */
const ambiguous = /(iterator|set|arraybuffer)-prototype-|array-prototype-(to|with)|growable-arraybuffers|error-cause/;

const newerScripts = Object.fromEntries(
  Object.entries(esX.configs['flat/restrict-to-es2021'].rules as Linter.RulesRecord).filter(([rule]) => !ambiguous.test(rule)),
);

/** src/platform/stand-ins.ts has them; a worker goes without. */
const standIns = { 'es-x/no-array-prototype-at': 'off', 'es-x/no-string-prototype-at': 'off', 'es-x/no-object-hasown': 'off' } as const;

/** Both browsers know them, in part under a prefix that the build adds; others came late. */
const knownProperties = ['appearance', 'outline', 'resize', 'scroll-margin', 'scroll-margin-bottom', 'user-select'];

/** Without them a page works as well: slower, or less neat. */
const niceties = [
  'accent-color',
  'contain-intrinsic-size',
  'content-visibility',
  // Text areas have their rows.
  'field-sizing',
  // Whoever doesn't know it moves nothing by itself, which it forbids.
  'overflow-anchor',
  'overscroll-behavior',
  // Phones show no bars.
  'scrollbar-width',
];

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
      ...newerScripts,
      'es-x/no-regexp-lookbehind-assertions': 'error',
      'compat/compat': 'error',
    },
  },
  { files: ['**/*.js'], ignores: ['**/worker-*.js'], rules: standIns },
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
