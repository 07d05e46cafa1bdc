// Finds the Chromium that tests, pictures and benchmarks use: the CHROMIUM setting or PATH.
// With --install it also brings Chromium and a Chinese font where it can (Debian's packages, as root).
import { execFileSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

function isProgram(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/**
 * A CHROMIUM setting wins and is returned without a look at the file. The result is undefined if
 * PATH holds none of the names either.
 */
export function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const folders = (process.env.PATH ?? '').split(delimiter);
  // Goes through all folders for one name before the next name, so "chromium" in the last folder
  // comes before "google-chrome" in the first.
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find(isProgram);
}

/**
 * Where fc-list can't be run, Linux counts as having no such font and other systems as having one.
 */
function hasChineseFont() {
  try {
    return execFileSync('fc-list', [':lang=zh', 'family'], { encoding: 'utf8' }).trim() !== '';
  } catch {
    return process.platform !== 'linux';
  }
}

function install(packages) {
  const options = { stdio: ['ignore', 'ignore', 'inherit'], env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } };
  execFileSync('apt-get', ['update', '-qq'], options);
  execFileSync('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...packages], options);
}

if (process.argv.includes('--install')) {
  const missing = [];
  if (!findChromium()) missing.push('chromium');
  if (!hasChineseFont()) missing.push('fontconfig', 'fonts-noto-cjk');
  if (missing.length > 0) {
    try {
      // Windows has no getuid, which gives undefined here and leads to the advice below as well.
      if (process.getuid?.() !== 0) throw new Error('not root');
      console.log(`Installing ${missing.join(', ')} …`);
      install(missing);
    } catch {
      console.error(
        findChromium()
          ? 'No Chinese font found: pictures will show boxes. Install one, e.g. fonts-noto-cjk.'
          : 'Tests need Chromium: install it, or name its program in the CHROMIUM environment variable.',
      );
      // Only a missing browser ends the script with an error; without the font it goes on.
      if (!findChromium()) process.exit(1);
    }
  }
}
