/*
 * Checks against a simulated cloud what happens to a panel's areas when its arming mode changes.
 * Each test opens the same panel, with one area renamed and sent before the watcher starts, so
 * that a kept name can be told from a default one. The tests then set the mode as a user or a read
 * would, and compare the areas on the screen, or those that the panel has stored, with the
 * expected ones.
 */
import { programmingCloud } from '@/common/programming/testing';
import type { Item } from '@/common/programming/types';
import { expect, test, vi } from 'vitest';
import { watchArmMode } from './default-areas';

const O_NEIL_HOME = 5013; // armed by All/Perimeter

async function open() {
  const { loadPanel, me } = await programmingCloud();
  const panel = await loadPanel(O_NEIL_HOME, ['system_options', 'area_informations', 'zone_informations']);
  panel.area_informations![0].name = 'GROUND FLOOR';
  // Sent before the watcher starts, so the new name belongs to the panel's own state and is no
  // open edit.
  await panel.sendProgramming('area_informations');
  watchArmMode(panel);
  const names = () => panel.area_informations!.map(({ name }) => String(name).trim());
  /** What the panel itself has stored. */
  async function held(list: 'area_informations' | 'zone_informations') {
    // Without the refresh the answer could be the cloud's older copy.
    await me('POST', `apiUrl/v2/panels/${O_NEIL_HOME}/${list}/refresh`, {});
    const { data } = await me('GET', `apiUrl/v2/panels/${O_NEIL_HOME}/${list}`);
    // Each entry wraps its item in an object with a single key.
    return (data as object[]).map((item) => Object.values(item)[0] as Item);
  }
  return { panel, names, held };
}

test('another arming mode brings its own areas, and going back restores those of the panel with their edits', async () => {
  const { panel, names } = await open();
  panel.area_informations![1].name = 'UPSTAIRS';
  panel.touch('area_informations', 2);
  // The first round goes back when the three new areas are complete, the second at once, while
  // they may still be in the making and have to be dropped.
  for (const isAwaited of [() => String(names()) === 'PERIMETER,INTERIOR,BEDROOMS', () => true]) {
    panel.system_options!.arm_mode = 'H';
    await vi.waitUntil(isAwaited);
    panel.system_options!.arm_mode = 'A';
    // A replacement that came too late is still removing its areas while the panel is busy.
    await expect.poll(() => panel.isBusy()).toBe(false);
    expect(names()).toEqual(['GROUND FLOOR', 'UPSTAIRS']);
    // The edit of "UPSTAIRS" is still unsent after the areas have returned.
    expect(panel.changesOf('area_informations')).toBe(1);
  }
});

test('areas keep their names if another arming mode was read from the panel', async () => {
  const { panel, names } = await open();
  // The spread makes a new options object. The watcher takes a mode for the user's choice only if
  // it changes within the same object.
  panel.setConcept('system_options', { ...panel.system_options, arm_mode: 'H' });
  await panel.refresh('system_options');
  expect(names()).toEqual(['GROUND FLOOR', 'INTERIOR']);
});

test('an arming mode that is sent alone takes its areas along', async () => {
  const { panel, names, held } = await open();
  panel.system_options!.arm_mode = 'H';
  // The areas are created asynchronously, so sending has to wait until all three are there.
  await expect.poll(names).toHaveLength(3);
  await panel.sendProgramming('system_options');
  expect((await held('area_informations')).map(({ name }) => name)).toEqual(['PERIMETER', 'INTERIOR', 'BEDROOMS']);
});

test("an arming mode can't be sent while zones are in areas that it lacks", async () => {
  const { panel, names, held } = await open();
  panel.system_options!.arm_mode = 'H';
  await expect.poll(names).toHaveLength(3);
  const zone = panel.zone_informations!.find(({ tipe }) => tipe === 'NT')!;
  const smoke = panel.zone_informations!.find(({ tipe }) => tipe === 'FI')!;
  // Area 3 exists in mode H with its three areas, but not in mode A with its two.
  for (const one of [zone, smoke]) one.area_list = '03';
  await panel.sendProgramming();

  panel.system_options!.arm_mode = 'A';
  await expect.poll(names).toHaveLength(2);
  await expect(panel.sendProgramming('system_options')).rejects.toThrow(
    `first: ${Number(zone.number)} ${String(zone.name)}`,
  );
  // The refused sending must not have removed the third area from the panel.
  expect(await held('area_informations')).toHaveLength(3);
  // Only this zone is moved. The one of type FI is left in area 3 and does not stop the next
  // sending.
  zone.area_list = '02';
  await panel.sendProgramming();
  expect(await held('area_informations')).toHaveLength(2);
  expect((await held('zone_informations')).find(({ number }) => number === zone.number)!.area_list).toBe('02');
});
