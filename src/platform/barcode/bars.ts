/**
 * Finds where a picture has bars, and which way they run. In each small cell of the picture the
 * changes of brightness are added up as directions. Bars change it in one direction only, and so do
 * the cells beside; print and textures change it in all.
 */
import { fromMiddle, type GreyPicture } from './picture';

/** Parallel bars side by side: mostly a barcode. Lengths in pixels. */
export interface Bars {
  readonly x: number;
  readonly y: number;
  /** From the middle of the picture. */
  readonly distance: number;
  /** Across the bars, as a step of one pixel. */
  readonly across: { readonly x: number; readonly y: number };
  /** From the first bar to the last. */
  readonly length: number;
  readonly height: number;
}

const cellSize = 28;
const shortestCode = 90;
/** Part of the strongest cell's changes below which a cell counts as plain. */
const plain = 0.1;
/** Part of a cell's changes that go in its main direction: 1 for perfect bars, 0 for print. */
const parallel = 0.5;
/** How far the directions of neighbours may differ. */
const bend = Math.cos((2 * 8 * Math.PI) / 180);

/**
 * The changes of brightness in a cell. A change to the left and one to the right belong to the same
 * bar, so directions are added up at twice their angle, where opposite ones are the same.
 */
interface Cell {
  readonly column: number;
  readonly row: number;
  readonly cos: number;
  readonly sin: number;
  readonly strength: number;
  readonly total: number;
}

/** The bars of a picture, those nearest to its middle first. */
export function findBars(picture: GreyPicture): Bars[] {
  return groups(barredCells(picture))
    .map((cells) => outline(cells, picture))
    .filter(({ length }) => length >= shortestCode)
    .sort((a, b) => a.distance - b.distance);
}

function barredCells(picture: GreyPicture): Cell[] {
  const cells: Cell[] = [];
  for (let row = 0; (row + 1) * cellSize <= picture.height; row++) {
    for (let column = 0; (column + 1) * cellSize <= picture.width; column++) cells.push(measure(picture, column, row));
  }
  const least = plain * Math.max(...cells.map(({ total }) => total));
  return cells.filter(({ strength, total }) => total > least && strength > parallel * total);
}

function measure({ pixels, width }: GreyPicture, column: number, row: number): Cell {
  let cos = 0;
  let sin = 0;
  let total = 0;
  for (let y = 1; y < cellSize - 1; y += 2) {
    const start = (row * cellSize + y) * width + column * cellSize;
    for (let at = start + 1; at < start + cellSize - 1; at += 2) {
      const falling = pixels[at + width + 1]! - pixels[at - width - 1]!;
      const rising = pixels[at - width + 1]! - pixels[at + width - 1]!;
      // With these weights, fine bars at any angle give their true direction.
      const right = 4 * (pixels[at + 1]! - pixels[at - 1]!) + falling + rising;
      const down = 4 * (pixels[at + width]! - pixels[at - width]!) + falling - rising;
      cos += right * right - down * down;
      sin += 2 * right * down;
      total += right * right + down * down;
    }
  }
  return { column, row, cos, sin, strength: Math.hypot(cos, sin), total };
}

/** Neighbours with nearly the same direction. */
function groups(cells: Cell[]): Cell[][] {
  const waiting = new Set(cells);
  const belongs = (a: Cell, b: Cell) =>
    Math.abs(a.column - b.column) <= 1 &&
    Math.abs(a.row - b.row) <= 1 &&
    a.cos * b.cos + a.sin * b.sin > bend * a.strength * b.strength;
  return cells.flatMap((first) => {
    if (!waiting.delete(first)) return [];
    const group = [first];
    // Grows while it is gone through.
    for (const cell of group) {
      for (const other of waiting) if (belongs(cell, other) && waiting.delete(other)) group.push(other);
    }
    return [group];
  });
}

function outline(cells: Cell[], picture: GreyPicture): Bars {
  const sum = (part: 'cos' | 'sin') => cells.reduce((total, cell) => total + cell[part], 0);
  const angle = Math.atan2(sum('sin'), sum('cos')) / 2;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const [alongStart, alongEnd] = ends(cells.map(({ column, row }) => column * cos + row * sin));
  const [top, bottom] = ends(cells.map(({ column, row }) => row * cos - column * sin));
  const [along, down] = [(alongStart + alongEnd) / 2, (top + bottom) / 2];
  const x = (along * cos - down * sin + 0.5) * cellSize;
  const y = (along * sin + down * cos + 0.5) * cellSize;
  return {
    x,
    y,
    distance: fromMiddle(picture, x, y),
    across: { x: cos, y: sin },
    length: (alongEnd - alongStart + 1) * cellSize,
    height: (bottom - top + 1) * cellSize,
  };
}

const ends = (values: number[]): [number, number] => [Math.min(...values), Math.max(...values)];
