/*
 * Hands out random keys that show one camera channel for a limited time. The keys live in a map
 * that belongs to the world, and each use checks again that the channel, its device and the
 * permission still hold.
 */
import { MINUTE } from '@/common/lib/time-spans';
import type { VideoDevice } from '@/common/api/video';
import { notFound, refuse } from '../../core/errors';
import type { World } from '../../core/world';
import { mayBeSeen, type StoredChannel, videoChannels } from './channels';
import { videoDevices } from './video';

/** A key with which a camera can be seen without a session. */
interface View {
  readonly channel: number;
  readonly until: number;
}
const views = () => new Map<string, View>();

const MINUTES = 20;

export function openView(world: World, channel: StoredChannel): string {
  const all = world.of(views);
  const now = world.clock.now();
  // Ended keys are cleared only here, so `cameraOfKey` must check the time itself. A key opened at
  // 12:00 is refused from 12:20 on, that minute included.
  for (const [key, { until }] of all) if (until <= now) all.delete(key);
  const key = crypto.randomUUID();
  all.set(key, { channel: channel.id, until: now + MINUTES * MINUTE });
  return key;
}

export interface CameraChannel {
  readonly channel: StoredChannel;
  readonly device: VideoDevice;
}

/** The camera that a key shows, as long as it may be seen. */
export function cameraOfKey(world: World, key: string): CameraChannel {
  const view = world.of(views).get(key);
  if (!view || view.until <= world.clock.now()) throw refuse(410, 'This address has ended.');
  const channel = world.of(videoChannels).get(view.channel);
  const device = world.of(videoDevices).get(channel?.device_id);
  if (!channel || !device) throw notFound();
  if (!mayBeSeen(world, device, channel)) throw refuse(410, 'This address has ended.');
  return { channel, device };
}

export function endViews(world: World, device: number): void {
  const all = world.of(views);
  // Finds the device through the stored channel, so call this while the device's channels still
  // exist.
  for (const [key, { channel }] of all) if (world.of(videoChannels).get(channel)?.device_id === device) all.delete(key);
}
