/*
 * Runs sendInParts against a small fake server and checks what is refused, what is taken and how
 * many calls it costs.
 */
import { expect, test } from 'vitest';
import { sendInParts } from './in-parts';

const parcels = Array.from({ length: 800 }, (_, index) => index);

/** A server that takes all of a call or nothing. */
function serverRefusing(isBad: (parcel: number) => boolean) {
  const taken: number[] = [];
  let calls = 0;
  async function send(part: readonly number[]): Promise<string> {
    calls++;
    const bad = part.find(isBad);
    // Parcel 0 can be the bad one, so a check for truthiness would miss it.
    if (bad !== undefined) return `${bad} 已结算`;
    taken.push(...part);
    return '';
  }
  return { send, taken, calls: () => calls };
}

// Halving 800 down to one parcel takes ten steps of two calls each, so the single bad 417 costs 21
// calls with the first.
test.each([
  ['none', [], 1],
  ['one', [417], 25],
  ['the first ones', [0, 1, 2, 3, 4, 5, 6, 7, 8, 9], 40],
  ['some here and there', [3, 200, 201, 799], 75],
])('of 800 parcels the good ones are taken once and in few calls: bad is %s', async (_, bad, mostCalls) => {
  const { send, taken, calls } = serverRefusing((parcel) => bad.includes(parcel));
  const refused = await sendInParts(parcels, send);
  expect([...refused]).toEqual(bad.map((parcel) => [parcel, `${parcel} 已结算`]));
  expect(taken).toEqual(parcels.filter((parcel) => !bad.includes(parcel)));
  expect(calls()).toBeLessThanOrEqual(mostCalls);
});

// Nothing is ever taken here, so sending ends at the twentieth refused parcel instead of going
// through all 800.
test('a server that refuses everything is soon left alone', async () => {
  const { send, calls } = serverRefusing(() => true);
  await sendInParts(parcels, send);
  expect(calls()).toBeLessThan(60);
});
