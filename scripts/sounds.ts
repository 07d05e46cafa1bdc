/**
 * Makes the sounds that tell the person at the scanner what became of each code (needs the program
 * "lame"). Each has a tune of its own, so that the ear knows it before the second note:
 *
 *   npx tsx scripts/sounds.ts
 */
import { spawnSync } from 'node:child_process';
import { mkdirSync } from 'node:fs';

const rate = 32_000;
const folder = 'public/static/audio';

interface Note {
  /** Hertz; 0 is a rest. */
  readonly pitch: number;
  /** Milliseconds. */
  readonly length: number;
  /** Share of overtones, which make it harsh and let small speakers play low notes. */
  readonly edge?: number;
}

const sounds: Record<string, readonly Note[]> = {
  // Up: taken.
  'scan-logistics-success': [{ pitch: 988, length: 80 }, { pitch: 1480, length: 160 }],
  // Down: not a waybill.
  'scan-logistics-fail': [{ pitch: 587, length: 130, edge: 0.5 }, { pitch: 392, length: 220, edge: 0.5 }],
  // Twice the same: scanned twice.
  'scan-duplicate': [{ pitch: 784, length: 90, edge: 0.2 }, { pitch: 0, length: 60 }, { pitch: 784, length: 90, edge: 0.2 }],
  // A tick for each piece.
  'scan-count-ok': [{ pitch: 1976, length: 70 }],
  // A long buzz: this piece is missing.
  'scan-count-bad': [{ pitch: 262, length: 380, edge: 1 }],
  // The camera has read something; what becomes of it follows.
  'scan-read': [{ pitch: 1319, length: 60 }],
};

function samplesOf({ pitch, length, edge = 0 }: Note): number[] {
  return Array.from({ length: (rate * length) / 1000 }, (_, index) => {
    const time = index / rate;
    // Odd overtones turn a soft tone into a buzz.
    const wave = [1, 3, 5, 7].reduce(
      (sum, overtone) => sum + (Math.sin(2 * Math.PI * pitch * overtone * time) / overtone) * (overtone === 1 ? 1 : edge),
      0,
    );
    // Soft ends: no clicks.
    const fade = Math.min(1, time / 0.005, (length / 1000 - time) / 0.03);
    return wave * fade;
  });
}

mkdirSync(folder, { recursive: true });
for (const [name, notes] of Object.entries(sounds)) {
  const wave = notes.flatMap(samplesOf);
  // As loud as it gets: a warehouse is no quiet place.
  const loudest = Math.max(...wave);
  const samples = Int16Array.from(wave, (sample) => (sample / loudest) * 0x7000);
  const raw = ['-r', '-s', String(rate / 1000), '-m', 'm', '--bitwidth', '16', '--signed', '--little-endian'];
  const { status, stderr } = spawnSync('lame', ['--quiet', ...raw, '-b', '64', '-', `${folder}/${name}.mp3`], { input: samples });
  if (status !== 0) throw new Error(String(stderr));
}
