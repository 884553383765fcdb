/*
 * Handles requests to find, add, change, reset and work with video devices. A device record is in
 * videoDevices while it belongs to a system and in freeDevices while it can be found and added;
 * adding moves it from the second table to the first. Settings and channels are stored apart from
 * the record, by device id, and answer joins the three for the client. Handlers for one device get
 * it through deviceOf, which checks the caller's right, or reached, which also insists that it
 * responds.
 */
import type { VideoChannel, VideoDevice, VideoDeviceRecord } from '@/common/api/video';
import type { Right } from '../../access/rights';
import { bodyOf, type Call, routeGroup, sentOf } from '../../access/service';
import { notFound, refuse } from '../../core/errors';
import { atMost, check, isIpAddress, listOf, required } from '../../core/records';
import { jobs } from '../../jobs/jobs';
import { systems } from '../../world/systems/systems';
import { channelsOf, fromTheFactory, placesLeft, settingsOf, type StoredChannel } from '../../world/video/channels';
import { isReachable, mustReach, restart } from '../../world/video/hardware';
import { connectCamera, readCameras, type RemoteCamera, waitingAt } from '../../world/video/remote-cameras';
import { freeDevice, saveDevice } from '../../world/video/save-device';
import { freeDevices, videoDevices } from '../../world/video/video';

const service = routeGroup();
const OF_SYSTEM = '/v2/control_systems/:system/video_devices';
const PATH = '/v2/video_devices';

/**
 * Copies the channel without its link to the device, as the client gets channels nested in their
 * device. The stored channel stays as it is.
 */
function toChannel(stored: StoredChannel): VideoChannel {
  const { device_id: _, ...channel } = stored;
  return channel;
}

/**
 * The current record of a device. If it can be reached, it has just checked in. Its owner's password is only for users
 * who may edit it. A device without a system has no owner, so nobody gets the old password.
 */
function answer({ var: { world, caller } }: Call, device: VideoDevice): { video_device: VideoDeviceRecord } {
  const settings = settingsOf(world, device.id);
  const showsPassword = device.control_system_id > 0 && caller.may('canEditVideoDevice');
  // The order of the spreads matters: settings win over fields of the same name in the device, and
  // local_password has to come after the settings, or the stored password would go out to
  // everyone.
  return {
    video_device: {
      ...device,
      checked_in_at: isReachable(world, device) ? new Date(world.clock.now()).toISOString() : device.checked_in_at,
      ...settings,
      local_password: showsPassword ? settings.local_password : null,
      channels: channelsOf(world, device.id).map(toChannel),
    },
  };
}

/** The device in the address, if the caller has this right. */
function deviceOf(call: Call, right: Right): VideoDevice {
  const device = call.var.world.of(videoDevices).get(call.req.param('id'));
  if (!device) throw notFound();
  // The right is checked in the device's own system, so the device must be looked up first. An
  // unknown id is therefore not found, whatever the caller's rights.
  call.var.caller.must(right).system(device.control_system_id);
  return device;
}

/** The same for work that needs the device to answer. */
function reached(call: Call, right: Right): VideoDevice {
  const device = deviceOf(call, right);
  mustReach(call.var.world, device);
  return device;
}

// ---- The devices of a system -----------------------------------------------------------------------------------------

service.get(OF_SYSTEM, (call) => {
  const { id } = call.var.caller.must('canViewVideoDevice').system(call.req.param('system'));
  const own = call.var.world.of(videoDevices).filter(({ control_system_id }) => control_system_id === id);
  return call.json(own.map((device) => answer(call, device)));
});

service.get(`${OF_SYSTEM}/new`, (call) => {
  const { id } = call.var.caller.mustAny('canCreateVideoDevice', 'canEditVideoDevice').system(call.req.param('system'));
  return call.json({ video_device: { ...fromTheFactory(), name: '', control_system_id: id, channels: [] } });
});

/** Adds a device that was found to a system. It keeps its id. */
service.post(OF_SYSTEM, async (call) => {
  const { world, caller } = call.var;
  const system = caller.mustAny('canCreateVideoDevice', 'canEditVideoDevice').system(call.req.param('system'));
  const sent = await sentOf<VideoDeviceRecord>(call, 'video_device');
  const free = world.of(freeDevices).get(sent.id);
  if (!free) throw refuse(422, 'This device belongs to another system.');
  mustReach(world, free);
  const cameras = channelsOf(world, free.id).filter(({ online }) => online);
  // With two places left, two online cameras pass and three are refused. Cameras that are offline
  // take no place, but without premium video even a device with no cameras is refused.
  if (!system.services_manager.premium_video_enabled || cameras.length > placesLeft(world, system))
    throw refuse(422, { channels: ['are more than this system may have'] });

  // Works on a copy and moves the device between the tables only after saveDevice, which can
  // refuse what was sent. After a refusal the device is still in freeDevices and can be added
  // again.
  const device = { ...free, control_system_id: system.id };
  saveDevice(world, device, sent);
  world.of(freeDevices).delete(free.id);
  world.of(videoDevices).put(device);
  // Runs after the save, so that channels it has just added are dated too.
  for (const channel of channelsOf(world, device.id)) channel.created_at = new Date(world.clock.now()).toISOString();
  return call.json(answer(call, device), 201);
});

