/*
 * Checks that a send writes the user's own edits and nothing else, whatever others have renamed,
 * changed or deleted by then. The table pairs an edit with a rename made elsewhere, by a colleague
 * through the cloud or at the keypad of an offline panel. The later tests look at the writes and
 * at the count of changes, mostly with a zone that is open on the screen while a colleague deletes
 * it.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import { afterEach, expect, test } from 'vitest';
import { findItem } from '../compare';
import { itemKeyOf } from '../item-keys';
import type { Panel } from '../panel';
import { panelServices, providePanelServices } from '../panel-services';
import { readAgain } from '../read';
import { programmingCloud } from '../testing';
import type { Item } from '../types';

/**
 * A copy from before any test, as the offline cases replace one of these services and the next
 * test needs the real one.
 */
const given = { ...panelServices };
afterEach(() => providePanelServices(given));

/**
 * The cast only satisfies the types, and other lists work too. The result can be undefined despite
 * its type, which a test below relies on.
 */
const named = (panel: Panel, concept: ConceptKey, number: number): Item =>
  findItem(panel[concept as 'zone_informations'], 'number', number)!;

interface Case {
  readonly what: string;
  readonly id: number;
  /** What the user does, and then sends. */
  readonly edit: (panel: Panel) => unknown;
  /** What others have renamed by then, and where. */
  readonly others: readonly [ConceptKey, number];
  readonly how: 'by a colleague' | 'at the keypad, while it is offline';
  /**
   * Left out, everything that was edited is sent.
   */
  readonly sends?: ConceptKey;
}
const addZone = async (panel: Panel) =>
  Object.assign(await panel.newItem('zone_informations', false, false), { name: 'CELLAR', area_list: '01' });
const renameZone = (panel: Panel) => Object.assign(named(panel, 'zone_informations', 1), { name: 'CELLAR' });
const chooseProfile = (panel: Panel) => Object.assign(named(panel, 'user_codes', 4), { name: 'NED', profile2: '001' });

test.each<Case>([
  {
    what: 'an area, as a new zone is in another one',
    id: 5001,
    edit: addZone,
    others: ['area_informations', 8],
    how: 'by a colleague',
  },
  {
    what: 'a profile, as a user gets another one',
    id: 5001,
    edit: chooseProfile,
    others: ['profiles', 3],
    how: 'by a colleague',
  },
  { what: 'the zone beside it', id: 5013, edit: renameZone, others: ['zone_informations', 3], how: 'by a colleague' },
  {
    what: 'the zone beside it, if only zones are sent',
    id: 5013,
    edit: renameZone,
    others: ['zone_informations', 3],
    how: 'by a colleague',
    sends: 'zone_informations',
  },
  {
    what: 'another list',
    id: 5013,
    edit: renameZone,
    others: ['output_informations', 2],
    how: 'at the keypad, while it is offline',
  },
  {
    what: 'the zone beside it',
    id: 5013,
    edit: renameZone,
    others: ['zone_informations', 3],
    how: 'at the keypad, while it is offline',
  },
])('a send puts nothing back that was renamed $how: $what', async ({ id, edit, others, how, sends }) => {
  const { loadPanel, me, turn } = await programmingCloud();
  const panel = await loadPanel(id);
  const [concept, number] = others;
  // Edited before the others rename, so the lists here still have the old name when the send
  // begins.
  await edit(panel);
  if (how === 'by a colleague') {
    // The path takes the number as the item writes it, such as 003 for 3.
    const path = `apiUrl/v2/panels/${id}/${concept}/${named(panel, concept, number).number}`;
    await me('PUT', path, { [itemKeyOf(concept)!]: { name: 'EAST WING' } });
  } else {
    // Changes only the panel's own memory. The cloud still has the old name, so reading the
    // cloud's copy would not find the new one.
    await turn('panel', { id, state: 'offline', memory: { [concept]: { [number]: { name: 'EAST WING' } } } });
    await panelServices.systemChanged(id);
    const { ensureConnectionReady } = panelServices;
    // The panel comes back only when the send asks for a connection, so the press itself falls in
    // the time offline.
    providePanelServices({
      async ensureConnectionReady(panelId) {
        await turn('panel', { id, state: 'online' });
        await panelServices.systemChanged(id);
        return ensureConnectionReady(panelId);
      },
    });
  }
  await panel.sendProgramming(sends);
  // Reads the panel again, so the name checked is the one it has and not one left in the list.
  await panel.refresh(concept, false);
  expect(named(panel, concept, number).name).toMatch(/^EAST WING/);
  const isThere = (list: readonly Item[] = []) => list.some(({ name }) => /^(CELLAR|NED)/.test(name as string));
  // The user's edit must have survived as well, else a send that wrote nothing would pass.
  expect(isThere(panel.zone_informations) || isThere(panel.user_codes)).toBe(true);
});

test('what is read while a send prepares is no edit', async () => {
  const { loadPanel, me, writes } = await programmingCloud();
  const panel = await loadPanel(5013);
  renameZone(panel);
  // Not awaited, so the change and the reading below fall into its preparation.
  const sending = panel.sendProgramming();
  await me('PUT', 'apiUrl/v2/panels/5013/system_options', { system_options: { ent_dly_1: '045' } });
  await readAgain(panel, 'system_options');
  await sending;
  // The value read meanwhile differs from what the send started with, but must not be written back
  // as an edit. The colleague's own request is not among these writes.
  expect(writes()).toEqual(['PUT panels/5013/zone_informations/001']);
});

test('what was only open does not come back after a colleague has deleted it', async () => {
  const { loadPanel, me, writes } = await programmingCloud();
  const panel = await loadPanel(5013);
  const opened = Object.assign(named(panel, 'zone_informations', 2), { isOpen: true });
  panel.touch('zone_informations', opened.number);
  await me('DELETE', 'apiUrl/v2/panels/5013/zone_informations/002');
  renameZone(panel);
  await panel.sendProgramming();
  // The second send must find nothing left to do, so there is still one write in all.
  await panel.sendProgramming();
  expect(writes()).toEqual(['PUT panels/5013/zone_informations/001']);
  // An open item stays in the list though the cloud has lost it. Once closed, the next reading
  // drops it.
  opened.isOpen = false;
  await readAgain(panel, 'zone_informations');
  expect(named(panel, 'zone_informations', 2)).toBeUndefined();
});

test('who types into it after that is told, and can then add it again as it was', async () => {
  const { loadPanel, me } = await programmingCloud();
  const panel = await loadPanel(5013);
  const opened = Object.assign(named(panel, 'zone_informations', 2), { isOpen: true });
  const { name } = opened;
  await me('DELETE', 'apiUrl/v2/panels/5013/zone_informations/002');
  await readAgain(panel, 'zone_informations');
  // Being open is no change in itself. Only typing makes it count, as the 1 below shows.
  expect(panel.changesOf('zone_informations')).toBe(0);
  opened.name = 'CELLAR';
  expect(panel.changesOf('zone_informations')).toBe(1);
  await expect(panel.sendProgramming()).rejects.toThrow('deleted meanwhile');
  // The name is the old one again, yet the item is sent, because it counts as new since the
  // refusal.
  opened.name = name;
  await panel.sendProgramming();
  const { data } = await me('GET', 'apiUrl/v2/panels/5013/zone_informations');
  expect(data.map(({ zone_information }: { zone_information: Item }) => zone_information.number)).toContain('002');
});
