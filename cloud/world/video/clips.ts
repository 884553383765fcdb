import { MINUTE } from '@/common/lib/time-spans';
import type { VideoClip } from '@/common/api/video';
import { Table, type World } from '../../core/world';
import { wallClock } from '../places/wall-clock';
import { events } from '../systems/events';
import { settingsOf, type StoredChannel, videoChannels } from './channels';
import { PIECE, wholeFilm } from './film/film';
import { videoDevices } from './video';

interface StoredClip extends Omit<VideoClip, 'url'> {
  readonly channel_id: number;
  /** What the camera's clock showed when the clip began. */
  readonly clock: number;
  /** The key in the clip's address. Clips are mailed, so this is all that is needed to see them. */
  readonly key: string;
  film?: Uint8Array<ArrayBuffer>;
}

/** The clips from before the start: movements before the alarm, and one that somebody recorded after it. */
const RECORDED = [
  [22001, 13, 'MOTION'],
  [22001, 11, 'MOTION'],
  [22002, 10.5, 'MOTION'],
  [22005, 9.5, 'MANUAL'],
] as const;

export function clips(world: World): Table<StoredClip> {
  const all = new Table<StoredClip>(131001);
  for (const [id, before, origin] of RECORDED)
    all.add(newClip(world, world.of(videoChannels).get(id)!, world.start - before * MINUTE, origin));
  return all;
}

export function newClip(
  world: World,
  { id: channel_id, device_id }: StoredChannel,
  at: number,
  origin_event_type: VideoClip['origin_event_type'],
): Omit<StoredClip, 'id'> {
  const { time_zone, daylight_saving } = settingsOf(world, device_id);
  const clock = wallClock(at, time_zone, daylight_saving);
  const key = crypto.randomUUID();
  return { channel_id, created_at: new Date(at).toISOString(), origin_event_type, clock, key };
}

export function lastAlarm(world: World, system: number): string | null {
  const alarms = world.of(events).filter(({ panel_id, kind }) => panel_id === system && kind === 'alarm');
  return alarms.reduce<string | null>((last, { created_at }) => (last && last > created_at ? last : created_at), null);
}

/** The clips of a camera. If it records alarms, this includes the last alarm. */
export function clipsOf(world: World, channel: StoredChannel): StoredClip[] {
  const all = world.of(clips);
  const own = () => all.filter(({ channel_id }) => channel_id === channel.id);
  const alarm = lastAlarm(world, world.of(videoDevices).get(channel.device_id)!.control_system_id);
  if (channel.record_on_alarm && alarm && !own().some(({ created_at }) => created_at === alarm))
    all.add(newClip(world, channel, Date.parse(alarm), 'MANUAL'));
  return own();
}

const SECONDS = 10;
export const filmOf = (clip: StoredClip): Uint8Array<ArrayBuffer> =>
  (clip.film ??= wholeFilm((SECONDS * 1000) / PIECE, clip.clock));
