/*
 * Checks how the slider puzzle shrinks with the offered width and how a drag is held inside its
 * track.
 */
import { expect, test } from 'vitest';
import { drawnGeometry, heldInTrack } from './slider-captcha';

test.for([
  // offered by the layout; drawn: width, panel height, track height
  [0, 300, 150, 40],
  [400, 300, 150, 40],
  [300, 300, 150, 40],
  [250.9, 250, 125, 33],
  [240, 240, 120, 32],
  [180, 200, 100, 27],
] as const)('offered %s px, draws %s wide', ([offered, width, panelHeight, trackHeight]) => {
  expect(drawnGeometry(offered)).toEqual({ width, panelHeight, trackHeight, scale: width / 300 });
});

test('the handle stops at both ends of its track', () => {
  // The far end is 300 - 40 = 260, so 271 comes back as 260.
  expect([-3, 0, 130.5, 260, 271].map(heldInTrack)).toEqual([0, 0, 130.5, 260, 260]);
});
