/*
 * Tests ordering, listing and displaying mass changes against a test cloud, and the grouping of
 * systems by customer. The first test follows one change all the way: edited as an image, ordered
 * for two panels, listed, parsed and written into an empty panel. The second lets the personnel
 * request fail, and the third needs only plain rows. dealersCloud has to run before a test calls
 * the service, as it prepares the cloud and the dealer.
 */
import { DealerService } from '@/common/customers/dealer-service';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { Panel } from '@/common/programming/panel';
import { programmingCloud } from '@/common/programming/testing';
import { UserService } from '@/common/session/user-service';
import { expect, test } from 'vitest';
import { imageEditor } from '../templates/panel-form/image-editor';
import { MassProgrammingService } from './mass-programming-service';
import { changedRecords } from './mass-programming-view';
import { SYSTEM_CLASSES } from './system-classes';
import { customersIn } from './system-choice';

async function dealersCloud() {
  const cloud = await programmingCloud();
  await UserService.setDealerInfo(new DealerService({ dealer_id: 741 }));
  return cloud;
}
const newest = () => PanelDefinitionService.generateHighestVersion('ZQ580', false);

test('each panel gets the change by a job of its own, and the change can be read again as it was ordered', async () => {
  const { loadPanel } = await dealersCloud();
  const { panel, enabled, include } = imageEditor(SYSTEM_CLASSES.ZQ, await newest());
  include('system_options', 'ent_dly_1', true);
  panel.system_options!.ent_dly_1 = '045';
  // No value is set for fail_time here; the records at the end show it as '240'.
  include('communication_paths', 'fail_time', true, '02');
  include('communication_paths', 'test_time', true, '03');
  // Path 03 is included and taken out again, so it must not appear among the records at the end.
  include('communication_paths', 'test_time', false, '03');
  const about = { reason: 'Longer way', panel_hardware_class: 'ZQ' };
  await MassProgrammingService.massProgramPanels(741, panel, [5001, 5003], enabled, about);

  const [group] = await MassProgrammingService.getAllMassProgrammingForDealer(741);
  // The group counts as a success although one of its two jobs fails.
  expect(group).toMatchObject({ FirstName: 'Ada', LastName: 'Quinn', GroupStatus: 'success' });
  const jobs = await MassProgrammingService.getMassProgrammingJobPanelsStatus(group.Id);
  expect(jobs.map(({ PanelId, JobStatus }) => [PanelId, JobStatus])).toEqual([
    [5001, 'success'],
    [5003, 'fail'], // it has no second path, so it refuses the whole change
  ]);
  expect((await loadPanel(5001, ['system_options'])).system_options!.ent_dly_1).toBe('045');

  // The concepts are copied, so that the panel has a list of its own and cannot alter the shared
  // one in SYSTEM_CLASSES.
  const shown = new Panel(null, 'ZQ580', 214, SYSTEM_CLASSES.ZQ.concepts.slice(), await newest());
  const change = JSON.parse(group.GroupData!);
  expect(change).toMatchObject(about);
  const records = changedRecords(MassProgrammingService.applyGroupDataToPanel(shown, change));
  expect(records.map(({ title, entity }) => [title, entity])).toEqual([
    ['Communications Path: 02', { number: '02', fail_time: '240' }],
    ['System Options', { ent_dly_1: '045' }],
  ]);
});

test('users who may not see the personnel get the list of changes without names', async () => {
  const { turn } = await dealersCloud();
  // personnelOf catches this 403 and returns no people, so withNames fills in null for each name.
  await turn('calls', { path: 'dealers/741/users', status: 403 });
  const groups = await MassProgrammingService.getAllMassProgrammingForDealer(741);
  expect(groups.map(({ Id, FirstName }) => [Id, FirstName])).toEqual([
    [109_002, null],
    [109_001, null],
  ]);
});

test('systems of one class are grouped by customer, even if two customers have the same name', () => {
  const rows = [
    [1, 'John Smith', 11, 'ZN40'],
    [2, 'John Smith', 12, 'ZNLP'],
    [3, 'Ann Cole', 13, 'ZN20'],
    [1, 'John Smith', 14, 'ZN40'],
    [1, 'John Smith', 15, 'ZQ580'],
    [4, 'Video Only', 16, null],
  ].map(([customer_id, customer_name, control_system_id, panel_hardware_model]) => ({
    customer_id,
    customer_name,
    control_system_id,
    control_system_name: '',
    panel_hardware_model,
  })) as Parameters<typeof customersIn>[0];
  // Each result is a customer's id followed by the ids of its systems: [1, 11, 14] is customer 1
  // with systems 11 and 14.
  const idsIn = (type: 'ZN' | 'SKYVANE') =>
    customersIn(rows, type).map(({ id, systems }) => [id, ...systems.map((system) => system.id)]);
  // Ann Cole sorts before both John Smiths, who keep the order of their first rows because the
  // sort is stable. System 15 belongs to another class and 16 has no model, so both are left out.
  expect(idsIn('ZN')).toEqual([
    [3, 13],
    [1, 11, 14],
    [2, 12],
  ]);
  expect(idsIn('SKYVANE')).toEqual([]);
});
