/*
 * Follows firmware updates of panels through the service: which builds are offered, how an order
 * is accepted or refused, and what the system and the job group show afterwards. An order takes a
 * firmware from the offers and posts it as a job group. Tests that need the result at once set the
 * speed to 0, while the others leave the update running and move the clock themselves.
 */
import { beforeEach, expect, test } from 'vitest';
import type { PanelFirmware } from '@/common/api/updates';
import { testCloud } from '../core/testing';
import { UPDATES } from '../jobs/job-kinds';
import { GROUP_TYPES, JOB_TYPES } from '../jobs/job-kinds';

let cloud: ReturnType<typeof testCloud>;
let ada: Awaited<ReturnType<typeof cloud.as>>;
// Each test gets its own cloud, since updates change panels and the speed and the clock would stay
// changed for the next test.
beforeEach(async () => {
  cloud = testCloud();
  ada = await cloud.as('admin@example.com');
});

const GROUPS = 'jobsApiUrl/api/v1/SchedulerJobGroups';
const offers = async (id: number): Promise<PanelFirmware[]> =>
  (await ada('GET', `apiUrl/v2/panels/${id}/available_firmwares`)).data.map(
    ({ panel_firmware }: { panel_firmware: PanelFirmware }) => panel_firmware,
  );
/**
 * The modifier follows the number directly, so version 214 with the modifier A from August 22,
 * 2022 reads "214A 2022-08-22".
 */
const nameOf = ({ version, version_modifier, code_date }: PanelFirmware) =>
  `${version}${version_modifier} ${code_date.slice(0, 10)}`;
/**
 * The type Ids are looked up by name in the tables that the service uses. The chosen firmware
 * travels as JSON text inside the job, and without one it is an empty record.
 */
const orderFor = (PanelId: number, firmware?: PanelFirmware) => ({
  SchedulerJobGroupTypeId: GROUP_TYPES.find(({ GroupType }) => GroupType === 'PANEL_UPDATE')!.Id,
  PanelId,
  SchedulerJobs: [
    {
      SchedulerJobTypeId: JOB_TYPES.find(({ JobType }) => JobType === 'PANEL_UPDATE')!.Id,
      PanelId,
      SelectedItem: JSON.stringify(firmware ?? {}),
    },
  ],
});
const update = (id: number, firmware?: PanelFirmware) => ada('POST', GROUPS, orderFor(id, firmware));

test.each([
  ['of a large panel', 5001, ['214 2022-06-13', '214A 2022-08-22', '712 2021-10-04']],
  ['with the newest of its line', 5023, ['712 2021-10-04']],
  ['of a model that is never updated from afar', 6009, []],
  ['whose hardware is too old', 6100, []],
])('what a panel %s is offered', async (_, id, names) => {
  expect((await offers(id)).map(nameOf)).toEqual(names);
});

test('exactly the chosen build is installed, and is not offered again', async () => {
  await cloud.turn('speed', { factor: 0 });
  const chosen = (await offers(6050)).find(({ version }) => version === 182);
  await update(6050, chosen);
  const { panels } = (await ada('GET', 'apiUrl/v2/control_systems/6050')).data.control_system;
  // The panel writes the date of the build as month, day and year, so this is November 14, 2018.
  expect(panels[0]).toMatchObject({ software_version: '182', software_date: '11-14-18' });
  expect((await offers(6050)).map(({ version }) => version)).not.toContain(182);
});

// The speed is left alone here, so the update is still under way when the name is changed. The
// result must hold both changes: neither may overwrite the other with an older copy of the system.
test('a system that is edited during its update gets the new firmware, too', async () => {
  const chosen = (await offers(6050)).find(({ version }) => version === 182);
  await update(6050, chosen);
  const path = 'apiUrl/v2/control_systems/6050';
  const { customer_id } = (await ada('GET', path)).data.control_system;
  const edits = { control_system: { name: 'Renamed' } };
  expect((await ada('PUT', `apiUrl/v2/customers/${customer_id}/control_systems/6050`, edits)).status).toBe(200);
  // Two minutes ahead, the update has ended.
  await cloud.turn('clock', { now: String(Date.now() + 120_000) });
  expect((await ada('GET', path)).data.control_system).toMatchObject({
    name: 'Renamed',
    panels: [{ software_version: '182' }],
  });
});

test('an update that a panel does not support is refused before it begins', async () => {
  const [latest] = await offers(5001);
  const parent = await cloud.as('parent@example.net');
  // The firmware comes from the offers for panel 5001, which makes it a wrong choice for this
  // other panel.
  expect(await update(5013, latest)).toMatchObject({
    status: 422,
    data: { errors: { SelectedItem: ['is no firmware for this panel'] } },
  });
  expect(await update(6009, latest)).toMatchObject({ data: { error: 'This panel can not be updated remotely' } });
  expect((await parent('POST', GROUPS, orderFor(5001, latest))).status).toBe(403);
  // The order of the last two requests matters: the first is accepted and keeps running at normal
  // speed, and the second is refused because of it.
  expect((await update(5001, latest)).status).toBe(200);
  expect(await update(5001, latest)).toMatchObject({
    status: 422,
    data: { error: 'An update of this panel is running' },
  });
});

test('a failed update keeps its progress, and can be started again', async () => {
  await cloud.turn('speed', { factor: 0 });
  const [latest] = await offers(5006);
  const { data } = await update(5006, latest);
  const group = (await ada('GET', `${GROUPS}/${data.Id}`)).data;
  // The order itself was accepted. The failure shows only in the group, whose output is JSON text
  // with the progress reached, here 40 percent.
  expect(group.GroupStatus).toBe('failed');
  expect(JSON.parse(group.GroupOutput).details).toEqual({ completion_percentage: 40, message: 'Battery too low' });
  // A failed update no longer counts as running, so the same order isn't refused as a second one.
  expect((await update(5006, latest)).status).toBe(200);
});

test('release notes can be read, if a release has some', async () => {
  const { data } = await ada('GET', 'jobsApiUrl/api/v1/panelfirmwares');
  const zn40 = (data as PanelFirmware[]).filter(({ model }) => model === 'ZN40');
  expect(nameOf(zn40[0])).toBe('214 2022-06-13');
  for (const { version, release_notes_url: notes } of zn40) {
    const page = notes && (await cloud.fetch(new Request(notes)));
    // One comparison covers both cases: a release with notes must answer with 200, and the only
    // one that may lack them is version 183.
    expect(page ? page.status : version).toBe(page ? 200 : 183);
  }
});

test('the updates before the start fill three pages, and another dealer has none', async () => {
  const address = `jobsApiUrl/api/v1/oSchedulerJobGroups?$filter=SchedulerJobGroupTypeId eq ${UPDATES}`;
  const list = async (who: typeof ada, skip: number) =>
    (await who('GET', `${address}&$orderby=Id desc&$skip=${skip}`)).data.value;
  // The list is sorted by falling Id, so the first entry is the newest and the last entry of the
  // last page is the oldest.
  const [newest] = await list(ada, 0);
  expect(newest).toMatchObject({ PanelId: 5017, GroupStatus: 'failed' });
  const last = await list(ada, 100);
  // Skipping 100 entries leads to the third page of 50. It must have some entries but not be full,
  // which proves that the list ends there.
  expect(last.length > 0 && last.length < 50).toBe(true);
  expect(JSON.parse(last.at(-1).GroupData)).toMatchObject({
    control_system_name: 'Unit 1',
    to_version: '212 (10/04/21)',
  });
  expect(await list(await cloud.as('admin@example.net'), 0)).toEqual([]);
});
