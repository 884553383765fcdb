/*
 * Pins down when two records count as the same thing, and what is reported about an item that was
 * seen under a number. `isSame` compares two records, `whereIs` compares a list with what it was
 * before, and `findElsewhere` looks into the list of another panel, for which there is no earlier
 * state. Lists and results are written as short texts, which `list` and `tell` translate.
 */
import { expect, test } from 'vitest';
import type { Item } from '../types';
import { findElsewhere, isSame, whereIs, type Whereabouts } from './whereabouts';

/** "5 ANNA, 7 HALL/01234567" */
const list = (text: string): Item[] =>
  text.split(', ').map((one) => {
    // "5 HALL/A" becomes number 005, name HALL and serial number A. A space ends the name, so
    // names in these lists are single words.
    const [number, name = '', serial_no = ''] = one.split(/[ /]/);
    return { number: number.padStart(3, '0'), name, serial_no };
  });
/**
 * `now` is one item or, for "several", a list of them. "moved 9 not INES" means that she has
 * number 9 now, and INES has her old one.
 */
function tell(found: Whereabouts): string {
  const now = 'now' in found ? [found.now].flat().map(({ number }) => Number(number)) : [];
  const instead = 'instead' in found && found.instead ? ` not ${String(found.instead.name)}` : '';
  return `${[found.is, ...now].join(' ')}${instead}`;
}

/**
 * It has 21 characters. A panel that keeps 16 leaves "CONFERENCE ROOM" and a space, which doesn't
 * count. One that keeps 32 would not have cut it, so there the short name is somebody else's.
 */
const LONG = 'CONFERENCE ROOM NORTH';
test.each<[string, Item, Item, boolean, number?]>([
  ['another code, which is masked', { name: 'ANNA', code: '1234' }, { name: 'ANNA', code: '****' }, true],
  ['upper and lower case', { name: 'Anna ' }, { name: 'ANNA' }, true],
  ['a typed apostrophe', { name: 'O’NEIL' }, { name: "O'NEIL" }, true],
  ['a name that begins like another one', { name: 'MARIA LOPEZ' }, { name: 'MARIA' }, false],
  ['a name that was cut by the panel', { name: LONG }, { name: 'CONFERENCE ROOM' }, true, 16],
  ['a name that the panel would not cut', { name: LONG }, { name: 'CONFERENCE ROOM' }, false, 32],
  ['a name for something without one', { name: '' }, { name: 'ANNA' }, false],
  ['no name twice', { profile1: '001' }, { name: '', profile1: '002' }, true],
  ['a renamed sensor', { name: 'HALL', serial_no: '01234567' }, { name: 'LOBBY', serial_no: '01234567' }, true],
  [
    'the other contact of a sensor',
    { name: 'DOOR', serial_no: '01234567', contact_no: '0' },
    { name: 'WINDOW', serial_no: '01234567', contact_no: '1' },
    false,
  ],
  ['two wired zones', { name: 'HALL', serial_no: '' }, { name: 'LOBBY', serial_no: '' }, false],
  ['another key fob', { kf_serial: '05000001' }, { kf_serial: '05000002' }, false],
  ['another communication path', { comm_type: 'N' }, { comm_type: 'C' }, false],
])('%s: is that the same one?', (_, one, other, is, longest) => {
  // Either of the two may be the one that was cut or typed differently, so the order must not
  // matter.
  expect([isSame(one, other, longest), isSame(other, one, longest)]).toEqual([is, is]);
});

// A name under another number is a move only if it was not there before: with ANNA at 5 and 7 from
// the start, the one at 7 is not her. A sensor with a new name stays the same by its serial
// number, unless its old name has turned up elsewhere, as in the swap of HALL and ATTIC.
test.each([
  ['nothing has changed', '5 ANNA, 7 BEN', '5 ANNA, 7 BEN', 'same 5'],
  ['a colleague has renamed or replaced her', '5 ANNA, 7 BEN', '5 INES, 7 BEN', 'replaced not INES'],
  ['she was deleted', '5 ANNA, 7 BEN', '7 BEN', 'gone'],
  ['she got another number', '5 ANNA, 7 BEN', '5 INES, 7 BEN, 9 ANNA', 'moved 9 not INES'],
  ['she got another number, and hers is free', '5 ANNA, 7 BEN', '7 BEN, 9 ANNA', 'moved 9'],
  ['two have swapped their numbers', '5 ANNA, 7 BEN', '5 BEN, 7 ANNA', 'moved 7 not BEN'],
  ['somebody else has always had her name', '5 ANNA, 7 ANNA', '5 INES, 7 ANNA', 'replaced not INES'],
  ['two others have her name by now', '5 ANNA, 7 BEN', '5 INES, 7 ANNA, 9 ANNA', 'several 7 9 not INES'],
  ['she is there, and another one has her name now', '5 ANNA', '5 ANNA, 9 ANNA', 'same 5'],
  ['a sensor was renamed', '5 HALL/A', '5 LOBBY/A', 'same 5'],
  ['two sensors have swapped their names', '5 HALL/A, 7 ATTIC/B', '5 ATTIC/A, 7 HALL/B', 'moved 7 not ATTIC'],
  ['she had no name', '5, 7', '5, 9', 'same 5'],
  ['she had no name, and was deleted', '5, 7', '7, 9', 'gone'],
])('what has become of number 5 on a panel: %s', (_, before, now, expected) => {
  const [seen, ...others] = list(before);
  expect(tell(whereIs(seen, [seen, ...others], list(now)))).toBe(expected);
});

// Without an earlier list, nobody can be ruled out as having been there before. So ANNA at both 5
// and 7 is "several" here, while `whereIs` settles for the one that kept her number.
test.each([
  ['she has the same number', '5 ANNA, 7 BEN', 'same 5'],
  ['she has another number', '5 BEN, 7 ANNA', 'moved 7 not BEN'],
  ['somebody else has the number', '5 BEN', 'replaced not BEN'],
  ['nobody has the number', '7 BEN', 'gone'],
  ['two have her name, one of them also her number', '5 ANNA, 7 ANNA', 'several 5 7 not ANNA'],
])('what is number 5 on another panel: %s', (_, there, expected) => {
  // The number is four digits long here and three in the list, so it has to be compared by value.
  expect(tell(findElsewhere({ number: '0005', name: 'ANNA' }, list(there)))).toBe(expected);
});

// Two records without a name count as the same, so number 7 would match as well. It must not be
// reported as a move, even when number 5 is ANNA by now.
test('without a name, only the number tells who somebody is on another panel', () => {
  expect(tell(findElsewhere({ number: 5 }, list('5, 7')))).toBe('same 5');
  expect(tell(findElsewhere({ number: 5 }, list('5 ANNA, 7')))).toBe('replaced not ANNA');
});
