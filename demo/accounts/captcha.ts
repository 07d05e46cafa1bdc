/** The two puzzles that stand before a sign-in: drawn here, solved once, then worthless. */
import { randomUUID } from 'node:crypto';
import { seeded, type DataSet } from '../store.ts';

/**
 * Five minutes, counted from the drawing. Solving the slider doesn't extend them, so the login has
 * to follow within the same span.
 */
const life = 5 * 60_000;
/**
 * In units of the 300 wide picture, to either side and inclusive: a hole at 120 accepts 115 to
 * 125.
 */
const sliderTolerance = 5;

interface Puzzle {
  /**
   * The hole's x as text for a slider, the four characters for a character image.
   */
  answer: string;
  /**
   * Used by the slider alone, whose check and login are two separate calls; characters are
   * compared and dropped in one.
   */
  solved: boolean;
  expires: number;
}

const puzzles = seeded(() => new Map<string, Puzzle>());

function keep(data: DataSet, key: string, answer: string): void {
  const now = Date.now();
  // Puzzles that nobody came back for are cleared whenever a new one is drawn, so no timer is
  // needed.
  for (const [old, puzzle] of puzzles(data)) if (puzzle.expires < now) puzzles(data).delete(old);
  puzzles(data).set(key, { answer, solved: false, expires: now + life });
}

function openPuzzle(data: DataSet, key: string): Puzzle | undefined {
  const puzzle = puzzles(data).get(key);
  // An expired puzzle may still lie in the map until the next drawing; here it already counts as
  // absent.
  return puzzle && puzzle.expires >= Date.now() ? puzzle : undefined;
}

/** For tests: what would solve it; "latest" is the one drawn last. */
export function answerOf(data: DataSet, key: string): string | undefined {
  // A Map lists its keys in the order they were added, which puts the newest key at the end.
  const latest = () => [...puzzles(data).keys()].at(-1) ?? '';
  return openPuzzle(data, key === 'latest' ? latest() : key)?.answer;
}

/**
 * Both ends are included: `between(4, 36)` can return 4 as well as 36.
 */
const between = (low: number, high: number) => low + Math.floor(Math.random() * (high - low + 1));

const svg = (width: number, height: number, view: string, content: string) =>
  `data:image/svg+xml;base64,${Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="${view}">${content}</svg>`,
  ).toString('base64')}`;

/** A jigsaw piece in a square of 48, with a knob above and a notch at the left. */
const piece = 'M4 14h11.500a7 7 0 1 1 13 0H40v30H4V33.500a7 7 0 1 0 0-13z';
/**
 * Together with the ranges in `sliderPuzzle` this keeps the hole inside the picture: at most 245 +
 * 48 = 293 of 300 across and 96 + 48 = 144 of 150 down.
 */
const pieceSize = 48;

/**
 * Random at each call, so two calls never can be relied on to give the same scene.
 */
function landscape(): string {
  const hue = between(195, 235);
  const hill = (y: number, light: number) => {
    const [a, b, c] = [between(-26, 10), between(-30, 12), between(-22, 14)];
    return `<path d="M0 ${y + a}C50 ${y - 30} 90 ${y + b} 150 ${y + 4}S250 ${y + c} 300 ${y - 14}V150H0z" fill="hsl(${hue + 6} 42% ${light}%)"/>`;
  };
  const boxes = Array.from({ length: 5 }, (_, index) => {
    // Steps of 58 spread the five boxes over the width; the last one ends at 244 + 20 + 26 = 290
    // at the furthest. Subtracting the size from 142 below stands them all on one line.
    const [x, size] = [12 + index * 58 + between(0, 20), between(15, 26)];
    const tone = between(28, 38);
    return `<g transform="translate(${x} ${142 - size})"><path d="M0 0h${size}v${size}H0z" fill="hsl(${tone} 58% 62%)"/><path d="M${size * 0.4} 0h${size * 0.2}v${size}h-${size * 0.2}z" fill="hsl(${tone} 50% 48%)"/></g>`;
  });
  return `<defs><linearGradient id="s" x1="0" y1="0" x2="0" y2="1"><stop stop-color="hsl(${hue} 70% 72%)"/><stop offset="1" stop-color="hsl(${hue - 160} 85% 86%)"/></linearGradient></defs>
