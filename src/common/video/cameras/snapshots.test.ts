/*
 * Drives the real `useSnapshots` and `Camera` against the test cloud, on a clock that the tests
 * move by hand. `load` plays the part of the image elements: it fetches the newest address and
 * reports `loaded` or `failed`, so a picture only counts as shown once a test calls it. The
 * transport is shared by all tests and not restored between them, so a test that replaces `send`
 * has to put it back.
 */
import { transport } from '@/common/api/http';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ref } from 'vue';
import { testCloud } from '../../../../cloud/core/testing';
import { Camera } from './camera';
import { useSnapshots } from './snapshots';

const { as, fetch, turn } = testCloud();
transport.send = fetch;

beforeEach(async () => {
  await turn('reset');
  transport.auth_token = (await as('admin@example.com')).user.authentication_token;
  // `setInterval` stays real, so advancing the clock never triggers the interval in `useSnapshots`
  // that repeats a failed first read.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
});
afterEach(() => void vi.useRealTimers());

/** A camera in the alarm of its system, and the image that shows it. */
async function open() {
  const camera = new Camera('/v2/video_channels/22001/streaming_details');
  await camera.get();
  const isInSight = ref(true);
  const snapshots = useSnapshots(
    () => camera,
    () => isInSight.value,
  );
  async function load(): Promise<void> {
    // The wanted address comes last in `pictures`, after the one still shown.
    const url = snapshots.pictures.at(-1)!;
    const isThere = url === camera.error_url || (await fetch(new Request(url))).ok;
    if (isThere) snapshots.loaded(url);
    else snapshots.failed(url);
  }
  /** As long as the camera fails, each try follows the one before. */
  async function tryFor(seconds: number): Promise<void> {
    // Two tries a second match the 500 ms retry delay: `load` reports the failure, and the step
    // after it lets the retry set the next address.
    for (let tries = 0; tries < seconds * 2; tries++) {
      await load();
      await vi.advanceTimersByTimeAsync(500);
    }
  }
  await load();
  return { camera, snapshots, isInSight, load, tryFor };
}

test.each([
  ['camera', 250, '4.00'],
  ['nvr', 5000, '0.20'],
] as const)('the next picture of a %s is asked for after %i ms', async (device_type, pace, fps) => {
  const { camera, snapshots } = await open();
  camera.device_type = device_type;
  camera.jpeg_retry = Date.now();
  // The delay is chosen when the timer starts, so reporting the picture again replaces the 250 ms
  // timer from `open` with one for the new type. The rate follows from the pace: 1000 / 5000 gives
  // 0.20.
  snapshots.loaded(camera.jpeg_url!);
  const first = camera.jpeg_url;
  await vi.advanceTimersByTimeAsync(pace - 1);
  expect(camera.jpeg_url).toBe(first);
  await vi.advanceTimersByTimeAsync(1);
  expect(snapshots.pictures).toEqual([first, camera.jpeg_url]);
  expect(camera.fps).toBe(fps);
});

test('a camera that is scrolled out of sight is asked for its next picture when it comes back', async () => {
  const { camera, isInSight } = await open();
  const first = camera.jpeg_url;
  isInSight.value = false;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(camera.jpeg_url).toBe(first);
  isInSight.value = true;
  // No wait is needed, as the watcher in `useSnapshots` runs synchronously.
  expect(camera.jpeg_url).not.toBe(first);
});

test('the last good picture stays until the camera has new addresses', async () => {
  const { camera, snapshots, load, tryFor } = await open();
  const [first] = snapshots.pictures;
  await turn('video', { id: 21001, renew: true });
  await vi.advanceTimersByTimeAsync(250);
  await tryFor(4);
  expect([snapshots.shown, camera.retry_count]).toEqual([first, 0]);
  // Details are read again after more than 5000 ms of failure. The tries up to 3.5 s are too
  // early, the one at 5.0 s is not yet over the limit, and the one at 5.5 s is.
  await tryFor(2);
  expect(camera.retry_count).toBe(1);
  await load();
  expect(snapshots.shown).toBe(camera.jpeg_url);
});

test('without a network the last picture stays, and the pictures go on with it', async () => {
  const { camera, snapshots, load, tryFor } = await open();
  const [first] = snapshots.pictures;
  await turn('video', { id: 21001, renew: true });
  await vi.advanceTimersByTimeAsync(250);
  transport.send = () => Promise.reject(new TypeError('Failed to fetch'));
  await tryFor(60);
  expect([snapshots.shown, camera.available]).toEqual([first, true]);
  transport.send = fetch;
  // The failed reads at about 5.5, 11 and 16.5 s use up the three early ones. The next needs over
  // a minute more, at about 77 s, which falls into this second stretch.
  await tryFor(60);
  await load();
  expect([snapshots.shown, camera.retry_count]).toEqual([camera.jpeg_url, 0]);
  expect(snapshots.shown).not.toBe(first);
});

test('a camera that can not be read any more says so, and is left alone', async () => {
  const { camera, snapshots, tryFor } = await open();
  await turn('video', { id: 21001, reachable: false });
  await vi.advanceTimersByTimeAsync(250);
  await tryFor(7);
  // The error image counts as loaded, so shown and wanted are the same address and appear once.
  // With the camera unavailable, `loaded` starts no further timer.
  expect(snapshots.pictures).toEqual([camera.error_url]);
  expect(camera.fps).toBe(0);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(snapshots.pictures).toEqual([camera.error_url]);
});
