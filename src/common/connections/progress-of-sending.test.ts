/*
 * Follows one panel from waiting to the end of sending. The progress is kept in a service between
 * calls, so each expectation builds on the ones before it.
 */
import { expect, test } from 'vitest';
import { beginPart, noteAllSent, noteItemDone, sendingSteps } from './progress-of-sending';

const PANEL = 5013;
/**
 * Counting starts at 4, after the three steps of the connection. `join` turns a missing note into
 * nothing, and `trim` removes the space left over.
 */
const shown = (isConnected: boolean, isSending: boolean) =>
  sendingSteps(PANEL, 4, isConnected, isSending).map(({ title, state, note }) => [title, state, note].join(' ').trim());

test('whoever waits for the programming of a new panel sees what is sent, how much of it, and where that has failed', () => {
  expect(shown(false, true)).toEqual([
    '4. Prepare the Panel next',
    '5. Send the Programming next',
    '6. Send the Users next',
  ]);
  expect(shown(true, true)[0]).toBe('Preparing the Panel now');
  beginPart(PANEL, 'programming', 3);
  noteItemDone(PANEL);
  expect(shown(true, true)).toEqual([
    '4. Prepare the Panel done Success',
    'Sending the Programming now 1 of 3',
    '6. Send the Users next',
  ]);
  // The record of the part is still there though nothing is being sent, which means failure.
  expect(shown(true, false).slice(1)).toEqual(['5. Send the Programming failed Failed', '6. Send the Users next']);
  noteAllSent(PANEL);
  expect(shown(true, false)[2]).toBe('6. Send the Users done Success');
});
