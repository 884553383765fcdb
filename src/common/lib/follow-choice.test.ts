/*
 * Replays choices and hand edits on a copy of a stored record and compares the fields left at the
 * end. A step that is a text goes through `followChoice`, while an object is written straight into
 * the record, as typing would do. Only the fields named in the expectation are compared.
 */
import { expect, test } from 'vitest';
import { followChoice } from './follow-choice';

interface Plan {
  kind: 'none' | 'small' | 'full';
  doors?: boolean;
  lights?: boolean;
  city?: string;
}
/** "small" switches the lights off, and "full" leaves them as they are. */
const SETS: Record<Plan['kind'], Partial<Plan>> = {
  none: { doors: false, lights: false },
  small: { doors: false, lights: false },
  full: { doors: true },
};

type Step = Plan['kind'] | Partial<Plan>;
test.each<[string, Plan, Step[], Partial<Plan>]>([
  [
    'another choice sets its fields',
    { kind: 'full', doors: true, lights: true },
    ['small'],
    { doors: false, lights: false },
  ],
  [
    'the stored choice is back',
    { kind: 'full', doors: false, lights: true },
    ['small', 'full'],
    { doors: false, lights: true },
  ],
  [
    'a choice by mistake leaves nothing',
    { kind: 'none', doors: false, lights: true },
    ['small', 'full'],
    { doors: true, lights: true },
  ],
  [
    'it was edited after the choice',
    { kind: 'full', lights: false },
    ['small', { lights: true }, 'full'],
    { lights: true },
  ],
  [
    'it was edited in a field that the stored choice sets',
    { kind: 'none', doors: false },
    ['full', { doors: true }, 'none'],
    { doors: false },
  ],
  ['a field was missing', { kind: 'full', lights: true }, ['small', 'full'], { doors: undefined, lights: true }],
  [
    'a field has nothing to do with it',
    { kind: 'full', city: 'Bend' },
    [{ city: 'Salem' }, 'small', 'full'],
    { city: 'Salem' },
  ],
])('%s', (_, stored, steps, end) => {
  const record = { ...stored };
  for (const step of steps) {
    if (typeof step === 'object') Object.assign(record, step);
    else {
      // Must be read before `kind` is overwritten. While the record has its stored kind, no choice
      // counts as having set anything. From stored "none" by "small" to "full", `before` is what
      // "small" sets, so `lights` returns to the stored true.
      const before = record.kind === stored.kind ? {} : SETS[record.kind];
      record.kind = step;
      followChoice(record, { stored, isStored: step === stored.kind, sets: SETS[step], before });
    }
  }
  expect(record).toMatchObject(end);
});
