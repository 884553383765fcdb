/*
 * Drives Camera against a test cloud by putting the cloud's fetch in place of the real transport.
 * The sign-in and the cloud are shared by all tests, so a test that changes something, like the
 * reachability of a camera, has to restore it.
 */
import { transport } from '@/common/api/http';
import { PROPS } from '@/common/config/props';
import { expect, test, vi } from 'vitest';
import { testCloud } from '../../../../cloud/core/testing';
import { Camera } from './camera';

const { as, fetch, turn } = testCloud();
transport.send = fetch;
transport.auth_token = (await as('admin@example.com')).user.authentication_token;

const open = async (channel: number) => {
  const camera = new Camera(`/v2/video_channels/${channel}/streaming_details`);
  // The constructor starts reading but returns no promise. The status is filled last, so once it
  // isn't empty the details are there, too.
  await vi.waitFor(() => expect(camera.peripheral_status).not.toEqual({}));
  return camera;
};

test('the arrows turn a camera as far as it goes, and home again', async () => {
  const camera = await open(22002);
  const home = camera.pan_angle;
  // Twelve steps of 30 degrees make 360, more than the whole range, so the angle stops at 350. The
  // camera itself then reports 0, as one that hangs counts the other way: 350 - 350 = 0.
  for (let step = 0; step < 12; step++) camera.panRight();
  expect(camera.pan_angle).toBe(350);
  await vi.waitFor(async () => expect((await camera.getPeripheralStatus()).pt_position).toMatch(/^0,/));
  // Works because the first status read has stored the opening position as the home preset.
  camera.moveToStart();
  await vi.waitFor(() => expect(camera.pan_angle).toBe(home));
});

test('a camera that could not be read is there again after the next try', async () => {
  const camera = await open(22001);
  await turn('video', { id: 21001, reachable: false });
  await expect(camera.get()).rejects.toMatchObject({ status: 409 });
  expect([camera.available, camera.jpeg_url]).toEqual([false, camera.error_url]);
  await turn('video', { id: 21001, reachable: true });
  await camera.get();
  expect(camera.jpeg_url).toContain('/snapshot');
});

test('a recorder streams what it filmed, one stream at a time', async () => {
  const camera = await open(22009);
  const first = await camera.getNVRCameraStream(new Date(2027, 0, 31, 14, 25, 1));
  expect(camera.stream_playback).toBe(true);
  const status = async (address: string) => (await fetch(new Request(address))).status;
  expect(await status(first)).toBe(200);
  // Opening a stream first closes the one before, so its address answers 404 below.
  const second = await camera.getNVRCameraStream();
  expect([camera.hls_url, camera.stream_playback]).toEqual([second, false]);
  expect([await status(first), await status(second)]).toEqual([404, 200]);
});

test('of two streams asked for at once the last one plays, and the other is closed', async () => {
  const camera = await open(22009);
  const opened: string[] = [];
  transport.send = async (request) => {
    const answer = await fetch(request);
    // A body can be read only once, so the test reads a clone and leaves the answer to the camera.
    if (request.url.includes('/recorder/')) opened.push((await answer.clone().json()).GetProxyResult.url);
    return answer;
  };
  const first = camera.getNVRCameraStream(new Date(2027, 0, 31));
  // The first call holds number 1 when this one raises the counter to 2. Its answer then no longer
  // fits, so it closes its own stream and rejects.
  const second = camera.getNVRCameraStream();
  await expect(first).rejects.toBe('STALE_STATE_CALL');
  expect([camera.hls_url, camera.stream_playback]).toEqual([await second, false]);
  expect(opened).toHaveLength(2);
  const stream = (url: string) => fetch(new Request(`${PROPS.hlsUrl}/stream?url=${encodeURIComponent(url)}`));
  const playing = async () => (await Promise.all(opened.map(stream))).filter(({ ok }) => ok);
  // Polled, as the camera doesn't wait for the closing of a stream.
  await expect.poll(playing).toHaveLength(1);
});
