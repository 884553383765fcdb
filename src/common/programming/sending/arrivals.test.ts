/*
 * Checks that deleting a just-sent zone through a second `Panel` with the same id makes its number
 * the next one given out.
 */
import { expect, test } from 'vitest';
import { Panel } from '../panel';
import { programmingCloud } from '../testing';

test('the number of a new zone is free again after the zone was deleted on a screen opened while it was sent', async () => {
  const cloud = await programmingCloud();
  const first = await cloud.loadPanel(5013, ['zone_informations']);
  const { number } = Object.assign(await first.newItem('zone_informations'), { name: 'ATTIC' });
  const sending = first.sendProgramming('zone_informations');
  const { panel_model, panel_version, concepts, PDS } = first;
  // Must be another instance, as `arrivalsAt` passes over arrivals noted by the very `Panel` that
  // asks.
  const second = new Panel(5013, panel_model, panel_version, concepts, PDS);
  await sending;
  await second.fetchAllConcepts();
  const [zone] = second.zone_informations!.filter((item) => item.number === number);
  await second.deleteItem('zone_informations', zone, false);
  // Number() drops leading zeros, so '007' would be compared as '7'.
  expect(second.getNextManUp('zone_informations')).toBe(String(Number(number)));
});
