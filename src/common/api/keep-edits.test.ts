import { noteRead } from '@/common/lib/record-edits';
import { alerts } from '@/common/ui/alerts';
import { restoreDrafts, collectDrafts } from '@/common/ui/leaving';
import { expect, test } from 'vitest';
import { effectScope } from 'vue';
import { keepEdits } from './keep-edits';

/** A record as its screen reads it. */
function open(ids: { id?: number; name: string }[]) {
  const record = { city: 'Bend', ids };
  noteRead(record);
  const screen = effectScope();
  const redo = screen.run(() => keepEdits('record', () => record))!;
  return { record, redo, screen };
}

test('edits outlast the end of a session beside those of a colleague, and one that is lost is told', () => {
  const before = open([
    { id: 1, name: 'A' },
    { id: 2, name: 'B' },
  ]);
  before.record.ids[0].name = 'A 2';
  before.record.ids.push({ name: 'New' });
  restoreDrafts(collectDrafts());
  before.screen.stop();

  const { record, redo, screen } = open([
    { id: 2, name: 'B 2' },
    { id: 3, name: 'C' },
  ]);
  redo(record);
  screen.stop();
  expect(record.ids.map(({ name }) => name)).toEqual(['B 2', 'C', 'New']);
  expect(alerts.map(({ text }) => text)).toEqual([
    'A colleague has deleted A 2 meanwhile. Your changes to it were not saved.',
  ]);
});
