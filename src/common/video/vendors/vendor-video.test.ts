/*
 * Runs the vendor video model and its two dialogs against a simulated cloud, from the typed form
 * to the requests sent and the messages shown. Before each test the cloud, an opened system and a
 * new model are set up, and requests that change something are recorded in `sent`. Several tests
 * let `cloud.turn` spoil a call first, then check what a second try sends and what the lists hold.
 */
import type { VendorDevice } from '@/common/api/video';
import { transport } from '@/common/api/http';
import { programmingCloud } from '@/common/programming/testing';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { openSystem } from '@/common/systems/testing';
import { readAlert } from '@/common/ui/alert-text';
import { alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { beforeEach, expect, test } from 'vitest';
import { useRecorderForm } from './recorder-form';
import { reasonsOf, recorderForm, useVendorVideo, type VendorVideo, type WatchdogForm } from './vendor-video';
import { useWatchdogForm } from './watchdog-form';

const STORAGE = {
  host: '203.0.113.52',
  management_port: 80,
  streaming_port: 554,
  username: 'gallery',
  password: 'demo-pass-1',
};

let cloud: Awaited<ReturnType<typeof programmingCloud>>;
let video: VendorVideo;
/** What was sent to change something, with its fields. */
let sent: [call: string, fields: Record<string, unknown>][];

beforeEach(async () => {
  cloud = await programmingCloud();
  await openSystem(5023, 2009);
  video = useVendorVideo(() => ControlSystemsService.currentControlSystem);
  sent = [];
  // Wrapped only after the system was opened, so `sent` holds nothing of the setup.
  const { send } = transport;
  transport.send = async (request) => {
    // A request body can be read only once, so a clone is read and the original stays fit to send.
    const text = await request.clone().text();
    const path = new URL(request.url).pathname.replace('/cloud/thirdPartyVideo/api/v1/video_devices/', '');
    if (request.method !== 'GET') sent.push([`${request.method} ${path}`, text ? JSON.parse(text) : {}]);
    return send(request);
  };
});

const recorders = () => video.hikVisionDevices.value as VendorDevice[];
const calls = () => sent.map(([call]) => call);
/**
 * Empties the alerts, so each call tells only what came since the last one. The texts come with
 * capitals: "Too short." reads "Too Short."
 */
const told = () => alerts.splice(0).map((alert) => readAlert(alert)?.text);
/** As the button that began it does. */
const press = (work: Promise<unknown>) => work.catch(showFailure);

test('each list holds what was linked there, also while it can not be read again', async () => {
  const { hikVisionDevices, openEyeDevices, eagleEyeDevices, hikDoorbell } = video;
  const lists = [hikVisionDevices, openEyeDevices, eagleEyeDevices, hikDoorbell];
  await Promise.all(lists.map((list) => list.read()));
  expect(lists.map(({ value }) => value!.map(({ id }) => id))).toEqual([
    [23001],
    [23002],
    [23003],
    [23011, 23012, 23013],
  ]);
  await cloud.turn('calls', { path: 'video_devices', status: 503 });
  await openEyeDevices.read();
  // The failure shows in `hasFailed` alone, because WITHOUT_MESSAGE gives the lists an empty text
  // for it. The device read before stays in the list.
  expect([openEyeDevices.hasFailed, openEyeDevices.value!.length, alerts]).toEqual([true, 1, []]);
});

test('a recorder is connected once its login is right, and its channels are read', async () => {
  // Gives [] if the recorder was connected, else the reasons, which must still be readable after
  // `named` has handled the failure.
  const refusal = (typed: object) => video.thirdPartyConnect({ ...STORAGE, ...typed }).then(() => [], reasonsOf);
  expect(await refusal({ password: 'wrong' })).toEqual(['The recorder refused the login.']);
  expect(await refusal({ host: '203.0.113.99' })).toEqual(['The recorder does not answer.']);
  await video.hikVisionDevices.read();
  expect(recorders()).toHaveLength(1);

  await video.thirdPartyConnect(STORAGE);
  // No read is needed here: connecting ends with a refresh of the channels, which reads the list
  // again even if it fails.
  expect(recorders()[1].channels.map(({ name }) => name)).toEqual(['Stockroom', 'Yard']);
  await video.deleteHikVisionCamera(recorders()[1].id);
  expect(recorders()).toHaveLength(1);
  expect(alerts).toEqual([]);
});

test('a recorder whose connection got no answer is not connected a second time', async () => {
  // The cloud connects the recorder, but its answer is lost, so the caller sees a failure although
  // the work was done.
  await cloud.turn('calls', { path: 'video_devices/connect', status: 0, done: true });
  await press(video.thirdPartyConnect(STORAGE));
  expect(told()).toEqual([
    'Error Connecting to Video Device - The Cloud Did Not Answer. Check the Connection and Try Again.',
  ]);
  // The second try finds the recorder by its host and edits it instead. The RTSP port goes from
  // 554 to 8554, and the list holds two recorders, not three.
  await video.thirdPartyConnect({ ...STORAGE, streaming_port: 8554 });
  expect(recorders().map(({ host, streaming_port }) => [host, streaming_port])).toEqual([
    ['203.0.113.51', 554],
    ['203.0.113.52', 8554],
  ]);
});

const ADDRESS = { host: '203.0.113.51', management_port: 80, streaming_port: 554 };
test.each([
  ['nothing', {}, []],
  ['the RTSP port', { streaming_port: 8554 }, [['POST 23001', { ...ADDRESS, streaming_port: 8554 }]]],
  [
    'the password',
    { password: 'demo-pass-1' },
    [['POST 23001/credentials', { ...ADDRESS, username: 'gallery', password: 'demo-pass-1' }]],
  ],
])('who changes %s of a recorder sends no more than that', async (_, typed, expected) => {
  await video.hikVisionDevices.read();
  const [device] = recorders();
  // The form hides the stored password, so an empty one has to mean "unchanged" and must not be
  // sent.
  expect(recorderForm(device).password).toBe('');
  await video.editHikVisionDevice(device, { ...recorderForm(device), ...typed });
  const fields = { id: 23001, name: 'Gallery Recorder' };
  const changes = expected.map(([call, body]) => [call, { ...fields, ...(body as object) }]);
  // The refresh of the channels comes last in each case, even if nothing was changed. A new
  // password takes the user name along, as the login is sent as a pair.
  expect(sent).toEqual([...changes, ['POST 23001/refresh_channels', { video_device_id: 23001 }]]);
  // The refresh has read the list again, so this is what the cloud holds, not the `device` that
  // was edited.
  expect(recorders()[0]).toMatchObject({ ...ADDRESS, ...typed, username: 'gallery', password: 'demo-pass-1' });
});

test('after a change that was refused half, what is typed next is compared with what the cloud holds', async () => {
  await video.hikVisionDevices.read();
  const [device] = recorders();
  const typed = { ...recorderForm(device), management_port: 81, password: 'other' };
  await cloud.turn('calls', { path: 'credentials', status: 422, body: { errors: [{ message: 'Too short.' }] } });
  // The address is sent before the login, so port 81 is saved by the time the password is refused.
  // `device` then notes port 81, but keeps its old user name.
  await press(video.editHikVisionDevice(device, typed));
  expect(told()).toEqual(['Error Editing HikVision Device - Too Short.']);

  sent = [];
  await video.editHikVisionDevice(device, { ...typed, management_port: 80, password: '' });
  // Port 80 now differs from the noted 81 and is sent. Had `device` kept its first port, 80 would
  // look untouched and the cloud would stay at 81. The empty password leaves the credentials call
  // out.
  expect(calls()).toEqual(['POST 23001', 'POST 23001/refresh_channels']);
});

const done = () => {};
/**
 * Without a device the dialog connects a new recorder; with one it changes that recorder.
 */
const recorderDialog = (device?: VendorDevice, isOpen = true) => useRecorderForm(video, device, done, () => isOpen);

test('who gives up a change that was saved half finds what was saved when the dialog opens again', async () => {
  await video.hikVisionDevices.read();
  const dialog = recorderDialog(recorders()[0]);
  Object.assign(dialog.typed, { management_port: 81, password: 'other' });
  await cloud.turn('calls', { path: 'credentials', status: 422, body: { errors: [{ message: 'Too short.' }] } });
  await press(dialog.send());
  expect(told()).toHaveLength(1);
  // The list is read again without the failed save waiting for it, hence the poll. Each round
  // opens a new dialog, as a form takes its values once, when it is made.
  await expect.poll(() => recorderDialog(recorders()[0]).typed.management_port).toBe(81);
});

test.each([
  ['at its fields', true, []],
  [
    'by a message, once the dialog was closed',
    false,
    ['Error Connecting to Video Device - The Recorder Refused the Login.'],
  ],
])('a recorder that refuses the login says so %s', async (_, isOpen, messages) => {
  // The reasons are kept in both cases. Only a closed dialog passes the failure on, and `press`
  // turns it into a message.
  const dialog = recorderDialog(undefined, isOpen);
  Object.assign(dialog.typed, STORAGE, { password: 'wrong' });
  await press(dialog.send());
  expect(told()).toEqual(messages);
  expect(dialog.reasons.value).toEqual(['The recorder refused the login.']);
});

/** The dialog as it opens now. */
const watchdog = () => useWatchdogForm(video, () => {});
async function saveWatchdog(typed: Partial<WatchdogForm>): Promise<void> {
  // A new form for each save starts from the server known at that moment, so only the fields in
  // `typed` differ from it.
  const dialog = watchdog();
  Object.assign(dialog.typed, typed);
  await dialog.save();
}

test('the Digital Watchdog server can be changed, and given up for the cloud of its maker', async () => {
  // Has to come before the dialog: a form made without a known server starts as 'cloud'.
  await video.dwServer.read();
  expect(video.dwServer.value).toMatchObject({ host: '203.0.113.50', management_port: 7001 });
  await saveWatchdog({ host: '203.0.113.70', management_port: 7002 });
  await video.dwServer.read();
  expect(video.dwServer.value).toMatchObject({ host: '203.0.113.70', management_port: 7002 });

  const locked = { status: 422, body: { errors: [{ message: 'Locked.' }] } };
  await cloud.turn('calls', { path: 'connection_info', method: 'DELETE', ...locked });
  await press(saveWatchdog({ type: 'cloud' }));
  // After the refusal the server is read again. It is still there, so the failure is passed on and
  // the value stays.
  expect(video.dwServer.value).toMatchObject({ management_port: 7002 });
  // The answer gets lost after the work was done. The next call is refused, as there is no server any more.
  await cloud.turn('calls', { path: 'connection_info', method: 'DELETE', status: 0, done: true });
  await saveWatchdog({ type: 'cloud' });
  await video.dwServer.read();
  expect(video.dwServer.value).toBe('cloud');
  // Giving up the server tells only of the deletion, since `saveDwInfo` returns before its own
  // message if 'cloud' was wanted.
  expect(told()).toEqual([
    'Saved DW Connection Info',
    'Failed to Delete DW Connection Info: Locked.',
    'Deleted DW Connection Info',
  ]);

  sent = [];
  await saveWatchdog({ type: 'cloud' });
  // The form already says 'cloud', as the cloud does, so there is nothing to delete.
  expect(sent).toEqual([]);
});

test('who edits a Digital Watchdog server that a colleague has given up hears of it, and does not bring it back', async () => {
  await video.dwServer.read();
  // This form is filled while the server still exists, so it keeps wanting 'server' after the
  // other dialog has removed it.
  const dialog = watchdog();
  await watchdog().remove();
  // Drops the message about the deletion, which belongs to the other dialog.
  told();
  // Needed for the message: without an edit of its own the dialog would close silently.
  dialog.typed.management_port = 7002;
  await dialog.save();
  expect(told()).toEqual([
    'A Colleague Has Deleted the Digital Watchdog Server Meanwhile. Your Changes to It Were Not Saved.',
  ]);
  await video.dwServer.read();
  expect(video.dwServer.value).toBe('cloud');
});
