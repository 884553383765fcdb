/*
 * Uses `useAddDevice` as a dialog would, against a test cloud: set the number, call `next`, then
 * look at the error text and at the calls of `added` and `open`. Each dialog has its own open
 * state, but the two mocks are shared and cleared before each test. A system has to be open before
 * a dialog is made, because `useAddDevice` takes its id at once.
 */
import type { Form } from '@/common/forms/form';
import { programmingCloud } from '@/common/programming/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { useAddDevice } from './add-device';
import { openSystem } from '@/common/systems/testing';

const ways = { pause: 0, added: vi.fn<() => void>(), open: vi.fn<() => void>() };
/**
 * `pristine` is the only method of the form that `useAddDevice` calls.
 */
const form = { pristine() {} } as Form;
const dialog = (...types: ('camera' | 'nvr' | 'dvr')[]) => {
  let isOpen = true;
  return {
    page: useAddDevice(form, { types, ...ways, isOpen: () => isOpen }),
    close(): void {
      isOpen = false;
    },
  };
};

let cloud: Awaited<ReturnType<typeof programmingCloud>>;
beforeEach(async () => {
  vi.clearAllMocks();
  cloud = await programmingCloud();
  await openSystem(5022, 2008);
});

// One case for each way to fail: found but not connected, connected but of a type not asked for,
// and a search answered with 404.
test.each([
  ['CAM100400', 'The device cannot check-in, please verify the device has internet connectivity.'],
  ['NVR100300', 'Unsupported Device Type'],
  ['CAM999999', 'Not Found. Check the number, and whether the device belongs to another system.'],
])('%s is not added as a camera: "%s"', async (identifier, reason) => {
  const { page } = dialog('camera');
  page.identifier = identifier;
  await page.next();
  expect([page.searchError, page.work]).toEqual([reason, undefined]);
  expect(ways.added).not.toHaveBeenCalled();
});

test('a camera is added as soon as it is found; a recorder waits for its name', async () => {
  const cameras = dialog('camera');
  cameras.page.identifier = 'CAM100200';
  await cameras.page.next();
  expect(ways.open).toHaveBeenCalledOnce();
  const recorders = dialog('nvr', 'dvr');
  recorders.page.identifier = 'NVR100300';
  await recorders.page.next();
  // The single call of `added` stems from the camera; the first `next` of a recorder only keeps it
  // in `videoDevice`.
  expect([recorders.page.videoDevice?.device_type, ways.added.mock.calls.length]).toEqual(['nvr', 1]);
});

test('a camera that is searched when one closes the dialog is added all the same, or named', async () => {
  const leaveDuringSearch = (identifier: string) => {
    const { page, close } = dialog('camera');
    page.identifier = identifier;
    // Not awaited, so the dialog closes while the search is still running.
    const adding = page.next();
    close();
    return adding;
  };
  await leaveDuringSearch('CAM100200');
  expect([ways.added, ways.open].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
  await expect(leaveDuringSearch('CAM999999')).rejects.toThrow('CAM999999 was not added. Not Found.');
});

test('who closes the dialog while a recorder starts is not taken to it', async () => {
  const { page, close } = dialog('nvr', 'dvr');
  page.identifier = 'NVR100300';
  await page.next();
  // Closes the dialog after the save but before `add` checks `isOpen`, so `open` is skipped.
  ways.added.mockImplementationOnce(close);
  await page.next();
  expect([ways.added, ways.open].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
});

test.each([
  ['CAM100200', 'camera'],
  ['NVR100300', 'nvr'],
] as const)('%s is found though the save that added it got no answer', async (identifier, type) => {
  const { page } = dialog(type);
  page.identifier = identifier;
  // A recorder is searched beforehand, so that the next `next` is its save. A camera is searched
  // and saved in one call.
  if (type === 'nvr') await page.next();
  await cloud.turn('calls', { path: 'video_devices', method: 'POST', status: 0, done: true });
  await expect(page.next()).rejects.toMatchObject({ status: -1 });
  const again = dialog(type).page;
  again.identifier = identifier;
  await again.next();
  // Only a recorder is waiting here; a camera was already added by the call before.
  if (again.videoDevice) again.videoDevice.name = 'Barn';
  if (type === 'nvr') await again.next();
  expect(again.searchError).toBe('');
  // The first attempt threw before it got to `open`, so the one call belongs to the second.
  expect(ways.open).toHaveBeenCalledOnce();
});
