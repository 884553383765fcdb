/*
 * Checks the three-way merge behind saving: what was read, what was edited here, and what the
 * cloud holds by then. `noteRead` stores a copy of the first state, `editsOf` takes the edits, and
 * the function it returns puts them on the third. The table covers single fields, and the tests
 * below it cover nested records and lists.
 */
import { expect, test } from 'vitest';
import { reactive } from 'vue';
import { editsOf, isEdited, noteRead } from './record-edits';

type Fields = Record<string, unknown>;
/** What was read, what is in the form by now, and what a colleague has stored meanwhile. */
type Case = [name: string, read: Fields, typed: Fields, theirs: Fields, isEdited: boolean, saved: Fields];

test.each<Case>([
  ['missing, then filled in', {}, { discount: 10 }, { city: 'Bend' }, true, { city: 'Bend', discount: 10 }],
  ['null, then filled in', { discount: null }, { discount: 0 }, { discount: null }, true, { discount: 0 }],
  ['missing, then switched on', {}, { isSold: true }, {}, true, { isSold: true }],
  ['emptied', { discount: 10 }, { discount: '' }, { discount: 10 }, true, { discount: '' }],
  ['removed', { discount: 10 }, {}, { discount: 10 }, true, { discount: undefined }],
  ['missing, filled in and emptied again', {}, { discount: '' }, { discount: 5 }, false, { discount: 5 }],
  ['null, filled in and emptied again', { discount: null }, { discount: '' }, {}, false, {}],
  [
    'filled in and emptied in a part',
    { at: {} },
    { at: { city: '' } },
    { at: { city: 'Bend' } },
    false,
    { at: { city: 'Bend' } },
  ],
  ['changed and put back', { discount: 10 }, { discount: 10 }, { discount: 5 }, false, { discount: 5 }],
  ['a number, changed and put back as a text', { port: 80 }, { port: '80' }, { port: 81 }, false, { port: 81 }],
  [
    'a time, changed and put back',
    { at: '2000-01-03T17:00:00Z' },
    { at: '2000-01-03T17:00:00.000Z' },
    { at: '2000-01-03T18:00:00Z' },
    false,
    { at: '2000-01-03T18:00:00Z' },
  ],
  ['changed only by a colleague', { a: 1, b: 1 }, { a: 1, b: 1 }, { a: 2, b: 1 }, false, { a: 2, b: 1 }],
  ['changed by both', { a: 1, b: 1 }, { a: 1, b: 3 }, { a: 2, b: 2 }, true, { a: 2, b: 3 }],
  [
    'with a part that both have made',
    {},
    { at: { city: 'Bend' } },
    { at: { zip: '97701' } },
    true,
    { at: { city: 'Bend', zip: '97701' } },
  ],
  ['with a list that both have made', {}, { ids: [1] }, { ids: [2] }, true, { ids: [2, 1] }],
  ["with the screen's own mark", { a: 1, isNew: false }, { a: 1, isNew: false }, { a: 2 }, false, { a: 2 }],
])('a record with a field that is %s', (_, before, typed, theirs, edited, saved) => {
  // The earlier state is passed separately, so `typed` can be written down as already edited.
  noteRead(typed, before);
  expect(isEdited(typed)).toBe(edited);
  // `toEqual` treats an undefined member like a missing one, which matters for the removed
  // `discount`.
  expect(editsOf(typed)(theirs)).toEqual(saved);
});

/**
 * Builds new objects on each call, so changing one side can not alter the other.
 */
const read = () => ({
  name: 'Lodge',
  city: 'Salem',
  panels: [{ id: 1, key: 'A', online: false }],
  flags: { video: false, doors: false },
  people: [{ id: 1 }, { id: 2 }] as { id?: number; name?: string }[],
});

test('only what was edited here goes on what a colleague has saved meanwhile', () => {
  const mine = reactive(read());
  // Has to come before the edits, as they are measured against the copy made here.
  noteRead(mine);
  mine.name = 'Main Lodge';
  mine.panels[0].key = 'B';
  mine.flags.video = true;
  // Removes entry 1 and adds one without an id. Ids are required only in the read and the cloud's
  // lists, so entries are still matched by `id`, and the new one goes to the end, after the
  // colleague's entry 3.
  mine.people = [{ id: 2 }, { name: 'new here' }];

  const theirs = { ...read(), city: 'Bend', flags: { video: false, doors: true } };
  // Changes another field of the panel whose `key` was edited above. Entries with the same id are
  // merged field by field, so both changes survive.
  theirs.panels[0].online = true;
  theirs.people.push({ id: 3 });
  expect(editsOf(mine)(theirs)).toEqual({
    name: 'Main Lodge',
    city: 'Bend',
    panels: [{ id: 1, key: 'B', online: true }],
    flags: { video: true, doors: true },
    people: [{ id: 2 }, { id: 3 }, { name: 'new here' }],
  });
});

test('what a colleague deleted does not come back, and a record that was never read is sent as it is', () => {
  const mine = read();
  noteRead(mine);
  mine.people[0].name = 'typed';
  expect(editsOf(mine)({ ...read(), people: [{ id: 2 }] }).people).toEqual([{ id: 2 }]);
  // This record is a new object that `noteRead` has not seen. With nothing to compare against, its
  // "Salem" replaces the colleague's "Bend".
  expect(editsOf(read())({ ...read(), city: 'Bend' }).city).toBe('Salem');
});

// Zones 1 and 2 were read with a null `id`, so `id` can not identify the entries and `number` is
// used. Zone 2 therefore still matches after the cloud gave it id 8. Zone 3 was deleted there and
// not edited here, so it stays away, and zone 4 is taken over as new.
test('entries of a panel that have no ids are told apart by their numbers', () => {
  const zone = (number: number, tracked: boolean, id: number | null = null) => ({ id, number, tracked });
  const mine = { zones: [zone(1, false), zone(2, false), zone(3, true, 7)] };
  noteRead(mine);
  mine.zones[0].tracked = true;
  const theirs = { zones: [zone(1, false), zone(2, true, 8), zone(4, false)] };
  expect(editsOf(mine)(theirs).zones).toEqual([zone(1, true), zone(2, true, 8), zone(4, false)]);
});
