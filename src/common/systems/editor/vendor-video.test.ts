/*
 * Runs the vendor video part of the system editor against a cloud whose answers can be turned into
 * failures, and checks what the editor holds, what was sent and what the user is told. Before each
 * test, open makes a new editor and wraps wire.send, so that requests other than GET are noted in
 * sent before they are passed on. The tests share cloud, editor and sent, and empty sent where
 * only later requests should count.
 */
import type { VendorDevice } from '@/common/api/video';
import { wire } from '@/common/api/http';
import { readAlert } from '@/common/ui/alert-text';
import { alerts } from '@/common/ui/alerts';
import { beforeEach, expect, test } from 'vitest';
import type { ControlSystemEditor } from './editor';
import { openEditor } from './testing';
import { reasonsOf, recorderForm, vendorVideo } from './vendor-video';

const STORAGE = {
  host: '203.0.113.52',
  management_port: 80,
  streaming_port: 554,
  username: 'gallery',
  password: 'demo-pass-1',
};

let cloud: Awaited<ReturnType<typeof openEditor>>['cloud'];
let editor: ControlSystemEditor;
/** What was sent to change something, with its fields. */
let sent: [call: string, fields: Record<string, unknown>][];

async function open(id: number, customer: number): Promise<void> {
  ({ cloud, editor } = await openEditor([vendorVideo], id, customer));
  sent = [];
  const { send } = wire;
  wire.send = async (request) => {
    // A body can be read only once, so a clone is read here and the request itself stays usable
    // for send.
    const text = await request.clone().text();
    // Shortens the path of a device: one that ends in video_devices/23001/credentials is noted as
    // 23001/credentials, while other paths stay whole.
    const path = new URL(request.url).pathname.replace('/cloud/thirdPartyVideo/api/v1/video_devices/', '');
    if (request.method !== 'GET') sent.push([`${request.method} ${path}`, text ? JSON.parse(text) : {}]);
    return send(request);
  };
}
beforeEach(() => open(5023, 2009));

const recorders = () => editor.hikVisionDevices as VendorDevice[];
const calls = () => sent.map(([call]) => call);
/**
 * Empties the shared list as it reads, so a second call returns only newer alerts.
 */
const told = () => alerts.splice(0).map((alert) => readAlert(alert)?.text);

test('each list holds what was linked there', async () => {
  const { getHikVisionDevices, getOpenEyeDevices, getEagleEyeDevices, getHikDoorbell } = editor;
  await Promise.all([getHikVisionDevices(), getOpenEyeDevices(), getEagleEyeDevices(), getHikDoorbell()]);
  const lists = [editor.hikVisionDevices, editor.openEyeDevices, editor.eagleEyeDevices, editor.hikDoorbell];
  expect(lists.map((list) => (list as VendorDevice[]).map(({ id }) => id))).toEqual([
    [23001],
    [23002],
    [23003],
    [23011, 23012, 23013],
  ]);
  await cloud.turn('calls', { path: 'video_devices', status: 503 });
  await editor.getOpenEyeDevices();
  // A failed read replaces the list that was there before, and raises no alert.
  expect([editor.openEyeDevices, alerts]).toEqual(['failed', []]);
});

test('a recorder is connected once its login is right, and its channels are read', async () => {
  // Connecting rejects instead of raising an alert. Success gives an empty list here, so it can't
  // pass for a refusal.
  const refusal = (typed: object) => editor.thirdPartyConnect({ ...STORAGE, ...typed }).then(() => [], reasonsOf);
  expect(await refusal({ password: 'wrong' })).toEqual(['The recorder refused the login.']);
  expect(await refusal({ host: '203.0.113.99' })).toEqual(['The recorder does not answer.']);
  await editor.getHikVisionDevices();
  expect(recorders()).toHaveLength(1);

  await editor.thirdPartyConnect(STORAGE);
  // Connecting has already refreshed the channels and read the list again, so no read is needed
  // here.
  expect(recorders()[1].channels.map(({ name }) => name)).toEqual(['Stockroom', 'Yard']);
  await editor.deleteHikVisionCamera(recorders()[1].id);
  expect(recorders()).toHaveLength(1);
  expect(alerts).toEqual([]);
});

