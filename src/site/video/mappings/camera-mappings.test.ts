/*
 * Tests the assignment of cameras to zones against a test cloud, with a second signed-in client,
 * `ada`, in the part of the colleague who changes things behind the page's back. Each test opens
 * the page, changes the `channels` of its zones and saves. What was really stored is then read by
 * opening the page a second time. The system has to be opened before the page, which takes the
 * panel from the current system when it is set up.
 */
import { transport } from '@/common/api/http';
import { useForm } from '@/common/forms/form';
import { UserService } from '@/common/session/user-service';
import { openSystem } from '@/common/systems/testing';
import { alerts } from '@/common/ui/alerts';
import { restoreDrafts, collectDrafts } from '@/common/ui/leaving';
import { enableAutoUnmount, mount } from '@vue/test-utils';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { defineComponent } from 'vue';
import { testCloud } from '../../../../cloud/core/testing';
import { useCameraMappings } from './camera-mappings';

const { as, fetch, turn } = testCloud();
transport.send = fetch;

const FRONT_DOOR = 22001;
const SALES_FLOOR = 22002;
const LOADING_DOCK = 22004;
const BEHIND_CONVERTER = 22005;
/** A camera at a recorder that keeps a camera's place when the camera is deleted. */
const DESK = 22010;

enableAutoUnmount(afterEach);
let ada: Awaited<ReturnType<typeof as>>;
beforeEach(async () => {
  await turn('reset');
  ada = await as('admin@example.com');
  transport.auth_token = ada.user.authentication_token;
  UserService.user = ada.user;
  await openSystem(5022, 2008);
  // The list of alerts is shared by the whole module graph, so those of the test before would
  // still be in it.
  alerts.length = 0;
});

async function open() {
  const leave = vi.fn<() => Promise<void>>(async () => {});
  let page!: ReturnType<typeof useCameraMappings>;
  // The page's code runs in the setup of a component that renders nothing, so that unmounting ends
  // it like a real screen.
  const screen = mount(
    defineComponent(() => {
      page = useCameraMappings(useForm(), leave);
      return () => null;
    }),
  );
  await vi.waitFor(() => expect(page.reading.value).toBeDefined());
  // Finds the row anew each time, because a refused save puts other row objects into the record.
  const zone = (number: number) => page.mappedZonesToCameras.find((row) => row.number === number)!;
  return { page, leave, zone, screen };
}

test("a camera can move to another zone, and one that can't be chosen any more stays", async () => {
  const mapping = { video_channel_id: BEHIND_CONVERTER, zone_record_number: 2 };
  await ada('POST', 'apiUrl/v2/panels/5022/video_channel_mapped_zones/update_mappings', {
    video_channel_mapped_zones: [{ video_channel_mapped_zone: mapping }],
  });
  const { page, leave, zone } = await open();
  expect(page.cameras.has(BEHIND_CONVERTER)).toBe(false);
  expect(zone(1).channels).toEqual([FRONT_DOOR]);
  // Moving takes two edits. The save sends the removal from zone 1 first, then all cameras that
  // zone 2 has now.
  zone(1).channels = [];
  zone(2).channels.push(FRONT_DOOR);
  await page.save();
  expect(leave).toHaveBeenCalledOnce();

  const again = await open();
  expect(again.zone(1).channels).toEqual([]);
  // A new read sorts by name, not in the order of choice. The camera behind the converter has no
  // name here and counts as "Unavailable Camera", which puts it after "Loading Dock".
  expect(again.zone(2).channels).toEqual([FRONT_DOOR, LOADING_DOCK, BEHIND_CONVERTER]);
});

test('if a colleague has deleted a camera, the others are saved, and the user is told which one it was', async () => {
  // Opened before the deletions, so the page still offers both cameras and knows their names for
  // the warning.
  const { page, leave, zone } = await open();
  await ada('DELETE', 'apiUrl/v2/video_devices/21004?force=true');
  const channels_attributes = [{ id: DESK, _destroy: true }];
  await ada('PUT', 'apiUrl/v2/video_devices/21007', { video_device: { channels_attributes } });
  zone(1).channels = [SALES_FLOOR, LOADING_DOCK, DESK];
  await page.save();
  expect(leave).toHaveBeenCalledOnce();
  const text = 'A colleague has deleted Loading Dock, Desk meanwhile. The rest was saved.';
  expect(alerts).toMatchObject([{ type: 'warning', text }, { type: 'success' }]);
  const again = await open();
  // Zone 1 keeps one of its three cameras. Zone 2 had only Loading Dock and is empty, though
  // nobody changed it here.
  expect([again.zone(1).channels, again.zone(2).channels]).toEqual([[SALES_FLOOR], []]);
});

test("choices stay when they can't be saved", async () => {
  const { page, leave, zone } = await open();
  zone(1).channels = [];
  // Only one call fails, so the second save below succeeds with the same choices.
  await turn('calls', { path: 'update_mappings', method: 'POST', status: 503 });
  await page.save();
  expect(alerts).toMatchObject([{ type: 'error', text: 'Error Assigning Zones to Cameras' }]);
  expect(leave).not.toHaveBeenCalled();
  expect(zone(1).channels).toEqual([]);
  await page.save();
  expect((await open()).zone(1).channels).toEqual([]);
});

test('cameras that were chosen before the session ended are there after the next sign-in', async () => {
  const { zone, screen } = await open();
  zone(2).channels.push(FRONT_DOOR);
  // Drafts have to be collected while the page is still mounted, and restored before the next one
  // opens.
  const typed = collectDrafts();
  screen.unmount();
  restoreDrafts(typed);
  const again = await open();
  // Zone 2 keeps the order of choice, because the restored edits are laid over the cameras that
  // were read and sorted.
  expect([again.zone(1).channels, again.zone(2).channels]).toEqual([[FRONT_DOOR], [LOADING_DOCK, FRONT_DOOR]]);
});

test.each([
  ['sent from an old page', false],
  ['chosen before the session ended', true],
])('cameras of a zone that a colleague has replaced are not given to the next one unasked: %s', async (_, isKept) => {
  await turn('speed', { factor: 0 });
  let { page, leave, zone, screen } = await open();
  // Kept from before the replacement, since the refusal names both the old and the new zone.
  const { name } = zone(2);
  zone(2).channels.push(FRONT_DOOR);
  const zones = 'apiUrl/v2/panels/5022/zone_informations';
  await ada('DELETE', `${zones}/2`);
  // "002" counts as the number 2, so the new zone takes the place of the deleted one.
  await ada('POST', zones, { zone_information: { number: '002', name: 'CELLAR', tipe: 'NT' } });
  if (isKept) {
    const typed = collectDrafts();
    screen.unmount();
    restoreDrafts(typed);
    // The new page reads CELLAR at once. Only the zones kept in the draft still tell that the user
    // meant another one.
    ({ page, leave, zone } = await open());
  }
  await page.save();
  expect(alerts).toMatchObject([{ type: 'error', text: expect.stringContaining(`${name} is now CELLAR`) }]);
  // The refusal leaves the page open with the new name, and the choice is still there to be
  // checked.
  expect([leave.mock.calls.length, zone(2).name, zone(2).channels.includes(FRONT_DOOR)]).toEqual([0, 'CELLAR', true]);
  // The refusal has made the new zones the ones the user has seen, so saving again counts as
  // consent.
  await page.save();
  expect((await open()).zone(2).channels).toContain(FRONT_DOOR);
});
