/*
 * Tests that the edits of a profile outlive a sign-in: they are taken as a record from one panel
 * and put on the matching profile of a second one. For a new profile, the tests also check which
 * number it has afterwards.
 */
import { noteRead } from '@/common/lib/record-edits';
import { expect, test } from 'vitest';
import { toDefinition } from '../definitions';
import { newsOfEdited } from '../identity/news';
import { Panel } from '../panel';
import type { Item } from '../types';
import { editedItem, noteNumber } from './edited-item';

function open(...profiles: Item[]): Panel {
  const panel = new Panel(null, 'ZQ580', 212, undefined, toDefinition({ panel_def: { CONCEPTS: {} } }));
  panel.setConcept('profiles', profiles);
  return panel;
}
/** Edits a profile, and puts the edits on the same one, or the next new one, after another sign-in. */
function signInAgain(before: Panel, change: (profile: Item) => void, after: Panel): Item {
  const [edited, again] = [before, after].map(({ profiles }) => profiles!.at(-1)!);
  // The present state of a new profile is its only baseline, so it has to be noted before the
  // change.
  for (const profile of [edited, again]) if (profile.isNew) noteRead(profile);
  change(edited);
  const record = editedItem(before, 'profiles', edited);
  editedItem(after, 'profiles', again).put(record.take(Object.keys(record.changes())));
  return again;
}

test('the edits of a profile come back beside those of a colleague', () => {
  const panel = open({ number: '003', name: 'TEAM', armable_areas: [1, 2, 4] });
  const profile = signInAgain(
    open({ number: '003', name: 'STAFF', armable_areas: [1, 2] }),
    (edited) => (edited.armable_areas = [1, 3]),
    panel,
  );
  // Edits to the areas come back as differences: 2 was removed and 3 added, while the colleague's
  // 4 stays.
  expect(profile).toEqual({ number: '003', name: 'TEAM', armable_areas: [1, 4, 3] });
  // It may be another one by now.
  expect(newsOfEdited(panel, 'profiles', profile, {})?.text).toBe('Profile 003 STAFF is now TEAM');
});

test.each([
  ['that was never sent takes the next free number', () => {}, '008'],
  ['that the panel may have already keeps its number', noteNumber, '007'],
])('a new profile %s', (_, sent, number) => {
  const edit = (profile: Item) => {
    profile.name = 'GUESTS';
    sent(profile);
  };
  const [before, after] = ['007', '008'].map((free) => open({ number: free, name: '', isNew: true }));
  // noteNumber clears the number in the baseline, so 007 counts as an edit and replaces 008.
  expect(signInAgain(before, edit, after)).toMatchObject({ number, name: 'GUESTS' });
});
