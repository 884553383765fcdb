import type { OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import { expect, test } from 'vitest';
import { isOnlyThisPanel } from './copies';

const own = { id: 5001, templateSystem: true } as OfferedPanel;
const other = { id: 5002, templateSystem: false } as OfferedPanel;

test.each([
  ['while the systems are read', undefined, [], true],
  ['when they could not be read', undefined, undefined, true],
  ['when no other is chosen', [own, other], [own], true],
  ['when another is chosen, too', [own, other], [own, other], false],
  ['when another is chosen in its place', [own, other], [other], false],
  ['when it is ruled out', [own, other], [], false],
])('a change goes directly to this panel only if no other system is meant: %s', (_, panels, selected, isOwn) => {
  expect(isOnlyThisPanel(panels, selected)).toBe(isOwn);
});
