/*
 * Changes a video device together with its cameras, or takes it out of its system. saveDevice
 * works on copies: it sorts the sent cameras into kept and gone, checks names, numbers and limits,
 * and starts to write when nothing can be refused any more. Both saveDevice and freeDevice use
 * removeCameras, which also clears the zones that pointed to the cameras.
 */
import type { MotionRegion, VideoDevice, VideoDeviceRecord } from '@/common/api/video';
import { TIME_ZONES, TIME_ZONES_NVR2 } from '@/common/config/time-zones';
import { notFound, refuse } from '../../core/errors';
import { atMost, between, check, listOf, matches, oneOf, required, applyFields } from '../../core/records';
import type { World } from '../../core/world';
import { systems } from '../systems/systems';
import {
  channelsOf,
  isSecondGeneration,
  newChannel,
  placesLeft,
  settingsOf,
  type StoredChannel,
  videoChannels,
} from './channels';
import { mustReach } from './hardware';
import { forgetCameras } from './mappings';
import { freeDevices, videoDevices } from './video';

type Sent = Record<string, unknown>;
type Attributes = readonly Sent[] | undefined;

/** Reads a list in a camera's record. It is always sent as a whole, and new entries get an id. */
const numbered = <Row extends { id: number }>(world: World, blank: Omit<Row, 'id'>, sent: Attributes): Row[] =>
  listOf(sent).map((one) => ({ ...applyFields({ ...blank }, one), id: Number(one.id) || world.serial() }) as Row);

const SCHEDULE: Omit<StoredChannel['schedules'][number], 'id'> = {
  day: '',
  start_hour: 0,
  start_minute: 0,
  start_am_pm: 'AM',
  end_hour: 0,
  end_minute: 0,
  end_am_pm: 'AM',
};
const REGION: Omit<MotionRegion, 'id'> = {
  day_sensitivity_level: 0,
  night_sensitivity_level: 0,
  day_object_size: 0,
  night_object_size: 0,
  coordinates: [],
};

/**
 * The highest camera number for each type of device.
 */
const POSITIONS = { camera: 1, dvr: 4, nvr: 16 };
const READ_ONLY = ['device_id', 'online', 'created_at', 'schedules', 'motion_detection_regions'] as const;

/** Returns a camera with the sent fields. An existing camera keeps its place. */
function changed(world: World, device: VideoDevice, sent: Sent, old?: StoredChannel): StoredChannel {
  // The id 0 marks a camera as new, and saveDevice sorts by it later. An old camera's values come
  // last, so they win over the defaults. The result is a copy, so the stored camera stays as it
  // was if a later check refuses the request.
  const channel = { id: 0, ...newChannel(world, device.id, 1), ...old };
  applyFields(channel, sent, old ? [...READ_ONLY, 'number'] : READ_ONLY);
  const rules = {
    name: [required, atMost(64)],
    number: [between(1, POSITIONS[device.device_type])],
    events_enabled: [oneOf('on', 'off', 'armed', 'scheduled')],
    stream_quality: [oneOf('low', 'medium', 'high', 'custom')],
  };
  check(channel, rules, 'channels.');
  // A list that was not sent stays as it is. Coordinates are taken from the sent region at the
  // same place, so numbered must keep the order.
  const { schedules_attributes: schedules, motion_detection_regions_attributes: regions } = sent;
  if (schedules) channel.schedules = numbered(world, SCHEDULE, schedules as Attributes);
  if (regions)
    channel.motion_detection_regions = numbered(world, REGION, regions as Attributes).map((region, place) => ({
      ...region,
      coordinates: listOf((regions as Sent[])[place].coordinates_attributes as Attributes).map(({ x, y }) => ({
        x: Number(x),
        y: Number(y),
      })),
    }));
  return channel;
}

function removeCameras(world: World, device: VideoDevice, gone: readonly StoredChannel[]): void {
  const table = world.of(videoChannels);
  for (const channel of gone)
    // On a second-generation recorder the place of a deleted camera stays.
    if (isSecondGeneration(device))
      Object.assign(channel, newChannel(world, device.id, channel.number), {
        name: `Camera ${channel.number}`,
        online: false,
      });
    else table.delete(channel.id);
  // The zones lose the camera even where its place stays on the recorder.
  const ids = gone.map(({ id }) => id);
  forgetCameras(world, device.control_system_id, ids);
}

/** Saves the sent fields of a device, or refuses all of them. */
export function saveDevice(world: World, device: VideoDevice, sent: Partial<VideoDeviceRecord> & Sent): void {
  // Everything up to the last refusal must leave settings, device and stored cameras alone, or a
  // refused request would be saved in part.
  const settings = settingsOf(world, device.id);
  const next = applyFields({ name: device.name, ...settings }, sent, ['firmware_version']);
  check(next, {
    name: [required, atMost(64)],
    time_zone: [oneOf(...(isSecondGeneration(device) ? TIME_ZONES_NVR2 : TIME_ZONES))],
    local_username: [matches(/^(?!admin$)\w+$/, 'is invalid')],
  });

  const own = channelsOf(world, device.id);
  const gone: StoredChannel[] = [];
  const kept: StoredChannel[] = [];
  for (const one of listOf(sent.channels_attributes as Attributes)) {
    // An entry without an id is a new camera. If it is also marked with _destroy, it is passed
    // over.
    const old = one.id ? own.find(({ id }) => id === Number(one.id)) : undefined;
    if (one.id && !old) throw notFound();
    if (!one._destroy) kept.push(changed(world, device, one, old));
    else if (old) gone.push(old);
  }
  // A device that can't be reached would keep the camera, and report it again later.
  if (gone.length) mustReach(world, device);
  const added = kept.filter(({ id }) => !id);
  // Cameras that go are left out, so a new one may take their number in the same request. If 1 and
  // 2 stay and another 2 is added, the set holds two numbers instead of three, and the request is
  // refused.
  const taken = own.filter((channel) => !gone.includes(channel)).map(({ number }) => number);
  if (new Set([...taken, ...added.map(({ number }) => number)]).size < taken.length + added.length)
    throw refuse(422, { number: ['has already been taken'] });
  const system = world.of(systems).get(device.control_system_id)!;
  // Cameras that go make room for new ones: with 1 place left and 2 gone, 3 can be added. A
  // request that adds none passes even if the system is full.
  if (added.length && added.length > placesLeft(world, system) + gone.length)
    throw refuse(422, { channels: ['are more than this system may have'] });

  const { name, ...rest } = next;
  device.name = name;
  Object.assign(settings, rest);
  removeCameras(world, device, gone);
  for (const { id, ...channel } of kept)
    if (id) Object.assign(world.of(videoChannels).get(id)!, channel);
    else world.of(videoChannels).add(channel);
}

/** Removes a device from its system, so that another system can add it. A recorder keeps its cameras. */
export function freeDevice(world: World, device: VideoDevice): void {
  const cameras = channelsOf(world, device.id);
  // removeCameras is skipped for a recorder, so its zones are cleared by the call below.
  if (device.device_type !== 'nvr') removeCameras(world, device, cameras);
  forgetCameras(
    world,
    device.control_system_id,
    cameras.map(({ id }) => id),
  );
  world.of(videoDevices).delete(device.id);
  // The stored copy belongs to system 0, while the object that the caller holds keeps its old
  // system.
  world.of(freeDevices).put({ ...device, control_system_id: 0 });
}
