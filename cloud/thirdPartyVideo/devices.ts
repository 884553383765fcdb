/*
 * Lists, connects, changes and removes recorders, and keeps the address of a video server for a
 * system. Devices are read through linkedDevices and deviceOf and changed in the world's records,
 * while servers are stored under the id of their system. Handlers check rights and system before
 * they change anything. Connecting a recorder and refreshing its channels also go through reach,
 * which must find the recorder and accept the login first.
 */
import type { RecorderConnection, VendorDevice, VideoServer } from '@/common/api/video';
import { bodyOf, type Call, routeGroup } from '../access/service';
import { notFound } from '../core/errors';
import {
  changeDevice,
  linkedDevices,
  linkRecorder,
  type Recorder,
  RECORDERS,
  videoServers,
} from '../world/video/vendor-video';
import { vendorDevices } from '../world/video/video';
import { deviceOf, refusal } from './linked-device';

const service = routeGroup();

/** Only users who may change a recorder see its password. */
const answer = (call: Call, device: VendorDevice): VendorDevice =>
  call.var.caller.may('canEditSystems') ? device : { ...device, password: null };

service.get('/api/v1/video_devices', (call) => {
  const { control_system, manufacturer, device_type } = call.req.query();
  // The right is checked before the system, as must returns the caller for the next call. Filters
  // that are missing from the query leave all devices of the system in.
  const { id } = call.var.caller.must('canViewSystems').system(control_system);
  const wanted = linkedDevices(call.var.world).filter(
    (one) =>
      one.device.control_system_id === id &&
      (!manufacturer || one.manufacturer === manufacturer) &&
      (!device_type || one.device.device_type === device_type),
  );
  return call.json(wanted.map(({ device }) => answer(call, device)));
});

/**
 * Number.isInteger is false for text, so "80" is refused like a missing port; 0 and 65535 are both
 * allowed.
 */
const isPort = (port: unknown) => Number.isInteger(port) && Number(port) >= 0 && Number(port) <= 65535;

type Reached = Pick<VendorDevice, 'host' | 'management_port' | 'username' | 'password'>;

/** Connects to the recorder at that address. If there is none, this takes ten seconds. */
async function reach({ var: { world } }: Call, to: Partial<Reached>): Promise<Recorder> {
  const { host, management_port, username, password } = to;
  // Host and management port must both match, so the right host with a wrong port counts as no
  // recorder.
  const found = RECORDERS.find((one) => one.host === host && one.management_port === management_port);
  if (!found) {
    await world.clock.pass(10);
    throw refusal('The recorder does not answer.');
  }
  if (found.username !== username || found.password !== password) {
    // A refused login costs two seconds on the world's clock, where a silent address costs ten.
    await world.clock.pass(2);
    throw refusal('The recorder refused the login.');
  }
  return found;
}

// This route must stay above the post for /:id, because Hono tries routes in the order of
// registration and would take "connect" for an id.
service.post('/api/v1/video_devices/connect', async (call) => {
  const { world, caller } = call.var;
  const { provider, control_system } = call.req.query();
  const { id } = caller.must('canEditSystems').must('canEditAddOnFeatures').system(control_system);
  if (provider !== 'hikvision') throw refusal('This provider can not be connected.');
  const sent = await bodyOf<RecorderConnection>(call);
  // The streaming port is checked here because reach compares only the management port.
  if (!isPort(sent.streaming_port)) throw refusal('The RTSP port is invalid.');
  const found = await reach(call, sent);
  // The search covers the devices of all systems and compares only the host, so a recorder linked
  // to one system can not be linked to a second.
  if (linkedDevices(world).some(({ device }) => device.host === found.host))
    throw refusal('The recorder is connected already.');
  const made = linkRecorder(world, id, found, sent.streaming_port!);
  // linkRecorder returns only the id, so the device is looked up again for the answer. The
  // password can stay in, since the caller has passed canEditSystems.
  return call.json(linkedDevices(world).find(({ device }) => device.id === made)!.device, 201);
});

