import { wire } from '@/common/api/http';
import { UserService } from '@/common/session/user-service';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { testCloud } from '../../../../cloud/core/testing';
import { VideoDevice } from './video-device';
import { VideoDeviceService } from './video-device-service';
import { openSystem } from '@/common/systems/testing';

const { as, fetch, turn } = testCloud();
wire.send = fetch;

beforeEach(async () => {
  await turn('reset');
  const { user } = await as('admin@example.com');
  wire.auth_token = user.authentication_token;
  UserService.user = user;
  await openSystem(5022, 2008);
});

const read = async (id: number) => {
  const device = new VideoDevice();
  await device.get(id);
  return device;
};
/** A camera is first asked after a second. */
const until = (isSo: () => void) => vi.waitFor(isSo, { timeout: 6000 });
const sent = (device: VideoDevice) => device.toJson().video_device.channels_attributes as Record<string, unknown>[];

test.each([
  [false, 6, 'check-in'],
  [false, 4, 'UDP 1194'],
  [false, 2, 'still attempting'],
  [false, NaN, 'Device Offline'],
  [true, 6, 'Device Online'],
])('whether a device can be added: ready %s, heard of %s minutes ago', (network_ready, minutes, words) => {
  const checked_in_at = Number.isNaN(minutes) ? 'never' : new Date(Date.now() - minutes * 60_000).toISOString();
  const { connected, message } = new VideoDevice({ network_ready, checked_in_at }).getConnectionStatus();
  expect([connected, message]).toEqual([network_ready, expect.stringContaining(words)]);
});

describe('what is saved of a device', () => {
  test('the inputs of a converter that have a camera, and one that was just added', async () => {
    const converter = await read(21005);
    expect(converter.channels.map(({ placeholder }) => placeholder)).toEqual([true, false, true, false]);
    converter.channels[0].placeholder = false;
    await converter.save(false);
    expect((await read(21005)).channels.map(({ placeholder }) => placeholder)).toEqual([false, false, true, false]);
  });

  test('of a recorder that keeps empty positions, those with a camera', async () => {
    const recorder = await read(21007);
    expect(recorder.channels).toHaveLength(8);
    expect(sent(recorder).map(({ name }) => name)).toEqual(['Office Door', 'Desk', 'Corridor']);
  });

  test('a camera called like its device, its schedules and its region, and nothing of its picture', async () => {
    const camera = await read(21003);
    await until(() =>
      expect(camera.channels[0].camera).toMatchObject({ jpeg_url: expect.stringContaining('snapshot') }),
    );
    camera.name = 'Store Room';
    const [channel] = sent(camera);
    expect(channel).toMatchObject({
      name: 'Store Room',
      motion_detection_regions_attributes: [{ day_sensitivity_level: 80, coordinates_attributes: expect.any(Array) }],
    });
    expect(channel).not.toHaveProperty('camera');
    expect((await read(21006)).toJson()).toMatchObject({
      video_device: { channels_attributes: [{ schedules_attributes: [{ day: 'Weekday' }] }, {}] },
    });
  });
});

test('of two people at one device, the second leaves what the first has changed', async () => {
  const [first, second] = [await read(21005), await read(21005)];
  const [, theirs, , mine] = second.channels;
  Object.assign(first, { name: 'Garage', local_username: 'owner', local_password: 'gate-5' });
  first.channels[3].name = 'Ramp';
  first.channels[1]._destroy = true;
  Object.assign(first.channels[0], { placeholder: false, name: 'Gate' });
  await first.save(false);

  theirs.name = 'Already gone';
  mine.record_on_alarm = !mine.record_on_alarm;
  Object.assign(second.channels[2], { placeholder: false, name: 'Yard' });
  await second.save(false);
  const now = await read(21005);
  expect(now).toMatchObject({ name: 'Garage', local_username: 'owner', local_password: 'gate-5' });
  expect(now.channels.map(({ name }) => name)).toEqual(['Gate', 'Channel 2 (Placeholder)', 'Yard', 'Ramp']);
  expect(now.channels[3].record_on_alarm).toBe(mine.record_on_alarm);

  // A new password belongs to the name that stood beside it.
  Object.assign(second, { local_username: 'guard', local_password: 'gate-6' });
  await second.save(false);
  now.local_password = 'gate-7';
  await now.save(false);
  expect(await read(21005)).toMatchObject({ local_username: 'owner', local_password: 'gate-7' });
  Object.assign(now, { local_username: '', local_password: '' });
  await now.save(false);
  expect(await read(21005)).toMatchObject({ name: 'Garage', local_username: '', local_password: '' });
});

test('what is changed while the picture comes stays changed', async () => {
  const { channels } = await read(21003);
  channels[0].ceiling_mount = true;
  await until(() => expect(channels[0].stream_available).toBe(true));
  expect(channels[0].ceiling_mount).toBe(true);
});

test('a system takes cameras until it is full, and the second time one is deleted without being asked', async () => {
  await VideoDeviceService.getVideoDevices(5022);
  expect(VideoDeviceService.canAddChannels).toBe(true);
  const found = await VideoDeviceService.searchAvailable('CAM100200');
  await VideoDeviceService.save(5022, found);
  const { cameras, nvrs, dvrs } = await VideoDeviceService.getVideoDevices(5022);
  expect([cameras.length, nvrs.length, dvrs.length]).toEqual([5, 2, 1]);
  expect(VideoDeviceService.canAddChannels).toBe(false);

  await turn('video', { id: found.id, reachable: false });
  await expect(VideoDeviceService.delete(found.id!)).rejects.toMatchObject({ status: 409 });
  expect(VideoDeviceService.isDeleting(found.id)).toBe(true);
  await VideoDeviceService.forceDelete(5022, found.id!);
  expect(VideoDeviceService.canAddChannels).toBe(true);
});
