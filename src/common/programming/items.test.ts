/*
 * Runs creation and deletion of items against the test cloud: short lists are filled until no
 * number is free, and a deletion runs while a second copy of the panel reads the same list.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import { Popups } from '@/common/ui/popups';
import { expect, test, vi } from 'vitest';
import { programmingCloud } from './testing';
import { isWireless } from './wiring';

const LISTS: readonly ConceptKey[] = [
  'area_informations',
  'card_formats',
  'device_informations',
  'keyfobs',
  'output_groups',
  'output_informations',
];
const SHORT = 20;

test.each([
  [6008, 'ZQ380'],
  [5007, 'ZN20'],
  [5016, 'ZNLP'],
  [5011, 'NetvaneQ'],
])('panel %i, a %s, takes as many items as its short lists offer', async (id) => {
  const { loadPanel } = await programmingCloud();
  vi.spyOn(Popups, 'confirm').mockResolvedValue(true); // users with all areas get new ones at once
  const panel = await loadPanel(id);
  // Lists whose definition has no `number` field are left out; one with exactly 20 free places
  // still counts as short.
  const isShort = (concept: ConceptKey) =>
    panel.getFieldMeta(concept, 'number') && panel.itemsAvailable(concept)! <= SHORT;
  const filled = LISTS.filter(isShort);
  // Without this, a panel with no short list would pass without testing anything.
  expect(filled).not.toEqual([]);
  let made = 0;
  // The counter runs on across all lists of a panel, so no serial number comes twice: the first
  // key fob could get 05000001.
  const serial = (kind: string) => kind + String((made += 1)).padStart(6, '0');
  for (const concept of filled) {
    for (let left = panel.itemsAvailable(concept)!; left > 0; left--) {
      const item = await panel.newItem(concept);
      item.name = `NEW ${left}`;
      if (concept === 'keyfobs') Object.assign(item, { user_num: '00001', kf_serial: serial('05') });
      else if (isWireless(panel, concept, item)) item.serial_num = serial('02');
      await panel.sendProgramming(concept, false, false, item.number);
    }
    // The concept is compared too, so that a failure names its list.
    expect([concept, panel.itemsAvailable(concept)]).toEqual([concept, 0]);
  }
});

test('a list that a screen reads while something of it is being deleted lacks that in the end', async () => {
  const { loadPanel } = await programmingCloud();
  const [panel, screen] = [await loadPanel(5001, ['profiles']), await loadPanel(5001, ['profiles'])];
  const [, staff] = panel.profiles!;
  await Promise.all([panel.deleteItem('profiles', staff, false), screen.fetch('profiles')]);
  const numbers = () => screen.profiles!.map(({ number }) => number);
  // Polled, because the fetch may have read the list before the deletion and has to be followed by
  // another read.
  await expect.poll(numbers).not.toContain(staff.number);
});