/** The video server of a system. The maker's own cloud needs no server, so it has no record here. */
function serverPlace(call: Call, provider: unknown) {
  // The provider comes from the query for get and delete but from the body for post, while the
  // system is always named in the query.
  if (provider !== 'DIGITAL_WATCHDOG') throw refusal('There is no such provider.');
  const { id } = call.var.caller.system(call.req.query('control_system_id'));
  return { id, servers: call.var.world.of(videoServers) };
}

// These routes must stand above those for /:id, or "connection_info" would be read as a device id
// and end in a 404. The post and delete have no path of their own and keep that of the get.
service
  .get('/api/v1/video_devices/connection_info', (call) => {
    call.var.caller.must('canViewSystems');
    const { id, servers } = serverPlace(call, call.req.query('provider'));
    const server = servers.get(id);
    if (!server) throw notFound();
    return call.json(server);
  })
  .post(async (call) => {
    call.var.caller.must('canEditSystems').must('canEditAddOnFeatures');
    const { name, host, management_port, provider } = await bodyOf<VideoServer>(call);
    const { id, servers } = serverPlace(call, provider);
    if (!host || !isPort(management_port)) throw refusal('The address is invalid.');
    const server = { name: String(name), host: String(host), management_port: management_port!, provider: provider! };
    // The system's id is the key, so a system has one server at most, and saving again replaces
    // it.
    servers.set(id, server);
    return call.json(server);
  })
  .delete((call) => {
    call.var.caller.must('canEditSystems').must('canEditAddOnFeatures');
    const { id, servers } = serverPlace(call, call.req.query('provider'));
    // A delete that removed nothing is reported as an error, so repeating the call does not
    // succeed twice.
    if (!servers.delete(id)) throw refusal('There is no connection to delete.');
    return call.json({});
  });

/** Only recorders are managed here. Other devices are connected elsewhere. */
function recorderOf(call: Call) {
  // deviceOf has already asked for canEditSystems, its default, and for access to the system; the
  // second right comes on top.
  const recorder = deviceOf(call, false);
  call.var.caller.must('canEditAddOnFeatures');
  if (recorder.device_type !== 'NVR') throw refusal('This device is not managed here.');
  return recorder;
}

// The right to view is enough here, and answer hides the password from those who may not edit.
service.get('/api/v1/video_devices/:id', (call) => call.json(answer(call, deviceOf(call, false, 'canViewSystems'))));

service.post('/api/v1/video_devices/:id', async (call) => {
  const { id } = recorderOf(call);
  const { host, management_port, streaming_port } = await bodyOf<RecorderConnection>(call);
  if (!host || !isPort(management_port) || !isPort(streaming_port)) throw refusal('The address is invalid.');
  // The address is saved without trying it; reach first uses it when the channels are refreshed.
  changeDevice(call.var.world, id, { host: String(host), management_port, streaming_port });
  return call.json({});
});

service.post('/api/v1/video_devices/:id/credentials', async (call) => {
  const { id } = recorderOf(call);
  const { username, password } = await bodyOf<RecorderConnection>(call);
  // Both must be sent together, so a change of the password alone has to repeat the user name.
  if (!username || !password) throw refusal('User name and password are needed.');
  changeDevice(call.var.world, id, { username: String(username), password: String(password) });
  return call.json({});
});

service.post('/api/v1/video_devices/:id/refresh_channels', async (call) => {
  const { id, host, management_port, username, password } = recorderOf(call);
  // The stored address and login are used. If reach throws, the old channels stay.
  const { channels } = await reach(call, { host, management_port, username, password });
  changeDevice(call.var.world, id, { channels });
  return call.json({});
});

service.delete('/api/v1/video_devices/:id', (call) => {
  // deviceOf runs before the delete and throws if the device is unknown or not the caller's, so
  // nothing is removed then. It is used in place of recorderOf, so devices other than recorders
  // can be removed too, except doorbells.
  call.var.world.of(vendorDevices).delete(deviceOf(call, false).id);
  return call.json([]);
});

export default service;