// ---- One device ------------------------------------------------------------------------------------------------------

service.get(`${PATH}/search_available`, (call) => {
  call.var.caller.mustAny('canCreateVideoDevice', 'canEditVideoDevice');
  // Colons, outer spaces and case don't count: "00:1f:54:aa:00:01" is searched for as
  // "001F54AA0001". Stored numbers must be in that form to match.
  const wanted = call.req.query('identifier')?.replaceAll(':', '').trim().toUpperCase();
  const found = call.var.world
    .of(freeDevices)
    .find(({ serial_number, mac_address }) => [serial_number, mac_address].includes(wanted ?? ''));
  if (!found) throw notFound();
  return call.json(answer(call, found));
});

// Has to stay below search_available, because that address fits :id as well.
service.get(`${PATH}/:id`, (call) => call.json(answer(call, deviceOf(call, 'canViewVideoDevice'))));

service.put(`${PATH}/:id`, async (call) => {
  const device = deviceOf(call, 'canEditVideoDevice');
  const { tz_sync } = await bodyOf(call);
  const sent = await sentOf<VideoDeviceRecord & { channels_attributes: { _destroy?: boolean }[] }>(
    call,
    'video_device',
  );
  if (listOf(sent.channels_attributes).some(({ _destroy }) => _destroy)) call.var.caller.must('canDeleteVideoDevice');
  // Checked before the save, so that a device that can't be restarted afterwards doesn't end up
  // with half of the request done.
  if (tz_sync) mustReach(call.var.world, device);
  saveDevice(call.var.world, device, sent);
  if (tz_sync) restart(call.var.world, device);
  return call.json(answer(call, device));
});

/**
 * Resets the device, which can then be found again. With `force` the device isn't asked, and is only removed from its
 * system.
 */
service.delete(`${PATH}/:id`, (call) => {
  const { world } = call.var;
  const isForced = call.req.query('force') === 'true';
  const device = isForced ? deviceOf(call, 'canDeleteVideoDevice') : reached(call, 'canDeleteVideoDevice');
  // Only a device that answers gets factory settings. After a forced removal the old ones,
  // password included, are still stored, and answer is what keeps the password back.
  if (!isForced) Object.assign(settingsOf(world, device.id), fromTheFactory());
  freeDevice(world, device);
  return call.body(null, 204);
});

// ---- What a device does ----------------------------------------------------------------------------------------------

service.post(`${PATH}/:id/test_connection`, (call) => {
  reached(call, 'canTestCameras');
  return call.json({});
});

service.post(`${PATH}/:id/reactivate`, (call) => {
  const device = reached(call, 'canViewVideoDevice');
  device.status = 'activating';
  call.var.world.clock.after(5, () => {
    device.status = 'active';
  });
  return call.json({});
});

/** Reads the settings from the device again. */
service.get(`${PATH}/:id/refresh`, (call) => {
  const device = reached(call, 'canViewVideoDevice');
  return call.json(call.var.world.of(jobs).start(device.control_system_id, 3, () => {}));
});

service.post(`${PATH}/:id/refresh_channels`, async (call) => {
  const device = reached(call, 'canViewVideoDevice');
  await call.var.world.clock.pass(1);
  // Only lists the cameras that were found, with no more than three of their fields. Nothing is
  // saved to the device here.
  const additions = readCameras(call.var.world, device).map(({ id, name, number }) => ({ id, name, number }));
  return call.json({ amendments: { additions, removals: [] } });
});

service.post(`${PATH}/:id/add_remote_channel`, async (call) => {
  const { world } = call.var;
  const device = reached(call, 'canEditVideoDevice');
  if (device.device_type !== 'nvr') throw notFound();
  const sent = await bodyOf<RemoteCamera>(call);
  check({ name: sent.name, ip_address: sent.ip_address }, { name: [required, atMost(32)], ip_address: [isIpAddress] });
  const system = world.of(systems).get(device.control_system_id)!;
  // Cameras that wait to be saved hold a place already. With one place left and one camera
  // waiting, 1 <= 1 refuses the next.
  if (placesLeft(world, system) <= waitingAt(world, device).length)
    throw refuse(422, { channels: ['are more than this system may have'] });
  await world.clock.pass(1);
  connectCamera(world, device, sent);
  return call.json({});
});

export default service;