const ADDRESS = { host: '203.0.113.51', management_port: 80, streaming_port: 554 };
// Address and login go out separately: a new port is sent to the device with the whole address,
// while a new password goes to credentials along with the unchanged address and user name.
test.each([
  ['nothing', {}, []],
  ['the RTSP port', { streaming_port: 8554 }, [['POST 23001', { ...ADDRESS, streaming_port: 8554 }]]],
  [
    'the password',
    { password: 'demo-pass-1' },
    [['POST 23001/credentials', { ...ADDRESS, username: 'gallery', password: 'demo-pass-1' }]],
  ],
])('who changes %s of a recorder sends no more than that', async (_, typed, expected) => {
  await editor.getHikVisionDevices();
  const [device] = recorders();
  expect(recorderForm(device).password).toBe('');
  expect(await editor.editHikVisionDevice(device, { ...recorderForm(device), ...typed })).toBe(true);
  const fields = { id: 23001, name: 'Gallery Recorder' };
  const changes = expected.map(([call, body]) => [call, { ...fields, ...(body as object) }]);
  expect(sent).toEqual([...changes, ['POST 23001/refresh_channels', { video_device_id: 23001 }]]);
  expect(recorders()[0]).toMatchObject({ ...ADDRESS, ...typed, username: 'gallery', password: 'demo-pass-1' });
});

test('after a change that was refused half, what is typed next is compared with what the cloud holds', async () => {
  await editor.getHikVisionDevices();
  const [device] = recorders();
  const typed = { ...recorderForm(device), management_port: 81, password: 'other' };
  // The address is sent first, so port 81 is accepted and noted in device before the credentials
  // are refused.
  await cloud.turn('calls', { path: 'credentials', status: 422, body: { errors: [{ message: 'Too short.' }] } });
  expect(await editor.editHikVisionDevice(device, typed)).toBe(false);
  expect(told()).toEqual(['Error Editing HikVision Device - Too Short.']);

  sent = [];
  // Port 80 differs from the noted 81, so it is sent; compared with the port first read, it would
  // count as unchanged. The empty password means that no login is sent.
  expect(await editor.editHikVisionDevice(device, { ...typed, management_port: 80, password: '' })).toBe(true);
  expect(calls()).toEqual(['POST 23001', 'POST 23001/refresh_channels']);
});

test('the Digital Watchdog server can be changed, and given up for the cloud of its maker', async () => {
  await editor.getDWConnectionInfo();
  expect(editor.dwServer).toMatchObject({ host: '203.0.113.50', management_port: 7001 });
  expect(await editor.saveDwInfo({ host: '203.0.113.70', management_port: 7002 })).toBe(true);
  // saveDwInfo sets dwServer itself, so only another read shows what the cloud has stored.
  await editor.getDWConnectionInfo();
  expect(editor.dwServer).toMatchObject({ host: '203.0.113.70', management_port: 7002 });

  await cloud.turn('calls', { path: 'connection_info', status: 422, body: { errors: [{ message: 'Locked.' }] } });
  expect([await editor.saveDwInfo('cloud'), editor.dwServer]).toMatchObject([false, { management_port: 7002 }]);
  expect(await editor.saveDwInfo('cloud')).toBe(true);
  await editor.getDWConnectionInfo();
  expect(editor.dwServer).toBe('cloud');
  expect(told()).toEqual([
    'Saved DW Connection Info',
    'Failed to Delete DW Connection Info: Locked.',
    'Deleted DW Connection Info',
  ]);

  sent = [];
  // dwServer is already 'cloud', so this returns true before any request is made.
  await editor.saveDwInfo('cloud');
  expect(sent).toEqual([]);
});
