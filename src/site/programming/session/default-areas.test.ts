import { programmingCloud } from '@/common/programming/testing';
import { expect, test } from 'vitest';
import { watchArmMode } from './default-areas';

const O_NEIL_HOME = 5013; // All/Perimeter

async function open() {
  const { loadPanel, turn } = await programmingCloud();
  const panel = await loadPanel(O_NEIL_HOME, ['system_options', 'area_informations']);
  panel.area_informations![0].name = 'GROUND FLOOR';
  await panel.sendProgramming('area_informations');
  watchArmMode(panel);
  const names = () => panel.area_informations!.map(({ name }) => String(name).trim());
  return { panel, names, turn };
}

test('another way of arming brings its own areas, and the old one those that the panel has', async () => {
  const { panel, names } = await open();
  panel.system_options!.arm_mode = 'H';
  await expect.poll(names).toEqual(['PERIMETER', 'INTERIOR', 'BEDROOMS']);
  panel.system_options!.arm_mode = 'A';
  expect(names()).toEqual(['GROUND FLOOR', 'INTERIOR']);
  expect(panel.changesOf('area_informations')).toBe(0);
});

test('areas that come with another way of arming from the panel keep their names', async () => {
  const { panel, names } = await open();
  panel.setConcept('system_options', { ...panel.system_options, arm_mode: 'H' });
  await panel.refresh('system_options');
  expect(names()).toEqual(['GROUND FLOOR', 'INTERIOR']);
});
