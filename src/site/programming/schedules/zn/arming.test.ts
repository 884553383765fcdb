/*
 * Checks how `useArming` treats the settings of areas and the reminder while the schedule's editor
 * opens, sends and closes. An effect scope plays the part of the screen, and stopping it closes
 * the editor. Each test loads its own panel, as the edits are made directly in its records.
 */
import { applyEdits, unsentEdits } from '@/common/programming/item-edits';
import { programmingCloud } from '@/common/programming/testing';
import { alerts } from '@/common/ui/alerts';
import { expect, test } from 'vitest';
import { effectScope } from 'vue';
import { useArming } from './arming';

const O_NEIL_HOME = 5013;
const CONCEPTS = ['area_informations', 'system_options'] as const;

test('settings that stand in other records come back with the arming schedule, and go when its editor closes', async () => {
  const { loadPanel } = await programmingCloud();
  async function open() {
    const panel = await loadPanel(O_NEIL_HOME, [...CONCEPTS]);
    const screen = effectScope();
    // The reminder stands last, after one value for each area, which is why `turned.at(-1)` is its
    // new value below.
    const settings = () => [
      ...panel.area_informations!.map(({ auto_arm }) => auto_arm),
      panel.system_options!.close_chk,
    ];
    return { panel, screen, settings, edit: () => screen.run(() => useArming(panel))! };
  }
  const first = await open();
  const stored = first.settings();
  const turned = stored.map((value) => (value === 'Y' ? 'N' : 'Y'));
  const record = first.edit();
  for (const area of first.panel.area_informations!) area.auto_arm = area.auto_arm === 'Y' ? 'N' : 'Y';
  first.panel.system_options!.close_chk = turned.at(-1);
  // Both copies must be taken before the scope stops, since closing drops the edits from the
  // panel.
  const kept = record.take(Object.keys(record.changes()));
  const ofSession = unsentEdits(first.panel, CONCEPTS);
  first.screen.stop();
  expect(first.settings()).toEqual(stored);

  const again = await open();
  // These are in the panel before the editor opens and so look like changes from another screen.
  // `put` marks them as the editor's own; without it they would stay after closing.
  for (const edits of ofSession) applyEdits(again.panel, edits); // the session keeps them, too
  again.edit().put(kept);
  expect(again.settings()).toEqual(turned);
  again.screen.stop();
  expect(again.settings()).toEqual(stored);
});

test('area information is told as saved only if it was edited, and goes on when the editor closes', async () => {
  const panel = await (await programmingCloud()).loadPanel(O_NEIL_HOME, [...CONCEPTS]);
  const screen = effectScope();
  const { send } = screen.run(() => useArming(panel))!;
  await send(false);
  expect(alerts).toEqual([]);
  const [area] = panel.area_informations!;
  area.auto_arm = area.auto_arm === 'Y' ? 'N' : 'Y';
  const edited = area.auto_arm;
  // Not awaited on purpose: the editor closes while the sending is under way, and must not take
  // back the values being sent.
  const sending = send(false);
  screen.stop();
  await sending;
  expect(alerts).toMatchObject([{ text: 'Area information saved.' }]);
  expect(panel.pristine.area_informations![0].auto_arm).toBe(edited);
  expect(panel.changesOf('area_informations')).toBe(0);
});
