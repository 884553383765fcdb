import type { VideoDevice } from '@/common/api/video';
import { refuse } from '../../core/errors';
import type { World } from '../../core/world';
import { channelsOf, isSecondGeneration, newChannel, type StoredChannel, videoChannels } from './channels';

/** A camera of another maker, which recorders can find at this address. */
const CAMERA = { ip_address: '203.0.113.60', port: 80, username: 'gate', password: 'demo-pass-1' };

export interface RemoteCamera {
  readonly name: string;
  readonly ip_address: string;
  readonly port: number | string;
  readonly username: string | null;
  readonly password: string | null;
  /** The place that it gets on a second-generation recorder. */
  readonly number?: number;
}

/** The cameras of a recorder that the cloud has not read yet. */
const found = () => new Map<number, Pick<RemoteCamera, 'name' | 'number'>[]>();

export const waitingAt = (world: World, device: VideoDevice) => world.of(found).get(device.id) ?? [];

export function connectCamera(world: World, device: VideoDevice, wanted: Partial<RemoteCamera>): void {
  if (wanted.ip_address !== CAMERA.ip_address || Number(wanted.port) !== CAMERA.port)
    throw refuse(409, 'The camera does not answer.');
  if (wanted.username !== CAMERA.username || wanted.password !== CAMERA.password)
    throw refuse(422, 'The camera refused the login.');
  const { name = '', number } = wanted;
  const place = channelsOf(world, device.id).find((channel) => channel.number === Number(number));
  if (isSecondGeneration(device) && (!place || place.online)) throw refuse(422, { number: ['is not free'] });
  world.of(found).set(device.id, [...waitingAt(world, device), { name, number }]);
}

/** Reads the cameras of a recorder, and returns those that are new to the cloud. */
export function readCameras(world: World, device: VideoDevice): StoredChannel[] {
  const added = waitingAt(world, device).map(({ name, number }) => {
    const own = channelsOf(world, device.id);
    const place = isSecondGeneration(device) ? own.find((channel) => channel.number === Number(number)) : undefined;
    const next = (own.at(-1)?.number ?? 0) + 1;
    const channel = { ...newChannel(world, device.id, place?.number ?? next), name };
    return place ? Object.assign(place, channel) : world.of(videoChannels).add(channel);
  });
  world.of(found).delete(device.id);
  return added;
}
