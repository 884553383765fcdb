/*
 * Runs useSystemPhotos against a programmed cloud, with the camera and the popups replaced by
 * mocks, so that showCameraActionSheet goes straight to uploading whatever Blob next.photo holds.
 * The first test loses the answers of two uploads, opens the page anew and sends the photos again.
 * The second stops the page's scope during an upload that fails, and expects an alert instead. In
 * both, the failing answer has to be queued with turn before the upload starts.
 */
import { programmingCloud } from '@/common/programming/testing';
import { clearServices } from '@/common/lib/service';
import { maySignOut } from '@/common/session/may-sign-out';
import { openSystem } from '@/common/systems/testing';
import { alerts } from '@/common/ui/alerts';
import { expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { useSystemPhotos } from './photos';

/**
 * Vitest moves vi.mock above the imports, so what its factories use has to be created by
 * vi.hoisted.
 */
const next = vi.hoisted(() => ({ photo: undefined as Blob | undefined }));
vi.mock('./take-photo', () => ({ PHOTO_SOURCES: [], takePhoto: () => next.photo }));
vi.mock('@/common/ui/popups', async (load) => ({
  ...(await load<object>()),
  Popups: { choose: () => 'camera', busy: (work: Promise<unknown>) => work, toast() {}, confirm: async () => false },
}));

test('photos whose upload got no answer are kept, mentioned before a sign-out, and stored only once', async () => {
  const { turn } = await programmingCloud();
  const system = await openSystem(5001, 2001);
  const open = () => effectScope().run(() => useSystemPhotos(system))!;
  const page = open();
  await expect.poll(() => page.urls).toBeDefined();
  const before = page.urls!.length;
  // Both uploads end with status 0, but the cloud stores the second photo, hence before + 1 below.
  for (const done of [false, true]) {
    next.photo = new Blob([String(done)], { type: 'image/jpeg' });
    await turn('calls', { path: 'imageApiUrl', method: 'POST', status: 0, done });
    await page.showCameraActionSheet();
  }
  clearServices();
  const back = open();
  await expect.poll(() => back.urls?.length).toBe(before + 1);
  expect(back.unsent).toHaveLength(2);
  // The mocked confirm answers false, so a sign-out that asks is refused.
  expect(await maySignOut()).toBe(false);
  back.collapsed = true; // as they took long
  // For the first photo, 1 new image is fewer than 2 doubtful ones, so it is sent. For the second,
  // the base has grown by one and 1 new image covers 1 doubtful photo, so it is not sent.
  await back.uploadAgain();
  await expect.poll(() => back.urls!.length).toBe(before + 2);
  expect(back.collapsed).toBe(false);
  expect(back.unsent).toEqual([]);
  expect(await maySignOut()).toBe(true);
});

test('who leaves while a photo is uploaded is told that it was not, until it was', async () => {
  const { turn } = await programmingCloud();
  const system = await openSystem(5001, 2001);
  const scope = effectScope();
  const page = scope.run(() => useSystemPhotos(system))!;
  await expect.poll(() => page.urls).toBeDefined();
  next.photo = new Blob(['door'], { type: 'image/jpeg' });
  await turn('calls', { path: 'imageApiUrl', method: 'POST', status: 503 });
  const uploading = page.showCameraActionSheet();
  // Stopped before the failure arrives, so the upload finds its page left and pushes an alert.
  scope.stop();
  await uploading;
  const [told] = alerts.splice(0);
  expect(told).toMatchObject({ title: 'Main Lodge', text: expect.stringContaining('not uploaded'), stays: true });
  await page.uploadAgain();
  await told.until;
});
