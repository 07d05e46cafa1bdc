/** Arithmetic of amounts. A double holds 1.005 as a little less; whoever reads 1.005 expects 1.01. */

/**
 * Rounds as on paper, a half away from zero: 1.005 gives 1.01. What binary sums and products add
 * behind the 15th digit doesn't count: 0.1 + 0.2 gives 0.3.
 */
export function roundDecimal(value: number, digits = 2): number {
  if (!Number.isFinite(value)) return value;
  const whole = Math.round(movePoint(Math.abs(Number(value.toPrecision(15))), digits));
  // Never "-0".
  return Math.sign(value) * movePoint(whole, -digits) || 0;
}

/** Moves the decimal point in the written number: a multiplication would round in binary. */
function movePoint(value: number, places: number): number {
  const [digits, exponent] = String(value).split('e');
  return Number(`${digits}e${Number(exponent ?? 0) + places}`);
}

/** Rounds what the double holds: 1.005 gives 1. For amounts that the server works out the same way. */
export const roundDouble = (value: number, digits = 2): number => Number(value.toFixed(digits)) || 0;

/** With all its digits, as amounts are shown: 12.5 gives "12.50". */
export const fixedDecimal = (value: number, digits = 2): string => roundDecimal(value, digits).toFixed(digits);
