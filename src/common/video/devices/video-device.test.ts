/*
 * Runs devices and the device service against a simulated cloud, with the transport's requests
 * going to its `fetch`. Before each test the cloud is reset, an admin signed in and system 5022
 * opened, so devices are read by fixed ids. Concurrent editing is played by reading one device
 * twice: the first copy saves, the second saves over it from its older state, and a third read
 * shows what the cloud kept. Messages gather in the shared `alerts`, which the tests that expect
 * one empty with `splice(0)`.
 */
import { transport } from '@/common/api/http';
import { noteRead } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { testCloud } from '../../../../cloud/core/testing';
import { VideoDevice } from './video-device';
import { VideoDeviceService } from './video-device-service';
import { openSystem } from '@/common/systems/testing';

const { as, fetch, turn } = testCloud();

// Setting `transport.send` here also undoes the replacement that the clock test makes.
beforeEach(async () => {
  transport.send = fetch;
  await turn('reset');
  const { user } = await as('admin@example.com');
  transport.auth_token = user.authentication_token;
  UserService.user = user;
  await openSystem(5022, 2008);
});

/**
 * Each call builds its own device with its own last-read settings, so two copies know nothing of
 * each other's edits.
 */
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
  // 'never' parses to NaN, and NaN is greater than no limit, not even -Infinity, so the fallback
  // 'Device Offline' is chosen. With numbers the first smaller limit wins: 6 > 5, 4 > 3, 2 >
  // -Infinity.
  const checked_in_at = Number.isNaN(minutes) ? 'never' : new Date(Date.now() - minutes * 60_000).toISOString();
  const { connected, message } = new VideoDevice({ network_ready, checked_in_at }).getConnectionStatus();
  expect([connected, message]).toEqual([network_ready, expect.stringContaining(words)]);
});

describe('what is saved of a device', () => {
  test('the inputs of a converter that have a camera, and one that was just added', async () => {
    const converter = await read(21005);
    // The cloud has cameras at inputs 2 and 4 only; `parseChannels` fills 1 and 3 with
    // placeholders.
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
    // `get` starts watching the cameras without waiting for pictures. Unless the picture is there
    // first, the check that `camera` is not sent would prove nothing.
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

test('two people add cameras to one converter: both are there, and one that was removed does not come back', async () => {
  const [first, second] = [await read(21005), await read(21005)];
  // The first person removes inputs 2 and 4, the second only 4. Both read the device before either
  // saved.
  for (const camera of [first.channels[1], first.channels[3], second.channels[3]]) camera._destroy = true;
  Object.assign(first.channels[0], { placeholder: false, name: 'Gate' });
  await first.save(false);

  second.channels[1].name = 'Counter';
  Object.assign(second.channels[2], { placeholder: false, name: 'Yard' });
  await second.save(false);
  const { channels } = await read(21005);
  expect(channels.filter(({ placeholder }) => !placeholder).map(({ name }) => name)).toEqual(['Gate', 'Yard']);
  // Only input 2 gives a message, because the second person had renamed it. Input 4 was removed by
  // both, so no edit is lost there.
  expect(alerts.splice(0)).toMatchObject([{ text: expect.stringContaining('has deleted Counter') }]);
});

test('what was set in a camera does not go to the next one at its place', async () => {
  await turn('speed', { factor: 0 });
  const [first, second] = [await read(21007), await read(21007)];
  const [door, desk] = second.channels;
  Object.assign(door, { name: 'Entrance' });
  Object.assign(desk, { name: 'Counter' });
  first.channels[1]._destroy = true;
  await first.save(false);
  // The new camera takes the number that the removed one has just freed.
  const gate = { name: 'Gate', ip_address: '203.0.113.60', port: 80, username: 'gate', password: 'demo-pass-1' };
  await first.addRemoteChannel({ ...gate, camera_type: 'other', number: desk.number });
  await first.refreshChannels();
  await second.save(false);
  const { channels } = await read(21007);
  // The new camera even has the old one's id, so matching by id alone would rename Gate to
  // Counter.
  expect(channels.slice(0, 2)).toMatchObject([{ name: 'Entrance' }, { id: desk.id, name: 'Gate' }]);
  expect(alerts.splice(0)).toMatchObject([{ text: expect.stringContaining('has deleted Counter') }]);
});

test('a new password belongs to the user name that stood beside it', async () => {
  const [first, second] = [await read(21007), await read(21007)];
  Object.assign(first, { local_username: 'guard', local_password: 'gate-6' });
  await first.save(false);
  second.local_password = 'gate-7';
  await second.save(false);
  // The second person changed only the password, yet the name they saw is saved with it. Otherwise
  // 'gate-7' would be paired with 'guard', a login nobody entered.
  expect(await read(21007)).toMatchObject({ local_username: 'desk', local_password: 'gate-7' });
});

test('a device takes over its clock, though nothing else was changed in it', async () => {
  const device = await read(21005);
  const zones: unknown[] = [];
  transport.send = async (request) => {
    // A body can be read only once, so a clone is read and the request stays usable for `fetch`.
    if (request.method === 'PUT') zones.push((await request.clone().json()).tz_sync);
    return fetch(request);
  };
  await device.save(false);
  await device.save(true);
  // One entry for two saves: without edits and without the time zone nothing is written, while
  // `tz_sync` alone is enough to cause a write.
  expect(zones).toEqual([true]);
});

test.each([
  ['another time zone', { time_zone: 'Alaska' }, true],
  ['no daylight saving', { daylight_saving: false }, true],
  ['another name', { name: 'Gate' }, false],
])('%s changes the clock until it is put back: %s', async (_, edit, isClock) => {
  const device = await read(21005);
  const { time_zone, daylight_saving, name } = device;
  Object.assign(device, edit);
  expect(device.isClockChanged()).toBe(isClock);
  // The comparison is with the values last read, so putting them back counts as no change.
  Object.assign(device, { time_zone, daylight_saving, name });
  expect(device.isClockChanged()).toBe(false);
});

test('recording alarms ends a schedule of clips, until it is switched off again', async () => {
  const [channel] = (await read(21005)).channels;
  channel.events_enabled = 'scheduled';
  // Makes 'scheduled' count as read, not as an edit.
  noteRead(channel, channel.settings);
  const seen = [true, false].map((isOn) => {
    channel.record_on_alarm = isOn;
    channel.updateClipSettings();
    return channel.events_enabled;
  });
  expect(seen).toEqual(['off', 'scheduled']);
});

test('what is changed while the picture comes stays changed', async () => {
  const { channels } = await read(21003);
  // Edited after `get` has returned but before the stream is available, so the late answer could
  // overwrite it.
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
  // The refused deletion still marks the device as being deleted.
  expect(VideoDeviceService.isDeleting(found.id)).toBe(true);
  await VideoDeviceService.forceDelete(5022, found.id!);
  expect(VideoDeviceService.canAddChannels).toBe(true);
});
