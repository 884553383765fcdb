import type { Form } from '@/common/forms/form';
import { programmingCloud } from '@/common/programming/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { useAddDevice } from './add-device';
import { openSystem } from '@/common/systems/testing';

const ways = { pause: 0, added: vi.fn<() => void>(), open: vi.fn<() => void>() };
const form = { pristine() {} } as Form;
const dialog = (...types: ('camera' | 'nvr' | 'dvr')[]) => {
  const scope = effectScope();
  return { page: scope.run(() => useAddDevice(form, { types, ...ways }))!, close: () => scope.stop() };
};

beforeEach(async () => {
  vi.clearAllMocks();
  await programmingCloud();
  await openSystem(5022, 2008);
});

test.each([
  ['CAM100400', 'The device cannot check-in, please verify the device has internet connectivity.'],
  ['NVR100300', 'Unsupported Device Type'],
  ['CAM999999', 'Not Found'],
])('%s is not added as a camera: "%s"', async (identifier, reason) => {
  const { page } = dialog('camera');
  await page.searchAvailable(identifier);
  expect([page.searchError, page.work]).toEqual([reason, undefined]);
  expect(ways.added).not.toHaveBeenCalled();
});

test('a camera is added as soon as it is found; a recorder waits for its name', async () => {
  const cameras = dialog('camera');
  await cameras.page.searchAvailable('CAM100200');
  expect(ways.open).toHaveBeenCalledOnce();
  const recorders = dialog('nvr', 'dvr');
  await recorders.page.searchAvailable('NVR100300');
  expect([recorders.page.videoDevice?.device_type, ways.added.mock.calls.length]).toEqual(['nvr', 1]);
});

test('who closes the dialog while a recorder starts is not taken to it', async () => {
  const { page, close } = dialog('nvr', 'dvr');
  await page.searchAvailable('NVR100300');
  ways.added.mockImplementationOnce(close);
  await page.addVideoDevice();
  expect([ways.added, ways.open].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
});
