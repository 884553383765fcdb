/*
 * Checks the conversion between a camera's own degrees and the user's, in both directions, for
 * upright and hanging mounts.
 */
import { expect, test } from 'vitest';
import { boundsOf, sentPan, sentTilt, shownPosition } from './position';

const TURNS = [0, 350];
const DOWN = [90, 0];

// Each row holds the mount, the reported position, the shown angles, the tilt bounds and the
// position sent back. In the third, pan is 350 - 5 = 345 and tilt is -10 + 90 - 20 = 60.
test.each([
  ['upright, counting down', { tilt_range: DOWN }, '0,30', [0, -30], [-90, 0], '0,30'],
  ['hanging, counting down', { tilt_range: DOWN, ceiling_mount: true }, '100,30', [250, 30], [0, 90], '100,30'],
  [
    'hanging, from below to above',
    { tilt_range: [-10, 90], ceiling_mount: true },
    '5,20',
    [345, 60],
    [-10, 90],
    '5,60',
  ],
])('a camera that turns: %s', (_, rest, told, shown, tilts, sent) => {
  const mount = { pan_range: TURNS, ...rest };
  const { pan, tilt } = shownPosition(mount, told)!;
  expect([pan, tilt]).toEqual(shown);
  const { minTilt, maxTilt } = boundsOf(mount);
  expect([minTilt, maxTilt]).toEqual(tilts);
  expect(`${sentPan(mount, pan)},${sentTilt(mount, tilt)}`).toBe(sent);
});

test('what is no position changes nothing', () => {
  // A position needs exactly two parts; these have none, one and three.
  for (const told of [undefined, '100', '1,2,3']) expect(shownPosition({}, told)).toBeUndefined();
});