<path d="M0 0h300v150H0z" fill="url(#s)"/><circle cx="${between(30, 270)}" cy="${between(24, 52)}" r="${between(11, 17)}" fill="#fff6d8"/>
${hill(92, 58)}${hill(112, 44)}${hill(132, 31)}${boxes.join('')}`;
}

export function sliderPuzzle(data: DataSet) {
  const token = randomUUID();
  const [x, y] = [between(90, 245), between(6, 96)];
  keep(data, token, String(x));
  // Drawn once and used in both pictures; with a second call the piece would not match the ground
  // around its hole.
  const scene = landscape();
  // Hole, clip path and outline share this shift. The slider's view box starts at the same x and
  // y, so the cut-out piece fills its own small picture from the corner.
  const place = `transform="translate(${x} ${y})"`;
  return {
    token,
    y,
    size: pieceSize,
    bg: svg(300, 150, '0 0 300 150', `${scene}<path ${place} d="${piece}" fill="#101a30" fill-opacity=".55" stroke="#fff" stroke-opacity=".75"/>`),
    slider: svg(
      pieceSize,
      pieceSize,
      `${x} ${y} ${pieceSize} ${pieceSize}`,
      `<clipPath id="c"><path ${place} d="${piece}"/></clipPath><g clip-path="url(#c)">${scene}</g><path ${place} d="${piece}" fill="none" stroke="#fff" stroke-width="1.500"/>`,
    ),
  };
}

/** A right position makes the token good for one login; a wrong one uses the puzzle up. */
export function checkSlider(data: DataSet, token: string, x: number): boolean {
  const puzzle = openPuzzle(data, token);
  if (!puzzle) return false;
  // An x that is not a number makes the comparison false, and so counts as a wrong position.
  puzzle.solved = Math.abs(Number(puzzle.answer) - x) <= sliderTolerance;
  if (!puzzle.solved) puzzles(data).delete(token);
  return puzzle.solved;
}

export function useSliderToken(data: DataSet, token: string): boolean {
  // Must be read before the deletion below. The token goes whether or not it was solved, so a
  // second login with it gets false.
  const solved = openPuzzle(data, token)?.solved ?? false;
  puzzles(data).delete(token);
  return solved;
}

/** Without the letters and digits that are taken for one another. */
const letters = 'ABCDEFHKMNPRTUWXY34679';

/** Four drawn characters under the key that the app chose. */
export function characterImage(data: DataSet, key: string): string {
  // 22 signs to draw from, with repeats allowed, make 22 to the power of 4, or 234,256,
  // combinations.
  const characters = Array.from({ length: 4 }, () => letters[between(0, letters.length - 1)]!);
  keep(data, key, characters.join(''));
  // Centres lie at 20, 44, 68 and 92 in a width of 112, and each character turns about its own
  // centre, so that tilting doesn't push it into its neighbour's place.
  const glyphs = characters.map(
    (character, index) =>
      `<text x="${20 + index * 24}" y="${between(27, 31)}" transform="rotate(${between(-22, 22)} ${20 + index * 24} 22)" fill="hsl(${between(200, 260)} 55% ${between(28, 42)}%)">${character}</text>`,
  );
  const lines = Array.from(
    { length: 3 },
    () => `<path d="M0 ${between(4, 36)}C35 ${between(0, 40)} 75 ${between(0, 40)} 112 ${between(4, 36)}" stroke="hsl(${between(190, 330)} 45% 62%)" fill="none"/>`,
  );
  return svg(
    112,
    40,
    '0 0 112 40',
    `<filter id="w"><feTurbulence baseFrequency=".03" numOctaves="2" seed="${between(1, 99)}"/><feDisplacementMap in="SourceGraphic" scale="5"/></filter>
<path d="M0 0h112v40H0z" fill="#eef2f9"/><g filter="url(#w)" font-family="Georgia,serif" font-size="26" font-weight="700" text-anchor="middle">${glyphs.join('')}</g>${lines.join('')}`,
  );
}

/** Capitals or small letters: the picture doesn't tell. Each picture serves one attempt. */
export function useCharacters(data: DataSet, key: string, typed: string): boolean {
  const puzzle = openPuzzle(data, key);
  // Comes before the comparison, so a wrong answer spends the picture too and the app needs a new
  // one.
  puzzles(data).delete(key);
  // `letters` holds capitals and digits only, so converting the typed side is enough: "ab34"
  // matches "AB34".
  return puzzle !== undefined && puzzle.answer === typed.toUpperCase();
}
