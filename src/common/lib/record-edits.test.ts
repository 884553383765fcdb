import { expect, test } from 'vitest';
import { reactive } from 'vue';
import { editsOf, noteRead } from './record-edits';

const read = () => ({
  name: 'Lodge',
  city: 'Salem',
  panels: [{ id: 1, key: 'A', online: false }],
  flags: { video: false, doors: false },
  people: [{ id: 1 }, { id: 2 }] as { id?: number; name?: string }[],
});

test('only what was edited here goes on what a colleague has saved meanwhile', () => {
  const mine = reactive(read());
  noteRead(mine);
  mine.name = 'Main Lodge';
  mine.panels[0].key = 'B';
  mine.flags.video = true;
  mine.people = [{ id: 2 }, { name: 'new here' }];

  const theirs = { ...read(), city: 'Bend', flags: { video: false, doors: true } };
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
  expect(editsOf(read())({ ...read(), city: 'Bend' }).city).toBe('Salem');
});

test('entries of a panel that have no ids are told apart by their numbers', () => {
  const zone = (number: number, tracked: boolean, id: number | null = null) => ({ id, number, tracked });
  const mine = { zones: [zone(1, false), zone(2, false), zone(3, true, 7)] };
  noteRead(mine);
  mine.zones[0].tracked = true;
  const theirs = { zones: [zone(1, false), zone(2, true, 8), zone(4, false)] };
  expect(editsOf(mine)(theirs).zones).toEqual([zone(1, true), zone(2, true, 8), zone(4, false)]);
});
